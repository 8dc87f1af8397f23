/*
 * Answers lookups in the match, duel and evaluation tables, and checks layouts for mistakes. The
 * table lookups of TMatchConfigManager go through Checked, which first runs CheckABChange, so they
 * use the folder of the player's current test group. A level without a row for the player's user
 * group comes from GetDynamicCfg, and its two layouts are reached through reserved ids instead of
 * the layout table. LayoutFaults works on the lists handed to it and touches none of this state.
 */
#include "config/t_match_config_manager.h"

#include <algorithm>

#include "core/composition.h"
#include "core/services/currency_service.h"
#include "core/services/level_groups_service.h"
#include "engine/data/text.h"
#include "engine/object/log.h"

using namespace engine;

GAME_SYSTEM(TMatchConfigManager);
GAME_SYSTEM(TMatchActivityConfigManager);
GAME_SYSTEM(EvaluationSystemConfigManager);
namespace Config {
GAME_SYSTEM(DynamicConfigManager);
GAME_SYSTEM(PVPConfigManager);
}  // namespace Config

// Runs on each access through Checked, so it returns at once while the folder stays the same. A
// move resets neither groupId_ nor the generated levels in dynamicCfgs_.
void TMatchConfigManager::CheckABChange() {
  std::string_view folder = LevelGroups::Get().TableFolder();
  if (folder.empty()) folder = "TMatchConfig";
  if (folder == abPath_) return;
  abPath_ = folder;
  Log("level tables come from " + abPath_);
  level_.MoveTo("Configs/" + abPath_ + "/level");
  layout_.MoveTo("Configs/" + abPath_ + "/layout");
  layoutDesign_.MoveTo("Configs/" + abPath_ + "/layoutdesign");
  // The other tables are the same in all folders. They keep their rows if they have been read, or else are read from
  // the new folder.
  auto follow = [&](auto& table, const char* name) {
    if (!table.IsRead()) table.MoveTo("Configs/" + abPath_ + "/" + name);
  };
  follow(global_, "global");
  follow(item_, "item");
  follow(layoutGroupDesign_, "layoutgroupdesign");
  follow(targetDesign_, "targetdesign");
  follow(revive_, "revive");
}

int32_t TMatchConfigManager::GetGroupId() {
  if (groupId_ == -1) groupId_ = LevelGroups::Get().LevelUserGroup();
  return groupId_;
}

// Both the id and the group have to match. A level that has rows for other groups only gives null
// here, and so counts as a generated one.
RowRef<TMatch::Level> TMatchConfigManager::TableLevel(int levelId) {
  return Checked(level_).FindIf(
      [&](auto& row) { return row.LevelId == levelId && row.LevelUserGroup == GetGroupId(); });
}
RowRef<TMatch::Level> TMatchConfigManager::GetLevel(int levelId) {
  auto level = TableLevel(levelId);
  return level ? level : &GetDynamicCfg(levelId).Level;
}
RowRef<TMatch::Layout> TMatchConfigManager::GetLayout(int level, int layoutId) {
  // The reserved ids are tested before the table, and only they use the level, because all
  // generated levels share these two ids.
  if (layoutId == TMatchDynamicNormalLayoutId) return &GetDynamicCfg(level).NormalLayout;
  if (layoutId == TMatchDynamicEasyerLayoutId) return &GetDynamicCfg(level).easyerLayout;
  return Checked(layout_).Find(&TMatch::Layout::Id, layoutId);
}
int32_t TMatchConfigManager::GetDifficulty(int levelId) {
  // GetLevel generates a level that the table lacks, so merely asking for a difficulty can create
  // and save one.
  auto layout = GetLayout(levelId, GetLevel(levelId)->LayoutId);
  return layout ? layout->DifficultyMark : 1;
}
int32_t TMatchConfigManager::GetDifficulty() { return GetDifficulty(Currency::Get().MainLevel()); }

// Searches from the back, so the rows of each type have to be in ascending order of Times. With
// rows for 0, 1 and 3, a count of 2 gives the row for 1, and 10 gives the row for 3. Null if no
// row of the type is that low.
RowRef<TMatch::Revive> TMatchConfigManager::GetRevive(int type, int times) {
  auto& rows = ReviveList();
  auto row = std::find_if(rows.rbegin(), rows.rend(), [&](auto& r) { return r.Type == type && r.Times <= times; });
  return row == rows.rend() ? nullptr : &*row;
}

TMatchConfigManager::ItemColor CommonUtils::GetItemColor(const TMatch::Item& item) {
  // The order has to be that of ItemColor, because the position plus 1 becomes the enum value:
  // IsWhite is at position 2 and gives 3, White. Only a flag of exactly 1 counts.
  const int32_t flags[] = {item.IsRed,   item.IsPurple, item.IsWhite, item.IsOrange, item.IsYellow,
                           item.IsGreen, item.IsBrown,  item.IsBlue,  item.IsBlack,  item.IsPink};
  auto at = std::find(std::begin(flags), std::end(flags), 1);
  return at == std::end(flags) ? TMatchConfigManager::ItemColor::None
                               : TMatchConfigManager::ItemColor(at - std::begin(flags) + 1);
}

