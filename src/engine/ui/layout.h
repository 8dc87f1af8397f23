#pragma once
#include "engine/draw/text.h"
#include "engine/ui/ui_rect.h"

namespace engine {

bool ParseSetting(std::string_view text, Align& align);  // left, top, start, middle, center, right, bottom, end

// What a thing would like to be, for the group it lies in. Components may know their own wish, as labels do.
class Wishes {
 public:
  virtual ~Wishes() = default;
  virtual Vec2 WishedSize() const = 0;  // less than 0 on an axis: no wish
};

// Sets what the group above may do with this node. Less than 0: no word on it.
class LayoutElement final : public Component {
 public:
  Setting<bool> ignore{false};  // the group leaves it where it is
  Setting<Vec2> least{Vec2{-1, -1}};
  Setting<Vec2> wished{Vec2{-1, -1}};
  Setting<Vec2> share{Vec2{-1, -1}};  // of the room that is left over

  void OnEnabled() override;  // after its settings were changed by hand: LayoutGroup::Changed
};

// Places the children of its node. They are laid out once a frame, or as soon as somebody reads a place or size.
class LayoutGroup : public Component, public SizeListener, public Wishes {
 public:
  Setting<Vec2> gap{Vec2{0, 0}};
  Setting<float> left{0}, right{0}, top{0}, bottom{0};  // free edges
  Setting<Align> across{Align::Middle}, down{Align::Middle};

  void Touch();  // after its settings were changed by hand
  // What a node wishes to be has changed: whoever arranges it, and whoever takes its size from it, looks again.
  // Sizes, texts, active flags and the order of children tell this by themselves.
  static void Changed(Node& node);
  static std::vector<Ref<Node>> Waiting();  // what the next layout arranges anew

  void OnAttached() override;
  void OnDetached() override;
  void OnEnabled() override { Touch(); }
  void OnSized() override { Touch(); }

 protected:
  friend void SettleLayout();
  struct Item {
    UIRect* rect;
    Vec2 size, share;
    Vec2 own;  // what is left of the size where it takes a share of the room
  };
  std::vector<Item> Items() const;                          // the children that it arranges
  static void PutAt(UIRect& rect, Vec2 corner, Vec2 size);  // of the upper left corner, y downwards
  Vec2 Room() const;
  virtual void Place() = 0;

 private:
  bool pending_ = false;
};

// A row, or a column, of things that keep their sizes unless they are told to grow.
class Flow : public LayoutGroup {
 public:
  Setting<bool> column{false};
  Setting<bool> grow{false};      // children share the room along the flow
  Setting<bool> fill{false};      // children take the whole breadth
  Setting<bool> reversed{false};  // the last child first
  Setting<float> most{0};         // longer than that it leaves the rest free; 0: it uses all
  Vec2 WishedSize() const override;

 protected:
  void Place() override;
};

class Grid : public LayoutGroup {
 public:
  Setting<Vec2> cell{Vec2{100, 100}};
  Setting<int32_t> columns{0};        // 0: as many as fit
  Setting<Align> last{Align::Start};  // where the last line stands when it is not full
  Vec2 WishedSize() const override;

 protected:
  void Place() override;

 private:
  int32_t ColumnCount() const;
};

// Gives its rectangle the size that what is on it wishes: the text of a label, the children of a row.
class SizeFitter final : public Component {
 public:
  Setting<bool> width{true}, height{true};

  void Touch();  // after its settings were changed by hand
  void OnAttached() override;
  void OnDetached() override;
  void OnEnabled() override { Touch(); }

 private:
  friend void SettleLayout();
  void Fit();
  bool pending_ = false;
};

void SettleLayout();  // now, all that is pending

}  // namespace engine
