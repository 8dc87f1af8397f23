#pragma once
#include "engine/draw/text.h"
#include "engine/ui/ui_rect.h"

namespace engine {

bool ParseSetting(std::string_view text, Align& align);  // left, top, start, middle, center, right, bottom, end

// For components that know which size their node should have, such as labels. Layout groups and size fitters ask them.
class SizeProvider {
 public:
  virtual ~SizeProvider() = default;
  virtual Vec2 PreferredSize() const = 0;  // less than 0 on an axis: no preference
};

// Tells the layout group above how to size this node. Less than 0: not specified.
class LayoutElement final : public Component {
 public:
  Setting<bool> ignore{false};  // the group doesn't move or resize it
  Setting<Vec2> least{Vec2{-1, -1}};
  Setting<Vec2> wished{Vec2{-1, -1}};  // the preferred size
  Setting<Vec2> share{Vec2{-1, -1}};   // its part of the remaining room, relative to its siblings

  void OnEnabled() override;  // after changing settings directly, call LayoutGroup::Changed
};

// Arranges the children of its node. After a change, it does so once in the Layout stage, or as soon as somebody reads
// a position or size.
class LayoutGroup : public Component, public SizeListener, public SizeProvider {
 public:
  Setting<Vec2> gap{Vec2{0, 0}};
  Setting<float> left{0}, right{0}, top{0}, bottom{0};  // padding
  Setting<Align> across{Align::Middle}, down{Align::Middle};

  void RequestLayout();  // call it after changing settings directly
  // Call this when the preferred size of a node has changed, so that the groups and size fitters that depend on it are
  // laid out again. Changes to sizes, texts, active flags and the order of children do so by themselves.
  static void Changed(Node& node);
  static std::vector<Ref<Node>> Waiting();  // the nodes whose children the next layout arranges

  void OnAttached() override;
  void OnDetached() override;
  void OnEnabled() override { RequestLayout(); }
  void OnSized() override { RequestLayout(); }

 protected:
  friend void UpdateLayout();
  struct Item {
    UIRect* rect;
    Vec2 size, share;
    Vec2 own;  // the size before its share of the remaining room is added
  };
  std::vector<Item> Items() const;                          // the children that it arranges
  static void PutAt(UIRect& rect, Vec2 corner, Vec2 size);  // corner: the upper left one, y pointing down
  Vec2 Room() const;
  virtual void Place() = 0;

 private:
  bool pending_ = false;
};

// A row or a column. Its children keep their sizes, unless `grow`, `fill` or their LayoutElement says otherwise.
class Flow : public LayoutGroup {
 public:
  Setting<bool> column{false};
  Setting<bool> grow{false};      // children share the room along the flow
  Setting<bool> fill{false};      // children are as wide as the column, or as high as the row
  Setting<bool> reversed{false};  // the last child first
  Setting<float> most{0};         // limits the length that it uses, the rest stays free; 0: no limit
  Vec2 PreferredSize() const override;

 protected:
  void Place() override;
};

class Grid : public LayoutGroup {
 public:
  Setting<Vec2> cell{Vec2{100, 100}};
  Setting<int32_t> columns{0};        // 0: as many as fit
  Setting<Align> last{Align::Start};  // where the last row is aligned if it isn't full
  Vec2 PreferredSize() const override;

 protected:
  void Place() override;

 private:
  int32_t ColumnCount() const;
};

// Gives its node's rectangle the size that its content needs: the text of a label, the children of a row.
class SizeFitter final : public Component {
 public:
  Setting<bool> width{true}, height{true};

  void RequestLayout();  // call it after changing settings directly
  void OnAttached() override;
  void OnDetached() override;
  void OnEnabled() override { RequestLayout(); }

 private:
  friend void UpdateLayout();
  void Fit();
  bool pending_ = false;
};

void UpdateLayout();  // does all pending layout now

}  // namespace engine
