// Draws pictures for people to judge. With GAME_PICTURES=FOLDER, these tests save them in a large size.
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>

#include "engine/data/random.h"
#include "engine/draw/lines.h"
#include "engine/draw/mesh.h"
#include "engine/draw/renderer.h"
#include "engine/draw/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/physics/physics.h"
#include "engine/scene/camera.h"
#include "tests/built_content.h"

using namespace engine;

namespace {

struct LookTest : testing::Test {
  static constexpr int kWidth = 1080, kHeight = 1920;
  const char* folder = std::getenv("GAME_PICTURES");
  Ref<Node> world = Node::Make("World");
  int faults = FaultCount();

  void SetUp() override {
    UseBuiltContent();
    int part = folder ? 1 : 8;
    if (!Renderer::Open({.width = kWidth / part, .height = kHeight / part, .window = false, .samples = folder ? 4 : 0}))
      GTEST_SKIP() << "no graphics here";
  }
  void TearDown() override {
    if (Renderer::IsOpen()) Step(0.01);
    if (folder && Renderer::IsOpen()) {
      auto* test = testing::UnitTest::GetInstance()->current_test_info();
      EXPECT_TRUE(Renderer::SavePicture(std::string(folder) + "/" + test->name() + ".png"));
    }
    EXPECT_EQ(FaultCount(), faults);
    DestroyNow(world);
    Step(0);
  }
  Ref<Camera> MakeCamera(Vec3 at, Vec3 lookAt) {
    auto node = Node::Make("Main Camera", world);
    node->SetPosition(at);
    node->SetRotation(Quat::Look(lookAt - at, {0, 0.01f, 1}));
    auto camera = node->Add<Camera>();
    camera->background = Color::Hex(0xFFF2D9);
    return camera;
  }
};

// A single text in the world, in screen units.
struct ShownText : Drawable {
  TextBlock block;
  Rect area;
  void Paint(Painter& painter) override {
    block.Paint(painter, {}, Mat4::Placement({area.x, area.y, 0}, {}, {1, 1, 1}), {});
  }
};

TEST_F(LookTest, DrawsTextsInManyLanguages) {
  auto camera = MakeCamera({kWidth / 2, kHeight / 2, -10}, {kWidth / 2, kHeight / 2, 0});
  camera->half_height = kHeight / 2;
  struct Sample {
    const char *language, *title, *body;
  };
  const Sample samples[] = {
      {"en", "Treasure found!", "Three wins in a row! Here is your reward."},
      {"de", "Schatz gefunden!", "Drei Siege in Folge! Hier ist deine Belohnung für heute."},
      {"fr", "Trésor trouvé !", "Trois victoires d’affilée ! Voici votre récompense."},
      {"ru", "Сокровище найдено!", "Три победы подряд! Вот ваша награда за старания."},
      {"tr", "Hazine bulundu!", "Üst üste üç galibiyet! İşte ödülün, iyi eğlenceler."},
      {"th", "พบสมบัติแล้ว!", "ชนะสามครั้งติดต่อกัน นี่คือรางวัลของคุณสำหรับวันนี้"},
      {"jp", "宝物を発見！", "３連勝おめでとうございます！ごほうびをどうぞお受け取りください。"},
      {"kr", "보물 발견!", "세 번 연속으로 승리했어요! 여기 보상을 받아 가세요."},
      {"zh", "发现宝藏！", "连续赢了三次！这是给你的奖励，请收下，明天再来吧。"},
      {"zht", "發現寶藏！", "連續贏了三次！這是給你的獎勵，請收下，明天再來吧。"},
      {"en", "محمد علي", "Player محمد علي (level 12) won 500 coins."},
  };
  float y = kHeight - 150;
  auto show = [&](const char* text, TextStyle style, Rect area) {
    auto node = Node::Make("Text", world);
    auto shown = node->Add<ShownText>();
    shown->block.Set(text, style, area.Size());
    shown->area = area;
    EXPECT_GT(shown->block.Characters().size(), 4u) << text;
    EXPECT_LE(shown->block.Size().x, area.width + 1) << text;
  };
  for (auto& sample : samples) {
    SetTextLanguage(sample.language);
    show(sample.title, FindTextStyle("title"), {20, y, 500, 110});
    show(sample.body, FindTextStyle("body"), {540, y, 510, 130});
    y -= 148;
  }
  SetTextLanguage("en");
  TextStyle rich = FindTextStyle("body");
  rich.tags = true;
  show(
      "Use <sprite=\"UIIconAllAtlas\" name=\"magnet\"> or <color=#CB2433>three</color> <b>stars</b>, "
      "<size=60>large</size> and <a href=x><color=#1A74DE>a link</color></a>",
      rich, {20, y, 1040, 130});
}

TEST_F(LookTest, DrawsLines) {
  auto camera = MakeCamera({0, 0, -10}, {});
  camera->half_height = 9.6f;
  auto line = [&](std::vector<Vec3> points, float width, uint32_t color) {
    auto made = Node::Make("Line", world)->Add<LineRenderer>();
    made->points = std::move(points);
    made->width = width;
    made->color = Color::Hex(color);
    return made;
  };
  line({{-4, 8}, {-4, 5}, {0, 5}, {0, 8}, {4, 8}, {4, 5}}, 0.9f, 0x35A8FA);
  line({{-4, 3}, {-1, 1}, {-3.5f, 0.5f}, {2, 3}, {1, 0}}, 0.6f, 0xF5473F);
  line({{2, 1}, {4, 1}, {4, 3}, {2.5f, 3.4f}}, 0.5f, 0x70D12F)->closed = true;
  std::vector<Vec3> rope, wave;
  for (int i = 0; i < 40; ++i) {
    float x = float(i) / 5 - 4;
    rope.push_back({x, x * x / 8 - 3, 0});
    wave.push_back({x, std::sin(x * 2) - 6, 0});
  }
  auto chain = line(rope, 0.5f, 0xFFFFFF);
  chain->link = LoadSprite("UIIconAllAtlas/star");
  chain->link_distance = 0.6f;
  auto fading = line(wave, 0.05f, 0x9B66F6);
  fading->end_width = 1;
  fading->fades = true;
  fading->color = Color::Hex(0x9B66F6, 0);
  fading->end_color = Color::Hex(0x9B66F6);
}

TEST_F(LookTest, DrawsAHeapOfToys) {
  auto camera = MakeCamera({0, 30, -8.5f}, {0, 0, -1});
  camera->orthographic = false;
  camera->field_of_view = 34.4f;
  camera->nearest = 5;
  camera->farthest = 50;
  SolidLight().floor = 0;
  const char* kinds[] = {"duck", "strawberry", "mug", "donut", "cactus", "octopus", "penguin", "gift", "burger"};
  constexpr float kAcross = 4.55f, kAlong = 5.75f, kScale = 0.72f;
  auto wall = [&](Vec3 at, Vec3 size) {
    auto node = Node::Make("Wall", world);
    node->SetActive(false);  // until it is complete
    node->SetPosition(at);
    node->Add<Shape>()->size = size;
    node->Add<Body>()->kind = BodyKind::Static;
    node->SetActive(true);
  };
  wall({0, -1, 0}, {20, 2, 20});
  for (float side : {-1.f, 1.f}) {
    wall({side * (kAcross + 1), 20, 0}, {2, 50, 20});
    wall({0, 20, side * (kAlong + 1)}, {20, 50, 2});
  }
  Random chance(77);
  int count = folder ? 110 : 20;
  for (int i = 0; i < count; ++i) {
    auto node = Node::Make("Item", world);
    auto mesh = LoadAsset<Mesh>(std::string("TMatch/Item/Prefabs/") + kinds[size_t(i / 3) % std::size(kinds)]);
    if (!mesh) GTEST_SKIP() << "no toys in the content yet";
    node->SetPosition(
        {chance.Range(1 - kAcross, kAcross - 1), 2 + float(i) * 0.28f, chance.Range(1 - kAlong, kAlong - 1)});
    node->SetAngles({chance.Range(-25.f, 25.f), chance.Range(0.f, 360.f), chance.Range(-25.f, 25.f)});
    node->SetScale(kScale);
    auto renderer = node->Add<MeshRenderer>();
    renderer->SetMesh(mesh);
    if (i == count - 5) {
      renderer->look.marked = true;
      renderer->look.outlineColor = Color{1, 1, 1};
    }
    node->Add<Shape>()->mesh = mesh;
    node->Add<Body>();
  }
  for (int i = 0; i < (folder ? 600 : 2); ++i) PhysicsWorld::Main().StepBy(0.02f);
}

}  // namespace
