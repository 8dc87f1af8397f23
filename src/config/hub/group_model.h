#pragma once
#include <cstdint>
#include <optional>
#include "config/hub/config_manager_base.h"
#include "config/table.h"

// The group that a module's first mapping row gives the player. Without such a row it is a fixed one.
template <class Module, class Mapping, auto column>
int32_t HubGroup(int32_t otherwise = 100) {
  auto& rows = Module::Instance().template GetConfig<Mapping>();
  return rows.empty() ? otherwise : rows.front().*column;
}
template <class Module, class Row, auto column>
RowRef<Row> HubRow(int32_t group) {
  for (auto& row : Module::Instance().template GetConfig<Row>())
    if (row.*column == group) return &row;
  return nullptr;
}

// Which row of a module is the player's. It is chosen when somebody first asks and stays for the run, whatever the
// server says later: nothing changes under a player's eyes.
template <class Self, class Module, class Mapping, auto number, class Row, auto key>
class GroupModel {
 public:
  static Self& Instance() {
    static Self instance;
    return instance;
  }
  // None: there is no row for the player's group.
  RowRef<Row> Group() {
    if (!chosen_) group_ = HubRow<Module, Row, key>(HubGroup<Module, Mapping, number>());
    chosen_ = true;
    return group_;
  }

 private:
  bool chosen_ = false;
  RowRef<Row> group_;
};

// The player's group alone.
template <class Self, class Module, class Mapping, auto number, int32_t otherwise>
class GroupNumber {
 public:
  static Self& Instance() {
    static Self instance;
    return instance;
  }
  int32_t Group() {
    if (!group_) group_ = HubGroup<Module, Mapping, number>(otherwise);
    return *group_;
  }

 private:
  std::optional<int32_t> group_;
};

// Of the mini-games, which also have a number of free replays a day.
template <class Self, class Module, class Mapping, class Row, class FreeCount>
class FreeCountModel : public GroupModel<Self, Module, Mapping, &Mapping::LevelGroup, Row, &Row::LevelGroup> {
 public:
  RowRef<FreeCount> freeCount() {
    if (!chosen_)
      freeCount_ = HubRow<Module, FreeCount, &FreeCount::FreeGroup>(HubGroup<Module, Mapping, &Mapping::FreeGroup>());
    chosen_ = true;
    return freeCount_;
  }

 private:
  bool chosen_ = false;
  RowRef<FreeCount> freeCount_;
};
