// Players choose how others see them.
#include <gtest/gtest.h>

#include "items/avatar_model.h"
#include "tests/play/player.h"
#include "ui/view_system.h"

namespace {

TEST(Look, ChangesOnlyAfterOkAndOnlyToUnlockedItems) {
  Player player;
  auto& looks = *AvatarModel::Instance();
  looks.CheckState();
  looks.UnLock(1201);
  const int32_t before = looks.UsingAvatar()->Item_id;
  auto tapCell = [&](const std::string& list, size_t index) {
    auto cells = player.Find(list + "/Viewport/Content");
    ASSERT_TRUE(cells && cells->ChildCount() > index) << list;
    EXPECT_TRUE(player.TapAt(player.PixelsOf(*cells->Child(index))));
  };
  ASSERT_TRUE(UIViewSystem::Instance()->Open("UIPortraitSetView"));
  player.Play(1);
  player.Picture("Look");
  EXPECT_TRUE(player.Sees("ClaimButton"));

  // A locked one says how to get it, for a while, and can't be taken.
  tapCell("HeadList", 6);
  player.Play(0.5);
  player.Picture("LookLocked");
  EXPECT_TRUE(player.Sees("BubbleGroup") && player.Sees("GrayButton"));
  EXPECT_FALSE(player.Sees("ClaimButton"));
  player.Play(3);
  EXPECT_FALSE(player.Sees("BubbleGroup"));

  player.Tap("Tab3");
  EXPECT_TRUE(player.Sees("GrayButton"));  // no badge yet
  tapCell("BadgeList", 0);
  player.Play(0.5);
  player.Picture("LookBadges");
  EXPECT_FALSE(looks.HaveRedPoint(AvatarModel::Kind::Badge, 1201));
  EXPECT_EQ(looks.UsingBadgeItemId(), 0);
  player.Tap("ClaimButton");
  player.Play(1);
  EXPECT_EQ(looks.UsingBadgeItemId(), 1201);
  EXPECT_EQ(looks.UsingAvatar()->Item_id, before);
  EXPECT_FALSE(player.Sees("HeadList"));
}

}  // namespace
