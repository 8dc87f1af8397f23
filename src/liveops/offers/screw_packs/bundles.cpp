// Packs of coins or lives in the screw puzzle, each for a limited time and number of purchases.
#include "config/filled_text.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/screw_coin_gift_pack.h"
#include "config/hub/modules/screw_live_gift_pack.h"
#include "config/localization_manager.h"
#include "config/rows/event_screw.h"
#include "core/composition.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/time/units.h"
#include "engine/data/text.h"
#include "liveops/offers/event_offer.h"
#include "liveops/offers/pack_popup.h"
#include "lobby/lobby_entries.h"
#include "progress/clock.h"
#include "storage/screw.h"
#include "storage/screw_activity.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

class ScrewBundle : public EventOffer {
 public:
  using RecordFields = StorageActivityScrewCoinGiftPack;
  explicit ScrewBundle(EActivityType kind) : EventOffer(kind, LevelsOf::Screws) {}
  int32_t UnlockLevel() const override { return Pack().OpenLevel; }
  bool IsOpen() const override { return EventOffer::IsOpen() && Left() > 0; }
  const ScrewCoinGiftPackBase& Pack() const {
    if (packId_ == 0) packId_ = PackId();
    auto pack = packs_.Find(&ScrewCoinGiftPackBase::Id, packId_);
    return pack ? *pack : packs_.First();
  }
  int32_t Left() const { return Pack().LmtNum - Record()->buyCount; }
  bool TryPop(LobbyTurn turn) {
    return IsOpen() && HasCooledDown(Record()->lastPopupTime, Pack().PopCd ? Pack().PopCd : kHourSeconds) &&
           Open(std::move(turn)) && NoteNow(Record()->lastPopupTime);
  }
  virtual Ref<RecordFields> Record() const = 0;

 protected:
  virtual int32_t PackId() const = 0;  // the pack for the player's group

 private:
  bool Sells(const Shop& row) const override { return row.Id == Pack().ShopId; }
  void Book(const IAPSuccessEvent&) override { ++Record()->buyCount; }
  mutable int32_t packId_ = 0;  // remembered, so that the offer stays the same until the game is restarted
  EventTable<ScrewCoinGiftPackBase> packs_{*this, "base"};
};

class ScrewCoinGiftPackController : public GlobalSystem<ScrewCoinGiftPackController, ScrewBundle> {
 public:
  ScrewCoinGiftPackController() : GlobalSystem(EActivityType::OPS_EVENT_TYPE_SCREW_COIN_GIFT_PACK) {}
  bool Open(LobbyTurn turn) override;
  Ref<RecordFields> Record() const override {
    return RecordIn(GetStorage<StorageScrewActivity>().screwCoinGiftPack, [](auto&) {});
  }

 private:
  int32_t PackId() const override {
    using namespace ScrewCoinGiftPack;
    auto row = HubRow<ScrewCoinGiftPackConfigManager, CoinGiftGroup, &CoinGiftGroup::CoinGIftGroup>(
        HubGroup<ScrewCoinGiftPackConfigManager, Mapping, &Mapping::GiftGroup>());
    return row ? row->CoinGiftId : 0;
  }
};
class ScrewLiveGiftPackController : public GlobalSystem<ScrewLiveGiftPackController, ScrewBundle> {
 public:
  ScrewLiveGiftPackController() : GlobalSystem(EActivityType::OPS_EVENT_TYPE_SCREW_LIVE_GIFT_PACK) {}
  bool Open(LobbyTurn turn) override;
  Ref<RecordFields> Record() const override {
    return RecordIn(GetStorage<StorageScrewActivity>().screwLiveGiftPack, [](auto&) {});
  }

 private:
  int32_t PackId() const override {
    using namespace ScrewLiveGiftPack;
    auto row = HubRow<ScrewLiveGiftPackConfigManager, LiveGiftGroup, &LiveGiftGroup::LiveGIftGroup>(
        HubGroup<ScrewLiveGiftPackConfigManager, Mapping, &Mapping::GiftGroup>());
    return row ? row->LiveGiftId : 0;
  }
};
GAME_SYSTEM(ScrewCoinGiftPackController);
GAME_SYSTEM(ScrewLiveGiftPackController);

