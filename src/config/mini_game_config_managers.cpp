#include "config/mini_game_config_managers.h"

#include "core/composition.h"

#include <algorithm>

GAME_SYSTEM(LittleGameCommonConfigManager);
namespace Config {
GAME_SYSTEM(OneLineConfigManager);
GAME_SYSTEM(FindFriendConfigManager);
GAME_SYSTEM(PipeConfigManager);
GAME_SYSTEM(LineDianDianConfigManager);
GAME_SYSTEM(MiniCookingConfigManager);
GAME_SYSTEM(MakeUpConfigManager);
GAME_SYSTEM(PlotConfigManager);
}  // namespace Config

RowRef<LittleGameCommon::DropRule> LittleGameCommonConfigManager::GetRuleCfg(int getTimes) {
  auto rule = dropRule_.Find(&LittleGameCommon::DropRule::GetTimes, getTimes);
  return rule || DropRuleList().empty() ? rule : &DropRuleList().back();
}
int32_t LittleGameCommonConfigManager::GetOrderByGameType(int gameType) {
  auto row = littleGameOrder_.Find(&LittleGameCommon::LittleGameOrder::GameType, gameType);
  return row ? row->Order : 0;
}
int32_t LittleGameCommonConfigManager::GetFirstSelectGroupId(int gameType) {
  auto row = littleGameOrder_.Find(&LittleGameCommon::LittleGameOrder::GameType, gameType);
  return row ? row->FirstSelectGroup : 1;
}

namespace Config {
namespace {
bool Has(const std::vector<int32_t>& list, int32_t value) {
  return std::find(list.begin(), list.end(), value) != list.end();
}
}  // namespace

RowRef<MakeUp::Game> MakeUpConfigManager::GetGameCfg(int levelId) {
  auto level = GetLevel(levelId);
  return level ? game_.Find(&MakeUp::Game::Id, level->GameId) : nullptr;
}
std::vector<RowRef<MakeUp::Game>> MakeUpConfigManager::GetAllGameCfgByRes(std::string_view res) {
  return game_.AllIf([&](auto& row) { return row.Resource == res; });
}
RowRef<MakeUp::Game> MakeUpConfigManager::GameOfMainGroup(int groupId) {
  return game_.FindIf([&](auto& game) { return Has(game.MainGroupIds, groupId); });
}

int32_t MakeUpConfigManager::GetLevelIdByGroup(int groupId) {
  for (auto& game : GameList())
    if (Has(game.MainGroupIds, groupId))
      if (auto level = level_.Find(&::MakeUp::Level::GameId, game.Id)) return level->Id;
  return 1;
}
bool MakeUpConfigManager::IsFirstGroupInLevel(int groupId) {
  return bool(
      game_.FindIf([&](auto& game) { return !game.MainGroupIds.empty() && game.MainGroupIds.front() == groupId; }));
}
bool MakeUpConfigManager::IsLastGroupInLevel(int groupId) {
  auto game = GameOfMainGroup(groupId);
  return game &&
         std::find(game->MainGroupIds.begin(), game->MainGroupIds.end(), groupId) + 1 == game->MainGroupIds.end();
}

std::vector<std::string> MakeUpConfigManager::GetGroupAllFx(int groupId) {
  std::vector<std::string> effects;
  auto game = GameOfMainGroup(groupId);
  if (!game) return effects;
  auto& groups = game->MainGroupIds;
  for (auto id = std::find(groups.begin(), groups.end(), groupId); id != groups.end(); ++id) {
    auto group = GetGroup(*id);
    if (!group) return {};
    for (int32_t stepId : group->StepIds)
      if (auto step = GetStep(stepId); step && !step->FxName.empty()) effects.push_back(step->FxName);
  }
  return effects;
}
std::vector<std::string> MakeUpConfigManager::GetRoleAllSkins(int GameCfgId) {
  auto game = game_.Find(&MakeUp::Game::Id, GameCfgId);
  if (!game) return {};
  std::vector<std::string> skins{game->BaseSkin};
  for (auto id = game->GroupIds.rbegin(); id != game->GroupIds.rend(); ++id)
    if (auto group = GetGroup(*id))
      for (auto stepId = group->StepIds.rbegin(); stepId != group->StepIds.rend(); ++stepId)
        if (auto step = GetStep(*stepId)) skins.insert(skins.end(), step->DeleteSkin.begin(), step->DeleteSkin.end());
  return skins;
}

}  // namespace Config
