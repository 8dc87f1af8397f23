#include "launch/invite_install_manager.h"

#include "core/composition.h"
#include "core/services/attribution_service.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "launch/account/account_manager.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(InviteInstallManager);

constexpr const char* deeplinkSceme = "brimwell1://";

void InviteInstallManager::Init() {
  AlreadyGetInviteCode = !GetStorage<StorageCommon>().inviteCode->empty();
  EventManager::Instance().Subscribe(this, &InviteInstallManager::OnAttributionChanged);
  Platform::Get().LinkOpened.Add({this, &InviteInstallManager::onDeepLinkActivated});
  if (!Platform::Get().launchLink.empty()) TakeFirstLink().Detach();
}
// Waits for a frame, because the account system starts after this one.
Task<> InviteInstallManager::TakeFirstLink() {
  co_await NextFrame();
  onDeepLinkActivated(Platform::Get().launchLink);
}
void InviteInstallManager::onDeepLinkActivated(std::string url) {
  if (url.find(deeplinkSceme) == url.npos) return;
  std::string code = Replace(url, deeplinkSceme, "");
  Take(code.substr(0, code.find('?')));
}
void InviteInstallManager::OnAttributionChanged(const SDKEvents::AdjustIdUpdatedEvent&) {
  Take(Attribution::Get().InviteCode());
}

void InviteInstallManager::Take(const std::string& code) {
  AlreadyGetInviteCode = true;
  auto& record = GetStorage<StorageCommon>().inviteCode;
  if (code.empty() || *record == code) return;
  record = code;
  AccountManager::Instance().RenewSession();
}
