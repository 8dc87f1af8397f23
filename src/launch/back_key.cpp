#include "launch/back_key.h"

#include <ranges>

#include "engine/platform/platform.h"
#include "engine/scene/camera.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "ui/leave_game.h"
#include "ui/notices/notice.h"
#include "ui/popup.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr const char* kWaysOut[] = {"CloseButton", "Halt", "Back"};

// A lesson or whatever else lies over a button keeps this key from it, too.
bool IsInReach(const Button& button) {
  const Node* node = button.node();
  auto camera = Canvas::CameraOf(*node);
  if (!node->Active() || !camera || !node->Rectangle()) return false;
  auto hit = Touches::Topmost(camera->WorldToScreen(node->ToWorld(Vec3(node->Rectangle()->Area().Center()))).xy());
  return hit && hit->IsBelow(node);
}
bool Leaves(const UIView& view) {
  auto root = view.SceneObject();
  if (!root) return false;
  for (const char* name : kWaysOut) {
    auto node = root->FindDeep(name);
    auto button = node ? node->Get<Button>() : nullptr;
    if (button && IsInReach(*button)) return button->Click(), true;
  }
  auto beside = root->Get<UIPopupBGClickHandler>();
  if (!beside || !beside->handle || Touches::Topmost({1, 1}) != root) return false;
  return beside->handle(), true;
}

}  // namespace

void BackKeyHandler::OnCreated() { Platform::Get().BackPressed.Add({this, &BackKeyHandler::OnBack}); }

void BackKeyHandler::OnBack() {
  if (TouchLock::Locked() || NoticeController::IsLockSystemBack || CookingDataUtils::ShowsVideo()) return;
  for (auto& view : std::views::reverse(UIViewSystem::Instance()->OpenViews()))
    if (Leaves(*view)) return;
  if (!UIViewSystem::Instance()->HasPopup()) CookingDataUtils::Instance().OpenQuitGame();
}
