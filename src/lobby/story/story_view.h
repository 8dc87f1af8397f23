#pragma once
#include "engine/motion/skeleton.h"
#include "engine/object/completion.h"
#include "engine/ui/button.h"
#include "ui/view.h"

struct StoryViewParam : UIViewParam {
  StoryViewParam(int32_t first, engine::Completion<bool> over) : first(first), over(std::move(over)) {}
  int32_t first;                  // the line that begins the story
  engine::Completion<bool> over;  // true: told to its end, or skipped
  void OnNotOpened(const ViewKind&, const ViewParam&) override { over.Set(false); }
};

// Plays a story, one speech bubble after the other. It goes on by itself, or with a tap.
class UIStoryController : public UIView {
 public:
  static constexpr Address<UIStoryController> kAddress{"UIStory/UIStory"};
  static ViewParam Sample();
  bool TakesScreen() const override { return true; }
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;
  void OnViewDestroy() override;
  void OnViewUpdate(float deltaTime) override;

 private:
  void Say(int32_t line);
  void OnTap();
  void GoOn();
  void OnSkip();
  void End();
  std::shared_ptr<StoryViewParam> param_;
  int32_t next_ = 0;
  float since_ = 0;  // seconds since the line appeared
  bool first_ = false, told_ = false;
  engine::Ref<engine::SkeletonGraphic> speaker_;  // of the last line; null if it is a still picture
  Bound<engine::Button> whole_{this, "", &UIStoryController::OnTap};
  Bound<engine::Button> skip_{this, "Dialog/Play", &UIStoryController::OnSkip};
  Bound<engine::Node> dialog_{this, "Dialog/Viewport/Content"};
};
