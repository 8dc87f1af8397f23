#pragma once
#include "engine/scene/template.h"
#include "engine/ui/scroll_view.h"
#include "liveops/framework/event_popup.h"
#include "liveops/framework/ladder_bar.h"

// A window with all steps of a ladder. Its template has Root/Rows/Viewport/Content with one row as the pattern, which
// contains Slot, Stage, Text, Present and optionally BoxTitle. The last step is at the top, in its own colour. The list
// scrolls to the present step, or stays at the top to show what can be won.
class LadderPopup : public EventPopup {
 public:
  struct Param : UIViewParam {
    explicit Param(engine::Callback<void()> then) : then(std::move(then)) {}
    engine::Callback<void()> then;  // called when the window closes
  };
  void OnViewOpen(ViewParam param) override {
    if (auto own = std::dynamic_pointer_cast<Param>(param)) then_ = own->then;
    EventPopup::OnViewOpen(std::move(param));
  }
  engine::Task<> OnViewClose() override {
    if (then_) then_();
    return EventPopup::OnViewClose();
  }

 protected:
  template <class Row>
  void ShowSteps(const std::vector<Row>& rows, int32_t score, bool top = false) {
    engine::Ref<engine::Node> pattern = content_->Child(0);
    const size_t place = CompletedRows(rows, score);
    for (size_t i = rows.size(); i-- > 0;) {
      auto line = engine::Copy(pattern, content_);
      line->template Find<engine::Label>("Stage")->SetText(std::to_string(i + 1));
      line->template Find<engine::Label>("Text")->SetText(std::to_string(rows[i].NeedScore));
      line->Find("Present")->SetActive(i == place);
      if constexpr (requires { rows[i].BoxType; })
        if (auto title = rows[i].BoxType ? line->template Find<engine::Label>("BoxTitle") : nullptr)
          title->SetText(FilledText("&key.UI_partner_boxTitle", rows[i].BoxType));
      if (i + 1 == rows.size()) line->template Get<engine::Image>()->SetSprite("Common01Atlas/row_purple");
      AddChildView<RewardSlot>(line->Find("Slot"), SlotOfStep(rows[i], i < place));
    }
    pattern->SetActive(false);
    if (!top && rows.size() > 1) list_->SetNormalized({0, std::min(1.f, float(place) / float(rows.size() - 1))});
  }

 private:
  engine::Callback<void()> then_;
  Bound<engine::ScrollView> list_{this, "Root/Rows"};
  Bound<engine::Node> content_{this, "Root/Rows/Viewport/Content"};
};
