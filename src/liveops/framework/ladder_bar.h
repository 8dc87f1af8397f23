#pragma once
#include <algorithm>
#include "config/filled_text.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "liveops/framework/ladder.h"
#include "ui/rewards/boxes.h"
#include "ui/rewards/reward_slot.h"

template <class Row>
std::shared_ptr<RewardSlotParam> SlotOfStep(const Row& row, bool claimed) {
  auto slot = std::make_shared<RewardSlotParam>();
  slot->items = ItemsOfStep(row);
  slot->state = claimed ? RewardState::Claimed : RewardState::Coming;
  if constexpr (requires { row.BoxType; }) {
    slot->box = row.BoxType;
    if (row.BoxType && slot->items.size() == 1) slot->picture = BoxPicture(row.BoxType);  // otherwise shown without it
  }
  return slot;
}

// Shows the next step of a ladder (ladder.h): how close the score is, and the reward. Its template is Common/LadderBar.
// After the score has risen, Run fills the bar step by step.
//   bar_->Show(rows, score);   co_await bar_->Run(rows, from, to);
class LadderBar : public UIView {
 public:
  template <class Row>
  void Show(const std::vector<Row>& rows, int32_t score) {
    const size_t place = std::min(CompletedRows(rows, score), rows.empty() ? 0 : rows.size() - 1);
    if (rows.empty()) return;
    const int32_t from = place ? rows[place - 1].NeedScore : 0, all = rows[place].NeedScore - from;
    bar_->SetValue(std::min(1.f, float(score - from) / float(std::max(1, all))));
    text_->SetText(score >= rows.back().NeedScore ? std::to_string(score) : ProgressText(score - from, all));
    stage_->SetText(ProgressText(place + 1, rows.size()));
    const auto slot = SlotOfStep(rows[place], score >= rows[place].NeedScore);
    if (slot->items.size() == 1 && slot->picture.empty())  // it has no contents to show, so the tap is for the bar
      slot->tapped = {this, [this] { SceneObject()->Get<engine::Button>()->Clicked(); }};
    if (reward_)
      reward_->Refresh(*slot);
    else
      reward_ = AddChildView<RewardSlot>(place_, slot);
  }
  template <class Row>
  engine::Task<> Run(std::vector<Row> rows, int32_t from, int32_t to) {
    while (from < to) {
      const size_t place = CompletedRows(rows, from);
      if (place >= rows.size()) break;
      const int32_t start = place ? rows[place - 1].NeedScore : 0, end = std::min(to, rows[place].NeedScore);
      const int32_t all = std::max(1, rows[place].NeedScore - start);
      co_await engine::Count(float(from), float(end), 0.5f, {this, [this, start, all](float now) {
                                                               bar_->SetValue((now - float(start)) / float(all));
                                                               text_->SetText(ProgressText(int32_t(now) - start, all));
                                                             }});
      from = end;
      if (from < rows[place].NeedScore) break;
      // The next step's reward pops up in place of the completed one.
      const engine::Vec3 full = place_->Scale();
      co_await engine::ScaleTo(place_.get(), 0.f, 0.1f);
      Show(rows, from);
      co_await engine::ScaleTo(place_.get(), full, 0.14f).SetEase(engine::Ease::OutBack);
    }
    Show(rows, to);
  }

 private:
  engine::Ref<RewardSlot> reward_;
  Bound<engine::Slider> bar_{this, "Bar"};
  Bound<engine::Label> text_{this, "Bar/Text"};
  Bound<engine::Label> stage_{this, "Stage"};
  Bound<engine::Node> place_{this, "Reward"};
};
