/*
 * Queues tips in a list that all callers share and shows them through one controller, which is
 * created when there is none. Show starts the loop in ShowAll only if it isn't running; a running
 * loop picks up new tips by itself.
 */
#include "ui/reserved/tip_text.h"

#include "engine/scene/template.h"
#include "ui/ui_root.h"
#include "ui/view_helpers.h"

using namespace engine;

namespace {
constexpr size_t kMostWaiting = 3;
}

void TipTextNoticeController::Show(std::string showText, float timeOut) {
  if (!controller_) {
    auto node = Instantiate("UI/UICommon/TipTextNotice", UIRoot::Instance().mGuideRoot);
    if (!node) return;
    controller_ = node->Add<TipTextNoticeController>();
  }
  showTextList_.push_back({std::move(showText), timeOut});
  // The visible tip has already left the list, so it is neither counted nor dropped here.
  if (showTextList_.size() > kMostWaiting) showTextList_.pop_front();
  if (!controller_->showing_) controller_->ShowAll().Detach();
}
void TipTextNoticeController::Clear() { showTextList_.clear(); }

void TipTextNoticeController::OnCreated() { animator_ = node()->Get<Animator>(); }
Task<> TipTextNoticeController::ShowAll() {
  showing_ = true;
  while (!showTextList_.empty()) {
    // Taken out before the waits, because Show and Clear can change the list during them.
    auto tip = std::move(showTextList_.front());
    showTextList_.pop_front();
    if (auto text = node()->Find<Label>("DescriptionText")) text->SetKey(tip.showText);
    co_await CommonUtils::PlayAnimationAsync(animator_, "TipTextNotice_appear");
    co_await Seconds(tip.timeOut);
    co_await CommonUtils::PlayAnimationAsync(animator_, "TipTextNotice_disappear");
  }
  showing_ = false;
}
