#pragma once
#include <unistd.h>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "engine/scene/node.h"

namespace engine {

// The device of a test, which sets its facts and sees what the game asked of it. Its clock goes with the frames, so
// that an hour passes as fast as the test steps through it.
class ScriptedPlatform : public Platform {
 public:
  ScriptedPlatform() {
    // Each test program's own, which goes with it.
    static const struct Folder {
      const std::string path = std::filesystem::temp_directory_path() / ("phone" + std::to_string(getpid()));
      Folder() { std::filesystem::remove_all(path); }
      ~Folder() { std::filesystem::remove_all(path); }
    } folder;
    data_folder = folder.path;
  }
  int64_t start_ms = 1767225600000;  // 2026-01-01
  int32_t zone_minutes = 0;
  int64_t free_bytes = -1;
  bool somebody_takes_addresses = true;
  std::vector<std::string> opened;
  std::vector<Shared> shared;
  std::function<void(int64_t ms)> sleeps;  // also elsewhere time goes on

  int64_t NowMs() const override { return start_ms + int64_t((Time().realNow - began_) * 1000 + 0.5); }
  int32_t ZoneOffsetMinutes(int64_t) const override { return zone_minutes; }
  int64_t FreeBytes() const override { return free_bytes; }
  // He puts the phone away for so long: its clock goes on, but there are no frames.
  void Sleep(int64_t ms) {
    NotifyPause(true);
    start_ms += ms;
    if (sleeps) sleeps(ms);
    NotifyPause(false);
  }
  bool Share(const Shared& what) override {
    shared.push_back(what);
    return true;
  }

 protected:
  bool Open(const std::string& address) override {
    if (somebody_takes_addresses) opened.push_back(address);
    return somebody_takes_addresses;
  }

 private:
  double began_ = Time().realNow;
};

}  // namespace engine
