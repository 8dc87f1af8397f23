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

// A player of a duel, as both see him.
struct MatchInfo {
  bool isRobot = false;
  uint64_t playerId = 0;
  std::string playerName;
  int32_t levelId = 0;
  int32_t avatar = 0, avatarFrame = 0, badge = 0;  // items
  int32_t robotDifficlty = 0;
  int32_t winStreakCnt = 0;
};
MatchInfo OwnInfo();

// A duel that was paid for. What comes of it is booked once.
struct DuelEntry {
  MatchInfo opponent;
  std::string event;             // to whose record the streak belongs
  int32_t streak = 0, real = 0;  // before it
  int32_t paid = 0;              // coins
  int32_t number = 0;            // of all that the player has had in this event
  bool booked = true;
};

// The event of duels: it finds an opponent, takes the entry, keeps streaks and pays wins, whatever becomes of a screen.
class PVPActivityController : public GlobalSystem<PVPActivityController>, public LiveEvent, public IInitable {
 public:
  PVPActivityController();

  bool IsOpen() const override;
  bool InReward() const override;
  int32_t OpensAt() const override { return base_.First().OpenLevel; }
  const PVPBase& Base() const { return base_.First(); }
  engine::Ref<StorageActivityPVP> Record() const;
  RowRef<PVPRobot> RobotOf(int32_t difficulty) const;  // the first for one that isn't listed
  int32_t ScoreOf(int32_t streak) const;               // of a win that prolongs such a streak
  int32_t StreakPrice(int32_t streak) const;           // in coins, to keep it
  bool CanPlay() const;                                // today's duels aren't used up
  bool CheckPopUp(LobbyTurn turn);                     // true: the way to a duel shows itself now

  // --- looking for somebody
  bool Search(engine::Callback<void()> found);  // false: an earlier search is still ending
  bool Searches() const { return searches_; }
  void CancelSearch();
  const MatchInfo& Opponent() const { return entry_.opponent; }
  void SetOpponent(MatchInfo opponent, std::string room = {}) {
    entry_.opponent = std::move(opponent);
    fight_url_ = std::move(room);
  }
  const std::string& FightUrl() const { return fight_url_; }

  // --- a duel
  engine::Task<> Enter();  // begins it
  const DuelEntry& Entry() const { return entry_; }
  void TakeEntry();                                               // lost until it is won, whatever becomes of the game
  void Refund();                                                  // nobody decides it: entry and streak come back
  void Book(bool won);                                            // decided. A win is paid in this moment
  engine::Completion<bool> Report(bool won);                      // against a robot: set when the server has it
  void CloseFight();                                              // the line, a moment after the last word
  void OnLastWord(const wire::CommonServerPushPackage& package);  // of a duel that he has left

  // --- its streak
  int32_t ShownStreak() const { return shown_streak_; }  // as the player last saw it
  void ShowStreak();                                     // now he sees it as it is
  bool KeepStreak();                                     // the lost one, for coins. False: there are too few

  // --- its ranks
  DuelBoard ranks{{this, [this] { return Run().id; }}};
  RowRef<PVPRank> RewardOf(int32_t rank) const;  // the last one for all behind
  static std::vector<ItemData> ItemsOf(const PVPRank& row);
  bool HasReward() const;
  std::vector<ItemData> ClaimReward();  // granted; empty: there is none

 private:
  bool IsSound() const override;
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
  std::string fight_url_, listed_;
  int32_t shown_streak_ = 0;
  uint64_t robot_at_ = 0;  // server ms: the last duel against one
  bool searches_ = false, gives_up_ = false;
};
inline PVPActivityController& Duels() { return *PVPActivityController::Instance(); }
