#include "assets/helpers/reserved/runtime_atlas.h"

#include "engine/draw/render_target.h"
#include "engine/platform/platform.h"
#include "tests/built_content.h"
#include "tests/engine/draw/draw_fixture.h"
#include "ui/quality_mgr.h"

using namespace engine;

namespace {

struct RuntimeAtlasTest : DrawFixture {
  static void TearDownTestSuite() { Renderer::Close(); }  // the frames of other tests needn't be drawn
  Ref<SpriteRenderer> Named(Vec3 at, uint32_t color, std::string name) {
    auto renderer = Put(at, color);
    auto sprite = std::make_shared<Sprite>(**renderer->sprite);
    sprite->name = std::move(name);
    renderer->sprite = sprite;
    return renderer;
  }
};

}  // namespace

TEST_F(RuntimeAtlasTest, SceneLooksTheSameWithARuntimeAtlas) {
  Platform::Get().contentFolder = BuiltContent();
  auto red = Named({-3, 0, 0}, 0xFF0000FF, "red"), blue = Named({0, 0, 0}, 0xFFFF0000, "blue");
  auto sharp = Named({3, 0, 0}, 0xFF00FF00, "107_26"), shadow = Named({0, 3, 0}, 0xFFFFFFFF, "shadow");
  auto again = Put({-3, 3, 0}, 0);
  again->sprite = *red->sprite;
  auto before = *shadow->sprite;
  auto& manager = RuntimeAtlasManager::Instance();
  manager.Replace(false, 1, world, false);
  EXPECT_EQ((*red->sprite)->name, "red") << "the sprite is unchanged until its batch is made";
  manager.GenerateLast(false, 1);
  EXPECT_EQ((*red->sprite)->name, "RT_red");
  EXPECT_EQ((*red->sprite)->texture, (*blue->sprite)->texture);
  EXPECT_EQ(*again->sprite, *red->sprite);
  EXPECT_NE((*red->sprite)->texture, (*sharp->sprite)->texture);
  EXPECT_EQ(*shadow->sprite, before);
  manager.ClearTemp(false, 1);
  manager.ReleaseRuntimeTexture();
  for (auto [x, y] : {std::pair{-3.f, 0.f}, {-3.f, 3.f}}) EXPECT_GT(At(x, y).r, 0.9f);
  EXPECT_GT(At(0, 0).b, 0.9f);
  EXPECT_LT(At(0, 0).r, 0.1f);
  EXPECT_GT(At(3, 0).g, 0.9f);
}

TEST_F(RuntimeAtlasTest, WeakDevicesGetSmallTextures) {
  auto before = std::pair(Platform::Get().model, QualityMgr::Level);
  QualityMgr::Level = QualityMgr::QualityLevel::High;
  EXPECT_EQ(RuntimeAtlas(false, 100, 8192, 9).TextureSetting().maxSize, 8192);
  Platform::Get().model = "Redmi 8A Pro";
  EXPECT_EQ(RuntimeAtlas(false, 100, 8192, 9).TextureSetting().maxSize, 4096);
  Platform::Get().model = before.first;
  // Two textures: the first is made as soon as its half of the space is full, the last one for the rest.
  QualityMgr::Level = QualityMgr::QualityLevel::Medium;
  RuntimeAtlas atlas(false, 64, 64, 9);
  for (int i = 0; i < 5; ++i) {
    auto sprite = Named({}, 0xFF0000FF, "a");  // of 16 pixels
    if (atlas.AddTest(sprite)) atlas.AddToAtlas(sprite, false);
  }
  EXPECT_EQ(atlas.TextureList.size(), 1u);
  atlas.GenerateLast();
  EXPECT_EQ(atlas.TextureList.size(), 2u);
  QualityMgr::Level = before.second;
}
