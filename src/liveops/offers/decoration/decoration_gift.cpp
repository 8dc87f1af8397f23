// A new look for one area of the home, together with coins and other items. The offer comes in turns, each with a look
// that the player doesn't have yet.
#include <algorithm>
#include <set>

#include "config/feature_config_managers.h"
#include "config/hub/modules/decoration_gift_pack.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/debug_values.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/services/season_pass_service.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "decoration/catalogue/select_popup.h"
#include "decoration/manager.h"
#include "engine/data/text.h"
#include "items/rewards.h"
#include "liveops/offers/offer.h"
#include "liveops/offers/pack_popup.h"
#include "lobby/lobby_entries.h"
#include "net/api_manager.h"
#include "progress/match_model.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

StorageDecorationGiftPack& Record() { return GetStorage<StorageGlobal>().decorationGiftPack; }
Config::DecorationGiftPackConfigManager& Tables() { return *Config::DecorationGiftPackConfigManager::Instance(); }
uint64_t Now() { return ServerTime::Get().NowMs(); }
void NotifyRefresh() { EventDispatcher::Instance().DispatchEvent(EventName::DecorationGiftPackRefresh); }

RowRef<DecorationGiftPack::PayReward> RewardRow() {
  auto group = DecorationGiftPackConfig::Model::Instance().Group();
  if (!group) return nullptr;
  for (auto& row : Tables().PayRewardList())
    if (row.GroupId == group->GroupId) return &row;
  static std::set<int32_t> told;  // the lobby asks again and again
  if (told.insert(group->GroupId).second)
    DebugUtil::LogError("奖励未匹配上，请检查配置，groupID : {0}", group->GroupId);
  return nullptr;
}
RowRef<DecorationGiftPack::DecorationPool> PoolRow(int32_t id) {
  for (auto& row : Tables().DecorationPoolList())
    if (row.Id == id) return &row;
  return nullptr;
}
RowRef<DecorationGiftPack::Turn> TurnRow(int32_t turn) {
  for (auto& row : Tables().TurnList())
    if (row.TurnId == turn) return &row;
  return nullptr;
}
// Returns true if this look is part of the season pass that the player has bought.
bool ComesWithPass(int32_t theme) {
  auto& pass = SeasonPass::Get();
  return pass.IsBuy() && pass.GetDecoRewardThemeId() == theme;
}
std::vector<int32_t> LeftInPool() {
  std::vector<int32_t> ids;
  for (auto& row : Tables().DecorationPoolList()) {
    auto& home = *DecoManager::Instance();
    const bool known = row.ThemeId && home.FindArea(home.PlaceOfTheme(row.ThemeId).area);
    if (known && !home.OwnsTheme(row.ThemeId) && !ComesWithPass(row.ThemeId)) ids.push_back(row.Id);
  }
  return ids;
}

}  // namespace

class DecorationGiftPackModel : public GlobalSystem<DecorationGiftPackModel>, public Offer, public IInitable {
 public:
  void Init() override { EventDispatcher::Instance().Listen(this, &DecorationGiftPackModel::OnSale); }
  bool Shown() const override;
  int64_t LeftMs() const override { return int64_t(Record().endTime - Now()); }
  bool Open(LobbyTurn turn) override;
  bool TryPop(LobbyTurn turn);

 private:
  void OnSale(const IAPSuccessEvent& sale);
};
GAME_SYSTEM(DecorationGiftPackModel);

// Note: this call may start the next turn.
bool DecorationGiftPackModel::Shown() const {
  if (!APIManager::Instance().GetLastSyncServerTime() || Tables().BaseList().empty() || !RewardRow()) return false;
  auto& base = Tables().BaseList().front();
  auto& record = Record();
  const uint64_t age = Now() - GetStorage<StorageCommon>().installedAt;
  if (Currency::Get().MainLevel() < base.OpenLevel || int64_t(age) < base.InstallDays * kDayMs) return false;
  const bool runs = Now() <= record.endTime;
  auto next = TurnRow(record.turn + 1);
  if (!runs && (Now() < record.nextTurnStartTime || !next)) return false;
  const auto left = LeftInPool();
  if (left.empty()) return false;
  if (!runs) {
    record.turn = next->TurnId;
    record.endTime = Now() + uint64_t(next->Duration) * 1000;
    record.nextTurnStartTime = record.endTime + uint64_t(next->NextInterval) * 1000;
    record.gotDecorationId = false;
  }
  if (!record.gotDecorationId) {
    auto after = std::ranges::find_if(left, [&](int32_t id) { return id > record.decorationId; });
    record.decorationId = after == left.end() ? left.front() : *after;
    record.gotDecorationId = true;
  }
  return std::ranges::count(left, *record.decorationId) > 0;
}
bool DecorationGiftPackModel::TryPop(LobbyTurn turn) {
  if (!IsJustWinInTMatch() || !Shown()) return false;
  const uint64_t rest = uint64_t(Tables().BaseList().front().PopCd) * 1000;
  if (Now() - Record().lastPopupTime < rest || !Open(std::move(turn))) return false;
  Record().lastPopupTime = Now();
  BiUtil::SendGameEvent(BiUtil::GameEventDecorationGiftIcon, RewardRow()->ShopId, "pop");
  return true;
}
// The payment names the look that was bought, however late it arrives.
void DecorationGiftPackModel::OnSale(const IAPSuccessEvent& sale) {
  if (sale.shop->ShopType != int32_t(IAPShopType::DecorationGiftPack)) return;
  auto& record = Record();
  int32_t sold = record.decorationId;
  ParseNumber(sale.run, sold);
  auto& home = *DecoManager::Instance();
  auto pool = PoolRow(sold);
  const bool gone = !pool || home.OwnsTheme(pool->ThemeId);  // the player has got it in another way since
  std::vector<ItemData> items;
  if (sale.goods.empty() && RewardRow()) items = ItemsOf(RewardRow()->RewardId, RewardRow()->RewardCnt);
  if (gone) items.push_back(DecoManager::kThemeAsCoins);
  IAPController::GrantBesides(sale, items, {.reason = BiUtil::ItemChangeReason::Iap});
  if (!gone) {
    home.RewardAreaTheme(pool->ThemeId, home.PlaceOfTheme(pool->ThemeId).stage);
    sale.gains->unlocked = true;
    BiUtil::SendGameEvent(BiUtil::GameEventDecorationPack, pool->ThemeId);
  }
  if (sold == record.decorationId) {
    auto turn = TurnRow(record.turn);
    record.endTime = std::min<uint64_t>(record.endTime, Now());
    record.nextTurnStartTime = Now() + uint64_t(turn ? turn->BuyNextInterval : 0) * 1000;
  }
  NotifyRefresh();
}

