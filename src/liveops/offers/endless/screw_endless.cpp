// The screw puzzle's chain of gifts.
#include "config/hub/modules/screw_endless_gift_pack.h"
#include "core/composition.h"
#include "core/join_lobby.h"
#include "liveops/offers/endless/endless.h"
#include "storage/screw.h"
#include "storage/screw_activity.h"
#include "storage/storage_manager.h"

static constexpr EndlessCopy kScrews{"ScrewEndlessGift", EActivityType::OPS_EVENT_TYPE_SCREW_ENDLESS_GIFT_PACK,
                                     "treasure_green", "reward"};

class ScrewEndlessGiftPackController : public GlobalSystem<ScrewEndlessGiftPackController, EndlessOffer> {
 public:
  ScrewEndlessGiftPackController() : GlobalSystem(kScrews, LevelsOf::Screws) {}

 private:
  engine::Ref<StorageActivityScrewEndlessGiftPack> Mine() const {
    return RecordIn(GetStorage<StorageScrewActivity>().screwEndlessGiftPack, [](auto&) {});
  }
  RecordFields Record() const override {
    auto record = Mine();
    return {record->claimIndex, record->lastPopupTime, record->isFinish};
  }
  int32_t Group() const override {
    auto group = ScrewEndlessGiftPackConfig::Model::Instance().Group(Mine());
    return group ? group->BaseId : 0;
  }
  IAPShopType ShopKind() const override { return IAPShopType::ScrewEndless; }
  BiUtil::ItemChangeReasonArgs Reason(const Step& free) const override {
    int32_t paid = 0;  // shop row of the last paid gift before it
    for (auto* step : Steps())
      if (step->Index < free.Index && step->ShopId) paid = step->ShopId;
    return {.reason = BiUtil::ItemChangeReason::ScrewEndlessgift,
            .data1 = std::to_string(free.Index),
            .data2 = std::to_string(paid)};
  }
  FsmStateType Levels() const override { return FsmStateType::ScrewGame; }
};
GAME_SYSTEM(ScrewEndlessGiftPackController);

static const bool joined = EndlessOffer::Join(kScrews, "ButtonEndlessGiftPack", kScrewPage) &&
                           JoinLobby({.name = "ScrewEndlessGiftPack", .pages = kScrewPage, .sells = [](LobbyTurn turn) {
                                        return EndlessOffer::Of(kScrews).TryPop(std::move(turn));
                                      }});
