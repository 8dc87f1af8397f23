#include "liveops/offers/screw_chances/ad_ladder.h"

#include <algorithm>

#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/screw.h"
#include "core/join_lobby.h"
#include "core/services/texts_service.h"
#include "engine/data/fields.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "engine/ui/ui_rect.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "liveops/offers/screw_chances/video_button.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "lobby/show_later.h"
#include "net/api_manager.h"
#include "sdk/ads/ad_logic_manager.h"
#include "sdk/ads/watch_video.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/popup.h"
#include "ui/rewards/reward_slot.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"

using namespace engine;

namespace {
constexpr auto kPlace = eAdReward::ScrewBonusAd;
constexpr auto kReason = BiUtil::ItemChangeReason::ScrewBonusAd;
auto& Ads() { return AdLogicManager::Instance(); }

// Gifts of videos that have not been granted yet. They are already saved while the video plays, because the game may be
// closed during it.
constexpr char kOwed[] = "ScrewAdLadder.Owed", kPlays[] = "ScrewAdLadder.Plays";
std::vector<ItemData> Owed() {
  const std::string text = Preferences::Get().GetText(kOwed);
  JsonReader in(text);
  return ReadRows<ItemData>(in);
}
void Owe(const std::vector<ItemData>& gifts, bool plays) {
  auto& preferences = Preferences::Get();
  preferences.InTransaction([&] {
    preferences.SetText(kOwed, ItemsAsText(gifts));
    preferences.SetInt(kPlays, plays);
  });
}

}  // namespace

RowRef<Ad::ScrewBonusAd> ScrewAdLadder::Row() const {
  for (auto& row : AdConfigManager::Instance().GetConfig<Ad::ScrewBonusAd>())
    if (row.GroupId == Ads().GetBiAdCommondId() && !row.AdNum.empty()) return &row;
  return nullptr;
}
int32_t ScrewAdLadder::Watched() const { return Ads().GetRewardWatchedCount(kPlace); }
int32_t ScrewAdLadder::Stage() const {
  auto row = Row();
  return row ? int32_t(std::ranges::count_if(row->AdNum, [this](int32_t need) { return need <= Watched(); })) : 0;
}
std::pair<int32_t, int32_t> ScrewAdLadder::ToNext() const {
  auto row = Row();
  const auto stage = size_t(Stage());
  if (!row || stage >= row->AdNum.size()) return {};
  if (!Owed().empty()) return {0, 1};  // the next finished video brings the gift of the one that was skipped
  const int32_t before = stage ? row->AdNum[stage - 1] : 0;
  return {Watched() - before, row->AdNum[stage] - before};
}
float ScrewAdLadder::Part() const {
  auto row = Row();
  if (!row) return 0;
  const auto [done, whole] = ToNext();
  return whole ? (float(Stage()) + float(done) / float(whole)) / float(row->AdNum.size()) : 1;
}
bool ScrewAdLadder::IsOpen() const {
  auto row = Row();
  return row && Watched() < row->AdNum.back() && Ads().GetRewardLastCount(kPlace) > 0 && Ads().IsRewardUnlock(kPlace);
}
Task<std::vector<ItemData>> ScrewAdLadder::Watch() {
  const int32_t before = Watched();
  auto row = Row();
  if (!row) co_return {};
  const auto waiting = Owed();
  auto gifts = waiting;
  const auto all = ItemsOf(row->RewardId, row->RewardCnt);
  for (size_t i = 0; i < std::min(all.size(), row->AdNum.size()); ++i)
    if (row->AdNum[i] == before + 1) gifts.push_back(all[i]);
  Owe(gifts, true);
  bool earned = false;
  {
    auto now = watching_.Take();
    earned = co_await WatchVideo(kPlace);
  }
  if (!earned) {
    Owe(Watched() == before ? waiting : gifts, false);  // if no video was shown, its gifts are not owed
    co_return {};
  }
  Pay();
  EventDispatcher::Instance().DispatchEvent(EventName::ScrewBonusAdStateChange);
  co_return gifts;
}
std::vector<ItemData> ScrewAdLadder::Pay() {
  auto gifts = CommonUtils::AddRewards(Owed(), {.reason = kReason});
  BookTogether([] { Owe({}, false); });
  return gifts;
}
// There is no telling whether the interrupted video was watched to its end, so the player gets its gifts.
void ScrewAdLadder::PayForCutOff() {
  if (!watching_.Any() && Preferences::Get().GetInt(kPlays)) ShowLater(Pay());
}

