#include "modes/match/screens/prepare_view.h"

#include <algorithm>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "config/t_match_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/game.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/next_level_service.h"
#include "core/services/season_pass_service.h"
#include "economy/energy_model.h"
#include "economy/unlimit_item_model.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_task_system.h"
#include "modes/match/level/progress.h"
#include "modes/match/level_lists.h"
#include "modes/match/screens/difficulty_look.h"
#include "modes/match/screens/level_cells.h"
#include "modes/match/screens/sought_toys.h"
#include "progress/match_model.h"
#include "progress/match_param.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(UITMatchLevelPrepareView);
GAME_VIEW(UITMatchGoldenHatterHelp);

namespace {
// Opens the window before the next level, for every "play" button.
struct Door : NextLevelService {
  bool Open(LobbyTurn turn, bool byItself) override {
    return UITMatchLevelPrepareView::TryToOpen(byItself, std::move(turn));
  }
} door;
const Service<NextLevelService> service{&door};
constexpr float kOpenHat = 230, kClosedHat = 104, kBoostText = 74, kLeastHeight = 1262;  // as the template has them
}  // namespace

bool UITMatchLevelPrepareView::TryToOpen(bool isAuto, LobbyTurn turn) {
  auto param = std::make_shared<UITMatchLevelPrepareViewParam>(isAuto, std::move(turn));
  return bool(UIViewSystem::Instance()->Open<UITMatchLevelPrepareView>(param));
}

void UITMatchLevelPrepareView::OnViewOpen(::ViewParam param) {
  UIPopup::OnViewOpen(param);
  DressForNextLevel(SceneObject());
  if (auto own = std::dynamic_pointer_cast<UITMatchLevelPrepareViewParam>(param)) isAutoShow_ = own->IsAutoShow;
  auto& tables = *TMatchConfigManager::Instance();
  const int32_t number = Progress::MainLevel(), difficulty = tables.GetDifficulty(number);
  const std::string level = std::to_string(number);
  SeasonPass::Get().SetEnterDifficult(difficulty);
  title_->SetText(FilledText("UI_return_reward_help_target", level));
  tag_->SetActive(difficulty > 1);
  tagText_->SetKey(difficulty == 2 ? "&key.UI_levelstart_level_empty1" : "&key.UI_levelstart_level_empty2");
  tag_->Get<Image>()->SetSprite(difficulty == 2 ? "Common01Atlas/tag_purple" : "Common01Atlas/tag_red");
  boosts_ = New<BoostSlots>(slots_);
  auto layout = tables.GetLayout(number, tables.GetLevel(number)->LayoutId);
  ShowSought(toys_, layout ? layout->TargetItemId : std::vector<int32_t>{});
  ShowHat();
  ShowPanels();
  GuideSubSystem::Instance()->Trigger(GuideTrigger::LevelPrepareOpen, level);
  boosts_->HintAtClock(clockHint_);
}
void UITMatchLevelPrepareView::ShowHat() {
  const int32_t opens = TMatchConfigManager::Instance()->GlobalConfig().MatchLevelGoldenHatterUnlock;
  const bool open = Progress::MainLevel() >= opens;
  const int32_t streak = open ? *GetStorage<StorageGlobal>().glodenHatter.winningStreakCnt : 0;
  auto& texts = LocalizationManager::Instance();
  hat_->Find<Label>("DescText")
      ->SetText(open ? texts.GetLocalizedString(streak > 0 ? "UI_tm_hat_short" : "UI_tm_hat_empty")
                     : texts.GetLocalizedString("UI_tm_hat_title") + "\n" + FilledText("UI_tm_unlocks", opens));
  hat_->Find("Marks")->SetActive(open);
  hat_->Find("Closed")->SetActive(!open);
  auto row = GameConfigManager::Instance()->GetGlodenHatterByTimes(streak);
  for (int32_t i = 1; i <= 3; ++i)
    hat_->Find("Marks/Mark" + std::to_string(i))
        ->Get<Image>()
        ->SetColor(streak >= i ? Color() : Color::Hex(0x97ACCD, 0.5f));
  // Centre the text, because there is nothing below it.
  if (!row) hat_->Find("DescText")->Rectangle()->SetAnchoredPosition({open ? 96.f : 20.f, 0});
  if (!open) {  // small while it is locked
    hat_->Rectangle()->SetSizeDelta({hat_->Rectangle()->SizeDelta().x, kClosedHat});
    hat_->Find("DescText")->Rectangle()->SetSizeDelta({-270, -16});
    hat_->Find("Hat")->SetScale(0.48f);
    hat_->Find("Help")->SetActive(false);
  }
  // Don't promise more if the next win brings just as much, as it always does in the last stage.
  if (row && row->Times == GameConfigManager::Instance()->GetGlodenHatterByTimes(streak + 1)->Times) {
    hat_->Find("DescText")->SetActive(false);
    hat_->Find("Props")->Rectangle()->SetAnchoredPosition({96, 70});
  }
  ShowLevelCells(hat_->Find("Props"), row ? CellsOf(*row) : std::vector<TMatchRewardItemData>());
}
void UITMatchLevelPrepareView::ShowPanels() {
  auto add = [&](const LevelPanel& panel, Ref<Node> to) {
    auto param = std::make_shared<LevelPanelParam>();
    param->moment = panel.moment;
    if (auto made = MakeChild(panel.view.address, to, panel.view.mixGame)) AddChild(panel.view, made, param);
  };
  auto strips = FindLevelPanels(LevelMoment::Strip);
  for (auto* strip : strips) add(*strip, strips_);
  auto plan = FindLevelPanel(LevelMoment::Before);
  if (plan) add(*plan, plan_);
  const float flag = tag_->ActiveSelf() ? 50 : 0;  // room for the tag on the button's edge
  UIRect& place = *plan_->Rectangle();
  place.SetAnchoredPosition(place.AnchoredPosition() + Vec2{0, flag});
  // Everything below the hat moves up with its lower edge.
  const float up = kOpenHat - hat_->Rectangle()->SizeDelta().y, free = boosts_->FreeHeight();
  for (Ref<Node> part : {Ref<Node>(boostText_), Ref<Node>(slots_), Ref<Node>(clockHint_), Ref<Node>(strips_)})
    part->Rectangle()->SetAnchoredPosition(part->Rectangle()->AnchoredPosition() + Vec2{0, up});
  const float text = free > 0 ? kBoostText : 0;
  boostText_->SetActive(free == 0);  // otherwise no booster is unlocked yet
  slots_->Rectangle()->SetAnchoredPosition(slots_->Rectangle()->AnchoredPosition() + Vec2{0, text + free / 2});
  strips_->Rectangle()->SetAnchoredPosition(strips_->Rectangle()->AnchoredPosition() + Vec2{0, text + free});
  UIRect& root = *SceneObject()->Find("Root")->Rectangle();
  root.SetSizeDelta(
      {root.SizeDelta().x, kLeastHeight - up - text - free + flag + (strips.empty() ? 0 : 150) + (plan ? 150 : 0)});
}
void UITMatchLevelPrepareView::OnPlay() {
  if (starts_) return;
  if (EnergyModel::Instance()->IsEnergyEmpty() && UIViewSystem::Instance()->Open("UiOutLivesController")) return;
  Start().Detach();
}
// Nothing is spent before the level has been built. The button works again later, in case the state doesn't change.
Task<> UITMatchLevelPrepareView::Start() {
  starts_ = true;
  boosts_->MarkUsed();
  LobbyTaskSystem::Instance()->BreakTaskList();
  auto param = std::make_shared<FsmParamTMatch>();
  param->level = Progress::MainLevel();
  param->layoutCfg = Progress::NextLayout();
  Main::Game()->Fsm().ChangeState(FsmStateType::TripleMatch, param);
  // Wherever the player was before, they come home to the main page, which shows what the level brings.
  EventDispatcher::Instance().DispatchEvent(
      JumpToLobbyNavigationTypeEvent{.type = UILobbyNavigationBarViewUIType::Main});
  co_await Milliseconds(4000);
  starts_ = false;
}
void UITMatchLevelPrepareView::OnClose() {
  if (starts_) return;
  if (isAutoShow_) TMatchModel::Instance()->CloseAutoShowPrepareView();
  LobbyTaskSystem::Instance()->DeclineLevel();
  DoViewClose();
}
void UITMatchLevelPrepareView::OnHelp() {
  auto param = std::make_shared<UITMatchGoldenHatterHelp::ViewParam>();
  param->OnPlayClick = {this, &UITMatchLevelPrepareView::OnPlay};
  UIViewSystem::Instance()->Open<UITMatchGoldenHatterHelp>(param);
}

