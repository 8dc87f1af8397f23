// The screw puzzle's three packs, and all of them together.
#include "config/hub/modules/screw_triple_gift_pack.h"
#include "config/rows/event_screw.h"
#include "core/composition.h"
#include "core/join_lobby.h"
#include "liveops/offers/triple/triple.h"
#include "storage/screw.h"
#include "storage/screw_activity.h"
#include "storage/storage_manager.h"

static constexpr TripleCopy kScrews{"ScrewTripleGift", EActivityType::OPS_EVENT_TYPE_SCREW_TRIPLE_GIFT_PACK, "rewards"};

class ScrewTripleGiftPackController : public GlobalSystem<ScrewTripleGiftPackController, TripleOffer> {
 public:
  ScrewTripleGiftPackController() : GlobalSystem(kScrews, LevelsOf::Screws) {}
  int32_t UnlockLevel() const override { return Base().OpenLevel; }

 private:
  const ScrewTripleGiftPackBase& Base() const {
    static const ScrewTripleGiftPackBase none;  // for groups without an offer
    auto group = ScrewTripleGiftPackConfig::Model::Instance().Group();
    auto base = base_.Find(&ScrewTripleGiftPackBase::Id, group ? group->TripleGiftId : 0);
    return base ? *base : none;
  }
  RecordFields Record() const override {
    auto record = RecordIn(GetStorage<StorageScrewActivity>().screwTripleGiftPack, [](auto&) {});
    return {record->buyId, record->lastPopupTime};
  }
  std::vector<int32_t> Gifts() const override { return Base().Gifts; }
  IAPShopType ShopKind() const override { return IAPShopType::ScrewTriple; }
  EventTable<ScrewTripleGiftPackBase> base_{*this, "base"};
};
GAME_SYSTEM(ScrewTripleGiftPackController);

static const bool joined = TripleOffer::Join(kScrews, "ButtonTripleGiftPack", kScrewPage) &&
                           JoinLobby({.name = "ScrewTripleGiftPack", .pages = kScrewPage, .sells = [](LobbyTurn turn) {
                                        return TripleOffer::Of(kScrews).TryPop(std::move(turn));
                                      }});
