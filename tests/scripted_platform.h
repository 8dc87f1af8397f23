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

// The device for tests, which set its state and see what the game has asked of it. Its clock advances with the frames,
// so an hour passes as fast as the test can step through it.
class ScriptedPlatform : public Platform {
 public:
  ScriptedPlatform() {
    // Each test program has a folder of its own, which is deleted at the end.
    static const struct Folder {
      const std::string path = std::filesystem::temp_directory_path() / ("phone" + std::to_string(getpid()));
      Folder() { std::filesystem::remove_all(path); }
      ~Folder() { std::filesystem::remove_all(path); }
    } folder;
    dataFolder = folder.path;
  }
  int64_t startMs = 1767225600000;  // 2026-01-01
  int32_t zoneMinutes = 0;
  int64_t freeBytes = -1;
  bool somebodyTakesAddresses = true;
  std::vector<std::string> opened;
  std::vector<Shared> shared;
  std::function<void(int64_t ms)> sleeps;  // called so that other clocks can go on, too

  int64_t NowMs() const override { return startMs + int64_t((Time().realNow - began_) * 1000 + 0.5); }
  int32_t ZoneOffsetMinutes(int64_t) const override { return zoneMinutes; }
  int64_t FreeBytes() const override { return freeBytes; }
  // Puts the phone away for this long: its clock goes on, but there are no frames.
  void Sleep(int64_t ms) {
    NotifyPause(true);
    startMs += ms;
    if (sleeps) sleeps(ms);
    NotifyPause(false);
  }
  bool Share(const Shared& what) override {
    shared.push_back(what);
    return true;
  }

 protected:
  bool Open(const std::string& address) override {
    if (somebodyTakesAddresses) opened.push_back(address);
    return somebodyTakesAddresses;
  }

 private:
  double began_ = Time().realNow;
};

}  // namespace engine
