#pragma once
#include <cstdint>
#include <utility>
#include "config/hub/config_manager_base.h"
#include "config/table.h"
#include "core/manager.h"

// Returns the player's group according to the first mapping row of a module, or `otherwise` if there is no such row.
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

// The part of a module's settings that applies to the player. It is chosen on first use and stays the same for the
// whole run, whatever the server says later, so that nothing changes while the player is looking. Only the event
// OnConfigHubUpdated makes it choose again, and nothing sends that yet.
class GroupModelBase : public engine::Object {
 public:
  virtual void Init();
  virtual void Dispose();

 protected:
  void CheckInit() {
    if (!std::exchange(init_, true)) LoadUserGroup();
  }
  void Forget() { init_ = false; }
  virtual void LoadUserGroup() = 0;

 private:
  void OnUpdateConfig() { LoadUserGroup(); }
  bool init_ = false;
};

// The row for the player's group.
template <class Self, class Module, class Mapping, auto number, class Row, auto key>
class GroupModel : public GroupModelBase, public Singleton<Self> {
 public:
  RowRef<Row> Group() {  // null if there is no row for the player's group
    CheckInit();
    return group_;
  }

 protected:
  void LoadUserGroup() override { group_ = HubRow<Module, Row, key>(HubGroup<Module, Mapping, number>()); }

 private:
  RowRef<Row> group_;
};

// The number of the player's group, for modules without a table of groups.
template <class Self, class Module, class Mapping, auto number, int32_t otherwise>
class GroupNumber : public GroupModelBase, public Singleton<Self> {
 public:
  int32_t Group() {
    CheckInit();
    return group_;
  }

 protected:
  void LoadUserGroup() override { group_ = HubGroup<Module, Mapping, number>(otherwise); }

 private:
  int32_t group_ = 0;
};

// For mini-games, which also have a number of free replays per day.
template <class Self, class Module, class Mapping, class Row, class FreeCount>
class FreeCountModel : public GroupModel<Self, Module, Mapping, &Mapping::LevelGroup, Row, &Row::LevelGroup> {
 public:
  RowRef<FreeCount> freeCount() {
    this->CheckInit();
    return freeCount_;
  }

 protected:
  void LoadUserGroup() override {
    GroupModel<Self, Module, Mapping, &Mapping::LevelGroup, Row, &Row::LevelGroup>::LoadUserGroup();
    freeCount_ = HubRow<Module, FreeCount, &FreeCount::FreeGroup>(HubGroup<Module, Mapping, &Mapping::FreeGroup>());
  }

 private:
  RowRef<FreeCount> freeCount_;
};
