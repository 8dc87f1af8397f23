#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "engine/ui/scroll_view.h"
#include "ui/bound.h"

// Base of all cells. A feature derives its own class with Bound members and fills it.
class TableViewCell : public engine::Component, public Binds {
 public:
  void OnCreated() override { BindTo(node()); }
  engine::UIRect& RectTrans() const { return *node()->Rectangle(); }
};

// A list of any length that keeps only the visible cells and one more on each side. Belongs on a scroll view.
//
//   table_->Init({.numberOfCells = {this, &Ranks::Count},
//                 .sizeOfIndex = {this, &Ranks::HeightOf},
//                 .transformOfIndex = {this, &Ranks::CellOf},  // table_->CellFrom<RankCell>("Prefabs/UI/...", index)
//                 .onInitCell = {this, &Ranks::Fill}});
//   table_->ReloadData(TableView::ReloadType::ScrollTo, ownRank);
class TableView : public engine::Component {
 public:
  enum class ReloadType : int32_t {
    Start,               // one view before the start, so that the list slides in
    ScrollTo,            // scrolls to startIndex
    Keep,                // stays where it is
    ScrollToCorrection,  // centres startIndex, as far as the ends allow
  };
  struct Source {
    engine::Callback<int32_t()> numberOfCells;
    engine::Callback<float(int32_t)> sizeOfIndex;  // length along the list
    // Returns a cell for the index: from CellFrom(), or from DequeueReusabelCell(index) and, if that returns null, a
    // new one.
    engine::Callback<engine::Ref<TableViewCell>(int32_t)> transformOfIndex;
    engine::Callback<void(engine::Ref<TableViewCell>, int32_t)> onInitCell;
    // Optional:
    engine::Callback<std::string(int32_t)> identifierOfIndex;  // cells are reused only for the same identifier
    engine::Callback<void(engine::Ref<TableViewCell>, int32_t)> onCellMove;
    engine::Callback<void()> onStopMove;
    bool centralized = false;  // centres the cells if they don't fill the view
  };
  void Init(Source source);
  // Asks for the number of cells and their sizes again, and fills the visible ones.
  void ReloadData(ReloadType type = ReloadType::Keep, int32_t startIndex = 0, bool indexAtCenter = true,
                  bool clearCell = false);
  engine::Ref<TableViewCell> DequeueReusabelCell(int32_t index);
  // Returns a cell that has gone out of sight or else a new one, from a template or as a copy of an inactive node.
  template <class T = TableViewCell>
  engine::Ref<TableViewCell> CellFrom(std::string_view templateAddress, int32_t index) {
    if (auto known = DequeueReusabelCell(index)) return known;
    auto made = engine::Instantiate(templateAddress, scroll_->Content());
    return made ? made->GetOrAdd<T>() : nullptr;
  }
  template <class T = TableViewCell>
  engine::Ref<TableViewCell> CellFrom(engine::Ref<engine::Node> pattern, int32_t index) {
    if (auto known = DequeueReusabelCell(index)) return known;
    auto made = engine::Copy(pattern, scroll_->Content());
    if (made) made->SetActive(true);
    return made ? made->GetOrAdd<T>() : nullptr;
  }
  engine::Ref<TableViewCell> GetCell(int32_t index) const;          // null if it isn't shown
  std::vector<engine::Ref<TableViewCell>> GetVisibleCells() const;  // null for missing ones
  int32_t FirstShown() const { return minVisibleIndex_; }
  int32_t LastShown() const { return maxVisibleIndex_; }
  engine::ScrollView& ScrollRect() const { return *scroll_; }
  void ScrollEnable(bool enable);  // applies only to the mouse wheel

  // Slide the list. The duration grows with the distance. The slide ends early if the player drags the list.
  void ScrollToTargetIndex(int32_t currentIndex, int32_t targetIndex,
                           engine::Callback<void()> onScrollFinish = nullptr);
  void ScrollToTargetIndexCorrection(int32_t currentIndex, int32_t targetIndex,
                                     engine::Callback<void()> onScrollFinish = nullptr);
  // Lifts a cell and carries it to another row.
  void MoveCellToTargetIndex(int32_t moveIndex, int32_t targetIndex, engine::Callback<void()> callback = nullptr);

