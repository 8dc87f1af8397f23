#include "lobby/story/story_sub_system.h"

#include "core/composition.h"

GAME_SYSTEM(StorySubSystem);

engine::Task<StorySubSystem::End> StorySubSystem::Play(StoryTrigger, std::string) { co_return {}; }
bool StorySubSystem::CanTriggerStory(StoryTrigger, std::string_view) const { return false; }
bool StorySubSystem::IsStoryFinished(StoryTrigger, std::string_view) const { return true; }
bool StorySubSystem::IsShowing() const { return false; }
