#include "launch/launching.h"

#include <algorithm>
#include <cmath>

#include "analytics/changeable_config.h"
#include "assets/file_paths.h"
#include "assets/hot_patch_manager.h"
#include "assets/resources_manager.h"
#include "assets/version_manager.h"
#include "config/faq_config_manager.h"
#include "config/game_config_manager.h"
#include "config/hub/config_hub_manager.h"
#include "config/locale_config_manager.h"
#include "config/localization_manager.h"
#include "core/debug_util.h"
#include "core/device/native_bridge.h"
#include "core/enums/sdk.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/game.h"
#include "core/services/analytics_service.h"
#include "core/services/plugin_service.h"
#include "engine/object/completion.h"
#include "engine/object/guard.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "launch/asset_check_manager.h"
#include "launch/later_files.h"
#include "launch/notification_manager.h"
#include "launch/privacy_model.h"
#include "progress/super_light_model.h"
#include "sdk/ads/ad_logic_manager.h"
#include "sdk/plugins/firebase_plugin.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/audio/common_set_model.h"
#include "ui/loading/loading_screen.h"
#include "ui/notices/small_notices.h"
#include "ui/pools/game_object_pool_manager.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr float kDownloadShare = 20;
constexpr double kBreath = 300;  // ms for the bar to move before a long frame

// Longest wait for the remote settings at the first start of a build, in seconds. The time to copy files counts, too.
constexpr double kLongestFetch = 5;

// Effects that are loaded in advance, because super lightning strikes this many toys within a second.
constexpr const char* kBolt = "Particle/Prefabs/VFX_SuperLight01";
constexpr const char* kRelease = "Particle/Prefabs/VFX_SuperLight01Clear";  // the toy that releases it opens
constexpr int kBolts = 18, kReleases = 2;
constexpr float kBetweenBolts = 0.06f;  // seconds between loading two of them

Ref<Launching> launch;  // the current one

void TrackStep(const char* step) {
  FirebasePlugin::Instance().TrackEvent(TavikNativeBridge::GetVersionName() + "_LAUNCH_" + step, {{"param", "{}"}});
}

}  // namespace

void ReadStartTables() {
  LocaleConfigManager::Instance().LoadBakLocale();  // the launch has already done this, but other callers have not
  LocaleConfigManager::Instance().InitConfigs();
  FAQConfigManager::Instance().InitConfigs();
}

Launching::Launching() {
  launch = this;
  EventDispatcher::Instance().AddEventListener(PrivacyAcceptedEvent::kName, this, &Launching::OnPrivacyAccepted);
  EventDispatcher::Instance().AddEventListener(PrivacyRefusedEvent::kName, this, &Launching::OnPrivacyRefused);
  Restart();
}
void Launching::Restart() {
  running_.Stop();
  running_ = Run().Detach();
}
void Launching::Retry() {
  auto game = Main::Game();
  if (!game) return;
  if (game->IsIn(FsmStateType::Launch) && launch) return launch->Restart();
  game->Fsm().ChangeState(FsmStateType::Login);
}

void Launching::OnPrivacyAccepted() { PrivacyModel::Instance().SetPrivacyAgreed(true); }
void Launching::OnPrivacyRefused() { PrivacyModel::Instance().TryToShowPrivacyAsync().Detach(); }

void Launching::Update() {
  if (progress_ < toProgress_) {
    const float gap = toProgress_ - progress_;
    const float step = toProgress_ >= 100 ? 2 : std::max(0.1f * gap, gap >= 0.5f ? 0.1f : 0.02f);
    progress_ = std::min(progress_ + step, 100.f);
  }
  if (progress_ >= 100) Main::Game()->Fsm().ChangeState(FsmStateType::Login);
}

Task<> Launching::Run() {
  const uint64_t measured = Plugins::Get().BeginLoading(int32_t(TuningState::Launch), 0);
  Guard over([measured] { Plugins::Get().EndLoading(measured); });
  bool broken = false;
  try {
    co_await Steps();
  } catch (...) {
    LogCurrentException("the launch");
    broken = true;
  }
  // Offer to try again, otherwise the player would be stuck with a bar that doesn't move.
  if (broken) UIViewSystem::Instance()->Open<NetworkErrorView>();
}

