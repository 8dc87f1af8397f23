#include <algorithm>
#include <string>

#include "assets/resources.h"
#include "config/feature_config_managers.h"
#include "engine/data/text.h"
#include "engine/ui/graphic.h"
#include "engine/ui/ui_rect.h"
#include "modes/screw/board/looks.h"
#include "modes/screw/play/level_rows.h"
#include "modes/screw/rules/bodies.h"
#include "storage/screw.h"

using namespace engine;

namespace {

// A still picture of the player's next level, for screens. It is scaled to fit into its rectangle.
class ScrewFigure : public Component {
 public:
  void OnEnabled() override {
    if (!ScrewGameConfigManager::Instance()) return;  // the screen is viewed without the game
    if (const int32_t level = ScrewMainLevel(); level != shown_) Show(level);
  }

 private:
  void Show(int32_t level) {
    shown_ = level;
    DestroyChildren(node());
    auto file = LoadAsset<TextAsset>(Format("ScrewGame/Config/ss_{0}", FindScrewLevel(level).levelId));
    ScrewPlan plan;
    if (!file || !ReadScrewPlan(file->Text(), plan).empty()) return;
    Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
    for (auto& screw : plan.screws) {
      low = {std::min(low.x, screw.at.x), std::min(low.y, screw.at.y)};
      high = {std::max(high.x, screw.at.x), std::max(high.y, screw.at.y)};
    }
    constexpr float kLargest = 1.4f;
    constexpr float kAround = 1.1f;  // from a screw to its panel's edge
    middle_ = (low + high) / 2;
    const Vec2 room = node()->Rectangle()->Size(), size = (high - low + Vec2{kAround, kAround} * 2) / kScrewUnits;
    scale_ = std::min({room.x / size.x, room.y / size.y, kLargest});
    for (int32_t layer = 0; layer <= plan.layers; ++layer) {
      for (auto& panel : plan.panels)
        if (panel.layer == layer) AddPanel(panel);
      for (auto& screw : plan.screws)
        if (screw.layer == layer) {
          const std::string_view hue = HueOf(screw.color);
          Add(Format("ScrewAtlas/head_{0}", hue), screw.at);
          Add(Format("ScrewAtlas/{0}_{1}", PictureOf(screw.shape), hue), screw.at);
        }
    }
  }
  void AddPanel(const ScrewPlanPanel& panel) {
    constexpr Vec2 kThick{0, -0.1f};
    for (bool face : {false, true}) {
      auto image = Add(
          Format(face ? "ScrewPanelAtlas/ScrewPanelTemplate_{0}" : "ScrewPanelAtlas/ScrewPanelEdge_{0}", panel.form),
          panel.at + (face ? Vec2{} : kThick));
      image->SetColor(ShadeOf(panel.color, face ? "light" : "shade"));
      image->node()->SetAngles({0, 0, panel.turn});
      image->node()->SetScale(Vec3(panel.scale * scale_, 1));
    }
  }
  Ref<Image> Add(const std::string& picture, Vec2 at) {
    auto part = Node::Make("Part", node());
    UIRect& place = RectOf(part);
    auto image = part->Add<Image>();
    image->SetSprite(picture);
    if (*image->sprite) place.SetSizeDelta((*image->sprite)->size);
    place.SetAnchoredPosition((at - middle_) * (scale_ / kScrewUnits));
    part->SetScale(scale_);
    return image;
  }
  int32_t shown_ = 0;
  Vec2 middle_;
  float scale_ = 1;
};

}  // namespace

GAME_COMPONENT(ScrewFigure);
