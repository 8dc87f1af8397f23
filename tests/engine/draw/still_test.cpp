// What stands still in a scene costs no memory, frame after frame.
#include "draw_fixture.h"
#include "engine/draw/lines.h"
#include "engine/draw/particles.h"
#include "engine/draw/text.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>

using namespace engine;

namespace {

bool counting = false;
int allocations = 0;

struct CountingPainter : Painter {
  int drawn = 0;
  void Triangles(const DrawState&, std::span<const Vertex>, std::span<const uint16_t>) override { ++drawn; }
  void Mask(const DrawState&, std::span<const Vertex>, std::span<const uint16_t>, bool) override {}
  Vec2 ToPixels(Vec3 world) const override { return world.xy(); }
};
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
  frame();
  __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { allocations += counting; },
                                            [](const volatile void*) {});
  painter.drawn = 0;
  counting = true;
  for (int i = 0; i < 10; ++i) frame();
  counting = false;
  EXPECT_EQ(painter.drawn, 40);
  EXPECT_EQ(allocations, 0);
}

}  // namespace
#endif
