#include "decoration/map/deco_point.h"

#include <algorithm>
#include <cmath>

#include "decoration/map/area_pictures.h"
#include "decoration/map/depth.h"
#include "decoration/rules/town.h"
#include "decoration/tables.h"
#include "engine/data/text.h"
#include "engine/motion/skeleton.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "items/rewards.h"
#include "lobby/guide/guide_sub_system.h"
#include "ui/effects/played_effects.h"
#include "ui/pools/game_object_pool_manager.h"
#include "ui/quality_mgr.h"

using namespace engine;

GAME_COMPONENT(DecoPoint);

namespace {

constexpr const char* kBareGround = "plot";
constexpr int32_t kNothing = -2, kBare = -1, kNext = -3, kLater = -4;  // values of shown_ without an item
constexpr float kGhost = 0.62f;                                        // opacity of the shape of what isn't built yet
constexpr int32_t kOnGround = -10;                                     // sorting layer of flat looks
constexpr float kPulse = 4.9f;                                         // radians a second

Task<> Vanish(Ref<Node> thing) {
  constexpr float kSeconds = 0.3f;
  Change(thing->Get<SpriteRenderer>(), &SpriteRenderer::Alpha, &SpriteRenderer::SetAlpha, 0.f, kSeconds);
  co_await ScaleTo(thing, thing->Scale() * 0.3f, kSeconds).SetEase(Ease::InQuad);
  if (thing) Destroy(thing);
}

}  // namespace

// The picture has a node of its own below the point's. It is named after the look that it shows.
void DecoPoint::OnAttached() { picture_ = Node::Make("", node())->Add<SpriteRenderer>(); }

void DecoPoint::Bind(Ref<DecoNode> of) {
  of_ = of;
  node()->GetOrAdd<DecorationBuildingPointComponent>()->buildPointId = of->Id();
  PlaceFor(kNothing);
  GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::NodeLongPress, node(), std::to_string(of->Id()));
}

// Each look has a position of its own. Without a look, the point is where its first one will be.
void DecoPoint::PlaceFor(int32_t item) {
  auto& tables = DecorationConfigManager::Instance();
  auto& row = of_->Config();
  auto place = tables.GetItemPosConfig(item);
  if (!place) place = tables.GetItemPosConfig(row.itemList.empty() ? row.defaultItem : row.itemList.front());
  const Vec2 at = place ? Vec2{place->x, place->y} : Vec2{of_->Area().Config().x, of_->Area().Config().y};
  flat_ = place && place->z > 0;
  node()->SetPosition(flat_ ? Vec3(at, place->z) : OnMap(at));
  picture_->sorting_layer = flat_ ? kOnGround : 0;
}

void DecoPoint::Show(int32_t item) {
  auto look = of_->Item(item);
  // Themes may leave a point empty. Nothing can be built there.
  const bool later = of_->Area().IsThemeArea() || (of_->Locked() && of_->Stage().Locked());
  const int32_t state = look ? item : later ? kLater : of_->Locked() ? kNext : kBare;
  if (shown_ == state) return;
  shown_ = state;
  PlaceFor(item);
  picture_->node()->SetName(look ? std::to_string(item) : "Bare");
  picture_->flash = 0;
  picture_->SetAlpha(1);
  node()->SetScale(1);
  ShowMoving(bool(look));
  if (look) {
    picture_->sprite = DecoPicture(*look);
    return;
  }
  // Shows the shape of what comes later in this stage. Once it can be built, shows pegs of about the same width
  // instead.
  auto first = of_->Items().empty() || flat_ || state == kLater ? nullptr : DecoPicture(*of_->Items().front());
  picture_->sprite = first;
  if (state == kNext) {
    picture_->flash = 0.45f;
    picture_->SetAlpha(kGhost);
  } else if (auto pegs = first ? CommonUtils::GetSprite("DecoCommonAtlas", kBareGround, true) : nullptr) {
    picture_->sprite = pegs;
    node()->SetScale(std::clamp(first->size.x / pegs->size.x, 0.55f, 1.7f));
  }
}
// Weak devices don't show moving parts.
void DecoPoint::ShowMoving(bool built) {
  built = built && !of_->Config().moves.empty() && QualityMgr::Level >= QualityMgr::QualityLevel::Medium;
  if (built == bool(moving_)) return;
  if (built)
    moving_ = Instantiate("Prefabs/Decoration/" + of_->Config().moves, node());
  else
    DestroyNow(std::exchange(moving_, nullptr));
}
void DecoPoint::Refresh() {
  if (previews_ || !of_) return;
  auto item = of_->CurrentItem();
  Show(item ? item->Id() : -1);
}
void DecoPoint::Repaint() {
  if (previews_) return;
  shown_ = kNothing;
  Refresh();
}
void DecoPoint::Preview(int32_t item) {
  previews_ = true;
  pulse_ = 0;
  if (shown_ == item) return;
  Show(item);
  node()->SetScale(0.85f);
  ScaleTo(node(), 1, 0.25f).SetEase(Ease::OutBack);
}
void DecoPoint::EndPreview() {
  if (!previews_) return;
  previews_ = false;
  picture_->flash = 0;
  KillTweens(node());
  shown_ = kNothing;
  Refresh();
}

