
#include "engine/draw/painter.h"
#include "engine/draw/renderer.h"
#include "engine/draw/text.h"
#include "engine/object/loop.h"
#include "engine/scene/asset.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/touch.h"
#include "tests/bench.h"
#include "tests/built_content.h"

using namespace engine;

namespace {

// 300 nodes: a third labels, a third images, a third buttons.
std::string FullScreen() {
  std::string xml = "<Screen>";
  for (int i = 0; i < 100; ++i)
    xml += "<Node name=\"Button\" at=\"" + std::to_string(i) + " 5\" size=\"200 80\" add=\"Button\">" +
           "<Image name=\"Face\" anchor=\"fill\" tint=\"gold.base\"/>" +
           "<Label name=\"Text\" anchor=\"fill\" font=\"button\" hue=\"green\" text=\"Level 12\"/></Node>";
  return xml + "</Screen>";
}

struct Scene {
  Ref<Node> canvas;
  std::shared_ptr<Template> screen = std::static_pointer_cast<Template>(Template::Decode(FullScreen(), "Full"));
  Scene() {
    UseBuiltContent();
    Renderer::Open({.window = false});  // without a renderer, texts have no letters
    auto camera = Node::Make("UI Camera");
    camera->Add<Camera>();
    canvas = Node::Make("Canvas");
    canvas->Add<Canvas>();
  }
  static Scene& Get() {
    static auto* scene = new Scene;
    return *scene;
  }
};

BENCH(
    screen_of_300_nodes,
    .ours =
        [](int times) {
          auto& scene = Scene::Get();
          for (int i = 0; i < times; ++i) scene.screen->Instantiate(scene.canvas);
        },
    .phoneMs = 4, .times = 10,
    .after =
        [] {
          while (auto* made = Scene::Get().canvas->Child(0)) DestroyNow(made);
          Step(0);
        });

BENCH(
    reading_a_screen_of_300_nodes,
    .ours =
        [](int times) {
          for (int i = 0; i < times; ++i) UseResult(Template::Decode(FullScreen(), "Full"));
        },
    .mostMs = 4, .times = 10);

// Walks the whole tree as for a frame, but draws nothing.
struct NoPainter : Painter {
  void Triangles(const DrawState&, std::span<const Vertex> vertices, std::span<const uint16_t>) override {
    UseResult(vertices);
  }
  void Mask(const DrawState&, std::span<const Vertex>, std::span<const uint16_t>, bool) override {}
  Vec2 ToPixels(Vec3 world) const override { return world.xy(); }
};
Ref<Node> Shown() {
  static auto shown = Scene::Get().screen->Instantiate(Scene::Get().canvas);
  return shown;
}

BENCH(
    painting_300_nodes,
    .ours =
        [](int times) {
          Shown();
          NoPainter painter;
          for (int i = 0; i < times; ++i) Scene::Get().canvas->Get<Canvas>()->Paint(painter);
        },
    .mostMs = 0.5, .times = 100);

BENCH(
    finding_what_a_finger_hits,
    .ours =
        [](int times) {
          Shown();
          for (int i = 0; i < times; ++i) UseResult(Touches::Topmost({10, 10}));  // hits nothing, so all are asked
        },
    .mostMs = 0.1, .times = 100);

BENCH(
    a_still_frame,
    .ours =
        [](int times) {
          Shown();
          for (int i = 0; i < times; ++i) Step(0.016);
        },
    .mostMs = 0.2, .times = 100);

}  // namespace
