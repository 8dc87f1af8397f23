#include <algorithm>

#include "core/debug_util.h"
#include "core/debug_values.h"
#include "core/game.h"
#include "decoration/manager.h"
#include "decoration/map/deco_map.h"
#include "decoration/map/deco_point.h"
#include "decoration/map/depth.h"
#include "decoration/map/ground.h"
#include "decoration/stories/story_executor.h"
#include "decoration/tables.h"
#include "engine/data/text.h"
#include "engine/draw/renderer.h"
#include "engine/object/log.h"
#include "engine/platform/platform.h"
#include "engine/scene/template.h"
#include "progress/home_param.h"
#include "storage/storage_manager.h"
#include "ui/scene_root.h"

namespace {

int32_t itemId = 1;

void Finish(DecoNode& node) {
  if (node.IsFinish()) return;
  node.Buy();
  auto& looks = node.Config().itemList;
  auto first = looks.empty() ? nullptr : node.Item(looks.front());
  if (first) first->Buy();
  node.ChangeItem(first ? first->Id() : -1);
  node.UnlockNextAfterFirstBuy();
}
// Finishes the first open area that still has something to build.
void FinishArea() {
  auto& home = *DecoManager::Instance();
  auto world = home.CurrentWorld();
  if (!world) return;
  for (auto& area : world->Areas()) {
    if (area->IsEmpty() || area->IsIsland() || !area->IsUnlock() || area->TryFinish()) continue;
    area->EachNode(Finish);
    break;
  }
  for (auto& row : DecorationConfigManager::Instance().AreaConfigList())
    if (auto area = home.FindArea(row.id)) area->TryFinish();
}
void ForgetTown() {
  Clear(GetStorage<StorageDecoration>());
  DecoManager::Instance()->LoadWorlds();
  if (Main::Game()->IsInDecoration()) GoHome(FsmStateType::Decoration);
}
void BuyLook() {
  if (auto item = DecoManager::Instance()->GetItem(itemId)) return item->Buy();
  DebugUtil::LogError("节点未获取到------------");
}
void ShowWorld(bool show) { SceneRoot::Instance().mRoot->SetActive(show); }

// Logs the map's drawing order, and the points that would leave the depth range of their area.
void LogMapOrder() {
  auto map = DecoMap::Instance();
  if (!map) return;
  namespace Depth = DecorationPropertyComponent;
  Depth::Renderers all, unbuilt;
  Depth::GenerateSortSpriteRenderer(*map->node(), all, unbuilt);
  for (auto& one : all)
    engine::Log(engine::Format("{0} {1}{2}", one->node()->WorldPosition().z, Depth::GetPath(*one->node()),
                               std::ranges::find(unbuilt, one) == unbuilt.end() ? "" : " (from the start)"));
  for (auto& area : map->World()->Areas()) {
    if (area->IsIsland()) continue;
    const auto anchor = Depth::ConvertBaseAnchorPosition(area->Id(), map->PlaceOf(*area) - MapGround::kLand);
    area->EachNode([&](DecoNode& node) {
      std::string error;
      auto point = map->Point(node.Id());
      if (point && !Depth::CheckAreaZ(area->Id(), Depth::ConvertBuildingZ(anchor, point->Foot().y), error))
        engine::Log(engine::Format("{0}: {1}", node.Id(), error));
    });
  }
}

void PlayStory() {
  auto map = DecoMap::Instance();
  auto story = map ? engine::Instantiate("Prefabs/Sample/Story", map->node()) : nullptr;
  if (!story) return;
  auto player = story->GetBelow<DecorationStoryExecutorComponent>();
  player->SetData(player->ParsePath(**player->PathRoot),
                  {story.get(), [story, still = map->Still()] { engine::Destroy(story); }});
}
void ShowRewardPoint() {
  if (auto map = DecoMap::Instance()) map->node()->GetOrAdd<RewardPointComponent>()->Init();
}

[[maybe_unused]] const bool added = AddDebugOptions(
    "[其它]装修",
    {Press("clearDecoStorage", "清空装修存档", 0, &ForgetTown),
     Press("unlockCurrentArea", "完成当前区域", 0, &FinishArea),
     Live("DecoItemId", "输入解锁的节点ID", 1, []() -> auto& { return itemId; }),
     Press("UnlockSpecialNode", "解锁装修节点", 0, &BuyLook),
     Press("ClaimDecoReward", "获取泳池派对", 0, [] { DecoManager::Instance()->RewardAreaTheme(3, 1); }),
     Press("LogMapOrder", "打印绘制顺序", 0, &LogMapOrder), Press("PlaySampleStory", "播放示例剧情", 0, &PlayStory),
     Press("ShowRewardPoint", "显示奖励点", 0, &ShowRewardPoint),
     Press("HideDecoWorld", "隐藏装修", 0, [] { ShowWorld(false); }),
     Press("ShowDecoWorld", "显示装修", 0, [] { ShowWorld(true); }),
     Press("SetFps30", "设置30帧", 0, [] { engine::Platform::Get().frameRate = 30; }),
     Press("SetFps60", "设置60帧", 0, [] { engine::Platform::Get().frameRate = 60; }),
     Live("SetRenderFrameInterval", "设置渲染帧率", 0, []() -> auto& { return engine::Renderer::frameInterval; })});

}  // namespace
