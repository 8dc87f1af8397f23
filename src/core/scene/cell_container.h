#pragma once
#include <functional>
#include <memory>
#include <type_traits>
#include <vector>
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/scene/node.h"
#include "engine/scene/template.h"

// Copies of one pattern in a screen, as many as there are items; more are made only when a list grows, and those too
// many sleep until they are needed again. T is what stands for a cell: the node itself, a component on it, a class of
// its own that is made from the node, or a part of the screen, which the screen makes and owns. Each is made once.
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

  // Awake. One more than there are makes a new one; none for any other place.
  T* GetCellAt(int32_t index) {
    if (index < 0 || size_t(index) > cells_.size() || !temp_)
      return engine::LogFault(engine::Format("[CellContainerWrapper] there is no cell {0}", index)), nullptr;
    if (size_t(index) == cells_.size()) cells_.emplace_back();
    Cell& cell = cells_[size_t(index)];
    if (!cell.node) Make(cell);  // new, or somebody destroyed it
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
    SleepFrom(size_t(used_));  // those in use stay awake all the time: waking starts their animations anew
  }
  template <class F>
  void Update(F show) {  // show(next): each next() hands out one more cell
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
    cell.node->SetActive(true);  // so that its components are there for the view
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
using ViewContainerWrapper = CellContainerWrapper<T>;  // T made by a function
template <class T>
using MonoContainerWrapper = CellContainerWrapper<T>;  // T a component
