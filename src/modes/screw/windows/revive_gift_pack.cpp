// The pack that also continues a lost screw level for free.
#include "modes/match/revive_gift_pack.h"
#include "config/feature_config_managers.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/screw_revive_gift_pack.h"
#include "core/composition.h"
#include "core/events/screw.h"
#include "modes/screw/play/screw_lists.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"

class ScrewReviveGiftPackController : public GlobalSystem<ScrewReviveGiftPackController, ReviveOffer> {
 public:
  const char* SoldEvent() const override { return EventName::ScrewBuyReviveGiftPackSuccess; }

 private:
  RowRef<ReviveGiftPack::Revive> FindSettings() const override {
    using Module = ScrewReviveGiftPackConfigManager;
    using Mapping = ScrewReviveGiftPack::Mapping;
    auto row =
        HubRow<Module, ScrewRevive, &ScrewRevive::ReviveGroup>(HubGroup<Module, Mapping, &Mapping::ReviveGroup>());
    return row.get();
  }
  std::vector<RowRef<Game::ReviveGiftPack>> Packs() const override {
    std::vector<RowRef<Game::ReviveGiftPack>> packs;
    for (auto& row : ScrewGameConfigManager::Instance()->ScrewReviveGiftPackList()) packs.push_back(&row);
    return packs;
  }
  StorageReviveGiftPack& Record() const override { return GetStorage<StorageScrew>().screwReviveGiftPack; }
  int32_t PlayerLevel() const override { return ScrewMainLevel(); }
  int32_t Refusals() const override {
    return ScrewGameConfigManager::Instance()->GlobalConfig().LowerRevivePackNotBuyTime;
  }
};
GAME_SYSTEM(ScrewReviveGiftPackController);

namespace {

class UIScrewReviveGiftPackView : public ReviveOfferView {
 public:
  static constexpr Address<UIScrewReviveGiftPackView> kAddress{"UITMatchMain/UIReviveGift"};
  static ViewParam Sample() { return std::make_shared<LevelPanelParam>(); }

 private:
  ReviveOffer& Offer() const override { return *ScrewReviveGiftPackController::Instance(); }
  Promise Promises(LevelStop) const override { return {"&key.UI_screw_offer_free", "UIIconAllAtlas/screw"}; }
};
GAME_VIEW(UIScrewReviveGiftPackView);
const bool offered = RegisterScrewPanel({"ReviveGiftPack", LevelMoment::Revive,
                                         [] { return ScrewReviveGiftPackController::Instance()->CanShow(); },
                                         kViewKind<UIScrewReviveGiftPackView>});

}  // namespace
