#pragma once
#include <string>
#include <vector>
#include "core/item_data.h"
#include "core/manager.h"
#include "engine/object/task.h"

// The letters that the game's operators send. Those with rewards are paid by the server's answer: once, also when the
// game ends between the question and the answer.
class MailModel : public Manager<MailModel> {
 public:
  struct SystemMail {
    std::string id, title, message;  // in the player's language
    bool isPop = false;              // shows itself at home
    std::vector<ItemData> rewards;
  };
  void RequestMailList();
  bool Listed() const { return listed_; }  // false: it is to be asked again
  const SystemMail* PopMail() const;  // the first one that waits; none: there is none
  const SystemMail* GetSystemMail(std::string_view id) const;
  int32_t GetMailsCount() const { return int32_t(mails_.size()); }
  // True: it is his, and what it brought was granted. False: it still waits, the server couldn't be reached.
  engine::Task<bool> ClaimMail(std::string id);
  void ResetMail();  // as if none had ever been opened; for developers
  void OnFrame(float delta) override;

 private:
  engine::Task<> List();
  engine::Task<> FinishClaims();
  void Done(const std::string& id, const std::vector<ItemData>& rewards);
  void Tell() const;
  std::vector<SystemMail> mails_;
  float cooldown_ = 0;
  bool listed_ = false;
  uint64_t player_ = 0;  // whose letters they are
};
