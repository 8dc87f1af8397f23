#include "daily/tasks/game_task_system.h"

#include <algorithm>

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "engine/object/log.h"

GAME_SYSTEM(GameTaskSystem);

void GameTaskSystem::Init() {
  EventDispatcher::Instance().Listen(this, &GameTaskSystem::OnEvent);
  handlers_ = MakeTaskHandlers();
  std::ranges::sort(handlers_, {}, [](auto& handler) { return handler->Category(); });
  for (auto& handler : handlers_) engine::Guarded("a task handler", [&] { handler->Init(); });
}
void GameTaskSystem::Release() {
  EventDispatcher::Instance().Unlisten(this, &GameTaskSystem::OnEvent);
  for (auto& handler : handlers_) engine::Guarded("a task handler", [&] { handler->UnInit(); });
  handlers_.clear();
}
void GameTaskSystem::Update(float delta) {
  for (auto& handler : handlers_) engine::Guarded("a task handler", [&] { handler->Update(delta); });
}
void GameTaskSystem::AddTask(IGameTask* task) {
  for (auto& handler : handlers_) handler->AddTaskIfMatch(task);
}
void GameTaskSystem::RemoveTask(IGameTask* task) {
  for (auto& handler : handlers_) handler->RemoveTask(task);
}
void GameTaskSystem::OnEvent(const GameTaskEvent& event) {
  for (auto& handler : handlers_)
    if (handler->Category() == event.Category) engine::Guarded("a task handler", [&] { handler->OnEvent(event); });
}