namespace {

// Shows the look as the first gift. It doesn't fly anywhere, because it is already at home.
class DecorationGiftPackRewardView : public UIGetRewardNoLimitView {
 public:
  static constexpr Address<DecorationGiftPackRewardView> kAddress{"UICommon/UICommonRewardNoLimit"};

 private:
  void MakeCells() override {
    auto pool = PoolRow(Record().decorationId);
    if (!pool) return UIGetRewardNoLimitView::MakeCells();
    auto cells = MakeGrid("UICommonItem", Items().size() + 1);
    cells[0]->SetName("Look");
    cells[0]->SetActive(true);
    cells[0]->Find<Image>("Icon")->SetSprite(pool->Atlas + "/" + pool->Icon);
    for (size_t i = 1; i < cells.size(); ++i) AddCell(cells[i], Items()[i - 1]);
  }
};

class DecorationGiftPackMainPopup : public PackPopup {
 public:
  static constexpr Address<DecorationGiftPackMainPopup> kAddress{"UIDecorationGiftPack/UIDecorationGiftPack"};
  void OnViewOpen(ViewParam param) override {
    PackPopup::OnViewOpen(std::move(param));
    auto pool = PoolRow(Record().decorationId);
    if (!pool) return;
    theme_ = pool->ThemeId;
    picture_->SetSprite(pool->Atlas + "/" + pool->Icon);
  }

 protected:
  int32_t ShopId() const override { return RewardRow() ? RewardRow()->ShopId : 0; }
  std::vector<ItemData> Goods() const override {
    return RewardRow() ? ItemsOf(RewardRow()->RewardId, RewardRow()->RewardCnt) : std::vector<ItemData>();
  }
  std::string Run() const override { return std::to_string(Record().decorationId); }
  int64_t EndMs() const override { return int64_t(*Record().endTime); }
  const ViewKind& RewardWindow() const override { return kViewKind<DecorationGiftPackRewardView>; }

 private:
  // Opens the list of looks, which leaves the lobby's home page. The lobby's popups go on when the player comes back.
  void OnSearch() {
    auto param = std::make_shared<DecorationSelectPopupParam>();
    param->source = DecorationSelectPopupOpenSource::DecorationGiftPack;
    param->defaultThemeId = theme_;
    DoViewClose();
    DecorationSelectPopup::Show(param);
  }
  int32_t theme_ = 0;
  Bound<Image> picture_{this, "Root/Theme"};
  Bound<Button> search_{this, "Root/SearchButton", &DecorationGiftPackMainPopup::OnSearch};
};

class DecorationGiftPackGateView : public OfferEntry<DecorationGiftPackModel> {
 private:
  std::string_view RefreshEvent() override { return EventName::DecorationGiftPackRefresh; }
  void OnTap() override {
    BiUtil::SendGameEvent(BiUtil::GameEventDecorationGiftIcon, RewardRow() ? RewardRow()->ShopId : 0, "click");
    DecorationGiftPackModel::Instance()->Open({});
  }
};

GAME_VIEW(DecorationGiftPackMainPopup);
GAME_VIEW(DecorationGiftPackRewardView);
const bool joined = RegisterLobbyEntry({"ButtonDecorationGiftPack", &kViewKind<DecorationGiftPackGateView>,
                                        kClassicPage | kTMatchPage, nullptr, "house", "orange"}) &&
                    JoinLobby({.name = "DecorationGift", .sells = [](LobbyTurn turn) {
                                 return DecorationGiftPackModel::Instance()->TryPop(std::move(turn));
                               }});

#ifdef GAME_DEVTOOLS
void EndTurn() {
  Record().endTime = Now() - 1000;
  Record().nextTurnStartTime = Now() - 1000;
  NotifyRefresh();
}
[[maybe_unused]] const bool debug = AddDebugOptions(
    "[其它]装修礼包", {Press("ResetDecorationGiftPack", "装修礼包重置", 0,
                             [] {
                               Clear(Record());
                               NotifyRefresh();
                             }),
                       Press("ChangeDecorationGiftPackToNext", "切换到下一轮礼包", 0, &EndTurn),
                       Value(
                           "SetDecorationGiftPackTurn", "设置当前轮次", 2, [] { return *Record().turn; },
                           [](int32_t turn) {
                             Record().turn = turn;
                             NotifyRefresh();
                           })});
#endif

}  // namespace

bool DecorationGiftPackModel::Open(LobbyTurn turn) { return OpenInTurn<DecorationGiftPackMainPopup>(std::move(turn)); }
