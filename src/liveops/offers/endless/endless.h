#pragma once
#include <string>
#include "config/rows/event_offers.h"
#include "core/enums/shop.h"
#include "core/fsm_state.h"
#include "core/services/analytics_service.h"
#include "liveops/framework/copies.h"
#include "liveops/offers/event_offer.h"
#include "lobby/lobby_entries.h"
#include "storage/event_offers.h"

// Several events with a chain of gifts can run at once, each with its own name, templates and colours.
struct EndlessCopy {
  const char* name;
  EActivityType kind;
  const char* icon;               // of its lobby button
  const char* steps = "rewards";  // name of the table with the steps
  std::string ViewName(std::string_view role) const { return std::string(name).append(role); }
  std::string Folder() const { return std::string("Activities/").append(name); }
};
inline constexpr EndlessCopy kEndlessCopies[] = {
    {"EndlessGiftPack", EActivityType::OPS_EVENT_TYPE_ENDLESS_GIFT_PACK, "treasure_purple"},
    {"EndlessGiftPack2", EActivityType::OPS_EVENT_TYPE_ENDLESS_GIFT_PACK2, "treasure_blue"},
    {"EndlessGiftPack3", EActivityType::OPS_EVENT_TYPE_ENDLESS_GIFT_PACK3, "treasure_green"},
    {"EndlessGiftPack4", EActivityType::OPS_EVENT_TYPE_ENDLESS_GIFT_PACK4, "treasure_red"}};

// A chain of gifts, some free and some for sale. Taking a gift grants it and opens the next one in a single step. The
// chain of the screw puzzle derives from this class and overrides the differences.
class EndlessOffer : public EventOffer, public OfCopy<EndlessOffer, EndlessCopy> {
 public:
  using Step = EndlessGiftPackRewards;
  explicit EndlessOffer(const EndlessCopy& copy, LevelsOf levels = LevelsOf::Heaps);
  static bool Join(const EndlessCopy& copy, std::string button, uint8_t pages);  // registers its button and its window

  bool IsOpen() const override;
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  bool Open(LobbyTurn turn) override;
  bool TryPop(LobbyTurn turn);  // opens directly after a level, then not again for a while

  std::vector<const Step*> Steps() const;  // those for the player's group
  int32_t Taken() const { return HasTables() ? *Record().claimIndex : 0; }
  void SetTaken(int32_t steps);
  bool HasFree() const;                        // the next gift is free; after the end: only if it follows a purchase
  std::vector<ItemData> Claim(int32_t index);  // grants a free gift; empty: it isn't next, or it is for sale
  static std::vector<ItemData> ItemsOfStep(const Step& step) { return ItemsOf(step.RewardIds, step.RewardCnt); }

 protected:
  struct RecordFields {
    Stored<int32_t>& claimIndex;
    Stored<std::string>& lastPopupTime;
    Stored<bool>& isFinish;
  };
  virtual RecordFields Record() const;
  virtual int32_t Group() const;  // group of the player's steps; 0: none
  virtual IAPShopType ShopKind() const { return IAPShopType::Endless; }
  virtual BiUtil::ItemChangeReasonArgs Reason(const Step&) const {  // for free gifts
    return {.reason = BiUtil::ItemChangeReason::EngdlessTrainReward};
  }
  virtual FsmStateType Levels() const { return FsmStateType::TripleMatch; }  // the kind of level after which it opens

 private:
  bool AreTablesValid() const override;
  bool Sells(const Shop& row) const override;
  void Book(const IAPSuccessEvent& sale) override;
  const Step* Next() const;
  EventTable<EndlessGiftPackBase> base_{*this, "base"};
  EventTable<Step> steps_{*this, Copy().steps};
};
