#pragma once
#include "core/enums/pass.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "engine/object/callback.h"
#include "liveops/framework/live_event.h"
#include "liveops/passes/season_pass/copies.h"
#include "liveops/passes/season_pass/ladder.h"
#include "storage/event_passes.h"

// What one track of a level gives.
struct PassPrize {
  enum class Kind : uint8_t { Items, Box, Theme, Treasure };  // Treasure: stands for the purchase itself
  Kind kind = Kind::Items;
  std::vector<ItemData> items;
  int32_t box = 0;    // look of the box
  std::string theme;  // icon of the theme for the home
};

// The rules of one season. Won levels bring points, and points unlock the levels of the pass. Each of those has a gift
// on the free track and one on the paid track. Whatever is bought or claimed is granted and recorded in one step;
// windows only show it.
class GoldenPassActivityModel : public SubSystem, public LiveEvent {
 public:
  using Status = GoldenPassRewardStatus;
  explicit GoldenPassActivityModel(const PassCopy& copy);

  const PassCopy& Copy() const { return copy_; }
  engine::Ref<StorageActivityGoldenPass> Record() const;  // get it again after each co_await
  const GoldenPassBase& Base() const;
  const PassLadder& Ladder() const { return ladder_; }
  int32_t UnlockLevel() const override { return Base().OpenLevel; }
  bool IsBought() const { return HasTables() && Record()->isBuy; }
  bool IsGolden() const { return HasTables() && Record()->isBuySvip; }
  bool TookPart() const;  // true if the player reached its level in time; see also everybodyTookPart
  int32_t Listed() const { return listed_; }  // grows with each listing, so that the latest season can be found

  // --- levels of the triple match
  void SetEnterDifficult(int32_t difficulty);
  int32_t GetAddNum() const;  // points that the present level brings
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  bool CanAddPoint() const { return (IsOpen() || InReward()) && GetAddNum() != 0; }

  // --- gifts
  PassPrize PrizeOf(const GoldenPassRewards& row, bool paid) const;
  Status StatusOf(const GoldenPassRewards& row, bool paid) const;  // by the points that the player has seen
  bool IsHaveRewardClaim() const;                                  // by all points collected
  std::vector<ItemData> Claim(const GoldenPassRewards& row, bool paid);
  bool CanClaimRepeating() const;
  std::pair<ItemData, int32_t> ClaimRepeating();  // the item and its box; no item: none is due
  int32_t RepeatingFrom() const;                  // points up to which repeating gifts were claimed
  std::vector<ItemData> ClaimAll();               // everything due, even if the player hasn't seen it yet
  std::vector<ItemData> AllPaid() const;          // all gifts of the paid track

  // --- purchases
  void BuySuccess(bool golden);
  const std::vector<ItemData>& BoughtLooks() const { return looks_; }  // the looks, or the coins that came instead
  bool BuyLevel(int32_t level);  // for coins; false: it isn't the next level any more, or is too expensive
  void Announce();               // tells the player's team about the purchase, once
  int32_t GoldenLevels() const;  // levels that the higher tier would add

  // --- offers
  bool OffersToday() const;
  void MarkOffered();
  bool ReviveCanShow() const;
  int32_t Theme() const { return Base().DecorationThemeId ? Base().DecorationThemeId : 1; }  // below 0: none

 private:
  bool AreTablesValid() const override;
  void OnListed() override;
  void OnEachList() override {  // IsOpen() is up to date by then, which Lends() needs
    if (HasTables()) UnlockLooks();
  }
  void OnLevelBegins(const PlayedLevel&) override { Record()->canAddPoint = IsOpen(); }
  void OnLevelWon(const PlayedLevel& level) override;
  PassLadder ReadLadder() const;
  const GoldenPassCyclicRewards& Repeating() const;
  void CheckFirstTime();
  void UnlockLooks();
  bool Lends(int32_t look) const;  // true: the purchase gives this look for a limited time
  void GiveLooks();
  void ClaimTheme();
  BiUtil::ItemChangeReasonArgs ClaimReason(int32_t level, bool paid) const;

  const PassCopy& copy_;
  EventTable<GoldenPassBase> base_{*this, "base"};
  EventTable<GoldenPassRewards> rewards_{*this, "rewards", 2};
  EventTable<GoldenPassCyclicRewards> repeating_{*this, "cyclicrewards"};
  PassLadder ladder_;
  int32_t listed_ = 0, gained_ = 0;
  bool announcing_ = false;
  std::vector<ItemData> looks_;
};
const std::vector<GoldenPassActivityModel*>& AllPasses();
GoldenPassActivityModel& PassOf(const PassCopy& copy);
