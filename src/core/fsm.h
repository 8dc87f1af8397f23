#pragma once
#include <map>
#include <memory>
#include "core/fsm_state.h"
#include "engine/object/callback.h"

namespace Framework {

// The picture that hides the game while it changes between its modes. Its owner sets one; without it a change is
// direct.
class TransitionScreen {
 public:
  virtual ~TransitionScreen() = default;
  virtual engine::Task<> Show(FsmStateType to) = 0;  // until it covers everything
  virtual engine::Task<> Hide() = 0;                 // until it has gone
};

// The game's modes: one is current, and changes take time.
class Fsm : public engine::Object {
 public:
  void RigsterState(FsmStateType type, engine::Own<IFsmState> state);  // throws when there is one of this type
  // Starts a change and returns. The callback comes when the new state has been prepared. To the current state only
  // with force. Changes are not queued: ask for the next one when the last is complete.
  void ChangeState(FsmStateType newStateType, std::shared_ptr<FsmParam> stateParam = nullptr, bool force = false,
                   engine::Callback<void()> callBack = nullptr);
  engine::Ref<IFsmState> CurrentState() const { return currentState_; }
  engine::Ref<IFsmState> PreviousState() const { return previousState_; }
  void Update(float deltaTime);
  void LateUpdate(float deltaTime);

  static void SetTransition(TransitionScreen* screen);
  static bool HasTransition(FsmStateType from, FsmStateType to);
  static inline int32_t (*currentWorld)() = nullptr;  // of the home, by its number; whoever has it says so

 private:
  engine::Task<> Change(engine::Ref<IFsmState> state, std::shared_ptr<FsmParam> param,
                        engine::Callback<void()> callBack, bool covered);
  engine::Task<bool> Switch(engine::Ref<IFsmState> state, std::shared_ptr<FsmParam> param);
  std::map<FsmStateType, engine::Own<IFsmState>> states_;
  engine::Ref<IFsmState> currentState_, previousState_;
  uint64_t loading_ = 0;  // being measured
};

}  // namespace Framework
