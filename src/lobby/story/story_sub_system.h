#pragma once
#include <string>
#include "config/rows/game.h"
#include "config/table.h"
#include "core/enums/guide.h"
#include "core/sub_system.h"
#include "engine/object/task.h"

// Dialogues of the town's inhabitants, which play once at their point of the game: rows of Configs/Game/story, each of
// which names the next.
class StorySubSystem : public GlobalSystem<StorySubSystem>, public IInitable {
 public:
  struct End {
    bool played = false, guideBegan = false;
  };
  engine::Task<End> Play(StoryTrigger when, std::string param);  // at once when there is none
  bool CanTriggerStory(StoryTrigger when, std::string_view param) const;
  bool IsStoryFinished(StoryTrigger when, std::string_view param) const;
  bool IsStoryFinished(int32_t storyId) const;
  bool IsShowing() const { return showing_; }

 private:
  void Finish(const Game::Story& first);
  bool showing_ = false;
};
