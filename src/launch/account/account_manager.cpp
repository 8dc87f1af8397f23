#include "launch/account/account_manager.h"

#include <utility>

#include "analytics/abtest/ab_test.h"
#include "analytics/changeable_config.h"
#include "config/hub/config_hub_manager.h"
#include "core/composition.h"
#include "core/device/device_helper.h"
#include "core/device/native_bridge.h"
#include "core/device/sdk_events.h"
#include "core/game.h"
#include "core/services/analytics_service.h"
#include "core/settings/configuration_controller.h"
#include "core/time/units.h"
#include "core/utils.h"
#include "engine/data/cipher.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/object/guard.h"
#include "engine/platform/platform.h"
#include "launch/account/choose_progress.h"
#include "launch/session_service.h"
#include "net/api_manager.h"
#include "net/protocol/account.pb.h"
#include "net/protocol/error_code.pb.h"
#include "sdk/sdk.h"
#include "storage/common.h"
#include "storage/device_id.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;
using Common = BiUtil::CommonGameEventType;

namespace {

constexpr const char *kToken = "token", *kRefreshToken = "refreshToken", *kExpire = "tokenExpire";
constexpr const char* kReauthorise = "FBAccessTokenReauth";
constexpr Provider kNetworks[] = {Provider::Facebook, Provider::Apple};
constexpr float kAutoLoginInterval = 30, kActiveInterval = 20;  // seconds

uint64_t NowMs() { return uint64_t(Platform::Get().NowMs()); }
StorageCommon& Record() { return GetStorage<StorageCommon>(); }

// Returns the permissions that this build asks a social network for.
std::vector<SocialLogin::Permission> Permissions() {
  using enum SocialLogin::Permission;
  auto& build = ConfigurationController::Instance();
  std::vector<SocialLogin::Permission> wanted;
  for (auto [permission, asked] : {std::pair(LoginToken, build.kUserPermissionLoginToken),
                                   {BasicInfo, build.kUserPermissionBasicInfo},
                                   {Publish, build.kUserPermissionPublish},
                                   {FriendList, build.kUserPermissionFriendList}})
    if (asked) wanted.push_back(permission);
  return wanted;
}

// Reads a stored token. Earlier versions stored tokens in plain text.
std::string ReadSecret(const char* key) {
  std::string kept = Utils::ReadFromLocal(key);
  return kept.empty() ? Preferences::Get().GetText(key) : kept;
}
template <class Field>
void FillEmpty(Field& field, const std::string& value) {
  if (std::string(field).empty() && !value.empty()) field = value;
}
template <class Field>
void Take(Field& field, const std::string& value) {
  if (!value.empty()) field = value;
}

SocialLogin* ServiceOf(Provider provider) {
  auto& services = SDK::Instance();
  return provider == Provider::Facebook ? services.social.get()
         : provider == Provider::Apple  ? services.apple.get()
                                        : nullptr;
}
// Calls `use` with the player's stored id for the provider, which is empty if no account is linked.
template <class Use>
auto WithId(Provider provider, Use use) {
  auto& record = Record();
  if (provider == Provider::Facebook) return use(record.facebookId);
  return provider == Provider::Apple ? use(record.appleAccountId) : use(record.email);
}

// Creates the AccountManager only after the save, which contains the player's accounts.
class AccountSubSystem : public SubSystem, public IInitable {
 public:
  void Init() override { AccountManager::Instance(); }
};
GAME_SYSTEM(AccountSubSystem);

}  // namespace

void AccountManager::InitImmediately() {
  token_ = ReadSecret(kToken);
  refreshToken_ = ReadSecret(kRefreshToken);
  uint64_t expire = 0;
  ParseNumber(Preferences::Get().GetText(kExpire), expire);
  // If the game ended while the player was choosing a save, log in again: that repeats the question before home opens.
  const bool valid = !token_.empty() && expire > NowMs() && !Preferences::Get().Has(SessionService::kChoosing);
  loginStatus_ = valid ? LoginStatus::Login : !refreshToken_.empty() ? LoginStatus::TokenExpired : LoginStatus::Logout;
}

// --- logging in

