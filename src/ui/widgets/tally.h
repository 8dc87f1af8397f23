#pragma once
#include <algorithm>
#include <string>
#include "engine/object/callback.h"
#include "engine/ui/label.h"
#include "items/underway.h"

// Keeps a number on the screen up to date by asking for it in every frame. So the code that changes the number doesn't
// have to notify anybody.
//   Tally::Of(*tokens_, {this, [] { return Pair().Tokens(); }}, PartnerActivityController::kToken);
// The number leaves out what of the item still flies to the label or waits in a window.
class Tally : public engine::Component {
 public:
  using Question = engine::Callback<int64_t()>;
  static void Of(engine::Label& label, Question question, int32_t item) {
    auto tally = label.node()->GetOrAdd<Tally>();
    tally->question_ = std::move(question);
    tally->item_ = item;
    tally->Write(tally->Number());
  }
  void OnFrame(float) override {
    if (const int64_t now = question_ ? Number() : shown_; now != shown_) Write(now);
  }

 private:
  int64_t Number() const { return std::max<int64_t>(0, question_() - Underway::OfItem(item_)); }
  void Write(int64_t number) {
    shown_ = number;
    node()->Get<engine::Label>()->SetText(std::to_string(number));
  }
  Question question_;
  int64_t shown_ = 0;
  int32_t item_ = 0;
};
