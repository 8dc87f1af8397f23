// The part of VersionManager for playing without the server, and for the daily check for a newer app.
#include "assets/version_manager.h"
#include "core/debug_util.h"
#include "core/device/native_bridge.h"
#include "core/services/analytics_service.h"
#include "core/text/enum_name.h"
#include "core/time/units.h"
#include "engine/data/document.h"
#include "engine/data/preferences.h"
#include "engine/object/loop.h"
#include "net/api_manager.h"
#include "net/protocol/others.pb.h"
#include "net/server_config.h"

using namespace engine;

namespace {

constexpr float checkAppVersionCD = kDaySeconds;  // until the server is asked again
constexpr float kQuiet = 900, kDue = -kDaySeconds;
constexpr const char* kWaitTime = "CheckAppVersionWaitTime";

}  // namespace

// --- playing with what came with the app

void VersionManager::StartProtectAndMergeDownloadedVersions(const Manifest& downloaded) {
  lastCheckAppVersionTime_ = lastDownloadRemoteVersionTime_ = kQuiet;
  auto local = ReadBuiltInManifest();
  if (downloaded)
    for (auto& [key, group] : downloaded->ResGroups) {
      auto known = local->GetVersionItemInfo(key);
      if (!known) {
        DebugUtil::Log("StartProtectAndMergeDownloadedVersions ResGroups {0}", key);
        local->Refresh(key, *group);
        continue;
      }
      for (auto& [name, entry] : group->AssetBundles)
        if (!known->Find(name)) {
          DebugUtil::Log("StartProtectAndMergeDownloadedVersions AssetBundles {0}", name);
          known->Add(name, entry);
        }
    }
  remoteVersionFile_ = local->Clone();
  SetLocalManifest(local);
  SaveVersionFile();
  ProtectMode = true;
}
void VersionManager::EndProtect() {
  lastCheckAppVersionTime_ = lastDownloadRemoteVersionTime_ = kDue;
  OfflineMode = ProtectMode = silent_ = false;
}

void VersionManager::StartOfflineMode() {
  OfflineMode = true;
  ShouldQuiteOffline().Detach();
}
Task<> VersionManager::ShouldQuiteOffline() {
  co_await Seconds(10);
  while (!APIManager::Instance().HasNetwork()) co_await Seconds(1);
  OfflineMode = false;
}

// --- checking for a newer app

void VersionManager::CheckAppVersion(OnAppVersion done, float wait) {
  if (auto asked = AskForAppVersion(std::move(done), wait))
    AnswerAfter(Preferences::Get().GetFloat(kWaitTime), asked).Detach();
}
void VersionManager::CheckAppVersionSync(OnAppVersion done) { AskForAppVersion(std::move(done), std::nullopt); }

VersionManager::Asked VersionManager::AskForAppVersion(OnAppVersion done, std::optional<float> wait) {
  const double since = Time().now - lastCheckAppVersionTime_;
  if (OfflineMode || (lastCheckAppVersionTime_ > 0 && since < checkAppVersionCD)) return done(versionStatus_), nullptr;
  DebugUtil::Log("Start CheckAppVersion");
  lastCheckAppVersionTime_ = float(Time().now);
  BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::CheckUpdateStart);

  auto asked = std::make_shared<OnAppVersion>(std::move(done));
  AskServer(asked, wait).Detach();
  return asked;
}
Task<> VersionManager::AskServer(Asked asked, std::optional<float> wait) {
  const auto answer = co_await ServerConfig("minSupportAppVer");
  if (answer) {
    TakeAppVersion(answer->config().json(), wait);
  } else {
    const std::string error = ErrorName(answer.code);
    DebugUtil::Log("check version get config failed with errno = {0} errmsg = {1}", error, answer.text);
    versionStatus_ = AppUpdateResult::Newest;
    BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::CheckUpdateFailure, error, answer.text);
  }
  std::exchange(*asked, nullptr)(versionStatus_);
}
Task<> VersionManager::AnswerAfter(double seconds, Asked asked) {
  co_await Milliseconds(seconds * 1000);
  std::exchange(*asked, nullptr)(versionStatus_);
}

// {"google": the oldest version code that the server supports, "force": {"google": whether the player must update}}
void VersionManager::TakeAppVersion(const std::string& json, std::optional<float> wait) {
  Document config, force;
  if (!Document::Parse(json, config)) return;
  if (!Document::Parse(config["force"].Text(), force)) force = config["force"];  // an object, or a text that holds one
  const int64_t here = TavikNativeBridge::GetVersionCode(), oldest = config["google"].Integer();
  DebugUtil::Log("localVersionCode : {0}   remoteVersionCode : {1}", here, oldest);
  versionStatus_ = here >= oldest           ? AppUpdateResult::Newest
                   : force["google"].Bool() ? AppUpdateResult::Force
                                            : AppUpdateResult::Suggested;
  EventManager::Instance().Trigger(
      SDKEvents::CheckUpdateEvent{SDKEvents::CheckUpdateEventType::Finish, versionStatus_, ""});
  BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::CheckUpdateSuccess, EnumName(versionStatus_));
  if (wait) Preferences::Get().SetFloat(kWaitTime, versionStatus_ == AppUpdateResult::Force ? *wait : 0);
}
