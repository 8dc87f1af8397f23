// A screen on which nothing happens costs no memory, frame after frame.
#include "engine/draw/painter.h"
#include "tests/content/built_content.h"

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

using StillTest = BuiltContent;

TEST_F(StillTest, AStillScreenAllocatesNothing) {
  ASSERT_TRUE(Instantiate("Prefabs/Sample/Everything", canvas));
  CountingPainter painter;
  auto frame = [&] {
    Step(0.02);
    canvas->Get<Canvas>()->Paint(painter);
  };
  for (int i = 0; i < 5; ++i) frame();
  __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { allocations += counting; },
                                            [](const volatile void*) {});
  painter.drawn = 0;
  counting = true;
  for (int i = 0; i < 10; ++i) frame();
  counting = false;
  EXPECT_GT(painter.drawn, 300);
  EXPECT_EQ(allocations, 0);
}

}  // namespace
#endif
