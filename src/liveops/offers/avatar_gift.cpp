/*
 * Sells portrait packs in timed rounds, from the lobby button and the popup to the payment.
 * CanShow decides whether there is an offer and starts the next round itself; within a round,
 * CheckRewardLevelPlus moves the offer on to another pack. The popup reads the pack, discount and
 * end time from the model and, when tapped, notes the current round in tempData. The payment's
 * event reaches the model, which books the pack and may end the round, and the open popup, which
 * shows the items and closes. Times are kept in milliseconds, while the tables give lengths in
 * seconds.
 */
#include "liveops/offers/avatar_gift.h"

#include <algorithm>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/lobby.h"
#include "core/join_lobby.h"
#include "core/services/server_time_service.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/buy_button.h"
#include "engine/data/sort.h"
#include "items/avatar_model.h"
#include "items/rewards.h"
#include "liveops/framework/ending_popup.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "net/api_manager.h"
#include "progress/match_model.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/rewards/item_view.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"
#include "ui/widgets/countdown.h"
#include "ui/widgets/head.h"

using namespace engine;

GAME_SYSTEM(AvatarGiftModel);

namespace {

StorageAvatarGift& Record() { return GetStorage<StorageGlobal>().avatarGift; }
GameConfigManager& Tables() { return *GameConfigManager::Instance(); }
uint64_t Now() { return ServerTime::Get().NowMs(); }
bool KnowsTime() { return APIManager::Instance().GetLastSyncServerTime() != 0; }

// Sorted by level. A player is offered the packs of one shop row, which they buy one after another.
using Packs = std::vector<RowRef<AvatarGiftReward>>;
Packs PacksOf(int32_t shopId) {
  Packs packs;
  for (auto& row : Tables().AvatarGiftRewardList())
    if (row.ShopId == shopId) packs.push_back(&row);
  StableSort(packs, [](auto& a, auto& b) { return a->RewardLevel < b->RewardLevel; });
  return packs;
}
// A pack also counts as bought if the player already has its portrait. Frames don't count, because season passes bring
// them, too.
bool IsBought(const AvatarGiftReward& pack) {
  return Record().buyRewardIds.Contains(pack.Id) || std::ranges::any_of(pack.AvatarIds, [](int32_t id) {
           return Tables().GetAvatarUnLockType(id) && AvatarModel::Instance()->IsUnlocked(id);
         });
}

// Shows the pack on offer, its time and its price.
class AvatarGiftMainView : public EndingPopup {
 public:
  static constexpr Address<AvatarGiftMainView> kAddress{"HeadGiftPack/UIHeadGiftPack"};
  void OnViewOpen(ViewParam param) override {
    EndingPopup::OnViewOpen(std::move(param));
    auto& model = *AvatarGiftModel::Instance();
    const int32_t discount = model.GetCurDiscount();  // 100: full price
    discount_->node()->Parent()->SetActive(discount < 100);
    discount_->SetText(FilledText("&key.UI_avatarpack_discount", discount));
    time_->Until(model.EndMs());
    // The popup keeps this pack while it is open, so that the items shown, the goods sold and the
    // note made in OnBuy agree even if the model moves on. Without a pack the buy button stays
    // hidden, so OnBuy doesn't meet a null pack_.
    pack_ = model.GetCurRewardData();
    buy_->node()->SetActive(bool(pack_));
    if (!pack_) return;
    const auto& ids = pack_->AvatarIds;
    // A single id, or a portrait with a frame, goes on the big head; two portraits or three ids go
    // into the row of icons. Of five ids, the first three appear.
    if (ids.size() < 2 || (ids.size() == 2 && Tables().GetAvatarFrameUnLockType(ids[1]))) {
      // Show the portrait in the frame that comes with it.
      CommonUtils::ShowOwnHead(head_);
      if (!ids.empty()) CommonUtils::UpdateHeadShow(head_, ids[0]);
      if (ids.size() > 1) CommonUtils::UpdateAvatarFrameShow(head_, ids[1]);
      CommonUtils::UpdateBadgeShow(head_, 0);
    } else {
      constexpr size_t kMost = 3;  // there is no room for more
      std::vector<ItemData> shown;
      for (size_t i = 0; i < std::min(kMost, ids.size()); ++i) shown.push_back({ids[i], 1});
      head_->SetActive(false);
      heads_->SetActive(true);
      AddChildView<ItemRow>(heads_)->Show(shown);
    }
    AddChildView<UIItemView>(item_, std::make_shared<ItemViewParam>(ItemData{pack_->RewardId, pack_->RewardCnt}));
    // OnSale recognises its own payment by the asker, and the model finds the pack by comparing
    // these goods with GetItemDatas.
    buy_->Sell({.shopId = pack_->ShopId, .asker = this, .goods = AvatarGiftModel::GetItemDatas(*pack_)});
    EventDispatcher::Instance().Listen(this, &AvatarGiftMainView::OnSale);
  }

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &AvatarGiftMainView::DoViewClose}; }
  bool IsUsefulAt(uint64_t now) override {
    const int64_t end = AvatarGiftModel::Instance()->EndMs();
    return end == 0 || int64_t(now) < end;
  }

 private:
  void OnBuy() {
    // A tap during a payment mustn't overwrite the note that belongs to that payment.
    if (IAPController::Instance()->IsPaying()) return;
    AvatarGiftModel::Instance()->SaveTempDatas(*pack_);
  }
  void OnSale(const IAPSuccessEvent& sale) {
    if (sale.asker.get() != this) return;
    ShowGranted(sale.gains->came, {.reason = BiUtil::ItemChangeReason::Iap}, std::move(turn_));
    DoViewClose();
  }
  RowRef<AvatarGiftReward> pack_;
  Bound<Countdown> time_{this, "Countdown"};
  Bound<Label> discount_{this, "Root/BuyButton/Tag/Text"};
  Bound<Button> tapped_{this, "BuyButton", &AvatarGiftMainView::OnBuy};
  Bound<BuyButton> buy_{this, "BuyButton"};
  Bound<Node> head_{this, "Root/Head"};
  Bound<Node> heads_{this, "Root/Heads"};
  Bound<Node> item_{this, "Root/UICommonItem"};
};
GAME_VIEW(AvatarGiftMainView);

