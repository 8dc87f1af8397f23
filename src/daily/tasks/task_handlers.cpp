// How the tasks of each category advance.
#include <algorithm>
#include <map>

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/decoration.h"
#include "core/events/match.h"
#include "core/events/team.h"
#include "core/services/currency_service.h"
#include "core/services/team_service.h"
#include "daily/tasks/game_task.h"
#include "items/rewards.h"
#include "modes/match/level/match.h"
#include "progress/clock.h"
#include "progress/match_model.h"

using namespace engine;

namespace {

using Type = GameTaskType;

// Base class: keeps the tasks of one category. Add() raises the progress of those that have a certain type.
class TaskHandler : public Object, public IGameTaskHandler {
 public:
  explicit TaskHandler(GameTaskCategory category) : category_(category) {}
  GameTaskCategory Category() const override { return category_; }
  bool AddTaskIfMatch(IGameTask* task) override {
    auto* own = task->Category() == category_ ? dynamic_cast<BaseGameTask*>(task) : nullptr;
    if (!own) return false;
    own->Number();
    tasks_.push_back(own);
    return true;
  }
  void RemoveTask(IGameTask* task) override {
    auto known = std::ranges::find(tasks_, task);
    if (known != tasks_.end()) tasks_.erase(known);
  }
  void OnEvent(const GameTaskEvent&) override {}

 protected:
  const std::vector<BaseGameTask*>& Tasks() const { return tasks_; }
  // Visits a copy of the list, because a task that is done may be removed, and the next one added.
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
  void RemoveTask(IGameTask* task) override {
    TaskHandler::RemoveTask(task);
    streaks_.erase(task);
  }

 private:
  // Every level that begins resets the streak of wins, and winning it restores the streak. This way, a level that is
  // left counts as lost.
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
  std::map<IGameTask*, int32_t> streaks_;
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

// Counts events by the amount that they carry, or as one each.
template <GameTaskCategory category, Type type>
struct TellsCount : TaskHandler {
  TellsCount() : TaskHandler(category) {}
  void OnEvent(const GameTaskEvent& event) override { Add(type, event.ListData.empty() ? 1 : event.ListData[0]); }
};

// Counts the boosters, coins and stars that the player spends or gains.
template <GameTaskCategory category, Type boosters, Type coins, Type stars>
struct ResourceTaskHandler : TaskHandler {
  ResourceTaskHandler() : TaskHandler(category) {}
  void OnEvent(const GameTaskEvent& event) override {
    for (auto [id, amount] : event.DicData) {
      if (id >= int32_t(ResourceId::Magnet) && id <= int32_t(ResourceId::Clock)) Add(boosters, amount);
      if (id == int32_t(ResourceId::Coin)) Add(coins, amount);
      if (id == int32_t(ResourceId::Key)) Add(stars, amount);
    }
  }
};

class JoinTeamTaskHandler : public TaskHandler {
 public:
  JoinTeamTaskHandler() : TaskHandler(GameTaskCategory::JoinTeam) {}
  void Init() override {
    EventDispatcher::Instance().AddEventListener(TeamCreateEvent::kName, this, &JoinTeamTaskHandler::OnJoined);
    EventDispatcher::Instance().AddEventListener(TeamJoinTeamSuccessEvent::kName, this, &JoinTeamTaskHandler::OnJoined);
  }
  bool AddTaskIfMatch(IGameTask* task) override {
    if (!TaskHandler::AddTaskIfMatch(task)) return false;
    if (Team::Get().HasTeam()) OnJoined();
    return true;
  }

 private:
  void OnJoined() {
    ForEach(Type::JoinTeam, [](BaseGameTask& task) { task.UpdateCurrent(1); });
  }
};

// Counts one kind of team event.
template <GameTaskCategory category, Type type, class Event>
class TeamTaskHandler : public TaskHandler {
 public:
  TeamTaskHandler() : TaskHandler(category) {}
  void Init() override { EventDispatcher::Instance().AddEventListener(Event::kName, this, &TeamTaskHandler::OnDone); }

 private:
  void OnDone() { Add(type, 1); }
};

// Counts the seconds since the login, whatever the player does.
class OnlineTimeTaskHandler : public TaskHandler {
 public:
  OnlineTimeTaskHandler() : TaskHandler(GameTaskCategory::OnlineTime) {}
  void Init() override {
    auto& bus = EventDispatcher::Instance();
    bus.AddEventListener(EventName::LOGIN_SUCCESS, this, &OnlineTimeTaskHandler::OnLogin);
    bus.AddEventListener(EventName::DecorationEnterFinish, this, &OnlineTimeTaskHandler::OnHome);
    TimeTickModel::Instance()->Register({this, &OnlineTimeTaskHandler::OnTick});
  }
  bool AddTaskIfMatch(IGameTask* task) override {
    if (!TaskHandler::AddTaskIfMatch(task)) return false;
    if (auto* own = Tasks().back(); own->Current() == 0) {
      own->UpdateCurrent(seconds_);
      own->Settle();
    }
    return true;
  }

 private:
  void OnLogin() { online_ = true, seconds_ = 0; }
  void OnTick() {
    if (!online_) return;
    ++seconds_;
    Add(Type::OnlineTime, 1);
  }
  void OnHome() {
    for (auto* task : Tasks()) task->Settle();
  }
  bool online_ = false;
  int32_t seconds_ = 0;
};

template <class... Handlers>
std::vector<std::unique_ptr<IGameTaskHandler>> Make() {
  std::vector<std::unique_ptr<IGameTaskHandler>> made;
  (made.push_back(std::make_unique<Handlers>()), ...);
  return made;
}

}  // namespace

std::vector<std::unique_ptr<IGameTaskHandler>> MakeTaskHandlers() {
  using Category = GameTaskCategory;
  return Make<LevelTaskHandler, MatchTimesTaskHandler, UseBoostTaskHandler, GainStarTaskHandler,
              TellsCount<Category::GainWeeklyCollect, Type::GainWeeklyCollect>,
              ResourceTaskHandler<Category::CostResource, Type::CostPropItem, Type::CostCoin, Type::CostResource>,
              ResourceTaskHandler<Category::GainResource, Type::GainPropItem, Type::GainCoin, Type::GainResource>,
              TellsCount<Category::LevelChest, Type::LevelChest>, TellsCount<Category::StarChest, Type::StarChest>,
              OnlineTimeTaskHandler, JoinTeamTaskHandler,
              TeamTaskHandler<Category::ModifyName, Type::ModifyName, TeamModifyPlayerNameSuccessEvent>,
              TeamTaskHandler<Category::TeamAskHelp, Type::TeamAskHelp, TeamAskHelpSuccessEvent>,
              TeamTaskHandler<Category::HelpTeammate, Type::HelpTeammate, TeamSendHelpSuccessEvent>,
              TellsCount<Category::WeekChallengeUpgrade, Type::WeekChallengeUpgrade>>();
}
