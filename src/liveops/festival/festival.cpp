#include "liveops/festival/festival.h"

#include <algorithm>
#include <string>

#include "config/hub/modules/happy_food.h"
#include "config/t_match_config_manager.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/economy.h"
#include "core/events/match.h"
#include "core/events/tasks.h"
#include "core/events/told.h"
#include "core/game.h"
#include "core/services/analytics_service.h"
#include "core/services/server_time_service.h"
#include "economy/purchase/iap_controller.h"
#include "engine/object/log.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/game_bi_manager.h"
#include "modes/match/level/match.h"
#include "modes/match/level_lists.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "progress/match_param.h"
#include "ui/fly/fly_system.h"

using namespace engine;

GAME_SYSTEM(HappyFoodController);

namespace {
constexpr int32_t kCoin = 600;  // item that is gathered in festival levels
constexpr int32_t kTicket = 601;
using Reason = BiUtil::ItemChangeReason;

const bool paid = RegisterEventReward(
    ItemType::InfinityActivityCollect, [] { return HappyFoodController::Instance()->IsOpen(); },
    [](auto&, auto& item, auto& reason) {
      if (item.id != kTicket)
        return LogFault(
            Format("a reward contains {0} of item {1}, which the festival can't receive", item.cnt, item.id));
      HappyFoodController::Instance()->AddTickets(item.cnt, reason);
    });

Ref<Match> Level() {  // the festival level that is being played, or null
  auto match = Match::Current();
  return match && match->Data()->playType == TMatchPlayType::ActivityHappyFood ? match : nullptr;
}
}  // namespace

void HappyFoodController::Init() {
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(EventName::TMATCH_GAME_ENTER_ACTIVITY, this, &HappyFoodController::OnEnter);
  bus.AddEventListener(EventName::TMATCH_GAME_CREATE_ACTIVITY, this, &HappyFoodController::OnCreate);
  bus.AddEventListener(EventName::TMATCH_GAME_START_ACTIVITY, this, &HappyFoodController::OnStart);
  bus.AddEventListener(EventName::TMATCH_GAME_WIN_ACTIVITY, this, &HappyFoodController::OnWon);
  bus.Listen(this, &HappyFoodController::OnTask);
  bus.Listen(this, &HappyFoodController::OnResult);
}
bool HappyFoodController::AreTablesValid() const {
  for (size_t i = 0; i < Levels().size(); ++i)
    if (Levels()[i].Id != int32_t(i + 1)) return false;
  return true;
}
Ref<StorageActivityHappyFood> HappyFoodController::Record() const {
  return RecordIn(HappyFoodRecords(), [](StorageActivityHappyFood& fresh) { fresh.currentLevelId = 1; });
}

// Invitations keep a pause between them. The first one of a day comes even if the player has too few tickets to play.
bool HappyFoodController::PopsUp() const {
  if (!IsOpen() || IsPassAll()) return false;
  const bool rested = !popped_ || ServerTime::Get().NowMs() - popped_ >= uint64_t(base_.First().PopupCD) * 1000;
  return rested && (!Record()->popUped || HasTickets());
}
void HappyFoodController::OnPopped() {
  popped_ = ServerTime::Get().NowMs();
  Record()->joined = Record()->popUped = true;
  BiUtil::SendGameEvent(BiUtil::GameEventFoodActivityIcon, "pop");
}

// --- tickets

