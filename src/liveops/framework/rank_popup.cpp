#include "liveops/framework/rank_popup.h"

using namespace engine;

void RankPopup::OnViewOpen(ViewParam param) {
  EventPopup::OnViewOpen(param);
  if (!dynamic_cast<RankViewParams*>(param.get())) param = std::make_shared<RankViewParams>();
  list_ = AddChildView<CommonRankView>(ranks_, param);
  list_->SetLook(Look());
  final_ = Event().InReward();
}
bool RankPopup::PayLast() {
  const int32_t rank = Rank();
  auto items = rank && final_ ? Claim(rank) : std::vector<ItemData>();
  if (items.empty()) return false;
  const int32_t box = Look().box(rank);
  LobbyTurn turn = std::move(turn_);
  DoViewClose();
  ShowRankReward(std::move(items), {.data1 = std::to_string(rank)}, box, std::move(turn));
  return true;
}
void RankPopup::OnContinue() {
  if (!PayLast()) DoViewClose();
}
