#include "analytics/bi_util.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "config/t_match_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/economy.h"
#include "core/events/match.h"
#include "core/services/currency_service.h"
#include "economy/energy_model.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "modes/match/game_bi_manager.h"
#include "modes/match/level/boosters.h"
#include "modes/match/screens/difficulty_look.h"
#include "modes/match/screens/level_cells.h"
#include "modes/match/screens/level_popups.h"
#include "sdk/ads/ad_logic_manager.h"
#include "sdk/ads/watch_video.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/shake_manager.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(UITMatchContinueController);
GAME_VIEW(UITMatchWinController);
GAME_VIEW(UITMatchFailController);

namespace {
void ShowHelp(Ref<Node> cells, const std::vector<ItemData>& items) {
  const auto shown = CellsOf(items);
  ShowLevelCells(cells, shown);
  for (size_t i = 0; i < shown.size() && shown.size() == items.size() && i + 1 < cells->ChildCount(); ++i)
    if (auto item = GameConfigManager::Instance()->GetItem(items[i].id)) {
      const auto type = ItemType(item->ItemType);
      if (type == ItemType::Clock || type == ItemType::Frozen)
        cells->Child(i + 1)
            ->Find<Label>("NumberText")
            ->SetText(Format(type == ItemType::Clock ? "+{0}s" : "{0}s", shown[i].num));
    }
}
constexpr float kOffer = 240;  // height of an offer
// A window is as high as what it has to show.
void SetHeight(Ref<Node> window, int32_t height) {
  UIRect& root = *window->Find("Root")->Rectangle();
  root.SetSizeDelta({root.SizeDelta().x, float(height)});
}
}  // namespace

// --- continuing a level

