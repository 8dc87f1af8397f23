#pragma once
#include <algorithm>
#include <deque>
#include <map>
#include <vector>
#include "engine/ui/scroll_view.h"

// A list of cells as large as what code puts into them, such as a chat. It stands on the content of a scroll view. Only
// cells in sight exist, and nobody knows how large the others are: it is laid out from the line in focus.
//
//   list->m_Item = content->Find("Cell");
//   list->m_Axis = ScrollRectTable::Axis::Vertical;
//   list->m_Anchor = 1;  // the last row is held at the lower edge
//   list->onRender = {this, &Chat::OnRenderMessage};
//   list->SetData(count);
class ScrollRectTable : public engine::Component {
 public:
  enum class Axis : int32_t { Horizontal, Vertical };
  enum class Corner : int32_t { LeftTop, LeftBottom, RightTop, RightBottom };

  engine::Ref<engine::Node> m_Item;   // the pattern of a cell; it sleeps
  Axis m_Axis = Axis::Horizontal;     // along it, line follows line
  Corner m_Corner = Corner::LeftTop;  // where the first one stands
  int32_t m_Unit = 1;                 // cells in a line
  bool m_Center = false;              // lines stand in the middle of the view
  float m_Align = 0;                  // of a cell thinner than its line: 0 at the line's start, 1 at its end
  engine::Vec2 m_Spacing;             // half of it on each side of a cell
  float m_Anchor = 0;                 // where the focus lies in the view: 0 at the list's start, 1 opposite
  float m_Elastic = 0.2f;             // so far it can be pulled beyond its ends, a part of the view: up to 0.5
  bool m_Fixed = false;               // it doesn't give way when all of it is in sight
  int32_t maxRenderNumber = 10000;    // the most cells at once
  engine::Ref<engine::Scrollbar> scrollbar;
  bool moving = false;  // the owner moves it: the scrollbar has no say

  engine::Callback<void(int32_t, engine::Ref<engine::Node>)> onRender;   // fills a cell
  engine::Callback<void(int32_t, engine::Ref<engine::Node>)> onRelease;  // it is out of sight
  engine::Callback<void()> onDragFront, onDragBack;        // a finger went as far as m_Elastic, once a drag
  engine::Callback<void()> onEndDragFront, onEndDragBack;  // and let go there

  // Fills all cells anew. The index in focus stays, except that a list held at its end goes on to its new end. When
  // others came in front:
  //   float before = list->baseIndex();
  //   list->SetData(count + older);
  //   list->SetIndex(before + float(older));
  void SetData(int32_t size);
  void SetIndex(float index);                               // brings it into focus, filled anew; 7.5: its middle
  void NearIndex(float index) { ShowAt(index, m_Anchor); }  // the same, but cells that stay in sight are kept
  void Stop();
  int32_t index() const { return line_ * Unit(); }            // the first one of the line in focus
  float baseIndex() const { return IndexAt(m_Anchor); }       // what is in focus
  float startIndex() const { return IndexAt(0); }             // what is seen first, with the part of it that is hidden
  float endIndex() const { return size_ ? IndexAt(1) : -1; }  // what is seen last, with the part that is in sight
  float scrollbarValue() const;
  bool dragging() const { return scroll_ && scroll_->Dragging(); }
  bool IsVisible(int32_t index) const { return renders_.contains(index); }
  engine::Ref<engine::Node> GetCell(int32_t index) const;

  void OnCreated() override;
  void OnAfterFrame(float delta) override;

 private:
  // Lines are reckoned in (along, across), both from the list's corner.
  engine::Vec2 Swapped(engine::Vec2 v) const { return m_Axis == Axis::Vertical ? engine::Vec2{v.y, v.x} : v; }
  engine::Vec2 Signs() const;
  engine::Vec2 OnScreen(engine::Vec2 v) const { return Swapped(v) * Signs(); }
  float Along(engine::Vec2 on_screen) const { return Swapped(on_screen * Signs()).x; }

  engine::UIRect& Content() const { return engine::RectOf(node()); }
  engine::Vec2 View() const { return Swapped(engine::RectOf(node()->Parent()).Size()); }
  float PlaceAt(float anchor) const;  // of that part of the view, along the list
  int32_t Unit() const { return std::max(m_Unit, 1); }
  int32_t Lines() const { return (size_ + Unit() - 1) / Unit(); }
  int32_t EndLine() const { return first_ + int32_t(edges_.size()) - 1; }
  float Indexes() const { return float(Lines() * Unit()); }
  float Hidden() const;  // indexes out of sight
  // Bars count from the left and from the bottom.
  float FromCorner(float value) const { return Along({1, 1}) > 0 ? value : 1 - value; }
  size_t EdgeBefore(float place) const;
  float IndexAt(float anchor) const;

  void ShowAt(float index, float anchor);
  void Render();
  void FindLines(float from, float to);
  void SizeContent();
  engine::Vec2 Fill(int32_t line);
  void Place(int32_t line, float at);
  engine::Ref<engine::Node> Show(int32_t index);
  void ReleaseBut(int32_t first, int32_t end);  // lines
  void ShowOnBar();
  void OnBar(float value);
  void OnMoved(engine::Vec2) { Render(); }
  void OnDragEnded(const engine::Touch&);

  engine::Ref<engine::ScrollView> scroll_;
  int32_t size_ = 0;
  int32_t line_ = 0;              // in focus
  float at_ = 0;                  // where that begins
  int32_t first_ = 0;             // line in sight
  std::deque<float> edges_{0.f};  // where that and those after it begin, and where the last one ends
  std::map<int32_t, engine::Ref<engine::Node>> renders_;
  std::vector<engine::Ref<engine::Node>> pool_;
  int pulled_ = 0;  // beyond its start: 1; beyond its end: -1
  bool told_front_ = false, told_back_ = false, rendering_ = false, moved_ = false;
};
