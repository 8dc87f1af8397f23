#include "sdk/desktop/cover.h"

#include "engine/data/text.h"
#include "engine/object/completion.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "engine/scene/template.h"
#include "engine/sound/sound.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/ui_root.h"

using namespace engine;

namespace {

void SetPaused(bool paused) {
  MuteSound(paused);
  NotifyPause(paused);
}

class CoverWindow : public Component {
 public:
  void Fill(const Cover& what) {
    left_ = what.seconds;
    node()->Find<Label>("Frame/Ribbon/Title")->SetText(what.title);
    node()->Find<Label>("Frame/Text")->SetText(what.text);
    node()->Find<Image>("Frame/Picture")->SetSprite("UIIconAllAtlas/" + what.icon);
    node()->Find("Frame")->Rectangle()->SetSize({900, 620 + 152 * float(what.buttons.size())});
    auto pattern = node()->Find("Frame/Buttons/Button");
    for (size_t i = 0; i < what.buttons.size(); ++i) {
      auto button = i ? Copy(pattern) : pattern;
      button->SetName(what.buttons[i]);
      button->Find<Label>("Text")->SetText(what.buttons[i]);
      button->Get<Button>()->Clicked.Add({this, [this, i] { Close(int32_t(i)); }});
    }
    ShowLeft();
  }
  Completion<CoverEnd> Hold() {
    still_ = CoveredByOtherApp().Take();
    shown_ = this;
    return end_;
  }
  // Called by the main loop, because components get no frames while the game is covered.
  static void CountDown() {
    if (!shown_ || shown_->left_ <= 0) return;
    shown_->left_ -= Time().realDelta;
    shown_->ShowLeft();
  }

 private:
  void ShowLeft() { node()->Find<Label>("Frame/Left")->SetText(left_ > 0 ? std::to_string(int(left_ + 0.99f)) : ""); }
  void Close(int32_t button) {
    if (!still_) return;
    still_.Release();
    Post([end = end_, answer = CoverEnd{button, left_ <= 0}] {
      SetPaused(false);
      end.Set(answer);
    });
    Destroy(node());
  }
  static inline Ref<CoverWindow> shown_;
  Completion<CoverEnd> end_;
  Guard still_;
  float left_ = 0;
};
[[maybe_unused]] const bool counts = AtStage(Stage::Input, "the window over the game", &CoverWindow::CountDown);

}  // namespace

Task<CoverEnd> ShowCover(Cover what) {
  auto window = Instantiate("Prefabs/UI/Desktop/Cover", UIRoot::Instance().mRootCanvas->node())->Add<CoverWindow>();
  window->Fill(what);
  co_await NextFrame();
  if (!window) co_return {};
  SetPaused(true);
  co_return co_await window->Hold();
}
