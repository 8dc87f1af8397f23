#include "modes/match/board/backdrop.h"

#include <algorithm>

#include "engine/draw/texture.h"
#include "engine/scene/layers.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "ui/ui_root.h"

using namespace engine;

GAME_COMPONENT(Backdrop);

namespace {
constexpr float kDistance = 500, kDepth = -10;
constexpr float kBarFrame = 34;  // height of the frame above and below the slots, together
}  // namespace

Ref<Backdrop> Backdrop::Make(const std::vector<BoardPlace>& places, Ref<Node> parent, const char* picture) {
  auto node = Node::Make("Back", parent);
  node->SetActive(false);
  auto camera = Node::Make("Back Camera", node)->Add<Camera>();
  camera->node()->SetPosition({0, 0, -kDistance});
  camera->depth = kDepth;
  camera->layers = int32_t(LayerBit(kBehindLayer));
  camera->half_height = UIRoot::Instance().RootHeight() / 2;
  node->SetLayer(kBehindLayer);
  auto canvas = node->Add<Canvas>();
  canvas->camera = camera;
  canvas->match = *UIRoot::Instance().mRootCanvas->match;
  auto back = node->Add<Backdrop>();
  node->SetActive(true);

  auto screen = Instantiate("Prefabs/UI/UITMatchMain/UITMatchBack", node);
  if (!screen) return back;
  if (auto texture = LoadAsset<Texture>(picture)) screen->Find<RawImage>("Picture")->texture = texture;
  auto put = [](Ref<Node> part, const Rect& at, float scale) {
    part->Rectangle()->Set({0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, at.Center(), at.Size() / scale);
    part->SetScale(scale);
  };
  auto tray = screen->Find("Tray"), bar = screen->Find("Bar"), model = screen->Find("Bar/Slot");
  for (auto& place : places) {
    auto frame = Copy(tray, screen);
    put(frame, place.tray, place.shown);
    frame->Get<Image>()->SetSprite(std::string("Common01Atlas/panel_") + place.hue);
    auto row = Copy(bar, screen);
    put(row, place.bar, place.shown);
    const float step = place.spacing * place.unit / place.shown;
    for (int32_t i = 0; i < place.slots; ++i) {
      auto slot = Copy(model, row);
      slot->Rectangle()->Set({0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f},
                             {step * (float(i) - float(place.slots - 1) / 2), 0},
                             {step * 0.94f, std::min(step, place.bar.height / place.shown - kBarFrame)});
      slot->SetActive(true);
    }
  }
  tray->SetActive(false);
  bar->SetActive(false);
  screen->SetLayer(kBehindLayer, true);
  return back;
}
