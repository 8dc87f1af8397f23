#pragma once
#include <map>
#include <memory>
#include <vector>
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
  // Starts a change and returns. The callback comes when the new state has been prepared. To the state that is current
  // or on its way only with force. Of several while the picture comes up, the last one counts.
  void ChangeState(FsmStateType newStateType, std::shared_ptr<FsmParam> stateParam = nullptr, bool force = false,
                   engine::Callback<void()> callBack = nullptr);
  bool Knows(FsmStateType type) const { return states_.contains(type); }
  engine::Ref<IFsmState> CurrentState() const { return currentState_; }
  engine::Ref<IFsmState> PreviousState() const { return previousState_; }
  void Update(float deltaTime);
  void LateUpdate(float deltaTime);

  static void SetTransition(TransitionScreen* screen);
  static bool HasTransition(FsmStateType from, FsmStateType to);
  static inline int32_t (*currentWorld)() = nullptr;  // of the home, by its number; whoever has it says so

 private:
  engine::Task<> Change(bool covered);
  engine::Task<bool> Switch(engine::Ref<IFsmState> state, std::shared_ptr<FsmParam> param);
  std::map<FsmStateType, engine::Own<IFsmState>> states_;
  engine::Ref<IFsmState> currentState_, previousState_;
  // On its way, until the old state is left
  engine::Ref<IFsmState> comingState_;
  std::shared_ptr<FsmParam> comingParam_;
  std::vector<engine::Callback<void()>> callBacks_;
  bool covering_ = false, covered_ = false;  // the picture comes up; it has to go again
  int changes_ = 0;                          // tells a change whether another one has overtaken it
  uint64_t loading_ = 0;                     // being measured
};

}  // namespace Framework
