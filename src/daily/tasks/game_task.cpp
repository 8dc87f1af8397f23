#include "daily/tasks/game_task.h"

#include <algorithm>

#include "config/feature_config_managers.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/services/currency_service.h"
#include "items/rewards.h"
#include "modes/match/level/match.h"
#include "progress/match_model.h"

using namespace engine;

const GameTask::Task& BaseGameTask::Config() const {
  static const GameTask::Task nothing;
  auto& rows = GameTaskConfigManager::Instance()->TaskList();
  auto row = std::ranges::find(rows, *record_().taskId, &GameTask::Task::Id);
  return row == rows.end() ? nothing : *row;
}
std::string BaseGameTask::Desc() const {
  auto type = GameTaskConfigManager::Instance()->GetTypeConfig(Type());
  return type ? LocalizationManager::Instance().GetLocalizedStringWithFormat(type->Loc, std::to_string(Target())) : "";
}
void BaseGameTask::UpdateCurrent(int32_t current) {
  if (IsFinished() || current == Current()) return;
  record_().current = current;
  changed();
}

namespace {

using Type = GameTaskType;

// Keeps the tasks of one category, and adds to those of one type.
class TaskHandler : public Object, public IGameTaskHandler {
 public:
  explicit TaskHandler(GameTaskCategory category) : category_(category) {}
  GameTaskCategory Category() const override { return category_; }
  bool AddTaskIfMatch(IGameTask* task) override {
    auto* own = task->Category() == category_ ? dynamic_cast<BaseGameTask*>(task) : nullptr;
    if (own) tasks_.push_back(own);
    return own;
  }
  void RemoveTask(IGameTask* task) override {
    auto known = std::ranges::find(tasks_, task);
    if (known != tasks_.end()) tasks_.erase(known);
  }
  void OnEvent(const GameTaskEvent&) override {}

 protected:
  // A task that is done may leave, and the next one come.
  template <class F>
  void ForEach(Type type, F visit) {
    for (auto* task : std::vector(tasks_))
      if (task->Type() == int32_t(type)) visit(*task);
  }
  void Add(Type type, int32_t count) {
    ForEach(type, [&](BaseGameTask& task) { task.UpdateCurrent(task.Current() + count); });
  }

 private:
  GameTaskCategory category_;
  std::vector<BaseGameTask*> tasks_;
};

class LevelTaskHandler : public TaskHandler {
 public:
  LevelTaskHandler() : TaskHandler(GameTaskCategory::Level) {}
  void Init() override {
    auto& bus = EventDispatcher::Instance();
    bus.AddEventListener(EventName::TMATCH_GAME_START, this, &LevelTaskHandler::OnStart);
    bus.AddEventListener(EventName::TMATCH_GAME_WIN, this, &LevelTaskHandler::OnWin);
  }
  bool AddTaskIfMatch(IGameTask* task) override { return TaskHandler::AddTaskIfMatch(task) && (ShowLevel(), true); }

 private:
  // A row of wins is broken by every level that begins, and whole again when that is won.
  void OnStart() {
    Add(Type::StartLevel, 1);
    ForEach(Type::ContinuousFinishLevel, [&](BaseGameTask& task) {
      if (task.IsFinished()) return;
      streaks_[&task] = task.Current();
      task.UpdateCurrent(0);
    });
  }
  void OnWin() {
    Add(Type::FinishLevel, 1);
    ForEach(Type::FinishLevelWithDifficult, [&](BaseGameTask& task) {
      auto level = Match::Current();
      auto& param = task.Config().Param;
      if (level && param.size() > 1 && level->Data()->layoutCfg.DifficultyMark >= param[1])
        task.UpdateCurrent(task.Current() + 1);
    });
    ForEach(Type::ContinuousFinishLevel, [&](BaseGameTask& task) { task.UpdateCurrent(streaks_[&task] + 1); });
    if (TMatchModel::Instance()->CurLevelEnterTimes == 1) Add(Type::FinishLevelFirst, 1);
    ShowLevel();
  }
  void ShowLevel() {
    ForEach(Type::PassSpecifiedLevel, [](BaseGameTask& task) { task.UpdateCurrent(Currency::Get().MainLevel() - 1); });
  }
  std::map<BaseGameTask*, int32_t> streaks_;
};

class MatchTimesTaskHandler : public TaskHandler {
 public:
  MatchTimesTaskHandler() : TaskHandler(GameTaskCategory::MatchTimes) {}
  void Init() override {
    auto& bus = EventDispatcher::Instance();
    bus.Listen(this, &MatchTimesTaskHandler::OnToy);
    bus.Listen(this, &MatchTimesTaskHandler::OnToys);
  }

 private:
  void OnToy(const TMatchTripleEvent& event) { Count(event.id, -event.deltaCnt); }
  void OnToys(const TMatchTripleBoostHandleEvent& event) { Count(event.id, event.cnt); }
  void Count(int32_t toy, int32_t count) {
    Add(Type::MatchTimes, count);
    ForEach(Type::MatchSpecifiedTimes, [&](BaseGameTask& task) {
      auto& param = task.Config().Param;
      if (param.size() > 1 && param[1] == toy) task.UpdateCurrent(task.Current() + count);
    });
  }
};

class UseBoostTaskHandler : public TaskHandler {
 public:
  UseBoostTaskHandler() : TaskHandler(GameTaskCategory::UseBoost) {}
  void OnEvent(const GameTaskEvent& event) override {
    int32_t inLevels = 0;
    for (auto [item, count] : event.DicData) {
      ForEach(Type::UseSpecifiedBoost, [&, item = item, count = count](BaseGameTask& task) {
        auto& param = task.Config().Param;
        if (param.size() > 1 && param[1] == item) task.UpdateCurrent(task.Current() + count);
      });
      auto row = GameConfigManager::Instance()->GetItem(item);
      const auto type = row ? CommonUtils::GetItemType(*row) : ItemType::None;
      if (type >= ItemType::Magnet && type <= ItemType::Frozen) inLevels += count;
    }
    Add(Type::UseBoost, inLevels);
  }
};

class GainStarTaskHandler : public TaskHandler {
 public:
  GainStarTaskHandler() : TaskHandler(GameTaskCategory::GainStar) {}
  void Init() override {
    EventDispatcher::Instance().AddEventListener(EventName::TMATCH_GAME_WIN, this, &GainStarTaskHandler::OnWin);
  }

 private:
  void OnWin() {
    auto level = Match::Current();
    if (!level) return;
    Add(Type::GainStar, level->Data()->stars);
    if (level->Data()->stars == 3) Add(Type::GainFullStar, 1);
  }
};

template <class Handler>
std::unique_ptr<IGameTaskHandler> Make() {
  return std::make_unique<Handler>();
}
const bool joined = RegisterTaskHandler(&Make<LevelTaskHandler>) && RegisterTaskHandler(&Make<MatchTimesTaskHandler>) &&
                    RegisterTaskHandler(&Make<UseBoostTaskHandler>) && RegisterTaskHandler(&Make<GainStarTaskHandler>);

}  // namespace
