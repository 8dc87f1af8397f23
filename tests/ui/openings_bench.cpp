#include <malloc.h>
#include <time.h>

#include <algorithm>
#include <chrono>
#include <limits>
#include <thread>

#include "assets/resources_manager.h"
#include "engine/data/preferences.h"
#include "engine/scene/camera.h"
#include "items/rewards.h"
#include "liveops/framework/activity_model.h"
#include "minigames/hub/screens.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/bench.h"
#include "tests/bench_game.h"
#include "tests/liveops/calendar.h"
#include "tests/scripted_platform.h"
#include "ui/notices/notice.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// Large windows are prepared by the window that leads to them.
struct Way {
  std::string_view to, from;
  ELittleGameType game{};  // from the hub's page of that game
  int32_t won = 0;         // after the window with this reward
  bool lobby = false;      // by its button in the lobby
};
constexpr Way kWays[] = {
    {"UIChooseLanguagePopup", "UISettingPopup"},
    {"UIScrewChooseLanguagePopup", "UIScrewSettingPopup"},
    {"UICollectCardGroupDetail", "UICollectCardMainView"},
    {"UICollectCardGetGoldCardRewardView", "UICollectCardMainView"},
    {.to = "UICollectCardGetCardRewardView", .won = 10001},
    {.to = "SpecialLevelCardRewardView", .won = 10001},
    {.to = "LittleGameMainView", .lobby = true},
    {"UIChapter", "", ELittleGameType::Plot},
    {"LevelUI", "", ELittleGameType::MakeUp},
    {"FindFriendGameView", "", ELittleGameType::FindFriend},
};

// Returns the processor time of this thread only, because the work of others delays no frame.
double Milliseconds() {
  timespec now;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}
void Play(int frames) {
  for (int i = 0; i < frames; ++i) Step(kBenchFrame);
}
void Open(const ViewKind& kind) { UIViewSystem::Instance()->Open(kind, kind.sample ? kind.sample() : nullptr); }

// Fills the heap at the start and never gives memory back, because a virtual machine takes far longer than a phone for
// each new page.
void FetchMemory() {
  constexpr size_t kAll = 1 << 30;  // most of it for the stand-in for the graphics chip, which keeps what was drawn
  mallopt(M_MMAP_MAX, 0);
  mallopt(M_TRIM_THRESHOLD, std::numeric_limits<int>::max());
  std::vector<char> all(kAll, 1);
  UseResult(all.data());
}
// All events run, and the player has seen a first window, which also opened the sound device.
void ComeHome() {
  FetchMemory();
  Platform::Use(New<ScriptedPlatform>());
  Preferences::Open("");
  UseBuiltContent();
  Renderer::Open({.width = 1080, .height = 1920, .samples = 0});
  SetScreenSize({1080, 1920});
  StartBenchGame();
  GetStorage<StorageTMatch>().mainLevel = 150;
  GetStorage<StorageLittleGame>().firstSelectGame = int32_t(ELittleGameType::FindFriend);
  std::vector<ListedEvent> events;
  for (auto& name : CalendarNames()) events.push_back(FromCalendar(name));
  ActivityModel::Instance().Take(events);
  CommonUtils::OpenLobbyView();
  Play(120);
  Open(kViewKind<NoticeController>);
  Play(60);
  UIViewSystem::Instance()->Close<NoticeController>();
  Play(60);
}

// Returns the longest frame from the tap until the window is complete.
double LongestFrame(const ViewKind& kind) {
  auto views = UIViewSystem::Instance();
  for (auto& way : kWays) {
    if (way.to != kind.name) continue;
    auto hub = std::make_shared<LittleGameMainViewParam>();
    hub->LittleGameType = way.game;
    if (way.lobby)
      CommonUtils::OpenLobbyView();
    else if (way.won)
      CommonUtils::AddRewards(std::vector{ItemData{way.won, 5}}, {});
    else
      way.from.empty() ? void(OpenHub(hub)) : void(views->Open(way.from));
    for (int i = 0; i < 60; ++i) {  // in real time: a player taps no faster
      std::this_thread::sleep_for(std::chrono::duration<double>(kBenchFrame));
      Step(kBenchFrame);
    }
  }
  double longest = 0;
  for (int i = 0; i < 45; ++i) {
    const double start = Milliseconds();
    if (i == 0) Open(kind);
    Step(kBenchFrame);
    longest = std::max(longest, Milliseconds() - start);
  }
  views->Close(kind);
  views->CloseAll({UIViewLayer::Lobby});  // also the one that led here
  Play(60);
  ResourcesManager::Instance().UnLoadAllCache();
  return longest;
}

// Opens each window for the first time, in the order of their classes.
BENCH(
    WindowsThatOpenSlowly,
    .amount =
        [] {
          constexpr double kMost = 50 / 5.0;  // a phone takes five times as long
          ComeHome();
          int slow = 0;
          for (auto* kind : AllViewKinds()) {
            if (!*kind->address || kind->name.ends_with("LobbyView")) continue;  // those come behind the loading screen
            const double longest = LongestFrame(*kind);
            if (longest <= kMost) continue;
            ++slow;
            std::printf("  %s: %.1f ms\n", std::string(kind->name).c_str(), longest);
          }
          return double(slow);
        },
    .most = 0);

}  // namespace
