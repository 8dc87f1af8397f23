#include <algorithm>

#include "engine/scene/component.h"
#include "engine/ui/ui_rect.h"

using namespace engine;

namespace {

// If a few rows leave much of a high window empty, shows the node "Rest" beside the list in the free space below them.
// Add it to the content of the list: <At path="Content" add="ListRest"/>. With `alone`, it also shows if there are no
// rows; by default, a list without rows counts as still loading.
class ListRest : public Component, public SizeListener {
 public:
  Setting<bool> alone{false};
  void OnStarted() override { Fit(); }
  void OnSized() override {
    if (Running()) Fit();
  }

 private:
  void Fit() {
    constexpr float kLeast = 300, kMost = 800, kGap = 16;
    Node* list = node()->Parent();
    auto rest = list->Parent()->Find("Rest");
    if (!rest) return;
    const float rows = RectOf(node()).Size().y, free = RectOf(list).Size().y - rows - kGap;
    rest->SetActive((rows > 0 || alone) && free >= kLeast);
    auto& rect = RectOf(rest);
    rect.SetSizeDelta({rect.SizeDelta().x, std::clamp(free, kLeast, kMost)});
  }
};
GAME_COMPONENT(ListRest);

}  // namespace