class AvatarGiftGateView : public LobbyEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    RefreshOn(IAPSuccessEvent::kName);
    RefreshOn(EventName::AvatarGiftActive);
    LobbyEntry::OnViewOpen(std::move(param));
  }

 private:
  bool Shown() override { return AvatarGiftModel::Instance()->CanShow(); }
  LobbyFace Face() override { return {.leftMs = AvatarGiftModel::Instance()->EndMs() - int64_t(Now())}; }
  void OnTap() override { AvatarGiftModel::Instance()->OpenMainView(); }
};

const bool joined = RegisterLobbyEntry({"ButtonHeadGiftPack", &kViewKind<AvatarGiftGateView>,
                                        kClassicPage | kTMatchPage, nullptr, "avatar", "orange"}) &&
                    JoinLobby({.name = "AvatarGift", .sells = [](LobbyTurn turn) {
                                 return AvatarGiftModel::Instance()->CheckPop(std::move(turn));
                               }});

}  // namespace

void AvatarGiftModel::Init() { EventDispatcher::Instance().Listen(this, &AvatarGiftModel::OnIAPSuccessEvent); }

// --- packs

std::vector<ItemData> AvatarGiftModel::GetItemDatas(const AvatarGiftReward& pack) {
  // The order and the counts matter, because OnIAPSuccessEvent compares whole lists. For two ids
  // and 50 of the reward, the list is {id1, 1}, {id2, 1}, {RewardId, 50}.
  std::vector<ItemData> items;
  for (int32_t id : pack.AvatarIds) items.push_back({id, 1});
  items.push_back({pack.RewardId, pack.RewardCnt});
  return items;
}
// With levels 1, 2 and 3, of which 2 is bought, from 2 gives 3, and from 4 wraps round to 1. Null
// means that there is no offer, or that nothing in it is left to buy.
RowRef<AvatarGiftReward> AvatarGiftModel::NextPack(int32_t from) const {
  auto offer = IAPModel::GetAvatarGiftCfg();
  auto packs = offer ? PacksOf(offer->ShopId) : Packs();
  std::erase_if(packs, [](auto& pack) { return IsBought(*pack); });
  auto next = std::ranges::find_if(packs, [&](auto& pack) { return pack->RewardLevel >= from; });
  return next != packs.end() ? *next : packs.empty() ? nullptr : packs.front();
}
RowRef<AvatarGiftReward> AvatarGiftModel::GetCurRewardData() {
  CheckRewardLevelPlus();
  return NextPack(Record().curRewardLevel);
}
void AvatarGiftModel::CheckRewardLevelPlus() {
  auto& record = Record();
  if (!KnowsTime() || Now() < record.curRewardEndTime) return;
  // The new period runs from now, not from the old end, so a player who was away for several
  // periods moves on by one pack only.
  record.curRewardEndTime = Now() + uint64_t(Tables().GlobalConfig().AvatarGiftShowLength) * 1000;
  if (auto pack = NextPack(record.curRewardLevel + 1)) record.curRewardLevel = pack->RewardLevel;
  // Lets CheckPop show the popup again, even if the only pack left is the same one.
  record.poped = false;
}

// --- rounds

