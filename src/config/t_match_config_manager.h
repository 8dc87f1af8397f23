#pragma once
#include <map>
#include "config/rows/t_match.h"
#include "config/table.h"
#include "core/sub_system.h"

// The triple match: its numbers, its levels, what lies in them, and levels made up on the device for all that no table
// has. A player's test group decides from which folder the tables come.
class TMatchConfigManager : public GlobalSystem<TMatchConfigManager> {
 public:
  const TMatch::Global& GlobalConfig() { return Checked(global_).First(); }
  const std::vector<TMatch::Level>& LevelList() { return Checked(level_).Rows(); }
  const std::vector<TMatch::Item>& ItemList() { return Checked(item_).Rows(); }
  const std::vector<TMatch::Layout>& LayoutList() { return Checked(layout_).Rows(); }
  const std::vector<TMatch::LayoutDesign>& LayoutDesignList() { return Checked(layoutDesign_).Rows(); }
  const std::vector<TMatch::LayoutGroupDesign>& LayoutGroupDesignList() { return Checked(layoutGroupDesign_).Rows(); }
  const std::vector<TMatch::TargetDesign>& TargetDesignList() { return Checked(targetDesign_).Rows(); }
  const std::vector<TMatch::Revive>& ReviveList() { return Checked(revive_).Rows(); }

  int32_t GetGroupId();  // the player's level user group, the same for the whole run
  // Made up when the table has no row for the player's group; isDynamicCfg tells.
  RowRef<TMatch::Level> GetLevel(int levelId);
  bool isDynamicCfg(int levelId) { return !TableLevel(levelId); }
  RowRef<TMatch::Layout> GetLayout(int level, int layoutId);
  int32_t GetDifficulty(int levelId);  // 1 normal, 2 hard, 3 demon
  int32_t GetDifficulty();             // of the player's main level
  RowRef<TMatch::Item> GetItem(int id) { return Checked(item_).Find(&TMatch::Item::Id, id); }
  // What going on costs after so many times in this level. Type: 1 out of time, 2 the bar is full.
  RowRef<TMatch::Revive> GetRevive(int type, int times);

  enum class ItemColor : int32_t { None, Red, Purple, White, Orange, Yellow, Green, Brown, Blue, Black, Pink };

  // What is wrong with a layout; empty when it is sound.
  static std::vector<std::string> LayoutFaults(const std::vector<TMatch::Layout>& LayoutList,
                                               const std::vector<TMatch::Item>& ItemList, int layoutId);
  static bool CheckLayoutValid(const std::vector<TMatch::Layout>& LayoutList, const std::vector<TMatch::Item>& ItemList,
                               int layoutId);  // logs the faults

  // --- levels that are made up
  struct TMacthDynamicCfg {
    TMatch::Level Level;
    TMatch::Layout NormalLayout;
    TMatch::Layout easyerLayout;
  };
  static constexpr int32_t TMatchDynamicNormalLayoutId = 2147483646;
  static constexpr int32_t TMatchDynamicEasyerLayoutId = 2147483645;
  // The same for the whole run, and on this device until the level is won.
  const TMacthDynamicCfg& GetDynamicCfg(int levelId);
  void DeleteDynamicCfgCache(int levelId);  // when it is won

 private:
  // The tables that differ between test groups are read anew when the player's group has changed.
  void CheckABChange();
  template <class Row>
  Table<Row>& Checked(Table<Row>& table) {
    CheckABChange();
    return table;
  }
  RowRef<TMatch::Level> TableLevel(int levelId);

  Table<TMatch::Global> global_{"Configs/TMatchConfig/global"};
  Table<TMatch::Level> level_{"Configs/TMatchConfig/level"};
  Table<TMatch::Item> item_{"Configs/TMatchConfig/item"};
  Table<TMatch::Layout> layout_{"Configs/TMatchConfig/layout"};
  Table<TMatch::LayoutDesign> layoutDesign_{"Configs/TMatchConfig/layoutdesign"};
  Table<TMatch::LayoutGroupDesign> layoutGroupDesign_{"Configs/TMatchConfig/layoutgroupdesign"};
  Table<TMatch::TargetDesign> targetDesign_{"Configs/TMatchConfig/targetdesign"};
  Table<TMatch::Revive> revive_{"Configs/TMatchConfig/revive"};
  std::string abPath_ = "TMatchConfig";
  int32_t groupId_ = -1;
  std::map<int32_t, TMacthDynamicCfg> dynamicCfgs_;
};

// The difficulty that follows the player's fortune.
namespace Config {
class DynamicConfigManager : public GlobalSystem<DynamicConfigManager> {
 public:
  const std::vector<Dynamic::PauseCoefficient>& PauseCoefficientList() { return pauseCoefficient_.Rows(); }
  const std::vector<Dynamic::ReserveCoefficient>& ReserveCoefficientList() { return reserveCoefficient_.Rows(); }
  const std::vector<Dynamic::TargetPool>& TargetPoolList() { return targetPool_.Rows(); }

 private:
  Table<Dynamic::PauseCoefficient> pauseCoefficient_{"Configs/TMatchDynamic/pausecoefficient"};
  Table<Dynamic::ReserveCoefficient> reserveCoefficient_{"Configs/TMatchDynamic/reservecoefficient"};
  Table<Dynamic::TargetPool> targetPool_{"Configs/TMatchDynamic/targetpool"};
};

// The boards of the duel.
class PVPConfigManager : public GlobalSystem<PVPConfigManager> {
 public:
  const std::vector<TMatch::Layout>& LayoutList() { return layout_.Rows(); }
  RowRef<TMatch::Layout> GetLayout(int level);  // the first board for a level that the table doesn't know

 private:
  Table<TMatch::Layout> layout_{"Configs/PVPConfig/layoutpvp"};
};
}  // namespace Config

namespace CommonUtils {
TMatchConfigManager::ItemColor GetItemColor(const TMatch::Item& row);  // the first that it has
}

// The levels played inside events.
class TMatchActivityConfigManager : public GlobalSystem<TMatchActivityConfigManager> {
 public:
  const std::vector<TMatch::Layout>& LayoutList() { return layout_.Rows(); }
  RowRef<TMatch::Layout> GetLayout(int level) { return layout_.Find(&TMatch::Layout::Id, level); }

 private:
  Table<TMatch::Layout> layout_{"Configs/TMatchActivityConfig/layoutactivity"};
};

// How a player's strengths are judged, and what follows for the levels.
class EvaluationSystemConfigManager : public GlobalSystem<EvaluationSystemConfigManager> {
 public:
  const EvaluationSystem::Global& GlobalConfig() { return global_.First(); }
  const std::vector<EvaluationSystem::LevelType>& LevelTypeList() { return levelType_.Rows(); }
  const std::vector<EvaluationSystem::InitialLevel>& InitialLevelList() { return initialLevel_.Rows(); }
  RowRef<EvaluationSystem::InitialLevel> GetInitialLevelConfig() { return initialLevel_.At(0); }
  RowRef<EvaluationSystem::LevelType> GetLevelType(int levelId, int evaluationTypeMark);

 private:
  Table<EvaluationSystem::Global> global_{"Configs/TMatchEvaluation/global"};
  Table<EvaluationSystem::LevelType> levelType_{"Configs/TMatchEvaluation/leveltype"};
  Table<EvaluationSystem::InitialLevel> initialLevel_{"Configs/TMatchEvaluation/initiallevel"};
};
