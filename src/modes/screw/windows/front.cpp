#include "modes/screw/windows/front.h"

#include <algorithm>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/economy.h"
#include "core/services/texts_service.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/platform/platform.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/screens/buy_booster.h"
#include "modes/screw/play/screw_level.h"
#include "modes/screw/windows/ends.h"
#include "modes/screw/windows/purchase.h"
#include "sdk/ads/ad_logic_manager.h"
#include "storage/storage_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/ui_root.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(ScrewFront);

namespace {
constexpr int32_t kLate = 10;  // seconds

template <BoosterType type>
Ref<Node> Target() {
  auto front = UIViewSystem::Instance()->Get<ScrewFront>();
  return front ? front->ButtonOf(type) : nullptr;
}
const bool targets = RegisterFlyTarget({&Target<BoosterType::ExtraSlot>, ItemType::ExtraSlot}) &&
                     RegisterFlyTarget({&Target<BoosterType::BreakBody>, ItemType::BreakBody}) &&
                     RegisterFlyTarget({&Target<BoosterType::TwoTask>, ItemType::TwoTask});
}  // namespace

Ref<Node> ScrewFront::ButtonOf(BoosterType type) const { return row_->Child(size_t(type) - 1); }

void ScrewFront::OnViewOpen(ViewParam) {
  auto level = ScrewLevel::Current();
  for (size_t i = 0; i < ScrewBoosters::Kinds().size(); ++i) {
    auto& kind = ScrewBoosters::Kinds()[i];
    row_->Child(i)->Get<Button>()->Clicked.Add({this, [this, i] { OnBooster(i); }});
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::ScrewBoosterButton, row_->Child(i), kind.name);
    if (level) stock_[i] = level->GetBoosters().Stock(kind);
  }
  auto& bus = EventDispatcher::Instance();
  for (auto* event : {ResChangeEvent::kName, EventName::REFRESH_BUY_PROP_ADS, EventName::LANGUAGE_CHNAGE})
    bus.AddEventListener(event, this, &ScrewFront::Refresh);
  bus.AddEventListener(EventName::LANGUAGE_CHNAGE, this, &ScrewFront::WriteLevel);
  bus.Listen(this, &ScrewFront::OnSale);
  WriteLevel();
  Refresh();
  Platform::Get().Paused.Add({this, &ScrewFront::OnPutAway});
  if (!level) return;
  level->GetBoosters().Changed.Add({this, &ScrewFront::Refresh});
  level->GetBoard().Settled.Add({this, &ScrewFront::Refresh});
  if (!level->Plan().guide.empty()) {
    guide_->SetActive(true);
    guideText_->SetKey("&key." + level->Plan().guide);
  }
  FollowBoard(*level);
  MakeRoomForBanner();
}
// Keeps parts of this screen beside the objects on the board that they belong to, also when the screen changes.
void ScrewFront::FollowBoard(const ScrewLevel& level) {
  auto& board = level.GetBoard();
  auto place = [&board](Ref<Node> part, Vec3 at) {
    auto root = UIRoot::Instance().mRoot;
    const Vec2 pixels = board.GetCamera()->WorldToScreen(at).xy();
    part->SetWorldPosition(root->ToWorld(Vec3(CommonUtils::ScreenToCanvasPos(root, pixels))));
  };
  constexpr Vec3 kBesideArea{5.15f, 0, 0};
  place(addSlot_->node(), board.Area().node()->WorldPosition() + kBesideArea);
  place(guide_.get(), Vec3(level.Plan().guideAt));
}
// Moves the boosters right above the banner, where they are still below the tray.
void ScrewFront::MakeRoomForBanner() {
  constexpr float kUsual = 110, kAbove = 8;
  banner_ = AdLogicManager::Instance().TryShowBanner(eAdBanner::ScrewGame);
  if (!banner_) return;
  const float told = AdLogicManager::Instance().BannerHeight();
  for (auto* part : {row_.get(), hammer_.get()}) {
    UIRect& rect = *part->Rectangle();
    rect.SetAnchoredPosition({rect.AnchoredPosition().x, (told > 0 ? told : kUsual) + kAbove});
  }
}
void ScrewFront::WriteLevel() {
  auto level = ScrewLevel::Current();
  const bool special = level && level->Special(), hard = level && (special || level->Row().Hard()),
             timed = level && level->Row().seconds > 0;
  level_->SetText(FilledText("UI_return_reward_help_target", level ? level->Played().index : 1));
  hardText_->SetText(Texts::Get().Get("&key.UI_hard_level_1") + " " +
                     Texts::Get().Get(special ? "&key.UI_TreasureClimb_oneShotLevel" : "&key.UI_hard_level_CAP"));
  header_->SetActive(!hard && !clock_->ActiveSelf());
  hard_->SetActive(hard && !timed);
}