int64_t AvatarGiftModel::EndMs() const { return int64_t(*Record().curRoundEndTime); }
RowRef<AvatarGiftRound> AvatarGiftModel::RoundOf(int32_t id) const {
  auto& rounds = Tables().AvatarGiftRoundList();
  auto row = std::ranges::find(rounds, id, &AvatarGiftRound::Id);
  // With rounds 1 to 3, id 4 gives round 3. StartRound then stores 3, not 4, so the next search is
  // for 4 again. Null only if the table is empty.
  return row != rounds.end() ? &*row : rounds.empty() ? nullptr : &rounds.back();
}
int32_t AvatarGiftModel::GetCurDiscount() const {
  auto row = Record().curRoundId ? RoundOf(Record().curRoundId) : nullptr;
  return row ? row->Discount : 100;
}
bool AvatarGiftModel::CanShow() {
  const auto& rules = Tables().GlobalConfig();
  if (!KnowsTime() || !IAPController::Instance()->model->IsPlayerPurchased()) return false;
  // StartRound relies on this check, because it uses the result of NextPack(1) without testing it.
  if (TMatchModel::GetMainLevel() < rules.AvatarGiftUnlock || !NextPack(1)) return false;
  auto& record = Record();
  if (record.curRoundId != 0) {
    if (!record.purchased && Now() < record.curRoundEndTime) return true;
    auto round = RoundOf(record.curRoundId);
    if (!round) return false;
    // The rest counts from curRoundEndTime, which a purchase moves to its own time. With a rest of
    // 3600, the next round can start 3,600,000 ms after that.
    const int32_t rest = record.purchased ? round->PurchasedCd : round->NormalCd;
    if (Now() < record.curRoundEndTime + uint64_t(rest) * 1000) return false;
  }
  auto next = RoundOf(record.curRoundId + 1);
  if (next) StartRound(next->Id);
  return bool(next);
}
void AvatarGiftModel::StartRound(int32_t id) {
  const auto& rules = Tables().GlobalConfig();
  auto& record = Record();
  // Counts every start, whereas curRoundId stays the same when the last round repeats. A payment
  // can thus tell two runs of that round apart.
  ++record.curRealRoundId;
  record.curRoundId = id;
  record.curRewardLevel = NextPack(1)->RewardLevel;
  record.curRoundStartTime = Now();
  record.curRoundEndTime = Now() + uint64_t(rules.AvatarGiftTimeLength) * 1000;
  record.curRewardEndTime = Now() + uint64_t(rules.AvatarGiftShowLength) * 1000;
  record.purchased = false;
  record.poped = false;
  // Comes last: listeners such as the lobby button may call CanShow again and must find the round
  // already running, or they would start another.
  EventDispatcher::Instance().DispatchEvent(EventName::AvatarGiftActive);
}
bool AvatarGiftModel::CheckPop(LobbyTurn turn) {
  if (!CanShow()) return false;
  // Must run before poped is read, because moving on to another pack clears it.
  CheckRewardLevelPlus();
  return !Record().poped && OpenMainView(std::move(turn));
}
bool AvatarGiftModel::OpenMainView(LobbyTurn turn) {
  if (!OpenInTurn<AvatarGiftMainView>(std::move(turn))) return false;
  // Set only if the popup opened, so a refused attempt is made again. A tap on the lobby button
  // counts, too.
  Record().poped = true;
  return true;
}

// --- sales

void AvatarGiftModel::SaveTempDatas(const AvatarGiftReward& pack) {
  auto started = Record().tempData.GetOrAdd(pack.ShopId);
  started->tempRewardId = pack.Id;
  started->tempRealRoundId = *Record().curRealRoundId;
}
// The items of a payment identify its pack, and have been granted with it. Without them, it counts for the first pack
// that the player lacks.
void AvatarGiftModel::OnIAPSuccessEvent(const IAPSuccessEvent& sale) {
  if (sale.shop->ShopType != int32_t(IAPShopType::AvatarGift)) return;
  const auto packs = PacksOf(sale.shop->Id);
  auto sold = std::ranges::find_if(packs, [&](auto& pack) { return GetItemDatas(*pack) == sale.goods; });
  if (sold == packs.end()) sold = std::ranges::find_if(packs, [](auto& pack) { return !IsBought(*pack); });
  // If the player has every pack, the payment still counts for the first one.
  if (sold == packs.end()) sold = packs.begin();
  if (sold == packs.end()) return DebugUtil::LogError("no portrait pack belongs to the shop row {0}", sale.shop->Id);
  const AvatarGiftReward& pack = **sold;

  auto& record = Record();
  if (record.buyRewardIds.Contains(pack.Id))
    DebugUtil::LogError("the portrait pack {0} was bought again", pack.Id);
  else
    record.buyRewardIds.Add(pack.Id);
  if (sale.goods.empty())
    IAPController::GrantBesides(sale, GetItemDatas(pack), {.reason = BiUtil::ItemChangeReason::Iap});

  auto started = record.tempData.Get(pack.ShopId);
  const bool ofThisRound = started && started->tempRealRoundId == record.curRealRoundId;
  if (started) record.tempData.Remove(pack.ShopId);
  // A late delivery books its pack but leaves a newer round alone: noted in real round 4 and
  // delivered in round 5, it returns here. Without a note, only a live sale ends the round.
  if (sale.road != SaleRoad::Live && !ofThisRound) return;
  record.purchased = true;
  record.curRoundEndTime = Now();
}
