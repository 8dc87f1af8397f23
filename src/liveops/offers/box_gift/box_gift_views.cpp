#include "config/game_config_manager.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/time/time_text.h"
#include "items/rewards.h"
#include "liveops/framework/event_entry.h"
#include "liveops/offers/box_gift/box_gift.h"
#include "liveops/offers/crazy_box/crazy_box.h"
#include "liveops/offers/pack_popup.h"
#include "lobby/lobby_entries.h"
#include "ui/fly/fly_system.h"
#include "ui/rewards/item_view.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

class CrazyBoxGiftRewardView : public UIPopup {
 public:
  static constexpr Address<CrazyBoxGiftRewardView> kAddress{"Activities/CrazyBoxGift/UICrazyBoxGiftReward"};

 private:
  void OnClick() {
    OpenCrazyBox(true, std::move(turn_));
    DoViewClose();
  }
  Bound<Button> continue_{this, "Root/ContinueButton", &CrazyBoxGiftRewardView::OnClick};
};

class CrazyBoxGiftView : public EventPackPopup<CrazyBoxGiftController> {
 public:
  static constexpr Address<CrazyBoxGiftView> kAddress{"Activities/CrazyBoxGift/UICrazyBoxGift"};
  void OnViewOpen(ViewParam param) override {
    EventPackPopup::OnViewOpen(std::move(param));
    for (auto& item : GameConfigManager::Instance()->GetRewardsByShopId(ShopId()))
      if (auto row = GameConfigManager::Instance()->GetItem(item.id); row && IsInPicture(*row))
        runs_->SetText(CommonUtils::FormatPropItemTime(int64_t(item.cnt) * row->InfiniityTime * 1000));
  }

 protected:
  int32_t ShopId() const override {
    auto row = CrazyBoxGiftController::Instance()->GetCurrentShopConfig();
    return row ? row->Id : 0;
  }
  bool IsInPicture(const Game::Item& item) const override {
    return CommonUtils::GetItemType(item) == ItemType::CrazyBox;
  }
  void ShowBought(std::vector<ItemData>) override { ShowPurchaseSuccess().Detach(); }

 private:
  Task<> ShowPurchaseSuccess() {
    LockButtons();
    for (auto& cell : View().Cells()) cell->Fly_Flutter();
    auto& fly = FlySystem::Instance();
    if (View().Coins() > 0) fly.FlyItem_Flutter(kCoinItem, View().Coins(), fly.PlaceOf(coin_));
    co_await Seconds{2};
    auto next = std::make_shared<UIViewParam>(std::move(turn_));
    DoViewClose();
    UIViewSystem::Instance()->Open<CrazyBoxGiftRewardView>(next);
  }
  void OnClickBox() { bubble_->SetActive(!bubble_->ActiveSelf()); }
  Bound<Node> coin_{this, "Root/CoinGroup/Coin"};
  Bound<Label> runs_{this, "Root/Icon/Runs/Text"};
  Bound<Button> box_{this, "Root/Icon", &CrazyBoxGiftView::OnClickBox};
  Bound<Node> bubble_{this, "Root/Icon/Bubble"};
};

class CrazyBoxGiftGateView : public EventEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    EventEntry::OnViewOpen(std::move(param));
    RefreshOn(EventName::CrazyBoxGiftPurchase);
  }

 protected:
  LiveEvent& Event() override { return *CrazyBoxGiftController::Instance(); }
  std::string Icon() const override { return "surprise"; }
  bool Shown() override { return Event().IsOpen(); }
  void OnTap() override {
    CrazyBoxGiftController::Instance()->Open({});
    BiUtil::SendGameEvent(BiUtil::GameEventGachaponGiftPage, "click");
  }
};

GAME_VIEW(CrazyBoxGiftRewardView);
GAME_VIEW(CrazyBoxGiftView);

bool CheckPop(LobbyTurn turn) {
  if (!OpenWhenDue<CrazyBoxGiftView>(*CrazyBoxGiftController::Instance(), std::move(turn))) return false;
  BiUtil::SendGameEvent(BiUtil::GameEventGachaponGiftPage, "pop");
  return true;
}
const bool joined = RegisterLobbyEntry({"ButtonCrazyBoxGift", &kViewKind<CrazyBoxGiftGateView>}) &&
                    JoinLobby({.name = "CrazyBoxGift", .sells = &CheckPop});

}  // namespace

bool CrazyBoxGiftController::Open(LobbyTurn turn) { return OpenInTurn<CrazyBoxGiftView>(std::move(turn)); }