// A fault in the sizes or counts ends the check at once with one message. Missing or clashing
// items are collected, so those can give several.
std::vector<std::string> TMatchConfigManager::LayoutFaults(const std::vector<TMatch::Layout>& LayoutList,
                                                           const std::vector<TMatch::Item>& ItemList, int layoutId) {
  auto layout = std::find_if(LayoutList.begin(), LayoutList.end(), [&](auto& l) { return l.Id == layoutId; });
  if (layout == LayoutList.end()) return {Format("layout : {0} can not find", layoutId)};

  // Items vanish in threes, so any count that isn't a multiple of three could never be cleared.
  auto odd = [](const std::vector<int32_t>& counts, bool noneAllowed) {
    // Returns an iterator into the list itself, from which the caller works out the index: for 3,
    // 6, 4 it is 2. A 0 is bad only if noneAllowed is false.
    return std::find_if(counts.begin(), counts.end(), [&](int32_t c) { return c % 3 || (!noneAllowed && !c); });
  };
  auto& targets = layout->TargetItemId;
  auto& targetCounts = layout->TargetItemCnt;
  if (targets.size() != targetCounts.size())
    return {Format("layout : {0} TargetItemId.size != TargetItemCnt.size", layoutId)};
  if (auto c = odd(targetCounts, false); c != targetCounts.end())
    return {Format("layout : {0} TargetItemCnt index {1}, value is {2}", layoutId, c - targetCounts.begin(), *c)};
  for (size_t i = 0; i < targets.size(); ++i)
    if (std::find(targets.begin(), targets.begin() + ptrdiff_t(i), targets[i]) != targets.begin() + ptrdiff_t(i))
      return {Format("layout : {0} TargetItemId has same value!", layoutId)};
  if (layout->NormalItemId.size() != layout->NormalItemCnt.size())
    return {Format("layout : {0} NormalItemId.size != NormalItemCnt.size", layoutId)};
  if (auto c = odd(layout->NormalItemCnt, true); c != layout->NormalItemCnt.end())
    return {
        Format("layout : {0} NormalItemCnt index {1}, value is {2}", layoutId, c - layout->NormalItemCnt.begin(), *c)};
  // Type 2 is what generated demon levels get. For other types, only the ids of the random items
  // are checked, further below.
  if (layout->LevelType == 2) {
    size_t count = layout->RandomItemId.size();
    if (layout->RandomItemCnt.size() != count || layout->RandomItemCntRange.size() != count ||
        layout->RandomItemMustHold.size() != count)
      return {
          Format("layout : {0} RandomItemId.size != RandomItemCnt.size ||"
                 "RandomItemId.size != RandomItemCntRange.size ||RandomItemId.size != RandomItemMustHold.size ||",
                 layoutId)};
    // A maximum of 5 with 4 ids is a fault. The size is made signed so that a negative maximum
    // isn't compared as a huge unsigned number.
    if (int64_t(count) < layout->RandomItemIdCntMax)
      return {Format("layout : {0} RandomItemIdCntMax > RandomItemId.Count", layoutId)};
    if (auto c = odd(layout->RandomItemCnt, true); c != layout->RandomItemCnt.end())
      return {Format("layout : {0} RandomItemCnt index {1}, value is {2}", layoutId, c - layout->RandomItemCnt.begin(),
                     *c)};
  }

  std::vector<std::string> faults;
  auto missing = [&](const std::vector<int32_t>& ids, const char* column) {
    for (int32_t id : ids)
      if (std::none_of(ItemList.begin(), ItemList.end(), [&](auto& item) { return item.Id == id; }))
        faults.push_back(Format("layout : {0} {1} : {2} can not find in items", layoutId, column, id));
  };
  missing(targets, "TargetItemId");
  missing(layout->NormalItemId, "NormalItemId");
  missing(layout->RandomItemId, "RandomItemId");
  if (!faults.empty()) return faults;
  for (int32_t id : targets) {
    auto among = [&](const std::vector<int32_t>& ids, const char* column) {
      if (std::find(ids.begin(), ids.end(), id) != ids.end())
        faults.push_back(Format("layout : {0} TargetItemId : {1} should not exist in {2}", layoutId, id, column));
    };
    among(layout->NormalItemId, "NormalItemId");
    among(layout->RandomItemId, "RandomItemId");
  }
  return faults;
}
bool TMatchConfigManager::CheckLayoutValid(const std::vector<TMatch::Layout>& LayoutList,
                                           const std::vector<TMatch::Item>& ItemList, int layoutId) {
  auto faults = LayoutFaults(LayoutList, ItemList, layoutId);
  for (auto& fault : faults) LogFault(fault);
  return faults.empty();
}

RowRef<TMatch::Layout> Config::PVPConfigManager::GetLayout(int level) {
  if (auto layout = layout_.Find(&TMatch::Layout::Id, level)) return layout;
  LogFault(Format("there is no duel level {0}", level));
  return layout_.At(0);
}

RowRef<EvaluationSystem::LevelType> EvaluationSystemConfigManager::GetLevelType(int levelId, int evaluationTypeMark) {
  return levelType_.FindIf([&](auto& row) {
    // Both ends belong to the range: 10 to 20 takes in levels 10 and 20. The size is tested first,
    // so a row with fewer than two numbers is passed over.
    return row.EvaluationTypeMark == evaluationTypeMark && row.LevelRange.size() > 1 && row.LevelRange[0] <= levelId &&
           levelId <= row.LevelRange[1];
  });
}
