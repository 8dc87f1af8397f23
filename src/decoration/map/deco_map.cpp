#include "decoration/map/deco_map.h"

#include <algorithm>
#include <set>
#include <utility>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "config/rows/game.h"
#include "core/enums/guide.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/services/currency_service.h"
#include "core/services/texts_service.h"
#include "decoration/actors/town_life.h"
#include "decoration/catalogue/directory.h"
#include "decoration/manager.h"
#include "decoration/map/area_pictures.h"
#include "decoration/map/deco_point.h"
#include "decoration/map/depth.h"
#include "decoration/map/downloads.h"
#include "decoration/map/ground.h"
#include "decoration/map/map_parts.h"
#include "decoration/map/map_touch.h"
#include "decoration/map/overlays.h"
#include "decoration/map/pinch_map.h"
#include "decoration/tables.h"
#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/object/log.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "items/rewards.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/story/story_sub_system.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/notices/fly_notice.h"
#include "ui/quality_mgr.h"
#include "ui/scene_root.h"
#include "ui/sound_player.h"
#include "ui/ui_root.h"

using namespace engine;

GAME_COMPONENT(DecoMap);

namespace {

Ref<DecoMap> present;
constexpr Vec2 kRound{11, 12};   // land around the outermost areas, for the camera
constexpr float kInFront = -50;  // depth in front of everything on the map
constexpr int32_t kFlat = -20;   // sorting layer of scenery that lies on the ground

Color ParseColor(const std::string& text) {
  Color color = Color::Hex(0xFFF3DC);
  ParseSetting(text, color);
  return color;
}
bool IsOpen(const DecoArea& area) { return area.Status() >= DecoAreaStatus::MaskRemove; }
float FocusScale(const TableNodes& row) {
  auto& global = GameConfigManager::Instance()->GlobalConfig();
  const Vec2 screen = ScreenSize();
  const bool wide = screen.x > screen.y * 0.66f;
  if (const float own = wide ? row.cameraFocusPad : row.cameraFocus; own > 0) return own;
  const float scale = wide ? global.Deco_camera_focus_default_pad : global.Deco_camera_focus_default;
  return scale > 0 ? scale : 0.75f;
}
// Tells the player once how to change a building's look, at the first one with several free looks.
void TeachToHold(const DecoNode& node) {
  constexpr char kLesson[] = "HoldBuilding";
  auto& taught = GetStorage<StorageGlobal>().guide.guideFinished;
  const auto looks = std::ranges::count_if(
      node.Items(), [&](auto& look) { return look->Id() != node.Config().defaultItem && !look->NeedsBuying(); });
  if (looks < 2 || node.Area().IsThemeArea() || taught.ContainsKey(kLesson)) return;
  taught.Set(kLesson, kLesson);
  FlyNoticeView::Open(Texts::Get().Get("&key.UI_deco_hold"));
}
constexpr char kVeil[] = "Veil";  // name of an area's clouds
// Glints that wander over the water around an island, but not over its foam and its beach.
std::shared_ptr<Material> Water(Vec2 middle) {
  [[maybe_unused]] static const bool known = AddShader("Sea", "_Dt _Lake", R"(
    float away = length((world - _Lake.xy) / _Lake.zw);
    float water = smoothstep(0.68, 0.72, away) * (1.0 - smoothstep(0.88, 0.93, away));
    float bent = world.x * 2.2 + sin(world.y * 3.1 + _Dt.x * 0.6) * 1.3 + _Dt.x * 0.5;
    float glint = smoothstep(0.8, 0.97, sin(bent) * sin(world.y * 5.0 - _Dt.x * 0.9));
    return vec4(glint * water * 0.5);)");
  auto water = std::make_shared<Material>("Sea");
  water->Set("_Lake", middle.x, middle.y, MapGround::kLake.x, MapGround::kLake.y);
  return water;
}
Ref<Node> MakeClouds(Ref<Node> map, const std::string& name, Vec2 at) {
  auto cloud = CommonUtils::GetSprite("DecoCommonAtlas", "cloud", true);
  if (!cloud) return nullptr;
  auto clouds = Node::Make(name, map);
  clouds->SetPosition({at.x, at.y, kInFront});
  constexpr Vec2 kPlaces[]{{-2.2f, 1.6f}, {2.3f, 1.8f}, {-4.5f, -0.2f}, {4.5f, -0.3f},
                           {0, -0.4f},    {-2.6f, -2},  {2.5f, -2.2f},  {-0.1f, -3.4f}};
  for (Vec2 place : kPlaces) {
    auto one = Node::Make("Cloud", clouds);
    one->SetPosition(Vec3(place, std::min(place.y, 0.f) - 1));  // hides the area, but not what is in front of it
    one->SetScale(1.4f);
    one->Add<SpriteRenderer>()->sprite = cloud;
  }
  return clouds;
}
Task<> PartClouds(Ref<Node> clouds) {
  constexpr float kSeconds = 1.2f;
  clouds->SetName("Parting");
  for (auto& cloud : clouds->Children()) {
    Vec2 away = cloud->Position().xy();
    MoveTo(cloud, Vec3(away * 2.2f + Vec2{away.x < 0 ? -2.f : 2.f, 0.6f}), kSeconds).SetEase(Ease::InQuad);
    Change(cloud->Get<SpriteRenderer>(), &SpriteRenderer::Alpha, &SpriteRenderer::SetAlpha, 0.f, kSeconds);
  }
  co_await Seconds(kSeconds);
  if (clouds) Destroy(clouds);
}

}  // namespace

