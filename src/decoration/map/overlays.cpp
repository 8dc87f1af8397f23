#include "decoration/map/overlays.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "decoration/manager.h"
#include "decoration/map/deco_map.h"
#include "decoration/map/deco_point.h"
#include "decoration/map/downloads.h"
#include "decoration/notices.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "lobby/guide/guide_sub_system.h"
#include "ui/scene_root.h"
#include "ui/ui_root.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

GAME_COMPONENT(FollowTargetBase);
GAME_COMPONENT(AreaSign);
GAME_COMPONENT(BubbleButtonController);
GAME_COMPONENT(ComingSoonTipComponent);
GAME_COMPONENT(MapOverlays);

namespace {

// The target of a lesson in which the player chooses what to build. Players who have built more than once don't need
// it, and the lobby's other pages cover the bubbles.
constexpr char kAnyBubble[] = "any";
const bool condition = RegisterGuideCondition("CanBuild", [] {
  auto world = DecoManager::Instance()->CurrentWorld();
  int32_t built = 0;
  if (world) world->Areas().front()->EachNode([&](DecoNode& node) { built += node.IsOwned(); });
  return built <= 1 && GuideSubSystem::Instance()->GetTarget(GuideTargetType::NodeBubble, kAnyBubble) &&
         CommonUtils::ShowsTown();
});

// Icons for what is to be done at a point: build, clean, repair, remove, watch a video.
constexpr const char* kIcons[]{"hammer", "broom", "toolbox", "shovel", "video"};

constexpr float kBeyond = 1e4f;  // outside of any screen

Vec3 OnScreen(Vec2 pixels, Node* parent) {
  return Vec3(parent->ToLocal(UIRoot::Instance().mUICamera->ScreenToWorld(Vec3(pixels))).xy());
}

}  // namespace

void FollowTargetBase::OnAfterFrame(float) {
  Vec3 pixels = SceneRoot::Instance().mSceneCamera->WorldToScreen(Vec3(place));
  node()->SetPosition(OnScreen(pixels.xy(), node()->Parent()));
}

void FollowTargetBase::StayBetweenColumns(float column) {
  const float side = node()->Parent()->Get<UIRect>()->Size().x / 2;
  Vec3 at = node()->Position();
  // If its place is off the screen, the node moves off with it.
  const float out = std::clamp(std::abs(at.x) - (side - column), 0.f, column);
  at.x -= std::copysign(out, at.x);
  node()->SetPosition(at);
}

void AreaSign::OnAfterFrame(float delta) {
  constexpr float kColumn = 326, kCounters = 250, kPlayButton = 500;  // including half a sign
  FollowTargetBase::OnAfterFrame(delta);
  const Vec2 edge = node()->Parent()->Get<UIRect>()->Size() / 2, at = node()->Position().xy();
  const bool clear = std::abs(at.x) < edge.x && at.y < edge.y - kCounters && at.y > kPlayButton - edge.y;
  node()->SetScale(clear ? 1 : 0);
  StayBetweenColumns(kColumn);
}

void BubbleButtonController::OnAfterFrame(float delta) {
  constexpr float kColumn = 250;  // including half a bubble
  FollowTargetBase::OnAfterFrame(delta);
  StayBetweenColumns(kColumn);
}
void BubbleButtonController::BindNode(Ref<DecoNode> of) {
  node_ = of;
  auto& row = of->Config();
  auto icon = row.icon >= 1 && row.icon <= 5 ? kIcons[row.icon - 1] : kIcons[0];
  node()->Find<Image>("CheckedIcon/Image1")->SetSprite(Format("UIIconAllAtlas/{0}", icon));
  node()->Find<Label>("CheckedIcon/Price")->SetText(std::to_string(row.price));
  for (auto* part : {"CheckedIcon/Price", "CheckedIcon/Star"})
    node()->Find(part)->SetActive(!of->CanPassTest() && row.price > 0);
  for (auto& name : {std::to_string(of->Id()), std::string(kAnyBubble)})
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::NodeBubble, node(), name);
  if (auto button = node()->Get<Button>()) {
    button->Clicked.Clear();
    button->Clicked.Add({this, &BubbleButtonController::OnBtnSelectNode});
  }
}
void BubbleButtonController::OnBtnSelectNode() {
  if (!node_) return;
  auto& row = node_->Config();
  // If something is only removed, or comes as a gift, there is nothing to choose.
  const bool gift = node_->IsFree() && row.defaultOwned == 1 && row.type == int32_t(DecoNodeType::ChangeDirect);
  const bool takesAway = row.icon == int32_t(BubbleButtonControllerBubbleIconType::Dismantle);
  if (auto map = DecoMap::Instance()) map->OpenPlot(row.id, gift || takesAway ? Visit::AtOnce : Visit::Build).Detach();
}

