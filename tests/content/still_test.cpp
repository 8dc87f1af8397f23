// A screen on which nothing happens costs no memory, frame after frame.
#include "engine/draw/painter.h"
#include "tests/allocations.h"
#include "tests/content/built_content.h"

#if __has_feature(address_sanitizer)
using namespace engine;

namespace {

struct CountingPainter : Painter {
  int drawn = 0;
  void Triangles(const DrawState&, std::span<const Vertex>, std::span<const uint16_t>) override { ++drawn; }
  void Mask(const DrawState&, std::span<const Vertex>, std::span<const uint16_t>, bool) override {}
  Vec2 ToPixels(Vec3 world) const override { return world.xy(); }
};

using StillTest = BuiltContent;

TEST_F(StillTest, AStillScreenAllocatesNothing) {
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