// Returns null if its world is gone, for example when the game ends.
Ref<DecoMap> DecoMap::Instance() { return present && present->world_ ? present : nullptr; }
Ref<DecoMap> DecoMap::Make(DecoWorld& world) {
  if (present && present->world_ == Ref<DecoWorld>(&world)) return present;
  if (present) DestroyNow(present->node());
  auto node = Node::Make("Home", SceneRoot::Instance().mRoot);
  node->SetSurvivesScenes(true);
  auto map = node->Add<DecoMap>();
  present = map;
  map->Build(world);
  return map;
}

void DecoMap::Build(DecoWorld& world) {
  world_ = &world;
  SceneRoot::shownWorld = [] { return present ? Ref<Node>(present->node()) : nullptr; };
  auto surface = Node::Make("Surface", node()), areas = Node::Make("Areas", node());
  ground_ = Node::Make("Ground", surface)->Add<MapGround>();
  ground_->sorting_layer = -100;
  sea_ = Node::Make("Sea", surface)->Add<Sea>();
  sea_->sorting_layer = -50;
  camera_ = node()->Add<PinchMapComponent>();
  overlays_ = MapOverlays::Make();
  touch_ = overlays_->node()->Add<MapTouch>();
  touch_->map = camera_;
  touch_->listens = {this, &DecoMap::Listens};
  touch_->Tapped.Add({this, &DecoMap::OnTap});
  touch_->Holding.Add({this, &DecoMap::OnHolding});
  touch_->Held.Add({this, &DecoMap::OnHeld});
  touch_->Released.Add({this, &DecoMap::OnReleased});
  DrawLand();
  for (auto& area : world.Areas()) {
    const std::string name = std::to_string(area->Id());
    auto root = Node::Make(name, areas), points = Node::Make(name, root);
    Node::Make("BaseAnchor", root)->SetPosition(OnMap(PlaceOf(*area)));
    area->EachNode([&](DecoNode& point) {
      auto& shown = points_[point.Id()] = Node::Make(std::to_string(point.Id()), points)->Add<DecoPoint>();
      shown->Bind(&point);
    });
    RefreshArea(*area);
  }
  AddScenery();
  overlays_->ShowSigns(*this);
  life_ = Node::Make("Life", node())->Add<TownLife>();
  life_->Fill(*this);
  DecoManager::Instance()->NodeChanged.Add({this, &DecoMap::OnNodeChanged});
  DecoManager::Instance()->AreaChanged.Add({this, &DecoMap::OnAreaChanged});
  DecoManager::Instance()->ThemeChanged.Add({this, [this](int32_t id) {
                                               if (auto area = world_->Area(id)) life_->Refill(*area);
                                             }});
  EventDispatcher::Instance().Listen(this, &DecoMap::OnLesson);
  LookAtSuggestNode(0).Detach();
}
// The player may have moved the bubble below the lobby's buttons, and can't move the map during the lesson.
void DecoMap::OnLesson(const GuideStartEvent& lesson) {
  auto& targets = lesson.Config->TargetTypes;
  if (!targets.empty() && targets[0] == int32_t(GuideTargetType::NodeBubble)) LookAtSuggestNode(0.4f).Detach();
}

