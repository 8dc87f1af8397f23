#include "assets/hot_patch_manager.h"

#include "assets/resources.h"
#include "core/debug_util.h"

void HotPatchManager::Init() {
  auto list = LoadResource<engine::TextAsset>(engine::Format("{0}/{1}", ASSET_PATH, PATCH_LIST));
  if (!list) return;
  for (auto name : engine::Split(list->Text(), '\n', false)) DebugUtil::LogWarning("patch {0} is not run", name);
}
