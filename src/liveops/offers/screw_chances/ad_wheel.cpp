#include "liveops/offers/screw_chances/ad_wheel.h"

#include "config/feature_config_managers.h"
#include "config/filled_text.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/analytics_service.h"
#include "core/services/texts_service.h"
#include "engine/data/text.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "liveops/offers/screw_chances/video_button.h"
#include "liveops/offers/screw_chances/wheel_popup.h"
#include "progress/clock.h"
#include "sdk/ads/ad_logic_manager.h"
#include "sdk/ads/watch_video.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr auto kPlace = eAdReward::ScrewLuckySpin;
constexpr int32_t kMostPops = 3;
auto& Ads() { return AdLogicManager::Instance(); }
std::vector<ItemData> GiftsOf(const Ad::ScrewLuckySpinAd& row, bool first) {
  return first ? ItemsOf(row.RewardId1, row.RewardCnt1) : ItemsOf(row.RewardId2, row.RewardCnt2);
}

class UIScrewAdLuckySpinView : public WheelPopup {
 public:
  static constexpr Address<UIScrewAdLuckySpinView> kAddress{"UILuckySpin/UILuckyAd"};
  void OnViewOpen(ViewParam param) override {
    WheelPopup::OnViewOpen(std::move(param));
    EventDispatcher::Instance().AddEventListener(EventName::AdResetState, this, &UIScrewAdLuckySpinView::Refresh);
  }
  void OnViewUpdate(float delta) override {
    WheelPopup::OnViewUpdate(delta);
    ShowWhetherReady(*video_, kPlace);
  }

 private:
  std::vector<ItemData> Gifts() const override { return ScrewAdWheel::Instance().Gifts(); }
  bool ShowCount() override {
    desc_->SetText("");
    tips_->SetText(ProgressText(Ads().GetRewardWatchedCount(kPlace), Ads().GetRewardLimitPerDay(kPlace)));
    return ScrewAdWheel::Instance().IsOpen();
  }
  Task<std::optional<size_t>> Turn() override { return ScrewAdWheel::Instance().Turn(); }
  float Rest() const override { return 3; }
  void OnTurned() override {
    if (!ScrewAdWheel::Instance().IsOpen()) DoViewClose();
  }
  Bound<Node> video_{this, "Root/PlayButton"};
};
GAME_VIEW(UIScrewAdLuckySpinView);

}  // namespace

RowRef<Ad::ScrewLuckySpinAd> ScrewAdWheel::Row() const {
  for (auto& row : AdConfigManager::Instance().GetConfig<Ad::ScrewLuckySpinAd>())
    if (row.GroupId == Ads().GetBiAdCommondId()) return &row;
  return nullptr;
}
bool ScrewAdWheel::IsOpen() const {
  return Row() && Ads().GetRewardLastCount(kPlace) > 0 && Ads().IsRewardUnlock(kPlace);
}
std::vector<ItemData> ScrewAdWheel::Gifts() const {
  auto row = Row();
  return row ? GiftsOf(*row, Ads().GetRewardWatchedCount(kPlace) == 0) : std::vector<ItemData>();
}
Task<std::optional<size_t>> ScrewAdWheel::Turn() {
  const int32_t before = Ads().GetRewardWatchedCount(kPlace);
  auto row = Row();
  if (!row || !co_await WatchVideo(kPlace)) co_return std::nullopt;
  BiUtil::SendGameEvent(BiUtil::GameEventScrewDailyWheelSpin, before + 2);  // the number of the next turn
  const auto gifts = GiftsOf(*row, before == 0);
  const auto slot = size_t(std::max(0, DrawWeighted(before == 0 ? row->RewardPro1 : row->RewardPro2)));
  if (slot >= gifts.size()) co_return std::nullopt;
  CommonUtils::AddRewards({&gifts[slot], 1}, {.reason = BiUtil::ItemChangeReason::ScrewAds});
  JsonWriter won;
  WriteFields(&gifts[slot], FieldsOf<ItemData>(), won);
  BiUtil::SendGameEvent(BiUtil::GameEventScrewDailyWheelGet, before + 1, won.Text());
  co_return slot;
}

bool ScrewAdWheel::TryShowLuckySpinAdPopup(LobbyTurn turn) {
  auto& record = GetStorage<StorageScrew>().ad;
  const int32_t pause = ScrewGameConfigManager::Instance()->GlobalConfig().LuckySpinAdPopCD;
  if (pops_ >= kMostPops || !IsOpen() || !HasCooledDown(record.luckySpinAdLastPopTime, pause) ||
      !OpenInTurn<UIScrewAdLuckySpinView>(std::move(turn)))
    return false;
  ++pops_;
  BiUtil::SendGameEvent(BiUtil::GameEventScrewDailyWheelPage, "pop");
  if (!record.luckySpinAdFirst) BiUtil::SendGameEvent(BiUtil::GameEventScrewDailyWheelFirstPop);
  record.luckySpinAdFirst = true;
  return NoteNow(record.luckySpinAdLastPopTime);
}

namespace {
const bool joined = JoinLobby({.name = "ScrewAdWheel", .pages = kScrewPage, .invites = [](LobbyTurn turn) {
                                 return ScrewAdWheel::Instance().TryShowLuckySpinAdPopup(std::move(turn));
                               }});
}  // namespace