void DecoMap::DrawLand() {
  std::vector<MapGround::Terrace> terraces, islands;
  Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  for (auto& area : world_->Areas()) {
    if (area->IsIsland()) {
      if (area->Id() == island_) islands.push_back({PlaceOf(*area), ParseColor(area->Config().ground)});
      continue;
    }
    Vec2 at = PlaceOf(*area);
    terraces.push_back({at, ParseColor(area->Config().ground), IsOpen(*area)});
    low = {std::min(low.x, at.x), std::min(low.y, at.y)}, high = {std::max(high.x, at.x), std::max(high.y, at.y)};
  }
  low -= kRound, high += kRound;
  Rect land{low.x, low.y, high.x - low.x, high.y - low.y};
  camera_->SetLand(land);
  // The farther ones are drawn first.
  StableSort(terraces, [](auto& a, auto& b) { return a.middle.y > b.middle.y; });
  ground_->Draw({land.x - 2, land.y - 2, land.width + 4, land.height + 4}, terraces, islands);
  const bool water = !islands.empty() && QualityMgr::Level >= QualityMgr::QualityLevel::Medium;
  sea_->node()->SetActive(water);
  if (!water) return;
  sea_->node()->SetPosition(Vec3(islands[0].middle));
  sea_->size = MapGround::kLake * 2;
  sea_->Material = Water(islands[0].middle);
}

void DecoMap::AddScenery() {
  auto root = Node::Make("Scenery", node()->Find("Surface"));
  std::set<std::string> missing;
  for (auto& row : DecorationConfigManager::Instance().GetWorldItemConfigList(world_->Id())) {
    if (row.decoType != 0) continue;
    auto picture = CommonUtils::GetSprite("DecoCommonAtlas", row.itemId, true);
    if (missing.contains(row.itemId)) continue;
    if (!picture) {  // what moves is a template
      if (auto moving = Instantiate("Prefabs/Decoration/" + row.itemId, root)) {
        moving->SetPosition(OnMap({row.x, row.y}));
      } else {
        missing.insert(row.itemId);
        LogFault(Format("the scenery {0} is neither a picture nor a template", row.itemId));
      }
      continue;
    }
    auto thing = Node::Make(row.itemId, root);
    thing->SetPosition(OnMap({row.x, row.y}));
    auto renderer = thing->Add<SpriteRenderer>();
    renderer->sprite = picture;
    if (row.z > 0) renderer->sorting_layer = kFlat;
    scenery_.push_back({renderer, renderer->WorldBounds()});
  }
  Cull(true);
}

