#include "liveops/islands/island_decoration/island_picture.h"

#include <algorithm>

#include "decoration/manager.h"
#include "decoration/map/area_pictures.h"
#include "decoration/tables.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/ui_rect.h"
#include "liveops/islands/island_decoration/island_decoration.h"

using namespace engine;

namespace {

constexpr Vec2 kUnit{80, 62};  // size of one map unit in the picture
constexpr float kSize = 0.72f, kGhost = 0.6f;
constexpr float kHighestMark = 205;  // higher pointers would be hidden behind the countdown and the tokens

// Places the foot of the picture at this point.
void Place(Image& picture, Vec2 at, float scale) {
  const Sprite& sprite = **picture.sprite;
  const Vec2 middle{0.5f, 0.5f};
  RectOf(picture.node()).Set(middle, middle, sprite.pivot, at, sprite.size * scale);
}

}  // namespace

IslandPicture::IslandPicture(Ref<Node> island) : spots_(island->Find("Land/Spots/Spot")) {}

void IslandPicture::Show(const IslandEvent& event, size_t open, Callback<void(int32_t, bool)> tapped) {
  std::vector<Spot> spots;
  for (size_t i = 0; i < event.Stages().size(); ++i)
    for (int32_t node : event.Stages()[i].ItemIds)
      spots.push_back({node, IslandEvent::IsOwned(node) ? Look::Built : i <= open ? Look::Next : Look::Later});
  Show(std::move(spots), std::move(tapped));
}
void IslandPicture::ShowFinished(const IslandEvent& event) {
  std::vector<Spot> spots;
  for (auto& stage : event.Stages())
    for (int32_t node : stage.ItemIds) spots.push_back({node});
  Show(std::move(spots), nullptr);
}

void IslandPicture::Show(std::vector<Spot> spots, Callback<void(int32_t, bool)> tapped) {
  std::erase_if(spots, [](Spot& spot) {
    auto place = DecorationConfigManager::Instance().GetItemPosConfig(IslandEvent::ItemOf(spot.node));
    if (place) spot.at = {place->x, place->y};
    return !place || !DecoManager::Instance()->GetItem(IslandEvent::ItemOf(spot.node));
  });
  if (spots.empty()) return spots_.Clear();
  auto across = std::ranges::minmax(spots, {}, [](auto& spot) { return spot.at.x; });
  auto up = std::ranges::minmax(spots, {}, [](auto& spot) { return spot.at.y; });
  const Vec2 middle{(across.min.at.x + across.max.at.x) / 2, (up.min.at.y + up.max.at.y) / 2};
  std::ranges::sort(spots, std::ranges::greater(), [](auto& spot) { return spot.at.y; });  // the farthest first
  spots_.UpdateWith(spots, [&](const Spot& spot, Node& cell) {
    const Vec2 at{(spot.at.x - middle.x) * kUnit.x, (spot.at.y - middle.y) * kUnit.y};
    const bool built = spot.look == Look::Built, next = spot.look == Look::Next;
    auto look = cell.Find<Image>("Look"), pegs = cell.Find<Image>("Pegs");
    look->SetSprite(DecoPicture(*DecoManager::Instance()->GetItem(IslandEvent::ItemOf(spot.node))));
    if (!*look->sprite || !*pegs->sprite) return cell.SetActive(false);
    look->node()->SetActive(built || next);
    look->SetAlpha(built ? 1 : kGhost);
    Place(*look, at, kSize);
    pegs->node()->SetActive(!built);
    Place(*pegs, at, kSize * (*look->sprite)->size.x / (*pegs->sprite)->size.x);
    auto mark = cell.Find("Next");
    mark->SetActive(next);
    RectOf(mark).SetAnchoredPosition({at.x, std::min(at.y + (*look->sprite)->size.y * kSize * 0.6f, kHighestMark)});
    for (auto& picture : {look, pegs}) {
      auto& taps = picture->node()->Get<Button>()->Clicked;
      taps.Clear();
      taps.Add({&cell, [tapped, spot] { tapped(spot.node, spot.look == Look::Later); }});
    }
  });
}
