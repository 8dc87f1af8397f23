#pragma once
#include <algorithm>
#include <deque>
#include <map>
#include <vector>
#include "engine/ui/scroll_view.h"

// A list whose cells are as large as their content, such as a chat. Belongs on the content of a scroll view. Only
// visible cells exist and the sizes of the others are unknown, so the list is laid out starting from the line in focus.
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

  engine::Ref<engine::Node> m_Item;   // the node that cells are copied from; inactive
  Axis m_Axis = Axis::Horizontal;     // the direction in which lines follow each other
  Corner m_Corner = Corner::LeftTop;  // where the first cell is
  int32_t m_Unit = 1;                 // cells per line
  bool m_Center = false;              // centres the lines in the view
  float m_Align = 0;                  // of cells that are thinner than their line: 0 at its start, 1 at its end
  engine::Vec2 m_Spacing;             // half of it on each side of a cell
  float m_Anchor = 0;                 // where the focus is in the view: 0 at the side where the list starts, 1 opposite
  float m_Elastic = 0.2f;             // how far it can be pulled beyond its ends, relative to the view: up to 0.5
  bool m_Fixed = false;               // can't be pulled while all of it is visible
  int32_t maxRenderNumber = 10000;    // maximum number of cells that exist at once
  engine::Ref<engine::Scrollbar> scrollbar;
  bool moving = false;  // true: the owner moves it, so the scrollbar is ignored

  engine::Callback<void(int32_t, engine::Ref<engine::Node>)> onRender;   // fills a cell
  engine::Callback<void(int32_t, engine::Ref<engine::Node>)> onRelease;  // the cell no longer shows this index
  engine::Callback<void()> onDragFront, onDragBack;        // pulled as far as m_Elastic allows, once per drag
  engine::Callback<void()> onEndDragFront, onEndDragBack;  // released there

  // Fills all cells again. The index in focus stays, but if the list is held at its end, it scrolls on to the new end.
  // If rows were added in front:
  //   float before = list->baseIndex();
  //   list->SetData(count + older);
  //   list->SetIndex(before + float(older));
  void SetData(int32_t size);
  void SetIndex(float index);                               // into focus, refilling all cells; 7.5: the middle of 7
  void NearIndex(float index) { ShowAt(index, m_Anchor); }  // the same, but keeps the visible cells
  void Stop();
  int32_t index() const { return line_ * Unit(); }            // the first index of the line in focus
  float baseIndex() const { return IndexAt(m_Anchor); }       // the index in focus
  float startIndex() const { return IndexAt(0); }             // first visible index; its fraction is the hidden part
  float endIndex() const { return size_ ? IndexAt(1) : -1; }  // last visible index; its fraction is the visible part
  float scrollbarValue() const;
  bool dragging() const { return scroll_ && scroll_->Dragging(); }
  bool IsVisible(int32_t index) const { return renders_.contains(index); }
  engine::Ref<engine::Node> GetCell(int32_t index) const;

  void OnCreated() override;
  void OnAfterFrame(float delta) override;

 private:
  // Positions of lines are (along, across) the list, starting from m_Corner.
  engine::Vec2 Swapped(engine::Vec2 v) const { return m_Axis == Axis::Vertical ? engine::Vec2{v.y, v.x} : v; }
  engine::Vec2 Signs() const;
  engine::Vec2 OnScreen(engine::Vec2 v) const { return Swapped(v) * Signs(); }
  float Along(engine::Vec2 onScreen) const { return Swapped(onScreen * Signs()).x; }

  engine::UIRect& Content() const { return engine::RectOf(node()); }
  engine::Vec2 View() const { return Swapped(engine::RectOf(node()->Parent()).Size()); }
  float PlaceAt(float anchor) const;  // position of this part of the view, along the list
  int32_t Unit() const { return std::max(m_Unit, 1); }
  int32_t Lines() const { return (size_ + Unit() - 1) / Unit(); }
  int32_t EndLine() const { return first_ + int32_t(edges_.size()) - 1; }
  float Indexes() const { return float(Lines() * Unit()); }
  float Hidden() const;  // how many indexes are out of sight
  // Converts from or to the value of a scrollbar, which counts from the left or the bottom.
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
  void ReleaseAllExcept(int32_t first, int32_t end);  // these lines stay
  void ShowOnBar();
  void OnBar(float value);
  void OnMoved(engine::Vec2) { Render(); }
  void OnDragEnded(const engine::Touch&);

  engine::Ref<engine::ScrollView> scroll_;
  int32_t size_ = 0;
  int32_t line_ = 0;              // the line in focus
  float at_ = 0;                  // where that line begins
  int32_t first_ = 0;             // first visible line
  std::deque<float> edges_{0.f};  // where the visible lines begin, and where the last one ends
  std::map<int32_t, engine::Ref<engine::Node>> renders_;
  std::vector<engine::Ref<engine::Node>> pool_;
  int pulled_ = 0;  // 1: pulled beyond the start; -1: beyond the end
  bool toldFront_ = false, toldBack_ = false, rendering_ = false, moved_ = false;
};