void DecoMap::Cull(bool all) {
  constexpr float kMore = 4;
  Camera& eye = *SceneRoot::Instance().mSceneCamera;
  Vec2 at = eye.node()->Position().xy(), size = eye.TargetSize();
  Vec2 half{eye.half_height * (size.y > 0 ? size.x / size.y : 1), eye.half_height};
  Rect seen{at.x - half.x, at.y - half.y, half.x * 2, half.y * 2};
  if (!all && drawn_.x <= seen.x && drawn_.y <= seen.y && drawn_.Right() >= seen.Right() && drawn_.Top() >= seen.Top())
    return;
  drawn_ = {seen.x - kMore, seen.y - kMore, seen.width + 2 * kMore, seen.height + 2 * kMore};
  for (auto& [picture, bounds] : scenery_) {
    Vec3 low = bounds.Min(), high = bounds.Max();
    picture->SetEnabled(low.x < drawn_.Right() && high.x > drawn_.x && low.y < drawn_.Top() && high.y > drawn_.y);
  }
  for (auto& area : world_->Areas())
    if (auto veil = AreaRoot(*area)->Find(kVeil)) {
      const Vec2 middle = PlaceOf(*area), half = MapGround::kTerrace;
      veil->SetActive(middle.x - half.x < drawn_.Right() && middle.x + half.x > drawn_.x &&
                      middle.y - half.y < drawn_.Top() && middle.y + half.y > drawn_.y);
    }
}

Ref<DecoPoint> DecoMap::Point(int32_t id) const {
  auto at = points_.find(id);
  return at == points_.end() ? nullptr : at->second;
}
Ref<Node> DecoMap::AreaRoot(const DecoArea& area) const { return node()->Find(Format("Areas/{0}", area.Id())); }
Vec3 DecoMap::FindAreaBaseAnchor(int32_t area) const {
  auto anchor = node()->Find(Format("Areas/{0}/BaseAnchor", area));
  return anchor ? anchor->WorldPosition() : Vec3();
}
Vec2 DecoMap::PlaceOf(const DecoArea& area) const { return {area.Config().x, area.Config().y}; }
Vec2 DecoMap::EndOfTown() const {
  Vec2 last;
  for (auto& area : world_->Areas())
    if (!area->IsThemeArea() && !area->IsIsland()) last = PlaceOf(*area);
  return last + Vec2{0, MapGround::kLand.y * 1.6f};
}

Task<> DecoMap::LookAtSuggestNode(float seconds) {
  if (world_->Areas().empty()) co_return;
  auto next = world_->GetNormalSuggestNode();
  // Shows the whole area, shifted a little towards the point where the player builds next. If nothing is left to build,
  // shows the last area, and the sign behind it which says that more is coming.
  Vec2 at = next ? PlaceOf(next->Area()) + Vec2{0, 0.6f} : EndOfTown() - Vec2{0, 6};
  if (auto point = next ? Point(next->Id()) : nullptr) at = Lerp(at, point->Foot(), 0.2f);
  co_await camera_->FocusPosition(at, 1, seconds);
}
Task<> DecoMap::PlayAreaUnlockCameraAnimation(int32_t id) {
  auto area = world_->Area(id);
  if (!area) co_return;
  {
    TouchLock still;
    co_await camera_->FocusPosition(PlaceOf(*area), 1, 0.9f);
    PlayUISound("sfx_ui_area_unlock");
    area->RemoveMask();
    co_await Seconds(0.6);
  }
  co_await StorySubSystem::Instance()->Play(StoryTrigger::UnlockNewArea, std::to_string(id));
}
Task<> DecoMap::FocusNode(int32_t id) {
  auto point = Point(id);
  if (!point) co_return;
  const float scale = FocusScale(point->Node()->Config());
  // Keeps the point above the panel.
  co_await camera_->FocusPosition(point->Foot() + Vec2{0, -2.2f * scale}, scale, 0.45f);
}

Task<> DecoMap::OpenPlot(int32_t id, Visit visit) {
  co_await StorySubSystem::Instance()->Play(StoryTrigger::FirstClickNode, std::to_string(id));
  DecoManager::Instance()->Select(id, 0, visit);
  GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::NodeBubble);
}

bool DecoMap::Shows(const DecoArea& area) const { return area.IsIsland() ? area.Id() == island_ : IsOpen(area); }
void DecoMap::GatherPictures() {
  for (auto& area : world_->Areas())
    if (Shows(*area) && ::GatherPictures(*area))
      area->EachNode([&](DecoNode& node) {
        if (auto point = Point(node.Id())) point->Repaint();
      });
}
void DecoMap::ShowBubbles(bool show) { overlays_->ShowBubbles(*this, show); }

