#pragma once
#include "config/rows/event_pvp.h"
#include "core/item_data.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"
#include "engine/object/task.h"
#include "liveops/framework/live_event.h"
#include "pvp/event/duel_board.h"
#include "storage/event_races.h"

class WebSocketSession;
namespace wire {
class CommonServerPushPackage;
class CStartMatch;
}  // namespace wire

// One of the two players of a duel.
struct MatchInfo {
  bool isRobot = false;
  uint64_t playerId = 0;
  std::string playerName;
  int32_t levelId = 0;
  int32_t avatar = 0, avatarFrame = 0, badge = 0;  // item ids
  uint64_t nameEffectEndTime = 0;                  // server time in ms; until then the name is golden
  int32_t robotDifficlty = 0;
  int32_t winStreakCnt = 0;
};
MatchInfo OwnInfo();

// A duel whose entry was paid. Its result is booked only once.
struct DuelEntry {
  MatchInfo opponent;
  std::string event;             // id of the run that the streak belongs to
  int32_t streak = 0, real = 0;  // streaks before the duel
  int32_t paid = 0;              // coins
  int32_t number = 0;            // counts the player's duels in this event
  bool booked = true;
};

// The event of duels. It finds opponents, takes the entry fee, keeps the streaks and pays for wins, even if the screens
// are closed.
class PVPActivityController : public GlobalSystem<PVPActivityController>, public LiveEvent, public IInitable {
 public:
  PVPActivityController();

  bool IsOpen() const override;
  bool InReward() const override;
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  const PVPBase& Base() const { return base_.First(); }
  engine::Ref<StorageActivityPVP> Record() const;
  RowRef<PVPRobot> RobotOf(int32_t difficulty) const;  // an unknown difficulty gives the first row
  int32_t ScoreOf(int32_t streak) const;               // for a win after this streak
  int32_t StreakPrice(int32_t streak) const;           // coins for keeping it after a defeat
  bool CanPlay() const;                                // false: closed, or no duels left for today
  bool HasAnother() const;                             // true: the player can have another duel, today or tomorrow
  bool CheckPopUp(LobbyTurn turn);                     // true: has opened the window that leads to a duel

  // --- the search for an opponent
  bool Search(engine::Callback<void()> found);  // false: an earlier search is still ending
  void CancelSearch();
  const MatchInfo& Opponent() const { return entry_.opponent; }
  void SetOpponent(MatchInfo opponent, std::string room = {}) {
    entry_.opponent = std::move(opponent);
    fightUrl_ = std::move(room);
  }
  const std::string& FightUrl() const { return fightUrl_; }

  // --- a duel
  engine::Task<> Enter();  // starts the duel
  const DuelEntry& Entry() const { return entry_; }
  // Takes the fee and resets the streak, so that closing the game counts as a defeat.
  void TakeEntry();
  void Refund();                              // the duel has no result: gives back fee and streak
  void Book(bool won);                        // books the result and pays for a win at once
  engine::Completion<bool> Report(bool won);  // against a robot; set when the server has it
  void CloseFight();                          // closes the connection after a moment: see OnLastWord
  void OnLastWord(const wire::CommonServerPushPackage& package);  // a message for a duel that the player has left

  // --- the streak
  int32_t ShownStreak() const { return shownStreak_; }  // as the player saw it last
  void ShowStreak();                                    // notes that the player has seen the present streak
  bool KeepStreak();                                    // buys back the lost streak; false: too few coins

  // --- the ranking
  DuelBoard ranks{{this, [this] { return Run().id; }}};
  RowRef<PVPRank> RewardOf(int32_t rank) const;  // ranks below the table get its last row
  static std::vector<ItemData> ItemsOf(const PVPRank& row);
  bool HasReward() const;
  std::vector<ItemData> ClaimReward();  // grants it; empty: there is none

 private:
  bool AreTablesValid() const override;
  void OnListed() override;
  void OnForgotten() override { ranks.Forget(), listed_.clear(); }
  void OnEachList() override;
  void OnNewDay() override { Record()->matchSucCnt = Record()->matchRobotCnt = 0; }
  bool ForThisPlayer() const;
  void OnConnected(WebSocketSession& line);
  engine::Task<> Ask(engine::Ref<WebSocketSession> line);
  void OnPush(const wire::CommonServerPushPackage& package);
  void CloseSearch();
  engine::Task<> CloseSearchLater();
  engine::Task<> CloseFightLater();

  EventTable<PVPBase> base_{*this, "base"};
  EventTable<PVPRank> rank_{*this, "rank"};
  EventTable<PVPRobot> robot_{*this, "robot"};
  DuelEntry entry_;
  engine::Callback<void()> found_;
  std::shared_ptr<wire::CStartMatch> ask_;
  std::string fightUrl_, listed_;
  int32_t shownStreak_ = 0;
  uint64_t robotAt_ = 0;  // server time in ms of the last duel against a robot
  bool searches_ = false, givesUp_ = false;
};
inline PVPActivityController& Duels() { return *PVPActivityController::Instance(); }
