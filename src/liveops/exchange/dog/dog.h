#pragma once
#include "config/rows/event_collections.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "liveops/framework/level_pieces.h"
#include "liveops/framework/live_event.h"
#include "storage/event_collections.h"

// Won levels bring bones, and bones buy rewards from a list, each once. Whoever has them all gets a prize besides, and
// from then on the endless row.
class ShibaInuController : public GlobalSystem<ShibaInuController>, public LiveEvent {
 public:
  ShibaInuController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_SHIBAINU) {}
  int32_t OpensAt() const override { return base_.First().OpenLevel; }
  int32_t ShowsAt() const override { return base_.First().PreviewLevel; }
  bool CanShow() const;  // once it has introduced itself; when it is over also to who holds bones
  bool PopsUp() const { return IsOpen() && !Kept()->popuped; }  // to do so
  void OnPopped();
  bool InvitesAgain() const;  // there is something new to buy, or the first win of a day
  void OnInvited();
  bool IsOfUse() const { return IsOpen() || CanExchangeCnt() > 0 || OffersPack(); }
  void OnNewDay() override;

  int32_t GetIntegral() const;  // bones
  void AddIntegral(int32_t count, const BiUtil::ItemChangeReasonArgs& reason);
  int32_t TakeGained() { return std::exchange(gained_, 0); }

  const ShibaInuBase& Base() const { return base_.First(); }
  std::vector<ShibaInuExchange> GetNormalExchangeCfgs() const;
  const ShibaInuExchange* GetUnlimitExchangeCfg() const;  // none: it has no endless row
  bool IsExchanged(const ShibaInuExchange& row) const;
  int32_t GetNormalExchangedCnt() const;
  bool IsExchangeAll() const;
  int32_t CanExchangeCnt() const;  // rewards that the bones could buy, each measured alone
  // Granted; nothing: it can't be bought. The last one of the list brings the special prize as well.
  std::vector<ItemData> DoExchange(const ShibaInuExchange& row);
  std::vector<ItemData> GetSpecialRewards() const;

  static constexpr int64_t kPackNeedsMs = 3600'000;  // so much of the run has to be left
  bool OffersPack() const;
  int32_t PackShopId() const;

 private:
  bool IsSound() const override;
  engine::Ref<StorageActivityShibaInu> Kept() const;
  void RewardSpecial();
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  void OnSold(const IAPSuccessEvent& sale) override;
  LevelPieces pieces_;
  int32_t gained_ = 0;
  int32_t shown_ = 0;  // of CanExchangeCnt(), when the window last opened by itself or something was bought
  bool won_ = false;   // the last level
  EventTable<ShibaInuBase> base_{*this, "base"};
  EventTable<ShibaInuExchange> rows_{*this, "exchange"};
  EventTable<ShibaInu::ShibaInuGiftPack> packs_{*this, "giftpack", 0};
};
