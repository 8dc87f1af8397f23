#pragma once
#include "core/manager.h"
#include "engine/object/task.h"

// Deletes the player's account on request. Players ask for this in the settings. The server keeps the request, and when
// they are next at home, they confirm or cancel it.
class FAQModel : public Manager<FAQModel> {
 public:
  void AskForDeletion();
  void CheckDeleteAccount();  // if the server waits for a confirmation, asks the player for it

 private:
  engine::Task<> Request();
  engine::Task<> Check();
  engine::Task<> Answer(bool confirm);
  void OnClickYes() { Answer(true).Detach(); }
  void OnClickNo() { Answer(false).Detach(); }
};
