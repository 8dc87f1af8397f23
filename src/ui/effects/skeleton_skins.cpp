#include "ui/effects/skeleton_skins.h"

#include "engine/data/text.h"

using namespace engine;

GAME_COMPONENT(SkeletonSkinSwitcherBehaviour);

void SkeletonSkinSwitcherBehaviour::OnEnabled() {
  std::vector<std::string> skins;
  for (auto skin : Split(*skinsToCombine, ',', false)) skins.emplace_back(Trim(skin));
  Ref<SkeletonGraphic> graphic = skeletonGraphic;
  if (!graphic || skins.empty()) return;
  graphic->pose.SetSkins(skins);
  graphic->pose.SetUpPose();
  graphic->pose.Advance(0);
}
