#pragma once
#include <algorithm>
#include <optional>
#include <vector>
#include "config/rows/event_cooperation.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "engine/object/task.h"
#include "liveops/framework/level_streak.h"
#include "liveops/framework/live_event.h"
#include "storage/event_races.h"

struct GuideFinishEvent;
namespace wire {
class PartnerPairInfo;
}

// The stages that the common score has filled since the player last saw it: granted.
struct PartnerStages {
  int32_t from = 0, to = 0;  // of that score
  std::vector<ItemData> plain, boxed;
  int32_t box = 0;  // the look of the last one
};
struct PartnerSpin {
  int32_t place = 0;  // on the wheel
  int32_t score = 0;
  bool free = false;  // the next one costs nothing
  PartnerStages stages;
};

// Two players, or one and a robot, fill a ladder of rewards together: won levels bring tokens, each spin of the wheel
// brings points. Who has no partner yet invites one, or is invited (invites.h).
class PartnerActivityController : public GlobalSystem<PartnerActivityController>, public LiveEvent, public IInitable {
 public:
  static constexpr int32_t kToken = 59;  // item
  PartnerActivityController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_PARTNER) {}
  void Init() override;
  int32_t OpensAt() const override { return Base().OpenLevel; }
  bool IsOpen() const override { return LiveEvent::IsOpen() && !IsCompleted(); }  // with the last stage it is over
  const PartnerBase& Base() const { return base_.First(); }
  bool HasStarted() const { return HasTables() && *Kept()->started; }
  bool IsOnGoing() const { return IsOpen() && HasStarted(); }
  bool CanShow() const;
  bool Introduces() const { return IsOpen() && !HasStarted(); }
  void Start();         // he has been introduced
  bool PopsUp() const;  // once a day; without a partner once in a run of the game
  void OnPopped() { poppedAlone_ |= !HasPartner(); }
  void Seen() { Kept()->todayPoped = true, scored_ = false; }
  bool IsNews() const { return HasTables() && (!Kept()->todayPoped || scored_); }  // the partner has built, say

  // --- the partner
  bool HasPartner() const { return HasTables() && *Kept()->pairId > 0; }
  bool IsValid() const { return IsOpen() && HasPartner(); }
  const StoragePlayerInfo& Partner() const { return Kept()->partnerPlayerInfo; }
  // Who stands in for a partner says so in his look: the server may answer with another one than was asked for.
  static constexpr char kRobotMark[] = R"("isRobot":true)";
  void SetPair(const wire::PartnerPairInfo& pair);
  void Follow();        // what he has done meanwhile: called as often as you like
  bool MeetsPartner();  // for the first time: he is shown now
  engine::Ref<StorageActivityPartner> Kept() const;

  // --- tokens
  int32_t Tokens() const { return HasTables() ? *Kept()->tokenCnt : 0; }
  void AddToken(int32_t count) { Kept()->tokenCnt = Kept()->tokenCnt + count; }
  void Clear() { Kept()->tokenCnt = 0; }  // he leaves them behind
  bool SellsPack() const { return HasPartner() && CanShow(); }
  int32_t PacksLeft() const { return HasTables() ? std::max(0, Base().BuyLimit - Kept()->todayBuyTimes) : 0; }
  int32_t Pay(bool ofLevel) const;  // of a won level, by the streak and its difficulty
  int32_t Streak(bool ofLevel) const { return ofLevel ? streak_.Before() : streak_.At(); }
  int32_t TakeGained() { return std::exchange(gained_, 0); }

  // --- the wheel
  const std::vector<PartnerTurntable>& Wheel() const { return wheel_.Rows(); }
  bool IsFree() const { return HasTables() && *Kept()->free; }
  int32_t Cost(int32_t multiple) const { return IsFree() ? 0 : multiple * Base().SpinCost; }
  int32_t NextMultiple(int32_t multiple) const;
  int32_t StyleOf(int32_t multiple) const;  // of its button, from 1; 0: none
  int32_t BestMultiple(
      int32_t multiple) const;  // that one, or the highest that the tokens suffice for; a free spin's own
  bool CanSpin(int32_t multiple) const { return HasPartner() && !IsCompleted() && Tokens() >= Cost(multiple); }
  std::optional<PartnerSpin> Spin(int32_t multiple);  // none: it can't be paid

  // --- the ladder: rows whose NeedScore counts from the very beginning
  const std::vector<PartnerReward>& Ladder() const { return ladder_; }
  int32_t OwnScore() const { return HasTables() ? *Kept()->myScore : 0; }
  int32_t Total() const { return HasTables() ? Kept()->myScore + Kept()->partnerScore : 0; }
  int32_t Shown() const { return HasTables() ? *Kept()->lastShowTotalScore : 0; }
  bool IsCompleted() const { return !ladder_.empty() && Shown() >= ladder_.back().NeedScore; }
  bool HasStage() const;
  PartnerStages Claim();
  int32_t Boxes() const { return HasTables() ? *Kept()->level : 0; }  // got so far
  bool FirstLook();                                                   // at the ladder, in this run

 private:
  bool IsSound() const override;
  void OnListed() override;
  int32_t StageOf(int32_t score) const;
  void FollowRobot();
  void PlayRobot();
  void ChangeRobot(uint64_t day);
  void SetPartnerScore(int32_t score) {
    scored_ |= score > Kept()->partnerScore;
    Kept()->partnerScore = score;
  }
  engine::Task<> Synchronize();
  engine::Task<> AskPair();
  void OnLevelBegins(const PlayedLevel& level) override { Kept()->difficulty = level.difficulty; }
  void OnLevelWon(const PlayedLevel& level) override;
  void OnSold(const IAPSuccessEvent& sale) override;
  void OnNewDay() override;
  void OnLesson(const GuideFinishEvent& lesson);

  LevelStreak streak_{*this, [this] { return HasTables() ? &Kept()->winStreakCnt : nullptr; }};
  int32_t gained_ = 0;
  bool poppedAlone_ = false;
  bool scored_ = false;                   // the partner, since the player has looked
  bool telling_ = false, again_ = false;  // the server of the score
  int32_t told_ = 0;                      // of the own score: as the server has it
  uint64_t asked_ = 0;
  std::vector<PartnerReward> ladder_;
  EventTable<PartnerBase> base_{*this, "base"};
  EventTable<PartnerReward> rewards_{*this, "reward"};
  EventTable<PartnerTurntable> wheel_{*this, "turntable"};
  EventTable<PartnerRobot> robots_{*this, "robot"};
};
inline PartnerActivityController& Pair() { return *PartnerActivityController::Instance(); }
