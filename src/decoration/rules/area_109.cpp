#include "decoration/rules/area_109.h"

#include "decoration/manager.h"
#include "lobby/story/story_sub_system.h"

bool CheckUnlock109AreaStory() {
  auto before = DecoManager::Instance()->FindArea(108);
  auto stories = StorySubSystem::Instance();
  if (!before || !before->IsFinish() || !stories->CanTriggerStory(StoryTrigger::UnlockNewArea, "109")) return false;
  stories->Play(StoryTrigger::UnlockNewArea, "109").Detach();
  return true;
}
void FixBug_AutoFinish109() {
  auto node = DecoManager::Instance()->FindNode(109001);
  auto item = node ? node->Item(1090011) : nullptr;
  if (!item) return;
  item->Buy();
  node->ChangeItem(item->Id());
  node->UnlockNextAfterFirstBuy();
  node->Area().TryFinish();
}
