#include "ui/red_points/red_point_center.h"

#include <gtest/gtest.h>

#include "core/event_dispatcher.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"

using namespace engine;

namespace {

TEST(RedPoints, AddUpInTheirParents) {
  auto& center = RedPointCenter::Instance();
  auto badge = Node::Make("Badge");
  badge->SetActive(false);
  badge->Add<RedPointController>()->SetData("menu.set");
  badge->SetActive(true);
  EXPECT_FALSE(badge->Active()) << "not even the first frame may show it";
  auto stray = Node::Make("Stray");
  stray->Add<RedPointController>()->SetData("nobody");
  Step(0.05);
  EXPECT_FALSE(badge->Active());
  EXPECT_FALSE(stray->Active());
  center.Set("menu.set.contact_us", 1);
  center.Set("menu.dailybonus", 2);
  EXPECT_EQ(center.Get("menu.set"), 1);
  EXPECT_EQ(center.Get("menu"), 3);
  Step(0.05);
  EXPECT_TRUE(badge->Active());
  const int faults = FaultCount();
  center.Set("menu", 9);
  center.Set("nobody", 9);
  EXPECT_EQ(FaultCount(), faults + 2) << "counts can be set only for known points without children";
  EXPECT_EQ(center.Get("menu"), 3);
  EXPECT_EQ(center.Get("nobody"), 0);
  center.Set("menu.set.contact_us", 0);
  center.Set("menu.dailybonus", 0);
  Step(0.05);
  EXPECT_FALSE(badge->Active());
  DestroyNow(badge);
  DestroyNow(stray);
}

}  // namespace
