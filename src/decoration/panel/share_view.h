#pragma once
#include <optional>
#include "engine/draw/render_target.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "ui/popup.h"

struct SharePictureParam : UIViewParam {
  engine::Callback<void()> callback;   // called when the player closes it
  std::optional<engine::Vec2> middle;  // centre of the picture in the world; nullopt: that of the current view
};

// Takes a picture of the home world, without the windows, to share with friends.
class UiFinishedRoomSaveShareController : public UIPopup {
 public:
  static constexpr Address<UiFinishedRoomSaveShareController> kAddress{"UIDecoration/UIFinishedRoomShare"};
  static ViewParam Sample() { return std::make_shared<SharePictureParam>(); }
  void OnViewOpen(ViewParam param) override;

 private:
  void Shoot();
  void OnShare();
  void OnClose();
  std::shared_ptr<SharePictureParam> param_;
  std::shared_ptr<engine::RenderTarget> taken_;
  Bound<engine::Image> room_{this, "Root/RoomImage"};
  Bound<engine::Button> share_{this, "Root/ShareButton", &UiFinishedRoomSaveShareController::OnShare};
  Bound<engine::Button> close_{this, "Root/CloseButton", &UiFinishedRoomSaveShareController::OnClose};
};