// Leaves a copy of the present look behind, which shrinks and fades.
void DecoPoint::Dismantle() {
  auto gone = Node::Make("Gone", node()->Parent());
  gone->SetPosition(node()->Position());
  gone->SetScale(node()->Scale());
  auto picture = gone->Add<SpriteRenderer>();
  picture->sprite = picture_->sprite;
  picture->color = picture_->color;
  picture->sorting_layer = picture_->sorting_layer;
  Vanish(gone).Detach();
}
Task<> DecoPoint::Appear() {
  KillTweens(node());
  // Weeds and broken things go away while the new look appears.
  const bool kept = of_->CurrentItem() && of_->CurrentItem()->Id() == shown_;
  if (shown_ > 0 && shown_ == of_->Config().defaultItem && !kept) Dismantle();
  previews_ = false;
  picture_->flash = 0.5f;
  shown_ = kNothing;
  Refresh();
  if (auto sparks = GameObjectPoolManager::Instance().SpawnGameObject("Particle/Prefabs/VFX_Build")) {
    sparks->SetParent(node()->Parent());
    sparks->SetPosition({Foot().x, Foot().y, -50});
    sparks->GetOrAdd<ParticleSystemDestroyer>()->DelayRecycle(2);
  }
  Change(picture_, &SpriteRenderer::Alpha, &SpriteRenderer::SetAlpha, 1.f, 0.1f);
  node()->SetScale(flat_ ? Vec3{0.7f, 0.7f, 1} : Vec3{0.6f, 0.05f, 1});
  co_await ScaleTo(node(), flat_ ? Vec3{1, 1, 1} : Vec3{0.94f, 1.16f, 1}, 0.2f).SetEase(Ease::OutQuad);
  picture_->flash = 0;
  if (!flat_) {
    co_await ScaleTo(node(), {1.05f, 0.94f, 1}, 0.09f);
    co_await ScaleTo(node(), {1, 1, 1}, 0.12f);
  }
}
void DecoPoint::PlayAnimation(std::string_view name) {
  using namespace BuildingAnimationDefine;
  if (name == ON_TAP_ANIMATION) return Hop();
  if (name == BUILD_BUILDING_SUCCESS_ANIMATION || name == FIRST_BUILD_BUILDING_SUCCESS_ANIMATION)
    return void(Appear().Detach());
  auto animator = node()->GetBelow<Animator>();
  auto figure = node()->GetBelow<SkeletonRenderer>();
  const bool known = animator ? animator->Has(name) : figure && figure->pose.Duration(name) > 0;
  if (!known && name == kOpenDoor) return Hop();
  if (!known && name == REMOVE) {
    Dismantle();
    picture_->SetAlpha(0);
    shown_ = kNothing;  // the next change in the area shows it again if it still stands there
  } else if (animator) {
    animator->Play(name);
  } else if (figure) {
    figure->pose.Play(0, name, false);
  }
}
void DecoPoint::Hop() {
  if (flat_ || IsTweening(node())) return;
  Vec3 rest = node()->Scale();
  Sequence hop;
  hop.Append(ScaleTo(node(), {rest.x * 1.07f, rest.y * 0.9f, 1}, 0.08f));
  hop.Append(ScaleTo(node(), {rest.x * 0.95f, rest.y * 1.09f, 1}, 0.1f));
  hop.Append(ScaleTo(node(), rest, 0.18f).SetEase(Ease::OutBack));
}
void DecoPoint::SetLight(float light) { picture_->color = Color{light, light, light}.WithAlpha(picture_->Alpha()); }

bool DecoPoint::Contains(Vec2 world) const { return picture_ && picture_->Contains(Vec3(world)); }
bool DecoPoint::Surrounds(Vec2 world) const {
  const Bounds around = picture_ ? picture_->WorldBounds() : Bounds();
  const Vec2 low = around.Min().xy(), size = around.extents.xy() * 2;
  return Rect{low.x, low.y, size.x, size.y}.Contains(world);
}
Vec2 DecoPoint::Foot() const { return node()->Position().xy(); }
Vec2 DecoPoint::Top() const {
  if (!picture_ || !*picture_->sprite || flat_) return Foot() + Vec2{0, 0.4f};
  return Foot() + Vec2{0, std::min(picture_->Size().y * (1 - (*picture_->sprite)->pivot.y) * node()->Scale().y, 2.2f)};
}

void DecoPoint::OnFrame(float delta) {
  if (!previews_) return;
  pulse_ += delta;
  picture_->flash = std::min(0.12f, 0.1f + std::sin(pulse_ * kPulse) * 0.1f);
}
