#include "decoration/actors/movable.h"

#include <algorithm>
#include <cmath>

#include "config/game_config_manager.h"
#include "decoration/actors/town_life.h"
#include "decoration/rules/town.h"
#include "engine/data/random.h"
#include "engine/motion/tween.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"
#include "items/rewards.h"

using namespace engine;

GAME_COMPONENT(IsometricObject);
GAME_COMPONENT(IsometricMoving);
GAME_COMPONENT(DecoNpc);
GAME_COMPONENT(DecoCar);
GAME_COMPONENT(DecoBike);
GAME_COMPONENT(WanderNpc);

namespace {

constexpr float kSpeed = 0.25f, kLeastSpeed = 0.6f;  // map units per second, at a speed of 1
constexpr float kHop = 0.11f, kHopsASecond = 2.4f;
constexpr double kBusStop = 5, kDoorStop = 0.5, kPatience = 60;

}  // namespace

// --- what all have in common

void DecoMovable::OnAttached() { body_ = Node::Make("Body", node()); }
void DecoMovable::OnDetached() {
  if (!life_) return;  // the town and its paths are gone, too
  Leave();
  if (reserved_ && reserved_->reservedBy == this) reserved_->reservedBy = nullptr;
  life_->Remove(*this);
}
void DecoMovable::Dress(std::string picture) { Lay(picture, "", {1, 1, 1, 1}); }
void DecoMovable::Paint(const std::string& picture, const std::string& slot, const std::string& color) {
  Color paint;
  if (ParseSetting(color, paint)) Lay(picture, "_" + slot, paint);
}
void DecoMovable::Lay(const std::string& picture, std::string slot, Color color) {
  auto shown = body_->Add<SpriteRenderer>();
  shown->color = color;
  layers_.push_back({shown, std::move(slot)});
  Show(layers_.back(), picture);
}
void DecoMovable::Show(Layer& layer, const std::string& picture) {
  layer.front = CommonUtils::GetSprite("DecoCommonAtlas", picture + layer.slot, true);
  layer.back = CommonUtils::GetSprite("DecoCommonAtlas", picture + layer.slot + "_back", true);
  layer.shown->sprite = dirIsFront ? layer.front : layer.back;
}
void DecoMovable::Redress(const std::string& picture) {
  if (!CommonUtils::GetSprite("DecoCommonAtlas", picture, true)) return;
  for (auto& layer : layers_) Show(layer, picture);
}
void DecoMovable::Turn(Vec2 ahead) {
  ahead_ = ahead;
  // The pictures show them going down to the left (front) and up to the right (back).
  dirIsFront = ahead.y <= 0 || (!layers_.empty() && !layers_[0].back);
  dirIsLeft = ahead.x < 0;
  for (auto& [shown, slot, front, back] : layers_) {
    shown->sprite = dirIsFront ? front : back;
    shown->flip_x = dirIsFront ? ahead.x > 0 : dirIsLeft;
  }
}
void DecoMovable::SetAlpha(float alpha) {
  alpha_ = alpha;
  if (figure_) figure_->color = Color{1, 1, 1, alpha};
  for (auto& layer : layers_) layer.shown->SetAlpha(alpha);
}
void DecoMovable::PlaceAt(PathPoint& point) { SetPosition(point.position); }
void DecoMovable::Jump() {
  if (moving_ || IsTweening(body_)) return;
  JumpTo(body_, {}, 0.5f, 2, 0.7f).SetDelay(Chance().Range(0.f, 0.25f));
}
void DecoMovable::OnFrame(float delta) {
  if (!hops_) return;
  if (moving_) {
    step_ += delta * kHopsASecond;
    float up = std::abs(std::sin(step_ * 3.14159f));
    body_->SetPosition({0, up * kHop, 0});
    body_->SetScale({1.05f - up * 0.08f, 0.94f + up * 0.1f, 1});
  } else if (step_ != 0) {
    step_ = 0;
    body_->SetPosition({});
    body_->SetScale(1);
  }
}
Task<> DecoMovable::Fade(float to) { co_await Change(this, &DecoMovable::Alpha, &DecoMovable::SetAlpha, to, 0.3f); }

void DecoMovable::Stand(PathPoint& point) {
  if (standing_ == &point) return;
  Leave();
  standing_ = &point;
  ++point.occupants;
  point.nextOpen = Time().now + point.config->openCD;
}
void DecoMovable::Leave() {
  if (standing_) --standing_->occupants;
  standing_ = nullptr;
}
bool DecoMovable::WantsToStay(const PathPoint& point) const {
  int32_t weight = point.config->stayWeight;
  return weight >= 1 && Chance().Range(0, 100) <= weight && point.StayAvailable();
}

