#pragma once
#include <map>
#include <vector>
#include "engine/ui/scroll_view.h"

// An upright list whose rows are as high as what code puts into them, such as a chat. It stands on the content of a
// scroll view. Only rows that are seen exist; a row's height is known once it was shown, so the list is measured from
// the end at which it rests.
//
//   list->m_Item = content->Find("Cell");
//   list->m_Anchor = 1;                     // rests at the last row
//   list->onRender = {this, &Chat::OnRenderMessage};
//   list->SetData(count);
class ScrollRectTable : public engine::Component {
 public:
  engine::Ref<engine::Node> m_Item;        // the pattern of a row; it sleeps
  engine::Setting<float> m_Anchor{0};      // where the list rests: 0 at its start, 1 at its end
  engine::Setting<float> m_Elastic{0.2f};  // so far beyond an end, a part of the view, a drag counts as a pull
  engine::Setting<float> m_Spacing{0};
  engine::Callback<void(int32_t, engine::Ref<engine::Node>)> onRender;   // fills a row
  engine::Callback<void(int32_t, engine::Ref<engine::Node>)> onRelease;  // it is out of sight
  engine::Callback<void()> onDragFront, onDragBack;                      // pulled beyond an end, once a drag
  engine::Callback<void()> onEndDragFront, onEndDragBack;                // such a drag has ended

  // Fills all rows anew. A list at rest stays so; else the row at that edge stays, whose number may be another now:
  //   float before = list->baseIndex();
  //   list->SetData(count + older);
  //   list->SetIndex(before + float(older));
  void SetData(int32_t size);
  void SetIndex(float index);  // shows this row where the list rests; 7.5: its middle
  float baseIndex() const;     // what is there now
  bool IsVisible(int32_t index) const { return renders_.contains(index); }
  engine::Ref<engine::Node> GetCell(int32_t index) const;
  float startIndex() const;  // the first row that is seen, with the part of it that is hidden

  void OnCreated() override;
  void OnDestroyed() override;

 private:
  bool FromEnd() const { return m_Anchor >= 0.5f; }
  int32_t RowAt(size_t place) const { return FromEnd() ? size_ - 1 - int32_t(place) : int32_t(place); }
  engine::UIRect& Content() const { return engine::RectOf(node()); }
  float ViewHeight() const;
  float Scrolled() const;  // from where it rests
  float Measured() const { return ends_.empty() ? 0 : ends_.back(); }
  float IndexAt(float distance) const;
  void MeasureTo(float distance);
  void ReleaseAll();
  void Render();
  void Release(std::map<int32_t, engine::Ref<engine::Node>>::iterator at);
  engine::Ref<engine::Node> Show(int32_t index);
  void Place(engine::Node& row, size_t place);
  void OnMoved(engine::Vec2) { Render(); }
  void OnDragged(const engine::Touch&);
  void OnDragEnded(const engine::Touch&);

  engine::Ref<engine::ScrollView> scroll_;
  int32_t size_ = 0;
  std::vector<float> ends_;  // of the rows measured so far, from where the list rests
  std::map<int32_t, engine::Ref<engine::Node>> renders_;
  std::vector<engine::Ref<engine::Node>> pool_;
  bool rendering_ = false, pulledFront_ = false, pulledBack_ = false;
};
