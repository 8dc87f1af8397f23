#pragma once
#include <memory>
#include <vector>
#include "core/events/tasks.h"
#include "core/sub_system.h"

// A task that counts what the player does. Used by daily tasks and by the crazy box.
class IGameTask {
 public:
  virtual ~IGameTask() = default;
  virtual GameTaskCategory Category() const = 0;
  virtual int32_t Type() const = 0;  // a GameTaskType
};

// Decides how an event advances the tasks of one category.
class IGameTaskHandler {
 public:
  virtual ~IGameTaskHandler() = default;
  virtual void Update(float) {}
  virtual GameTaskCategory Category() const = 0;
  virtual void Init() {}
  virtual void UnInit() {}
  virtual bool AddTaskIfMatch(IGameTask* task) = 0;
  virtual void RemoveTask(IGameTask* task) = 0;
  virtual void OnEvent(const GameTaskEvent& event) = 0;
};
std::vector<std::unique_ptr<IGameTaskHandler>> MakeTaskHandlers();  // one for each category

// Passes what happens in the game on to the tasks that count it.
class GameTaskSystem : public GlobalSystem<GameTaskSystem>, public IInitable, public IUpdatable {
 public:
  void Init() override;
  void Release() override;
  void Update(float delta) override;
  void AddTask(IGameTask* task);
  void RemoveTask(IGameTask* task);

 private:
  void OnEvent(const GameTaskEvent& event);
  std::vector<std::unique_ptr<IGameTaskHandler>> handlers_;  // by category
};
