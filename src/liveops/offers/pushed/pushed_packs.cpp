// Packs for players who have paid before, at the price that they are used to or slightly more. At most one a day.
#include <algorithm>

#include "config/feature_config_managers.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/debug_values.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/match.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "liveops/offers/offer.h"
#include "liveops/offers/pack_popup.h"
#include "lobby/lobby_entries.h"
#include "progress/clock.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr float kCent = 0.01f;
StoragePushGiftPack& Record() { return GetStorage<StorageGlobal>().pushGiftPack; }
PushGiftPackConfigManager& Tables() { return *PushGiftPackConfigManager::Instance(); }
uint64_t Now() { return ServerTime::Get().NowMs(); }
float Number(const std::string& text) {
  float number = 0;
  ParseNumber(text, number);
  return number;
}
float PriceOf(int32_t shopId) {
  auto row = GameConfigManager::Instance()->GetShopCfgById(shopId);
  return row ? Number(row->Price) : 0;
}
bool IsKind(const Shop& row, IAPShopType kind) { return row.ShopType == int32_t(kind); }
// The highest price that the player has ever paid for coins or a pack.
float HighestPaid() {
  float most = 0;
  for (auto [id, times] : GetStorage<StorageGlobal>().shop.purchasedTimes)
    if (auto row = GameConfigManager::Instance()->GetShopCfgById(id);
        row && (IsKind(*row, IAPShopType::Coin) || IsKind(*row, IAPShopType::Pack)))
      most = std::max(most, Number(row->Price));
  return most;
}
RowRef<PushGiftPack::Grade> GradeOf(int32_t shopId) {
  for (auto& grade : Tables().GradeList())
    if (grade.ShopId == shopId) return &grade;
  return nullptr;
}

}  // namespace

class PushGiftPackModel : public GlobalSystem<PushGiftPackModel>, public Offer, public IInitable {
 public:
  void Init() override {
    auto& bus = EventDispatcher::Instance();
    bus.Listen(this, &PushGiftPackModel::OnSale);
    // Each level counts when the player leaves it, even after a win, and a lost one counts twice.
    for (auto* ended : {EventName::TMATCH_GAME_FAIL, EventName::TMATCH_GAME_EXIT})
      bus.AddEventListener(ended, {this, [](auto&) { ++Record().levelFailTimes; }});
    bus.AddEventListener(EventName::LOGIN_SUCCESS, this, &PushGiftPackModel::OnLogin);
  }
  bool Shown() const override { return IsUnlocked() && !Record().isPurchased && Now() < Record().endTime; }
  int64_t LeftMs() const override { return int64_t(Record().endTime - Now()); }
  bool Open(LobbyTurn turn) override;
  bool TryPop(LobbyTurn turn);
  void StartOne();

 private:
  static bool IsUnlocked();
  static void ForgetOld();
  void OnLogin() {
    if (Record().maxPurchasePrice->empty()) Record().maxPurchasePrice = Format("{0}", HighestPaid());
  }
  void OnSale(const IAPSuccessEvent& sale);
};
GAME_SYSTEM(PushGiftPackModel);