DecoMovable::Way DecoMovable::Choose(const PathPoint* from, const PathPoint* except, bool back) const {
  std::vector<Way> open, home;
  for (auto& segment : life_->Map().Segments(Kind()))
    for (bool reverse : {false, true}) {
      Way way{&segment, reverse};
      if (&way.Begin() != from || !MovableTest(way)) continue;
      (&way.End() == except ? home : open).push_back(way);
    }
  if (open.empty() && back) open = home;
  return open.empty() ? Way() : open[size_t(Chance().Range(0, int32_t(open.size())))];
}

Task<> DecoMovable::Go(Way way) {
  Leave();
  reserved_ = &way.End();
  reserved_->reservedBy = this;
  moving_ = true;
  Turn(way.segment->Ahead(0, way.reverse));
  for (float gone = 0; gone < 1;) {
    co_await NextFrame();
    if (!Running()) continue;
    const Vec2 ahead = way.segment->Ahead(gone, way.reverse);
    const float speed = std::max(kSpeed * speed_, kLeastSpeed * std::min(speed_, 1.f));
    gone = std::min(gone + speed * Time().delta / std::max(ahead.Length(), 0.01f), 1.f);
    Turn(ahead);
    SetPosition(way.segment->At(gone, way.reverse));
  }
  moving_ = false;
  // Gives up the reservation even if it only passes by. Otherwise the place would stay closed to all others.
  if (reserved_ && reserved_->reservedBy == this) reserved_->reservedBy = nullptr;
  reserved_ = nullptr;
  OnReached(way.End());
}

// --- walkers

void DecoNpc::Dress() {
  auto& row = *config_;
  auto made = row.walk.empty() ? nullptr : Instantiate("Prefabs/Decoration/" + row.prefabName, body_);
  figure_ = made ? made->GetBelow<SkeletonRenderer>() : nullptr;
  if (!figure_) return DecoMovable::Dress(row.prefabName);
  hops_ = false;
  figure_->pose.Begin(figure_->data, row.idle);
  for (auto* name : {&row.idle, &row.walk, &row.walk_B, &row.sitdown, &row.eat})
    if (!name->empty() && figure_->pose.Duration(*name) <= 0)
      LogFault(Format("{0} has no animation {1}", row.prefabName, *name));
}
void DecoNpc::Act(const std::string& animation, bool loop) {
  if (!figure_ || figure_->pose.Current() == animation || figure_->pose.Duration(animation) <= 0) return;
  figure_->pose.Play(0, animation, loop);
  if (auto shadow = figure_->node()->Find("Shadow")) shadow->SetActive(animation != config_->sitdown);
}
void DecoNpc::Turn(Vec2 ahead) {
  DecoMovable::Turn(ahead);
  if (!figure_) return;
  figure_->node()->SetScale({dirIsLeft == dirIsFront ? 1.f : -1.f, 1, 1});
  if (moving_) Act(dirIsFront ? config_->walk : config_->walk_B, true);
}

bool DecoNpc::MovableTest(const Way& way) const {
  const PathPoint& to = way.End();
  if (!to.unlocked || !to.ReachAvailable(*this)) return false;
  // It gets on a car only when it leaves, and then goes nowhere but to a door. It goes home after a while outside.
  return leaves_ ? to.IsDoor() : !to.IsDoor() || (to.Type() != PointType::InOutBus && Time().now >= home_);
}

Task<> DecoNpc::Live() {
  constexpr float kShortest = 60, kLongest = 300;  // seconds outside
  home_ = Time().now + double(Chance().Range(kShortest, kLongest));
  PathPoint *at = start_, *before = nullptr;
  PlaceAt(*at);
  Stand(*at);
  const bool comes = at->IsDoor();
  if (comes) {
    life_->OpenDoor(*at);
    SetAlpha(0);
    Fade(1).Detach();
  } else {
    living_ = true;
    co_await Stop(*at);
  }
  while (!leaves_) {
    auto way = Choose(at, before, living_);
    if (!way) {
      // It keeps its place, so that nobody else stops there. But it gives way now and then, because otherwise two toys
      // that want to pass each other would block each other forever.
      Chance().Range(0, 20) ? Stand(*at) : Leave();
      co_await Seconds(0.5);
      continue;
    }
    co_await Go(way);
    before = at;
    at = &way.End();
    const bool came = !std::exchange(living_, true);
    if (at->IsDoor()) break;
    // It has just got off a car or come out of the house.
    if (came && (at->Type() == PointType::BusStation || at->Type() == PointType::FrontDoor)) continue;
    if (WantsToStay(*at)) co_await Stop(*at);
  }
  if (leaves_)
    if (auto way = Choose(at, nullptr)) {
      co_await Go(way);
      at = &way.End();
    }
  life_->OpenDoor(*at);
  co_await Fade(0);
  Destroy(node());
}

