/*
 * Switches the game between its modes across several frames. ChangeState records the wanted state
 * and starts Change, which covers the screen if the pair calls for it, lets Switch leave the old
 * state and prepare the new one, calls the callbacks, uncovers and finishes entering. New requests
 * can arrive while Change is waiting, so the coming state, the callbacks and covered_ are members
 * that a later change can take over.
 */
#include "core/fsm.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "core/enums/sdk.h"
#include "core/services/plugin_service.h"
#include "engine/object/log.h"
#include "engine/scene/template.h"

namespace Framework {
namespace {
TransitionScreen* transition = nullptr;
}

void Fsm::SetTransition(TransitionScreen* screen) { transition = screen; }

// Pairs are directed and looked up exactly: Decoration to ScrewGame is covered, ScrewGame to
// ScrewGame isn't.
bool Fsm::HasTransition(FsmStateType from, FsmStateType to) {
  using enum FsmStateType;
  static constexpr std::pair<FsmStateType, FsmStateType> kCovered[] = {
      {Decoration, Decoration},   {Decoration, TripleMatch},
      {TripleMatch, Decoration},  {TripleMatch, TripleMatch},
      {Decoration, Makeover},     {Makeover, Decoration},
      {Makeover, Makeover},       {Decoration, FLG},
      {FLG, Decoration},          {FLG, FLG},
      {Decoration, LineDianDian}, {LineDianDian, LineDianDian},
      {Decoration, Plot},         {Plot, Decoration},
      {Decoration, ScrewGame},    {ScrewGame, Decoration},
  };
  return std::ranges::find(kCovered, std::pair(from, to)) != std::end(kCovered);
}

void Fsm::RigsterState(FsmStateType type, engine::Own<IFsmState> state) {
  if (!states_.emplace(type, std::move(state)).second) throw std::logic_error("a state is registered twice");
}

// Returns the performance tuner's name for this state; Invalid: not measured.
static TuningState TunedAs(FsmStateType type) {
  switch (type) {
    case FsmStateType::Login:
      return TuningState::Login;
    case FsmStateType::Decoration:
      return TuningState::Decoration;
    case FsmStateType::Activity:
      return TuningState::Activity;
    case FsmStateType::CG:
      return TuningState::Cg;
    case FsmStateType::Transition:
      return TuningState::Transition;
    default:
      return TuningState::Invalid;
  }
}

void Fsm::ChangeState(FsmStateType type, std::shared_ptr<FsmParam> param, bool force,
                      engine::Callback<void()> callBack) {
  auto found = states_.find(type);
  if (found == states_.end()) return engine::Log("ChangeState, new state is null!");
  engine::Ref<IFsmState> state(found->second);
  // A coming state counts before the current one: with Decoration current and FLG coming, a
  // request for Decoration goes through and one for FLG is dropped, callback included.
  if (!force && state == (comingState_ ? comingState_ : currentState_)) return;
  if (auto tuned = TunedAs(type); tuned != TuningState::Invalid) {
    if (loading_) Plugins::Get().EndLoading(std::exchange(loading_, 0));
    const int32_t world = type == FsmStateType::Decoration && homeWorldId ? homeWorldId() : 0;
    // World numbers above 10 are reported as 0: 7 stays 7, 12 becomes 0.
    loading_ = Plugins::Get().BeginLoading(int32_t(tuned), world <= 10 ? world : 0);
  }
  comingState_ = state;
  comingParam_ = std::move(param);
  callBacks_.push_back(std::move(callBack));
  // While the screen is appearing, the running Change picks up the values just stored, so no
  // second one is started.
  if (!covering_) Change(transition && currentState_ && HasTransition(currentState_->Type(), type)).Detach();
}

// An exception in the transition screen must not stop the change.
static engine::Task<> Safely(engine::Task<> picture) {
  try {
    co_await picture;
  } catch (...) {
    engine::LogCurrentException("the picture between two states");
  }
}

engine::Task<> Fsm::Change(bool covered) {
  if (covered) {
    // The old state keeps running until the transition screen covers it.
    covering_ = covered_ = true;
    co_await Safely(transition->Show(comingState_->Type()));
    covering_ = false;
  }
  const int change = ++changes_;
  // True once a later change has begun: if change 1 still waits in Switch when change 2 starts,
  // changes_ is 2 and the first gives up, leaving the screen to the second.
  auto overtaken = [this, change] { return covering_ || changes_ != change; };
  // Taken out now, so that callbacks of requests made during Switch wait for their own change.
  auto callBacks = std::exchange(callBacks_, {});
  const bool entered = co_await Switch(std::exchange(comingState_, nullptr), std::exchange(comingParam_, nullptr));
  for (auto& callBack : callBacks) engine::Guarded("after a change of state", [&] { callBack(); });
  if (overtaken()) co_return;  // the later change does the rest
  const bool uncover = std::exchange(covered_, false);
  if (uncover && transition) co_await Safely(transition->Hide());
  // Hiding can take frames in which another change begins, so ask again.
  if (overtaken() || (!entered && !uncover)) co_return;
  if (currentState_) engine::Guarded("entering a state", [&] { currentState_->EnterFinish(); });
  if (loading_) Plugins::Get().EndLoading(std::exchange(loading_, 0));
}

// An exception while leaving or entering a state must not leave the player behind the transition screen. After an
// exception in PreEnterAsync, the new state counts as not entered.
engine::Task<bool> Fsm::Switch(engine::Ref<IFsmState> state, std::shared_ptr<FsmParam> param) {
  previousState_ = currentState_;
  if (currentState_) engine::Guarded("leaving a state", [&] { currentState_->Exit(state->Type()); });
  // Free the memory that the home's screens and their pictures use, because a level needs it.
  if (currentState_ && currentState_->Type() == FsmStateType::Decoration) engine::ForgetTemplates();
  // Set before PreEnterAsync, so the new state already gets Update and LateUpdate while it is
  // still preparing, and stays current even if that fails.
  currentState_ = state;
  try {
    co_return co_await state->PreEnterAsync(std::move(param));
  } catch (...) {
    engine::LogCurrentException("entering a state");
  }
  co_return false;
}

void Fsm::Update(float deltaTime) {
  if (currentState_) currentState_->Update(deltaTime);
}
void Fsm::LateUpdate(float deltaTime) {
  if (currentState_) currentState_->LateUpdate(deltaTime);
}

}  // namespace Framework
