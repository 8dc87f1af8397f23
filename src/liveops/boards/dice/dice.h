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

// The cards that an event tile can turn up.
enum class BoardCard : int32_t { None, Forward, Back, FreeRoll, ToStart, Reward };

// The result of a roll or a card, with everything that it brought. All of it is booked before anything moves on the
// screen.
struct Turn {
  int32_t from = 1, point = 0, multiple = 1;  // point: what the die shows, if it was rolled
  std::vector<int32_t> hops;                  // the tiles that the token visits; it stops on the last one
  int32_t startTokens = 0;                    // for reaching or passing the start
  TileType kind = TileType::Start;
  int32_t value = 0;  // what the tile holds: a shop row, a card, a game or a number of tokens
  int32_t tokens = 0, returnedDice = 0;
  int32_t steps = 0;  // for a card that moves the player
  ItemData prize;     // for a card that grants an item
};

// A board game: the player walks around a ring of tiles with dice from won levels. The tiles' tokens buy things in a
// shop, and the points rolled, times the stake, decide the place in the event's ranking.
class MonopolyController : public GlobalSystem<MonopolyController>, public LiveEvent, public IInitable {
 public:
  static constexpr int32_t kToken = 610, kDice = 611;  // items
  MonopolyController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_MONOPOLY) {}
  void Init() override;
  bool IsOpen() const override {
    if (!LiveEvent::IsOpen()) return false;
    ranks.Upload();  // runs in the background
    return true;
  }
  int32_t UnlockLevel() const override { return Base().OpenLevel; }
  bool IsIntroduced() const { return HasTables() && Record()->firstPopup; }
  void MarkIntroduced() { Record()->firstPopup = true; }
  bool PopsUp() const;  // once a day, after a level
  void OnPopped() { played_ = false; }
  bool HasSomethingLeft() const;  // dice, tokens or a mini-game can still be used, even after the end
  void Seen() { Record()->todayPopup = true; }

  const MonopolyBase& Base() const { return base_.First(); }
  const MonopolyBoard* Tile(int32_t position) const { return tiles_.Find(&MonopolyBoard::TileIndex, position).get(); }
  const MonopolyEvent* Card(BoardCard card) const { return cards_.Find(&MonopolyEvent::Type, int32_t(card)).get(); }

  int32_t Dice() const { return HasTables() ? *Record()->diceCnt : 0; }
  int32_t Tokens() const { return HasTables() ? *Record()->tokenCnt : 0; }
  int32_t Position() const { return HasTables() ? std::clamp(*Record()->currentPos, 1, Base().BoardTileNum) : 1; }
  int32_t Multiple() const { return HasTables() ? std::max(1, *Record()->currentMulti) : 1; }
  int32_t Score() const { return HasTables() ? *Record()->totalStep : 0; }
  void AddDice(int32_t count, const char* reason);
  void AddToken(int32_t count);
  void NextMultiple();  // switches to the next higher stake, or to 1 if there is none or too few dice for it

  std::optional<Turn> Roll(bool byItself = false);  // nullopt: too few dice, or the event is over
  BoardCard OpenCard() const { return card_; }
  void LeaveCard();                // drops the open card; refunds a free roll that wasn't used
  std::optional<Turn> PlayCard();  // carries out the open card; nullopt: the player doesn't move
  int32_t GameWaits() const { return HasTables() ? *Record()->waitingGame : 0; }  // multiple of a waiting game; 0: none
  // Ends the waiting mini-game and grants the reward for this many pairs.
  std::vector<ItemData> EndGame(int32_t pairs, const char* how);
  const MonopolyMiniGame& Game() const;  // the game of pairs

  const std::vector<MonopolyExchage>& Shop() const { return shop_.Rows(); }
  void TellTilePack(int32_t shopId);               // statistics: a tile offers this pack
  void TellDicePack(bool asked);                   // statistics; asked: by a tap, not for lack of dice
  int32_t Left(const MonopolyExchage& row) const;  // how often the player can still buy it
  enum class Deal : uint8_t { Done, SoldOut, TooFewTokens };
  Deal Exchange(const MonopolyExchage& row);

  // --- dice of a won level, by the streak
  const std::vector<int32_t>& Pays() const { return Base().WinStreakMultiple; }
  int32_t Streak(bool ofLevel) const { return ofLevel ? streak_.Before() : streak_.Current(); }
  int32_t Pay(bool ofLevel) const { return IsOpen() ? LevelPay(Pays(), Streak(ofLevel)) : 0; }
  int32_t TakeGained() { return std::exchange(gained_, 0); }

  RankBoard ranks{"monopoly", 200, {this, [this] { return RankedRun{Run().id, Run().end, Score()}; }}};
  RankLook Look() const { return RankLookOf(prizes_.Rows(), "UIIconAllAtlas/dice"); }
  bool HasRankReward() const { return InReward() && ranks.IsReady() && Score() > 0 && !Record()->claimedRankReward; }
  std::vector<ItemData> ClaimRank(int32_t rank);

 private:
  bool AreTablesValid() const override;
  void OnListed() override;
  engine::Ref<StorageActivityMonopoly> Record() const;
  Turn Rolled();
  void Walk(Turn& turn, int32_t steps);
  void Land(Turn& turn, bool byCard);
  void TurnUp(Turn& turn);
  void Adjust();
  void OnNewDay() override { Record()->todayPopup = false; }
  void OnLevelBegins(const PlayedLevel&) override { played_ = true; }
  void OnLevelWon(const PlayedLevel& level) override;
  void OnSold(const IAPSuccessEvent& sale) override;
  void OnLesson(const GuideFinishEvent& lesson);
  void TellDicePack(BiUtil::GameEventType event) const;
  LevelStreak streak_{*this, [this] { return HasTables() ? &Record()->winStreakTimes : nullptr; }};
  int32_t gained_ = 0;
  bool played_ = false;  // a level was played since the board last opened by itself
  BoardCard card_ = BoardCard::None;
  int32_t steps_ = 0;      // steps that the open card moves the player
  int32_t lastPoint_ = 0;  // this and the next line: for the statistics
  bool askedForDice_ = false, tileOffers_ = false;
  EventTable<MonopolyBase> base_{*this, "base"};
  EventTable<MonopolyBoard> tiles_{*this, "board", 4};
  EventTable<MonopolyEvent> cards_{*this, "event", 0};
  EventTable<MonopolyEventReward> cardPrizes_{*this, "eventreward", 0};
  EventTable<MonopolyMiniGame> games_{*this, "minigame", 0};
  EventTable<HappyFoodRank> prizes_{*this, "rank", 0};
  EventTable<MonopolyExchage> shop_{*this, "exchage", 0};
};
