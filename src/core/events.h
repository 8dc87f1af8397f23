#pragma once
#include <any>
#include <string>
#include <vector>

// The base of everything that travels over the event bus. A bare name may carry values by position.
class BaseEvent {
 public:
  explicit BaseEvent(std::string type, std::vector<std::any> datas = {})
      : type(std::move(type)), datas(std::move(datas)) {}
  virtual ~BaseEvent() = default;
  std::string type;
  std::vector<std::any> datas;

  // The value at a place; a fresh one when it is missing or of another type.
  template <class T>
  T Data(size_t index) const {
    auto* value = index < datas.size() ? std::any_cast<T>(&datas[index]) : nullptr;
    return value ? *value : T();
  }
};

// An event with a class of its own:
//   struct EnergyChangedEvent : NamedEvent<EnergyChangedEvent> {
//     static constexpr const char* kName = "ENERGY_CHANGED";
//     int32_t CurrentNumber = 0;
//   };
template <class E>
class NamedEvent : public BaseEvent {
 public:
  NamedEvent() : BaseEvent(E::kName) {}
};
