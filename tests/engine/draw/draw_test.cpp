#include <limits>

#include "draw_fixture.h"
#include "engine/data/text.h"
#include "engine/draw/flat_mesh.h"
#include "engine/draw/lines.h"
#include "engine/draw/material.h"
#include "engine/draw/mesh.h"
#include "engine/draw/particles.h"
#include "engine/draw/render_target.h"
#include "engine/draw/text.h"
#include "engine/object/log.h"

using namespace engine;

namespace {

using DrawTest = DrawFixture;

TEST_F(DrawTest, SortingOrderTakesPrecedenceOverDepth) {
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
  mask->from = 5;  // no longer applies to the sprites' order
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
// Some graphics chips support no more than one sample.
TEST_F(DrawTest, RendersToATargetWithOneSample) {
  Put({0, 0, 0}, 0xFF0000FF, 20);
  camera->target = RenderTarget::Make(16, 16, true, 1);
  Step(0.01);
  EXPECT_EQ(Renderer::ReadPixels(camera->target.get()).pixels[100], 0xFF0000FFu);
}

// Touches and layouts mustn't notice the resolution, even after the window has changed its size.
TEST_F(DrawTest, LowerResolutionLeavesTheScreenSizeUnchanged) {
  Put({2, 2, 0}, 0xFF0000FF);
  Renderer::SetResolution(50, 20);
  for (int size : {kSize, 2 * kSize}) {
    Renderer::Open({.width = size, .height = size, .window = false, .samples = 0});
    Step(0.01);
    EXPECT_EQ(ScreenSize(), (Vec2{float(size), float(size)}));
    const auto picture = Renderer::ReadPixels();
    ASSERT_EQ(picture.width, 50);
    const Vec2 at = camera->WorldToScreen({2, 2, 0}).xy() * (50.f / float(size));
    EXPECT_EQ(picture.pixels[size_t(at.y) * 50 + size_t(at.x)], 0xFF0000FFu);
  }
  Renderer::SetResolution(0, 0);
  Renderer::Open({.width = kSize, .height = kSize, .window = false, .samples = 0});
}

TEST_F(DrawTest, MeshesHideWhatIsBehindThem) {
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
  auto& hull = front->GetMesh()->Hull();
  EXPECT_LE(hull.size(), 32u);
  for (Vec3 way : {Vec3{1, 0, 0}, {0, -1, 0}, {0.6f, 0.8f, 0}, {0.577f, 0.577f, -0.577f}}) {
    float reach = 0;
    for (Vec3 corner : hull) reach = std::max(reach, Dot(corner, way));
    EXPECT_GT(reach, 0.88f) << "the hull covers nearly the whole ball";
  }
}

TEST_F(DrawTest, MeshFacesHaveNoHolesFromFarAway) {
  camera->farthest = 2000;
  camera->background = Color{1, 1, 1};
  auto box = Node::Make("Box", world);
  box->SetScale(4);
  box->Add<MeshRenderer>()->SetMesh(
      std::static_pointer_cast<Mesh>(Mesh::Decode("<Item><Box hue=\"gold\" size=\"2 2 1\"/></Item>", "Box")));
  int dark = 0;
  for (Vec3 way : {Vec3{0.1f, -0.9f, 0.3f}, {0.3f, -0.7f, 0.5f}, {0.2f, -0.5f, -0.7f}}) {
    way = Normalized(way);
    camera->node()->SetPosition(way * -1000);
    for (auto node : {camera->node(), box.get()}) node->SetRotation(Quat::Look(way, {0, 0, 1}));
    Step(0.01);
    for (uint32_t pixel : Renderer::ReadPixels().pixels) dark += (pixel & 255) < 100;
  }
  EXPECT_EQ(dark, 0);
}

TEST_F(DrawTest, ShadowsFollowMovingMeshes) {
  const MeshLight usual = SolidLight();
  SolidLight().floor = 0;
  SolidLight().toward = {1, 1, 0};
  camera->background = Color{1, 1, 1};
  camera->node()->SetPosition({0, 20, 0});
  camera->node()->SetRotation(Quat::Look({0, -1, 0}, {0, 0, 1}));
  auto thing = Node::Make("Thing", world);
  thing->SetPosition({2, 3, 0});
  thing->Add<MeshRenderer>()->SetMesh(
      std::static_pointer_cast<Mesh>(Mesh::Decode("<Item><Puff hue=\"gold\"/></Item>", "Ball")));
  for (float z : {0.f, 0.f, 3.f, 3.f}) {  // moves once, and rests otherwise
    thing->SetPosition({2, 3, z});
    EXPECT_LT(At(-1, z).g, 0.8f) << z;
    EXPECT_GT(At(-1, 3 - z).g, 0.95f) << z;
  }
  SolidLight() = usual;
}

// A heap that only another camera sees costs nothing, and doesn't hide what lies at the edge.
TEST_F(DrawTest, MeshesOutOfViewAreNotDrawn) {
  const auto ball = std::static_pointer_cast<Mesh>(Mesh::Decode("<Item><Puff hue=\"gold\"/></Item>", ""));
  auto put = [&](Vec3 at) {
    auto node = Node::Make("Ball", world);
    node->SetPosition(at);
    node->Add<MeshRenderer>()->SetMesh(ball);
  };
  put({0, -4.5f, 0});
  At(0, 0);
  const int alone = Renderer::LastFrame().meshTriangles;
  EXPECT_GT(alone, 0);
  for (float x : {-1.f, 0.f, 1.f}) put({x, -12, -4});
  At(0, 0);
  EXPECT_EQ(Renderer::LastFrame().meshTriangles, alone);
}

TEST_F(DrawTest, TextAppearsInTheFirstFrame) {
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

TEST_F(DrawTest, MaterialAffectsOnlySpritesThatUseIt) {
  AddShader("test-swap", "_Part", "return mix(picture, picture.bgra, _Part.x);");
  auto shared = std::make_shared<Material>("test-swap");
  auto left = Put({-2, 0, 0}, 0xFF0000FF), right = Put({2, 0, 0}, 0xFF0000FF);
  left->material = shared;
  right->material = shared->Copy();
  shared->Set("_Part", 1);
  EXPECT_GT(At(-2, 0).b, 0.9f);
  EXPECT_GT(At(2, 0).r, 0.9f);
  right->material = std::make_shared<Material>("nobody wrote this one");
  int faults = FaultCount();
  EXPECT_GT(At(2, 0).r, 0.9f);  // drawn without the material
  EXPECT_EQ(FaultCount(), faults + 1);
}

TEST_F(DrawTest, MarkedMeshHasAnOutline) {
  auto node = Node::Make("Ball", world);
  node->SetScale(2);
  auto renderer = node->Add<MeshRenderer>();
  renderer->SetMesh(std::static_pointer_cast<Mesh>(Mesh::Decode("<Item><Puff hue=\"green\"/></Item>", "")));
  renderer->look.outline = 54;  // in screen units: a square screen is 1920 high
  renderer->look.outlineColor = Color{0, 0, 1};
  EXPECT_LT(At(2.5f, 0).b, 0.1f);
  renderer->look.marked = true;
  EXPECT_GT(At(2.5f, 0).b, 0.9f);
  EXPECT_GT(At(0, 0).g, 0.5f);
}

TEST_F(DrawTest, SortingGroupKeepsItsSpritesTogether) {
  auto group = Node::Make("Figure", world);
  auto part = [&](int order, uint32_t color) {
    auto sprite = Put({0, 0, 0}, color);
    sprite->node()->SetParent(group);
    sprite->order = order;
  };
  part(10, 0xFF0000FF);
  auto other = Put({0, 0, 0}, 0xFFFF0000);
  other->order = 5;
  EXPECT_GT(At(0, 0).r, 0.9f);
  auto sorting = group->Add<SortingGroup>();  // its order is 0
  EXPECT_GT(At(0, 0).b, 0.9f);
  part(20, 0xFF00FF00);
  sorting->order = 6;
  EXPECT_GT(At(0, 0).g, 0.9f);
  sorting->SetEnabled(false);
  other->order = 15;
  EXPECT_GT(At(0, 0).g, 0.9f);
  other->order = 25;
  EXPECT_GT(At(0, 0).b, 0.9f);
}

TEST_F(DrawTest, SpritesTakeTheLayerOfTheirCanvas) {
  struct Sheet : Drawable {
    bool IsCanvas() const override { return true; }
  };
  camera->layers = 1 << 5;
  auto sheet = Node::Make("Sheet", world);
  sheet->SetLayer(5);
  sheet->Add<Sheet>();
  auto sprite = Put({0, 0, 0}, 0xFF0000FF);  // like one from a pool, which doesn't set layers
  EXPECT_EQ(At(0, 0).r, 0);
  sprite->node()->SetParent(sheet);
  EXPECT_GT(At(0, 0).r, 0.9f);
}

TEST_F(DrawTest, LinesFaceTheCameraAndHaveRoundCorners) {
  auto line = Node::Make("Line", world)->Add<LineRenderer>();
  line->width = 1;
  line->points = {{-3, -3}, {-3, 3}, {3, 3}};
  for (Vec2 on : {Vec2{-3, 0}, {0, 3}, {-3.3f, 3.1f}, {-3, -3.4f}}) EXPECT_GT(At(on.x, on.y).r, 0.9f) << on.x;
  for (Vec2 beside : {Vec2{0, 0}, {-3.45f, 3.45f}, {-2, -3}, {-3.4f, -3.4f}})
    EXPECT_LT(At(beside.x, beside.y).r, 0.1f) << beside.x;
  EXPECT_FLOAT_EQ(line->WorldBounds().extents.x, 3.5f);
  camera->node()->SetPosition({0, 10, 0});  // from above, on a line that lies on the ground
  camera->node()->SetAngles({90, 0, 0});
  for (Vec3& p : line->points) p = {p.x, 0, p.y};
  EXPECT_GT(At(-3.3f, 0).r, 0.9f);
}

TEST_F(DrawTest, ATrailFollowsItsNode) {
  auto trail = Node::Make("Star", world)->Add<Trail>();
  trail->life = 0.5f;
  for (int i = 0; i <= 10; ++i) {
    trail->node()->SetPosition({float(i) / 2, 0, 0});
    Step(0.1);
  }
  EXPECT_NEAR(trail->WorldBounds().Min().x, 2.5f, 0.6f);
  for (int i = 0; i < 10; ++i) Step(0.1);
  EXPECT_LE(trail->points.size(), 1u);
}

TEST_F(DrawTest, SpriteBoundsFollowTheNode) {
  auto sprite = Put({1, 2, 3}, 0xFFFFFFFF, 2);
  sprite->node()->SetAngles({0, 0, 90});
  sprite->size = Vec2{100, 300};
  Bounds bounds = sprite->WorldBounds();
  EXPECT_EQ(bounds.center, Vec3(1, 2, 3));
  EXPECT_NEAR(bounds.extents.x, 3, 1e-4f);
  EXPECT_NEAR(bounds.extents.y, 1, 1e-4f);
  EXPECT_TRUE(sprite->Contains({3.5f, 2, 3}));
  EXPECT_FALSE(sprite->Contains({1, 3.5f, 3}));
}

TEST_F(DrawTest, ManySpritesAndTextsTakeFewDrawCalls) {
  std::vector<std::shared_ptr<const Sprite>> pictures;
  for (uint32_t i = 0; i < 3; ++i) pictures.push_back(Square(0xFF000000 | i, 8));
  for (int i = 0; i < 2000; ++i) {
    auto sprite = Put({float(i % 40) / 4 - 5, float(i / 40) / 5 - 5, float(i % 5)}, 0, 0.1f);
    sprite->sprite = pictures[size_t(i % 3)];
  }
  struct Labels : Drawable {
    TextBlock block;
    void Paint(Painter& painter) override {
      for (int i = 0; i < 500; ++i) block.Paint(painter, {}, Mat4::Placement({-3, 0, 0}, {}, {0.01f, 0.01f, 1}), {});
    }
  };
  auto node = Node::Make("Texts", world);
  node->Add<Labels>()->block.Set("Level 12", FindTextStyle("button"), {600, 100});
  Step(0.01);
  EXPECT_GT(Renderer::LastFrame().vertices, 2000 * 4 + 500 * 3 * 4);
  EXPECT_LE(Renderer::LastFrame().drawCalls, 60);
}

TEST_F(DrawTest, SpritesWithTheSameMaskAreDrawnTogether) {
  Node::Make("Mask", world)->Add<SpriteMask>()->sprite = Square(0xFFFFFFFF);
  for (int i = 0; i < 50; ++i) Put({0, 0, float(i)}, 0xFF00FF00, 6)->mask = MaskUse::Inside;
  EXPECT_GT(At(0, 0).g, 0.9f);
  EXPECT_LT(At(2, 0).g, 0.1f);
  EXPECT_LE(Renderer::LastFrame().drawCalls, 2 + 50 / 4);
}

TEST_F(DrawTest, ExtremeParticleRatesDontFreezeTheGame) {
  auto stars = Node::Make("Stars", world)->Add<Particles>();
  stars->rate = 1e30f;
  stars->burst = std::numeric_limits<int32_t>::max();
  stars->duration = 0;
  Step(0.02);
  EXPECT_TRUE(stars->Alive());
}
TEST(Solids, InvalidCountsDontCreateHugeMeshes) {
  for (auto* part : {"<Dots ring=\"1 0 1e38\"/>", "<Dots ring=\"1 0 nan\"/>", "<Arms count=\"2147483647\"/>",
                     "<Strands hues=\"gold\" count=\"2147483647\"/>", "<Arms count=\"-5\"/>"}) {
    auto mesh = std::static_pointer_cast<Mesh>(Mesh::Decode("<Item>" + std::string(part) + "</Item>", "Thing"));
    if (mesh) EXPECT_LT(mesh->corners.size(), 100'000u) << part;
  }
}
TEST(Atlas, DamagedFilesAreRejected) {
  AtlasFile file{2, 2, {}, {1, 2, 3, 4}};
  file.sprites.emplace_back().name = "a";
  std::string whole = file.Write();
  EXPECT_TRUE(SpriteAtlas::Decode(whole, ""));
  for (size_t cut = 0; cut < whole.size(); cut += 3) EXPECT_FALSE(SpriteAtlas::Decode(whole.substr(0, cut), ""));
}
TEST(Atlas, PixelsSurviveWritingAndReading) {
  for (int width : {1, 3, 300}) {
    AtlasFile file{width, 200, {}, {}}, read;
    uint32_t seed = 1;
    for (int i = 0; i < width * 200; ++i) {
      seed = seed * 1664525 + 1013904223;
      const bool noise = i / 20000 == 1;
      file.pixels.push_back(noise ? seed : i % 50 ? file.pixels.back() : uint32_t(i % width));
    }
    std::string whole = file.Write();
    EXPECT_LT(whole.size(), file.pixels.size() * 4 + 100);
    ASSERT_TRUE(AtlasFile::Read(whole, read));
    EXPECT_TRUE(read.pixels == file.pixels) << width;
  }
}
TEST_F(DrawFixture, FrameIntervalSkipsFrames) {
  At(0, 0);
  Renderer::frameInterval = 2;
  Put({}, 0xFFFFFFFF);
  const float waits = At(0, 0).r, drawn = At(0, 0).r;
  Renderer::frameInterval = 1;
  EXPECT_EQ(waits, 0);
  EXPECT_EQ(drawn, 1);
}
TEST_F(DrawFixture, MissingSpriteIsTransparent) {
  const int faults = FaultCount();
  Put({}, 0, 3)->sprite = LoadShownSprite("Common01Atlas/no_such_picture");
  camera->background = Color{1, 0, 0};
  EXPECT_EQ(At(0, 0), Color(1, 0, 0));
  EXPECT_EQ(FaultCount(), faults) << "drawing it logs no errors";
}
TEST_F(DrawFixture, UnchangedSceneIsNotRedrawn) {
  auto sprite = Put({}, 0xFF0000FF);
  auto toy = Node::Make("Toy", world)->Add<MeshRenderer>();
  toy->node()->SetPosition({3, 0, 0});
  toy->SetMesh(std::static_pointer_cast<Mesh>(Mesh::Decode("<Item><Puff hue=\"red\" size=\"2 2 2\"/></Item>", "Toy")));
  for (int i = 0; i < 3; ++i) At(0, 0);
  auto drawn = [this](auto&& change) {
    const int before = Renderer::LastFrame().frames;
    change();
    At(0, 0);
    return Renderer::LastFrame().frames - before;
  };
  EXPECT_EQ(drawn([] {}), 0);
  EXPECT_EQ(drawn([&] { toy->look.flash = 0.5f; }), 1);
  EXPECT_EQ(drawn([&] { toy->node()->SetAngles({0, 1, 0}); }), 1);
  EXPECT_EQ(drawn([&] { sprite->SetColor({1, 1, 1, 0.5f}); }), 1);
  EXPECT_EQ(drawn([&] { camera->background = Color{0, 1, 0}; }), 1);
  EXPECT_EQ(drawn([&] { (**sprite->sprite).texture->SetPixels(0, 0, 4, 4, std::vector<uint32_t>(16, 0xFFFF0000)); }),
            1);
  EXPECT_GT(At(0, 0).b, 0.4f);
  EXPECT_EQ(drawn([] {}), 0);
}
TEST_F(DrawFixture, WorldBehindAWindowIsRedrawnLessOften) {
  constexpr int32_t kWindows = 5;
  auto front = Node::Make("Window Camera", world)->Add<Camera>();
  front->node()->SetPosition({0, 0, -10});
  front->half_height = 5;
  front->depth = 1;
  front->clears = false;
  front->layers = 1 << kWindows;
  camera->layers = ~(1 << kWindows);
  auto walker = Put({-3, 0, 0}, 0xFFFFFFFF), window = Put({3, 0, 0}, 0xFFFFFFFF);
  window->node()->SetLayer(kWindows);
  for (int i = 0; i < 3; ++i) At(0, 0);
  Renderer::worldInterval = 3;
  auto drawn = [this](Ref<SpriteRenderer> moves) {
    const int before = Renderer::LastFrame().frames;
    if (moves) moves->node()->SetPosition(moves->node()->Position() + Vec3{0, 0.1f, 0});
    At(0, 0);
    return Renderer::LastFrame().frames - before;
  };
  EXPECT_EQ(drawn(window), 1);
  EXPECT_EQ(drawn(walker), 0);
  EXPECT_EQ(drawn(walker), 0);
  EXPECT_EQ(drawn(walker), 1);
  EXPECT_EQ(drawn(walker), 0);
  EXPECT_EQ(drawn(window), 1);
  EXPECT_EQ(drawn(walker), 0);
  EXPECT_EQ(drawn(nullptr), 0);
  EXPECT_EQ(drawn(nullptr), 1) << "the sprite's last position is drawn";
  EXPECT_EQ(drawn(nullptr), 0);
  Renderer::worldInterval = 1;
  EXPECT_EQ(drawn(walker), 1);
}
TEST_F(DrawFixture, LaterGroundLayersCoverEarlierOnes) {
  struct Ground : Drawable {
    FlatMesh mesh;
    void AddMeshes(MeshPass& pass) override { pass.Add(mesh); }
    void Lay(float left, float right, Color color) {
      mesh.NextLayer();
      uint32_t last = 0;
      for (Vec2 at : {Vec2{left, -5}, {left, 5}, {right, 5}, {right, -5}}) last = mesh.Corner(at, color);
      for (uint32_t corner : {last - 2, last - 1}) mesh.Triangle(last - 3, corner, corner + 1, color.a >= 1);
    }
  };
  auto ground = world->Add<Ground>();
  ground->Lay(-5, 5, {1, 0, 0});
  ground->Lay(-5, 1, {0, 1, 0, 0.5f});
  ground->Lay(-1, 3, {0, 0, 1});
  ground->Lay(0, 1, {1, 1, 1, 0.5f});
  Put({4, 0, 0}, 0xFFFFFFFF);
  auto tenths = [&](float x) {
    Color color = At(x, 0);
    return Format("{0:0.0} {1:0.0} {2:0.0}", color.r, color.g, color.b);
  };
  EXPECT_EQ(tenths(-3), "0.5 0.5 0.0") << "half-transparent green over red";
  EXPECT_EQ(tenths(-0.5f), "0.0 0.0 1.0") << "opaque blue hides both";
  EXPECT_EQ(tenths(0.5f), "0.5 0.5 1.0");
  EXPECT_EQ(tenths(3.3f), "1.0 0.0 0.0");
  EXPECT_EQ(tenths(4), "1.0 1.0 1.0") << "sprites are drawn above the ground";
}
TEST(Atlas, SpriteKeepsItsAtlasInMemory) {
  AtlasFile file{1, 1, {}, {1}};
  file.sprites.emplace_back().name = "a";
  auto atlas = std::static_pointer_cast<SpriteAtlas>(SpriteAtlas::Decode(file.Write(), ""));
  std::weak_ptr<SpriteAtlas> looks = atlas;
  auto sprite = atlas->Find("a");
  atlas.reset();
  EXPECT_FALSE(looks.expired());
  sprite.reset();
  EXPECT_TRUE(looks.expired());
}

}  // namespace