Task<bool> AccountManager::Login() {
  loginCalled_ = true;
  // If a login is already running, wait for it, even if it began by itself. It ends when the player has chosen which
  // progress to keep.
  if (underWay_) co_return co_await running_;
  if (HasLogin()) {
    ConfigHubManager::Instance().OnLoginSuccess();
    if (Preferences::Get().GetInt(kReauthorise) != 1) {
      ABTestManager::Instance().Init();
      co_return true;
    }
    BiUtil::SendCommonGameEvent(Common::ReauthFacebookAccessTokenPop);
    EventManager::Instance().Trigger(SDKEvents::ReauthFacebookAccessTokenPopEvent{});
    if (co_await SignIn(Provider::Facebook, true) != SocialLogin::End::Done) {
      BiUtil::SendCommonGameEvent(Common::ReauthFacebookAccessTokenFailure);
      EventManager::Instance().Trigger(SDKEvents::ReauthFacebookAccessTokenFailureEvent{});
      ABTestManager::Instance().Init();
      co_return false;
    }
    BiUtil::SendCommonGameEvent(Common::ReauthFacebookAccessTokenSuccess);
    EventManager::Instance().Trigger(SDKEvents::ReauthFacebookAccessTokenSuccessEvent{});
    Preferences::Get().SetInt(kReauthorise, 0);
    co_return co_await LoginWith(Provider::Facebook);
  }
  auto login = std::make_shared<wire::CLogin>();
  if (!refreshToken_.empty()) {
    login->set_refresh_token(refreshToken_);
    co_return co_await Request(login);
  }
  // Don't log in before the player has read that their account is used on another device. Tapping OK there leads here,
  // and closes the notice in the same frame.
  if (ChoosesProgress()) co_await NextFrame();
  if (ChoosesProgress()) co_return false;
  for (auto provider : kNetworks)
    if (IsBound(provider)) co_return co_await SignIn(provider) == SocialLogin::End::Done&& co_await LoginWith(provider);
  const std::string device = DeviceHelper::GetDeviceId();
  login->set_checksum(Sha1(device + ConfigurationController::Instance().APIServerSecret()));
  login->set_old_device_id(TavikNativeBridge::getDeivceId());
  co_return co_await Request(login);
}

Task<bool> AccountManager::LoginWith(Provider provider) {
  auto login = std::make_shared<wire::CLogin>();
  auto& user = *ServiceOf(provider)->User();
  if (provider == Provider::Facebook) {
    login->set_facebook_token(user.token);
    login->set_is_facebook_limited_mode(user.limited);
  } else {
    login->set_apple_identity_token(user.token);
    login->set_apple_authorization_code(user.code);
  }
  co_return co_await Request(login);
}

// Returns Done only if there is a user with a token.
Task<SocialLogin::End> AccountManager::SignIn(Provider provider, bool anew) {
  auto* service = ServiceOf(provider);
  if (!service) co_return SocialLogin::End::Failed;
  const auto end = co_await service->Login(Permissions(), anew);
  if (end != SocialLogin::End::Failed) asks_ = false;
  if (end != SocialLogin::End::Done) co_return end;
  co_return service->User() && !service->User()->token.empty() ? end : SocialLogin::End::Failed;
}

Task<bool> AccountManager::Request(std::shared_ptr<wire::CLogin> login) {
  if (underWay_) co_return false;
  underWay_ = true;
  loginStatus_ = LoginStatus::LoginLocking;
  auto running = running_ = Completion<bool>();
  Guard over([this, running] {
    underWay_ = false;
    running.Set(false);  // does nothing if the result is already set
  });
  auto& record = Record();
  login->set_adjust_id(record.adjustId);
  login->set_invite_code(record.inviteCode);
  login->set_idfa(record.idfa);
  login->set_idfv(record.idfv);
  login->set_gps_adid(record.gaid);
  login->set_firebase_instance_id(record.firebaseInstanceId);
  login->set_group_id(ChangeableConfig::Instance().GetGroups());
  login->set_device_id(DeviceHelper::GetDeviceId());
  login->set_platform(wire::Platform(DeviceHelper::GetPlatform()));

  BiUtil::SendCommonGameEvent(Common::LoginStart);
  auto answer = co_await APIManager::Instance().Ask(*login);
  bool good = bool(answer);
  if (good) {
    BiUtil::SendCommonGameEvent(Common::LoginSuccess);
    OnLoginSuccess(*answer);
    good = co_await AgreeOnProfile();
  } else {
    BiUtil::SendCommonGameEvent(Common::LoginFailure, ErrorName(answer.code), answer.text);
    loginStatus_ = LoginStatus::Logout;
  }
  underWay_ = false;
  running.Set(good);
  ABTestManager::Instance().Init();
  co_return good;
}

