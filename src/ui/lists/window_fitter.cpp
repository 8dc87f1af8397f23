#include <algorithm>
#include <cmath>

#include "engine/ui/ui_rect.h"
#include "ui/popup.h"
#include "ui/ui_root.h"

using namespace engine;

namespace {

// Makes the window around a list as high as its rows need, up to the height of the screen. So a few rows leave no empty
// space, and tall phones show more rows. Add it to the content of the list, which must be stretched between the edges
// of the window: <At path="Content" add="WindowFitter"/>. With whole="true", the window is always as high as the screen
// allows. That is for windows with several pages, where it can be on any node.
class WindowFitter : public Component, public SizeListener {
 public:
  Setting<bool> whole{false};
  void OnStarted() override { Fit(); }  // even if there are no rows
  void OnEnabled() override {           // another page may have changed the window
    if (Running()) Fit();
  }
  void OnSized() override {
    if (Running()) Fit();
  }
  void OnFrame(float) override {  // a foldable phone may be unfolded at any time
    if (fitted_ && fitted_ != UIRoot::Instance().RootHeight()) Fit();
  }

 private:
  static constexpr float kFree = 0.136f;  // part of the screen's height that stays free
  float fitted_ = 0;                      // the screen's height at the last call of Fit()

  void Fit() {
    Node *list = node()->Parent(), *frame = list;
    while (frame && !(frame->Parent() && frame->Parent()->Get<UIPopupBGClickHandler>())) frame = frame->Parent();
    if (!frame) return;
    UIRect& window = RectOf(frame);
    const float rest = window.Size().y - RectOf(list).Size().y, rows = RectOf(node()).Size().y;
    fitted_ = UIRoot::Instance().RootHeight();
    const float most = std::round(fitted_ * (1 - kFree));
    window.SetSizeDelta({window.SizeDelta().x, whole ? most : std::min(rest + rows, std::max(most, rest))});
  }
};
GAME_COMPONENT(WindowFitter);

}  // namespace
