#pragma once
#include <cstdint>
#include <utility>
#include "config/hub/config_manager_base.h"
#include "config/table.h"
#include "core/manager.h"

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

// What of a module is the player's. It is chosen when somebody first asks and stays for the run, whatever the server
// says later: nothing changes under a player's eyes. Only the event OnConfigHubUpdated makes it choose anew, and nobody
// raises that yet.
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

// The player's row.
template <class Self, class Module, class Mapping, auto number, class Row, auto key>
class GroupModel : public GroupModelBase, public Singleton<Self> {
 public:
  RowRef<Row> Group() {  // none: there is no row for the player's group
    CheckInit();
    return group_;
  }

 protected:
  void LoadUserGroup() override { group_ = HubRow<Module, Row, key>(HubGroup<Module, Mapping, number>()); }

 private:
  RowRef<Row> group_;
};

// The player's group alone.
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

// Of the mini-games, which also have a number of free replays a day.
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
