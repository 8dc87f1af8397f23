#pragma once
#include <map>
#include <memory>
#include <vector>
#include "core/fsm_state.h"
#include "engine/object/callback.h"

namespace Framework {

// The picture that covers the game while it changes from one mode to another. Without one, the change is visible.
class TransitionScreen {
 public:
  virtual ~TransitionScreen() = default;
  virtual engine::Task<> Show(FsmStateType to) = 0;  // ends when it covers the whole screen
  virtual engine::Task<> Hide() = 0;                 // ends when it is gone
};

// The game's modes, as a state machine. One state is current; a change can take several frames.
class Fsm : public engine::Object {
 public:
  void RigsterState(FsmStateType type, engine::Own<IFsmState> state);  // throws if this type is already registered
  // Starts a change of state and returns immediately. The callback is called when the new state has been prepared, or
  // couldn't be entered. Unless `force` is set, nothing happens if the state is already current or about to be entered.
  // If this is called several times while the transition screen is appearing, the last call wins.
  void ChangeState(FsmStateType newStateType, std::shared_ptr<FsmParam> stateParam = nullptr, bool force = false,
                   engine::Callback<void()> callBack = nullptr);
  bool Knows(FsmStateType type) const { return states_.contains(type); }
  engine::Ref<IFsmState> CurrentState() const { return currentState_; }
  engine::Ref<IFsmState> PreviousState() const { return previousState_; }
  void Update(float deltaTime);
  void LateUpdate(float deltaTime);

  static void SetTransition(TransitionScreen* screen);
  static bool HasTransition(FsmStateType from, FsmStateType to);
  static inline int32_t (*homeWorldId)() = nullptr;  // set by src/decoration

 private:
  engine::Task<> Change(bool covered);
  engine::Task<bool> Switch(engine::Ref<IFsmState> state, std::shared_ptr<FsmParam> param);
  std::map<FsmStateType, engine::Own<IFsmState>> states_;
  engine::Ref<IFsmState> currentState_, previousState_;
  // The state that will be entered once the old one has been left
  engine::Ref<IFsmState> comingState_;
  std::shared_ptr<FsmParam> comingParam_;
  std::vector<engine::Callback<void()>> callBacks_;
  bool covering_ = false, covered_ = false;  // the transition screen is appearing; it must be hidden again
  int changes_ = 0;                          // lets a change notice that a later one has replaced it
  uint64_t loading_ = 0;                     // measurement of the loading time; 0: none
};

}  // namespace Framework
