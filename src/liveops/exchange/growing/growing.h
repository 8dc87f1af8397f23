#pragma once
#include <optional>
#include "config/rows/event_collections.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "liveops/exchange/growing/copies.h"
#include "liveops/framework/level_pieces.h"
#include "liveops/framework/live_event.h"
#include "social/ranks/rank_board.h"
#include "social/ranks/rank_view.h"
#include "storage/event_collections.h"

// The player's state in one of the events of copies.h. The saved records have other names for these members.
struct ExchangeRecord {
  Stored<bool>&popUped, &claimedRank;
  Stored<int32_t>&gift, &step;            // the next gift and step, from 1
  Stored<int32_t>&held, &spent, &bought;  // items; `bought`: not yet shown on the lobby's button
};

// Won levels bring items, which buy the steps of a ladder. With each step, something grows. After the last step, they
// buy random rewards without limit. A gift for all players of the server fills over time, and those who spend the most
// lead the event's ranking.
class ExchangeEvent : public SubSystem, public LiveEvent {
 public:
  explicit ExchangeEvent(const ExchangeCopy& copy);
  bool IsOpen() const override { return LiveEvent::IsOpen() && ranks.IsReady(); }
  bool InReward() const override { return LiveEvent::InReward() && ranks.IsReady(); }
  int32_t UnlockLevel() const override { return Base().OpenLevel; }
  bool PopsUp() const;  // also after the end, if the player can still buy something
  void OnPopped();

  virtual CASDBase Base() const = 0;  // like Ladder(), uses the same row type for all three events
  virtual std::vector<CASDExchange> Ladder() const = 0;
  virtual ExchangeRecord Record() const = 0;

  int32_t Held() const { return HasTables() ? *Record().held : 0; }
  int32_t Spent() const { return HasTables() ? *Record().spent : 0; }
  int32_t ItemId() const;
  void Add(int32_t count, const BiUtil::ItemChangeReasonArgs& reason);
  int32_t TakeGained();                    // items from levels and purchases since the last call
  bool Buy();                              // buys items for coins; false: too few coins, or the event is over
  ItemData ExtraOf(int32_t shopId) const;  // the items that a purchase in the shop adds

  int32_t Stage() const;  // of what grows: 1 plus the number of steps bought
  bool LadderDone() const { return HasTables() && *Record().step > int32_t(Ladder().size()); }
  int32_t Price() const;  // of the next step or random reward
  bool CanExchange() const { return HasTables() && Held() >= Price(); }
  std::vector<ItemData> Exchange();  // buys and grants the next reward; empty: nothing was bought or spent

  int32_t Total() const;                 // shown as the items of all players, for the server's gift
  std::optional<CASDGift> Gift() const;  // the next one; nullopt: all are claimed
  CASDGift LastGift() const;
  bool HasGift() const;
  std::vector<ItemData> ClaimGift();

  bool HasJoined() const { return Held() + Spent() > 0; }
  bool HasRankReward() const;
  RankLook Look() const { return BandedRankLookOf(prizes_.Rows(), std::string("UIIconAllAtlas/") + copy.icon); }
  const std::vector<HappyFoodRank>& Prizes() const { return prizes_.Rows(); }
  std::vector<ItemData> ClaimRank(int32_t rank);  // also counts as claimed if the rank wins nothing

  const ExchangeCopy& copy;
  RankBoard ranks;

 protected:
  bool AreTablesValid() const override;
  virtual std::vector<CASDGift> Gifts() const = 0;
  virtual std::vector<CASDTotalCollect> Totals() const = 0;

 private:
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  void OnSold(const IAPSuccessEvent& sale) override;
  void OnNewDay() override { Record().popUped = false; }
  void Changed() const;
  LevelPieces pieces_;
  int32_t gained_ = 0;
  uint64_t popped_ = 0;
  EventTable<HappyFoodRank> prizes_{*this, "rank"};
  EventTable<CASDCyclicExchange> pool_{*this, "cyclicexchange"};
  EventTable<CASDShopExtra> extras_{*this, "shopextra", 0};
};

class HCEActivityController : public GlobalSystem<HCEActivityController, ExchangeEvent> {
 public:
  HCEActivityController() : GlobalSystem(kExchanges[0]) {}
  CASDBase Base() const override;
  std::vector<CASDExchange> Ladder() const override;
  ExchangeRecord Record() const override;

 private:
  std::vector<CASDGift> Gifts() const override;
  std::vector<CASDTotalCollect> Totals() const override;
  EventTable<HCEBase> base_{*this, "base"};
  EventTable<HCEExchange> ladder_{*this, "exchange"};
  EventTable<HCEGift> gifts_{*this, "gift", 0};
  EventTable<HCETotalBell> totals_{*this, "totalbell"};
};

// The two other events have the same column names and the same type of record.
class CollectExchange : public ExchangeEvent {
 public:
  using ExchangeEvent::ExchangeEvent;
  CASDBase Base() const override { return base_.First(); }
  std::vector<CASDExchange> Ladder() const override { return ladder_.Rows(); }

 protected:
  static ExchangeRecord RecordOf(StorageActivityCattery& record);

 private:
  std::vector<CASDGift> Gifts() const override { return gifts_.Rows(); }
  std::vector<CASDTotalCollect> Totals() const override { return totals_.Rows(); }
  EventTable<CASDBase> base_{*this, "base"};
  EventTable<CASDExchange> ladder_{*this, "exchange"};
  EventTable<CASDGift> gifts_{*this, "gift", 0};
  EventTable<CASDTotalCollect> totals_{*this, "totalcollect"};
};
class CatteryActivityController : public GlobalSystem<CatteryActivityController, CollectExchange> {
 public:
  CatteryActivityController() : GlobalSystem(kExchanges[1]) {}
  ExchangeRecord Record() const override;
};
class CASDActivityController : public GlobalSystem<CASDActivityController, CollectExchange> {
 public:
  CASDActivityController() : GlobalSystem(kExchanges[2]) {}
  ExchangeRecord Record() const override;
};

ExchangeEvent& EventOf(const ExchangeCopy& copy);
