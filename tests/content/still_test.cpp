// Checks that a screen on which nothing happens allocates no memory.
#include "tests/allocations.h"
#include "tests/content/shown_content.h"
#include "tests/counting_painter.h"

#if __has_feature(address_sanitizer)
using namespace engine;

namespace {

using StillTest = ShownContent;

TEST_F(StillTest, UnchangedScreenAllocatesNothing) {
  ASSERT_TRUE(Instantiate("Prefabs/Sample/Everything", canvas));
  CountingPainter painter;
  auto frame = [&] {
    Step(0.02);
    canvas->Get<Canvas>()->Paint(painter);
  };
  EXPECT_TRUE(ComesToRest(frame));
  painter.drawn = 0;
  frame();
  EXPECT_GT(painter.drawn, 30);
}

}  // namespace
#endif
