#pragma once
#include <optional>
#include "config/rows/event_luck.h"
#include "core/enums/activity.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "liveops/framework/level_streak.h"
#include "liveops/framework/live_event.h"
#include "social/ranks/rank_board.h"
#include "social/ranks/rank_view.h"
#include "storage/event_games.h"

struct GuideFinishEvent;

// Which cards a tile of events can turn up.
enum class BoardCard : int32_t { None, Forward, Back, FreeRoll, ToStart, Reward };

// A roll, or what a card leads to, with all that it brought: stored before anything moves.
struct Turn {
  int32_t from = 1, point = 0, multiple = 1;  // point: of the die; below 0: backwards
  std::vector<int32_t> hops;                  // tiles, the last one is where it ends
  int32_t startTokens = 0;                    // for coming over the start
  TileType kind = TileType::Start;
  int32_t value = 0;  // of the tile: a row of the shop, a card, a game
  int32_t tokens = 0, returnedDice = 0;
  int32_t steps = 0;  // of a card that moves
  ItemData prize;     // of one that gives something
};

// A board of tiles around which the player walks with dice from won levels. Its tokens buy things; who walks the
// farthest is the first on the event's board.
class MonopolyController : public GlobalSystem<MonopolyController>, public LiveEvent, public IInitable {
 public:
  static constexpr int32_t kToken = 610, kDice = 611;  // items
  MonopolyController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_MONOPOLY) {}
  void Init() override;
  bool IsOpen() const override {
    if (!LiveEvent::IsOpen()) return false;
    ranks.Upload();  // the game doesn't wait for them
    return true;
  }
  int32_t OpensAt() const override { return Base().OpenLevel; }
  bool HasMet() const { return HasTables() && Kept()->firstPopup; }
  void Meet() { Kept()->firstPopup = true; }
  bool PopsUp() const;  // once a day, after a level
  void OnPopped() { played_ = false; }
  bool HasRest() const;  // dice, tokens or a game are still worth something to him, also when it is over
  void Seen() { Kept()->todayPopup = true; }

  const MonopolyBase& Base() const { return base_.First(); }
  const MonopolyBoard* Tile(int32_t position) const { return tiles_.Find(&MonopolyBoard::TileIndex, position).get(); }
  const MonopolyEvent* Card(BoardCard card) const { return cards_.Find(&MonopolyEvent::Type, int32_t(card)).get(); }

  int32_t Dice() const { return HasTables() ? *Kept()->diceCnt : 0; }
  int32_t Tokens() const { return HasTables() ? *Kept()->tokenCnt : 0; }
  int32_t Position() const { return HasTables() ? std::clamp(*Kept()->currentPos, 1, Base().BoardTileNum) : 1; }
  int32_t Multiple() const { return HasTables() ? std::max(1, *Kept()->currentMulti) : 1; }
  int32_t Score() const { return HasTables() ? *Kept()->totalStep : 0; }
  void AddDice(int32_t count, const char* reason);
  void AddToken(int32_t count);
  void NextMultiple();  // of those that the dice suffice for

  std::optional<Turn> Roll(bool byItself = false);  // none: too few dice
  BoardCard OpenCard() const { return card_; }
  void LeaveCard();                // nobody saw it to its end: a free roll gives back its price
  std::optional<Turn> PlayCard();  // what the open card leads to; none: it moves nobody
  int32_t GameWaits() const { return HasTables() ? *Kept()->waitingGame : 0; }  // with that multiple; 0: none
  // Pays for so many pairs of it, once.
  std::vector<ItemData> EndGame(int32_t pairs, const char* how);
  const MonopolyMiniGame& Game() const { return games_.First(); }

  const std::vector<MonopolyExchage>& Shop() const { return shop_.Rows(); }
  void TellTilePack(int32_t shopId);               // a tile offers it now
  void TellDicePack(bool asked);                   // the player sees it, by his wish or for lack of dice
  int32_t Left(const MonopolyExchage& row) const;  // purchases
  enum class Deal : uint8_t { Done, SoldOut, TooFewTokens };
  Deal Exchange(const MonopolyExchage& row);

  // --- dice of a won level, by the streak
  const std::vector<int32_t>& Pays() const { return Base().WinStreakMultiple; }
  int32_t Streak(bool ofLevel) const { return ofLevel ? streak_.Before() : streak_.At(); }
  int32_t Pay(bool ofLevel) const { return IsOpen() ? LevelPay(Pays(), Streak(ofLevel)) : 0; }
  int32_t TakeGained() { return std::exchange(gained_, 0); }

  RankBoard ranks{"monopoly", 200, {this, [this] { return RankedRun{Run().id, Run().end, Score()}; }}};
  RankLook Look() const { return RankLookOf(prizes_.Rows(), "UIIconAllAtlas/dice"); }
  bool HasRankReward() const { return InReward() && ranks.IsReady() && Score() > 0 && !Kept()->claimedRankReward; }
  std::vector<ItemData> ClaimRank(int32_t rank);

 private:
  bool IsSound() const override;
  void OnListed() override;
  engine::Ref<StorageActivityMonopoly> Kept() const;
  Turn Rolled();
  void Walk(Turn& turn, int32_t steps);
  void Land(Turn& turn, bool byCard);
  void TurnUp(Turn& turn);
  void Adjust();
  void OnNewDay() override { Kept()->todayPopup = false; }
  void OnLevelBegins(const PlayedLevel&) override { played_ = true; }
  void OnLevelWon(const PlayedLevel& level) override;
  void OnSold(const IAPSuccessEvent& sale) override;
  void OnLesson(const GuideFinishEvent& lesson);
  void TellDicePack(BiUtil::GameEventType event) const;
  LevelStreak streak_{*this, [this] { return HasTables() ? &Kept()->winStreakTimes : nullptr; }};
  int32_t gained_ = 0;
  bool played_ = false;  // a level, since the board last showed itself
  BoardCard card_ = BoardCard::None;
  int32_t steps_ = 0;      // of that card
  int32_t lastPoint_ = 0;  // for the statistics, as the next
  bool askedForDice_ = false, tileOffers_ = false;
  EventTable<MonopolyBase> base_{*this, "base"};
  EventTable<MonopolyBoard> tiles_{*this, "board", 4};
  EventTable<MonopolyEvent> cards_{*this, "event"};
  EventTable<MonopolyEventReward> cardPrizes_{*this, "eventreward"};
  EventTable<MonopolyMiniGame> games_{*this, "minigame"};
  EventTable<HappyFoodRank> prizes_{*this, "rank"};
  EventTable<MonopolyExchage> shop_{*this, "exchage"};
};
