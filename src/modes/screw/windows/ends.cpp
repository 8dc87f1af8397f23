#include "modes/screw/windows/ends.h"

#include <algorithm>

#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/screw.h"
#include "core/services/currency_service.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "modes/match/screens/level_cells.h"
#include "modes/screw/windows/intros.h"
#include "sdk/ads/ad_logic_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(UILevelPausePopUp_ScrewGame);
GAME_VIEW(UIConfirmLeaveLevelPopup_ScrewGame);
GAME_VIEW(UIKeepPlayingPopup_ScrewGame);
GAME_VIEW(UITryAgainPopup_ScrewGame);
GAME_VIEW(UIScrewWinPopup_ScrewGame);

namespace {
constexpr float kPageWide = 840;

std::string LevelName(int32_t level) { return FilledText("UI_return_reward_help_target", level); }
std::shared_ptr<LevelPanelParam> ParamOf(LevelMoment moment, LevelFailReason reason = LevelFailReason::None) {
  auto param = std::make_shared<LevelPanelParam>();
  param->moment = moment;
  switch (reason) {
    case LevelFailReason::None:
    case LevelFailReason::Exit:
      param->reason = LevelStop::Left;
      break;
    case LevelFailReason::Timer:
      param->reason = LevelStop::Time;
      break;
    case LevelFailReason::CollectableArea:
    case LevelFailReason::ConnectFailed:
      param->reason = LevelStop::Room;
      break;
    default:
      param->reason = LevelStop::Blocker;
  }
  return param;
}
}  // namespace

// --- a pause

void UILevelPausePopUp_ScrewGame::OnQuit() {
  DoViewClose();
  UIViewSystem::Instance()->Open<UIConfirmLeaveLevelPopup_ScrewGame>();
}
void UILevelPausePopUp_ScrewGame::OnSettings() { UIViewSystem::Instance()->Open("UIScrewSettingPopup"); }

// --- what is at stake

void ScrewLosingPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  level_ = ScrewLevel::Current();
  if (!level_ || level_->Special()) return;
  auto add = [this](const LevelPanel& panel, Ref<Node> place) {
    auto made = MakeChild(panel.view.address, place, panel.view.mixGame);
    if (made) AddChild(panel.view, made, ParamOf(panel.moment, level_->Rules().Reason()));
    return made;
  };
  for (auto* panel : FindScrewPanels(LevelMoment::AtStake)) {
    auto page = MakeChild("UIScrewMain/StakePage", strip_.get(), false);
    page->SetPosition({kPageWide * float(pages_), 0, 0});
    if (add(*panel, page)) ++pages_;
  }
  for (auto* panel : FindScrewPanels(LevelMoment::Standing))
    if (add(*panel, standing_.get())) noBanner_ = AdLogicManager::Instance().HideBanner();
}
bool ScrewLosingPopup::ShowNextPage() {
  constexpr float kSlide = 0.2f;
  if (pageTaps_.Blocks()) return true;
  if (++shown_ >= pages_) return false;
  pageTaps_.Restart();
  AudioSysManager::Instance()->PlaySound("Yx_Botton_tip");
  CompleteTweens(strip_.get());
  MoveTo(strip_.get(), {-kPageWide * float(shown_), strip_->Position().y, 0}, kSlide).SetUnscaled();
  return true;
}

// --- leaving

void UIConfirmLeaveLevelPopup_ScrewGame::OnViewOpen(ViewParam param) {
  ScrewLosingPopup::OnViewOpen(std::move(param));
  const bool cost = !level_ || level_->CostLife();
  life_->SetActive(cost);
  free_->SetActive(!cost);
  if (!cost) text_->SetKey("&key.UI_findfriend_leavedesc");  // no life is lost
  if (level_) clock_ = level_->RunClock();
}
void UIConfirmLeaveLevelPopup_ScrewGame::OnLeave() {
  if (ShowNextPage()) return;
  DoViewClose();
  if (level_) level_->Leave();
}

// --- continuing a lost level

