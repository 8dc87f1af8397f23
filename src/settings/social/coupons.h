#pragma once
#include <deque>
#include <string>
#include <vector>
#include "core/device/sdk_events.h"
#include "core/item_data.h"
#include "core/manager.h"
#include "engine/object/task.h"

// Coupons are links that open the game. The link is kept until the server has decided about it. The items are granted
// with the server's answer; the window only shows them.
class DeepLinkModel : public Manager<DeepLinkModel> {
 public:
  struct CouponData {
    std::string title, desc;
    std::vector<ItemData> Items;
  };
  void InitImmediately() override;
  void OnWorking(const SDKEvents::DeepLinkEvent& link);
  void TryClaimCoupon() { Claim().Detach(); }
  bool GiveCoupon();  // shows the first one that wasn't shown yet

 private:
  engine::Task<> Later();
  engine::Task<> Claim();
  bool asking_ = false;
  std::deque<CouponData> CouponList;
};
