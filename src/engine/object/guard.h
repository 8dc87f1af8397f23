#pragma once
#include <functional>
#include <memory>
#include <utility>

namespace engine {

// Undoes something on every way out: when a task that holds it ends, when a screen that has it as a member closes.
class [[nodiscard]] Guard {
 public:
  Guard() = default;
  explicit Guard(std::function<void()> undo) : undo_(std::move(undo)) {}
  Guard(Guard&& o) noexcept : undo_(std::exchange(o.undo_, nullptr)) {}
  Guard& operator=(Guard&& o) noexcept {
    Guard old(std::exchange(undo_, std::exchange(o.undo_, nullptr)));
    return *this;
  }
  ~Guard() { Release(); }
  void Release() noexcept;  // now instead of later; once only
  explicit operator bool() const { return bool(undo_); }

 private:
  std::function<void()> undo_;
};

// Something that is so while anybody holds it: touch switched off, a curtain shown, a waiting spinner.
class Holds {
 public:
  // The function hears when the first one takes hold and when the last one has let go.
  explicit Holds(std::function<void(bool held)> changed = nullptr);
  Holds(const Holds&) = delete;
  Guard Take();
  bool Any() const { return state_->count > 0; }

 private:
  struct State {
    int count = 0;
    std::function<void(bool)> changed;
  };
  std::shared_ptr<State> state_;
};

}  // namespace engine