namespace {
struct LostLook {
  LevelFailReason reason;
  const char *title, *icon, *text;
  const char* brings = "";
};
constexpr LostLook kLost[] = {
    {LevelFailReason::CollectableArea, "&key.UI_screw_lost_slots", "UIIconAllAtlas/slot-plus",
     "&key.UI_screw_lost_text", "+{0}"},
    {LevelFailReason::ConnectFailed, "&key.UI_screw_lost_slots", "UIIconAllAtlas/slot-plus",
     "&key.UI_screw_new_rope_text", "+{0}"},
    {LevelFailReason::Timer, "&key.UI_tm_timeout", "UIIconAllAtlas/clock", "&key.UI_tm_timeout_text", "+{0}s"},
    {LevelFailReason::BombFailed, "&key.UI_screw_lost_bomb", "UIIconAllAtlas/bomb", "&key.UI_screw_lost_bomb_text"},
    {LevelFailReason::IceFailed, "&key.UI_screw_lost_stuck", "ScrewAtlas/ice-3", "&key.UI_screw_lost_stuck_text"},
    {LevelFailReason::ShutterFailed, "&key.UI_screw_lost_stuck", "ScrewAtlas/shutter-closed",
     "&key.UI_screw_lost_stuck_text"},
    {LevelFailReason::LockFailed, "&key.UI_screw_lost_stuck", "UIIconAllAtlas/lock", "&key.UI_screw_lost_stuck_text"},
    {LevelFailReason::TieFailed, "&key.UI_screw_lost_stuck", "ScrewAtlas/chain-link", "&key.UI_screw_lost_stuck_text"},
};
// A rope that holds its screws although there is room for them.
constexpr LostLook kStuckRope{LevelFailReason::ConnectFailed, "&key.UI_screw_lost_stuck", "ScrewAtlas/rope",
                              "&key.UI_screw_lost_stuck_text"};
}  // namespace

void UIKeepPlayingPopup_ScrewGame::OnViewOpen(ViewParam param) {
  ScrewLosingPopup::OnViewOpen(std::move(param));
  const auto reason = level_ ? level_->Rules().Reason() : LevelFailReason::CollectableArea;
  auto* look = std::ranges::find(kLost, reason, &LostLook::reason);
  if (look == std::end(kLost)) look = kLost;
  if (reason == kStuckRope.reason && level_->Rules().FreeInArea()) look = &kStuckRope;
  title_->SetKey(look->title);
  icon_->SetSprite(LoadShownSprite(look->icon));
  text_->SetKey(look->text);
  const int32_t price = level_ ? level_->ContinuePrice() : 900;
  price_->SetText(Format("{0:N0}", price));
  if (price > 0 && level_) brings_->SetText(Format(look->brings, level_->ContinueBrings()));
  if (price > 0) return AddOffers(reason);
  hopeless_ = true;
  carousel_->SetActive(false);
  coin_->SetActive(false);
  price_->node()->SetActive(false);
  playText_->SetKey("&key.UI_common_ok");
}
// The offers are side by side. They are shown in turn, and the player can swipe them.
void UIKeepPlayingPopup_ScrewGame::AddOffers(LevelFailReason reason) {
  const auto panels =
      level_ && !level_->Special() ? FindScrewPanels(LevelMoment::Revive) : std::vector<const LevelPanel*>();
  for (auto* panel : panels)
    if (auto made = MakeChild(panel->view.address, cells_.get(), panel->view.mixGame)) {
      AddChild(panel->view, made, ParamOf(LevelMoment::Revive, reason));
      ++offers_;
    }
  carousel_->SetActive(offers_ > 0);
  for (size_t i = 0; i < dots_->ChildCount(); ++i) dots_->Child(i)->SetActive(offers_ > 1 && int32_t(i) < offers_);
  if (!offers_) return;
  pager_ = carousel_->Find("List")->Get<UIPageable>();
  pager_->Init(offers_);
  pager_->DelegatePageChanged = {this, &UIKeepPlayingPopup_ScrewGame::ShowDots};
  ShowDots(0);
  for (auto* paid : {EventName::ScrewBuyReviveGiftPackSuccess, EventBuyScrewGoldenPassSuccess::kName})
    EventDispatcher::Instance().AddEventListener(paid, this, &UIKeepPlayingPopup_ScrewGame::OnPaid);
}
void UIKeepPlayingPopup_ScrewGame::ShowDots(int32_t page) {
  since_ = 0;
  for (size_t i = 0; i < dots_->ChildCount(); ++i) dots_->Child(i)->Find("PointSelect")->SetActive(int32_t(i) == page);
}
void UIKeepPlayingPopup_ScrewGame::OnViewUpdate(float delta) {
  constexpr float kEach = 3;
  ScrewLosingPopup::OnViewUpdate(delta);
  if (offers_ < 2 || pager_->Moving() || IAPController::Instance()->IsPaying() || (since_ += delta) < kEach) return;
  const int32_t page = pager_->CurrentPage();
  if (page == 0) way_ = 1;
  if (page == offers_ - 1) way_ = -1;
  since_ = 0;
  pager_->GotoPage(page + way_);
}
// A purchase in this window also pays for the continue.
void UIKeepPlayingPopup_ScrewGame::OnPaid() {
  free_ = true;
  offers_ = 0;
  for (auto& part : {coin_.get(), price_->node(), carousel_.get()}) part->SetActive(false);
  playText_->SetKey("&key.UI_tm_free");
}
void UIKeepPlayingPopup_ScrewGame::OnPlayOn() {
  if (over_ || earlyTaps_.BlocksUnread() || IAPController::Instance()->IsPaying()) return;
  if (hopeless_ || !level_) return GiveUp();
  const int32_t price = level_->ContinuePrice();
  if (!level_->Continue(free_))
    return IAPController::Instance()->OpenPartPopup(
        int32_t(price - Currency::Get().Amount(ResourceId::Coin)),
        level_->Rules().Reason() == LevelFailReason::Timer ? ShopPartSource::buyitem : ShopPartSource::relive);
  over_ = true;
  DoViewClose();
}
void UIKeepPlayingPopup_ScrewGame::OnClose() {
  if (!earlyTaps_.BlocksUnread(HasNextPage() ? 0.5 : 1)) GiveUp();  // turning the page costs nothing
}
void UIKeepPlayingPopup_ScrewGame::GiveUp() {
  if (over_ || ShowNextPage()) return;
  over_ = true;
  DoViewClose();
  if (level_) level_->GiveUp();
}

