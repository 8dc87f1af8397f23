#include "launch/sdk_events_handler.h"

#include "config/localization_manager.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/game.h"
#include "core/services/account_service.h"
#include "core/services/analytics_service.h"
#include "core/settings/configuration_controller.h"
#include "core/time/timers.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "launch/session_service.h"
#include "net/api_manager.h"
#include "net/socket_io_manager.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/audio/common_set_model.h"
#include "ui/global.h"
#include "ui/notices/notice.h"
#include "ui/scene_root.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;
using namespace SDKEvents;

GAME_COMPONENT(SDKEventsHandler);

namespace {

struct DownloadStage {
  std::string_view stage;
  BiUtil::GameEventType event;
  bool head;
  std::string_view data = {};  // replaces the file's own data, if set
};
constexpr DownloadStage kStages[] = {
    {"start", BiUtil::GameEventDownloadStart, false},
    {"head_start", BiUtil::GameEventDownloadStart, true},
    {"finish", BiUtil::GameEventDownloadFinish, false},
    {"head_finish", BiUtil::GameEventDownloadFinish, true},
    {"failure", BiUtil::GameEventDownloadFailure, false},
    {"head_failure", BiUtil::GameEventDownloadFailure, true},
    {"timeout", BiUtil::GameEventDownloadFailure, false, "timeout"},
    {"head_timeout", BiUtil::GameEventDownloadFailure, true, "timeout"},
    {"abort", BiUtil::GameEventDownloadFailure, true, "abort"},
    {"head_abort", BiUtil::GameEventDownloadFailure, true, "abort"},
};
constexpr int32_t kDownloadsAreOver = 1000;  // ms without another finished download

constexpr std::string_view kNotificationLine = "/api/notification/socket.io/";

bool IsIn(std::initializer_list<FsmStateType> states) {
  auto game = Main::Game();
  for (auto state : states)
    if (game && game->IsIn(state)) return true;
  return false;
}

// Makes a notice with the default title, an OK button and a close button.
std::shared_ptr<NoticeUIData> Say(std::string text) {
  auto notice = std::make_shared<NoticeUIData>();
  notice->DescString = std::move(text);
  return notice;
}

}  // namespace

void SDKEventsHandler::OnCreated() {
  auto& services = EventManager::Instance();
  services.Subscribe(this, &SDKEventsHandler::OnProfileConflict);
  services.Subscribe(this, &SDKEventsHandler::OnProfileReplaced);
  services.Subscribe(this, &SDKEventsHandler::OnProfileFetched);
  services.Subscribe(this, &SDKEventsHandler::OnProfileCreated);
  services.Subscribe(this, &SDKEventsHandler::OnProfileResolved);
  services.Subscribe(this, &SDKEventsHandler::OnMarketingUpdated);
  services.Subscribe(this, &SDKEventsHandler::OnLogin);
  services.Subscribe(this, &SDKEventsHandler::OnOtherDevice);
  services.Subscribe(this, &SDKEventsHandler::OnTokenToConfirm);
  services.Subscribe(this, &SDKEventsHandler::OnCheckUpdate);
  services.Subscribe(this, &SDKEventsHandler::OnDownload);
  services.Subscribe(this, &SDKEventsHandler::OnDiskFull);
  services.Subscribe(this, &SDKEventsHandler::OnAssetsCleared);
  services.Subscribe(this, &SDKEventsHandler::OnConfirm);
  services.Subscribe(this, &SDKEventsHandler::OnDeepLink);
  services.Subscribe(this, &SDKEventsHandler::OnPayment);
  services.Subscribe(this, &SDKEventsHandler::OnSocket);
}

// Shows a notice, unless it is already open: a full disk, for example, ends many downloads at once.
void SDKEventsHandler::Show(std::shared_ptr<NoticeUIData> notice) {
  const std::string text = notice->DescString;
  if (!shown_.insert(text).second) return;
  notice->CloseCallback = {this, [this, text, closed = notice->CloseCallback] {
                             shown_.erase(text);
                             closed();
                           }};
  CommonUtils::OpenCommonConfirmWindow(std::move(notice), true);
}

