#pragma once
#include <array>
#include <vector>
#include "config/rows/event_offers.h"
#include "core/services/analytics_service.h"
#include "liveops/offers/event_offer.h"
#include "liveops/offers/pack_view.h"
#include "storage/event_offers.h"

namespace EventName {
inline constexpr char SlotGiftPackFakeRoll[] = "SlotGiftPackFakeRoll";  // a developer has set the symbols
}

// A slot machine that draws packs: three items and a multiple. The player can buy the pack that it shows. The first
// turn is free, and so is the one after each purchase. Other turns cost coins of the machine, which won levels bring.
class SlotGiftPackController : public GlobalSystem<SlotGiftPackController, EventOffer> {
 public:
  static constexpr size_t kReels = 3;
  SlotGiftPackController() : GlobalSystem(EActivityType::OPS_EVENT_TYPE_SLOT_GIFT_PACK) {}
  bool IsOpen() const override;
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  bool Open(LobbyTurn turn) override;
  bool TryPop(LobbyTurn turn);  // after a level, unless the player has seen it in this run

  int32_t Tokens() const { return HasTables() ? *Record()->tokenCnt : 0; }
  int32_t TokenCost() const { return base_.First().TokenCost; }
  bool CanRoll() const { return HasTables() && Tokens() >= TokenCost(); }
  bool GaveToken() const { return IsOpen() && gave_; }  // the last won level brought a coin
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  void AddTokens(int32_t count, const char* from);

  // --- what it shows
  const std::vector<SlotGiftPackItems>& Symbols() const { return items_.Rows(); }
  const SlotGiftPackReward& Row() const;  // chances and price, which depend on the number of packs bought
  const SlotGiftPackReward* Special() const;
  const SlotGiftPackReward& Normal() const;
  bool IsCheaperNext() const;          // the pack after the next purchase is cheaper
  std::vector<int32_t> Reels() const;  // ids of symbols; empty before the first turn
  int32_t Multiple() const { return HasTables() ? *Record()->currentMultiple : 0; }
  std::vector<ItemData> Rewards() const;                                      // contents of the pack, one item per reel
  std::vector<int32_t> GroupsOf(const std::vector<ItemData>& rewards) const;  // one per item; equal ones share a cell
  Pack PackNow() const;
  std::string AsText() const;  // for the statistics

  // --- a turn: the result is saved before the reels move
  enum class Roll : uint8_t { Paid, Free, Lesson };
  enum class Luck : uint8_t { None, Rare, Same };
  bool Play(Roll roll);                         // false: too few coins, or there is no free turn
  bool HasFreeRoll() const;                     // after a purchase, and at the very beginning
  Luck LuckOf() const;                          // of the present symbols
  void SetReels(std::vector<int32_t> symbols);  // for developers
  void DrawMultiple();                          // for the present symbols

 private:
  bool AreTablesValid() const override;
  bool Sells(const Shop& row) const override;
  void Book(const IAPSuccessEvent& sale) override;
  void OnEachList() override;
  void OnLevelWon(const PlayedLevel& level) override;
  const SlotGiftPackItems* Symbol(int32_t id) const;
  std::vector<ItemType> TypesOf(const std::vector<int32_t>& symbols) const;
  bool CanMatch(const SlotGiftPackReward& row) const;  // the reels can stop at three items of one type
  engine::Ref<StorageActivitySlotGiftPack> Record() const;
  bool gave_ = false;
  int32_t gained_ = 0;
  EventTable<SlotGiftPackBase> base_{*this, "base"};
  EventTable<SlotGiftPackReward> rewards_{*this, "reward"};
  EventTable<SlotGiftPackItems> items_{*this, "items", kReels};
};
