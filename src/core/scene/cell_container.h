#pragma once
#include <functional>
#include <memory>
#include <type_traits>
#include <vector>
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/scene/node.h"
#include "engine/scene/template.h"

// Fills a screen with copies of a pattern node, one per item. New cells are only made when a list grows; surplus ones
// are deactivated and reused later. T is the type of a cell: engine::Node, a component on the node, a class that is
// constructed from the node, or a view that `create` makes and the screen owns. Each cell is made only once.
//   cells_ = {pattern_, [this](auto node) { return AddChildView<UIItemView>(node); }};
//   cells_.UpdateWith(rewards, [](const ItemData& item, UIItemView& cell) { cell.Refresh(item); });
template <class T = engine::Node>
class CellContainerWrapper {
 public:
  using Held = std::conditional_t<std::is_base_of_v<engine::Object, T>, engine::Ref<T>, std::unique_ptr<T>>;
  using Create = std::function<Held(engine::Ref<engine::Node>)>;
  CellContainerWrapper() = default;
  CellContainerWrapper(engine::Ref<engine::Node> temp, Create create = nullptr)
      : temp_(temp), create_(std::move(create)) {
    if (temp_)
      temp_->SetActive(false);
    else
      engine::LogFault("[CellContainerWrapper] template can not be null");
  }

  // Returns the cell and activates it. The index after the last one creates a new cell; higher ones return null.
  T* GetCellAt(int32_t index) {
    if (index < 0 || size_t(index) > cells_.size() || !temp_)
      return engine::LogFault(engine::Format("[CellContainerWrapper] there is no cell {0}", index)), nullptr;
    if (size_t(index) == cells_.size()) cells_.emplace_back();
    Cell& cell = cells_[size_t(index)];
    if (!cell.node) Make(cell);  // a new cell, or its node was destroyed
    cell.node->SetActive(true);
    if constexpr (std::is_same_v<T, engine::Node>)
      return cell.node.get();
    else if constexpr (std::is_base_of_v<engine::Component, T>)
      return cell.node->template GetOrAdd<T>().get();
    else
      return cell.view.get();
  }
  template <class Items, class F>
  void UpdateWith(const Items& items, F bind) {  // bind(item, T&) or bind(item, T&, index)
    used_ = 0;
    for (auto& item : items)
      if (T* cell = GetCellAt(used_)) {
        const int32_t index = used_++;
        if constexpr (std::is_invocable_v<F&, decltype(item), T&, int32_t>)
          bind(item, *cell, index);
        else
          bind(item, *cell);
      }
    SleepFrom(size_t(used_));  // cells in use aren't deactivated, because that would restart their animations
  }
  template <class F>
  void Update(F show) {  // show(next): each call of next() returns one more cell
    Clear();
    show([this] { return GetCellAt(used_++); });
  }
  template <class F>
  void ForEach(F action) {
    for (int32_t i = 0; i < used_; ++i)
      if (T* cell = GetCellAt(i)) action(*cell);
  }
  void Clear() {
    SleepFrom(0);
    used_ = 0;
  }
  int32_t Count() const { return used_; }

 private:
  struct Cell {
    engine::Ref<engine::Node> node;
    Held view;
  };
  void Make(Cell& cell) {
    cell.node = engine::Copy(temp_);
    cell.node->SetActive(true);  // so that its components exist when the view is created
    if (create_)
      cell.view = create_(cell.node);
    else if constexpr (std::is_constructible_v<T, engine::Ref<engine::Node>>)
      cell.view = std::make_unique<T>(cell.node);
  }
  void SleepFrom(size_t first) {
    for (size_t i = first; i < cells_.size(); ++i)
      if (cells_[i].node) cells_[i].node->SetActive(false);
  }
  engine::Ref<engine::Node> temp_;
  Create create_;
  std::vector<Cell> cells_;
  int32_t used_ = 0;
};

template <class T>
using ViewContainerWrapper = CellContainerWrapper<T>;  // for views that a function creates
template <class T>
using MonoContainerWrapper = CellContainerWrapper<T>;  // for components
