#pragma once
#include <memory>
#include <set>
#include <string>
#include "core/device/sdk_events.h"
#include "engine/object/task.h"
#include "engine/scene/node.h"

struct NoticeUIData;

// Handles the events of the services below the game: sends statistics, shows windows or leads back to the login. The
// root object carries it as long as the game runs.
class SDKEventsHandler : public engine::Component {
 public:
  void OnCreated() override;

 private:
  void Show(std::shared_ptr<NoticeUIData> notice);  // above everything
  // The player's save
  void OnProfileConflict(const SDKEvents::ProfileConflictEvent& conflict);
  void OnProfileReplaced(const SDKEvents::ProfileReplacedEvent& profile);
  void OnProfileFetched(const SDKEvents::ProfileFetchedEvent&);
  void OnProfileCreated(const SDKEvents::ProfileCreatedEvent&);
  void OnProfileResolved(const SDKEvents::ProfileResolvedEvent& conflict);
  void OnMarketingUpdated(const SDKEvents::StorageCommonMarketingUpdatedEvent&);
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
  void OnDeepLink(const SDKEvents::DeepLinkEvent& link);
  void OnPayment(const SDKEvents::UnfulfilledPaymentPending& payment);
  void OnSocket(const SDKEvents::SocketIOConnected& line);

  std::set<std::string> shown_;  // the texts of the open notices
};
