#include <gtest/gtest.h>

#include <cstdlib>

#include "assets/asset_pack.h"
#include "engine/draw/mesh.h"
#include "engine/draw/particles.h"
#include "engine/draw/render_target.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/draw/text.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"

using namespace engine;

namespace {

// A small picture of a world ten units high.
struct DrawTest : testing::Test {
  static constexpr int kSize = 100;
  Ref<Node> world = Node::Make("World");
  Ref<Camera> camera;
  DrawTest() {
    UseAssetPack(std::string(std::getenv("GAME_CONTENT")) + "/assetpack");
    if (!Renderer::Open({.width = kSize, .height = kSize, .window = false, .samples = 0})) return;
    auto node = Node::Make("Main Camera", world);
    node->SetPosition({0, 0, -10});
    camera = node->Add<Camera>();
    camera->half_height = 5;
    camera->background = Color{0, 0, 0};
  }
  ~DrawTest() override {
    DestroyNow(world);
    Step(0);
  }
  void SetUp() override {
    if (!Renderer::IsOpen()) GTEST_SKIP() << "no graphics here";
  }
  // At a point of the world.
  Color At(float x, float y) {
    Step(0.01);
    auto picture = Renderer::ReadPixels();
    uint32_t p = picture.pixels[size_t((y + 5) * 10) * kSize + size_t((x + 5) * 10)];
    return {float(p & 255) / 255, float(p >> 8 & 255) / 255, float(p >> 16 & 255) / 255};
  }
  std::shared_ptr<const Sprite> Square(uint32_t color, int size = 4) {
    std::vector<uint32_t> pixels(size_t(size * size), color);
    auto texture = Texture::Make(size, size, pixels);
    texture->Smooth(false);
    return MakeSprite(texture, 100.f / float(size));  // one unit of the world
  }
  Ref<SpriteRenderer> Put(Vec3 at, uint32_t color, float scale = 1) {
    auto node = Node::Make("Sprite", world);
    node->SetPosition(at);
    node->SetScale(scale);
    auto sprite = node->Add<SpriteRenderer>();
    sprite->sprite = Square(color);
    return sprite;
  }
};

TEST_F(DrawTest, OrderGoesBeforeDepth) {
  auto red = Put({0, 0, 0}, 0xFF0000FF), blue = Put({0, 0, 1}, 0xFFFF0000);
  EXPECT_GT(At(0, 0).r, 0.9f);
  blue->order = 1;
  EXPECT_GT(At(0, 0).b, 0.9f);
  red->sorting_layer = 1;
  EXPECT_GT(At(0, 0).r, 0.9f);
  red->node()->SetLayer(3);
  camera->layers = ~(1 << 3);
  EXPECT_GT(At(0, 0).b, 0.9f);
  blue->grey = 1;
  EXPECT_LT(At(0, 0).b, 0.5f);
}

TEST_F(DrawTest, MasksShowSpritesInsideOrOutside) {
  auto big = Put({0, 0, 0}, 0xFF00FF00, 6);
  auto node = Node::Make("Mask", world);
  auto mask = node->Add<SpriteMask>();
  mask->sprite = Square(0xFFFFFFFF);
  node->SetScale(2);
  big->mask = MaskUse::Inside;
  EXPECT_GT(At(0, 0).g, 0.9f);
  EXPECT_LT(At(2, 0).g, 0.1f);
  big->mask = MaskUse::Outside;
  EXPECT_LT(At(0, 0).g, 0.1f);
  EXPECT_GT(At(2, 0).g, 0.9f);
  mask->from = 5;  // not for this order
  EXPECT_GT(At(0, 0).g, 0.9f);
}

TEST_F(DrawTest, ACameraCanDrawIntoAPicture) {
  Put({0, 0, 0}, 0xFF0000FF, 20);
  camera->target = RenderTarget::Make(16, 16);
  Step(0.01);
  auto picture = Renderer::ReadPixels(camera->target.get());
  EXPECT_EQ(picture.width, 16);
  EXPECT_EQ(picture.pixels[100], 0xFF0000FFu);
}

TEST_F(DrawTest, SolidThingsHideWhatIsBehindThem) {
  auto make = [&](Vec3 at, const char* hue) {
    auto node = Node::Make("Ball", world);
    node->SetPosition(at);
    node->SetScale(2);
    auto renderer = node->Add<MeshRenderer>();
    renderer->SetMesh(
        std::static_pointer_cast<Mesh>(Mesh::Decode("<Item><Puff hue=\"" + std::string(hue) + "\"/></Item>", "Ball")));
    return renderer;
  };
  make({0, 0, 0}, "green");
  make({0, 0, 4}, "red");
  Color seen = At(0, 0);
  EXPECT_GT(seen.g, seen.r);
  auto front = make({0, 0, -4}, "red");
  seen = At(0, 0);
  EXPECT_GT(seen.r, seen.g);
  EXPECT_EQ(front->GetMesh()->Hull().size() > 6, true);
}

TEST_F(DrawTest, TextIsThereInTheFirstFrame) {
  TextBlock block;
  TextStyle style = FindTextStyle("body");
  style.size = 300;
  block.Set("I", style, {1000, 1000});
  EXPECT_EQ(block.LineCount(), 1);
  struct Shown : Drawable {
    TextBlock* block = nullptr;
    void Paint(Painter& painter) override {
      block->Paint(painter, {}, Mat4::Placement({-5, -5, 0}, {}, {0.01f, 0.01f, 1}), {1, 1, 1});
    }
  };
  auto shown = Node::Make("Text", world)->Add<Shown>();
  shown->block = &block;
  EXPECT_GT(At(0, 0).r, 0.3f);
}

TEST(Text, WrapsShrinksAndKnowsItsLinks) {
  UseAssetPack(std::string(std::getenv("GAME_CONTENT")) + "/assetpack");
  TextStyle style = FindTextStyle("body");
  TextBlock block;
  block.Set("one two three four five six seven", style, {200, 400});
  EXPECT_GT(block.LineCount(), 2);
  EXPECT_LE(block.Size().x, 200.5f);
  block.Set("Collect", style, {110, 60});
  EXPECT_EQ(block.LineCount(), 1);
  EXPECT_LT(block.UsedSize(), style.size);
  style.tags = true;
  block.Set("see <a href=rules>here</a>, <b>now</b> <3", style, {900, 100});
  EXPECT_EQ(block.Characters().size(), 16u);
  Vec2 link = block.Characters()[5].at + Vec2{2, 5};
  EXPECT_EQ(block.LinkAt(link), "rules");
  EXPECT_EQ(block.LinkAt({5, 50}), "");
  for (const char* text :
       {"日本語の長い文章はどこでも折り返せます", "ข้อความภาษาไทยยาวมากที่ไม่มีช่องว่างเลย", "مرحبا بالعالم"}) {
    block.Set(text, FindTextStyle("body"), {200, 400});
    EXPECT_GT(block.Characters().size(), 5u);
    EXPECT_LE(block.Size().x, 201);
  }
}

TEST(Atlas, DamagedFilesAreNone) {
  AtlasFile file{2, 2, {}, {1, 2, 3, 4}};
  file.sprites.emplace_back().name = "a";
  std::string whole = file.Write();
  EXPECT_TRUE(SpriteAtlas::Decode(whole, ""));
  for (size_t cut = 0; cut < whole.size(); cut += 3) EXPECT_FALSE(SpriteAtlas::Decode(whole.substr(0, cut), ""));
}

}  // namespace