Task<bool> Launching::Steps() {
  progress_ = toProgress_ = 0;
  TrackStep("001");
  LocalizationManager::Instance().MatchLanguage();
  LocaleConfigManager::Instance().LoadBakLocale();
  GetStorage<StorageGlobal>().lastLoginVersion = TavikNativeBridge::GetVersionCode();
  UILoadingController::Show({this, [this] { return UILoadingController::LoadingData{progress_ / 100, ""}; }});
  UILoadingController::SetStep(UILoadingController::LoadingStep::Launching);
  if (Platform::Get().reach == Reach::None) VersionManager::Instance().StartOfflineMode();
  co_await PrivacyModel::Instance().TryToShowPrivacyAsync();

  toProgress_ += 10;
  TrackStep("002");
  co_await FirstRunAppCheckAsync();
  TrackStep("003");
  toProgress_ += 10;
  co_await Milliseconds(kBreath);
  BiUtil::SendGameEvent(BiUtil::GameEventFteLaunchApp);
  const float before = toProgress_;
  if (!co_await ResVersionUpdateAsync()) co_return false;
  Guarded("patches", [] { HotPatchManager::Init(); });
  toProgress_ = before + kDownloadShare;
  TrackStep("004");
  co_await Milliseconds(kBreath);

  LocalizationManager::Instance().MatchLanguage();
  ReadStartTables();
  GameConfigManager::Instance()->InitBoost();
  NotificationManager::Instance().InitManager();
  toProgress_ += 10;
  TrackStep("005");
  toProgress_ += 10;
  TrackStep("006");
  toProgress_ += 10;
  ConfigHubManager::Instance().AutoSync = true;
  ConfigHubManager::Instance().Init();
  toProgress_ += 10;
  TrackStep("007");
  VersionManager::Instance().CheckAppVersion();
  TrackStep("008");
  toProgress_ += 10;
  TrackStep("009");
  toProgress_ += 10;
  TrackStep("0010");
  if (SuperLightModel::Instance()->IsActived()) {
    auto& pools = GameObjectPoolManager::Instance();
    auto rest = [&pools] { pools.PreloadGameObject(kRelease, kReleases, kBetweenBolts).Detach(); };
    pools.PreloadGameObject(kBolt, kBolts, kBetweenBolts, {&pools, rest}).Detach();
  }
  CommonSetModel::Instance().Init();
  AdLogicManager::Instance();
  TrackStep("0011");
  co_return true;
}

// --- the resources on this device

// If the first attempt fails, tries again after the files have been copied, because a new player's first login tells
// the server the group that is among these values.
Task<> Launching::FetchValues(Completion<bool> copied) {
  auto& config = ChangeableConfig::Instance();
  if (co_await config.FetchDataAsync(true)) co_return;
  co_await copied;
  co_await config.FetchDataAsync(true);
}
Task<> Launching::FirstRunAppCheckAsync() {
  auto& versions = VersionManager::Instance();
  if (versions.IsNeedPatchVersionAfterOverLayInstall()) {
    if (versions.IsFirstInstall()) versions.StartProtect();
    const double until = Time().realNow + kLongestFetch;
    Completion<bool> done;
    auto values = FetchValues(done);
    versions.PatchVersionAfterOverLayInstall({this, [done] { done.Set(true); }});
    co_await done;
    co_await Until{[&] { return values.Done() || Time().realNow > until; }};
  } else {
    if (versions.OfflineMode) versions.LoadLocalVersionFile();  // otherwise the update does that
    co_await versions.CheckInInitialPacketExport(false);
  }
  // Until now, all files were read from the app itself. From here on, they are read from the download folder.
  FilePathTools::UseBundleFolder("");
  ResourcesManager::Instance().Clear();
}

Task<bool> Launching::ResVersionUpdateAsync() {
  auto& versions = VersionManager::Instance();
  if (versions.ProtectMode || versions.OfflineMode) co_return true;
  if (!co_await AssetCheckManager::instance().LoadList()) {
    DebugUtil::LogError("could not get the list of updated files from the server");
    co_return true;  // continues with the files on the device
  }
  DownloadManager::Files files;
  for (auto& [name, group] : versions.GetLocalVersion()->ResGroups)
    for (auto& file : versions.GetUpdateFilesDict(name))
      if (!ComesLater(file.first)) files.insert(file);
  const float before = toProgress_;
  auto progress = [this, before](float part, const std::string&) { toProgress_ = before + part * kDownloadShare; };
  co_return co_await AssetCheckManager::instance().DownloadFiles(std::move(files), {this, progress});
}
