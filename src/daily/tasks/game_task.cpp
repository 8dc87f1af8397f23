#include "daily/tasks/game_task.h"

#include <algorithm>

#include "config/feature_config_managers.h"
#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/services/currency_service.h"
#include "core/services/next_level_service.h"
#include "core/services/team_service.h"
#include "core/time/time_text.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/ui/button.h"
#include "lobby/lobby_task_system.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

const GameTask::Task& BaseGameTask::Config() const {
  static const GameTask::Task nothing;
  auto& rows = GameTaskConfigManager::Instance()->TaskList();
  auto row = std::ranges::find(rows, *record_().taskId, &GameTask::Task::Id);
  return row == rows.end() ? nothing : *row;
}
std::string BaseGameTask::Desc() const {
  auto type = GameTaskConfigManager::Instance()->GetTypeConfig(Type());
  if (!type) return "";
  auto& texts = LocalizationManager::Instance();
  const std::string count = Category() == GameTaskCategory::OnlineTime
                                ? CommonUtils::FormatPropItemTime(int64_t(Target()) * 1000)
                                : std::to_string(Target());
  if (GameTaskType(Type()) != GameTaskType::UseSpecifiedBoost) return FilledText(type->Loc, count);
  auto item = GameConfigManager::Instance()->GetItem(Config().Param.size() > 1 ? Config().Param[1] : 0);
  return texts.GetLocalizedStringWithFormats(type->Loc, {item ? texts.GetLocalizedString(item->Name) : "", count});
}
std::string BaseGameTask::Progress() const {
  const int32_t now = std::min(Current(), Target());
  return Category() == GameTaskCategory::OnlineTime ? CommonUtils::FormatPropItemTime(int64_t(now) * 1000)
                                                    : ProgressText(now, Target());
}

void BaseGameTask::UpdateCurrent(int32_t current) {
  if (IsFinished() || current == Current()) return;
  if (Category() == GameTaskCategory::OnlineTime && current < Target()) {
    Preferences::Get().SetInt(SecondsKey(), current - record_().current);
  } else {
    if (Waiting()) Preferences::Get().Delete(SecondsKey());
    record_().current = current;
  }
  changed();
}
void BaseGameTask::Number() {
  if (record_().uId) return;
  auto& used = GetStorage<StorageGlobal>().usedTaskIdCount;
  ++used;
  record_().uId = *used;
}
std::string BaseGameTask::SecondsKey() const {
  return Format("OnlineTimeTask{0}-{1}", *GetStorage<StorageCommon>().playerId, *record_().uId);
}
int32_t BaseGameTask::Waiting() const {
  return Category() == GameTaskCategory::OnlineTime ? int32_t(Preferences::Get().GetInt(SecondsKey())) : 0;
}
void BaseGameTask::Settle() {
  const int32_t seconds = Waiting();
  if (!seconds) return;
  record_().current += seconds;
  Preferences::Get().Delete(SecondsKey());
}

namespace {

bool OpenLevel(LobbyTurn turn) { return NextLevel::Get().Open(std::move(turn)), true; }
// Stop the lobby's list, otherwise its next window would cover the team page.
bool GoToTeam() {
  LobbyTaskSystem::Instance()->BreakTaskList();
  EventDispatcher::Instance().DispatchEvent(
      JumpToLobbyNavigationTypeEvent{.type = UILobbyNavigationBarViewUIType::Team});
  return true;
}
bool TapInLobby(const char* entry) {
  auto* lobby = CommonUtils::TryGetLobbyView();
  // Search only the main page, because the page of the screw game has buttons with the same names.
  auto* page = lobby ? dynamic_cast<UIView*>(lobby->MainView()) : nullptr;
  auto place = page ? page->SceneObject()->FindDeep(entry) : nullptr;
  auto button = place ? place->Get<Button>() : nullptr;
  return button && (button->Click(), true);
}
bool ShowWeek(LobbyTurn turn) {
  const bool open = Currency::Get().MainLevel() >= GameConfigManager::Instance()->GlobalConfig().WeeklyChallengeUnlcok;
  return (open && UIViewSystem::Instance()->Open("WeeklyChallengeView", std::make_shared<UIViewParam>(turn))) ||
         OpenLevel(turn);
}

}  // namespace

bool BaseGameTask::HasPlace() const {
  return Category() != GameTaskCategory::GainResource && Category() != GameTaskCategory::OnlineTime;
}
bool BaseGameTask::Jump(LobbyTurn turn) const {
  using enum GameTaskCategory;
  switch (Category()) {
    case Level:
    case MatchTimes:
    case UseBoost:
    case GainStar:
    case GainWeeklyCollect:
    case CostResource:
      return OpenLevel(std::move(turn));
    case LevelChest:
      return TapInLobby("ButtonGradeBox");
    case StarChest:
      return TapInLobby("ButtonStars");
    case ModifyName:  // members of a team do it on the chat page, which others can't open
      return Team::Get().HasTeam() ? GoToTeam()
                                   : bool(UIViewSystem::Instance()->Open("UiPlayerNameModifyController",
                                                                         std::make_shared<UIViewParam>(turn)));
    case JoinTeam:
    case TeamAskHelp:
    case HelpTeammate:
      return GoToTeam();
    case WeekChallengeUpgrade:
      return ShowWeek(std::move(turn));
    default:
      return false;
  }
}
