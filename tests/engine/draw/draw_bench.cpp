// Measures what a frame costs the main thread, without the work of the graphics processor: run it with GALLIUM_NOOP=1.

#include "engine/draw/distance_field.h"
#include "engine/draw/font.h"
#include "engine/draw/mesh.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/draw/text.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "tests/bench.h"
#include "tests/built_content.h"

using namespace engine;

namespace {

void OpenContent() {
  static const bool open = (UseBuiltContent(), true);
  (void)open;
}

// Scenes that are measured one at a time, with the others switched off.
struct Scenes {
  Ref<Node> sprites = Node::Make("Sprites"), labels = Node::Make("Labels"), things = Node::Make("Things");
  Scenes() {
    OpenContent();
    Renderer::Open({.width = 540, .height = 960, .window = false});
    auto camera = Node::Make("UI Camera");
    camera->SetPosition({0, 0, -500});
    camera->Add<Camera>();
    MakeSprites();
    MakeLabels();
    MakeThings();
    Show(nullptr);
  }
  void MakeSprites() {
    std::vector<std::shared_ptr<const Sprite>> pictures;
    for (uint32_t i = 0; i < 3; ++i) pictures.push_back(MakeSprite(Texture::Make(64, 64, std::vector(4096, ~i))));
    for (int i = 0; i < 2000; ++i) {
      auto node = Node::Make("Sprite", sprites);
      node->SetPosition({float(i % 40) * 25 - 500, float(i / 40) * 30 - 750, float(i % 7)});
      auto sprite = node->Add<SpriteRenderer>();
      sprite->sprite = pictures[size_t(i % 3)];
      sprite->units = 1;
    }
  }
  void MakeLabels() {
    labels->Add<Canvas>();
    for (int i = 0; i < 500; ++i) {
      auto node = Node::Make("Label", labels);
      RectOf(node.get()).Set({0, 0}, {0, 0}, {0.5f, 0.5f}, {float(i % 10) * 100 + 50, float(i / 10) * 38}, {200, 60});
      auto label = node->Add<Label>();
      label->SetStyle("button", "green");
      label->SetText("Level " + std::to_string(i));
    }
  }
  void MakeThings() {
    auto mesh = std::static_pointer_cast<Mesh>(Mesh::Decode(
        R"(<Item><Puff hue="gold"/><Puff hue="red" at="0 .8 0" size=".6 .6 .6"/><Puff at=".5 1 0" size=".1 .1 .1"/></Item>)",
        ""));
    for (int i = 0; i < 300; ++i) {
      auto node = Node::Make("Thing", things);
      node->SetPosition({float(i % 20) * 40 - 400, float(i / 20) * 40 - 300, 0});
      node->SetScale(15);
      node->Add<MeshRenderer>()->SetMesh(mesh);
    }
  }
  void Show(Node* scene) {
    for (Node* node : {sprites.get(), labels.get(), things.get()}) node->SetActive(node == scene);
    Step(0.01);
  }
  static void Frames(Ref<Node> Scenes::* scene, int times, bool moving) {
    static auto* scenes = new Scenes;
    Node* shown = (scenes->*scene).get();
    if (!shown->ActiveSelf()) scenes->Show(shown);
    for (int i = 0; i < times; ++i) {
      if (moving)
        for (auto& child : shown->Children()) child->SetPosition(child->Position() + Vec3{i % 2 ? 1.f : -1.f, 0, 0});
      Step(0.016);
    }
  }
};

BENCH(
    frame_of_2000_moving_sprites, .ours = [](int times) { Scenes::Frames(&Scenes::sprites, times, true); }, .mostMs = 2,
    .times = 20);
BENCH(
    frame_of_500_labels, .ours = [](int times) { Scenes::Frames(&Scenes::labels, times, false); }, .mostMs = 2,
    .times = 20);
BENCH(
    frame_of_300_things_at_rest, .ours = [](int times) { Scenes::Frames(&Scenes::things, times, false); },
    .mostMs = 0.2, .times = 20);
BENCH(
    frame_of_300_moving_things, .ours = [](int times) { Scenes::Frames(&Scenes::things, times, true); }, .mostMs = 0.3,
    .times = 20);

BENCH(
    setting_a_new_text,
    .ours =
        [](int times) {
          OpenContent();
          static int number = 0;
          static TextBlock block;
          static const TextStyle style = FindTextStyle("body");
          for (int i = 0; i < times; ++i) block.Set("Collect " + std::to_string(++number) + " coins", style, {400, 60});
        },
    .mostMs = 0.02, .times = 200);

BENCH(
    drawing_a_letter,
    .ours =
        [](int times) {
          OpenContent();
          static LetterMaker maker;
          const Font* font = FontFor("en", 'g');
          for (int i = 0; i < times; ++i) UseResult(maker.Make(*font, font->GlyphOf('g')));
        },
    .mostMs = 0.5, .times = 20);

}  // namespace
