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
  enum class Kind : uint8_t { Items, Box, Theme, Treasure };  // the treasure stands for the purchase itself
  Kind kind = Kind::Items;
  std::vector<ItemData> items;
  int32_t box = 0;    // its look
  std::string theme;  // icon of the home's look
};

// The rules of one season. Won levels bring points, points levels, and each level a gift on the free and on the paid
// track. Whatever is bought or claimed is granted and recorded in one step; screens only show it.
class GoldenPassActivityModel : public SubSystem, public LiveEvent {
 public:
  using Status = GoldenPassRewardStatus;
  explicit GoldenPassActivityModel(const PassCopy& copy);

  const PassCopy& Copy() const { return copy_; }
  engine::Ref<StorageActivityGoldenPass> Record() const;  // ask again after each wait
  const GoldenPassBase& Base() const;
  const PassLadder& Ladder() const { return ladder_; }
  int32_t OpensAt() const override { return Base().OpenLevel; }
  bool IsBought() const { return HasTables() && Record()->isBuy; }
  bool IsGolden() const { return HasTables() && Record()->isBuySvip; }
  bool TookPart() const;                      // while it was open
  int32_t Listed() const { return listed_; }  // by this, the one that was listed last serves the game

  // --- levels of the triple match
  void SetEnterDifficult(int32_t difficulty);
  int32_t GetAddNum() const;  // points that the present level brings
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  bool CanAddPoint() const { return (IsOpen() || InReward()) && GetAddNum() != 0; }

  // --- gifts
  PassPrize PrizeOf(const GoldenPassRewards& row, bool paid) const;
  Status StatusOf(const GoldenPassRewards& row, bool paid) const;  // by the points that the player has seen
  bool IsHaveRewardClaim() const;                                  // by those that he has
  std::vector<ItemData> Claim(const GoldenPassRewards& row, bool paid);
  bool CanClaimRepeating() const;
  std::pair<ItemData, int32_t> ClaimRepeating();  // and its box; nothing: none is due
  int32_t RepeatingFrom() const;                  // points up to which repeating gifts were claimed
  std::vector<ItemData> ClaimAll();               // that is due, also what he hasn't seen yet
  std::vector<ItemData> AllPaid() const;          // what the paid track holds

  // --- purchases
  void BuySuccess(bool golden);
  const std::vector<ItemData>& BoughtLooks() const { return looks_; }  // or what came in their place
  bool BuyLevel(int32_t level);  // for coins; false: it isn't the next one any more, or it is too dear
  void Announce();               // to the player's team, once
  int32_t GoldenLevels() const;  // that the higher tier would add

  // --- offers
  bool OffersToday() const;
  void MarkOffered();
  bool ReviveCanShow() const;
  int32_t Theme() const { return Base().DecorationThemeId ? Base().DecorationThemeId : 1; }  // below 0: it brings none

 private:
  bool IsSound() const override;
  void OnListed() override;
  void OnEachList() override {  // by then it is open, and lends what stays for a time
    if (HasTables()) UnlockLooks();
  }
  void OnLevelBegins(const PlayedLevel&) override { Record()->canAddPoint = IsOpen(); }
  void OnLevelWon(const PlayedLevel& level) override;
  PassLadder ReadLadder() const;
  const GoldenPassCyclicRewards& Repeating() const;
  void CheckFirstTime();
  void UnlockLooks();
  bool Lends(int32_t look) const;  // a look of the purchase that stays for a time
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
