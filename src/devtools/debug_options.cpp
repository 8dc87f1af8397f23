#include "assets/asset_check.h"
#include "assets/grouped_downloader.h"
#include "config/hub/config_hub_manager.h"
#include "core/debug_util.h"
#include "core/debug_values.h"
#include "core/device/sdk_events.h"
#include "core/services/server_time_service.h"
#include "core/subjects.h"
#include "core/time/units.h"
#include "core/utils.h"
#include "engine/data/preferences.h"
#include "engine/platform/platform.h"
#include "engine/scene/template.h"
#include "lobby/guide/guide_sub_system.h"
#include "net/api_manager.h"
#include "storage/common.h"
#include "storage/currency.h"
#include "storage/global.h"
#include "storage/mini_games.h"
#include "storage/profile_service.h"
#include "storage/storage_manager.h"
#include "ui/developer/overlays.h"
#include "ui/haptics_manager.h"
#include "ui/notices/notice.h"
#include "ui/quality_mgr.h"

using engine::Preferences;

namespace {

int32_t installDays = 0, deviceLevel = 0, onlineTime = 0, hapticType = 0;

auto& Ice() { return GetStorage<StorageGlobal>().iceBreakingPack; }

template <class... Record>
void ClearRoots() {
  for (auto& root : StorageManager::Instance().Roots())
    if (((root.type == &kRootType<Record>) || ...)) Clear(root);
}
// Deletes the save and all other preferences on this device. Freezes the storage first, or it would save again when the
// game quits.
void ForgetPreferences() {
  static const engine::Guard frozen = StorageManager::Instance().Freeze();
  Preferences::Get().DeleteAll();
  QuitApp();
}
void ClearServer() {
  StorageManager::Instance().Clear();
  Preferences::Get().DeleteAll();
  QuitApp();
}
void AskWhichSave() {
  StorageProfile own;
  own.json = StorageManager::Instance().ToJson();
  EventManager::Instance().Trigger(SDKEvents::ProfileConflictEvent{own});
}
std::string IceText() {
  engine::JsonWriter out;
  engine::kCodec<StorageIceBreakingPack>.write(&Ice(), out);
  return Utils::ConvertJsonString(out.Text());
}

const bool common = AddDebugOptions(
    "[常用]Common",
    {
        Press("ClearServerStorage", "清空服务器存档", 0, &ClearServer),
        Press("ClearLocalStorage", "清空本地存档", 0, &ForgetPreferences),
        Press("ClearGuideStorage", "清空引导存档", 0,
              [] {
                Clear(GetStorage<StorageGlobal>().guide);
                GuideSubSystem::Instance()->ClearCacheFinishedGuide();  // lessons finished in this run
              }),
        Press("SetInstallAtIsNow", "设置注册时间为现在", 0,
              [] { GetStorage<StorageCommon>().installedAt = uint64_t(engine::Platform::Get().NowMs()); }),
        Value(
            "SetInstallAtIsDaysBefore", "设置注册时间为过去天", 0, [] { return installDays; },
            [](int32_t days) {
              installDays = days;
              GetStorage<StorageCommon>().installedAt = uint64_t(engine::Platform::Get().NowMs() - days * kDayMs);
            }),
        Press("Vibrate", "震动500毫秒", 0,
              [] {
                HapticsManager::Init();
                HapticsManager::Vibrate(500);
              }),
        Value(
            "Haptics", "震动类型[0, 6]", 0, [] { return hapticType; },
            [](int32_t type) {
              hapticType = type;
              HapticsManager::Init();
              HapticsManager::Haptics(HapticTypes(type));
            }),
        Press("ResetCrossDayTime", "重置跨天记录时间为现在", 0,
              [] { GetStorage<StorageGlobal>().lastLoginTime = ServerTime::Get().NowMs(); }),
        Press("ResetCrossDayTime0", "重置跨天记录时间为0", 0, [] { GetStorage<StorageGlobal>().lastLoginTime = 0; }),
        Press("ShowOrHideLog", "开关Log输出", 0, [] { DebugUtil::LogEnable = !DebugUtil::LogEnable; }),
        Press("ClearPromotionStorage", "清除交叉推广记录数据", 0, [] { Clear(GetStorage<StorageGlobal>().promotion); }),
        Press("unloadUnusedAssets", "释放资源", 0, &engine::ForgetTemplates),
        Press("AssetCheck", "检查资源(结束游戏)", 0, [] { AssetCheck::CheckStart(); }),
        Press("UnloadAsset", "卸载", 0, &engine::ForgetTemplates),
        Live("device_level", "设备等(0-4)", 0, []() -> auto& { return deviceLevel; }),
        Press("setDeviceLevel", "设置设备等级", 0,
              [] {
                QualityMgr::Level = QualityMgr::QualityLevel(std::clamp(deviceLevel, 0, 4));
                QualityMgr::FitDeviceLevel();
              }),
        Press("enableCanbasRebuildCheck", "开启Canvas重建检测", 0, [] { CanvasRebuiltMonitor::ENABLE = true; }),
        Press("StorageChoose", "存档选择", 0, &AskWhichSave),
        Press("ShowOtherLoginWindow", "弹出顶号弹窗", 0,
              [] { EventManager::Instance().Trigger(SDKEvents::AccountLoginOtherDeviceEvent{}); }),
        Press("ShowGroupInfo", "查看分组", 0,
              [] { OpenNotice({.text = ConfigHubManager::Instance().DebugGroupList()}); }),
    });

const bool games = AddDebugOptions(
    "[小游戏]第二代", {Press("ClearLittleGameStorage", "清空存档", 1,
                             &ClearRoots<StorageOneLine, StorageLittleGame, StorageFindFriend, StoragePipe,
                                         StorageMakeUp, StorageLineDianDian, StorageMiniCooking, StoragePlot>),
                       Live("LittleGameCoinNumber", "设置小游戏门票累计数量", 5,
                            []() -> auto& { return GetStorage<StorageGlobal>().totalMinigameCoin; })});

// Tests a download with the large pictures of four areas. There is nothing to download if they came with the game.
class DownloadTest : public Manager<DownloadTest> {
 public:
  void Start() {
    if (running_) return OpenNotice({.text = "当前正在下载中"});
    running_ = DownloaderManager::Instance().CreateTestDownloader();
    if (!running_->NeedDownload()) return End("没有需要下载的资源");
    running_->OnDownloadProgressCallback.Add(
        {this, [](int64_t all, int64_t here) { DebugUtil::Log("test download: {0} of {1}", here, all); }});
    running_->OnDownloadOverCallback.Add({this, [this](bool good) { End(good ? "下载成功" : "下载失败"); }});
    running_->StartDownload();
  }
  void Cancel() {
    if (running_) running_->CancelDownload();
    running_ = nullptr;
  }

