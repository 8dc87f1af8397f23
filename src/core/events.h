#pragma once
#include <any>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// Base class of all events on the event bus. An event without a class of its own can carry values by position.
class BaseEvent {
 public:
  template <class... A>
  explicit BaseEvent(std::string type, A... values) : type(std::move(type)), datas{Packed(std::move(values))...} {}
  std::string type;
  std::vector<std::any> datas;
  const void* kind = nullptr;  // identifies the event's class; set by the dispatcher

  // Returns the value at this index, or a default value if it is missing or has another type; the latter is a fault.
  // Integers and enum values can be read as any integer or enum type, texts as std::string.
  template <class T>
  T Data(size_t index) const {
    if (index >= datas.size()) return T();
    if (auto* value = std::any_cast<PackedAs<T>>(&datas[index])) return T(*value);
    LogOtherType(index);
    return T();
  }
  // Returns the event as E, or null if it was raised as another class.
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

// Base class of an event with its own class. Raise it with the fields that matter:
// DispatchEvent(EnergyChangedEvent{.CurrentNumber = 5}).
//   struct EnergyChangedEvent : GameEvent<"ENERGY_CHANGED"> {
//     int32_t CurrentNumber = 0;
//   };
// A comment "alone: ..." behind an event says why a search finds nothing that raises it, or nothing that listens to it.
template <EventText name>
struct GameEvent : BaseEvent {
  static constexpr const char* kName = name.text;
  GameEvent() : BaseEvent(kName) {}
};
