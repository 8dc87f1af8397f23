#include "decoration/panel/clearance_view.h"

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "decoration/manager.h"
#include "decoration/map/deco_map.h"
#include "decoration/panel/share_view.h"
#include "decoration/tables.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "engine/ui/touch.h"
#include "ui/fly/fly_system.h"
#include "ui/rewards/item_view.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(UiClearanceController);

ViewParam UiClearanceController::Sample() {
  auto param = std::make_shared<ClearanceParam>();
  param->area = 101;
  param->rewards = {{1, 150}, {10, 1}, {11, 1}, {12, 1}};
  return param;
}

void UiClearanceController::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  param_ = std::static_pointer_cast<ClearanceParam>(param);
  if (auto area = DecorationConfigManager::Instance().GetAreaConfig(param_->area))
    name_->SetKey(Format("&key.{0}", area->areaName));
  PlayUISound("sfx_ui_area_complete");
  for (auto& item : param_->rewards) {
    auto cell = Instantiate("Prefabs/UI/Common/ItemCell", rewards_);
    if (!cell) continue;
    auto shown = std::make_shared<ItemViewParam>();
    shown->data = item;
    AddChildView<UIItemView>(cell, shown);
    cells_.push_back(cell);
    cell->SetScale(0);
    ScaleTo(cell, 1, 0.22f).SetEase(Ease::OutBack).SetDelay(0.35f + 0.06f * float(cells_.size()));
  }
}
void UiClearanceController::OnPicture() {
  auto param = std::make_shared<SharePictureParam>();
  auto area = DecoManager::Instance()->FindArea(param_->area);
  if (auto map = DecoMap::Instance(); map && area) param->middle = map->PlaceOf(*area);
  UIViewSystem::Instance()->Open<UiFinishedRoomSaveShareController>(param);
}
Task<> UiClearanceController::OnContinue() {
  if (std::exchange(claimed_, true)) co_return;
  if (!cells_.empty()) {  // the lobby's counters come back, because the items fly there
    EventDispatcher::Instance().DispatchEvent(LobbyMainShowStateEvent{.enable = true});
    co_await Seconds(0.35);
    // Keeps param_ alive until all items have landed. Only then its `over` starts the next step, which hides the lobby
    // again.
    struct Flying {
      std::shared_ptr<ClearanceParam> param;
      TouchLock still;
    };
    auto flying = std::make_shared<Flying>(param_);
    for (size_t i = 0; i < cells_.size(); ++i)
      FlySystem::Instance().FlyItem(param_->rewards[i].id, param_->rewards[i].cnt, cells_[i],
                                    {&FlySystem::Instance(), [flying] {}});
    param_->gifts = {};  // each flight has its own
    co_await Seconds(0.5);
  }
  DoViewClose();
}
Task<> UiClearanceController::OnViewClose() {
  co_await UIPopup::OnViewClose();
  param_ = nullptr;
}
