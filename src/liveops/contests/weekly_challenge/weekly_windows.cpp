#include "liveops/contests/weekly_challenge/weekly_windows.h"

#include <algorithm>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/services/server_time_service.h"
#include "core/time/time_text.h"
#include "core/time/units.h"
#include "engine/data/text.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"
#include "items/rewards.h"
#include "lobby/guide/guide_sub_system.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/item_kinds.h"
#include "ui/rewards/item_view.h"
#include "ui/sound_player.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

using State = WeeklyLadder::State;

bool DoublesItems(int32_t gift) {
  auto row = GameConfigManager::Instance()->GetItem(gift);
  return row && ItemType(row->ItemType) == ItemType::WeeklyChallengeBuff;
}
std::string WeeklyPicture(int32_t item) {
  if (auto shown = ItemKindOf(ItemType::WeeklyChallengeBuff).shownItem; shown && DoublesItems(item)) item = shown();
  auto row = GameConfigManager::Instance()->GetItem(item);
  return row ? row->Atlas + "/" + row->Icon : "UIIconAllAtlas/sunflower";
}

int64_t WeeklyWindow::EndOfWeek() const { return int64_t(ServerTime::Get().NowMs()) + Week().LeftMs(); }

void WeeklyLadderWindow::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  steps_ = {list_->Content()->Child(0), [this](auto step) { return AddChildView<RewardSlot>(step->Find("Slot")); }};
  Show();
}
// Without the server's time, no new week begins.
void WeeklyLadderWindow::OnWeekOver() {
  Week().KeepUp();
  Week().LeftMs() > 0 ? Show() : OnClose();
}
void WeeklyLadderWindow::Show() {
  time_->Until(EndOfWeek(), {this, &WeeklyLadderWindow::OnWeekOver});
  bar_->SetValue(Week().Part());
  count_->SetText(ProgressText(Week().Gathered(), Week().Needed()));
  steps_.UpdateWith(Week().Ladder(), [this](const WeeklyChallengeReward* row, RewardSlot& slot, int32_t index) {
    const int32_t number = index + 1;
    RewardSlotParam gift;
    gift.items = {{row->RewardId, row->RewardCnt}};
    gift.state = number < Week().Step()    ? RewardState::Claimed
                 : number == Week().Step() ? RewardState::Coming
                                           : RewardState::Locked;
    slot.Refresh(gift);
    auto step = slot.SceneObject()->Parent();
    step->Find("Here")->SetActive(number == Week().Step());
    step->Find<Label>("Number")->SetText(std::to_string(number));
  });
  if (Week().Current())
    CommonUtils::ScrollToCenter(list_, steps_.GetCellAt(Week().Step() - 1)->SceneObject()->Parent());
  auto* prize = WeeklyLadder::Prize(Week().Ladder());
  prize_->SetActive(prize);
  if (prize) ShowItem(prize_, {prize->RewardId, prize->RewardCnt});
}
void WeeklyLadderWindow::OnHelp() { UIViewSystem::Instance()->Open(Look().help, std::make_shared<HelpParam>()); }

void WeeklyPrizeWindow::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  auto& wanted = static_cast<WeeklyChallengeViewParam&>(*param);
  const bool waits = wanted.disableUnlockText && Week().LeftMs() > 0;  // for the next week
  time_->node()->SetActive(waits);
  if (waits) time_->Until(EndOfWeek(), {this, &WeeklyPrizeWindow::OnClose});
  if (wanted.disableUnlockText)
    tips_->SetKey(Look().next);
  else
    tips_->SetText(FilledText(Look().locked, Week().Kind().opensAt()));
  auto* prize = WeeklyLadder::Prize(Week().LadderAt(wanted.at));
  prize_->SetActive(prize);
  if (!prize) return;
  auto item = std::make_shared<ItemViewParam>();
  item->data = {prize->RewardId, prize->RewardCnt};
  AddChildView<UIItemView>(prize_, item);
}

