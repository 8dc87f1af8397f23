#pragma once
#include <string>
#include "core/subjects.h"
#include "engine/object/object.h"

class SocketIOManager;
struct StorageProfile;

// What the services below the game tell it over the EventManager.
namespace SDKEvents {

// The account
struct LoginEvent {};
struct AccountLoginOtherDeviceEvent {};
struct AdjustIdUpdatedEvent {};
struct ReauthFacebookDataAccessPopEvent {};
struct ReauthFacebookDataAccessSuccessEvent {};
struct ReauthFacebookDataAccessFailureEvent {};
struct ReauthFacebookAccessTokenComfirmEvent {};
struct ReauthFacebookAccessTokenPopEvent {};
struct ReauthFacebookAccessTokenSuccessEvent {};
struct ReauthFacebookAccessTokenFailureEvent {};

// The save
struct ProfileConflictEvent {  // the player has to choose between the device's progress and this one
  const StorageProfile& ServerProfile;
};
struct ProfileReplacedEvent {
  bool clear;  // the server's progress was taken, and it has no player
};
struct ProfileResolvedEvent {
  bool server;  // a conflict is over, and the server's progress was taken
};
struct ProfileFetchedEvent {};
struct ProfileCreatedEvent {};
struct StorageCommonMarketingUpdatedEvent {};
struct NativeVersionChanged {
  std::string OldVersion, NewVersion;  // version codes of the app
};

// Updates and downloads
enum class CheckUpdateEventType : int32_t { Start, Finish, Failure };
enum class AppUpdateResult : int32_t {
  Newest,
  Suggested,  // the player may go on
  Force,      // the player must update
};
struct CheckUpdateEvent {
  CheckUpdateEventType checkUpdateEventType = CheckUpdateEventType::Start;
  AppUpdateResult updateResult = AppUpdateResult::Newest;
  std::string errorNumber;
};
struct DownloadFileEvent {
  std::string name;
  std::string stage;  // "start", "finish", "failure", "timeout", "abort", each also with "head_"; "DiskFullException"
  int64_t bytesDownloaded = 0;
  std::string data;
};
struct DiskFullEvent {};
struct AssetCheckClearEvent {};  // the downloaded assets are about to be erased
struct ConfirmWindowEvent {      // something needs the player's word
  std::string DescString;
  engine::Callback<void()> OKCallback;
  std::string OKButtonText;
  bool HasCancelButton = false;
  engine::Callback<void()> CancelCallback;
  std::string CancelButtonText;
  bool HasCloseButton = false;
};

// The rest
struct AdsLoadFailEvent {};
struct IAPInitialized {};  // the store is open
struct ABTestRequestFinishEvent {
  bool success;
};
struct FirebaseInstanceIdReceived {
  std::string FirebaseInstanceId;  // the push token
};
struct DeepLinkEvent {
  std::string route, title, content;
  std::vector<std::pair<std::string, std::string>> rawData = {};  // all that the link says
};
struct UnfulfilledPaymentPending {
  std::string productId;  // paid for, not delivered yet
};
// A lasting line to the game server opens, ends, or could not be opened.
struct SocketIOConnected {
  SocketIOManager* Owner;
};
struct SocketIODisconnected {
  SocketIOManager* Owner;
};
struct SocketIOError {
  SocketIOManager* Owner;
  std::string Args;
};

}  // namespace SDKEvents
