#pragma once
#include <memory>
#include "core/sdk_events.h"
#include "engine/object/task.h"
#include "engine/scene/node.h"

struct NoticeUIData;
struct StorageProfile;

// Hears what the services below the game tell, and turns it into statistics, windows and ways back to the login. The
// root object carries it for the whole run.
class SDKEventsHandler : public engine::Component {
 public:
  void OnCreated() override;

 private:
  // The store
  void OnProfileConflict(const StorageProfile& server);
  void OnProfileReplaced(bool clear);
  void OnProfileFetched();
  void OnProfileCreated();
  void OnProfileResolved(bool server);
  void OnMarketingUpdated();
  // The account
  void OnLogin(const SDKEvents::LoginEvent&);
  void OnOtherDevice(const SDKEvents::AccountLoginOtherDeviceEvent&);
  void OnTokenToConfirm(const SDKEvents::ReauthFacebookAccessTokenComfirmEvent&);
  // Updates and downloads
  void OnCheckUpdate(const SDKEvents::CheckUpdateEvent& check);
  engine::Task<> AskAgain(SDKEvents::CheckUpdateEvent check);
  void OnDownload(const SDKEvents::DownloadFileEvent& file);
  void OnDiskFull(const SDKEvents::DiskFullEvent&);
  void OnAssetsCleared(const SDKEvents::AssetCheckClearEvent&);
  void OnConfirm(const SDKEvents::ConfirmWindowEvent& question);
  // The rest
  void OnDeepLink(const SDKEvents::DeepLinkEvent& link);
  void OnPayment(const SDKEvents::UnfulfilledPaymentPending& payment);
  void OnSocket(const SDKEvents::SocketIOConnected& line);
};
