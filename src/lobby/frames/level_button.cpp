#include "lobby/frames/level_button.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "config/filled_text.h"
#include "config/t_match_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/events/match.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/next_level_service.h"
#include "engine/data/preferences.h"
#include "engine/motion/tween.h"
#include "lobby/guide/guide_sub_system.h"
#include "progress/special_level_model.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_targets.h"
#include "ui/ui_root.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr char kShownStreak[] = "LobbyMain.LevelButton.Streak";
constexpr int32_t kMostMarks = 3;

Ref<UILobbyMainViewLevelButton> Shown() {
  auto* lobby = CommonUtils::TryGetLobbyView();
  return lobby && lobby->MainView() ? lobby->MainView()->LevelButtonView() : nullptr;
}
std::vector<Ref<Node>>& Buttons() {  // one on each page
  static std::vector<Ref<Node>> buttons;
  return buttons;
}
// Returns the level button of the visible page. Items without a counter fly there, because they are used in the next
// level.
Ref<Node> Here() {
  for (auto& button : Buttons())
    if (button && button->Active() && std::abs(button->WorldPosition().x) < UIRoot::Instance().RootWidth() / 2)
      return button;
  return nullptr;
}
const bool target = RegisterFlyTarget({&Here, ItemType::None, kFlyHome | kFlyShop | kFlyGuild, 10});
const bool check = JoinLobby({.name = "GoldenHatter", .result = [](LobbyTurn turn) {
                                auto button = Shown();
                                return button && button->TryShowGoldenHatter(std::move(turn));
                              }});

}  // namespace

void UILobbyMainViewLevelButton::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(std::move(param));
  std::erase_if(Buttons(), [](auto& button) { return !button; });
  Buttons().push_back(levelButton_->node());
  if (!GuideSubSystem::Instance()->GetTarget(GuideTargetType::LobbyLevelButton)) Teach();
  EventDispatcher::Instance().Listen(this, &UILobbyMainViewLevelButton::OnPage);
  EventDispatcher::Instance().AddEventListener(EventName::LobbyRefreshShow, this,
                                               &UILobbyMainViewLevelButton::RefreshUI);
  EventDispatcher::Instance().AddEventListener(EventName::SpecialLevelRefresh, this,
                                               &UILobbyMainViewLevelButton::OnSpecialLevel);
  RefreshUI();
}
// Lessons point to the level button of the visible page.
void UILobbyMainViewLevelButton::OnPage(const LobbyNavigationActiveTypeEvent& page) {
  if (page.type == Page()) Teach();
}
void UILobbyMainViewLevelButton::Teach() {
  GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::LobbyLevelButton, levelButton_->node());
}
int32_t UILobbyMainViewLevelButton::Level() const { return Currency::Get().MainLevel(); }
int32_t UILobbyMainViewLevelButton::Difficulty() const { return TMatchConfigManager::Instance()->GetDifficulty(); }
bool UILobbyMainViewLevelButton::IsSpecial() const { return TMatchSpecialLevelModel::Instance()->ShowSpecialLevel(); }
void UILobbyMainViewLevelButton::Play() {
  if (TMatchSpecialLevelModel::Instance()->NeedOpenSpecialMainView()) return OnSpecialLevel();
  if (!NextLevel::Get().Open()) return;
  // Explain winning streaks once, when they are unlocked. The help opens above the window that starts the level.
  auto& hat = GetStorage<StorageGlobal>().glodenHatter;
  if (hat.glodenHatterGuid || Level() < TMatchConfigManager::Instance()->GlobalConfig().MatchLevelGoldenHatterUnlock)
    return;
  hat.glodenHatterGuid = true;
  UIViewSystem::Instance()->Open("UITMatchGoldenHatterHelp");
}
int32_t UILobbyMainViewLevelButton::Streak() const {
  return std::min<int32_t>(GetStorage<StorageGlobal>().glodenHatter.winningStreakCnt, kMostMarks);
}

int32_t UIScrewLobbyMainLevelButton::Level() const { return ScrewMainLevel(); }
void UIScrewLobbyMainLevelButton::Play() {
  Analytics::Get().SendGameEvent(BiUtil::GameEventType::GameEventScrewFristLevle1Play, {});
  NextScrewLevel::Get().Open();
}

void UILobbyMainViewLevelButton::RefreshUI() {
  const int32_t difficulty = Difficulty();
  if (IsSpecial())
    levelText_->SetKey("&key.UI_spelevel_title1");
  else
    levelText_->SetText(FilledText("&key.UI_return_reward_help_target", Level()));
  tagIcon_->node()->SetActive(difficulty > 1 && !IsSpecial());
  tagIcon_->SetSprite(difficulty == 2 ? "Common01Atlas/tag_purple" : "Common01Atlas/tag_red");
  tagText_->SetKey(difficulty == 2 ? "&key.UI_levelstart_level_empty1" : "&key.UI_levelstart_level_empty2");
  // Shows only the marks whose animation the player has already seen.
  ShowMarks(IsSpecial() ? 0 : std::min<int32_t>(Streak(), Preferences::Get().GetInt(kShownStreak, 0)));
}
// While a special level waited, the button had no room for a streak that had just grown.
void UILobbyMainViewLevelButton::OnSpecialLevel() {
  RefreshUI();
  if (Shown() == this && levelButton_->node()->Active()) TryShowGoldenHatter({});
}
void UILobbyMainViewLevelButton::OnTap() {
  GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::LobbyLevelButton);
  Play();
}

void UILobbyMainViewLevelButton::ShowMarks(int32_t count) {
  pullIcon_->SetActive(count > 0);
  for (int32_t i = 0; i < kMostMarks; ++i) pullIcon_->Find("Marks")->Child(size_t(i))->SetActive(i < count);
}
bool UILobbyMainViewLevelButton::TryShowGoldenHatter(LobbyTurn turn) {
  if (IsSpecial()) return false;
  const int32_t streak = Streak();
  auto& preferences = Preferences::Get();
  const bool grows = preferences.GetInt(kShownStreak, 0) < streak;
  preferences.SetInt(kShownStreak, streak);
  ShowMarks(streak);
  if (!grows) return false;
  Ref<Node> mark = pullIcon_->Find("Marks")->Child(size_t(streak - 1));
  mark->SetScale(0);
  ScaleTo(mark, 1, 0.4f).SetEase(Ease::OutBack).OnKill({this, [turn = std::move(turn)] {}});
  return true;
}
