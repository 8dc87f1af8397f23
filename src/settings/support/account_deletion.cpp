#include "settings/support/account_deletion.h"

#include "config/localization_manager.h"
#include "core/debug_util.h"
#include "core/join_lobby.h"
#include "core/services/account_service.h"
#include "engine/object/guard.h"
#include "engine/platform/platform.h"
#include "launch/player_session.h"
#include "net/api_manager.h"
#include "net/protocol/account.pb.h"
#include "net/protocol/user_complain.pb.h"
#include "sdk/sdk.h"
#include "settings/support/contact_us_model.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/notices/notice.h"
#include "ui/notices/waiting_view.h"

using namespace engine;

namespace {

constexpr uint32_t kDeletionRequest = 5;  // the automatic message to the support that requests the deletion
constexpr float kLongestWait = 30;

void OpenWaitNotice() {
  OpenNotice({.title = "&key.UI_common_DocDelete_title2", .text = "&key.UI_common_DocDelete_desc3", .cross = false});
}

const bool checked = JoinLobby({.name = "AccountDeletion", .onReturnHome = [](const FsmParamDecoration&) {
                                  FAQModel::Instance().CheckDeleteAccount();
                                  return false;
                                }});

}  // namespace

void FAQModel::AskForDeletion() {
  if (GetStorage<StorageGlobal>().isDeleteAccount) return OpenWaitNotice();
  Confirm({.title = "&key.UI_common_DocDelete_title1",
           .text = "&key.UI_common_DocDelete_desc1",
           .no = "&key.UI_button_cancel",
           .onOk = {this, [this] { Request().Detach(); }},
           .cross = false});
}
Task<> FAQModel::Request() {
  wire::CAutoSendUserComplainMessage ask;
  ask.set_id(kDeletionRequest);
  ask.set_locale(LocalizationManager::Instance().GetCurrentLocale());
  if (!co_await APIManager::Instance().Ask(ask)) co_return OpenNotice({.text = Vantor::WhyNoSupport()});
  GetStorage<StorageGlobal>().isDeleteAccount = true;
  OpenWaitNotice();
}

void FAQModel::CheckDeleteAccount() { Check().Detach(); }
Task<> FAQModel::Check() {
  auto answer = co_await APIManager::Instance().Ask<wire::CCheckDeleteAccount, wire::SCheckDeleteAccount>({});
  if (!answer) {
    DebugUtil::Log("CCheckDeleteAccount erro code = {0} message = {1}", answer.code, answer.text);
    co_return;
  }
  // Players who have cancelled the request can make another one, even if the answer to the cancellation was lost.
  if (!answer->result()) co_return void(GetStorage<StorageGlobal>().isDeleteAccount = false);
  Confirm({.text = "&key.UI_login_tip_delete_account",
           .ok = "&key.UI_BUTTON_Ok",
           .no = "&key.UI_button_cancel",
           .onOk = {this, &FAQModel::OnClickYes},
           .onNo = {this, &FAQModel::OnClickNo},
           .cross = false,
           .top = true});
}

// Nothing is deleted on the device until the server has deleted the account. Otherwise the account would remain without
// its player.
Task<> FAQModel::Answer(bool confirm) {
  WaittingView::Open(kLongestWait);
  Guard waiting(&WaittingView::Close);
  wire::CDeleteAccount ask;
  ask.set_confirm(confirm);
  PlayerSession::deletionConfirmed = confirm;  // the session may end before the answer comes
  auto answer = co_await APIManager::Instance().Ask(ask);
  if (!answer) {
    PlayerSession::deletionConfirmed = false;
    DebugUtil::Log("CDeleteAccount erro code = {0} message = {1}", answer.code, answer.text);
    OpenNotice({.text = "&key.UI_POPUP_SERVERERROR_", .cross = false, .top = true});
    co_return;
  }
  GetStorage<StorageGlobal>().isDeleteAccount = false;  // from now on the player can ask again
  if (!confirm) co_return;
  if (auto* social = SDK::Instance().social.get()) social->Logout();
  Account::Get().Clear();
  StorageManager::Instance().ClearAll();
  Platform::Get().Quit();
}
