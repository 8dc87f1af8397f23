#pragma once
#include <memory>
#include <string>
#include <vector>
#include "core/manager.h"
#include "engine/object/callback.h"

namespace wire {
class UserComplainMessage;
class SListUserComplainMessage;
}  // namespace wire

namespace Gameplay {

// Messages between the player and the support. The help desk has a model of its own; this one stands ready.
class ContactUsModel : public engine::Object {
 public:
  static ContactUsModel& Instance();
  void GetMessageList(engine::Callback<void()> resultCB, engine::Callback<void()> errorCB);
  void SenMyMessage(const std::string& message, engine::Callback<void()> resultCB, engine::Callback<void()> errorCB);

  std::shared_ptr<const wire::SListUserComplainMessage> MessageList;  // none before the first answer
  std::shared_ptr<const wire::UserComplainMessage> TempSendMessage;   // the last one sent
};

}  // namespace Gameplay