// --- what the hat does

void UITMatchGoldenHatterHelp::OnViewOpen(::ViewParam param) {
  UIPopup::OnViewOpen(param);
  DressForNextLevel(SceneObject());
  if (auto own = std::dynamic_pointer_cast<ViewParam>(param)) playNow_ = own->OnPlayClick;
  const auto& rows = GameConfigManager::Instance()->GlodenHatterList();
  const int32_t streak = GetStorage<StorageGlobal>().glodenHatter.winningStreakCnt;
  for (size_t i = 0; i < 3; ++i) {
    auto stage = stages_->Child(i);
    stage->SetActive(i < rows.size());
    if (i >= rows.size()) continue;
    const bool last = i + 1 == 3 || i + 1 == rows.size();
    const bool now = streak >= rows[i].Times && (last || streak < rows[i + 1].Times);
    // The last stage also stands for all longer streaks.
    auto& row = now ? *GameConfigManager::Instance()->GetGlodenHatterByTimes(streak) : rows[i];
    stage->Find("Receive")->SetActive(now);
    stage->Find<Label>("Times")->SetText("x" + std::to_string(row.Times));
    ShowLevelCells(stage->Find("Props"), CellsOf(row));
  }
}
void UITMatchGoldenHatterHelp::OnPlay() {
  auto play = playNow_;
  DoViewClose();
  if (play) return play();
  // The help has opened by itself over the window before the level.
  if (auto prepare = UIViewSystem::Instance()->Get<UITMatchLevelPrepareView>()) prepare->OnPlay();
}
