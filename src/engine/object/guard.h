#pragma once
#include <functional>
#include <memory>
#include <utility>

namespace engine {

// Calls an undo function when it is destroyed, for instance because the task that holds it has ended or the screen that
// has it as a member has closed.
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
  void Release() noexcept;  // undoes it now; only the first call does anything
  explicit operator bool() const { return bool(undo_); }

 private:
  std::function<void()> undo_;
};

// A state that lasts while anybody holds a guard from Take(): touch switched off, a curtain shown, a waiting spinner.
class Holds {
 public:
  // changed(true) is called when the first guard is taken, changed(false) when the last one is released.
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