void HappyFoodController::OnListed() {
  if (!HasTables()) return;
  auto record = Record();
  record->popedRank = false;  // shows the ranking again if the game was closed there before the reward was claimed
  // Older versions of the game granted the rewards of a won level, and the final box, only when the road's window
  // opened. This grants what they have left.
  if (const int32_t won = record->winLevelId) {
    record->winLevelId = 0;
    Book(won, record->winLevelCollet);
  }
  PayBox();
  if (record->gotDefaultTicket) return;
  record->ticket += base_.First().DefaultTicket;
  record->gotDefaultTicket = true;
}
int32_t HappyFoodController::Tickets() const { return HasTables() ? *Record()->ticket : 0; }
int32_t HappyFoodController::GetAddNum() const {
  const int32_t difficulty = IsOpen() ? *Record()->gameDifficult : 0;
  const auto& tickets = base_.First().DifficultToTicket;
  return difficulty > 0 && size_t(difficulty) <= tickets.size() ? tickets[size_t(difficulty) - 1] : 0;
}
void HappyFoodController::OnLevelBegins(const PlayedLevel& level) {
  if (IsOpen()) Record()->gameDifficult = level.difficulty;
}
void HappyFoodController::OnLevelWon(const PlayedLevel&) {
  if (!IsOpen()) return;
  GameBIManager::Instance()->LevelInfo().set_food_ticket_count(uint32_t(GetAddNum()));
  AddTickets(GetAddNum(), {.reason = Reason::PassLevelFoodActivity});
}
void HappyFoodController::AddTickets(int32_t count, BiUtil::ItemChangeReasonArgs reason) {
  auto record = Record();
  record->ticket += count;
  gained_ += std::max(count, 0);
  BiUtil::SendItemChangeEvent(BiUtil::Item::FoodTicket, count, record->ticket, std::move(reason));
}
bool HappyFoodController::HasTickets() const {
  const int32_t next = Next(), held = Tickets();
  const bool any = IsPassAll();
  return std::ranges::any_of(Levels(),
                             [&](auto& level) { return (any || level.Id == next) && level.NeedTicket <= held; });
}
// A main level shows the tickets for winning it, a festival level the tickets that are lost with it.
static const bool tickets = RegisterLevelGain("HappyFood", [](bool won) -> TMatchRewardItemData {
  auto festival = HappyFoodController::Instance();
  auto level = Level();
  auto row = level ? festival->GetLevelConfig(level->Data()->level) : nullptr;
  return {"UIIconAllAtlas", "ticket-entry", true, !level ? festival->GetAddNum() : row && !won ? row->NeedTicket : 0};
});

// --- its levels

