#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "config/rows/event_islands.h"
#include "core/item_data.h"
#include "core/item_types.h"
#include "core/sub_system.h"
#include "liveops/framework/level_streak.h"
#include "liveops/framework/live_event.h"
#include "storage/event_games.h"
#include "storage/event_races.h"

// Each season of the event is a row.
struct IslandSeason {
  const char* name;
  EActivityType kind;
  ResourceId token;
  bool daily;            // limits the tokens that won levels bring in a day
  const char* lackText;  // shown when tokens are missing and levels bring no more today
  std::string ViewName(std::string_view role) const { return std::string(name).append(role); }
  std::string Folder() const { return std::string("Activities/").append(name); }
};
inline constexpr IslandSeason kIslandSeasons[] = {
    {"IslandDecoration", EActivityType::OPS_EVENT_TYPE_ISLAND_DECORATION, ResourceId::Decoration, false,
     "&key.UI_Seasondecoration1_tips1"},
    {"IslandDecoration2", EActivityType::OPS_EVENT_TYPE_ISLAND_DECORATION2, ResourceId::Decoration2, true,
     "&key.UI_Seasondecoration2_tips1"},
};

// The player rebuilds an island with tokens from won levels. Longer winning streaks bring more of them. The island's
// stages open one after the other. Everything that the player owns on the island counts, no matter where it was bought.
// The rewards for a finished stage, and for the whole island, are granted immediately.
class IslandEvent : public SubSystem, public LiveEvent, public IInitable {
 public:
  explicit IslandEvent(const IslandSeason& season) : LiveEvent(season.kind), season_(season) {}
  void Init() override;
  bool IsOpen() const override { return LiveEvent::IsOpen() && HasWork(); }
  // Players who see the event for the first time after its end have nothing to do there.
  bool InReward() const override { return LiveEvent::InReward() && Record()->firstPopup; }
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  const IslandSeason& Season() const { return season_; }
  const IslandDecoration2Base& Base() const { return base_.First(); }
  static IslandEvent* Find(const IslandSeason& season);  // null while no game is running
  static IslandEvent& Of(const IslandSeason& season) { return *Find(season); }

  // --- the island
  const std::vector<IslandDecorationStage>& Stages() const { return stages_.Rows(); }
  size_t Current() const;  // index of the stage that can be built; past the end: all are finished
  bool IsDone(const IslandDecorationStage& stage) const;
  static bool IsOwned(int32_t node);
  static int32_t ItemOf(int32_t node);
  static int32_t PriceOf(int32_t node);
  int32_t Owned() const;
  int32_t Nodes() const;
  int32_t Affordable() const;  // the first building that the player can pay for now; 0: none

  struct Finished {  // what was finished and paid since the last TakeFinished()
    std::vector<int32_t> stages;
    std::vector<ItemData> items;
    bool island = false;
  };
  void GrantFinished();
  Finished TakeFinished() { return std::exchange(finished_, {}); }
  std::vector<ItemData> FinalRewards() const;
  bool HasFinalRewards() const { return Record()->isFinalRewardGet; }  // stays true if stages are added later
  bool BadgeWaits() const;                                             // it was granted but not shown yet
  void SetBadgeShown();

  // --- tokens
  int32_t Tokens() const;
  void GiveFirstTokens();  // once in a run
  std::vector<int32_t> Pays() const;
  int32_t NextPay() const;  // tokens for the present level, or for the next one
  int32_t Streak(bool ofLevel) const;
  bool CountsLevels() const;  // true if winning a level brings tokens now
  int32_t WonToday() const;
  bool RunsTomorrow() const;
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  int32_t LastGain() const;  // tokens from the last won level, until the next one begins

  enum class Due : uint8_t { Nothing, First, Today, Reward };
  Due DueAtHome() const;
  void OnShown(Due why);
  void OnNewDay() override;

 private:
  bool AreTablesValid() const override;
  bool HasWork() const;  // false if the player had built everything before this run
  engine::Ref<StorageActivityIslandDecoration> Record() const;
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  int32_t Payable(int32_t pay) const;  // how many of these tokens can still be won today
  void OnNode(int32_t node);
  void OnEachList() override;
  engine::Ref<StorageIslandHistory> History() const;
  const IslandSeason& season_;
  LevelStreak streak_{*this, [this] { return HasTables() ? &Record()->winStreakTimes : nullptr; }};
  Finished finished_;
  int32_t gained_ = 0;
  EventTable<IslandDecoration2Base> base_{*this, "base"};
  EventTable<IslandDecorationStage> stages_{*this, "stage"};
  EventTable<IslandDecorationWinStreak> pays_{*this, "winstreak", 5};
};

class IslandDecorationController : public GlobalSystem<IslandDecorationController, IslandEvent> {
 public:
  IslandDecorationController() : GlobalSystem(kIslandSeasons[0]) {}
};
class IslandDecoration2Controller : public GlobalSystem<IslandDecoration2Controller, IslandEvent> {
 public:
  IslandDecoration2Controller() : GlobalSystem(kIslandSeasons[1]) {}
};