Task<> DecoNpc::Stop(std::reference_wrapper<PathPoint> at) {
  PathPoint& point = at;
  Stand(point);
  const bool sits = point.Type() == PointType::Sit || point.Type() == PointType::Eat;
  if (sits) Turn({point.config->isLeft ? -1.f : 1.f, point.config->isFront ? -1.f : 1.f});
  Act(sits ? config_->sitdown : config_->idle, !sits);
  if (figure_ && point.Type() == PointType::Eat) figure_->pose.Queue(0, config_->eat, true);
  if (figure_ && sits) co_return co_await Seconds(point.config->stayTime);
  switch (point.Type()) {
    case PointType::Sit:
    case PointType::Eat: {
      co_await ScaleTo(body_, {1.06f, 0.86f, 1}, 0.2f);
      for (double left = point.config->stayTime; left > 0; left -= 0.6) {
        co_await Seconds(0.6);
        // It chews.
        if (point.Type() == PointType::Eat) {
          co_await ScaleTo(body_, {1.1f, 0.8f, 1}, 0.12f);
          co_await ScaleTo(body_, {1.06f, 0.86f, 1}, 0.12f);
        }
      }
      co_await ScaleTo(body_, 1, 0.15f);
      break;
    }
    case PointType::BusStation:
      waits_ = true;
      co_await Until([this, until = Time().now + kPatience] { return leaves_ || Time().now > until; });
      waits_ = false;
      break;
    case PointType::FrontDoor:
      life_->OpenDoor(point);
      leaves_ = true;
      break;
    default:
      co_await Seconds(point.config->stayTime);
  }
}

// --- cars

bool DecoCar::MovableTest(const Way& way) const { return !way.reverse && way.End().unlocked; }

Task<> DecoCar::Live() {
  hops_ = false;
  living_ = true;
  PathPoint *at = start_, *before = nullptr;
  PlaceAt(*at);
  SetAlpha(0);
  Fade(1).Detach();
  while (auto way = Choose(at, before, false)) {
    co_await Go(way);
    before = at;
    at = &way.End();
    if (at->Type() == PointType::CarLeave) break;
    if (at->Type() == PointType::CarRoadPoint && !IsBus() && WantsToStay(*at)) co_await ServeStop(*at);
  }
  co_await Fade(0);
  Destroy(node());
}
Task<> DecoCar::ServeStop(std::reference_wrapper<PathPoint> at) {
  PathPoint& point = at;
  if (auto toy = life_->PickUp(point.config->pickupPoint))
    co_await Until([toy, until = Time().now + kBusStop] { return !toy || Time().now > until; });
  else if (life_->DropOff(*point.config))
    co_await Seconds(kDoorStop);
}
void DecoCar::OnFrame(float delta) {
  DecoMovable::OnFrame(delta);
  checked_ += delta;
  if (checked_ < 0.3f || !moving_) return;
  checked_ = 0;
  if (life_->IsBlocked(*this, config_->size))
    speed_ *= 0.8f;
  else
    speed_ = config_->moveSpeed;
}

// --- bikes

Task<> DecoBike::Live() {
  hops_ = false;
  living_ = true;
  PathPoint *at = start_, *before = nullptr;
  PlaceAt(*at);
  SetAlpha(0);
  Fade(1).Detach();
  while (auto way = Choose(at, before, false)) {
    co_await Go(way);
    before = at;
    at = &way.End();
    if (at->Type() == PointType::BikeReversePoint && !back_) {
      Redress(config_->prefabName);
      auto& global = GameConfigManager::Instance()->GlobalConfig();
      co_await Seconds(Chance().Range(float(global.Deco_bike_stay_min), float(global.Deco_bike_stay_max)));
      back_ = true;
      before = nullptr;
    }
    if (at->Type() == PointType::BikeBorn && back_) break;
  }
  co_await Fade(0);
  Destroy(node());
}

// The cyclist lifts a hand on some stretches of the way.
void DecoBike::OnFrame(float delta) {
  DecoMovable::OnFrame(delta);
  if (!moving_ || (untilDraw_ -= delta) > 0) return;
  untilDraw_ = Chance().Range(1.f, 5.f);
  Redress(config_->prefabName + (Chance().Range(0, 100) > 80 ? "_hand" : ""));
}

// --- passers-by

Task<> WanderNpc::Live() {
  living_ = true;
  PathPoint *at = start_, *before = nullptr;
  PlaceAt(*at);
  SetAlpha(0);
  Fade(1).Detach();
  while (auto way = Choose(at, before, false)) {
    co_await Go(way);
    before = at;
    at = &way.End();
  }
  co_await Fade(0);
  Destroy(node());
}
