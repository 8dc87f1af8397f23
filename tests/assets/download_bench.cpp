#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>

#include "assets/download_manager.h"
#include "assets/file_paths.h"
#include "core/debug_util.h"
#include "core/settings/configuration_controller.h"
#include "engine/data/cipher.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "tests/bench.h"
#include "tests/built_content.h"
#include "tests/net/game_server.h"

using namespace engine;

namespace {

constexpr size_t kSize = 64 << 20;

struct Resources {
  std::string folder = std::filesystem::temp_directory_path() / "download-bench";
  std::string bytes = std::string(kSize, 'x');
  std::string md5 = Md5(bytes);
  GameServer server{"--files " + folder};
  double longest = 0;  // the longest frame, in ms of the main thread's own work

  Resources() {
    DebugUtil::LogEnable = false;
    Platform::Get().contentFolder = BuiltContent();
    Platform::Get().dataFolder = folder + "/device";
    ReplaceFile(folder + "/android/new/big.ab", bytes);
    ConfigurationController::Instance().Res_Server_URL_Beta = server.Address() + "/files/";
  }
  ~Resources() { std::filesystem::remove_all(folder); }
  static Resources& Get() {
    static Resources resources;
    return resources;
  }
};

double OwnTime() {
  timespec now;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}

void Fetch(int times) {
  auto& resources = Resources::Get();
  while (times--) {
    auto info = DownloadManager::Instance().DownloadInSeconds("new", "big.ab", resources.md5, nullptr, nullptr);
    while (!info->isFinished) {
      double start = OwnTime();
      Step(0.002);
      resources.longest = std::max(resources.longest, OwnTime() - start);
      timespec pause{0, 2'000'000};
      nanosleep(&pause, nullptr);
    }
    if (info->result != DownloadResult::Success) std::abort();
  }
}
// Measures what the disk and the digest take by themselves.
void Write(int times) {
  auto& resources = Resources::Get();
  while (times--) {
    ReplaceFile(resources.folder + "/bare", resources.bytes);
    UseResult(AssetUtils::BuildFileMd5(resources.folder + "/bare"));
  }
}
void CheckFrames() {
  if (double longest = Resources::Get().longest; longest > 16) {
    std::printf("a frame took %.1f ms during a download\n", longest);
    std::exit(1);
  }
}

}  // namespace

BENCH(download_64_mb, .ours = Fetch, .bare = Write, .mostRatio = 3, .times = 1, .after = CheckFrames);