namespace {

class UIScrewAdBonusView : public UIPopup {
 public:
  static constexpr Address<UIScrewAdBonusView> kAddress{"UIADBonus/UIADBonus"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    MakeRoom();
    for (size_t i = 0; i < row_->ChildCount(); ++i) slots_.push_back(AddChildView<RewardSlot>(row_->Child(i)));
    bar_->SetValue(ScrewAdLadder::Instance().Part());
    EventDispatcher::Instance().AddEventListener(EventName::AdResetState, this, &UIScrewAdBonusView::Refresh);
    Refresh();
  }
  void OnViewUpdate(float delta) override {
    UIPopup::OnViewUpdate(delta);
    ShowWhetherReady(*play_->node(), kPlace);
  }

 private:
  // If there are more gifts than the template has steps, adds steps and makes all of them smaller.
  void MakeRoom() {
    auto row = ScrewAdLadder::Instance().Row();
    const size_t gifts = row ? row->AdNum.size() : 0, steps = row_->ChildCount();
    if (gifts <= steps) return;
    for (size_t i = steps; i < gifts; ++i) Copy(row_->Child(0), row_);
    const float scale = float(steps) / float(gifts);
    UIRect& rect = RectOf(row_);
    rect.SetAnchoredPosition(rect.AnchoredPosition() - Vec2{0, rect.SizeDelta().y * (1 - scale) / 2});
    rect.SetSizeDelta({rect.SizeDelta().x / scale, rect.SizeDelta().y});
    row_->SetScale(scale);
  }
  void Refresh() {
    auto& ladder = ScrewAdLadder::Instance();
    auto row = ladder.Row();
    const int32_t got = ladder.Stage() - int32_t(Owed().size());
    for (size_t i = 0; i < slots_.size(); ++i) {
      const bool shown = row && i < std::min(row->RewardId.size(), row->AdNum.size());
      slots_[i]->SceneObject()->SetActive(shown);
      if (!shown) continue;
      RewardSlotParam gift;
      gift.items = {{row->RewardId[i], row->RewardCnt[i]}};
      gift.state = int32_t(i) < got ? RewardState::Claimed : RewardState::Coming;
      slots_[i]->Refresh(gift);
      row_->Child(i)->Find<Label>("Need")->SetText(std::to_string(row->AdNum[i]));
    }
    Change(bar_.get(), &Slider::Value, &Slider::SetValue, ladder.Part(), 0.5f);
    const auto [done, whole] = ladder.ToNext();
    next_->SetText(whole ? LocalizationManager::Instance().GetLocalizedStringWithFormats(
                               "UI_dailyAds_progress", {std::to_string(done), std::to_string(whole)})
                         : "");
    play_->SetInteractable(ladder.IsOpen());
  }
  Task<> OnPlay() {
    play_->SetInteractable(false);
    auto gifts = co_await ScrewAdLadder::Instance().Watch();
    Refresh();
    const bool last = !gifts.empty() && !ScrewAdLadder::Instance().IsOpen();
    ShowGranted<UIGetRewardView>(std::move(gifts), {.reason = kReason});
    if (last) DoViewClose();  // its button could not be used until tomorrow
  }
  std::vector<Ref<RewardSlot>> slots_;
  Bound<Node> row_{this, "Root/Steps"};
  Bound<Slider> bar_{this, "Root/Bar"};
  Bound<Label> next_{this, "Root/Next"};
  Bound<Button> play_{this, "Root/PlayButton", &UIScrewAdBonusView::OnPlay};
};
GAME_VIEW(UIScrewAdBonusView);

class UIScrewAdBonusGateView : public LobbyEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    RefreshOn(EventName::ScrewBonusAdStateChange);
    RefreshOn(EventName::AdResetState);
    LobbyEntry::OnViewOpen(std::move(param));
  }

 private:
  // Needs the server's time, because its day decides when the videos are reset.
  static bool KnowsDay() { return APIManager::Instance().GetLastSyncServerTime() != 0; }
  bool Shown() override { return ScrewAdLadder::Instance().IsOpen(); }
  LobbyFace Face() override {
    const bool online = KnowsDay();
    base_->SetSprite(online ? "Common01Atlas/entry_blue" : "Common01Atlas/entry_steel");
    if (!online) return {.text = Texts::Get().Get("&key.UI_common_offline")};
    return {.leftMs = Ads().AdResetLeftMs(), .part = ScrewAdLadder::Instance().Part()};
  }
  void OnTap() override {
    if (KnowsDay()) return void(UIViewSystem::Instance()->Open<UIScrewAdBonusView>());
    FlySystem::Instance().ShowTip("&key.UI_store_common_offlineerr_text");
  }
  Bound<Image> base_{this, "Base"};
};
const bool joined =
    RegisterLobbyEntry({"ButtonADBouns", &kViewKind<UIScrewAdBonusGateView>, kScrewPage, nullptr, "popcorn", "blue"}) &&
    JoinLobby({.name = "ScrewAdLadder", .pages = kEveryPage, .onReturnHome = [](const FsmParamDecoration&) {
                 ScrewAdLadder::Instance().PayForCutOff();
                 return false;
               }});

}  // namespace
