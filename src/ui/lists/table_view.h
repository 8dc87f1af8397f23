#pragma once
#include <map>
#include <string>
#include <vector>
#include "engine/motion/tween.h"
#include "engine/ui/scroll_view.h"

// The base of every cell. A feature derives its own and fills it.
class TableViewCell : public engine::Component {
 public:
  engine::UIRect& RectTrans() const { return *node()->Rectangle(); }
};

// A list of any length that keeps only the cells that are seen, and one more on each side. It stands on a scroll view.
//
//   table_->Init({.numberOfCells = {this, &Ranks::Count}, .sizeOfIndex = ..., .transformOfIndex = ..., .onInitCell =
//   ...}); table_->ReloadData(TableView::ReloadType::ScrollTo, ownRank, true);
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
    // A cell for the index: DequeueReusabelCell(index), or a new one when that has none.
    engine::Callback<engine::Ref<TableViewCell>(int32_t)> transformOfIndex;
    engine::Callback<void(engine::Ref<TableViewCell>, int32_t)> onInitCell;
    // What may be left out
    engine::Callback<std::string(int32_t)> identifierOfIndex;  // cells of one kind are used again for each other
    engine::Callback<void(engine::Ref<TableViewCell>, int32_t)> onCellMove;
    engine::Callback<void()> onStopMove;
    bool centralized = false;  // in the middle while they are few
  };
  void Init(Source source);
  void ReloadData(ReloadType type = ReloadType::Keep, int32_t startIndex = 0, bool indexAtCenter = true,
                  bool clearCell = false);
  engine::Ref<TableViewCell> DequeueReusabelCell(int32_t index);
  engine::Ref<TableViewCell> GetCell(int32_t index) const;          // none when it isn't shown
  std::vector<engine::Ref<TableViewCell>> GetVisibleCells() const;  // with none for those that aren't there
  int32_t FirstShown() const { return minVisibleIndex_; }
  int32_t LastShown() const { return maxVisibleIndex_; }
  engine::ScrollView& ScrollRect() const { return *scroll_; }
  void ScrollEnable(bool enable);  // by the wheel

  // Slide the list, in a time that grows with the way.
  void ScrollToTargetIndex(int32_t currentIndex, int32_t targetIndex,
                           engine::Callback<void()> onScrollFinish = nullptr);
  void ScrollToTargetIndexCorrection(int32_t currentIndex, int32_t targetIndex,
                                     engine::Callback<void()> onScrollFinish = nullptr);
  // Lifts a cell and carries it to another row.
  void MoveCellToTargetIndex(int32_t moveIndex, int32_t targetIndex, engine::Callback<void()> callback = nullptr);

  // Copies of one row stay at the edges while it is out of sight: the template of the copy, and the row's index.
  void SetFloatingTransformAndIndex(engine::Callback<engine::Ref<TableViewCell>()> cell,
                                    engine::Callback<int32_t()> index);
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
  void OnMoveStep();
  void OnMoved();
  void ShowRange(int32_t first, int32_t last);
  void AddCell(int32_t index);
  void ReleaseCell(int32_t index);
  void PlaceCell(TableViewCell& cell, int32_t index);
  int32_t IndexAt(float distance) const;
  int32_t Centered(int32_t index) const;
  float Distance() const;
  float ViewLength() const;
  void SetDistance(float distance);
  float CorrectedDistance(int32_t index) const;
  void Slide(float to, int32_t steps, engine::Callback<void()> finished);
  void ShowFloating();
  void ShowArc();
  engine::UIRect& Content() const { return *scroll_->Content()->Rectangle(); }
  engine::Vec2 OwnSize() const { return node()->Rectangle()->Size(); }

  Source source_;
  engine::Ref<engine::ScrollView> scroll_;
  std::vector<engine::Rect> rects_;  // in the content, y downwards from 0
  std::map<std::string, Group, std::less<>> groups_;
  int32_t numberOfCells_ = 0, minVisibleIndex_ = 0, maxVisibleIndex_ = -1;
  bool vertical_ = true, autoMoving_ = false, moving_ = false;
  float checkTime_ = 0;
  engine::Vec2 lastContentPos_;

  engine::Callback<engine::Ref<TableViewCell>()> floatingCell_;
  engine::Callback<int32_t()> floatingIndex_;
  engine::Ref<TableViewCell> minFloatingCell_, maxFloatingCell_;

  int32_t currentPage_ = -1;
  float dragFrom_ = 0, pageTarget_ = 0, pageTime_ = 0;
  bool paging_ = false;

  struct CellMove {
    engine::Ref<engine::Node> copy;
    engine::Callback<void()> callback;
  } move_;
};
