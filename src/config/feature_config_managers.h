/*
 * Gives each feature typed, read-only access to its own configuration tables. A manager holds one
 * Table per row type, built from a path, and its List methods hand out the rows by const
 * reference. Lookups return a RowRef, or a vector of them, that refers to a row in the table
 * instead of copying it; a single RowRef can be null and has to be tested before use. The managers
 * derived from GlobalSystem also need a GAME_SYSTEM line in the .cpp file, in the namespace of the
 * class. The other two are plain classes, created like any other object.
 */
#pragma once
#include "config/rows/collect_card.h"
#include "config/rows/crazy_box.h"
#include "config/rows/decoration_gift_pack.h"
#include "config/rows/flg.h"
#include "config/rows/game.h"
#include "config/rows/push_gift_pack.h"
#include "config/rows/screw_game.h"
#include "config/rows/tasks.h"
#include "config/rows/user_segmentation.h"
#include "config/table.h"
#include "core/sub_system.h"

// Tables that belong to one feature each.

// The touch-interaction game.
class FLGConfigManager : public GlobalSystem<FLGConfigManager> {
 public:
  // This returns a reference, as the other List methods do. Bind it with auto&, because plain auto
  // would copy the whole table.
  const std::vector<FLG::Level>& LevelList() { return level_.Rows(); }
  const std::vector<FLG::Group>& GroupList() { return group_.Rows(); }
  // StepNew and Step are separate row types with a table each. Nothing here merges them, so the
  // caller decides which one to read.
  const std::vector<FLG::StepNew>& StepNewList() { return stepNew_.Rows(); }
  const std::vector<FLG::Step>& StepList() { return step_.Rows(); }
  const std::vector<FLG::CustomerTimeLine>& CustomerTimeLineList() { return customerTimeLine_.Rows(); }
  const std::vector<FLG::Action>& ActionList() { return action_.Rows(); }

  // levelId is matched against Id, not against SubID, which GetNormalFirstLevel uses. Test the
  // result for null before reading it.
  RowRef<FLG::Level> GetLevel(int levelId) { return level_.Find(&FLG::Level::Id, levelId); }
  // Levels can share a type, so this returns a list. A type without levels gives an empty list,
  // and the caller needs no null test.
  std::vector<RowRef<FLG::Level>> GetLevels(int levelType) { return level_.All(&FLG::Level::LevelType, levelType); }
  RowRef<FLG::Level> GetNormalFirstLevel() {
    // Both conditions are needed: a row with SubID 1 and LevelType 2 is passed over, and so is one
    // with SubID 2 and LevelType 1.
    return level_.FindIf([](auto& row) { return row.SubID == 1 && row.LevelType == 1; });
  }

 private:
  // The path is plain text, so the compiler can't check that it belongs to the row type. Change
  // the two together. The last part of the path is the name of the row type in lower case, here
  // and in the other managers of this header.
  Table<FLG::Level> level_{"Configs/FLG/level"};
  Table<FLG::Group> group_{"Configs/FLG/group"};
  Table<FLG::StepNew> stepNew_{"Configs/FLG/stepnew"};
  Table<FLG::Step> step_{"Configs/FLG/step"};
  Table<FLG::CustomerTimeLine> customerTimeLine_{"Configs/FLG/customertimeline"};
  Table<FLG::Action> action_{"Configs/FLG/action"};
};

// The card album.
class CollectCardConfigManager : public GlobalSystem<CollectCardConfigManager> {
 public:
  // The result is a reference and not a RowRef, so a caller can't test it for a missing row. The
  // table is expected to have its one row of settings.
  const CollectCard::Global& GlobalConfig() { return global_.First(); }
  const std::vector<Card>& CardList() { return card_.Rows(); }
  // These are the groups of the album. FLG::Group is a different row type with the same short
  // name, so keep the namespace when using either.
  const std::vector<CollectCard::Group>& GroupList() { return group_.Rows(); }
  const std::vector<Drop>& DropList() { return drop_.Rows(); }

