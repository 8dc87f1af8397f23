#pragma once
#include <string>
#include "engine/object/callback.h"
#include "engine/ui/label.h"

// Keeps a number on the screen up to date by asking for it in every frame. So the code that changes the number doesn't
// have to notify anybody.
//   Tally::Of(*tokens_, {this, [] { return Pair().Tokens(); }});
class Tally : public engine::Component {
 public:
  using Question = engine::Callback<int64_t()>;
  static void Of(engine::Label& label, Question question) {
    auto tally = label.node()->GetOrAdd<Tally>();
    tally->question_ = std::move(question);
    tally->Write(tally->question_());
  }
  void OnFrame(float) override {
    if (const int64_t now = question_ ? question_() : shown_; now != shown_) Write(now);
  }

 private:
  void Write(int64_t number) {
    shown_ = number;
    node()->Get<engine::Label>()->SetText(std::to_string(number));
  }
  Question question_;
  int64_t shown_ = 0;
};
