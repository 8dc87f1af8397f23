#pragma once
#include "config/rows/make_up.h"
#include "config/rows/mini_cooking.h"
#include "config/rows/mini_games.h"
#include "config/rows/plot.h"
#include "config/table.h"
#include "core/sub_system.h"
#include "engine/data/sort.h"

// What all mini-games share: their order in the hub, and the rules by which replayed levels bring avatars.
class LittleGameCommonConfigManager : public GlobalSystem<LittleGameCommonConfigManager> {
 public:
  const std::vector<LittleGameCommon::DropRule>& DropRuleList() { return dropRule_.Rows(); }
  const std::vector<LittleGameCommon::LittleGameOrder>& LittleGameOrderList() { return littleGameOrder_.Rows(); }

  RowRef<LittleGameCommon::DropRule> GetRuleCfg(int getTimes);  // the last row if none has this count
  int32_t GetOrderByGameType(int gameType);                     // 0 if the table lacks the game
  int32_t GetFirstSelectGroupId(int gameType);                  // 1 if the table lacks the game

 private:
  Table<LittleGameCommon::DropRule> dropRule_{"Configs/LittleGameCommon/droprule"};
  Table<LittleGameCommon::LittleGameOrder> littleGameOrder_{"Configs/LittleGameCommon/littlegameorder"};
};

namespace Config {

// A mini-game whose levels are all in one table. It shows them on a normal tab and a VIP tab.
template <class Manager, class Row>
class LevelConfigManager : public GlobalSystem<Manager> {
 public:
  const std::vector<Row>& LevelList() { return level_.Rows(); }
  RowRef<Row> GetLevel(int levelId) {
    return level_.FindIf([&](const Row& row) { return row.Id == levelId; });
  }
  std::vector<RowRef<Row>> GetLevels(int levelType) {  // in play order
    auto levels = level_.AllIf([&](const Row& row) { return row.LevelType == levelType; });
    engine::StableSort(levels, [](auto& a, auto& b) { return a->SortId < b->SortId; });
    return levels;
  }

 protected:
  explicit LevelConfigManager(std::string address) : level_(std::move(address)) {}
  Table<Row> level_;
};

struct OneLineConfigManager : LevelConfigManager<OneLineConfigManager, OneLine::Level> {
  OneLineConfigManager() : LevelConfigManager("Configs/OneLine/level") {}
};
struct FindFriendConfigManager : LevelConfigManager<FindFriendConfigManager, FindFriend::Level> {
  FindFriendConfigManager() : LevelConfigManager("Configs/FindFriend/level") {}
};
struct PipeConfigManager : LevelConfigManager<PipeConfigManager, Pipe::Level> {
  PipeConfigManager() : LevelConfigManager("Configs/Pipe/level") {}
};
struct LineDianDianConfigManager : LevelConfigManager<LineDianDianConfigManager, LineDianDian::Level> {
  LineDianDianConfigManager() : LevelConfigManager("Configs/LineDianDian/level") {}
};

// ResourceId of a level is the id of its kitchen (LevelConfig). The ids of devices and tasks are kitchen * 100 + n.
class MiniCookingConfigManager : public LevelConfigManager<MiniCookingConfigManager, MiniCooking::Level> {
 public:
  MiniCookingConfigManager() : LevelConfigManager("Configs/MiniCooking/level") {}
  const std::vector<MiniCooking::LevelConfig>& LevelConfigList() { return levelConfig_.Rows(); }
  const std::vector<MiniCooking::DeviceUpgrade>& DeviceUpgradeList() { return deviceUpgrade_.Rows(); }
  const std::vector<MiniCooking::Task>& TaskList() { return task_.Rows(); }
  const std::vector<MiniCooking::Audio>& AudioList() { return audio_.Rows(); }

  RowRef<MiniCooking::LevelConfig> GetLevelConfig(int levelResId) {
    return levelConfig_.Find(&MiniCooking::LevelConfig::Id, levelResId);
  }
  RowRef<MiniCooking::DeviceUpgrade> GetDevice(int deviceId) {
    return deviceUpgrade_.Find(&MiniCooking::DeviceUpgrade::Id, deviceId);
  }
  std::vector<RowRef<MiniCooking::DeviceUpgrade>> GetLevelUpgrades(int levelResId) {
    return deviceUpgrade_.AllIf([&](auto& row) { return row.Id / 100 == levelResId; });
  }