namespace {

template <class Model>
class BundlePopup : public EventPackPopup<Model> {
 public:
  void OnViewOpen(ViewParam param) override {
    EventPackPopup<Model>::OnViewOpen(std::move(param));
    auto& bundle = *Model::Instance();
    if (!bundle.HasTables()) return;
    auto record = bundle.Record();
    ++record->popCount;
    discount_->SetText(PercentOff(bundle.Pack().Discount));
    discount_->node()->Parent()->SetActive(bundle.Pack().Discount > 0);
    left_->SetText(FilledText("&key.UI_livesBundle_limit", ProgressText(bundle.Left(), bundle.Pack().LmtNum)));
  }

 private:
  int32_t ShopId() const override { return Model::Instance()->Pack().ShopId; }
  Bound<Label> discount_{this, "Root/Discount/Text"};
  Bound<Label> left_{this, "Root/Limited"};
};
class UIScrewCoinGiftPackMainPopup : public BundlePopup<ScrewCoinGiftPackController> {
 public:
  static constexpr Address<UIScrewCoinGiftPackMainPopup> kAddress{"Activities/UICoinBundle/UICoinGiftNotice"};
  void OnViewOpen(ViewParam param) override {
    const char* asked = turn_ ? "pop" : "click";
    BundlePopup::OnViewOpen(std::move(param));
    Report(BiUtil::GameEventScrewCoinGiftShow, asked);
  }
  Task<> OnViewClose() override {
    Report(BiUtil::GameEventScrewCoinGiftClose, bought_ ? "purchase" : "close");
    return BundlePopup::OnViewClose();
  }

 private:
  void ShowBought(std::vector<ItemData> items) override {
    bought_ = true;
    Report(BiUtil::GameEventScrewCoinGiftSuccess,
           std::to_string(ScrewCoinGiftPackController::Instance()->Pack().ShopId));
    BundlePopup::ShowBought(std::move(items));
  }
  static void Report(BiUtil::GameEventType event, const std::string& what) {
    auto& bundle = *ScrewCoinGiftPackController::Instance();
    if (bundle.HasTables()) BiUtil::SendGameEvent(event, what, bundle.Record()->popCount, bundle.Left());
  }
  bool bought_ = false;
};
class UIScrewLiveGiftPackMainPopup : public BundlePopup<ScrewLiveGiftPackController> {
 public:
  static constexpr Address<UIScrewLiveGiftPackMainPopup> kAddress{"Activities/UILiveBundle/UILiveBundleNotice"};
};
GAME_VIEW(UIScrewCoinGiftPackMainPopup);
GAME_VIEW(UIScrewLiveGiftPackMainPopup);

template <class Model>
bool Join(const char* button, const char* icon, const char* hue, const char* name) {
  return RegisterLobbyEntry({button, &kViewKind<OfferEntry<Model>>, kScrewPage, nullptr, icon, hue}) &&
         JoinLobby({.name = name, .pages = kScrewPage, .sells = [](LobbyTurn turn) {
                      return Model::Instance()->TryPop(std::move(turn));
                    }});
}
const bool joined = Join<ScrewCoinGiftPackController>("ButtonCoinBundle", "coin-bag", "green", "ScrewCoinGiftPack") &&
                    Join<ScrewLiveGiftPackController>("ButtonLiveBundle", "heart", "red", "ScrewLiveGiftPack");

}  // namespace

bool ScrewCoinGiftPackController::Open(LobbyTurn turn) {
  return OpenInTurn<UIScrewCoinGiftPackMainPopup>(std::move(turn));
}
bool ScrewLiveGiftPackController::Open(LobbyTurn turn) {
  return OpenInTurn<UIScrewLiveGiftPackMainPopup>(std::move(turn));
}
