#include "liveops/boards/dice/dice.h"

#include <algorithm>
#include <numeric>

#include "config/game_config_manager.h"
#include "config/rows/game.h"
#include "core/composition.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/lobby.h"
#include "engine/data/random.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"

using namespace engine;

GAME_SYSTEM(MonopolyController);

namespace {

constexpr int32_t kSides = 6;

const char* NameOf(TileType kind) {
  constexpr const char* kNames[] = {"Start", "Normal", "GiftPack", "Event", "MiniGame"};
  return kNames[size_t(kind)];
}
bool CanPlay() {
  auto board = MonopolyController::Instance();
  return board->IsOpen() || (board->InReward() && board->IsIntroduced());
}
const bool owned =
    RegisterEventReward(ItemType::MonopolyDice, &CanPlay,
                        [](auto&, auto& item, auto&) { MonopolyController::Instance()->AddDice(item.cnt, "iap"); }) &&
    RegisterEventReward(ItemType::MonopolyToken, &CanPlay,
                        [](auto&, auto& item, auto&) { MonopolyController::Instance()->AddToken(item.cnt); });

}  // namespace

void MonopolyController::Init() { EventDispatcher::Instance().Listen(this, &MonopolyController::OnLesson); }

// --- tables

bool MonopolyController::AreTablesValid() const {
  const auto& base = Base();
  const auto& prizes = cardPrizes_.First();
  const bool drawsPrizes = !prizes.RewardID.empty() && prizes.RewardID.size() == prizes.RewardCnt.size();
  if (base.Multiple.empty() || base.Multiple[0] < 1 || base.BoardTileNum < kSides + 1 ||
      tiles_.First().TileType != int32_t(TileType::Start))
    return false;
  for (int32_t position = 1; position <= base.BoardTileNum; ++position) {
    auto tile = tiles_.Find(&MonopolyBoard::TileIndex, position);
    if (!tile || tile->TileType < 0 || tile->TileType > int32_t(TileType::MiniGame) || tile->Param.empty() ||
        (!tile->Probability.empty() && tile->Probability.size() != tile->Param.size()))
      return false;
    if (tile->TileType == int32_t(TileType::Event))
      for (int32_t card : tile->Param)
        if (card < 1 || card > int32_t(BoardCard::Reward) || !cards_.Find(&MonopolyEvent::Type, card) ||
            (card == int32_t(BoardCard::Reward) && !drawsPrizes))
          return false;
  }
  const auto& game = Game();
  return game.RewardId.size() == game.Targets.size() && game.RewardCnt.size() == game.Targets.size() &&
         std::ranges::all_of(shop_.Rows(), [](auto& row) { return row.Index >= 0 && row.Index < 100; });
}
Ref<StorageActivityMonopoly> MonopolyController::Record() const {
  return RecordIn(MonopolyRecords(), [](StorageActivityMonopoly& fresh) { fresh.currentPos = fresh.currentMulti = 1; });
}
// Grants the first dice, and the tokens that an older version of the game still owed.
void MonopolyController::OnListed() {
  auto record = Record();
  if (!record->isDiceGifted) {
    record->isDiceGifted = true;
    AddDice(Base().FirstGiftDice, "init");
  }
  LeaveCard();
  if (record->shouldGetToken > 0) {
    AddToken(record->shouldGetToken);
    record->shouldGetToken = 0;
  }
}
bool MonopolyController::PopsUp() const { return IsOpen() && IsIntroduced() && played_ && !Record()->todayPopup; }
bool MonopolyController::HasSomethingLeft() const {
  if (!IsIntroduced()) return false;
  return Dice() > 0 || GameWaits() ||
         std::ranges::any_of(Shop(), [&](auto& row) { return Left(row) > 0 && row.NeedToken <= Tokens(); });
}

// --- dice and tokens

