#pragma once
#include <string>
#include "config/rows/game.h"
#include "config/table.h"
#include "core/enums/guide.h"
#include "core/sub_system.h"
#include "engine/object/task.h"

// Dialogues between the town's inhabitants. Each plays once, when the game reaches its trigger. Every line is a row of
// Configs/Game/story, which names the next line.
class StorySubSystem : public GlobalSystem<StorySubSystem>, public IInitable {
 public:
  struct End {
    bool played = false, guideBegan = false;
  };
  engine::Task<End> Play(StoryTrigger when, std::string param);  // ends with the story; immediately if there is none
  bool CanTriggerStory(StoryTrigger when, std::string_view param) const;
  bool IsStoryFinished(StoryTrigger when, std::string_view param) const;
  bool IsStoryFinished(int32_t storyId) const;
  bool IsShowing() const { return showing_; }

 private:
  void Finish(const Game::Story& first);
  bool showing_ = false;
};
