#pragma once
#include <vector>
#include "engine/object/callback.h"
#include "engine/object/log.h"

namespace engine {

// A list of callbacks that are called in the order in which they were added. A callback may add and remove others while
// it is called. If one throws, those after it are still called.
template <class... A>
class Event {
 public:
  void Add(Callback<void(A...)> callback) { list_.push_back(static_cast<Callback<void(A...)>&&>(callback)); }
  void Remove(const Callback<void(A...)>& callback) {
    for (auto& known : list_)
      if (known == callback) {
        known = nullptr;
        return;
      }
  }
  void Clear() {
    for (auto& known : list_) known = nullptr;
  }
  void operator()(A... a) {
    ++calling_;
    for (size_t i = 0, n = list_.size(); i < n; ++i) {
      auto where = list_[i].Where();
      Guarded(where, [&] { list_[i](a...); });
    }
    if (--calling_ == 0) std::erase_if(list_, [](auto& c) { return !c; });
  }
  // The number of callbacks whose owner still exists.
  size_t Count() const {
    size_t count = 0;
    for (auto& c : list_) count += bool(c);
    return count;
  }

 private:
  std::vector<Callback<void(A...)>> list_;
  int calling_ = 0;
};

}  // namespace engine
