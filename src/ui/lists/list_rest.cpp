#include <algorithm>

#include "engine/scene/component.h"
#include "engine/ui/ui_rect.h"

using namespace engine;

namespace {

// On what a list scrolls, <At path="Content" add="ListRest"/>: where few rows leave much of a high window empty, "Rest"
// beside the list fills what is free below them. Alone: also before there is any row; else those are still fetched.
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
