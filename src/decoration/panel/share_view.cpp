#include "decoration/panel/share_view.h"

#include "assets/helpers/share_utils.h"
#include "core/services/texts_service.h"
#include "engine/draw/renderer.h"
#include "engine/ui/ui_rect.h"
#include "ui/scene_root.h"

using namespace engine;

GAME_VIEW(UiFinishedRoomSaveShareController);

void UiFinishedRoomSaveShareController::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  param_ = std::static_pointer_cast<SharePictureParam>(param);
  Shoot();
  if (ShareUtils::CanShare()) return;
  constexpr float kButton = 150;  // including the space above it
  share_->node()->SetActive(false);
  auto& frame = RectOf(SceneObject()->Find("Root"));
  frame.SetSizeDelta({frame.SizeDelta().x, frame.SizeDelta().y - kButton});
}

// Draws only the map, because screens have a camera of their own. The picture shows the same width as the player sees.
void UiFinishedRoomSaveShareController::Shoot() {
  if (!Renderer::IsOpen()) return;
  constexpr float kSharp = 2;
  const Vec2 size = RectOf(room_->node()).Size() * kSharp;
  Camera& eye = *SceneRoot::Instance().mSceneCamera;
  const auto before = eye.target;
  const float high = *eye.half_height;
  const Vec3 at = eye.node()->WorldPosition();
  eye.half_height = high * (ScreenSize().x / ScreenSize().y) / (size.x / size.y);
  if (param_->middle) eye.node()->SetWorldPosition({param_->middle->x, param_->middle->y, at.z});
  eye.target = taken_ = RenderTarget::Make(int(size.x), int(size.y));
  Renderer::DrawCamera(eye);
  eye.target = before;
  eye.half_height = high;
  eye.node()->SetWorldPosition(at);
  room_->SetSprite(MakeSprite(taken_->Picture()));
}
void UiFinishedRoomSaveShareController::OnShare() {
  if (taken_)
    ShareUtils::ShareImg(Renderer::ReadPixels(taken_.get()), Texts::Get().Get("&key.NAME"),
                         Texts::Get().Get("&key.UI_social_invite_share_msg"), "");
}
void UiFinishedRoomSaveShareController::OnClose() {
  DoViewClose();
  param_->callback();
}
