#include "liveops/offers/team_lives/team_lives.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "config/hub/modules/guild_life_gift_pack.h"
#include "core/composition.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/team.h"
#include "core/text/enum_name.h"
#include "engine/data/text.h"
#include "net/api_manager.h"
#include "net/protocol/chat_common.pb.h"
#include "net/protocol/team_api.pb.h"
#include "social/team/chat.h"
#include "social/team/team_manager.h"

using namespace engine;

GAME_SYSTEM(GuildLifeController);

namespace {

double PriceOf(const GuildLifeGiftPackShop& pack) {
  double price = 0;
  if (auto row = GameConfigManager::Instance()->GetShopCfgById(pack.ShopId)) ParseNumber(row->Price, price);
  return price;
}

}  // namespace

void GuildLifeController::Init() {
  // Gifts of packs that were bought without a team or network are sent as soon as there are both.
  for (std::string_view event : {TeamCreateEvent::kName, TeamJoinTeamSuccessEvent::kName,
                                 TeamNetworkConnectedEvent::kName, OnApplicationPauseEvent::kName})
    EventDispatcher::Instance().AddEventListener(event, this, &GuildLifeController::ShareAll);
}
Ref<StorageActivityGuildLife> GuildLifeController::Record() const {
  return RecordIn(GuildLifeGiftPackRecords(), [](auto&) {});
}

std::vector<RowRef<GuildLifeController::Row>> GuildLifeController::Packs() const {
  std::vector<RowRef<Row>> packs;
  if (auto group = GuildLifeConfig::Model::Instance().Group())
    for (auto& row : shop_.Rows())
      if (row.GroupId == group->GuildLiftGroupId) packs.push_back(&row);
  return packs;
}
RowRef<GuildLifeController::Row> GuildLifeController::Find(int32_t shopId) const {
  for (auto row : Packs())
    if (row->ShopId == shopId) return row;
  return shop_.Find(&Row::ShopId, shopId);
}
RowRef<GuildLifeController::Row> GuildLifeController::Cheapest() const {
  if (!IsOpen()) return nullptr;
  auto left = Packs();
  std::erase_if(left, [this](auto& row) { return IsBought(row->ShopId); });
  auto first = std::ranges::min_element(left, {}, [](auto& row) { return PriceOf(*row); });
  return first == left.end() ? nullptr : *first;
}
bool GuildLifeController::IsBought(int32_t shopId) const { return Record()->purchaseRecord.Get(shopId); }
bool GuildLifeController::Shown() const { return bool(Cheapest()); }
bool GuildLifeController::PopsUp() const { return Shown() && !Record()->todayPoped; }

bool GuildLifeController::Sells(const Shop& row) const { return row.ShopType == int32_t(IAPShopType::GuildLife); }
void GuildLifeController::Book(const IAPSuccessEvent& sale) {
  Record()->purchaseRecord.Set(sale.shop->Id, true);
  Share(sale.shop->Id).Detach();
  Changed();
}
// Sends gifts that are still due, in case the team was loaded before the event.
void GuildLifeController::OnListed() {
  ShareAll();
  TeamChat::Instance()->AskSoon();  // for the gifts of this run
}
void GuildLifeController::ShareAll() {
  if (!HasTables()) return;
  for (auto [shopId, bought] : Record()->purchaseRecord)
    if (bought) Share(shopId).Detach();
}
Task<> GuildLifeController::Share(int32_t shopId) {
  if (!TheTeam().HasTeam() || !LeftMs() || Record()->shareRecord.Get(shopId) || !sharing_.insert(shopId).second)
    co_return;
  const std::string run = Run().id;
  wire::CSendTeamChatGift gift;
  gift.set_team_id(TheTeam().TeamId());
  gift.set_activity_id(run);
  gift.set_activity_type(std::string(EnumName(Run().kind)));
  gift.set_total_count(base_.First().GuildRewardTotalCount);
  gift.set_expire_time(Run().end);
  gift.set_extra(std::to_string(shopId));
  gift.set_chat_type(wire::TEAM_LIFT_GIFT);
  const auto answer = co_await APIManager::Instance().Ask(gift);
  sharing_.erase(shopId);
  if (!answer || run != Run().id) co_return;
  Record()->shareRecord.Set(shopId, true);
  TeamChat::Instance()->AskSoon();
}
