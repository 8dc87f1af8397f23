#pragma once
#include <string>
#include <string_view>
#include <type_traits>
#include "engine/data/fields.h"
#include "engine/object/object.h"
#include "engine/scene/math.h"

namespace engine {

class Node;

// A member of a component that templates can set: the attribute speed fills speed_.
template <class T>
class Setting {
 public:
  Setting() = default;
  Setting(T value) : value_(static_cast<T&&>(value)) {}
  operator const T&() const { return value_; }
  const T& operator*() const { return value_; }
  const T& operator->() const { return value_; }
  Setting& operator=(T value) {
    value_ = static_cast<T&&>(value);
    return *this;
  }
  T& Value() { return value_; }

 private:
  T value_{};
};
template <class T>
constexpr bool kDeclaresItself<Setting<T>> = true;

// Reads a setting from the text of a template. Returns false if the text is not a value of this type. Other types, such
// as enumerations, have an overload in their own header.
bool ParseSetting(std::string_view text, bool& value);
bool ParseSetting(std::string_view text, int32_t& value);
bool ParseSetting(std::string_view text, float& value);
bool ParseSetting(std::string_view text, std::string& value);
bool ParseSetting(std::string_view text, Vec2& value);   // "x y", or one number for both
bool ParseSetting(std::string_view text, Vec3& value);   // "x y z", "x y" to keep z, or one number for all
bool ParseSetting(std::string_view text, Color& value);  // "#RRGGBB", "#RRGGBBAA" or, from the palette, "gold.line"

namespace detail {
Node* NodeAt(Node* from, std::string_view path);  // "." is the node itself, ".." steps up
template <class T>
void Refer(Node* node, Ref<T>& to);  // defined in node.h, as is NodeOf
template <class T>
Node* NodeOf(Ref<T> to);
}  // namespace detail
// How many numbers make up a value that animation clips can change. 0: clips can't change this type.
template <class T>
constexpr int kNumbersOf = 0;
template <>
inline constexpr int kNumbersOf<bool> = 1;
template <>
inline constexpr int kNumbersOf<int32_t> = 1;
template <>
inline constexpr int kNumbersOf<float> = 1;
template <>
inline constexpr int kNumbersOf<Vec2> = 2;
template <>
inline constexpr int kNumbersOf<Vec3> = 3;
template <>
inline constexpr int kNumbersOf<Color> = 4;

struct SettingCodec : Codec {
  // The path of a reference starts at `from`, the component's node. It is looked up once all nodes exist.
  bool (*parse)(void* setting, std::string_view text, Node* from);
  void (*copy)(void* to, const void* from);
  bool refers;  // it is a reference to another node, so each instance looks it up again
  int numbers = 0;
  void (*set)(void* setting, const float* numbers) = nullptr;
  void (*get)(const void* setting, float* numbers) = nullptr;
  // Only for references: read and change the node that they refer to.
  Node* (*nodeOf)(const void* setting) = nullptr;
  void (*refer)(void* setting, Node* node) = nullptr;
};
namespace detail {
template <class T>
void SetNumbers(void* setting, const float* numbers) {
  T& to = static_cast<Setting<T>*>(setting)->Value();
  if constexpr (std::is_class_v<T>)
    __builtin_memcpy(&to, numbers, sizeof(T));
  else
    to = T(*numbers);
}
template <class T>
void GetNumbers(const void* setting, float* numbers) {
  const T& from = **static_cast<const Setting<T>*>(setting);
  if constexpr (std::is_class_v<T>)
    __builtin_memcpy(numbers, &from, sizeof(T));
  else
    *numbers = float(from);
}
template <class T>
constexpr SettingCodec Animated(SettingCodec codec) {
  if constexpr (kNumbersOf<T> > 0) {
    codec.numbers = kNumbersOf<T>;
    codec.set = &SetNumbers<T>;
    codec.get = &GetNumbers<T>;
  }
  return codec;
}
}  // namespace detail
template <class T>
inline const SettingCodec kCodec<Setting<T>> = detail::Animated<T>(
    {{},
     [](void* setting, std::string_view text, Node*) {
       return ParseSetting(text, static_cast<Setting<T>*>(setting)->Value());
     },
     [](void* to, const void* from) { *static_cast<Setting<T>*>(to) = *static_cast<const Setting<T>*>(from); },
     false});
template <class T>
inline const SettingCodec kCodec<Setting<Ref<T>>>{
    {},
    [](void* setting, std::string_view text, Node* from) {
      Ref<T>& to = static_cast<Setting<Ref<T>>*>(setting)->Value();
      detail::Refer(detail::NodeAt(from, text), to);
      return bool(to);
    },
    nullptr,
    true,
    0,
    nullptr,
    nullptr,
    [](const void* setting) { return detail::NodeOf(**static_cast<const Setting<Ref<T>>*>(setting)); },
    [](void* setting, Node* node) { detail::Refer(node, static_cast<Setting<Ref<T>>*>(setting)->Value()); }};

}  // namespace engine
