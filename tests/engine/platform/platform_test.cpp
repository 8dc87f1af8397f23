#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>

#include "engine/files/files.h"
#include "engine/platform/program.h"
#include "tests/scripted_platform.h"

using namespace engine;

namespace {

TEST(Platform, OpensOnlyWebAddressesStorePagesAndOwnLinks) {
  auto owned = New<ScriptedPlatform>();
  Ref<ScriptedPlatform> device = owned;
  Platform::Use(std::move(owned));
  for (auto bad : {"file:///etc/passwd", "javascript:alert(1)", "https://a b", "https://a\n", "", "market://x"})
    EXPECT_FALSE(Platform::Get().OpenAddress(bad)) << bad;
  EXPECT_TRUE(Platform::Get().OpenAddress("https://example.com/?a=$(id)"));
  EXPECT_TRUE(Platform::Get().OpenAddress("market://details?id=com.example"));
  std::vector<std::string> own;
  Platform::Get().LinkOpened.Add({device.get(), [&](std::string address) { own.push_back(address); }});
  EXPECT_TRUE(Platform::Get().OpenAddress("brimwell://?route=shop"));
  EXPECT_FALSE(Platform::Get().OpenAddress("brimwell://?a b"));
  EXPECT_EQ(own, std::vector<std::string>{"brimwell://?route=shop"});
  EXPECT_EQ(device->opened,
            (std::vector<std::string>{"https://example.com/?a=$(id)", "market://details?id=com.example"}));

  int64_t before = Platform::Get().NowMs();
  for (int i = 0; i < 10; ++i) Step(0.1);
  EXPECT_EQ(Platform::Get().NowMs() - before, 1000);
  Platform::Use(nullptr);
  Step(0);
}

// Otherwise a browser that stays open would hold the locks of the game's files.
TEST(Platform, StartedProgramsDontInheritOpenFiles) {
  int ends[2];
  ASSERT_EQ(pipe(ends), 0);
  const auto start = std::chrono::steady_clock::now();
  EXPECT_TRUE(StartProgram({"sleep", "1"}));
  close(ends[1]);
  char none = 0;
  EXPECT_EQ(read(ends[0], &none, 1), 0);
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(500));
  close(ends[0]);
}

TEST(Platform, KeepsTheDeviceIdInTheDataFolder) {
  std::string folder = std::filesystem::temp_directory_path() / ("platform" + std::to_string(getpid()));
  std::string id = MakeDesktop(folder, "")->deviceId;
  EXPECT_EQ(id.size(), 32u);
  EXPECT_EQ(MakeDesktop(folder, "")->deviceId, id);
  DeleteFolder(folder);
  EXPECT_NE(MakeDesktop(folder, "")->deviceId, id);
  DeleteFolder(folder);
  Step(0);
}

}  // namespace