void DecoMap::OnNodeChanged(int32_t id) {
  auto changed = Point(id);
  if (!changed) return;
  if (changed->Node()->CurrentItem()) changed->Refresh();
  constexpr float kStarLands = 0.5f;  // seconds until the star has landed; then the next plots open, too
  CallLater(kStarLands, {changed.get(), [this, changed] {
                           changed->Node()->Area().EachNode([this](DecoNode& node) {
                             if (auto point = Point(node.Id())) point->Refresh();
                           });
                         }});
}
void DecoMap::OnAreaChanged(int32_t id) {
  DrawLand();
  if (auto area = world_->Area(id)) RefreshArea(*area);
  overlays_->ShowSigns(*this);
}
void DecoMap::RefreshArea(const DecoArea& area) {
  const bool open = Shows(area);
  const bool missing = open && AssetCheckDecoration::IsMissing(area.Id());
  overlays_->ShowDownload(*this, area, missing);
  if (open) ::GatherPictures(area);
  if (!area.IsIsland()) {  // areas that are still closed are covered by clouds
    auto root = AreaRoot(area), veil = root->Find(kVeil);
    constexpr float kSize = 0.84f;  // so that they don't cover the neighbouring areas
    if (!open && !veil)
      if (auto made = MakeClouds(root, kVeil, PlaceOf(area))) {
        made->SetPosition(OnMap(PlaceOf(area)));
        made->SetScale(kSize);
        made->Add<DecorationAreaDarkComponent>();
      }
    if (open && veil) PartClouds(veil).Detach();
  }
  area.EachNode([&](DecoNode& node) {
    auto point = Point(node.Id());
    if (!point) return;
    point->node()->SetActive(open);
    point->SetLight(missing ? area.Config().darkColor : 1);
    if (open) point->Repaint();
  });
}
void DecoMap::OnPicturesCame() {
  for (auto& area : world_->Areas()) RefreshArea(*area);
  ShowBubbles(overlays_->BubblesShown());
}

void DecoMap::ShowIsland(int32_t id) {
  auto island = world_->Area(id);
  if (!island || !island->IsIsland()) return;
  island_ = id;
  DrawLand();
  for (auto& area : world_->Areas())
    if (area->IsIsland()) RefreshArea(*area);
  CoverIsland(*island);
}
void DecoMap::CoverIsland(const DecoArea& island) {
  for (auto veil : {&clouds_, &snow_})
    if (*veil) Destroy(std::exchange(*veil, nullptr));
  const Vec2 at = PlaceOf(island);
  if (island.Id() == kSecondIsland)
    if ((snow_ = Instantiate("Particle/Prefabs/VFX_Snowfall", node()))) snow_->SetPosition({at.x, at.y, kInFront});
  if (island.Visited()) return;
  clouds_ = MakeClouds(node(), "Clouds", at);
}
Task<> DecoMap::LiftClouds() {
  if (clouds_) co_await PartClouds(std::exchange(clouds_, nullptr));
}