// Makes sure that the server and this device hold the same save, maybe after the player has chosen one.
Task<bool> AccountManager::AgreeOnProfile() {
  Completion<bool> agreed;
  StorageManager::Instance().GetOrCreateProfile({this, [agreed](bool good) { agreed.Set(good); }});
  co_return co_await agreed;
}

void AccountManager::OnLoginSuccess(const wire::SLogin& answer) {
  token_ = answer.token();
  refreshToken_ = answer.refresh_token();
  Utils::SaveToLocal(kToken, token_);
  Utils::SaveToLocal(kRefreshToken, refreshToken_);
  Preferences::Get().SetText(kExpire, std::to_string(answer.expire() + NowMs()));
  loginStatus_ = LoginStatus::Login;
  loginResult_ = std::make_shared<wire::SLogin>(answer);
  UpdateStorageAfterLogin();
  EventManager::Instance().Trigger(SDKEvents::LoginEvent{});
  APIManager::Instance().HeartBeat();
  APIManager::Instance().CloseWebsockets();
  ChangeableConfig::Instance().SetGroupId(answer.group_id());
  ConfigHubManager::Instance().OnLoginSuccess();
}

void AccountManager::UpdateStorageAfterLogin() {
  if (!loginResult_) return;
  auto& answer = *loginResult_;
  auto& record = Record();
  if (record.playerId != answer.player_id()) {
    record.extensions.Clear();
    GetStorage<StorageGlobal>().isDeleteAccount = false;  // another player had asked for that
  }
  record.playerId = answer.player_id();
  Take(record.facebookId, answer.facebook_id());
  Take(record.facebookName, answer.facebook_name());
  Take(record.facebookEmail, answer.facebook_email());
  Take(record.email, answer.email());
  if (record.installedAt == 0u) record.installedAt = answer.timestamp();
  FillEmpty(record.adid, SystemInfomation::GetADID());
  FillEmpty(record.country, answer.region().country_code());
  FillEmpty(record.region, answer.region().region_code());
  FillEmpty(record.timeZone, answer.region().time_zone());
  FillEmpty(record.appleAccountId, answer.apple_account_id());
}

// --- the end of a session

void AccountManager::OnTokenExpire() {
  token_.clear();
  Preferences::Get().Delete(kToken);
  Preferences::Get().Delete(kExpire);
  if (loginStatus_ == LoginStatus::Login) loginStatus_ = LoginStatus::TokenExpired;
}
void AccountManager::OnRefreshTokenExpire() {
  asks_ = true;
  refreshToken_.clear();
  Preferences::Get().Delete(kRefreshToken);
  loginStatus_ = LoginStatus::Logout;
  EventManager::Instance().Trigger(SDKEvents::AccountLoginOtherDeviceEvent{});
  BiUtil::SendCommonGameEvent(Common::AccountLoginOtherDevice);
}
void AccountManager::Clear() {
  token_.clear();
  refreshToken_.clear();
  loginStatus_ = LoginStatus::Logout;
  for (auto* key : {kToken, kExpire, kRefreshToken}) Preferences::Get().Delete(key);
}
void AccountManager::RenewSession() {
  // Without a session, the next login tells the server anyway.
  if (HasLogin() && !refreshToken_.empty()) loginStatus_ = LoginStatus::TokenExpired;
}
bool AccountManager::ChoosesProgress() const { return ChooseProgressController::IsOpenWindow; }

void AccountManager::OnFrame(float delta) {
  AutoLogin(delta);
  if (loginStatus_ == LoginStatus::TokenExpired && !refreshToken_.empty()) {
    auto login = std::make_shared<wire::CLogin>();
    login->set_refresh_token(refreshToken_);
    Request(login).Detach();
  }
  if ((refreshActiveTimer_ += delta) > kActiveInterval) {
    refreshActiveTimer_ = 0;
    RefreshActiveDays();
  }
}
// Logs in again after the session was lost, but not before the player has read that they are playing on another device.
// Otherwise the login would end the session there, even if nobody is using this device.
void AccountManager::AutoLogin(float delta) {
  if (!loginCalled_ || loginStatus_ != LoginStatus::Logout || ChoosesProgress() || !APIManager::Exists()) return;
  autoLoginTimer_ += delta;
  if (autoLoginTimer_ <= kAutoLoginInterval || !APIManager::Instance().HasNetwork()) return;
  autoLoginTimer_ = 0;
  // Ask the player to sign in only at home, and only once.
  if (!MustAsk() || (Main::Game()->IsInDecoration() && std::exchange(asks_, false))) Login().Detach();
}
bool AccountManager::MustAsk() const {
  if (!refreshToken_.empty()) return false;
  for (auto provider : kNetworks)
    if (IsBound(provider)) return !ServiceOf(provider) || !ServiceOf(provider)->User();
  return false;
}
void AccountManager::RefreshActiveDays() {
  auto& active = Record().activeData;
  const uint64_t now = NowMs() / 1000;
  const auto today = uint32_t(now / kDaySeconds), last = uint32_t(active.lastActiveTime / kDaySeconds);
  if (today <= last) return;
  ++active.totalActiveDays;
  active.continuousActiveDays = today == last + 1 ? active.continuousActiveDays + 1 : 1;
  active.lastActiveTime = now;
}

