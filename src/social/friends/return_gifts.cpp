// The gifts for returning players: one for everybody who was away for long, and one that players who installed the game
// early get once, with a certain version.
#include <algorithm>

#include "config/game_system_config_manager.h"
#include "config/rewards.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/device/native_bridge.h"
#include "core/join_lobby.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/fields.h"
#include "engine/data/json.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "net/api_manager.h"
#include "net/protocol/brimwell_api.pb.h"
#include "progress/clock.h"
#include "social/friends/return_gift.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/popup.h"
#include "ui/rewards/reward_slot.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"
#include "ui/widgets/countdown.h"

using namespace engine;

namespace {

StorageGlobal& Record() { return GetStorage<StorageGlobal>(); }
template <class Row>
std::vector<ItemData> DayOf(const Row& row, int32_t day) {
  return day == 1   ? Rewards(row.RewardId1, row.RewardCnt1)
         : day == 2 ? Rewards(row.RewardId2, row.RewardCnt2)
                    : Rewards(row.RewardId3, row.RewardCnt3);
}

class BackGiftController : public GlobalSystem<BackGiftController, ReturnGift> {
 private:
  Days& Info() const override { return Record().mailBack.rewardInfo; }
  Stored<uint64_t>& End() const override { return Record().mailBack.endTime; }
  std::vector<ItemData> RewardsOf(int32_t day) const override {
    const auto row = GameSystemConfigManager::Instance()->GetBackRewardCfg(Record().mailBack.rewardCfgId);
    return row ? DayOf(*row, day) : std::vector<ItemData>();
  }
  // Requires the server's time, because the device's clock can't be trusted to tell how long the player was away.
  bool KnowsTime() const override { return APIManager::Instance().GetLastSyncServerTime() != 0; }
  static RowRef<BackReward> GiftFor(int64_t away) {
    RowRef<BackReward> best;
    for (auto& row : GameSystemConfigManager::Instance()->BackRewardList())
      if (row.NeedTime * int64_t(1000) <= away && (!best || row.NeedTime > best->NeedTime)) best = &row;
    return best;
  }
  // Called before the login is noted in the save. If a long absence hasn't been rewarded yet, because the game was
  // started without a server, `lastVisit` keeps it. Players who come every day without a server haven't been away.
  void OnLogin() override {
    auto& last = Record().mailBack.lastVisit;
    const uint64_t before = std::max(*Record().lastLoginServerTime, *Record().lastLoginLocalTime);
    if (last == 0u || !GiftFor(int64_t(before - *last))) last = before;
    here_ = true;
    Look().Detach();
  }
  // The game can stay open for days. Players who keep playing in it aren't away, but those who return to it after a
  // long time have come back.
  void OnCrossDay() override {
    ReturnGift::OnCrossDay();
    if (!here_) return;  // the login will do the rest
    OnLogin();
    Record().lastLoginLocalTime = uint64_t(Now());
  }
  Task<> Look() {
    while (!KnowsTime())
      if (!co_await DelayCareDestory(1000)) co_return;
    auto& record = Record().mailBack;
    const auto last = int64_t(*record.lastVisit);
    record.lastVisit = 0;
    if (Now() < int64_t(*record.backCd)) co_return RefreshBackRewardState();
    if (Now() < int64_t(*record.endTime)) co_return;
    if (last == 0) co_return;  // this is the player's first visit
    const auto best = GiftFor(std::max<int64_t>(0, Now() - last));
    if (!best) co_return;
    record.rewardCfgId = best->Id;
    record.backCd = uint64_t(Now() + best->Cd * int64_t(1000));
    Begin();
  }
  bool here_ = false;
};
GAME_SYSTEM(BackGiftController);

class BackOnceController : public GlobalSystem<BackOnceController, ReturnGift> {
 public:
  const char* Mark() const override { return "once"; }

 private:
  static constexpr int32_t kVersion = 53;
  static constexpr uint64_t kInstalledUntil = 1'720'972'800'000;

  Days& Info() const override { return Record().backOnce.rewardInfo; }
  Stored<uint64_t>& End() const override { return Record().backOnce.endTime; }
  std::vector<ItemData> RewardsOf(int32_t day) const override {
    const bool buyer = IAPController::Instance()->model->IsPlayerPurchased();
    for (auto& row : GameSystemConfigManager::Instance()->BackRewardOnceList())
      if (row.IsPurchase == buyer) return DayOf(row, day);
    return {};
  }
  void OnLogin() override {
    if (TavikNativeBridge::GetVersionCode() == kVersion && GetStorage<StorageCommon>().installedAt <= kInstalledUntil)
      Compare().Detach();
  }
  // The server stores the gift, too, in case the player installs the game again. For each day, the later state counts.
  Task<> Compare() {
    const auto answer = co_await APIManager::Instance().Ask(wire::CGetRecallGift());
    if (!answer) co_return DebugUtil::LogError("[一次性回归] no answer: {0} {1}", int32_t(answer.code), answer.text);
    if (answer->storage().empty()) {
      if (Info().Count() == 0) Begin();
      co_return OnChanged();
    }
    StorageBackOnce theirs;
    JsonReader in(answer->storage());
    ReadFields(&theirs, FieldsOf<StorageBackOnce>(), in);
    if (!in.Error().empty()) co_return DebugUtil::LogError("[一次性回归] unreadable: {0}", in.Error());
    End() = *theirs.endTime;
    for (auto [day, info] : theirs.rewardInfo) {
      const bool known = Info().ContainsKey(day);
      auto own = Info().GetOrAdd(day);
      if (known && *own->state >= *info->state) continue;
      own->state = *info->state;
      own->startTime = *info->startTime;
      own->endTime = *info->endTime;
    }
    RefreshBackRewardState();
  }
  void OnChanged() override {
    JsonWriter out;
    WriteFields(&Record().backOnce, FieldsOf<StorageBackOnce>(), out);
    wire::CSetRecallGift news;
    news.set_storage(std::string(out.Text()));
    APIManager::Instance().Send<wire::CSetRecallGift, wire::SSetRecallGift>(news);
  }
};
GAME_SYSTEM(BackOnceController);

// --- the windows and buttons, which both gifts share

class ReturnGiftPopup : public UIPopup {
 public:
  explicit ReturnGiftPopup(ReturnGift& gift) : gift_(gift) {}
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    for (int32_t day = 1; day <= ReturnGift::kDays; ++day)
      slots_.push_back(AddChildView<RewardSlot>(days_->Child(size_t(day - 1))->Find("Slot")));
    gift_.OnBackGiftStateChange.Add({this, &ReturnGiftPopup::Refresh});
    BiUtil::SendGameEvent(BiUtil::GameEventTeturnPage, gift_.Mark());
    Refresh();
  }

