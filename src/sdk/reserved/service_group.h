#pragma once
#include <algorithm>
#include <string>
#include <vector>
#include "engine/object/object.h"

// Several services of one type, which all receive the same calls.
template <class Service>
class ServiceGroup {
 public:
  void Add(engine::Ref<Service> service) {  // ignores duplicates
    if (service && !std::ranges::count(services_, service)) services_.push_back(std::move(service));
  }
  void Clear() { services_.clear(); }

  template <class Tell>
  void Each(Tell tell) const {
    for (auto& service : services_)
      if (service) tell(*service);
  }
  // Returns the first result that isn't empty or false.
  template <class Ask>
  auto First(Ask ask) const -> decltype(ask(std::declval<Service&>())) {
    const decltype(ask(std::declval<Service&>())) none{};
    for (auto& service : services_)
      if (service)
        if (auto answer = ask(*service); answer != none) return answer;
    return none;
  }

 private:
  std::vector<engine::Ref<Service>> services_;
};
