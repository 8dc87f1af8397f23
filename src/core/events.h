#pragma once
#include <any>
#include <string>
#include <vector>

// The base of everything that travels over the event bus. A bare name may carry values by position.
class BaseEvent {
 public:
  explicit BaseEvent(std::string type, std::vector<std::any> datas = {})
      : type(std::move(type)), datas(std::move(datas)) {}
  std::string type;
  std::vector<std::any> datas;
  const void* kind = nullptr;  // the bus marks each event with its class

  // The value at a place; a fresh one when it is missing or of another type.
  template <class T>
  T Data(size_t index) const {
    auto* value = index < datas.size() ? std::any_cast<T>(&datas[index]) : nullptr;
    return value ? *value : T();
  }
  // The event as what it was raised as; none when that is another class.
  template <class E>
  const E* As() const {
    return kind == &kKind<E> ? static_cast<const E*>(this) : nullptr;
  }
  template <class E>
  static inline char kKind = 0;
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