 private:
  void Refresh() {
    const int32_t today = gift_.GetCurBackDay();
    for (int32_t day = 1; day <= ReturnGift::kDays; ++day) {
      const auto state = gift_.GetBackRewardState(day);
      RewardSlotParam slot;
      slot.items = gift_.Rewards(day);
      slot.state = state == ReturnGift::Day::Claimed      ? RewardState::Claimed
                   : state == ReturnGift::Day::HaveReward ? RewardState::Ready
                                                          : RewardState::Locked;
      slot.claim = {this, &ReturnGiftPopup::OnClaim};
      slots_[size_t(day - 1)]->Refresh(slot);
      auto clock = days_->Child(size_t(day - 1))->Find("Clock");
      clock->SetActive(day == today + 1);
      if (day == today + 1)
        clock->Get<Countdown>()->Until(int64_t(ServerTime::Get().NowMs()) + gift_.GetTodayLeftTime());
    }
    claim_->SetInteractable(gift_.HaveBackReward());
  }
  void OnClaim() {
    auto claimed = gift_.ClaimBackReward();
    if (!claimed) return;
    const bool more = gift_.HaveBackReward();
    ShowGranted<UIGetGradeRewardView>(std::move(claimed->items), claimed->reason, more ? LobbyTurn() : std::move(turn_),
                                      claimed->day);
    if (!more) DoViewClose();
  }
  ReturnGift& gift_;
  std::vector<Ref<RewardSlot>> slots_;
  Bound<Node> days_{this, "Days"};
  Bound<Button> claim_{this, "PlayButton", &ReturnGiftPopup::OnClaim};
};
class BackGiftMainPopup : public ReturnGiftPopup {
 public:
  static constexpr Address<BackGiftMainPopup> kAddress{"UIMailBack/UIMailBackGiftPack"};
  BackGiftMainPopup() : ReturnGiftPopup(*BackGiftController::Instance()) {}
};
GAME_VIEW(BackGiftMainPopup);
class BackOnceMainPopup : public ReturnGiftPopup {
 public:
  static constexpr Address<BackOnceMainPopup> kAddress{"UIMailBack/UIMailBackGiftPack"};
  BackOnceMainPopup() : ReturnGiftPopup(*BackOnceController::Instance()) {}
};
GAME_VIEW(BackOnceMainPopup);

template <class Controller, class Popup>
class ReturnGiftEntry : public LobbyEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    Controller::Instance()->OnBackGiftStateChange.Add({this, [this] { Refresh(); }});
    LobbyEntry::OnViewOpen(std::move(param));
  }

 private:
  bool Shown() override { return Controller::Instance()->BackRewardIsOpen(); }
  LobbyFace Face() override {
    return {.leftMs = Controller::Instance()->GetTodayLeftTime(), .claim = Controller::Instance()->HaveBackReward()};
  }
  void OnTap() override { UIViewSystem::Instance()->Open<Popup>(); }
};
template <class Controller, class Popup>
bool TryPop(LobbyTurn turn) {
  auto& gift = *Controller::Instance();
  return gift.BackRewardIsOpen() && gift.HaveBackReward() &&
         UIViewSystem::Instance()->Open<Popup>(std::make_shared<UIViewParam>(std::move(turn)));
}
const bool joined =
    RegisterLobbyEntry({"ButtonMailBackGiftPack", &kViewKind<ReturnGiftEntry<BackGiftController, BackGiftMainPopup>>,
                        kClassicPage | kTMatchPage, nullptr, "gift", "orange"}) &&
    RegisterLobbyEntry({"ButtonBackOnceGiftPack", &kViewKind<ReturnGiftEntry<BackOnceController, BackOnceMainPopup>>,
                        kClassicPage | kTMatchPage, nullptr, "gift", "purple"}) &&
    JoinLobby({.name = "BackGift", .prize = &TryPop<BackGiftController, BackGiftMainPopup>}) &&
    JoinLobby({.name = "BackOnce", .prize = &TryPop<BackOnceController, BackOnceMainPopup>});

}  // namespace
