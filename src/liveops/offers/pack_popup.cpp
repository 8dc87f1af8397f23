#include "liveops/offers/pack_popup.h"

#include "core/services/server_time_service.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"

using namespace engine;

void PackPopup::OnViewOpen(ViewParam param) {
  EndingPopup::OnViewOpen(param);
  auto pack = std::make_shared<PackParam>();
  pack->pack = {ShopId(), Goods(), Run(), Placement()};
  pack->bought = {this, &PackPopup::OnBought};
  pack->inPicture = [this](const Game::Item& item) { return IsInPicture(item); };
  pack->arrived = {this, &PackPopup::OnSeen};  // a late payment: close, or offer the next pack
  pack_ = AddChildView<PackView>(root_, pack);
  ShowTime();
}
void PackPopup::OnSeen() {
  if (!SellsAgain()) return DoViewClose();
  sold_ = false;
  Offer();
  Refresh();
}
const ViewKind& PackPopup::RewardWindow() const { return kViewKind<UIGetRewardNoLimitView>; }
// Restarts the countdown when it ends, because another period may follow, such as the claim time.
void PackPopup::ShowTime() {
  if (const int64_t end = EndMs(); time_ && end > int64_t(ServerTime::Get().NowMs()))
    time_->Until(end, {this, &PackPopup::ShowTime});
}
void PackPopup::Offer() { pack_->Offer({ShopId(), Goods(), Run(), Placement()}); }
void PackPopup::LockButtons() {
  pack_->Stop();
  close_->SetInteractable(false);
}
void PackPopup::ShowBought(std::vector<ItemData> items) {
  pack_->Stop();
  auto goods = std::make_shared<UIGetRewardParam>();
  goods->itemDatas = std::move(items);
  goods->closeAction = {this, &PackPopup::OnSeen};
  UIViewSystem::Instance()->Open(RewardWindow(), goods);
}