// --- the clock

void ScrewFront::ShowClock() {
  header_->SetActive(false);
  clock_->SetActive(true);
  RotateBy(alarm_.get(), {0, 0, 0}, 0.01f);
  alarm_->SetAngles({0, 0, -14});
  RotateTo(alarm_.get(), {0, 0, 14}, 0.09f).SetLoops(8, true).OnComplete({this, [this] { alarm_->SetAngles({}); }});
}
void ScrewFront::OnViewUpdate(float delta) {
  UIView::OnViewUpdate(delta);
  auto level = ScrewLevel::Current();
  if (level) FollowBoard(*level);
  // Hide the hint of a won level. It is no longer needed, and the confetti flies there.
  if (level && guide_->ActiveSelf() && level->Won()) guide_->SetActive(false);
  // With one free slot left, draw attention to the button for another one.
  if (level && addSlot_->node()->ActiveSelf() && level->Rules().FreeInArea() == 1 && (sinceHop_ += delta) > 1) {
    sinceHop_ = 0;
    addSlot_->node()->SetScale(1.2f);
    ScaleTo(addSlot_->node(), 1, 0.5f).SetEase(Ease::OutBack);
  }
  if (!level || !clock_->ActiveSelf()) return;
  progress_->SetValue(std::clamp(level->SecondsLeft() / float(level->Row().seconds), 0.f, 1.f));
  const auto left = int32_t(std::max(0.f, level->SecondsLeft()));
  if (left == shownSeconds_) return;
  const bool runs = shownSeconds_ > left, late = left < kLate;
  shownSeconds_ = left;
  time_->SetText(Format("{0:00}:{1:00}", left / 60, left % 60));
  time_->SetTextColor(late ? Color::Hex(0xFF8F7C) : Color::Hex(0xFFFFFF));
  if (!late || !runs) return;
  AudioSysManager::Instance()->PlaySound("sfx_count_down");
  CompleteTweens(alarm_.get());
  alarm_->SetScale(1.25f);
  ScaleTo(alarm_.get(), 1, 0.4f);
}

// --- boosters

