#include "lobby/story/story_sub_system.h"

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "engine/object/guard.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/story/story_view.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

GAME_SYSTEM(StorySubSystem);

namespace {

// If several rows have the same trigger, only the first one counts.
RowRef<Game::Story> FirstLine(StoryTrigger when, std::string_view param) {
  for (auto& row : GameConfigManager::Instance()->StoryList())
    if (row.TriggerPosition == int32_t(when) && row.TriggerParam == param) return &row;
  return {};
}

}  // namespace

Task<StorySubSystem::End> StorySubSystem::Play(StoryTrigger when, std::string param) {
  while (showing_) co_await NextFrame();
  if (!CanTriggerStory(when, param)) co_return {};
  const Game::Story first = *FirstLine(when, param);
  showing_ = true;
  Guard shown([this] { showing_ = false; });
  Completion<bool> over;
  UIViewSystem::Instance()->Open<UIStoryController>(std::make_shared<StoryViewParam>(first.Id, over));
  const bool told = co_await over;
  shown.Release();
  if (!told) co_return {};  // not told to its end: the story plays another time
  Finish(first);
  co_return {true, GuideSubSystem::Instance()->Trigger(GuideTrigger::StoryEnd, std::to_string(first.Id))};
}

void StorySubSystem::Finish(const Game::Story& first) {
  auto add = [](int32_t id) {
    auto& finished = GetStorage<StorageGlobal>().story.finishedStory;
    if (!finished.Contains(id)) finished.Add(id);
  };
  add(first.Id);
  // Once something is built, the story about its empty plot is out of date, so count it as finished, too.
  if (first.TriggerPosition == int32_t(StoryTrigger::FinshedNodeDecoration))
    if (auto tap = FirstLine(StoryTrigger::FirstClickNode, first.TriggerParam)) add(tap->Id);
}

bool StorySubSystem::CanTriggerStory(StoryTrigger when, std::string_view param) const {
  auto first = FirstLine(when, param);
  return first && !IsStoryFinished(first->Id);
}
bool StorySubSystem::IsStoryFinished(StoryTrigger when, std::string_view param) const {
  auto first = FirstLine(when, param);
  return first && IsStoryFinished(first->Id);
}
bool StorySubSystem::IsStoryFinished(int32_t storyId) const {
  return GetStorage<StorageGlobal>().story.finishedStory.Contains(storyId);
}
