#pragma once
#include <functional>
#include "core/item_data.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "items/underway.h"
#include "ui/popup.h"

struct ClearanceParam : UIViewParam {
  int32_t area = 0;
  std::vector<ItemData> rewards;  // already granted
  Underway gifts;
  std::function<void()> over;  // called in any case, however this ends
  ~ClearanceParam() override {
    if (over) over();
  }
};

// Celebrates that an area is finished: shows its name and the rewards that the player has got.
class UiClearanceController : public UIPopup {
 public:
  static constexpr Address<UiClearanceController> kAddress{"UIDecoration/UIClearance"};
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;

 private:
  engine::Task<> OnContinue();
  void OnPicture();
  std::shared_ptr<ClearanceParam> param_;
  bool claimed_ = false;
  std::vector<engine::Ref<engine::Node>> cells_;
  Bound<engine::Label> name_{this, "Root/AreaName"};
  Bound<engine::Node> rewards_{this, "Root/Rewards"};
  Bound<engine::Button> picture_{this, "Root/Picture", &UiClearanceController::OnPicture};
  Bound<engine::Button> continue_{this, "Root/Continue", &UiClearanceController::OnContinue};
};