  // Keeps one row always in view: while it isn't fully visible, a copy of it shows at the edge beyond which it has
  // gone. `cell` is called once for each edge to make the copy, for example with CellFrom().
  void SetFloatingTransformAndIndex(engine::Callback<engine::Ref<TableViewCell>()> cell,
                                    engine::Callback<int32_t()> index);
  // Returns true for the copy at the end, which shows while the row itself is further down.
  bool IsCopyAtEnd(const engine::Ref<TableViewCell>& cell) const { return cell == maxFloatingCell_; }
  // Called with the first and the last visible cell and how much of each is visible, from 0 to 1: (first, part, last,
  // part).
  engine::Callback<void(int32_t, float, int32_t, float)> onCellsFading;
  engine::Callback<void(bool)> OnPullDelegate;  // a drag ended beyond the end
  engine::Callback<void(int32_t)> onPageChanged;
  void GotoPage(int32_t index);

  engine::Setting<bool> PageScroll{false};       // a drag moves a horizontal list by one page at most
  engine::Setting<bool> ArcCell{false};          // cells lie on an arc
  engine::Setting<float> ArcRadiusScale{2};      // radius of the arc, relative to the table's width
  engine::Setting<float> AppendWidthAdStart{0};  // free space before the first cell

  void OnPhysics(float delta) override;
  void OnFrame(float delta) override;
  void OnDestroyed() override;

 private:
  struct Group {
    std::map<int32_t, engine::Ref<TableViewCell>> shown;
    std::vector<engine::Ref<TableViewCell>> pool;  // a stack
  };
  std::string Identifier(int32_t index) const;
  void Bind();
  void LayOut();
  void OnScrolled(engine::Vec2);
  void OnDragBegun(const engine::Touch&);
  void OnDragEnded(const engine::Touch&);
  void KeepAbove();
  void OnMoved();
  void ShowRange(int32_t first, int32_t last);
  void AddCell(int32_t index);
  void Fill(engine::Ref<TableViewCell> cell, int32_t index);
  void ReleaseCell(int32_t index);
  void PlaceCell(TableViewCell& cell, int32_t index);
  int32_t IndexAt(float distance) const;
  int32_t Centered(int32_t index) const;
  float Distance() const;
  float ViewLength() const;
  void SetDistance(float distance);
  float CorrectedDistance(int32_t index) const;
  void Slide(float to, float seconds, engine::Callback<void()> finished);
  int32_t PageAt(float normalized) const;
  void GlideToPage();
  void ShowFloating();
  void FillFloating(engine::Ref<TableViewCell> copy);
  void ShowArc();
  engine::UIRect& Content() const { return *scroll_->Content()->Rectangle(); }
  engine::Vec2 OwnSize() const { return node()->Rectangle()->Size(); }

  Source source_;
  engine::Ref<engine::ScrollView> scroll_;
  std::vector<engine::Rect> rects_;  // in the content, y downwards from 0
  std::map<std::string, Group, std::less<>> groups_;
  int32_t numberOfCells_ = 0, minVisibleIndex_ = 0, maxVisibleIndex_ = -1;
  bool vertical_ = true, autoMoving_ = false, moving_ = false;
  struct Reload {
    ReloadType type;
    int32_t startIndex;
    bool indexAtCenter, clearCell;
  };
  std::optional<Reload> again_;  // requested while filling a cell or while inactive; done in the next frame
  int filling_ = 0;
  float checkTime_ = 0;
  engine::Vec2 lastContentPos_;

  engine::Callback<engine::Ref<TableViewCell>()> floatingCell_;
  engine::Callback<int32_t()> floatingIndex_;
  engine::Ref<TableViewCell> minFloatingCell_, maxFloatingCell_;

  int32_t currentPage_ = -1;
  float dragFrom_ = 0, pageTime_ = 0;
  bool paging_ = false;

  engine::Tween slide_, lift_;
  struct CellMove {
    engine::Ref<TableViewCell> cell;
    std::string kind;
    engine::Callback<void()> callback;
  } move_;
};
