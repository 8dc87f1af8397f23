#include "launch/login_screen.h"

#include "assets/version_manager.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "config/rewards.h"
#include "core/device/native_bridge.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/game.h"
#include "core/launch_steps.h"
#include "core/services/attribution_service.h"
#include "core/services/server_time_service.h"
#include "economy/energy_model.h"
#include "engine/object/completion.h"
#include "engine/object/guard.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "items/rewards.h"
#include "launch/account/account_manager.h"
#include "launch/account/choose_progress.h"
#include "net/api_manager.h"
#include "progress/clock.h"
#include "progress/home_param.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/global.h"
#include "ui/notices/notice.h"
#include "ui/notices/waiting_view.h"
#include "ui/sound_player.h"
#include "ui/ui_root.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(LoginController);

namespace {

constexpr double kBetweenTaps = 3;  // seconds of real time
constexpr float kButtonAfter = 1.5f;
// How long to wait for a server that doesn't answer. A player with progress on this device then continues with it,
// while the login goes on. A new device waits longer, because there may be progress on the server.
constexpr double kPatience = 4, kPatienceOnNewDevice = 10;  // seconds

// Notes the time of the login by the server's clock. Does nothing until that clock is known.
void StampLogin() {
  auto& record = GetStorage<StorageGlobal>();
  if (!APIManager::Instance().GetLastSyncServerTime()) return;
  record.lastLoginServerTime = ServerTime::Get().NowMs();
  record.lastLoginLocalTime = ServerTime::Get().NowMs();
}

// Grants the first gifts to a new player. For all others, it notes in each new version that a gift for it is due.
// Nothing grants such gifts yet.
void GiveFirstGifts() {
  auto& record = GetStorage<StorageGlobal>();
  const int32_t version = TavikNativeBridge::GetVersionCode();
  const bool seen = record.upgradeReward.newUserCheckOnce.Get(version);
  record.upgradeReward.newUserCheckOnce.Set(version, true);
  if (record.commonData.isOldPlayer) {
    if (!seen && !record.upgradeReward.rewardReceivedDic.Get(version)) record.upgradeReward.pendingUpgradeReward = true;
    // Don't end the protection needlessly, because the home world would then have to load the list of new files again.
    auto& versions = VersionManager::Instance();
    if (versions.ProtectMode || versions.OfflineMode) versions.EndProtect();
    return;
  }
  record.commonData.isOldPlayer = true;
  auto lives = EnergyModel::Instance();
  lives->AddEnergy(lives->MaxEnergy(), {.reason = BiUtil::ItemChangeReason::CreateProfile});
  lives->InitAutoAddEnergyTime();
  if (auto row = GameConfigManager::Instance()->GetGlobalReward("BeginReward"))
    CommonUtils::AddRewards(Rewards(row->RewardID, row->RewardCnt),
                            {.reason = BiUtil::ItemChangeReason::CreateProfile});
}

// Suggests an update if a newer version has written this save on another device, because this version may not know
// everything in it.
void CheckClientVersion() {
  auto& newest = GetStorage<StorageGlobal>().storageNativeVersion;
  const int32_t version = TavikNativeBridge::GetVersionCode();
  if (version >= newest) {
    newest = version;
    return;
  }
  OpenNotice({.text = "&key.UI_login_tip1",
              .ok = "&key.UI_login_tip1_btn",
              .onOk = {&UIRoot::Instance(),
                       [] {
                         BiUtil::SendGameEvent(BiUtil::GameEventCheckUpdateOpenStore);
                         Global::OpenAppStore();
                       }},
              .top = true});
}

const bool joined = RegisterLaunchStep("FirstGifts", &GiveFirstGifts) &&
                    RegisterLaunchStep("DayChange", [] { CrossDaysModel::Instance()->StartUp(); });

}  // namespace

void LoginController::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(std::move(param));
  BiUtil::SendGameEvent(BiUtil::GameEventFteEnterLoginScreen);
  // The button is hidden at first, because most players are home before they could press it.
  buttons_->SetActive(false);
  CallLater(kButtonAfter, {this, &LoginController::ShowButton});
  userId_->SetText(GetStorage<StorageCommon>().playerId ? CommonUtils::UserIdText() : "");
}

// Disappears immediately, like the loading screen.
Task<> LoginController::OnViewClose() {
  SceneObject()->SetActive(false);
  co_await UIView::OnViewClose();
}

Task<> LoginController::Begin() {
  Completion<bool> settled;
  LocalizationManager::Instance().CheckLanguage({this, [settled] { settled.Set(true); }});
  co_await settled;
  OnClickPlayButton();
}
void LoginController::OnClickPlayButton() {
  if (pressedAt_ >= 0 && Time().realNow - pressedAt_ < kBetweenTaps) return;
  pressedAt_ = Time().realNow;
  Play().Detach();
}
Task<> LoginController::Play() {
  // A login that began by itself may already be asking which progress to keep, and the player must be able to answer.
  if (!UIViewSystem::Instance()->Get<ChooseProgressController>()) WaittingView::Open(30, nullptr, 0.5f);
  Guard waiting(&WaittingView::Close);
  PlayUISound("Yx_Botton_tip");
  BiUtil::SendGameEvent(BiUtil::GameEventFteLoginTapPlay);
  const double until = Time().realNow + (GetStorage<StorageCommon>().playerId ? kPatience : kPatienceOnNewDevice);
  const auto login = AccountManager::Instance().Login().Detach();
  auto waitsInVain = [until] { return Time().realNow > until && !Account::Get().ChoosesProgress(); };
  co_await Until{[&] { return !login || waitsInVain(); }};
  waiting.Release();
  OnLoginSuccess();
}

void LoginController::OnLoginSuccess() {
  if (std::exchange(loginEnteredOnce_, true)) return;
  auto& record = GetStorage<StorageGlobal>();
  const auto now = uint64_t(Platform::Get().NowMs());
  if (record.lastLoginLocalTime == 0u) record.lastLoginLocalTime = now;
  if (record.lastLoginServerTime == 0u) StampLogin();
  RunStepsBeforeLogin();
  EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
  if (record.lastLoginLocalTime < now) record.lastLoginLocalTime = now;
  StampLogin();
  BiUtil::SendGameEvent(BiUtil::GameEventFteEnterGameLoadingStart);
  RunStepsAfterLogin();
  CheckClientVersion();
  Attribution::Get().TrackEvent("social_login", 0, "{}");
  Main::Game()->Fsm().ChangeState(FsmStateType::Decoration, std::make_shared<FsmParamDecoration>(FsmStateType::Login));
}
