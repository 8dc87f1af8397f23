#include "core/fsm.h"

#include <stdexcept>

#include "engine/object/log.h"

namespace Framework {
namespace {
TransitionScreen* transition = nullptr;
}

void Fsm::SetTransition(TransitionScreen* screen) { transition = screen; }

bool Fsm::HasTransition(FsmStateType from, FsmStateType to) {
  using enum FsmStateType;
  auto between = [&](FsmStateType a, FsmStateType b) { return (from == a && to == b) || (from == b && to == a); };
  for (auto mode : {TripleMatch, Makeover, FLG})
    if (between(Decoration, mode) || (from == mode && to == mode)) return true;
  return (from == Decoration && to == Decoration) || (from == Decoration && to == LineDianDian) ||
         (from == LineDianDian && to == LineDianDian) || between(Decoration, Plot) || between(Decoration, ScrewGame);
}

void Fsm::RigsterState(FsmStateType type, engine::Own<IFsmState> state) {
  if (!states_.emplace(type, std::move(state)).second) throw std::logic_error("a state is registered twice");
}

void Fsm::ChangeState(FsmStateType type, std::shared_ptr<FsmParam> param, bool force,
                      engine::Callback<void()> callBack) {
  auto found = states_.find(type);
  if (found == states_.end()) return engine::Log("ChangeState, new state is null!");
  if (!force && currentState_ == engine::Ref<IFsmState>(found->second)) return;
  bool covered = transition && currentState_ && HasTransition(currentState_->Type(), type);
  Change(found->second, std::move(param), callBack, covered).Forget();
}

engine::Task<> Fsm::Change(engine::Ref<IFsmState> state, std::shared_ptr<FsmParam> param,
                           engine::Callback<void()> callBack, bool covered) {
  // The old state keeps its frames until the picture covers it.
  if (covered) co_await transition->Show(state->Type());
  bool entered = false;
  std::exception_ptr failure;
  try {
    entered = co_await Switch(state, std::move(param));
  } catch (...) {
    // The picture must not stay over a game that goes on.
    failure = std::current_exception();
  }
  if (failure) {
    engine::LogException(failure, "changing the state");
  } else {
    callBack();
  }
  if (covered) co_await transition->Hide();
  if (!failure && (entered || covered) && currentState_) currentState_->EnterFinish();
}

engine::Task<bool> Fsm::Switch(engine::Ref<IFsmState> state, std::shared_ptr<FsmParam> param) {
  previousState_ = currentState_;
  if (currentState_) currentState_->Exit(state->Type());
  currentState_ = state;
  co_return co_await state->PreEnterAsync(std::move(param));
}

void Fsm::Update(float deltaTime) {
  if (currentState_) currentState_->Update(deltaTime);
}
void Fsm::LateUpdate(float deltaTime) {
  if (currentState_) currentState_->LateUpdate(deltaTime);
}

}  // namespace Framework
