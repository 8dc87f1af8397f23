#pragma once
#include "core/manager.h"
#include "engine/object/task.h"

// The player may have his account deleted. He asks for it in the settings; the server keeps the wish, and when he is at
// home again he confirms it or takes it back.
class FAQModel : public Manager<FAQModel> {
 public:
  void AskForDeletion();
  void CheckDeleteAccount();  // whether the server waits for his word

 private:
  engine::Task<> Request();
  engine::Task<> Check();
  engine::Task<> Answer(bool confirm);
  void OnClickYes() { Answer(true).Forget(); }
  void OnClickNo() { Answer(false).Forget(); }
};