void UITMatchContinueController::OnViewOpen(ViewParam param) {
  LosingPopup::OnViewOpen(param);
  if (auto own = std::dynamic_pointer_cast<Param>(param)) reason_ = own->reason;
  title_->SetKey(reason_ == LevelStop::Time ? "&key.UI_tm_timeout" : "&key.UI_tm_spaceout");
  text_->SetKey(reason_ == LevelStop::Time ? "&key.UI_tm_timeout_text" : "&key.UI_tm_spaceout_text");
  row_ = TMatchConfigManager::Instance()->GetRevive(int(reason_), match_ ? match_->continues : 0);
  if (row_) {
    price_->SetText(Format("{0:N0}", row_->ReviveCost));
    ShowHelp(cells_, ItemsOf(row_->RewardID, row_->RewardCnt));
    ShowHelp(brings_, ItemsOf(row_->AdRewardID, row_->AdRewardCnt));
  }
  const bool main = match_ && match_->Kind().main;  // other levels have neither offers nor videos
  auto offer = main ? FindLevelPanel(LevelMoment::Revive) : nullptr;
  if (offer) {
    auto own = std::make_shared<LevelPanelParam>();
    own->moment = LevelMoment::Revive;
    own->reason = reason_;
    if (auto made = MakeChild(offer->view.address, gift_, offer->view.mixGame)) AddChild(offer->view, made, own);
  }
  auto& ads = AdLogicManager::Instance();
  const bool video = main && !offer && row_ && !row_->AdRewardID.empty() && ads.ShouldShowRV(Place());
  video_->node()->SetActive(video);
  SetHeight(SceneObject(), 810 + (video ? 160 : 0));
  if (offer) GrowBy(kOffer);
  for (auto* paid : {EventName::BuyReviveGiftPackSuccess, EventName::BuyGoldenPassSuccess})
    EventDispatcher::Instance().AddEventListener(paid, this, &UITMatchContinueController::OnPaid);
}
// Makes the window higher by `room`, or lower again. The pages after the first have that room, too, so their contents
// move to its middle.
void UITMatchContinueController::GrowBy(float room) {
  UIRect& root = *SceneObject()->Find("Root")->Rectangle();
  root.SetSizeDelta(root.SizeDelta() + Vec2{0, room});
  for (const char* page : {"Root/Losses", "Root/Stake"}) {
    UIRect& place = *SceneObject()->Find(page)->Rectangle();
    place.SetAnchoredPosition(place.AnchoredPosition() - Vec2{0, room / 2});
  }
}
eAdReward UITMatchContinueController::Place() const {
  return reason_ == LevelStop::Time ? eAdReward::TMatchReviveTimeOut : eAdReward::TMatchReviveSpaceOut;
}
// A purchase in this window also pays for the continue.
void UITMatchContinueController::OnPaid() {
  if (!std::exchange(free_, true)) LeaveRoom().Detach();
  coin_->SetActive(false);
  price_->node()->SetActive(false);
  auto text = play_->node()->Find<Label>("Row/Text");
  text->SetKey(reason_ == LevelStop::Time ? "&key.UI_special_offer_freecontinue1"
                                          : "&key.UI_special_offer_freecontinue2");
}
// Removes the room of the offer once all its items have flown away.
Task<> UITMatchContinueController::LeaveRoom() {
  if (gift_->ChildCount() == 0) co_return;
  co_await Until([offer = gift_->Child(0)] { return !offer || !offer->ActiveSelf(); });
  GrowBy(-kOffer);
}
void UITMatchContinueController::OnContinue() {
  if (over_ || !match_ || !row_ || match_->Rules().Settled() || earlyTaps_.BlocksUnread()) return;
  const LevelKind& kind = match_->Kind();
  const bool festival = match_->Data()->playType == TMatchPlayType::ActivityHappyFood;
  auto tell = [&](BiUtil::GameEventType event) {
    if (kind.word)
      BiUtil::SendGameEvent(event, row_->ReviveCost, match_->continues, reason_ == LevelStop::Time ? "time" : "space",
                            kind.word);
  };
  tell(BiUtil::GameEventRelive);
  if (!free_) {
    if (!Pay()) return;
    // In the festival, only continuing after a full bar makes the next continue more expensive.
    if (!festival || reason_ == LevelStop::Room) ++match_->continues;
    if (!festival) GameBIManager::Instance()->CountRevive(reason_, false);
  }
  if (kind.main ? reason_ == LevelStop::Room : !festival) GameBIManager::Instance()->SetFirstRevieData();
  GoOn(row_->RewardID, row_->RewardCnt);
  tell(BiUtil::GameEventReliveSuccess);
}
bool UITMatchContinueController::Pay() {
  using Reason = BiUtil::ItemChangeReason;
  const bool festival = match_->Data()->playType == TMatchPlayType::ActivityHappyFood;
  BiUtil::ItemChangeReasonArgs reason{.reason = reason_ == LevelStop::Time ? Reason::TimeRelive
                                                : festival                 ? Reason::FoodLevelRevival
                                                                           : Reason::SpaceRelive,
                                      .data1 = std::to_string(festival ? match_->Data()->level : match_->continues)};
  if (festival) reason.data2 = reason_ == LevelStop::Time ? "time" : "space";
  auto& purse = Currency::Get();
  if (purse.Cost(ResourceId::Coin, row_->ReviveCost, reason)) return true;
  IAPController::Instance()->OpenPartPopup(int32_t(row_->ReviveCost - purse.Amount(ResourceId::Coin)),
                                           match_->Kind().continues,
                                           reason_ == LevelStop::Time ? "timeout" : "spaceout");
  return false;
}
void UITMatchContinueController::OnVideo() {
  if (!earlyTaps_.BlocksUnread()) ShowVideo().Detach();
}
Task<> UITMatchContinueController::ShowVideo() {
  if (over_ || watching_ || !match_) co_return;
  watching_ = true;
  const bool earned = co_await WatchVideo(Place());
  watching_ = false;
  if (!earned || over_) co_return;
  ++match_->continues;
  GameBIManager::Instance()->CountRevive(reason_, true);
  GoOn(row_->AdRewardID, row_->AdRewardCnt);
}
// The continue has been paid for, so its items don't come out of the player's stock. They have the effect that the
// window shows.
void UITMatchContinueController::GoOn(const std::vector<int32_t>& ids, const std::vector<int32_t>& counts) {
  over_ = true;
  DoViewClose();
  match_->GoOn(ItemsOf(ids, counts));
  TMatchReviveEvent event;
  event.reason = int32_t(reason_);
  EventDispatcher::Instance().DispatchEvent(event);
}
void UITMatchContinueController::OnGiveUp() {
  // The first tap only shows what would be lost, so it needn't wait as long.
  if (over_ || watching_ || earlyTaps_.BlocksUnread(lossesSeen_ ? 1 : 0.5)) return;
  if (!std::exchange(lossesSeen_, true)) {
    AudioSysManager::Instance()->PlaySound("Yx_Botton_tip");
    return ShowLosses();
  }
  if (ShowNextStake()) return;
  over_ = true;
  DoViewClose();
  if (match_) match_->Lose(reason_);
}

// --- won