// --- lost for good

void UITryAgainPopup_ScrewGame::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  auto level = ScrewLevel::Current();
  const bool cost = !level || level->CostLife();
  title_->SetText(LevelName(ScrewMainLevel()));
  life_->SetActive(cost);
  free_->SetActive(!cost);
}
void UITryAgainPopup_ScrewGame::OnTryAgain() {
  if (std::exchange(over_, true)) return;
  DoViewClose();
  if (auto level = ScrewLevel::Current()) level->TryAgain();
}
void UITryAgainPopup_ScrewGame::OnClose() {
  if (earlyTaps_.Blocks() || std::exchange(over_, true)) return;
  DoViewClose();
  if (auto level = ScrewLevel::Current()) level->Leave();
}

// --- won

void UIScrewWinPopup_ScrewGame::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  noBanner_ = AdLogicManager::Instance().HideBanner();
  auto level = ScrewLevel::Current();
  const int32_t index = level ? level->Played().index : 1;
  const bool special = level && level->Special();
  level_->SetText(LevelName(index));
  level_->node()->SetActive(!special);
  const auto gains = special ? std::vector<TMatchRewardItemData>() : FindScrewGains();
  ShowLevelCells(cells_.get(), gains);
  const auto standings = level ? level->Standings() : std::vector<const LevelPanel*>();
  for (auto* panel : standings)
    if (auto made = MakeChild(panel->view.address, standing_.get(), panel->view.mixGame))
      AddChild(panel->view, made, ParamOf(LevelMoment::Standing));
  // The window is as high as its contents need.
  constexpr float kCells = 220, kStanding = 310;
  UIRect& root = *SceneObject()->Find("Root")->Rectangle();
  const float more = (gains.empty() ? 0 : kCells) + (standings.empty() ? 0 : kStanding);
  root.SetSizeDelta(root.SizeDelta() + Vec2{0, more});
  ShowProgress(index).Detach();
}
// Shows the progress towards the next new feature.
Task<> UIScrewWinPopup_ScrewGame::ShowProgress(int32_t won) {
  constexpr float kWait = 1.5f, kGrow = 0.4f;
  const auto before = NextScrewUnlock(won, false), now = NextScrewUnlock(ScrewMainLevel(), true);
  auto write = [this](const ScrewUnlock& unlock) {
    progressText_->SetText(unlock.of ? ProgressText(unlock.done, unlock.of) : "");
  };
  progress_->node()->SetActive(before.feature != GameFeatureType::None);
  if (before.feature == GameFeatureType::None) co_return;
  feature_->SetSprite(LoadShownSprite(FeatureIcon(before.feature)));
  progress_->SetValue(before.Part());
  write(before);
  co_await Seconds(kWait);
  co_await Count(before.Part(), now.Part(), kGrow, {this, [this](float part) { progress_->SetValue(part); }});
  AudioSysManager::Instance()->PlaySound("sfx_ui_number_plus");
  write(now);
}
void UIScrewWinPopup_ScrewGame::OnContinue() {
  if (std::exchange(over_, true)) return;
  DoViewClose();
  if (auto level = ScrewLevel::Current()) level->Leave();
}
