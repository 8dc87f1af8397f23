#pragma once
#include <memory>
#include "engine/object/task.h"

enum class FsmStateType : int32_t {
  Non,
  Launch,
  Login,
  Activity,
  Decoration,
  CG,
  Transition,
  TripleMatch,
  Makeover,
  FLG,
  PVP,
  OneLine,
  FindFriend,
  Pipe,
  LineDianDian,
  MakeUp,
  MiniCooking,
  Plot,
  ScrewGame,
};

// What the caller of ChangeState passes to the new state. Each mode derives its own class.
class FsmParam {
 public:
  virtual ~FsmParam() = default;
};

// One mode of the game.
class IFsmState : public engine::Object {
 public:
  virtual FsmStateType Type() const = 0;
  virtual engine::Task<bool> PreEnterAsync(std::shared_ptr<FsmParam> param) = 0;  // false: it couldn't be entered
  virtual void EnterFinish() {}  // called once the transition screen, if any, is gone
  virtual void Update(float) {}
  virtual void LateUpdate(float) {}
  virtual void Exit(FsmStateType) {}  // receives the next state's type
};
