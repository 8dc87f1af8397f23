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

// Announcements of the developers for some of the players, such as a new version: a picture, a text, and a button that
// leads to the store.
class NewEventModel : public Manager<NewEventModel> {
 public:
  engine::Task<bool> GetUpdateInfo();  // false: too early to ask again, or no answer
  bool GetOpenState() const;           // true: one for this player is due, and its picture was downloaded
  bool Pop(LobbyTurn turn = {});
  void Debug_Show() { Show().Detach(); }  // for developers: asks at once, and shows whatever there is

 private:
  engine::Task<> Show();
  std::string GetCustomizeMsg() const;
  std::shared_ptr<engine::Texture> GetImageTexture2D() const;
  std::shared_ptr<const wire::Announcement> data_;  // null: there is none
  uint64_t lastPopWindowTime_ = 0;
};