  RowRef<Card> GetCardById(int id) { return card_.Find(&Card::Id, id); }
  // Locked cards are included, because the player's level isn't checked here. GetAllCardByType
  // does leave them out.
  std::vector<RowRef<Card>> GetAllCardByGroup(int groupId) { return card_.All(&Card::GroupId, groupId); }
  // This searches by Id, while CardUnlock takes the group by its position. The two agree only as
  // long as the table lists the Ids 1, 2, 3 and so on without a gap: GroupId 3 makes CardUnlock
  // read the third row, whatever its Id is.
  RowRef<CollectCard::Group> GetGroupById(int id) { return group_.Find(&CollectCard::Group::Id, id); }
  bool CardUnlock(const Card& card);  // true if the player's main level has unlocked the card's group
  // Returns the unlocked cards of one type, without those in exceptList. The default excludes
  // nothing. The result depends on the player's main level at the time of the call, so a stored
  // list can be out of date after the player advances.
  std::vector<RowRef<Card>> GetAllCardByType(int cardType, const std::vector<RowRef<Card>>& exceptList = {});

 private:
  Table<CollectCard::Global> global_{"Configs/CollectCard/global"};
  Table<Card> card_{"Configs/CollectCard/card"};
  // The order of these rows matters, since CardUnlock uses GroupId - 1 as an index. Add new groups
  // at the end; a row inserted in the middle would shift the unlock levels of the cards behind it.
  Table<CollectCard::Group> group_{"Configs/CollectCard/group"};
  Table<Drop> drop_{"Configs/CollectCard/drop"};
};

// Tables of the screw game. They are handed out as they are, except for the level chests, which
// also have a lookup by position.
class ScrewGameConfigManager : public GlobalSystem<ScrewGameConfigManager> {
 public:
  const ScrewGame::Global& GlobalConfig() { return global_.First(); }
  const std::vector<ScrewLevels>& ScrewLevelsList() { return screwLevels_.Rows(); }
  // The loop levels are a table of their own and aren't part of ScrewLevelsList. Choosing between
  // the two is left to the caller.
  const std::vector<ScrewLoopLevels>& ScrewLoopLevelsList() { return screwLoopLevels_.Rows(); }
  const std::vector<ScrewFeatureUnlockInfo>& ScrewFeatureUnlockInfoList() { return screwFeatureUnlockInfo_.Rows(); }
  const std::vector<ScrewLevelChest>& ScrewLevelChestList() { return screwLevelChest_.Rows(); }
  const std::vector<ScrewWeeklyChallenge>& ScrewWeeklyChallengeList() { return screwWeeklyChallenge_.Rows(); }
  const std::vector<ScrewWeeklyChallengeReward>& ScrewWeeklyChallengeRewardList() {
    return screwWeeklyChallengeReward_.Rows();
  }
  const std::vector<ScrewGame::ScrewReviveGiftPack>& ScrewReviveGiftPackList() { return screwReviveGiftPack_.Rows(); }
  const std::vector<ScrewIceBreak>& ScrewIceBreakList() { return screwIceBreak_.Rows(); }

  // curIndex is a position in the table, counted from 0, and not an id. Past the end the last row
  // is used, so the chests don't run out when the player gets further than the table does.
  RowRef<ScrewLevelChest> GetLevelChestReward(int curIndex) { return screwLevelChest_.AtOrLast(curIndex); }

 private:
  Table<ScrewGame::Global> global_{"Configs/ScrewGame/global"};
  Table<ScrewLevels> screwLevels_{"Configs/ScrewGame/screwlevels"};
  Table<ScrewLoopLevels> screwLoopLevels_{"Configs/ScrewGame/screwlooplevels"};
  Table<ScrewFeatureUnlockInfo> screwFeatureUnlockInfo_{"Configs/ScrewGame/screwfeatureunlockinfo"};
  Table<ScrewLevelChest> screwLevelChest_{"Configs/ScrewGame/screwlevelchest"};
  Table<ScrewWeeklyChallenge> screwWeeklyChallenge_{"Configs/ScrewGame/screwweeklychallenge"};
  Table<ScrewWeeklyChallengeReward> screwWeeklyChallengeReward_{"Configs/ScrewGame/screwweeklychallengereward"};
  Table<ScrewGame::ScrewReviveGiftPack> screwReviveGiftPack_{"Configs/ScrewGame/screwrevivegiftpack"};
  Table<ScrewIceBreak> screwIceBreak_{"Configs/ScrewGame/screwicebreak"};
};