 private:
  Table<MiniCooking::LevelConfig> levelConfig_{"Configs/MiniCooking/levelconfig"};
  Table<MiniCooking::DeviceUpgrade> deviceUpgrade_{"Configs/MiniCooking/deviceupgrade"};
  Table<MiniCooking::Task> task_{"Configs/MiniCooking/task"};
  Table<MiniCooking::Audio> audio_{"Configs/MiniCooking/audio"};
};

// Each level refers to a game, and each game has groups of steps. The main groups are done one after another.
class MakeUpConfigManager : public GlobalSystem<MakeUpConfigManager> {
 public:
  const std::vector<::MakeUp::Level>& LevelList() { return level_.Rows(); }
  const std::vector<MakeUp::Game>& GameList() { return game_.Rows(); }
  const std::vector<MakeUp::Group>& GroupList() { return group_.Rows(); }
  const std::vector<::MakeUp::Step>& StepList() { return step_.Rows(); }
  const std::vector<::MakeUp::Talk>& TalkList() { return talk_.Rows(); }

  RowRef<::MakeUp::Level> GetLevel(int levelId) { return level_.Find(&::MakeUp::Level::Id, levelId); }
  std::vector<RowRef<::MakeUp::Level>> GetLevels(int levelType) {  // in the order of the table
    return level_.All(&::MakeUp::Level::LevelType, levelType);
  }
  RowRef<MakeUp::Game> GetGameCfg(int levelId);
  RowRef<MakeUp::Group> GetGroup(int groupId) { return group_.Find(&MakeUp::Group::Id, groupId); }
  RowRef<::MakeUp::Step> GetStep(int stepId) { return step_.Find(&::MakeUp::Step::Id, stepId); }
  RowRef<::MakeUp::Talk> GetTalk(int talkId) { return talk_.Find(&::MakeUp::Talk::Id, talkId); }
  bool IsLastGroupInLevel(int groupId);
  std::vector<RowRef<MakeUp::Game>> GetAllGameCfgByRes(std::string_view res);

  // --- not used yet
  int32_t GetLevelIdByGroup(int groupId);  // 1 if it is no level's main group
  bool IsFirstGroupInLevel(int groupId);
  // Returns the effects that are visible until the steps of this main group, and of those after it, are done. Empty if
  // one of the groups is missing.
  std::vector<std::string> GetGroupAllFx(int groupId);
  // Returns the skins that the character wears before anything is done: the base skin, then those of each step, the
  // last step first.
  std::vector<std::string> GetRoleAllSkins(int GameCfgId);

 private:
  RowRef<MakeUp::Game> GameOfMainGroup(int groupId);  // the first game with this main group

  Table<::MakeUp::Level> level_{"Configs/MakeUp/level"};
  Table<MakeUp::Game> game_{"Configs/MakeUp/game"};
  Table<MakeUp::Group> group_{"Configs/MakeUp/group"};
  Table<::MakeUp::Step> step_{"Configs/MakeUp/step"};
  Table<::MakeUp::Talk> talk_{"Configs/MakeUp/talk"};
};

class PlotConfigManager : public GlobalSystem<PlotConfigManager> {
 public:
  const std::vector<Plot::Chapter>& ChapterList() { return chapter_.Rows(); }
  const std::vector<Plot::Selection>& SelectionList() { return selection_.Rows(); }
  const std::vector<Plot::Level>& LevelList() { return level_.Rows(); }
  const std::vector<Plot::AsmrLevelConfig>& AsmrLevelConfigList() { return asmrLevelConfig_.Rows(); }
  const std::vector<Plot::AsmrGroupConfig>& AsmrGroupConfigList() { return asmrGroupConfig_.Rows(); }
  const std::vector<Plot::AsmrStepConfig>& AsmrStepConfigList() { return asmrStepConfig_.Rows(); }

 private:
  Table<Plot::Chapter> chapter_{"Configs/Plot/chapter"};
  Table<Plot::Selection> selection_{"Configs/Plot/selection"};
  Table<Plot::Level> level_{"Configs/Plot/level"};
  Table<Plot::AsmrLevelConfig> asmrLevelConfig_{"Configs/Plot/asmrlevelconfig"};
  Table<Plot::AsmrGroupConfig> asmrGroupConfig_{"Configs/Plot/asmrgroupconfig"};
  Table<Plot::AsmrStepConfig> asmrStepConfig_{"Configs/Plot/asmrstepconfig"};
};

}  // namespace Config
