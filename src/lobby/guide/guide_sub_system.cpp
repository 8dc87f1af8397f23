#include "lobby/guide/guide_sub_system.h"

#include "core/composition.h"

using namespace engine;

GAME_SYSTEM(GuideSubSystem);

namespace {
auto& Conditions() {
  static auto* conditions = new std::map<std::string, bool (*)(), std::less<>>;
  return *conditions;
}
}  // namespace

bool RegisterGuideCondition(const char* name, bool (*holds)()) { return Conditions()[name] = holds, true; }

bool GuideSubSystem::Trigger(GuideTrigger, std::string_view, LobbyTurn) { return false; }
void GuideSubSystem::FinishCurrent(GuideTargetType) {}
bool GuideSubSystem::IsFinished(std::string_view) const { return true; }
bool GuideSubSystem::IsShowingGuide() const { return false; }
std::string GuideSubSystem::GetCurGuideId() const { return {}; }
void GuideSubSystem::ClearCacheFinishedGuide() {}

void GuideSubSystem::RegisterTarget(GuideTargetType type, Ref<Node> target, std::string_view param) {
  auto& list = targets_[{type, std::string(param)}];
  std::erase_if(list, [&](auto& node) { return !node || node == target; });
  list.push_back(target);
}
Ref<Node> GuideSubSystem::GetTarget(GuideTargetType type, std::string_view param) const {
  auto found = targets_.find({type, std::string(param)});
  if (found == targets_.end()) return nullptr;
  for (size_t i = found->second.size(); i-- > 0;)
    if (auto& node = found->second[i]; node && node->Active()) return node;
  return nullptr;
}
