#pragma once
#include <string>
#include <vector>
#include "core/item_data.h"
#include "core/manager.h"
#include "engine/object/task.h"

// The letters that the game's operators send. Their rewards are granted when the server confirms a claim: exactly once,
// even if the game ends between the request and the answer.
class MailModel : public Manager<MailModel> {
 public:
  struct SystemMail {
    std::string id, title, message;  // in the player's language
    bool isPop = false;              // opens by itself when the player is home
    std::vector<ItemData> rewards;
  };
  void RequestMailList();
  bool Listed() const;                // false: the list must be requested again
  const SystemMail* PopMail() const;  // the first letter that waits; null if there is none
  const SystemMail* GetSystemMail(std::string_view id) const;
  int32_t GetMailsCount() const { return int32_t(mails_.size()); }
  // Returns true if the letter was claimed and its rewards were granted. Returns false if there is no such letter, or
  // if the server didn't confirm the claim; the letter is then still listed.
  engine::Task<bool> ClaimMail(std::string id);
  void ResetMail();  // forgets which letters were claimed; for developers
  void OnFrame(float delta) override;

 private:
  engine::Task<> List();
  engine::Task<> FinishClaims();
  void Done(const std::string& id, const std::vector<ItemData>& rewards);
  void NotifyRefresh() const;
  std::vector<SystemMail> mails_;
  float cooldown_ = 0;
  bool listed_ = false;
  uint64_t player_ = 0;   // the player to whom the letters belong
  std::string language_;  // of the letters
};
