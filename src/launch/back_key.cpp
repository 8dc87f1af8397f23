#include "launch/back_key.h"

#include <algorithm>
#include <ranges>
#include <vector>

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

constexpr const char* kWaysOut[] = {"CloseButton", "Halt", "Back", "NoButton"};

// Returns true if a finger could press the button. Whatever covers it, such as a lesson, blocks the back key, too.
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
  std::vector<Ref<Button>> buttons;  // only buttons, because pictures can have the same names
  root->CollectBelow(buttons);
  for (const char* name : kWaysOut) {
    auto button =
        std::ranges::find(buttons, name, [](auto& known) -> std::string_view { return known->node()->Name(); });
    if (button != buttons.end() && IsInReach(**button)) return (*button)->Click(), true;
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