void SDKEventsHandler::OnProfileConflict(const ProfileConflictEvent& conflict) {
  BiUtil::SendGameEvent(BiUtil::GameEventChooseProfilePop);
  Preferences::Get().SetInt(SessionService::kChoosing, 1);
  Session::Get().ChooseProgress(conflict.ServerProfile);
}
void SDKEventsHandler::OnProfileReplaced(const ProfileReplacedEvent& profile) {
  if (IsIn({FsmStateType::Launch, FsmStateType::Login})) return;  // the player is on the way to the login anyway
  if (profile.clear) return Session::Get().BackToLogin();
  auto notice = Say("&key.UI_profile_force_use_server_profile_desc");
  notice->HasCloseButton = false;
  notice->IsLockSystemBack = true;
  notice->OKCallback = {this, [] {
                          LocalizationManager::Instance().MatchLanguage();  // the server's save has its own language
                          Session::Get().BackToLogin();
                        }};
  Show(notice);
}
void SDKEventsHandler::OnProfileFetched(const ProfileFetchedEvent&) {
  BiUtil::SendGameEvent(BiUtil::GameEventGetProfileFinish);
  Preferences::Get().Delete(SessionService::kChoosing);
  CommonSetModel::Instance().Init();
}
void SDKEventsHandler::OnProfileCreated(const ProfileCreatedEvent&) {
  BiUtil::SendGameEvent(BiUtil::GameEventFteCreateProfileSuccess);
}
void SDKEventsHandler::OnProfileResolved(const ProfileResolvedEvent& conflict) {
  BiUtil::SendGameEvent(BiUtil::GameEventResolveProfile, conflict.server ? "True" : "False");
  Preferences::Get().Delete(SessionService::kChoosing);
  if (conflict.server) LocalizationManager::Instance().MatchLanguage();  // that save has its own language
  CommonSetModel::Instance().Init();
}
void SDKEventsHandler::OnMarketingUpdated(const StorageCommonMarketingUpdatedEvent&) {
  if (Account::Get().HasLogin()) Session::Get().RefreshMarketing();
}

void SDKEventsHandler::OnLogin(const LoginEvent&) { BiUtil::SendGameEvent(BiUtil::GameEventFteConnectSeverSuccess); }
void SDKEventsHandler::OnOtherDevice(const AccountLoginOtherDeviceEvent&) {
  if (Session::Get().TakeDeletionConfirmed()) return;
  Session::Get().SetChoosing(true);
  auto notice = Say("&key.UI_errmsg_duplicate_login_native");
  notice->TitleString = "&key.UI_common_box_tittle";
  notice->HasCloseButton = false;
  notice->OKCallback = {this, [] {
                          if (IsIn({FsmStateType::Decoration, FsmStateType::TripleMatch})) Session::Get().BackToLogin();
                        }};
  // Called however the window closes. Until then, no choice of progress is offered.
  notice->CloseCallback = {this, [] { Session::Get().SetChoosing(false); }};
  Show(notice);
}
void SDKEventsHandler::OnTokenToConfirm(const ReauthFacebookAccessTokenComfirmEvent&) {
  auto notice = Say("&key.UI_fb_accesstoken_ru_pwchange_text");
  notice->HasCloseButton = false;
  notice->OKCallback = {this, [] {
                          Preferences::Get().SetInt("FBAccessTokenReauth", 1);
                          if (auto game = Main::Game()) game->Fsm().ChangeState(FsmStateType::Login);
                        }};
  Show(notice);
}

