#include "settings/social/coupons.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/game.h"
#include "core/join_lobby.h"
#include "core/services/live_events_service.h"
#include "core/subjects.h"
#include "core/utils.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/object/guard.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "net/api_manager.h"
#include "net/protocol/coupon.pb.h"
#include "net/protocol/error_code.pb.h"
#include "progress/home_param.h"
#include "storage/storage_manager.h"
#include "storage/taken.h"
#include "ui/notices/notice.h"
#include "ui/popup.h"
#include "ui/rewards/item_view.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr const char* kLink = "DeepLinkRawQueryString";  // the query of the last link

struct UICouponParam : UIViewParam {
  DeepLinkModel::CouponData coupon;
  Underway underway;
};
class CouponController : public UIPopup {
 public:
  static constexpr Address<CouponController> kAddress{"Cooking/Common/Coupon"};
  static ViewParam Sample() {
    auto param = std::make_shared<UICouponParam>();
    param->coupon = {"Welcome", "A little something to begin with.", {{1, 100}, {11, 1}}};
    return param;
  }
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    auto own = std::dynamic_pointer_cast<UICouponParam>(param);
    if (!own) return;
    auto& [title, desc, items] = own->coupon;
    if (HasText(title)) title_->SetText(title);
    if (HasText(desc)) desc_->SetText(desc);
    items_ = AddChildView<ItemRow>(content_);
    items_->Show(items);
    underway_ = own->underway;
  }

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &CouponController::OnOk}; }

 private:
  void OnOk() {
    if (items_) items_->Fly();
    underway_ = {};
    DoViewClose();
  }
  static bool HasText(const std::string& text) { return !text.empty() && text != "none"; }
  Bound<Label> title_{this, "Root/TitleText"};
  Bound<Label> desc_{this, "Root/Text"};
  Bound<Node> content_{this, "Root/Content"};
  Bound<Button> button_{this, "Root/Button", &CouponController::OnOk};
  Bound<Button> close_{this, "Root/CloseButton", &CouponController::OnOk};
  Ref<ItemRow> items_;
  Underway underway_;
};
GAME_VIEW(CouponController);

// Returns the item for a name that the server uses, such as "coin".
int32_t ItemOf(const std::string& type) {
  auto& items = GameConfigManager::Instance()->ItemList();
  auto row = std::ranges::find(items, "item_name_" + type, &Game::Item::Name);
  return row == items.end() ? 0 : row->ItemId;
}
bool IsAtHome() { return Main::Game() && Main::Game()->IsInDecoration(); }

const bool joined = JoinLobby({.name = "Coupons", .onReturnHome = [](const FsmParamDecoration&) {
                                 auto& coupons = DeepLinkModel::Instance();
                                 coupons.GiveCoupon();
                                 coupons.TryClaimCoupon();
                                 return false;
                               }});

}  // namespace

void DeepLinkModel::InitImmediately() { EventManager::Instance().Subscribe(this, &DeepLinkModel::OnWorking); }
void DeepLinkModel::OnWorking(const SDKEvents::DeepLinkEvent&) { Later().Detach(); }
// Waits a frame, because the link is stored only after all subscribers of the event were called.
Task<> DeepLinkModel::Later() {
  co_await NextFrame();
  if (IsAtHome()) co_await Claim();
}
Task<> DeepLinkModel::Claim() {
  auto& preferences = Preferences::Get();
  const std::string link = preferences.GetText(kLink);
  if (link.empty() || asking_ || !APIManager::Instance().HasLogin()) co_return;
  const auto query = Utils::ParseQueryString(link);
  wire::CClaimCoupon ask;
  if (Utils::GetQueryValue(query, "route") == "coupon") ask.set_coupon_id(Utils::GetQueryValue(query, "couponId"));
  if (ask.coupon_id().empty()) co_return void(preferences.Delete(kLink));

  asking_ = true;
  Guard over([this] { asking_ = false; });
  co_await LiveEvents::Get().Listed();
  const auto answer = co_await APIManager::Instance().Ask(ask);
  // If the coupon was already claimed, the refusal contains it, too, because the first answer may have been lost.
  const bool claimed = answer || answer.code == wire::COUPON_ALREADY_CLAIMED_ERROR;
  if (!claimed && answer.code != wire::COUPON_NOT_EXISTS_ERROR && answer.code != wire::COUPON_EXPIRE_ERROR) co_return;
  auto& taken = GetStorage<StorageTaken>().coupons;
  const std::string id = UpperAscii(ask.coupon_id());
  const bool isNew = claimed && answer->has_coupon() && !taken.Contains(id);
  const wire::Coupon given = isNew ? answer->coupon() : wire::Coupon();
  CouponData coupon{given.title(), given.message(), {}};
  for (auto& reward : given.rewards())
    if (const int32_t item = ItemOf(reward.reward_type()))
      coupon.Items.push_back({item, int32_t(reward.reward_value())});
  if (given.rewards_size() > 0 && coupon.Items.empty()) co_return;  // a later version of the game may know these items
  BookTogether([&] {
    if (preferences.GetText(kLink) == link) preferences.Delete(kLink);  // the player may have opened another one by now
    if (isNew) taken.Add(id);
    coupon.Items = CommonUtils::AddRewards(coupon.Items, {});
  });
  if (!isNew && IsAtHome()) OpenNotice({.text = "&key.UI_coupon_invalid"});
  if (coupon.Items.empty()) co_return;
  CouponList.push_back(std::move(coupon));
  if (IsAtHome()) GiveCoupon();
}
bool DeepLinkModel::GiveCoupon() {
  if (CouponList.empty()) return false;
  auto param = std::make_shared<UICouponParam>();
  param->coupon = CouponList.front();
  param->underway = Underway(param->coupon.Items);
  if (!UIViewSystem::Instance()->Open<CouponController>(param)) return false;
  CouponList.pop_front();
  return true;
}
