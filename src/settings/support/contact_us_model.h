#pragma once
#include <memory>
#include <string>
#include "engine/object/task.h"

namespace wire {
class UserComplainMessage;
class SListUserComplainMessage;
}  // namespace wire

namespace Vantor {

// The player's thread with the support. The server keeps it; the save knows how far he has read.
class ContactUsModel : public engine::Object {
 public:
  static ContactUsModel& Instance();
  engine::Task<bool> OnRequestMessageList();
  engine::Task<bool> SenMyMessage(std::string email, std::string text);  // with what the support needs to know
  std::string GetSubscribeEmailAddress() const;                          // to which it can answer; empty: none

  bool IsShowRedTips() const;    // an answer that he hasn't seen
  void UpdateLastReadReplyAt();  // all of the thread counts as read
  void ShowUnread() const;
  engine::Task<> UpdateFaqReplayAt();  // the same once it was fetched anew

  std::shared_ptr<const wire::SListUserComplainMessage> MessageList;  // none before the first answer
  std::shared_ptr<const wire::UserComplainMessage> TempSendMessage;   // the last one sent

 private:
  uint64_t NewestUnread() const;  // 0: none
};

}  // namespace Vantor
namespace Gameplay {
using Vantor::ContactUsModel;
}
