#pragma once
#include <string>
#include "core/device/sdk_events.h"
#include "core/sub_system.h"
#include "engine/object/task.h"

// Remembers whose invitation brought the player. The code comes with a link, "brimwell1://CODE", or with the install,
// and is sent to the server with the next login.
class InviteInstallManager : public GlobalSystem<InviteInstallManager>, public IInitable {
 public:
  void Init() override;
  void onDeepLinkActivated(std::string url);
  bool AlreadyGetInviteCode = false;  // a source has answered, with or without a code

 private:
  void OnAttributionChanged(const SDKEvents::AdjustIdUpdatedEvent&);
  engine::Task<> TakeFirstLink();
  void Take(const std::string& code);
};