bool PushGiftPackModel::IsUnlocked() {
  const uint64_t installed = GetStorage<StorageCommon>().installedAt;
  return installed != 0 && !Tables().BaseList().empty() && Now() >= installed &&
         Now() - installed >= uint64_t(Tables().BaseList().front().UnlockInstallDay) * kDayMs;
}
bool PushGiftPackModel::TryPop(LobbyTurn turn) {
  auto& record = Record();
  const float most = Number(record.maxPurchasePrice);
  auto dearest = Tables().GetMaxGrade();
  auto waits = [&] { return record.shopId > 0 && record.levelFailTimes < Tables().BaseList().front().PopFailTImes; };
  const char* why = !IsUnlocked()                                    ? "注册时间不达标"
                    : most <= 0                                      ? "玩家未付费"
                    : !dearest || PriceOf(dearest->ShopId) < most    ? "超过最大单次付费上限"
                    : record.pauseEndTime / kDayMs >= Now() / kDayMs ? "处在暂停推送机制"
                    : Shown()                                        ? "目前有正在进行的礼包未购买"
                    : waits()                                        ? "失败次数未达标"
                    : record.lastPopTime / kDayMs == Now() / kDayMs  ? "今日已推送"
                                                                     : nullptr;
  if (why) return DebugUtil::Log("推送礼包{0}，不推送", why), false;
  StartOne();
  if (!Open(std::move(turn))) return false;
  record.lastPopTime = Now();
  return true;
}
void PushGiftPackModel::ForgetOld() {
  auto& bought = Record().purchaseRecord;
  const uint64_t kept = uint64_t(Tables().BaseList().front().CheckGradeDays) * kDayMs;
  for (size_t i = bought.Count(); i-- > 0;) {
    const std::string key = bought.At(i).first;
    if (uint64_t time = 0; !ParseNumber(key, time) || time + kept < Now()) bought.Remove(key);
  }
}
// The first pack costs slightly more than the player's highest payment of the last weeks, or of all time if there was
// none. Later ones depend on the payments of the last weeks.
void PushGiftPackModel::StartOne() {
  if (Tables().BaseList().empty() || Tables().GradeList().empty()) return;
  ForgetOld();
  auto& record = Record();
  auto& base = Tables().BaseList().front();
  std::vector<const PushGiftPack::Grade*> ladder;
  for (auto& grade : Tables().GradeList()) ladder.push_back(&grade);
  StableSort(ladder, [](auto* a, auto* b) { return a->GradeNum < b->GradeNum; });
  auto above = [&](float price) -> const PushGiftPack::Grade* {
    auto grade = std::ranges::find_if(ladder, [&](auto* it) { return Number(it->PriceGrade) > price; });
    return grade == ladder.end() ? nullptr : *grade;
  };
  auto at = [&](float price) -> const PushGiftPack::Grade* {
    auto grade =
        std::ranges::find_if(ladder, [&](auto* it) { return std::abs(Number(it->PriceGrade) - price) < kCent; });
    return grade == ladder.end() ? nullptr : *grade;
  };
  float most = 0;
  int32_t times = 0;
  for (auto [time, shopId] : record.purchaseRecord) {
    const float price = PriceOf(shopId);
    if (price <= 0) continue;
    if (price > most + kCent)
      most = price, times = 1;
    else if (std::abs(price - most) < kCent)
      ++times;
  }
  const PushGiftPack::Grade* present = GradeOf(record.shopId).get();
  if (!present) present = GradeOf(base.BaseGift).get();
  const PushGiftPack::Grade* next = present;
  if (record.shopId == 0) {
    next = above(times > 0 ? most : Number(record.maxPurchasePrice));
    if (!next) next = ladder.back();
  } else if (times > 0 && present && PriceOf(present->ShopId) <= most + kCent / 2) {
    const auto *same = at(most), *up = above(most);
    next = same && !(times >= base.CheckGradeTimes && up) ? same : up;
  }
  if (!next) next = present ? present : ladder.front();
  record.endTime = Now() + uint64_t(base.Duration) * 1000;
  record.isPurchased = false;
  record.shopId = next->ShopId;
}
void PushGiftPackModel::OnSale(const IAPSuccessEvent& sale) {
  if (sale.road == SaleRoad::Video || Tables().BaseList().empty()) return;
  auto& record = Record();
  const Shop& row = *sale.shop;
  if (IsKind(row, IAPShopType::PushGiftPack) && row.Id == record.shopId) {
    record.isPurchased = true;
    BiUtil::SendGameEvent(BiUtil::GameEventPushGiftShop);
  }
  ForgetOld();
  if (!IsKind(row, IAPShopType::Coin) && !IsKind(row, IAPShopType::Pack) && !IsKind(row, IAPShopType::PushGiftPack))
    return;
  const float before = Number(record.maxPurchasePrice), price = Number(row.Price);
  if (price > before) {
    auto grade = std::ranges::find_if(Tables().GradeList(),
                                      [&](auto& it) { return Number(it.PriceGrade) >= before - kCent / 2; });
    if (before != 0 && grade != Tables().GradeList().end() && price > Number(grade->PriceGrade) + kCent / 2)
      record.pauseEndTime = Now() + uint64_t(Tables().BaseList().front().PauseDay) * kDayMs;
    record.maxPurchasePrice = row.Price;
  }
  record.purchaseRecord.Set(std::to_string(Now()), row.Id);
}

