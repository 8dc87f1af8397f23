#pragma once
#include <any>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// The base of everything that travels over the event bus. A bare name may carry values by position.
class BaseEvent {
 public:
  template <class... A>
  explicit BaseEvent(std::string type, A... values) : type(std::move(type)), datas{Packed(std::move(values))...} {}
  std::string type;
  std::vector<std::any> datas;
  const void* kind = nullptr;  // the bus marks each event with its class

  // The value at a place; a fresh one when it is missing or, which is a fault, of another type. Whole numbers and
  // values of enumerations may be read as any of their kind, texts as std::string.
  template <class T>
  T Data(size_t index) const {
    if (index >= datas.size()) return T();
    if (auto* value = std::any_cast<PackedAs<T>>(&datas[index])) return T(*value);
    LogOtherType(index);
    return T();
  }
  // The event as what it was raised as; none when that is another class.
  template <class E>
  const E* As() const {
    return kind == &kKind<E> ? static_cast<const E*>(this) : nullptr;
  }
  template <class E>
  static inline char kKind = 0;

 private:
  template <class T>
  using PackedAs = std::conditional_t<std::is_integral_v<T> || std::is_enum_v<T>, int64_t,
                                      std::conditional_t<std::is_convertible_v<T, std::string_view>, std::string, T>>;
  template <class T>
  static std::any Packed(T value) {
    return PackedAs<T>(std::move(value));
  }
  void LogOtherType(size_t index) const;
};

template <size_t size>
struct EventText {
  char text[size];
  consteval EventText(const char (&from)[size]) {
    for (size_t i = 0; i < size; ++i) text[i] = from[i];
  }
};

// An event with a class of its own. Raised with the fields that matter: DispatchEvent(EnergyChangedEvent{.CurrentNumber
// = 5}).
//   struct EnergyChangedEvent : GameEvent<"ENERGY_CHANGED"> {
//     int32_t CurrentNumber = 0;
//   };
template <EventText name>
struct GameEvent : BaseEvent {
  static constexpr const char* kName = name.text;
  GameEvent() : BaseEvent(kName) {}
};
