#include <algorithm>
#include <cmath>

#include "engine/ui/ui_rect.h"
#include "ui/popup.h"
#include "ui/ui_root.h"

using namespace engine;

namespace {

// On what a list scrolls, <At path="Content" add="WindowFitter"/>: makes the window around the list as high as the rows
// need it, as far as the screen goes. So no paper stays empty below a few rows, and long phones show more of many. The
// list has to be stretched between the edges of the window. With whole="true" on anything in a window of many pages
// that one is always as high as the screen lets it be.
class WindowFitter : public Component, public SizeListener {
 public:
  Setting<bool> whole{false};
  void OnStarted() override { Fit(); }  // also around no row at all
  void OnEnabled() override {           // another page may have changed the window meanwhile
    if (Running()) Fit();
  }
  void OnSized() override {
    if (Running()) Fit();
  }
  void OnFrame(float) override {  // a phone may unfold under an open window
    if (fitted_ && fitted_ != UIRoot::Instance().RootHeight()) Fit();
  }

 private:
  static constexpr float kFree = 0.136f;  // of the screen's height, above and below
  float fitted_ = 0;                      // to this height of the screen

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