 private:
  void End(const char* what) {
    running_ = nullptr;
    OpenNotice({.text = what});
  }
  engine::Own<Downloader> running_;
};
const bool downloads = AddDebugOptions(
    "[其它]下载测试", {Press("DownloadTest", "下载", 0, [] { DownloadTest::Instance().Start(); }),
                       Press("CancelDownloadTest", "取消下载", 0, [] { DownloadTest::Instance().Cancel(); }),
                       Press("CancleAll", "全取消", 0, [] { DownloadManager::Instance().StopAllDownloadTask(); })});

const bool ice = AddDebugOptions(
    "[其它]破冰礼包",
    {
        Live("OnlineTime", "在线时长", 0, []() -> auto& { return onlineTime; }),
        Press("SetIceBreakingOnlineTime", "设置在线时长", 0, [] { Ice().onlineTime = onlineTime; }),
        Press("ClearIceBreakingStorage", "清空破冰礼包存档", 0, [] { Clear(Ice()); }),
        Live("IceBreakingPackCurrentChainIndex", "当前轮次[0, )", 0, []() -> auto& { return Ice().chainIndex; }),
        Press("IceBreakingPackStartNext", "立即开启下一轮", 0,
              [] {
                ++Ice().chainIndex;
                Ice().chainEndTime = 0;
              }),
        Shown("IceBreakingPackCurrentChainID", "当前礼包链ID", 0, [] { return *Ice().chainId; }),
        Press("IceBreakingPackCurrentInfo", "显示当前存储", 0, [] { OpenNotice({.text = IceText()}); }),
    });

}  // namespace
