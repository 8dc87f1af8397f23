#pragma once
#include <vector>
#include "config/rows/decoration.h"
#include "core/enums/decoration.h"
#include "core/item_data.h"
#include "engine/object/object.h"
#include "storage/decoration.h"

// The rules of the home world. Each object consists of a row in a table and a record in the save, and lives as long as
// the player is logged in. Changes are stored immediately. The map learns of them by DecoManager's events.

class DecoArea;
class DecoNode;
class DecoStage;
class DecoWorld;

constexpr int32_t kFirstIsland = 111, kSecondIsland = 112;  // areas that an event sells; the second one is in the snow

// One look of a building point.
class DecoItem : public engine::Object {
 public:
  DecoItem(DecoNode& node, const TableItem& row) : node_(node), row_(row) {}
  int32_t Id() const { return row_.id; }
  const TableItem& Config() const { return row_; }
  DecoNode& Node() const { return node_; }
  bool IsOwned() const;
  bool NeedsBuying() const { return !IsOwned() && row_.openResource > 0 && row_.price > 0; }  // it is sold separately
  std::string GetActivityName() const;  // the event that it belongs to; empty: none
  void Buy();                           // marks it as owned, without payment

 private:
  DecoNode& node_;
  const TableItem& row_;
};

// A place where something can be built.
class DecoNode : public engine::Object {
 public:
  DecoNode(DecoStage& stage, const TableNodes& row);
  int32_t Id() const { return row_.id; }
  const TableNodes& Config() const { return row_; }
  DecoStage& Stage() const { return stage_; }
  DecoArea& Area() const;

  DecoNodeStatus Status() const;
  bool Locked() const { return Status() == DecoNodeStatus::Lock; }
  bool UnLocked() const { return Status() == DecoNodeStatus::Unlock; }
  bool IsOwned() const { return Status() > DecoNodeStatus::Unlock; }
  bool IsFinish() const { return Status() == DecoNodeStatus::Finish; }
  bool IsFree() const { return row_.price < 1; }
  bool CanPassTest() const { return row_.costType == 999; }  // paid for by a video; its stage doesn't need it
  bool SuggestTest() const;                                  // the player could build it next

  // The default look comes first, if there is one, then the others in the order of the table.
  const std::vector<engine::Own<DecoItem>>& Items() const { return items_; }
  engine::Ref<DecoItem> Item(int32_t id) const;
  engine::Ref<DecoItem> DefaultItem() const { return Item(row_.defaultItem); }
  engine::Ref<DecoItem> CurrentItem() const;  // null: nothing is built there

  void Start();  // applies the defaults of the table after loading
  bool DependenceTest();
  bool NoDependenceTest();
  void Buy();                      // marks it as owned, without payment
  void ChangeItem(int32_t item);   // 0 or below: clears the point
  bool UnlockNextAfterFirstBuy();  // true: its stage is finished

  StorageNode& Record() const;

 private:
  friend class DecoItem;
  engine::Ref<StorageNode> FindRecord() const;
  void Unlock();
  void MarkNodeFinish();
  DecoStage& stage_;
  const TableNodes& row_;
  std::vector<engine::Own<DecoItem>> items_;
};

// A part of an area. Once all of its points are built, the next stage is unlocked.
class DecoStage : public engine::Object {
 public:
  DecoStage(DecoArea& area, const TableStages& row);
  int32_t Id() const { return row_.id; }
  const TableStages& Config() const { return row_; }
  DecoArea& Area() const { return area_; }
  const std::vector<engine::Own<DecoNode>>& Nodes() const { return nodes_; }
  DecoStageStatus Status() const;
  bool Locked() const { return Status() == DecoStageStatus::Lock; }
  bool IsFinish() const { return Status() == DecoStageStatus::Finished; }

  void Start();
  void Unlock();
  bool TryFinish();  // true: all of it is built
  void NodeDependenceTest();
  void NodeNoDependenceTest();
  engine::Ref<StorageStage> FindRecord() const;  // null: nothing has been stored yet
  StorageStage& Record() const;                  // for changes; created if there is none

 private:
  DecoArea& area_;
  const TableStages& row_;
  std::vector<engine::Own<DecoNode>> nodes_;
};

class DecoArea : public engine::Object {
 public:
  DecoArea(DecoWorld& world, const TableAreas& row);
  int32_t Id() const { return row_.id; }
  const TableAreas& Config() const { return row_; }
  DecoWorld& World() const { return world_; }
  const std::vector<engine::Own<DecoStage>>& Stages() const { return stages_; }
  template <class F>
  void EachNode(F call) const {
    for (auto& stage : stages_)
      for (auto& node : stage->Nodes()) call(*node);
  }
  DecoAreaStatus Status() const;
  bool IsUnlock() const { return Status() != DecoAreaStatus::Lock; }
  bool IsFinish() const { return Status() == DecoAreaStatus::Complete; }
  bool IsEmpty() const { return row_.stages.empty(); }
  bool IsThemeArea() const { return row_.id == 100 || row_.id == 110 || row_.id == 120; }
  bool IsIsland() const { return row_.id > 110 && !IsThemeArea(); }

  void Start();
  void Unlock();
  void RemoveMask();  // the player has seen that it is open
  bool TryFinish();   // true: all of it is built
  std::vector<ItemData> Rewards() const;
  engine::Ref<DecoStage> CurrentStage() const;  // the one where the player builds now, or the last one

  // Looks of theme areas.
  bool ThemeStageOwned(int32_t theme, int32_t stage) const;
  bool RewardTheme(int32_t theme, int32_t stage);  // false: it was already owned
  void ChangeTheme(int32_t theme, int32_t stage);
  void ApplyItemList(const std::vector<int32_t>& items);  // only owned ones, at points that are owned, too
  int32_t Theme() const;                                  // the current one
  int32_t ThemeStage(int32_t theme) const;
  bool Visited() const;  // only for islands

  engine::Ref<StorageArea> FindRecord() const;
  StorageArea& Record() const;

 private:
  DecoWorld& world_;
  const TableAreas& row_;
  std::vector<engine::Own<DecoStage>> stages_;
};

class DecoWorld : public engine::Object {
 public:
  explicit DecoWorld(const TableWorlds& row);
  int32_t Id() const { return row_.id; }
  const TableWorlds& Config() const { return row_; }
  const std::vector<engine::Own<DecoArea>>& Areas() const { return areas_; }
  engine::Ref<DecoArea> Area(int32_t id) const;
  bool IsLocked() const;
  bool IsFinish() const;
  void TryUnlock();

  // Return the point to build next: the one with the lowest suggestLevel. GetNormalSuggestNode leaves out those that
  // are paid for by videos.
  engine::Ref<DecoNode> GetNormalSuggestNode() const { return Suggest(false); }
  engine::Ref<DecoNode> GetSuggestNode() const { return Suggest(true); }
  int32_t GetCurrentStageId() const;  // where the player builds; decides how many passers-by come

  engine::Ref<StorageWorld> FindRecord() const;
  StorageWorld& Record() const;

 private:
  engine::Ref<DecoNode> Suggest(bool byVideo) const;
  const TableWorlds& row_;
  std::vector<engine::Own<DecoArea>> areas_;
};
