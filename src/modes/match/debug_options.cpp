#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/debug_values.h"
#include "engine/data/preferences.h"
#include "engine/draw/mesh.h"
#include "engine/files/files.h"
#include "engine/platform/platform.h"
#include "modes/match/board/board.h"
#include "modes/match/difficulty/dynamic_model.h"
#include "modes/match/difficulty/evaluation_model.h"
#include "modes/match/level/match.h"
#include "modes/match/revive_gift_pack.h"
#include "modes/match/screens/main_screen.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_system.h"

using namespace engine;

namespace {

// --- generated levels

// Writes one line of JSON for each level, to a file in the player's data folder.
void WriteLevels() {
  int32_t first = 0, last = 0;
  ParseNumber(ShowDebugOption("LevelId1"), first);
  ParseNumber(ShowDebugOption("LevelId2"), last);
  std::string text;
  for (int32_t level = first; level <= last; ++level) {
    TMatchConfigManager::Instance()->GetDynamicCfg(level);  // stores it as one line of JSON
    text += Preferences::Get().GetText(Format("TMacthCacheDynamicCfg{0}", level)) + '\n';
  }
  const std::string folder = Platform::Get().dataFolder + "/DynamicCfg";
  MakeFolder(folder);
  ReplaceFile(Format("{0}/config{1}->{2}.txt", folder, first, last), text);
}
void FlyClock() {
  auto from = UITMatchMainController::GetCollectTopView(), to = UITMatchMainController::GetTimeTopView();
  if (from && to) FlySystem::Instance().ShowClockFlyEffect(from->WorldPosition().xy(), to->WorldPosition().xy());
}

[[maybe_unused]] const bool levels =
    AddDebugOptions("[常用]关卡相关", {Press("GenerateDynamicCfg", "生成动态关卡配置", 0, &WriteLevels),
                                       Press("ExcuteGetDynamicLayout", "获取动态调整难度后的layout", 0,
                                             [] { DynamicModel::Instance()->GetCurrentDynamicLayout(); }),
                                       Press("TestClockFly", "时钟动效测试", 0, &FlyClock)});

// --- the toys' colours

constexpr float kSaturation = 0.92f;  // looks like the game
float saturation = kSaturation, contrast = 1.12f;

void Paint() {
  auto match = Match::Current();
  if (!match) return;
  for (auto& toy : match->GetBoard().Toys())
    if (auto renderer = toy->node()->GetBelow<MeshRenderer>()) {
      renderer->look.saturation = saturation / kSaturation;
      renderer->look.contrast = contrast;
    }
}
template <float& value>
void Set(float to) {
  value = to;
  Paint();
}

[[maybe_unused]] const bool colours = AddDebugOptions(
    "[其它]渲染", {Value(
                       "Saturation", "饱和度值", 0, [] { return saturation; }, [](float to) { Set<saturation>(to); }),
                   Press("SaturationAdd", "饱和度+0.01f", 0, [] { Set<saturation>(saturation + 0.01f); }),
                   Press("SaturationReduce", "饱和度-0.01f", 0, [] { Set<saturation>(saturation - 0.01f); }),
                   Press("SaturationResetToDefault", "饱和度重置为默认值", 0, [] { Set<saturation>(kSaturation); }),
                   Value(
                       "Contrast", "对比度值", 0, [] { return contrast; }, [](float to) { Set<contrast>(to); }),
                   Press("ContrastAdd", "对比度+0.01f", 0, [] { Set<contrast>(contrast + 0.01f); }),
                   Press("ContrastReduce", "对比度-0.01f", 0, [] { Set<contrast>(contrast - 0.01f); }),
                   Press("ContrastResetToDefault", "对比度重置为默认值", 0, [] { Set<contrast>(1); })});

// --- the revive pack

StorageReviveGiftPack& Pack() { return GetStorage<StorageGlobal>().reviveGiftPack; }

[[maybe_unused]] const bool revive = AddDebugOptions(
    "[其它]复活礼包",
    {Press("ClearReviveGiftPackStorage", "清除存档", 0, [] { Clear(Pack()); }),
     Press("ClearReviveGiftPackCD", "清除展示冷却", 0, [] { Pack().lastShowTime = 0; }),
     Press("UpReviveGiftPackLevel", "升档", 0, [] { ReviveGiftPackController::Instance()->CheckUpBuyLevel(); }),
     Press("DownReviveGiftPackLevel", "降档", 0, [] {
       Pack().notBuyTimes = GameConfigManager::Instance()->GlobalConfig().LowerRevivePackNotBuyTime;
       ReviveGiftPackController::Instance()->CheckDownBuyLevel();
     })});

}  // namespace