// Tables of the game tasks: categories, task types and the tasks themselves. Only the types have a
// lookup; for the others the caller goes through the list.
class GameTaskConfigManager : public GlobalSystem<GameTaskConfigManager> {
 public:
  const std::vector<Category>& CategoryList() { return category_.Rows(); }
  const std::vector<GameTask::TaskType>& TaskTypeList() { return taskType_.Rows(); }
  const std::vector<GameTask::Task>& TaskList() { return task_.Rows(); }
  // The argument is compared with the Id of the TaskType row, so pass the number of a type and not
  // the id of a task.
  RowRef<GameTask::TaskType> GetTypeConfig(int type) { return taskType_.Find(&GameTask::TaskType::Id, type); }

 private:
  Table<Category> category_{"Configs/GameTask/category"};
  Table<GameTask::TaskType> taskType_{"Configs/GameTask/tasktype"};
  Table<GameTask::Task> task_{"Configs/GameTask/task"};
};

// Not a singleton: the controller of the daily tasks owns it.
class DailyTaskConfigManager {
 public:
  // The rows are read through the tables inside this object. Don't keep the reference longer than
  // the object that owns the manager.
  const std::vector<DailyTask::Base>& BaseList() { return base_.Rows(); }
  const std::vector<DailyTask::Target>& TargetList() { return target_.Rows(); }
  const std::vector<Newbie>& NewbieList() { return newbie_.Rows(); }
  const std::vector<Normal>& NormalList() { return normal_.Rows(); }
  const std::vector<Honor>& HonorList() { return honor_.Rows(); }
  const std::vector<TargetLimit>& TargetLimitList() { return targetLimit_.Rows(); }
  const std::vector<DifficultyDraw>& DifficultyDrawList() { return difficultyDraw_.Rows(); }
  // Honor and HonorReward are two tables, and this class doesn't link their rows. The same goes
  // for the newbie, normal and weekly rewards below.
  const std::vector<HonorReward>& HonorRewardList() { return honorReward_.Rows(); }
  const std::vector<NewbieNormalReward>& NewbieNormalRewardList() { return newbieNormalReward_.Rows(); }
  const std::vector<WeeklyReward>& WeeklyRewardList() { return weeklyReward_.Rows(); }

 private:
  // Each object of this class has its own set of Table members, unlike the managers that exist
  // once for the whole game.
  Table<DailyTask::Base> base_{"Configs/DailyTask/base"};
  Table<DailyTask::Target> target_{"Configs/DailyTask/target"};
  Table<Newbie> newbie_{"Configs/DailyTask/newbie"};
  Table<Normal> normal_{"Configs/DailyTask/normal"};
  Table<Honor> honor_{"Configs/DailyTask/honor"};
  Table<TargetLimit> targetLimit_{"Configs/DailyTask/targetlimit"};
  Table<DifficultyDraw> difficultyDraw_{"Configs/DailyTask/difficultydraw"};
  Table<HonorReward> honorReward_{"Configs/DailyTask/honorreward"};
  Table<NewbieNormalReward> newbieNormalReward_{"Configs/DailyTask/newbienormalreward"};
  Table<WeeklyReward> weeklyReward_{"Configs/DailyTask/weeklyreward"};
};

// Unused: the crazy box reads these tables itself.
class CrazyBoxConfigManager {
 public:
  const std::vector<Round>& RoundList() { return round_.Rows(); }
  const std::vector<CrazyBox::TaskPool>& TaskPoolList() { return taskPool_.Rows(); }
  const std::vector<CrazyBox::Reward>& RewardList() { return reward_.Rows(); }

 private:
  Table<Round> round_{"Configs/CrazyBox/round"};
  Table<CrazyBox::TaskPool> taskPool_{"Configs/CrazyBox/taskpool"};
  Table<CrazyBox::Reward> reward_{"Configs/CrazyBox/reward"};
};

