#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "engine/ui/scroll_view.h"
#include "ui/bound.h"

// The base of every cell. A feature derives its own, with Bound members, and fills it.
class TableViewCell : public engine::Component, public Binds {
 public:
  void OnCreated() override { BindTo(node()); }
  engine::UIRect& RectTrans() const { return *node()->Rectangle(); }
};

// A list of any length that keeps only the cells that are seen, and one more on each side. It stands on a scroll view.
//
//   table_->Init({.numberOfCells = {this, &Ranks::Count},
//                 .sizeOfIndex = {this, &Ranks::HeightOf},
//                 .transformOfIndex = {this, &Ranks::CellOf},  // table_->CellFrom<RankCell>("Prefabs/UI/...", index)
//                 .onInitCell = {this, &Ranks::Fill}});
//   table_->ReloadData(TableView::ReloadType::ScrollTo, ownRank);
class TableView : public engine::Component {
 public:
  enum class ReloadType : int32_t {
    Start,               // slides in from before its start
    ScrollTo,            // shows the index given
    Keep,                // stays where it is
    ScrollToCorrection,  // the index in the middle, as far as the ends allow
  };
  struct Source {
    engine::Callback<int32_t()> numberOfCells;
    engine::Callback<float(int32_t)> sizeOfIndex;  // along the list
    // A cell for the index: CellFrom(), or DequeueReusabelCell(index) and a new one when that has none.
    engine::Callback<engine::Ref<TableViewCell>(int32_t)> transformOfIndex;
    engine::Callback<void(engine::Ref<TableViewCell>, int32_t)> onInitCell;
    // What may be left out
    engine::Callback<std::string(int32_t)> identifierOfIndex;  // cells of one kind are used again for each other
    engine::Callback<void(engine::Ref<TableViewCell>, int32_t)> onCellMove;
    engine::Callback<void()> onStopMove;
    bool centralized = false;  // in the middle while they are few
  };
  void Init(Source source);
  // Asks for the number of cells and their sizes anew, and fills those that are seen.
  void ReloadData(ReloadType type = ReloadType::Keep, int32_t startIndex = 0, bool indexAtCenter = true,
                  bool clearCell = false);
  engine::Ref<TableViewCell> DequeueReusabelCell(int32_t index);
  // One that went out of sight, or else a new one, from a template or as a copy of a node that sleeps.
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
  engine::Ref<TableViewCell> GetCell(int32_t index) const;          // none when it isn't shown
  std::vector<engine::Ref<TableViewCell>> GetVisibleCells() const;  // with none for those that aren't there
  int32_t FirstShown() const { return minVisibleIndex_; }
  int32_t LastShown() const { return maxVisibleIndex_; }
  engine::ScrollView& ScrollRect() const { return *scroll_; }
  void ScrollEnable(bool enable);  // by the wheel

  // Slide the list, in a time that grows with the way. They are over when the player takes hold of it.
  void ScrollToTargetIndex(int32_t currentIndex, int32_t targetIndex,
                           engine::Callback<void()> onScrollFinish = nullptr);
  void ScrollToTargetIndexCorrection(int32_t currentIndex, int32_t targetIndex,
                                     engine::Callback<void()> onScrollFinish = nullptr);
  // Lifts a cell and carries it to another row.
  void MoveCellToTargetIndex(int32_t moveIndex, int32_t targetIndex, engine::Callback<void()> callback = nullptr);

  // One row never leaves: while it isn't wholly in sight, it also stands at the edge that it went beyond. For that a
  // cell is asked for once at each edge; CellFrom() gives one.
  void SetFloatingTransformAndIndex(engine::Callback<engine::Ref<TableViewCell>()> cell,
                                    engine::Callback<int32_t()> index);
  // The one at the end: the row itself is further down.
  bool IsCopyAtEnd(const engine::Ref<TableViewCell>& cell) const { return cell == maxFloatingCell_; }
  // How much is seen of the first and the last cell: (first, its part, last, its part).
  engine::Callback<void(int32_t, float, int32_t, float)> onCellsFading;
  engine::Callback<void(bool)> OnPullDelegate;  // a drag ended beyond the end
  engine::Callback<void(int32_t)> onPageChanged;
  void GotoPage(int32_t index);

  engine::Setting<bool> PageScroll{false};       // one page a drag, side by side
  engine::Setting<bool> ArcCell{false};          // cells lie on an arc
  engine::Setting<float> ArcRadiusScale{2};      // its radius by the table's width
  engine::Setting<float> AppendWidthAdStart{0};  // free room before the first cell

  void OnPhysics(float delta) override;
  void OnFrame(float delta) override;
  void OnDestroyed() override;

 private:
  struct Group {
    std::map<int32_t, engine::Ref<TableViewCell>> shown;
    std::vector<engine::Ref<TableViewCell>> pool;  // the last one in is the first one out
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
  std::optional<Reload> again_;  // asked for while a cell was filled, or the list hidden: done with its next frame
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