void MonopolyController::AddDice(int32_t count, const char* reason) {
  auto record = Record();
  record->diceCnt += count;
  const bool level = std::string_view(reason) == "level";
  if (level)
    BiUtil::SendGameEvent(BiUtil::GameEventMonopolyCoinGet, count, reason, record->winStreakTimes);
  else
    BiUtil::SendGameEvent(BiUtil::GameEventMonopolyCoinGet, count, reason);
}
void MonopolyController::AddToken(int32_t count) {
  auto record = Record();
  record->tokenCnt += count;
  if (auto tile = tiles_.Find(&MonopolyBoard::TileIndex, Position()))
    BiUtil::SendGameEvent(BiUtil::GameEventMonopolyGetTurkeyCoin, count, Multiple(), NameOf(TileType(tile->TileType)));
}
void MonopolyController::NextMultiple() {
  auto record = Record();
  const auto& all = Base().Multiple;
  auto next = std::ranges::find_if(all, [&](int32_t m) { return m > Multiple(); });
  record->currentMulti = next != all.end() && *next <= record->diceCnt ? *next : 1;
}
// Lowers the multiple if there are too few dice for it.
void MonopolyController::Adjust() {
  auto record = Record();
  if (record->diceCnt >= Multiple()) return;
  int32_t most = 1;
  for (int32_t m : Base().Multiple)
    if (m <= record->diceCnt && m < Multiple()) most = std::max(most, m);
  record->currentMulti = most;
}

// --- turns