bool DecoMap::Listens() { return !IsStill() && !camera_->Flying(); }
Ref<DecoPoint> DecoMap::PointAt(Vec2 pixels) const {
  const Vec2 at = camera_->ToWorld(pixels);
  const auto front = [&](auto touched) {
    Ref<DecoPoint> first;
    for (auto& [id, point] : points_)
      if (point->node()->Active() && !point->Node()->Locked() && touched(*point) &&
          !(clouds_ && point->Node()->Area().IsIsland()) &&
          (!first || point->node()->Position().z < first->node()->Position().z))
        first = point;
    return first;
  };
  if (auto point = front([at](auto& point) { return point.Contains(at); })) return point;
  // The picture of something unbuilt may consist of separate pieces. Taps between them count, too.
  return front([at](auto& point) { return point.Node()->UnLocked() && point.Surrounds(at); });
}
Ref<DecoArea> DecoMap::AreaAt(Vec2 pixels) const {
  const Vec2 at = camera_->ToWorld(pixels);
  for (auto& area : world_->Areas())
    if (!area->IsIsland() && MapGround::OnTerrace(at - PlaceOf(*area))) return area;
  return nullptr;
}
bool DecoMap::VisitIsland(Vec2 pixels) const {
  const auto island = clouds_ ? world_->Area(island_) : nullptr;
  if (!island || !MapGround::OnIsland(camera_->ToWorld(pixels) - PlaceOf(*island))) return false;
  auto& home = *DecoManager::Instance();
  const int32_t level = GetStorage<StorageDecoration>().unlockIslandAreas.Get(island_);
  if (std::ranges::count(home.GetUnlockIslandAreas(), island_))
    home.FocusIslandArea(island_).Detach();
  else
    FlyNoticeView::Open(level ? FilledText("&key.UI_common_function_locked_tip", level)
                              : Texts::Get().Get("&key.UI_explain1"));
  return true;
}
void DecoMap::Refuse(Vec2 pixels, bool always) const {
  const Vec2 at = camera_->ToWorld(pixels);
  const auto area = AreaAt(pixels);
  const bool closed = area && !area->IsThemeArea() && !area->IsUnlock();
  const bool later = std::ranges::any_of(points_, [at](auto& entry) {
    auto& [id, point] = entry;
    return point->node()->Active() && point->Node()->Locked() && point->Contains(at);
  });
  if (closed || later || always)
    FlyNoticeView::Open(Texts::Get().Get(closed ? "&key.UI_explain2" : "&key.UI_explain1"));
}
void DecoMap::OnTap(Vec2 pixels) {
  auto point = PointAt(pixels);
  if (!point) {
    if (!VisitIsland(pixels)) Refuse(pixels, false);
    return;
  }
  auto& node = *point->Node();
  // On an island, all points are owned from the start, but still empty.
  const bool stands = node.IsOwned() && (!node.Area().IsIsland() || node.CurrentItem());
  if (stands || node.Area().IsThemeArea()) {
    if (node.Config().animationType == 1) point->DoTapAni();
    if (stands) TeachToHold(node);
  } else
    OpenPlot(node.Id(), Visit::Build).Detach();
}
void DecoMap::OnHolding(Vec2 pixels) {
  if (auto point = PointAt(pixels); point && point->Node()->IsOwned()) overlays_->ShowArrow(pixels);
}
void DecoMap::OnReleased() { overlays_->HideArrow(); }
void DecoMap::OnHeld(Vec2 pixels) {
  // In theme areas the player can only change the whole theme, not single looks.
  if (auto point = PointAt(pixels); point && !point->Node()->Area().IsThemeArea()) {
    DecoManager::Instance()->Select(point->Node()->Id());
    return;
  }
  if (auto area = AreaAt(pixels); area && area->IsThemeArea()) {
    if (Currency::Get().MainLevel() >= GameConfigManager::Instance()->GlobalConfig().ActivityDecoUnlock)
      UiDecorationDirectoryNoticeController::Open(DirectoryParam::ViewMode::AreaStage,
                                                  DirectoryParam::OpenSource::LongPress, area->Id());
    return;
  }
  if (!VisitIsland(pixels)) Refuse(pixels, true);
}

void DecoMap::OnEnabled() {
  if (overlays_) overlays_->node()->SetActive(true);
  Touches::SetSeveralFingers(true);
}
void DecoMap::OnDisabled() {
  if (overlays_) overlays_->node()->SetActive(false);
  Touches::SetSeveralFingers(false);
}
void DecoMap::OnFrame(float) { Cull(false); }
void DecoMap::OnDestroyed() {
  if (overlays_) Destroy(overlays_->node());
}
