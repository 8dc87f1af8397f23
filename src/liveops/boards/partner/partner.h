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

// The stages that the common score has reached since the player last saw it, and their rewards, already granted.
struct PartnerStages {
  int32_t from = 0, to = 0;  // the common score before and after
  std::vector<ItemData> plain, boxed;
  int32_t box = 0;  // picture of the last box
};
struct PartnerSpin {
  int32_t place = 0;  // sector of the wheel
  int32_t score = 0;
  bool free = false;  // the next spin is free
  PartnerStages stages;
};

// Two players, or a player and a robot, climb a ladder of rewards together. Won levels bring tokens, and each spin of
// the wheel scores points. Players without a partner can invite one or be invited (invites.h).
class PartnerActivityController : public GlobalSystem<PartnerActivityController>, public LiveEvent, public IInitable {
 public:
  static constexpr int32_t kToken = 59;  // item id
  PartnerActivityController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_PARTNER) {}
  void Init() override;
  int32_t UnlockLevel() const override { return Base().OpenLevel; }
  bool IsOpen() const override { return LiveEvent::IsOpen() && !IsCompleted(); }  // it ends with the last stage
  const PartnerBase& Base() const { return base_.First(); }
  bool HasStarted() const { return HasTables() && *Record()->started; }
  bool IsOnGoing() const { return IsOpen() && HasStarted(); }
  bool CanShow() const;
  bool Introduces() const { return IsOpen() && !HasStarted(); }
  void Start();         // the player has seen the introduction
  bool PopsUp() const;  // once a day; also once after each start of the game while the player has no partner
  void OnPopped() { poppedAlone_ |= !HasPartner(); }
  void Seen() { Record()->todayPoped = true, scored_ = false; }
  // Returns true if the player hasn't opened the event today, or if the partner has scored since they did.
  bool IsNews() const { return HasTables() && (!Record()->todayPoped || scored_); }
  // Returns true if the player has yet to find a partner, or to see that theirs has scored.
  bool CallsPlayer() const { return HasPartner() ? scored_ : IsOnGoing(); }

  // --- the partner
  bool HasPartner() const { return HasTables() && *Record()->pairId > 0; }
  bool IsValid() const { return IsOpen() && HasPartner(); }
  const StoragePlayerInfo& Partner() const { return Record()->partnerPlayerInfo; }
  // Part of a robot's PartnerInvite::look. SetPair() recognises robots by it, because the server may choose another
  // partner than the player asked for.
  static constexpr char kRobotMark[] = R"("isRobot":true)";
  void SetPair(const wire::PartnerPairInfo& pair);
  void Follow();        // updates the partner's score; may be called often
  bool MeetsPartner();  // true once, when a new partner has to be shown
  engine::Ref<StorageActivityPartner> Record() const;

  // --- tokens
  int32_t Tokens() const { return HasTables() ? *Record()->tokenCnt : 0; }
  void AddToken(int32_t count) { Record()->tokenCnt += count; }
  void Clear() { Record()->tokenCnt = 0; }  // the player gives up the rest
  bool SellsPack() const { return HasPartner() && CanShow(); }
  int32_t PacksLeft() const { return HasTables() ? std::max(0, Base().BuyLimit - Record()->todayBuyTimes) : 0; }
  int32_t Pay(bool ofLevel) const;  // tokens for a won level, by the streak and the difficulty
  int32_t Streak(bool ofLevel) const { return ofLevel ? streak_.Before() : streak_.Current(); }
  int32_t TakeGained() { return std::exchange(gained_, 0); }

  // --- the wheel
  const std::vector<PartnerTurntable>& Wheel() const { return wheel_.Rows(); }
  bool IsFree() const { return HasTables() && *Record()->free; }
  int32_t Cost(int32_t multiple) const { return IsFree() ? 0 : multiple * Base().SpinCost; }
  int32_t NextMultiple(int32_t multiple) const;
  int32_t StyleOf(int32_t multiple) const;  // look of the multiple's button, from 1; 0: grey
  // Returns `multiple`, or the next lower one for which there are enough tokens, at least 1. A free spin keeps the
  // multiple of the spin that won it.
  int32_t BestMultiple(int32_t multiple) const;
  bool CanSpin(int32_t multiple) const { return HasPartner() && !IsCompleted() && Tokens() >= Cost(multiple); }
  std::optional<PartnerSpin> Spin(int32_t multiple);  // nullopt: CanSpin() is false, or the event is over

  // --- the ladder, with each NeedScore as a total since the start
  const std::vector<PartnerReward>& Ladder() const { return ladder_; }
  int32_t OwnScore() const { return HasTables() ? *Record()->myScore : 0; }
  int32_t Total() const { return HasTables() ? Record()->myScore + Record()->partnerScore : 0; }
  int32_t Shown() const { return HasTables() ? *Record()->lastShowTotalScore : 0; }
  bool IsCompleted() const { return !ladder_.empty() && Shown() >= ladder_.back().NeedScore; }
  bool HasStage() const;
  PartnerStages Claim();
  int32_t Boxes() const { return HasTables() ? *Record()->level : 0; }  // boxes opened so far
  bool FirstLook();  // true for the first look at the ladder in each run

 private:
  bool AreTablesValid() const override;
  void OnListed() override;
  int32_t StageOf(int32_t score) const;
  void FollowRobot();
  void PlayRobot();
  void ChangeRobot(uint64_t day);
  void SetPartnerScore(int32_t score) {
    scored_ |= score > Record()->partnerScore;
    Record()->partnerScore = score;
  }
  engine::Task<> Synchronize();
  engine::Task<> AskPair();
  void OnLevelBegins(const PlayedLevel& level) override { Record()->difficulty = level.difficulty; }
  void OnLevelWon(const PlayedLevel& level) override;
  void OnSold(const IAPSuccessEvent& sale) override;
  void OnNewDay() override;
  void OnLesson(const GuideFinishEvent& lesson);

  LevelStreak streak_{*this, [this] { return HasTables() ? &Record()->winStreakCnt : nullptr; }};
  int32_t gained_ = 0;
  bool poppedAlone_ = false;
  bool scored_ = false;                   // the partner has scored since the player last looked
  bool telling_ = false, again_ = false;  // Synchronize() is running, and has to repeat
  int32_t told_ = 0;                      // the player's score, as the server has it
  uint64_t asked_ = 0;
  std::vector<PartnerReward> ladder_;
  EventTable<PartnerBase> base_{*this, "base"};
  EventTable<PartnerReward> rewards_{*this, "reward"};
  EventTable<PartnerTurntable> wheel_{*this, "turntable"};
  EventTable<PartnerRobot> robots_{*this, "robot", 0};
};
inline PartnerActivityController& Pair() { return *PartnerActivityController::Instance(); }