// The start gift pack and the beginner gift pack.
class ComGameSystemConfigManager : public GlobalSystem<ComGameSystemConfigManager> {
 public:
  const std::vector<StartGiftPack>& StartGiftPackList() { return startGiftPack_.Rows(); }
  const std::vector<BeginnerGiftPack>& BeginnerGiftPackList() { return beginnerGiftPack_.Rows(); }

 private:
  // The folder is ComGameSystem. GameSystem, without the prefix, is another folder, which
  // GameSystemConfigManager reads.
  Table<StartGiftPack> startGiftPack_{"Configs/ComGameSystem/startgiftpack"};
  Table<BeginnerGiftPack> beginnerGiftPack_{"Configs/ComGameSystem/beginnergiftpack"};
};

// Tables of the push gift pack. Grades are compared by their GradeNum, so the rows may stand in
// any order.
class PushGiftPackConfigManager : public GlobalSystem<PushGiftPackConfigManager> {
 public:
  const std::vector<PushGiftPack::Base>& BaseList() { return base_.Rows(); }
  const std::vector<PushGiftPack::Grade>& GradeList() { return grade_.Rows(); }
  // Returns null if the table has no grades. With the GradeNum values 1, 3, 3 it returns the
  // second row.
  RowRef<PushGiftPack::Grade> GetMaxGrade();  // the most expensive one; the first if several are equal

 private:
  Table<PushGiftPack::Base> base_{"Configs/PushGiftPack/base"};
  Table<PushGiftPack::Grade> grade_{"Configs/PushGiftPack/grade"};
};

// Tables for sorting players into segments. This class only supplies the rows; it doesn't evaluate
// a rule or pick a segment.
class UserSegmentationConfigManager : public GlobalSystem<UserSegmentationConfigManager> {
 public:
  const std::vector<UserSegmentation::Base>& BaseList() { return base_.Rows(); }
  const std::vector<UserSegmentation::Preset>& PresetList() { return preset_.Rows(); }
  const std::vector<UserSegmentation::BasicRules>& BasicRulesList() { return basicRules_.Rows(); }
  const std::vector<UserSegmentation::BehavioralRules>& BehavioralRulesList() { return behavioralRules_.Rows(); }
  const std::vector<UserSegmentation::Mapping>& MappingList() { return mapping_.Rows(); }

 private:
  Table<UserSegmentation::Base> base_{"Configs/UserSegmentation/base"};
  Table<UserSegmentation::Preset> preset_{"Configs/UserSegmentation/preset"};
  Table<UserSegmentation::BasicRules> basicRules_{"Configs/UserSegmentation/basicrules"};
  Table<UserSegmentation::BehavioralRules> behavioralRules_{"Configs/UserSegmentation/behavioralrules"};
  Table<UserSegmentation::Mapping> mapping_{"Configs/UserSegmentation/mapping"};
};

namespace Config {

// The gift pack of the home world.
class DecorationGiftPackConfigManager : public GlobalSystem<DecorationGiftPackConfigManager> {
 public:
  // Outside this namespace the class has to be written as Config::DecorationGiftPackConfigManager.
  const std::vector<DecorationGiftPack::Base>& BaseList() { return base_.Rows(); }
  const std::vector<DecorationGiftPack::Turn>& TurnList() { return turn_.Rows(); }
  const std::vector<DecorationGiftPack::DecorationPool>& DecorationPoolList() { return decorationPool_.Rows(); }
  const std::vector<DecorationGiftPack::PayReward>& PayRewardList() { return payReward_.Rows(); }

 private:
  // This Base is one of several row types of that name, as DailyTask, PushGiftPack and
  // UserSegmentation have their own. The namespace tells them apart.
  Table<DecorationGiftPack::Base> base_{"Configs/DecorationGiftPack/base"};
  Table<DecorationGiftPack::Turn> turn_{"Configs/DecorationGiftPack/turn"};
  Table<DecorationGiftPack::DecorationPool> decorationPool_{"Configs/DecorationGiftPack/decorationpool"};
  Table<DecorationGiftPack::PayReward> payReward_{"Configs/DecorationGiftPack/payreward"};
};

}  // namespace Config
