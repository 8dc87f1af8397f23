#pragma once
#include "config/rows/event_collections.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "core/time/units.h"
#include "liveops/framework/level_pieces.h"
#include "liveops/framework/live_event.h"
#include "storage/event_collections.h"

// Won levels bring bones, which buy rewards from a list, each one once. Buying them all earns an extra prize and
// unlocks a reward that can be bought without limit.
class ShibaInuController : public GlobalSystem<ShibaInuController>, public LiveEvent {
 public:
  ShibaInuController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_SHIBAINU) {}
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  int32_t PreviewLevel() const override { return base_.First().PreviewLevel; }
  bool CanShow() const;  // false until it has introduced itself; after the end, also true for players with bones
  bool PopsUp() const { return IsOpen() && !Record()->popuped; }  // to introduce itself
  void OnPopped();
  // Returns true if the number of rewards that the player can buy has changed since the last invitation or purchase, or
  // if they have just won a level and weren't invited yet today. At most PopMax times a day.
  bool InvitesAgain() const;
  void OnInvited();
  bool IsOfUse() const { return IsOpen() || CanExchangeCnt() > 0 || OffersPack(); }
  void OnNewDay() override;

  int32_t GetIntegral() const;  // bones
  void AddIntegral(int32_t count, const BiUtil::ItemChangeReasonArgs& reason);
  int32_t TakeGained() { return std::exchange(gained_, 0); }

  const ShibaInuBase& Base() const { return base_.First(); }
  std::vector<ShibaInuExchange> GetNormalExchangeCfgs() const;
  const ShibaInuExchange* GetUnlimitExchangeCfg() const;  // null: there is no reward without limit
  bool IsExchanged(const ShibaInuExchange& row) const;
  int32_t GetNormalExchangedCnt() const;
  bool IsExchangeAll() const;
  // How many of the listed rewards the player could buy, each on its own. Once all are bought: how many times the
  // player could buy the unlimited one.
  int32_t CanExchangeCnt() const;
  // Buys and grants a reward. Returns nothing if it can't be bought. The purchase that completes the list also
  // grants the special prize.
  std::vector<ItemData> DoExchange(const ShibaInuExchange& row);
  std::vector<ItemData> GetSpecialRewards() const;  // as they would be granted now
  // Returns the special prize that was granted, for the window that shows it.
  std::vector<ItemData> TakeSpecial() { return std::exchange(special_, {}); }

  static constexpr int64_t kPackNeedsMs = kHourMs;  // the pack is only sold while this much claim time is left
  bool OffersPack() const;
  int32_t PackShopId() const;

 private:
  bool AreTablesValid() const override;
  engine::Ref<StorageActivityShibaInu> Record() const;
  void RewardSpecial();
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  void OnSold(const IAPSuccessEvent& sale) override;
  LevelPieces pieces_;
  std::vector<ItemData> special_;
  int32_t gained_ = 0;
  int32_t shown_ = 0;  // CanExchangeCnt() when the window last opened by itself or something was bought
  bool won_ = false;   // the player has won the last level
  EventTable<ShibaInuBase> base_{*this, "base"};
  EventTable<ShibaInuExchange> rows_{*this, "exchange"};
  EventTable<ShibaInu::ShibaInuGiftPack> packs_{*this, "giftpack", 0};
};
