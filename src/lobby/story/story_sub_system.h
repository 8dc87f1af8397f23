#pragma once
#include <string>
#include "core/enums/guide.h"
#include "core/sub_system.h"

// Dialogues of the town's inhabitants, which play once at their point of the game.
class StorySubSystem : public GlobalSystem<StorySubSystem>, public IInitable {
 public:
  struct End {
    bool played = false, guideBegan = false;
  };
  void Init() override {}
  void Release() override {}
  engine::Task<End> Play(StoryTrigger when, std::string param);  // at once when there is none
  bool CanTriggerStory(StoryTrigger when, std::string_view param) const;
  bool IsStoryFinished(StoryTrigger when, std::string_view param) const;
  bool IsShowing() const;
};