namespace {

// Shows the contents, and how many coins the same money normally buys.
class PushGiftPackBaseView : public PackPopup {
 public:
  void OnViewOpen(ViewParam param) override {
    PackPopup::OnViewOpen(std::move(param));
    auto grade = GradeOf(ShopId());
    auto raw = grade ? GameConfigManager::Instance()->GetShopCfgById(grade->RawShopId) : nullptr;
    old_->node()->SetActive(raw && !raw->ItemCnt.empty());
    if (raw && !raw->ItemCnt.empty()) old_->SetText(std::to_string(raw->ItemCnt.front()));
    if (grade && !grade->PriceTag.empty()) {
      tag_->node()->Parent()->SetActive(true);
      tag_->SetText(LocalizationManager::Instance().GetLocalizedString(grade->PriceTag));
    }
    BiUtil::SendGameEvent(BiUtil::GameEventPushGiftPageShow);
  }

 protected:
  int32_t ShopId() const override { return Record().shopId; }
  int64_t EndMs() const override { return int64_t(*Record().endTime); }

 private:
  void OnBuy() { BiUtil::SendGameEvent(BiUtil::GameEventPushGiftClick); }
  Bound<Label> old_{this, "Root/OldCount"};
  Bound<Label> tag_{this, "Root/Discount/Text"};
  Bound<Button> tapped_{this, "Root/BuyButton", &PushGiftPackBaseView::OnBuy};
};
class PushGiftPackCoinView : public PushGiftPackBaseView {
 public:
  static constexpr Address<PushGiftPackCoinView> kAddress{"PushGiftPack/UIPushGiftPack2"};
};
class PushGiftPackMixView : public PushGiftPackBaseView {
 public:
  static constexpr Address<PushGiftPackMixView> kAddress{"PushGiftPack/UIPushGiftPack1"};
};

GAME_VIEW(PushGiftPackCoinView);
GAME_VIEW(PushGiftPackMixView);
const bool day = RegisterDayReset("PushGiftPack", [] { Record().levelFailTimes = 0; });
const bool joined = RegisterLobbyEntry({"ButtonPushGiftPack", &kViewKind<OfferEntry<PushGiftPackModel>>,
                                        kClassicPage | kTMatchPage, nullptr, "gift", "red"}) &&
                    JoinLobby({.name = "PushGift", .sells = [](LobbyTurn turn) {
                                 return PushGiftPackModel::Instance()->TryPop(std::move(turn));
                               }});

#ifdef GAME_DEVTOOLS
void LogRecord() {
  JsonWriter out;
  WriteFields(&Record(), FieldsOf<StoragePushGiftPack>(), out);
  Log(std::string(out.Text()));
}
[[maybe_unused]] const bool debug = AddDebugOptions(
    "[常用]推送礼包",
    {Press("PushGiftPackSetReset", "数据重置", 0, [] { Clear(Record()); }),
     Press("PushGiftPackLogStorage", "日志打印当前存档", 0, &LogRecord),
     Press("PushGiftPackStartOne", "开始一个新礼包", 0, [] { PushGiftPackModel::Instance()->StartOne(); }),
     Live("PushGiftPackFailTimes", "当前关卡失败次数", 0, []() -> auto& { return Record().levelFailTimes; }),
     Live("PushGiftPackShopId", "当前推送礼包shopId", 0, []() -> auto& { return Record().shopId; })});
#endif

}  // namespace

bool PushGiftPackModel::Open(LobbyTurn turn) {
  auto grade = GradeOf(Record().shopId);
  if (!grade) return false;
  return PushGiftPackType(grade->Type) == PushGiftPackType::Coin ? OpenInTurn<PushGiftPackCoinView>(std::move(turn))
                                                                 : OpenInTurn<PushGiftPackMixView>(std::move(turn));
}