// --- binding

bool AccountManager::Supports(Provider provider) { return provider == Provider::Email || ServiceOf(provider); }
bool AccountManager::IsBound(Provider provider) const {
  return (provider != Provider::Apple || Supports(provider)) && WithId(provider, [](auto& id) { return !id->empty(); });
}

Task<int32_t> AccountManager::LinkAccount(Provider provider) {
  const SocialUser user = *ServiceOf(provider)->User();
  auto& record = Record();
  if (provider == Provider::Facebook) {
    wire::CBindFacebook ask;
    ask.set_facebook_token(user.token);
    ask.set_is_facebook_limited_mode(user.limited);
    auto answer = co_await APIManager::Instance().Ask(ask);
    lastErrorMessage_ = answer.text;
    if (!answer) co_return answer.code;
    FillEmpty(record.facebookId, answer->facebook_id());
    FillEmpty(record.facebookName, answer->facebook_name());
    FillEmpty(record.facebookEmail, answer->facebook_email());
    co_return 0;
  }
  wire::CBindApple ask;
  ask.set_apple_identity_token(user.token);
  ask.set_apple_authorization_code(user.code);
  auto answer = co_await APIManager::Instance().Ask(ask);
  lastErrorMessage_ = answer.text;
  if (answer) FillEmpty(record.appleAccountId, answer->apple_account_id());
  co_return answer.code;
}

Task<BindAnswer> AccountManager::Bind(Provider provider) {
  if (IsConnected(provider)) co_return BindAnswer::Bound;
  const auto end = co_await SignIn(provider);
  if (end != SocialLogin::End::Done)
    co_return end == SocialLogin::End::Cancelled ? BindAnswer::Cancelled : BindAnswer::Failed;
  auto said = [](bool good) { return good ? BindAnswer::Bound : BindAnswer::Failed; };
  if (!HasLogin()) co_return said(co_await LoginWith(provider));
  const int32_t error = co_await LinkAccount(provider);
  if (error == 0) co_return said(co_await AgreeOnProfile());
  if (error != wire::FACEBOOK_ALREADY_BINDED_ERROR && error != wire::APPLE_ID_ALREADY_BINDED_ERROR)
    co_return BindAnswer::Failed;

  // That account belongs to another player. From now on, this device plays as that player.
  Clear();
  const bool good = co_await LoginWith(provider);
  UpdateStorageAfterLogin();  // again, because the chosen save may have brought its own record
  co_return said(good);
}

Task<bool> AccountManager::Unbind(Provider provider) {
  if (!Supports(provider) && provider == Provider::Apple) co_return false;
  auto free = [](auto ask) {
    ask.set_device_id(DeviceHelper::GetDeviceId());
    return APIManager::Instance().Ask(ask);
  };
  const bool done = provider == Provider::Facebook ? bool(co_await free(wire::CUnbindFacebook()))
                    : provider == Provider::Apple  ? bool(co_await free(wire::CUnbindApple()))
                                                   : bool(co_await free(wire::CUnbindEmailVerify()));
  if (!done) co_return false;
  if (auto* service = ServiceOf(provider)) service->Logout();
  WithId(provider, [](auto& id) { id = ""; });
  co_return true;
}

Task<int32_t> AccountManager::SendCode(std::string mail) {
  wire::CSendEmailVerify ask;
  ask.set_email(mail);
  co_return (co_await APIManager::Instance().Ask(ask)).code;
}
Task<int32_t> AccountManager::BindMail(std::string mail, std::string code) {
  wire::CBindEmailVerify ask;
  ask.set_email(mail);
  ask.set_verify(code);
  auto answer = co_await APIManager::Instance().Ask(ask);
  if (!answer) co_return answer.code;
  FillEmpty(Record().email, answer->email());
  co_await AgreeOnProfile();
  co_return 0;
}