void WeeklyGauge::OnViewOpen(ViewParam param) {
  GuideSubSystem::Instance()->RegisterTarget(Look().gauge, SceneObject());
  LobbyEntry::OnViewOpen(std::move(param));
}
LobbyFace WeeklyGauge::Face() {
  const State now = Week().Now();
  const bool finished = now == State::Finished;
  auto* step = now == State::Runs ? Week().Current() : nullptr;
  ShowTime(step && WeeklyLadder::KnowsTime() ? CommonUtils::FormatLongToTimeStr(Week().LeftMs(), false) : "");
  LobbyFace face{.text = finished ? "" : Text(),
                 .leftMs = finished ? Week().LeftMs() : 0,
                 .part = finished ? 1 : Week().Part(),
                 .opensAt = Week().Kind().opensAt(),
                 .level = Week().Kind().level()};
  if (step) ShowGift(face, {step->RewardId, step->RewardCnt});
  if (const auto gifts = Week().Gifts(); !gifts.empty()) gift_ = gifts.front();
  if (!gift_.id) return face;
  face.claim = true;
  face.part = 1;
  ShowGift(face, gift_);
  const auto ladder = Week().Ladder();
  const auto full = size_t(Week().Step()) - 1;  // number of full steps; 0 if a new week has begun
  if (full > 0 && full <= ladder.size())
    face.text = ProgressText(ladder[full - 1]->CollectNum, ladder[full - 1]->CollectNum);
  return face;
}
void WeeklyGauge::OnGiftShown() {
  if (!std::exchange(gift_, {}).id) return;  // several gifts may land one after the other
  Refresh();
  ShowNext();
}
void WeeklyGauge::ShowTime(std::string_view left) {
  left_->node()->Parent()->SetActive(!left.empty());
  left_->SetText(left);
}
void WeeklyGauge::ShowGift(LobbyFace& face, const ItemData& gift) {
  face.next = WeeklyPicture(gift.id);
  const auto row = GameConfigManager::Instance()->GetItem(gift.id);
  amount_->SetText(DoublesItems(gift.id) ? "x2" : row ? CommonUtils::AmountText(*row, gift) : "");
}
std::string WeeklyGauge::Text() const {
  const State now = Week().Now();
  if (now == State::Locked) return Format("{0}", Week().Kind().opensAt());
  if (!WeeklyLadder::KnowsTime()) return LocalizationManager::Instance().GetLocalizedString("&key.UI_common_offline");
  return now == State::Waits ? "…" : ProgressText(Week().Gathered(), Week().Needed());
}
int32_t WeeklyGauge::TakeGained() {
  const int32_t gained = Week().TakeGained();
  if (gained > 0) FlyIn(gained).Detach();
  return gained;
}
// Returns true when the player has seen the gauge for this long without a window over it, false as soon as they leave
// its page, for example for a level.
Task<bool> WeeklyGauge::InSight(float seconds) {
  for (float seen = 0; seen < seconds; seen = UIViewSystem::Instance()->IsTaken() ? 0 : seen + Time().delta) {
    co_await NextFrame();
    if (!SceneObject()->Active()) co_return false;
  }
  co_return true;
}
// Lets the items fly in from the level button.
Task<> WeeklyGauge::FlyIn(int32_t count) {
  constexpr float kArrives = 0.5f;  // until the page is in its place and the clouds of the loading screen have parted
  constexpr int32_t kMost = 8;
  auto level = ParentView() ? ParentView()->SceneObject()->FindDeep("LevelButton") : nullptr;
  if (!level || !co_await InSight(kArrives)) co_return;
  auto& flights = FlySystem::Instance();
  const Vec2 from = flights.PlaceOf(level);
  PlayUISound("screw_weekly_reward");
  for (int32_t i = 0; i < std::min(kMost, count); ++i)
    flights.FlyObject(Copy(icon_->node(), flights.Root()),
                      {.from = from,
                       .to = flights.PlaceOf(icon_->node()),
                       .time = 0.5f,
                       .delay = 0.05f * float(i),
                       .scale = 0.6f,
                       .trail = false},
                      {&flights, [] { PlayUISound("screw_weekly_fly"); }});
}
void WeeklyGauge::OnTap() {
  Look().tellTap(Week().Step());
  auto& guides = *GuideSubSystem::Instance();
  const bool taught = guides.IsShowingGuide();
  if (taught) guides.FinishCurrent(Look().gauge);
  if (Week().Now() == State::Finished) return ShowPrize(kWeekMs, true);
  // Without the server's time, no new week begins when the last one has ended.
  if (Week().Now() != State::Runs || Week().LeftMs() <= 0) {
    if (!WeeklyLadder::KnowsTime()) FlySystem::Instance().ShowTip("&key.UI_store_common_offlineerr_text");
    return;
  }
  UIViewSystem::Instance()->Open(Look().ladder);
  if (!taught) return;
  Week().OnPopped();  // the lesson has replaced the invitation
  UIViewSystem::Instance()->Open(Look().help, std::make_shared<HelpParam>());
}
void WeeklyGauge::OnLockedTap() {
  Look().tellTap(Week().Step());
  ShowPrize(0, false);
}
void WeeklyGauge::ShowPrize(int64_t later, bool unlocked) {
  auto param = std::make_shared<WeeklyChallengeViewParam>();
  param->at = int64_t(ServerTime::Get().NowMs()) + later;
  param->disableUnlockText = unlocked;
  UIViewSystem::Instance()->Open(Look().prize, param);
}