std::optional<Turn> MonopolyController::Roll(bool byItself) {
  auto record = Record();
  const int32_t price = Multiple(), from = Position();
  std::optional<Turn> turn;
  if (record->diceCnt >= price && (IsOpen() || InReward())) {
    LeaveCard();
    record->diceCnt -= price;
    record->totalCostDice += price;
    turn = Rolled();
  }
  BiUtil::SendGameEvent(BiUtil::GameEventMonopolyRollDice, byItself ? "auto" : "manual", price, lastPoint_,
                        NameOf(TileType(Tile(from)->TileType)));
  return turn;
}
Turn MonopolyController::Rolled() {
  auto record = Record();
  Turn turn{.point = record->isFirstRoll ? Chance().Range(1, kSides + 1) : kSides};
  record->isFirstRoll = true;
  lastPoint_ = turn.point;
  Walk(turn, turn.point);
  if (IsOpen()) {
    record->totalStep += turn.point * Multiple();
    ranks.Upload();
  }
  Land(turn, false);
  return turn;
}
// Reaching or passing the start pays, also with the steps of a card, but only forwards.
void MonopolyController::Walk(Turn& turn, int32_t steps) {
  const int32_t tiles = Base().BoardTileNum;
  turn.from = Position();
  turn.multiple = Multiple();
  int32_t at = turn.from;
  for (int32_t i = 0; i < std::abs(steps); ++i) {
    at = (at - 1 + (steps > 0 ? 1 : tiles - 1)) % tiles + 1;
    turn.hops.push_back(at);
    if (at == 1 && steps > 0) turn.startTokens = Tile(1)->Param[0] * turn.multiple;
  }
  Record()->currentPos = at;
  if (turn.startTokens) AddToken(turn.startTokens);
}
// On tiles whose result isn't multiplied, all dice of the stake but one are refunded, unless the tile brings a free
// roll, which uses the same stake. After a move by a card, the multiple is 1.
void MonopolyController::Land(Turn& turn, bool byCard) {
  const auto& tile = *Tile(Position());
  const int32_t multiple = turn.multiple = byCard ? 1 : turn.multiple;
  const int32_t drawn = tile.Probability.empty() ? 0 : DrawWeighted(tile.Probability);
  turn.kind = TileType(tile.TileType);
  turn.value = tile.Param[size_t(std::max(0, drawn))];
  switch (turn.kind) {
    case TileType::Start:
      break;
    case TileType::Normal:
      turn.tokens = turn.value * multiple;
      AddToken(turn.tokens);
      break;
    case TileType::GiftPack:
      turn.returnedDice = multiple - 1;
      break;
    case TileType::Event:
      turn.returnedDice = BoardCard(turn.value) == BoardCard::FreeRoll ? 0 : multiple - 1;
      TurnUp(turn);
      break;
    case TileType::MiniGame:
      Record()->waitingGame = multiple;
      break;
  }
  if (turn.returnedDice) AddDice(turn.returnedDice, "event_return");
  if (card_ != BoardCard::FreeRoll) Adjust();
}
void MonopolyController::TurnUp(Turn& turn) {
  card_ = BoardCard(turn.value);
  if (card_ == BoardCard::Forward || card_ == BoardCard::Back) steps_ = turn.steps = Chance().Range(1, kSides + 1);
  if (card_ == BoardCard::FreeRoll) Record()->shouldReturnDice = turn.multiple;  // refunded unless it is used
  if (card_ != BoardCard::Reward) return;
  const auto& prizes = cardPrizes_.First();
  turn.prize = CommonUtils::GetRandomRewardItemData(prizes.RewardID, prizes.RewardCnt, prizes.RewardWeight)
                   .value_or(ItemData{prizes.RewardID.back(), prizes.RewardCnt.back()});
  turn.prize = CommonUtils::AddReward(
      turn.prize, {.reason = BiUtil::ItemChangeReason::MonopolyTriggerEvent, .data1 = RowAsText(turn.prize)});
}
void MonopolyController::LeaveCard() {
  card_ = BoardCard::None;
  auto record = Record();
  if (record->shouldReturnDice > 0) AddDice(record->shouldReturnDice, "event_return");
  record->shouldReturnDice = 0;
}
std::optional<Turn> MonopolyController::PlayCard() {
  const BoardCard card = std::exchange(card_, BoardCard::None);
  auto record = Record();
  std::optional<Turn> turn;
  const char* what = "Get Reward";
  int32_t point = 0;
  switch (card) {
    case BoardCard::None:
      return {};
    case BoardCard::Forward:
    case BoardCard::Back:
      what = "Move";
      point = card == BoardCard::Forward ? steps_ : -steps_;
      Walk(turn.emplace(), point);
      Land(*turn, true);
      break;
    case BoardCard::FreeRoll:
      what = "Free Dice";
      record->shouldReturnDice = 0;
      turn = Rolled();
      point = turn->point;
      break;
    case BoardCard::ToStart:
      what = "Back Start";
      turn.emplace().from = Position();
      turn->hops = {1};
      record->currentPos = 1;
      break;
    case BoardCard::Reward:
      break;
  }
  // A free roll is reported as on the event tile, where the player drew it.
  BiUtil::SendGameEvent(BiUtil::GameEventMonopolyTriggerEvent, what, point,
                        NameOf(card == BoardCard::FreeRoll ? TileType::Event : TileType(Tile(Position())->TileType)));
  return turn;
}
const MonopolyMiniGame& MonopolyController::Game() const {
  static const MonopolyMiniGame withoutPrizes{.Id = 1, .ShowTime = 5, .PlayTime = 60};
  auto row = games_.Find(&MonopolyMiniGame::Id, 1);
  return row ? *row : withoutPrizes;
}
std::vector<ItemData> MonopolyController::EndGame(int32_t pairs, const char* how) {
  const int32_t multiple = GameWaits();
  if (!multiple) return {};
  Record()->waitingGame = 0;
  const auto& game = Game();
  std::vector<ItemData> items;
  for (size_t i = game.Targets.size(); i-- > 0 && items.empty();)
    if (pairs >= game.Targets[i]) items.push_back({game.RewardId[i], game.RewardCnt[i] * multiple});
  items = CommonUtils::AddRewards(items, {.reason = BiUtil::ItemChangeReason::MonopolyTriggerEvent, .data1 = "game"});
  BiUtil::SendGameEvent(BiUtil::GameEventMonopolySmallGame, how, pairs, items.empty() ? 0 : items[0].cnt);
  return items;
}

// --- the shop for tokens