void ComingSoonTipComponent::OnCreated() {
  node()->Find<Button>("Button")->Clicked.Add(
      {this, [] { UIViewSystem::Instance()->Open<UiWorldComingSoonNoticeController>(); }});
}

Ref<MapOverlays> MapOverlays::Make() {
  auto place = Node::Make("Map", UIRoot::Instance().mWorldUIRoot);
  RectOf(place).Set({0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {});
  return place->Add<MapOverlays>();
}

template <class T>
Ref<T> MapOverlays::Make(const char* address, Vec2 place) {
  auto made = Instantiate(address, node());
  auto follower = made ? made->GetOrAdd<T>() : nullptr;
  if (follower) follower->place = place;
  if (made) made->SetPosition({0, kBeyond, 0});  // off the screen until the next frame, when it follows its place
  return follower;
}

void MapOverlays::ShowBubbles(DecoMap& map, bool show) {
  std::map<int32_t, Ref<Node>> kept;
  bubblesShown_ = show;
  if (show)
    for (auto& area : map.World()->Areas()) {
      std::optional<bool> missing;  // whether its pictures are missing; only checked if there is something to build
      area->EachNode([&](DecoNode& point) {
        if (!point.SuggestTest() || !map.Point(point.Id())) return;
        if (!missing) missing = AssetCheckDecoration::IsMissing(area->Id());
        if (*missing) return;
        auto& bubble = kept[point.Id()] = bubbles_[point.Id()];
        if (!bubble) {
          auto made = Make<BubbleButtonController>("Prefabs/UI/UIDecoration/UIWorldMainBubble", {});
          if (!made) return;
          made->BindNode(&point);
          bubble = made->node();
          bubble->SetScale(0.3f);
          ScaleTo(bubble, 1, 0.3f).SetEase(Ease::OutBack);
        }
        bubble->Get<BubbleButtonController>()->place = map.Point(point.Id())->Top();
        bubbles_.erase(point.Id());
      });
    }
  for (auto& [id, bubble] : bubbles_)
    if (bubble) Destroy(bubble);
  bubbles_ = std::move(kept);

  // Even if all areas are finished, an update may have added something to build.
  const bool whole = show && map.World()->IsFinish() && !map.World()->GetNormalSuggestNode();
  if (whole && !soon_)
    if (auto sign = Make<ComingSoonTipComponent>("Prefabs/UI/UIWorld/UIWorldComingSoonButton", map.EndOfTown()))
      soon_ = sign->node();
  if (soon_) soon_->SetActive(whole);
}

void MapOverlays::ShowSigns(DecoMap& map) {
  for (auto& area : map.World()->Areas()) {
    auto& sign = signs_[area->Id()];
    const bool closed = area->Status() < DecoAreaStatus::MaskRemove;
    if (!closed && sign) Destroy(std::exchange(sign, nullptr));
    if (!closed || sign) continue;
    auto made = Make<AreaSign>("Prefabs/UI/UIDecoration/UIWorldAreaSign", map.PlaceOf(*area));
    if (!made) continue;
    sign = made->node();
    sign->SetFirst();
    sign->Find<Label>("Text")->SetKey(Format("&key.{0}", area->Config().areaName));
  }
}

void MapOverlays::ShowDownload(DecoMap& map, const DecoArea& area, bool show) {
  auto& shown = downloads_[area.Id()];
  if (shown && !show) Destroy(std::exchange(shown, nullptr));
  if (shown || !show) return;
  auto made = Make<FollowTargetBase>("Prefabs/UI/UIDecoration/UIWorldAreaLoading", map.PlaceOf(area));
  if (!made) return;
  shown = made->node();
  auto download = shown->GetOrAdd<UIAreaLoadingComponent>();
  download->SetData(area.Id());
  download->Came.Add({&map, &DecoMap::OnPicturesCame});
}

void MapOverlays::ShowArrow(Vec2 pixels) {
  if (!arrow_) arrow_ = Instantiate("Prefabs/UI/UIDecoration/LongPressArrow", node());
  if (!arrow_) return;
  arrow_->SetActive(true);
  arrow_->SetLast();
  arrow_->SetPosition(OnScreen(pixels, node()));
  auto fill = arrow_->Find<Image>("Arrow");
  fill->SetPart(0);
  KillTweens(fill);
  Change(fill, &Image::Part, &Image::SetPart, 1.f, 0.5f).OnComplete({this, &MapOverlays::HideArrow});
  GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::NodeLongPress);
}
void MapOverlays::HideArrow() {
  if (arrow_) arrow_->SetActive(false);
}
