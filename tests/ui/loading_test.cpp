#include <gtest/gtest.h>

#include "core/utils.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"
#include "ui/loading/loading_screen.h"

using namespace engine;

namespace {

struct LoadingTest : testing::Test, Object {
  Player player;
  float progress = 0;
  UILoadingController::LoadingData Tell() { return {progress, ""}; }
};

TEST_F(LoadingTest, ProgressNeverDecreasesWithinAStep) {
  using Loading = UILoadingController;
  GetStorage<StorageCommon>().playerId = 7;
  Loading::Show({static_cast<LoadingTest*>(this), &LoadingTest::Tell});
  progress = 0.5f;
  player.Play(0.1);
  progress = 0.3f;
  player.Play(0.1);
  EXPECT_EQ(player.Text("progressinfo"), "Unpacking the toys… 50%");
  EXPECT_EQ(player.Text("UIDText"), "User ID: " + Utils::PlayerIdToString(7));
  player.Picture("loading");
  Loading::SetStep(Loading::LoadingStep::DownloadRes);
  EXPECT_EQ(player.Text("progressinfo"), "Fetching new toys… 0%");
  player.Play(0.1);
  EXPECT_EQ(player.Text("progressinfo"), "Fetching new toys… 30%");
  Loading::Hide();
  player.Play(0.1);
  EXPECT_FALSE(player.Sees("progressinfo"));
}

}  // namespace
