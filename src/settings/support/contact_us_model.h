#pragma once
#include <memory>
#include <string>
#include "engine/object/task.h"

namespace wire {
class UserComplainMessage;
class SListUserComplainMessage;
}  // namespace wire

namespace Vantor {

// The player's messages to and from the support. The server stores them; the save knows which ones the player has read.
class ContactUsModel : public engine::Object {
 public:
  static ContactUsModel& Instance();
  engine::Task<bool> OnRequestMessageList();
  engine::Task<bool> SenMyMessage(std::string email, std::string text);  // adds the data that the support needs
  std::string GetSubscribeEmailAddress() const;                          // for answers by the support; empty: none

  bool IsShowRedTips() const;    // there is an unread answer
  void UpdateLastReadReplyAt();  // marks all messages as read
  void ShowUnread() const;
  engine::Task<> UpdateFaqReplayAt();  // fetches the messages again and marks them as read

  std::shared_ptr<const wire::SListUserComplainMessage> MessageList;  // null before the first answer
  std::shared_ptr<const wire::UserComplainMessage> TempSendMessage;   // the last one sent

 private:
  uint64_t NewestUnread() const;  // 0: none
};

}  // namespace Vantor
namespace Gameplay {
using Vantor::ContactUsModel;
}
