#include "engine/object/guard.h"

#include "engine/object/log.h"

namespace engine {

void Guard::Release() noexcept {
  auto undo = std::exchange(undo_, nullptr);
  if (undo) Guarded("a guard", undo);
}

Holds::Holds(std::function<void(bool)> changed) : state_(std::make_shared<State>()) {
  state_->changed = std::move(changed);
}
Guard Holds::Take() {
  auto set = [state = std::weak_ptr(state_)](int by) {
    auto s = state.lock();  // null if the Holds object is gone already
    if (!s) return;
    bool before = s->count > 0;
    s->count += by;
    if (s->changed && before != (s->count > 0)) s->changed(s->count > 0);
  };
  Guard guard([set] { set(-1); });
  set(1);
  return guard;
}

}  // namespace engine
