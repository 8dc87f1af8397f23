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
  // Tells the support which common question was asked, and marks its answer as read, also if the chat has been closed
  // by then. Returns the entry that follows the answer, 0: none.
  engine::Task<int32_t> ReportQuestion(int32_t question);
  std::string GetSubscribeEmailAddress() const;  // for answers by the support; empty: none

  bool IsShowRedTips() const;    // there is an unread answer
  void UpdateLastReadReplyAt();  // marks all messages as read
  void ShowUnread() const;
  // Fetches the messages again and marks answers to common questions as read. If a person has replied, too, everything
  // stays unread, because the open chat doesn't show that reply.
  engine::Task<> UpdateFaqReplayAt();

  std::shared_ptr<const wire::SListUserComplainMessage> MessageList;  // null before the first answer
  std::shared_ptr<const wire::UserComplainMessage> TempSendMessage;   // the last one sent

 private:
  uint64_t NewestUnread() const;  // 0: none
};

// Returns the text to show if the support didn't answer: whether the player or the server is offline.
const char* WhyNoSupport();

}  // namespace Vantor
namespace Gameplay {
using Vantor::ContactUsModel;
}
