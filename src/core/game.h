#pragma once
#include "core/fsm.h"
#include "core/sub_system_manager.h"
#include "engine/scene/node.h"

namespace Framework {

// The whole game: its subsystems and its modes. Update and LateUpdate call the subsystems first, then the current
// state, then the game's own hook. FixedUpdate does the same without the state.
class Game : public engine::Object {
 public:
  SubSystemManager& SubSystems() { return subSystemManager_; }
  Framework::Fsm& Fsm() { return *fsm_; }

  void Init();
  void Start() { subSystemManager_.Start(); }
  void Update(float deltaTime);
  void LateUpdate(float deltaTime);
  void FixedUpdate(float deltaTime);
  void OnApplicationPause(bool pauseStatus) { subSystemManager_.OnApplicationPause(pauseStatus); }
  void Release() { subSystemManager_.Release(); }
  bool IsIn(FsmStateType type) const { return fsm_ && fsm_->CurrentState() && fsm_->CurrentState()->Type() == type; }
  bool IsInDecoration() const { return IsIn(FsmStateType::Decoration); }
  bool IsInMatch() const { return IsIn(FsmStateType::TripleMatch); }
  bool IsInPVP() const { return IsIn(FsmStateType::PVP); }
  bool IsInRovivUzide() const { return IsIn(FsmStateType::ScrewGame); }

 protected:
  virtual void OnInit() = 0;
  virtual void OnUpdate(float) {}
  virtual void OnLateUpdate(float) {}
  virtual void OnFixedUpdate(float) {}

 private:
  SubSystemManager subSystemManager_;
  engine::Own<Framework::Fsm> fsm_;
};

}  // namespace Framework

// The root component, through which the engine runs the whole game.
class Main : public engine::Component {
 public:
  static engine::Ref<Framework::Game> Game() { return game_.get(); }

  void OnCreated() override;
  void OnStarted() override;
  void OnPause(bool paused) override;
  void OnDestroyed() override;

 protected:
  virtual engine::Own<Framework::Game> createGame() = 0;

 private:
  static inline engine::Own<Framework::Game> game_;
};
