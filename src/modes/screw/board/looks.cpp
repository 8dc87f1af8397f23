#include "modes/screw/board/looks.h"

#include "engine/data/text.h"
#include "engine/scene/layers.h"
#include "modes/screw/rules/bodies.h"

using namespace engine;

std::string_view HueOf(ColorType color) {
  constexpr std::string_view kHues[] = {"green", "teal", "gold",   "blue",   "lilac",
                                        "red",   "pink", "purple", "orange", "steel"};
  return kHues[size_t(color)];
}
Color ShadeOf(ColorType color, std::string_view step) {
  Color found;
  ParseSetting(Format("{0}.{1}", HueOf(color), step), found);
  return found;
}
std::string_view PictureOf(ScrewShape shape) {
  constexpr std::string_view kShapes[] = {"phillips", "star", "diamond", "triangle"};
  return kShapes[size_t(shape)];
}

Ref<SpriteRenderer> Show(Ref<Node> parent, const char* name, std::string_view picture, int32_t order, Vec2 at) {
  auto node = Node::Make(name, parent);
  node->SetLayer(kPanelLayer);
  node->SetPosition(Vec3(at));
  auto shown = node->Add<SpriteRenderer>();
  shown->sprite = LoadShownSprite(picture);
  shown->units = kScrewUnits;
  shown->order = order;
  return shown;
}