void SDKEventsHandler::OnCheckUpdate(const CheckUpdateEvent& check) {
  static constexpr const char* kResults[] = {"Newest", "Suggested", "Force"};
  if (!IsIn({FsmStateType::Login, FsmStateType::Launch, FsmStateType::Decoration})) return;
  if (check.checkUpdateEventType == CheckUpdateEventType::Failure)
    BiUtil::SendGameEvent(BiUtil::GameEventCheckUpdateFailure, check.errorNumber);
  if (check.checkUpdateEventType == CheckUpdateEventType::Finish)
    BiUtil::SendGameEvent(BiUtil::GameEventCheckUpdateFinish, kResults[size_t(check.updateResult)]);
  if (check.updateResult == AppUpdateResult::Newest) return;
  const bool forced = check.updateResult == AppUpdateResult::Force;
  auto notice = Say(forced ? "&key.UI_update_app_force_text" : "&key.UI_update_app_desc_text");
  notice->HasCloseButton = false;
  notice->HasCancelButton = !forced;
  notice->OKButtonText = "&key.UI_update_app_btn_update";
  notice->CancelButtonText = "&key.UI_update_app_btn_later";
  notice->OKCallback = {this, [this, check, forced] {
                          BiUtil::SendGameEvent(BiUtil::GameEventCheckUpdateOpenStore);
                          Global::OpenAppStore();
                          if (forced) AskAgain(check).Detach();
                        }};
  Show(notice);
}
// Asks again until the player has the new version. The window that they have just answered must close first.
Task<> SDKEventsHandler::AskAgain(CheckUpdateEvent check) {
  co_await NextFrame();
  OnCheckUpdate(check);
}

void SDKEventsHandler::OnDownload(const DownloadFileEvent& file) {
  if (file.stage == "DiskFullException") return OnDiskFull({});
  for (auto& [stage, event, head, data] : kStages)
    if (file.stage == stage)
      BiUtil::SendGameEvent(event, (head ? "head" : "") + file.name, file.bytesDownloaded,
                            data.empty() ? file.data : std::string(data));
  if (file.stage == "finish")
    DelayActionManager::Instance().DebounceInMainThread(
        "DownloadFinish", kDownloadsAreOver, [] { EventDispatcher::Instance().DispatchEvent(DownloadFinishEvent()); });
}
void SDKEventsHandler::OnDiskFull(const DiskFullEvent&) { Show(Say("&key.UI_storagefull_notice_text")); }
void SDKEventsHandler::OnAssetsCleared(const AssetCheckClearEvent&) {
  if (auto views = UIViewSystem::Instance()) views->CloseAll({});
  Destroy(UIRoot::Instance().node());
  SceneRoot::Instance().mRoot->SetActive(false);
}
void SDKEventsHandler::OnConfirm(const ConfirmWindowEvent& question) {
  if (question.DescString.empty()) return;
  auto notice = Say(question.DescString);
  notice->OKCallback = question.OKCallback;
  notice->CancelCallback = question.CancelCallback;
  notice->HasCancelButton = question.HasCancelButton;
  notice->HasCloseButton = question.HasCloseButton;
  if (!question.OKButtonText.empty()) notice->OKButtonText = question.OKButtonText;
  if (!question.CancelButtonText.empty()) notice->CancelButtonText = question.CancelButtonText;
  CommonUtils::OpenCommonConfirmWindow(notice);
}

void SDKEventsHandler::OnDeepLink(const DeepLinkEvent& link) {
  DebugUtil::Log("DeepLinkEvent : path = {0}", link.route);  // the rest of the link may contain personal data
}
void SDKEventsHandler::OnPayment(const UnfulfilledPaymentPending& payment) {
  if (IsIn({FsmStateType::Decoration})) Session::Get().DeliverPurchase(payment.productId);
}
void SDKEventsHandler::OnSocket(const SocketIOConnected& line) {
  if (line.Owner->Path() != kNotificationLine || !ConfigurationController::Instance().ServerNotificationEnabled())
    return;
  APIManager::Instance().JoinNotificationChannel(Format("/player/{0}", uint64_t(GetStorage<StorageCommon>().playerId)));
}
