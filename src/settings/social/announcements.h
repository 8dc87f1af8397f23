#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include "core/lobby_turn.h"
#include "core/manager.h"
#include "engine/object/task.h"

namespace engine {
class Texture;
}
namespace wire {
class Announcement;
}

// What the makers announce to those whom it concerns, such as a new version: a picture, a text, and the way to the
// store.
class NewEventModel : public Manager<NewEventModel> {
 public:
  engine::Task<bool> GetUpdateInfo();  // false: not asked again yet, or no answer
  bool GetOpenState() const;           // there is one for this player, it is due, and its picture is here
  bool Pop(LobbyTurn turn = {});
  void Debug_Show() { Show().Forget(); }  // for developers: asks at once, and shows whatever there is

 private:
  engine::Task<> Show();
  std::string GetCustomizeMsg() const;
  std::shared_ptr<engine::Texture> GetImageTexture2D() const;
  std::shared_ptr<const wire::Announcement> data_;  // none: there is none
  uint64_t lastPopWindowTime_ = 0;
};
