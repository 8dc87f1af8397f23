// Counts how long the player has been online today, and keeps that in the save.
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/join_lobby.h"
#include "core/sub_system.h"
#include "core/time/time_text.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {

constexpr float kKeepEvery = 60;  // seconds

// The seconds are stored on the device until the player returns home, because they would otherwise change the save all
// the time.
class OnlineTimeModel : public GlobalSystem<OnlineTimeModel>,
                        public IInitable,
                        public IUpdatable,
                        public IOnApplicationPause {
 public:
  void Init() override {
    EventDispatcher::Instance().AddEventListener(EventName::LOGIN_SUCCESS, this, &OnlineTimeModel::OnLogin);
  }
  void Update(float seconds) override {
    if (online_ && (part_ += seconds) > kKeepEvery) Keep();
  }
  void OnApplicationPause(bool paused) override {
    if (online_ && paused) Keep();
  }
  void OnEnterDecorate() {
    if (!online_) return;
    Keep();
    auto& record = GetStorage<StorageGlobal>().iceBreakingPack;
    const int32_t before = IsToday(record.lastOnlineTime) ? *record.onlineTime : 0;
    record.onlineTime = before + Today();
    record.lastOnlineTime = Platform::Get().NowMs();
    Write(0);
  }

 private:
  void Keep() {
    const auto whole = int32_t(part_);
    part_ -= float(whole);
    Write(Today() + whole);
  }
  static std::string Key(const char* name) { return Format("{0}{1}", name, *GetStorage<StorageCommon>().playerId); }
  static bool IsToday(int64_t moment) { return moment > CommonUtils::GetLocalZeroTimeStamp(); }
  static int32_t Today() {
    auto& device = Preferences::Get();
    const int64_t written =
        device.GetInt(Key("SaveOnlineTimeHigh")) << 32 | int64_t(uint32_t(device.GetInt(Key("SaveOnlineTimeLow"))));
    return written < 1 || IsToday(written) ? int32_t(device.GetInt(Key("OnlineTime"))) : 0;
  }
  static void Write(int32_t seconds) {
    Preferences::Get().InTransaction([&] {
      Preferences::Get().SetInt(Key("OnlineTime"), seconds);
      WriteTime(Platform::Get().NowMs());
    });
  }
  static void WriteTime(int64_t now) {
    Preferences::Get().SetInt(Key("SaveOnlineTimeHigh"), now >> 32);
    Preferences::Get().SetInt(Key("SaveOnlineTimeLow"), int32_t(now));
  }
  void OnLogin() {
    online_ = true;
    auto& device = Preferences::Get();
    if (device.GetInt(Key("OnlineTimeMigrated")) == 1) return;
    // Earlier versions stored the time as a single text.
    if (int64_t time = 0;
        device.Has(Key("SaveOnlineTime")) && ParseNumber(device.GetText(Key("SaveOnlineTime")), time)) {
      WriteTime(time);
      device.Delete(Key("SaveOnlineTime"));
    }
    device.SetInt(Key("OnlineTimeMigrated"), 1);
  }
  bool online_ = false;
  float part_ = 0;
};
GAME_SYSTEM(OnlineTimeModel);

[[maybe_unused]] const bool home = JoinLobby({.name = "OnlineTime", .onReturnHome = [](const FsmParamDecoration&) {
                                                OnlineTimeModel::Instance()->OnEnterDecorate();
                                                return false;
                                              }});

}  // namespace
