#pragma once
#include <map>
#include "config/rows/t_match.h"
#include "config/table.h"
#include "core/sub_system.h"

// Tables of the triple match: its settings, its levels, and the items in them. Levels that are in no table are
// generated on the device. The player's A/B test group decides from which folder the tables come.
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
  // Generates the level if the table has no row for the player's group. isDynamicCfg returns true for such levels.
  RowRef<TMatch::Level> GetLevel(int levelId);
  bool isDynamicCfg(int levelId) { return !TableLevel(levelId); }
  RowRef<TMatch::Layout> GetLayout(int level, int layoutId);
  int32_t GetDifficulty(int levelId);  // TMatchDifficulty
  int32_t GetDifficulty();             // of the player's main level
  RowRef<TMatch::Item> GetItem(int id) { return Checked(item_).Find(&TMatch::Item::Id, id); }
  // The price of continuing a level, depending on how often this level has been continued already. Type: 1 out of time,
  // 2 the bar is full.
  RowRef<TMatch::Revive> GetRevive(int type, int times);

  enum class ItemColor : int32_t { None, Red, Purple, White, Orange, Yellow, Green, Brown, Blue, Black, Pink };

  // Returns what is wrong with a layout; empty if it is valid.
  static std::vector<std::string> LayoutFaults(const std::vector<TMatch::Layout>& LayoutList,
                                               const std::vector<TMatch::Item>& ItemList, int layoutId);
  static bool CheckLayoutValid(const std::vector<TMatch::Layout>& LayoutList, const std::vector<TMatch::Item>& ItemList,
                               int layoutId);  // logs the faults

  // --- generated levels
  struct TMacthDynamicCfg {
    TMatch::Level Level;
    TMatch::Layout NormalLayout;
    TMatch::Layout easyerLayout;
  };
  static constexpr int32_t TMatchDynamicNormalLayoutId = 2147483646;
  static constexpr int32_t TMatchDynamicEasyerLayoutId = 2147483645;
  // Returns the generated level. It stays the same for the whole run and, on this device, until it is won.
  const TMacthDynamicCfg& GetDynamicCfg(int levelId);
  void DeleteDynamicCfgCache(int levelId);  // called when the level is won

 private:
  // Makes the tables that differ between test groups be read again if the player's group has changed.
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

// The difficulty that adapts to how well the player does.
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
  RowRef<TMatch::Layout> GetLayout(int level);  // the first board if the table lacks the level

 private:
  Table<TMatch::Layout> layout_{"Configs/PVPConfig/layoutpvp"};
};
}  // namespace Config

namespace CommonUtils {
TMatchConfigManager::ItemColor GetItemColor(const TMatch::Item& row);  // the first colour that is set in the row
}

// The levels of events, and the special levels.
class TMatchActivityConfigManager : public GlobalSystem<TMatchActivityConfigManager> {
 public:
  const std::vector<TMatch::Layout>& LayoutList() { return layout_.Rows(); }
  RowRef<TMatch::Layout> GetLayout(int level) { return layout_.Find(&TMatch::Layout::Id, level); }

 private:
  Table<TMatch::Layout> layout_{"Configs/TMatchActivityConfig/layoutactivity"};
};

// How the player's skills are rated, and how levels change as a result.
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
