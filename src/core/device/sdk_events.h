#pragma once
#include <string>
#include "core/subjects.h"
#include "engine/object/object.h"

class SocketIOManager;
struct StorageProfile;

// Messages that low-level services send to the game over the EventManager.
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
struct ProfileConflictEvent {  // the player must choose between the server's progress and this device's
  const StorageProfile& ServerProfile;
};
struct ProfileReplacedEvent {
  bool clear;  // true: the save that was taken from the server contains no player id
};
struct ProfileResolvedEvent {
  bool server;  // true: the conflict was settled in favour of the server's progress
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
  Suggested,  // optional: the player may continue without it
  Force,      // the player must update
};
struct CheckUpdateEvent {
  CheckUpdateEventType checkUpdateEventType = CheckUpdateEventType::Start;
  AppUpdateResult updateResult = AppUpdateResult::Newest;
  std::string errorNumber;
};
struct DownloadFileEvent {
  std::string name;
  std::string stage;  // "finish", "DiskFullException" or "IOException"
  int64_t bytesDownloaded = 0;
  std::string data;
};
struct DiskFullEvent {};
struct AssetCheckClearEvent {};  // developers have opened AssetCheck, which takes the game's place
struct ConfirmWindowEvent {
  std::string DescString;
  engine::Callback<void()> OKCallback;
  std::string OKButtonText;
  bool HasCancelButton = false;
  engine::Callback<void()> CancelCallback;
  std::string CancelButtonText;
  bool HasCloseButton = false;
};

// Everything else
struct AdsLoadFailEvent {};
struct IAPInitialized {};  // the store is available
struct ABTestRequestFinishEvent {
  bool success;
};
struct FirebaseInstanceIdReceived {
  std::string FirebaseInstanceId;  // the push token
};
struct DeepLinkEvent {
  std::string route, title, content;
  std::vector<std::pair<std::string, std::string>> rawData = {};  // all parameters of the link
};
struct UnfulfilledPaymentPending {
  std::string productId;  // paid, not delivered yet
};
// A persistent connection to the game server was opened, was closed, or could not be opened.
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