RowRef<HappyFoodLevel> HappyFoodController::GetLevelConfig(int32_t id) const {
  return levels_.Find(&HappyFoodLevel::Id, id);
}
int32_t HappyFoodController::Best(int32_t id) const {
  auto known = HasTables() ? Record()->levelData.Get(id) : nullptr;
  return known ? *known->record : 0;
}
bool HappyFoodController::EnterGame(int32_t id) {
  auto row = GetLevelConfig(id);
  auto layout = row ? TMatchActivityConfigManager::Instance()->GetLayout(row->LayoutActivityId) : nullptr;
  if (!layout) return DebugUtil::LogError("this version of the game has no festival level {0}", id), false;
  if (Tickets() < row->NeedTicket) return false;
  auto param = std::make_shared<FsmParamTMatch>();
  param->level = id;
  param->layoutCfg = *layout;
  param->playType = TMatchPlayType::ActivityHappyFood;
  auto combo = combos_.Find(&HappyFoodCombo::Id, row->ComboId);
  if (row->ComboId && combo) param->comboDatas = StagesOf(*combo, false);
  used_.clear();
  Main::Game()->Fsm().ChangeState(FsmStateType::TripleMatch, param);
  return true;
}
void HappyFoodController::OnEnter() {
  auto level = Level();
  auto row = level ? GetLevelConfig(level->Data()->level) : nullptr;
  if (!row) return;
  AddTickets(-row->NeedTicket, {.reason = Reason::FoodLevelActivite});
  BiUtil::SendGameEvent(BiUtil::GameEventFoodActivityEnterLevel, row->Id, row->NeedTicket);
}
void HappyFoodController::OnCreate() {
  auto level = Level();
  auto row = level ? GetLevelConfig(level->Data()->level) : nullptr;
  if (!row || row->CoinCnt == 0) return;
  TMatchNeedCollectGameItemEvent announced;
  announced.itemId = kCoin;
  EventDispatcher::Instance().DispatchEvent(announced);
}
// Some levels begin with coins already gathered: they fly to their card.
void HappyFoodController::OnStart() {
  auto level = Level();
  auto row = level ? GetLevelConfig(level->Data()->level) : nullptr;
  if (!row || row->CoinCnt == 0) return;
  if (auto combo = level->GetCombo()) combo->AddCoins(row->CoinCnt);
  auto show = [](int32_t count) {
    TMatchAddGameItemHandleEvent gathered;
    gathered.id = kCoin;
    gathered.cnt = count;
    EventDispatcher::Instance().DispatchEventImmediately(gathered);
  };
  show(0);  // makes the card
  auto& flights = FlySystem::Instance();
  const Vec2 to = flights.PlaceOf(GuideSubSystem::Instance()->GetTarget(GuideTargetType::HappyFoodCoin));
  flights.FlyItem(kCoin, row->CoinCnt, flights.Root()->WorldPosition().xy(), to,
                  {this, [show, count = row->CoinCnt] { show(count); }});
}
void HappyFoodController::OnTask(const GameTaskEvent& event) {
  if (event.Category != GameTaskCategory::UseBoost || !Level()) return;
  for (auto [item, count] : event.DicData) {
    auto known = std::ranges::find(used_, item, &ItemData::id);
    known == used_.end() ? used_.push_back({item, count}) : void(known->cnt += count);
  }
}
void HappyFoodController::OnWon() {
  if (auto level = Level()) Book(level->Data()->level, level->GetCombo() ? level->GetCombo()->CoinCollect() : 0);
}
// Books a won level. Its result only counts if it is better than the player's best one. The first win of a level also
// grants its reward, and that of the last level the box.
void HappyFoodController::Book(int32_t won, int32_t coins) {
  auto row = GetLevelConfig(won);
  if (!row || !CanPlay(won)) return;
  auto record = Record();
  const std::string id = std::to_string(won);
  const int32_t gained = coins - Best(won);
  const bool first = !record->levelData.ContainsKey(row->Id);
  if (!first && gained <= 0) return;
  auto best = record->levelData.GetOrAdd(row->Id);
  best->record = coins;
  record->collect += gained;
  BiUtil::SendItemChangeEvent(BiUtil::Item::FoodCoin, gained, record->collect,
                              {.reason = Reason::FoodLevelActivite, .data1 = id});
  won_ = Won{row->Id, gained, first};
  if (first) {
    record->currentLevelId = row->Id + 1;
    best->claimed = true;
    if (row->ItemCnt > 0)
      won_->prize = CommonUtils::AddReward({row->ItemId, row->ItemCnt}, {.reason = Reason::FoodActivityLevelReward});
  }
  PayBox();
  ranks.Upload();
  EventDispatcher::Instance().DispatchEvent(EventName::HappyFoodClaimReward);
}
void HappyFoodController::PayBox() {
  auto record = Record();
  if (!IsPassAll() || record->claimedBox) return;
  record->claimedBox = true;
  if (!won_) won_ = Won{int32_t(Levels().size())};
  won_->box = {{1, *record->collect}};
  won_->box = CommonUtils::AddRewards(won_->box, {.reason = Reason::FoodActivityPassReward});
}
void HappyFoodController::OnResult(const TMatchActivityResultEvent& event) {
  auto level = Level();
  if (!level) return;
  auto& data = *level->Data();
  BiUtil::SendGameEvent(BiUtil::GameEventFoodActivityLevelResult, data.level, event.result, ItemsAsText(used_),
                        float(data.layoutCfg.LevelTimes) - data.LastTimes);
  if (!data.win) return;
  std::vector<ItemData> gathered;
  for (auto [item, count] : level->GetGathered().Items())
    if (count > 0) gathered.push_back({item, count});
  BiUtil::SendGameEvent(BiUtil::GameEventFoodActivityLevelReward, data.level, ItemsAsText(gathered));
}

// --- ranks and the pack

std::vector<ItemData> HappyFoodController::ClaimRank(int32_t rank) {
  if (!HasRankReward()) return {};
  Record()->isClaimRank = true;
  auto items = Look().rewards(rank);
  const std::string place = std::to_string(rank);
  items = CommonUtils::AddRewards(items, {.reason = Reason::FoodActivityRankReward, .data1 = place});
  BiUtil::SendGameEvent(BiUtil::GameEventFoodActivityRankReward, place, ItemsAsText(items));
  EventDispatcher::Instance().DispatchEvent(EventName::HappyFoodClaimRank);
  return items;
}
RowRef<HappyFoodGiftPack> HappyFoodController::Pack() const {
  auto group = HappyFoodConfig::Model::Instance().Group();
  return group ? packs_.Find(&HappyFoodGiftPack::Id, group->GiftPackId) : nullptr;
}
void HappyFoodController::OnSold(const IAPSuccessEvent& sale) {
  auto pack = packs_.Find(&HappyFoodGiftPack::ShopId, sale.shop->Id);
  if (!pack) return;
  const ItemData tickets{kTicket, pack->TicketCount};
  // Tickets that were bought in the event's window have already come as goods.
  if (sale.goods.empty()) IAPController::GrantBesides(sale, {&tickets, 1}, {.reason = Reason::Iap});
  EventDispatcher::Instance().DispatchEvent(EventName::HappyFoodBuy);
}
