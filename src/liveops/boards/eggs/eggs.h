#pragma once
#include <array>
#include <optional>
#include <string>
#include "config/rows/event_luck.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "storage/event_games.h"

// The egg event exists in two copies, with different names and colours.
struct EggCopy {
  const char* name;
  EActivityType kind;
  bool hasLayers = false;  // shows the number of the level
  std::string ViewName(std::string_view role) const { return std::string("UI").append(name).append(role); }
  std::string Folder() const { return std::string("Activities/").append(name); }
};
inline constexpr EggCopy kEggs[] = {{"SmashEgg", EActivityType::OPS_EVENT_TYPE_SMASH_EGG},
                                    {"SmashEgg2", EActivityType::OPS_EVENT_TYPE_SMASH_EGG2, true}};

struct SmashedEgg {
  ItemData item;
  bool isPrize = false;  // the level's main prize, which ends the level
};

// Each level is a board of eggs. A hammer opens one: one egg holds the level's prize, all others a small item. Hammers
// come from daily tasks and from bundles. Those left at the end are converted into coins.
class EggEvent : public SubSystem, public LiveEvent {
 public:
  explicit EggEvent(const EggCopy& copy) : LiveEvent(copy.kind), copy(copy) {}
  int32_t UnlockLevel() const override { return Base().OpenLevel; }
  bool InReward() const override;  // only if the player was invited and something is left to do
  bool IsIntroduced() const { return HasTables() && *Record()->poppedTime; }
  bool CanShow() const { return IsIntroduced() && (IsOpen() || InReward()); }
  bool PopsUp() const;  // to invite the player, once a day
  void OnPopped();

  int32_t Hammers() const { return HasTables() ? *Record()->hammerCount : 0; }
  void AddHammer(int32_t count, BiUtil::ItemChangeReasonArgs reason);
  void SetHammers(int32_t count);  // without telling the statistics

  const SmashEggBase& Base() const { return base_.First(); }
  const std::vector<SmashEggLevel>& Levels() const { return levels_.Rows(); }
  int32_t Level() const { return HasTables() ? *Record()->finishedLevel + 1 : 1; }
  const SmashEggLevel* CurrentLevel() const { return levels_.Find(&SmashEggLevel::Id, Level()).get(); }
  bool IsAllFinished() const { return !CurrentLevel(); }
  bool IsSmashed(int32_t egg) const { return HasTables() && Record()->smashedPos.ContainsKey(egg); }
  bool CanFinishLevel() const;                   // true if the hammers suffice even if the prize is in the last egg
  std::optional<SmashedEgg> Smash(int32_t egg);  // grants the item; nullopt: the egg can't be opened now

  const std::vector<SmashEggStageReward>& Stages() const { return stages_.Rows(); }
  bool StageWaits(const SmashEggStageReward& row) const { return row.Level < Level() && !StageTaken(row); }
  bool StageTaken(const SmashEggStageReward& row) const {
    return HasTables() && Record()->stageRewardInfo.ContainsKey(row.Id);
  }
  bool HasStage() const;
  int32_t FrameToWin() const;  // item id of an avatar frame; 0: no stage gives one
  std::vector<ItemData> ClaimStage(const SmashEggStageReward& row);

  const std::vector<SmashEggDailyTask>& Tasks() const { return tasks_.Rows(); }
  int32_t Progress(const SmashEggDailyTask& row) const { return HasTables() ? Record()->taskInfo.Get(row.Id, 0) : 0; }
  bool TaskTaken(const SmashEggDailyTask& row) const {
    return HasTables() && Record()->taskStatusInfo.Get(row.Id, false);
  }
  bool TaskWaits(const SmashEggDailyTask& row) const { return !TaskTaken(row) && Progress(row) >= row.TargetCount; }
  bool HasTask() const;
  void TellTasksShown(std::string_view from) const;  // for the statistics
  void CountWin();
  bool ClaimTask(const SmashEggDailyTask& row);

  std::vector<SmashEggBundle> Bundles() const;  // those for the player's group
  int32_t Bought(const SmashEggBundle& row) const { return HasTables() ? Record()->bundleInfo.Get(row.Index, 0) : 0; }
  bool Sells(const SmashEggBundle& row) const { return row.Limit < 1 || Bought(row) < row.Limit; }
  bool HasBundle() const;  // true if a bundle is for sale and there are levels left

  bool HasUselessHammers();  // true if hammers are left that can no longer be used
  bool HasSomethingLeft() const { return (Hammers() > 0 && !IsAllFinished()) || HasStage() || HasTask(); }
  std::vector<ItemData> Convert();  // turns the hammers into coins, and grants these

  engine::Ref<StorageActivitySmashEgg> Record() const;
  const EggCopy& copy;

 private:
  bool AreTablesValid() const override;
  void OnListed() override;
  void OnEachList() override {  // the event may have begun in the middle of a day
    if (HasTables()) OnNewDay();
  }
  void OnNewDay() override;
  void OnLevelWon(const PlayedLevel&) override { CountWin(); }
  void OnSold(const IAPSuccessEvent& sale) override;
  virtual int32_t Group() const = 0;
  void Dispatch(std::string_view what) const;
  BiUtil::ItemChangeReasonArgs Reason(std::string_view from) const;
  bool seen_ = false;  // the event has been open, or in its claim time, since the game was started
  EventTable<SmashEggBase> base_{*this, "base"};
  EventTable<SmashEggLevel> levels_{*this, "level"};
  EventTable<SmashEggStageReward> stages_{*this, "stagereward", 0};
  EventTable<SmashEggDailyTask> tasks_{*this, "dailytask", 0};
  EventTable<SmashEggBundle> bundles_{*this, "bundle", 0};
};
class SmashEggController : public GlobalSystem<SmashEggController, EggEvent> {
 public:
  SmashEggController() : GlobalSystem(kEggs[0]) {}

 private:
  int32_t Group() const override;
};
class SmashEgg2Controller : public GlobalSystem<SmashEgg2Controller, EggEvent> {
 public:
  SmashEgg2Controller() : GlobalSystem(kEggs[1]) {}

 private:
  int32_t Group() const override;
};
inline EggEvent& EggsOf(const EggCopy& copy) {
  if (&copy == &kEggs[0]) return *SmashEggController::Instance();
  return *SmashEgg2Controller::Instance();
}