void ScrewFront::Refresh() {
  auto level = ScrewLevel::Current();
  const bool hammer = level && level->Rules().State() == ScrewGameState::InUseBooster;
  hammer_->SetActive(hammer);
  addSlot_->node()->SetActive(level && level->GetBoosters().OffersSlot());
  row_->SetActive(!hammer);
  for (size_t i = 0; level && i < ScrewBoosters::Kinds().size(); ++i) {
    auto& kind = ScrewBoosters::Kinds()[i];
    auto node = row_->Child(i);
    const bool open = level->GetBoosters().Opened(kind), helps = level->GetBoosters().Helps(kind);
    const int64_t stock = level->GetBoosters().Stock(kind);
    if (stock < stock_[i]) stock_[i] = stock;
    if (stock > stock_[i] && !std::exchange(counts_[i], true)) CountUp(i).Detach();
    const bool useless = level->GetBoosters().WhyNot(kind);  // grey, but a tap says why
    node->Get<Button>()->SetInteractable(!open || helps || useless);
    for (auto* part : {"Face", "Normal/Icon", "Normal/Number"}) node->Find<Image>(part)->grey = useless ? 1.f : 0.f;
    node->Find("Normal")->SetActive(open);
    node->Find("Lock")->SetActive(!open);
    node->Find<Label>("Lock/Text")->SetText(FilledText("UI_ASMR_Level", kind.opens));
    node->Find("Normal/Number")->SetActive(stock_[i] > 0);
    node->Find<Label>("Normal/Number/Text")->SetText(std::to_string(stock_[i]));
    node->Find("Normal/BuyIcon")->SetActive(stock == 0 && helps);
    node->Find("Normal/AdsIcon")->SetActive(stock == 0 && helps && BoostersForVideos());
  }
}
// Shows new boosters immediately, because the window of a purchase lets them fly to the bar itself.
void ScrewFront::OnSale(const IAPSuccessEvent&) {
  auto level = ScrewLevel::Current();
  for (size_t i = 0; level && i < stock_.size(); ++i) stock_[i] = level->GetBoosters().Stock(ScrewBoosters::Kinds()[i]);
  Refresh();
}
// The player has these boosters already. Once no window hides the bar, they fly there and are counted up.
Task<> ScrewFront::CountUp(size_t index) {
  constexpr float kFlight = 0.8f, kEach = 0.15f;
  auto& kind = ScrewBoosters::Kinds()[index];
  while (UIViewSystem::Instance()->HasPopup()) co_await NextFrame();
  auto level = ScrewLevel::Current();
  auto item = GameConfigManager::Instance()->GetItemByResourceId(kind.resource);
  const int64_t now = level ? level->GetBoosters().Stock(kind) : 0;
  if (item && now > stock_[index])
    FlySystem::Instance().FlyItem(item->ItemId, int32_t(now - stock_[index]), UIRoot::Instance().mRoot);
  co_await Seconds(kFlight);
  while (level && stock_[index] < level->GetBoosters().Stock(kind)) {
    ++stock_[index];
    AudioSysManager::Instance()->PlaySound("screw_level_get");
    Refresh();
    co_await Seconds(kEach);
  }
  counts_[index] = false;
}
void ScrewFront::OnBooster(size_t index) {
  auto level = ScrewLevel::Current();
  auto& kind = ScrewBoosters::Kinds()[index];
  if (!level) return;
  const bool any = level->GetBoosters().Stock(kind) > 0;
  if (used_[index].BlocksUse(any)) return;
  if (auto* reason = level->GetBoosters().WhyNot(kind)) return FlySystem::Instance().ShowTip(reason);
  if (!level->GetBoosters().Ready(kind)) return;
  if (!any) return SellBooster(kind);
  level->GetBoosters().Use(kind);
  used_[index].Restart();
  GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::ScrewBoosterButton);
}
void ScrewFront::OnAddSlot() {
  if (auto level = ScrewLevel::Current()) level->GetBoosters().EarnSlot().Detach();
}
void ScrewFront::PutHammerAway() {
  if (auto level = ScrewLevel::Current()) level->GetBoosters().PutHammerAway();
}
void ScrewFront::ShowTip(const LevelPanel& panel) {
  if (auto made = MakeChild(panel.view.address, tips_.get(), panel.view.mixGame))
    AddChild(panel.view, made, std::make_shared<LevelPanelParam>());
}
// Opens the pause window, but not while boxes move or after the level is won or lost.
void ScrewFront::OnPause() {
  auto level = ScrewLevel::Current();
  const auto state = level ? level->Rules().State() : ScrewGameState::None;
  if ((state == ScrewGameState::InProgress || state == ScrewGameState::InUseBooster) && !level->Rules().RowMoves())
    UIViewSystem::Instance()->Open<UILevelPausePopUp_ScrewGame>();
}
// Pauses a level with a running clock when the player leaves the app, unless a window is open.
void ScrewFront::OnPutAway(bool away) {
  auto level = ScrewLevel::Current();
  if (away && level && level->ClockRuns() && !UIViewSystem::Instance()->HasPopup() &&
      !GuideSubSystem::Instance()->IsShowingGuide())
    UIViewSystem::Instance()->Open<UILevelPausePopUp_ScrewGame>();
}