void UITMatchWinController::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  auto match = Match::Current();
  const TMatchLevelData example, &level = match ? *match->Data() : example;
  const int32_t seconds = int32_t(level.LastTimes), stars = match ? std::max(level.stars, 1) : 3;
  const bool main = !match || match->Kind().main;
  constexpr const char* kSounds[] = {"Yx_Success_1", "Yx_Success_2", "Yx_Success_3"};
  AudioSysManager::Instance()->PlaySound(kSounds[std::min(stars, 3) - 1]);
  if (main) BiUtil::SendGameCompleteBoardShowEvent(level.level);
  if (level.playType != TMatchPlayType::SpecialLevel) DressForLevel(SceneObject());
  time_->SetText(Format("{0:00}:{1:00}", seconds / 60, seconds % 60));
  stars_->SetActive(main);
  SceneObject()->Find("Root/InsideGroup/Count")->SetActive(main);
  // Without stars, everything below them moves up, and the time moves to the middle.
  const float up = main ? 0 : 240;
  for (const char* name : {"Root/InsideGroup/Time", "Root/InsideGroup/Cells"}) {
    UIRect& place = *SceneObject()->Find(name)->Rectangle();
    const Vec2 at = place.AnchoredPosition();
    place.SetAnchoredPosition({main ? at.x : 0, at.y + up});
  }
  ShowStars(stars).Detach();
  auto gains = CellsOfLevel(true);
  cells_->Rectangle()->SetSizeDelta({780, gains.size() > 4 ? 380.f : 190.f});
  ShowLevelCells(cells_, gains);
  auto panel = main ? FindLevelPanel(LevelMoment::Won) : nullptr;
  SetHeight(SceneObject(), 720 - int32_t(up) + (gains.empty() ? 0 : gains.size() > 4 ? 400 : 210) + (panel ? 240 : 0));
  if (panel)
    if (auto made = MakeChild(panel->view.address, won_, panel->view.mixGame))
      AddChild(panel->view, made, std::make_shared<LevelPanelParam>());
}
Task<> UITMatchWinController::ShowStars(int32_t stars) {
  for (int32_t i = 1; i <= 3; ++i) stars_->Find(Format("Stars{0}/Icon", i))->SetScale(0);
  auto count = stars_->Parent()->Find<Label>("InsideGroup/Count");
  co_await Milliseconds(300);
  for (int32_t i = 1; i <= std::min(stars, 3); ++i) {
    auto icon = stars_->Find(Format("Stars{0}/Icon", i));
    icon->SetScale(1.9f);
    ScaleTo(icon, 1, 0.22f).SetEase(Ease::InQuad).SetUnscaled();
    co_await Milliseconds(240);
    count->SetText("+" + std::to_string(i));
  }
}
void UITMatchWinController::OnClose() {
  if (std::exchange(left_, true)) return;
  auto match = Match::Current();
  if (!match) return DoViewClose();
  if (match->Kind().main) BiUtil::SendGameCompleteBoardCloseEvent(match->Data()->level);
  DoViewClose();
  match->GoHomeAfter(LevelEnd::Won).Detach();
}

// --- lost

void UITMatchFailController::OnViewOpen(ViewParam param) {
  AudioSysManager::Instance()->PlaySound("Yx_Failed");
  ShakeManager::Instance().ShakeMedium();
  UIPopup::OnViewOpen(param);
  DressForLevel(SceneObject());
  auto match = Match::Current();
  const bool cost = !match || match->CostLife();
  lost_->SetActive(cost);
  endless_->SetActive(!cost);
  if (match && match->Rules().NearlyDone()) text_->SetKey("&key.UI_tm_fail_text");
  boosts_ = New<BoostSlots>(slots_);
  boosts_->HintAtClock(clockHint_);
  EventDispatcher::Instance().AddEventListener(EventName::BuyEnergyInOutLives, this, &UITMatchFailController::OnRetry);
}
// Returns true if the player has a life for another try.
static bool TellClick(const Match& match, const char* button) {
  const bool alive = !EnergyModel::Instance()->IsEnergyEmpty();
  BiUtil::SendGameEvent(BiUtil::GameEventFailPageClick, match.Data()->level, button, alive ? "true" : "false");
  return alive;
}
void UITMatchFailController::OnRetry() {
  auto match = Match::Current();
  if (left_ || !match) return;
  if (!TellClick(*match, "try") && UIViewSystem::Instance()->Open("UiOutLivesController")) return;
  left_ = true;
  boosts_->MarkUsed();
  DoViewClose();
  EventDispatcher::Instance().DispatchEvent(EventName::TMATCH_GAME_TRY_AGAIN);
}
void UITMatchFailController::OnHome() {
  if (earlyTaps_.Blocks() || std::exchange(left_, true)) return;
  auto match = Match::Current();
  if (!match) return DoViewClose();
  TellClick(*match, "close");
  match->LeaveLevel();
}
