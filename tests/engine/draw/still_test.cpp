// Checks that drawing a scene in which nothing moves allocates no memory.
#include "draw_fixture.h"
#include "engine/draw/lines.h"
#include "engine/draw/particles.h"
#include "engine/draw/text.h"
#include "tests/allocations.h"
#include "tests/counting_painter.h"

#if __has_feature(address_sanitizer)
using namespace engine;

namespace {

struct Shown : Drawable {
  TextBlock block;
  void Paint(Painter& painter) override { block.Paint(painter, {}, {}, {}); }
};

using StillSceneTest = DrawFixture;

TEST_F(StillSceneTest, PaintingAllocatesNothing) {
  Put({0, 0, 0}, 0xFF0000FF);
  auto line = Node::Make("Line", world)->Add<LineRenderer>();
  line->points = {{0, 0}, {1, 1}, {2, 0}};
  auto stars = Node::Make("Stars", world)->Add<Particles>();
  stars->Burst(20);
  Node::Make("Text", world)->Add<Shown>()->block.Set("Level 12", FindTextStyle("play"), {300, 80});
  CountingPainter painter;
  auto frame = [&] {
    for (Drawable* d : Drawable::All()) d->Paint(painter);
  };
  Step(0.01);
  EXPECT_TRUE(ComesToRest(frame));
  painter.drawn = 0;
  frame();
  EXPECT_EQ(painter.drawn, 4);
}

}  // namespace
#endif