int32_t MonopolyController::Left(const MonopolyExchage& row) const {
  if (row.LimitTimes < 0) return INT32_MAX;
  const auto& done = Record()->exchanged;
  return row.LimitTimes - (size_t(row.Index) < done.Count() ? done[size_t(row.Index)] : 0);
}
MonopolyController::Deal MonopolyController::Exchange(const MonopolyExchage& row) {
  if (Left(row) < 1 || !(IsOpen() || InReward())) return Deal::SoldOut;
  auto record = Record();
  if (record->tokenCnt < row.NeedToken) return Deal::TooFewTokens;
  const auto index = size_t(row.Index);
  while (record->exchanged.Count() <= index) record->exchanged.Add(0);
  const int32_t times = record->exchanged[index] + 1;
  record->exchanged.Set(index, times);
  record->tokenCnt -= row.NeedToken;
  std::vector<ItemData> items{{row.ItemId, row.ItemCnt}};
  CommonUtils::AddRewards(items,
                          {.reason = BiUtil::ItemChangeReason::MonopolyExchange, .data1 = std::to_string(times)});
  BiUtil::SendGameEvent(BiUtil::GameEventMonopolyExchange, times, row.NeedToken, record->tokenCnt, RowAsText(row));
  RefreshViews();
  return Deal::Done;
}
void MonopolyController::TellTilePack(int32_t shopId) {
  tileOffers_ = true;
  auto row = GameConfigManager::Instance()->GetShopCfgById(shopId);
  if (!row) return;
  BiUtil::SendGameEvent(BiUtil::GameEventMonopolyTriggerPack, shopId, Record()->giftTileTriggerCnt,
                        ItemsAsText(ItemsOf(row->ItemId, row->ItemCnt)));
  ++Record()->giftTileTriggerCnt;
}
void MonopolyController::TellDicePack(bool asked) {
  askedForDice_ = asked;
  tileOffers_ = false;
  if (HasTables()) TellDicePack(BiUtil::GameEventMonopolyDicePack);
}
void MonopolyController::TellDicePack(BiUtil::GameEventType event) const {
  auto record = Record();
  BiUtil::SendGameEvent(event, askedForDice_ ? "click" : "pop", record->diceCnt, record->totalCostDice,
                        record->totalStep);
}
void MonopolyController::OnSold(const IAPSuccessEvent& sale) {
  if (sale.shop->ShopType != int32_t(IAPShopType::MonopolyGiftPack)) return;
  Record()->giftPaclPurchaseIds.Add(sale.shop->Id);
  if (sale.shop->Id == Base().DiceGiftPackId && !tileOffers_)  // tiles can offer the same pack
    TellDicePack(BiUtil::GameEventMonopolyDicePackBuy);
  else
    BiUtil::SendGameEvent(BiUtil::GameEventMonopolyTriggerPackBuy, sale.shop->Id, Record()->giftTileTriggerCnt,
                          ItemsAsText(ItemsOf(sale.shop->ItemId, sale.shop->ItemCnt)));
}

// --- levels

void MonopolyController::OnLevelWon(const PlayedLevel&) {
  if (!IsOpen() || !IsIntroduced()) return;
  const int32_t dice = LevelPay(Pays(), streak_.Current());
  AddDice(dice, "level");
  streak_.AddWin();
  gained_ += dice;
}

// --- ranks

std::vector<ItemData> MonopolyController::ClaimRank(int32_t rank) {
  if (!HasRankReward()) return {};
  Record()->claimedRankReward = true;
  auto items = CommonUtils::AddRewards(Look().rewards(rank), {.reason = BiUtil::ItemChangeReason::MonopolyRankReward,
                                                              .data1 = std::to_string(rank),
                                                              .data2 = std::to_string(Score())});
  BiUtil::SendGameEvent(BiUtil::GameEventMonopolyRankReward, rank, Score(), ItemsAsText(items));
  return items;
}
void MonopolyController::OnLesson(const GuideFinishEvent& lesson) {
  if (lesson.Config->Id >= 2901 && lesson.Config->Id <= 2906)
    BiUtil::SendGameEvent(BiUtil::GameEventMonopolyGuide, lesson.Config->Id);
}
