#include "minigames/touch/timeline_scene.h"

#include <algorithm>

#include "config/feature_config_managers.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/object/loop.h"
#include "engine/ui/ui_rect.h"

using namespace engine;

GAME_COMPONENT(OperateTarget);

namespace {

constexpr float kBetweenSteps = 0.8f, kHint = 1.5f;  // seconds
constexpr float kAtOnce = 0, kEnd = 0.999f;          // kEnd: part of a clip; 1 would be its beginning if it repeats

enum class ActionType : int32_t {
  Show = 1,
  Animate = 4,
  Skin = 5,
  Move = 7,
  Sound = 10,
  Pause = 11,
  Resume = 12,
  Silence = 13,
  AnimatePart = 14,
  End = 15,  // does nothing but report its end
};
FLGConfigManager& Tables() { return *FLGConfigManager::Instance(); }
template <class Row>
RowRef<Row> RowOf(const std::vector<Row>& rows, int32_t id) {
  const auto row = std::ranges::find(rows, id, &Row::Id);
  return row == rows.end() ? nullptr : &*row;
}
int32_t At(const std::vector<int32_t>& values, size_t index) { return index < values.size() ? values[index] : 0; }
float Number(std::string_view text) {
  float value = 0;
  ParseNumber(text, value);
  return value;
}
// Returns true if the end of the action ends a timeline that waits for none.
bool Reports(const FLG::Action& action) {
  const auto type = ActionType(action.Type);
  return action.FinishedTrigger == 1 && type != ActionType::Sound && type != ActionType::AnimatePart &&
         (type != ActionType::Animate || At(action.Parameters, 0) >= 0);
}

}  // namespace

TimelineScene::TimelineScene(Ref<Node> root, DrawArea& area, int32_t level, ScenePlayer& player)
    : root_(root), player_(player) {
  const auto place = [at = Ref<Node>(area.node())](Vec2 point) { return at->ToWorld(Vec3(point)); };
  area.pressed = {this, [this, place](Vec2 at) { tap_ = finger_ = place(at); }};
  area.moved = {this, [this, place](Vec2 at) { finger_ = place(at); }};
  area.lifted = {this, [this] { finger_.reset(); }};
  for (auto& step : Tables().StepList())
    if (step.LevelId == level) steps_.push_back(&step);
}

Task<> TimelineScene::Play() {
  player_.Progress(0);
  for (size_t i = 0; i < steps_.size(); ++i) {
    co_await Do(steps_[i]);
    player_.Progress(float(i + 1) / float(steps_.size()));
    if (i + 1 == steps_.size()) break;
    if (steps_[i]->FinishedTrigger > 0) co_await Run(steps_[i]->FinishedTrigger);
    co_await Seconds(kBetweenSteps);
  }
}
Task<> TimelineScene::Do(RowRef<FLG::Step> step) {
  // The player may begin while the scene still shows what to do.
  RunningTask start;
  count_ = 0;
  if (step->StartTrigger > 0) start = Count(step->StartTrigger).Detach();
  const auto line = RowOf(Tables().CustomerTimeLineList(), step->StartTrigger);
  const bool counts = line && line->IsEndTriggerStepCount;
  tap_.reset();
  idle_ = 0;
  for (; count_ < step->FinishedCount; co_await NextFrame()) {
    if (finger_ && !tap_ && Time().now >= againAt_) tap_ = finger_;
    auto target = Touched();
    Point();
    if (!target) continue;
    if (!counts) start.Stop();
    player_.NoHand();
    player_.Tremble();
    againAt_ = Time().now + target->interval;
    target->node()->SetActive(false);
    co_await Count(target->timeline);
    tap_.reset();
    idle_ = 0;
  }
  player_.NoHand();
  if (counts) start.Stop();  // otherwise it might count for the next step
}
Task<> TimelineScene::Count(int32_t timeline) {
  if (co_await Run(timeline)) ++count_;
}
std::vector<Ref<OperateTarget>> TimelineScene::Targets() const {
  std::vector<Ref<OperateTarget>> targets;
  root_->CollectBelow(targets, false);
  std::erase_if(targets, [](auto& target) { return target->timeline < 0; });
  return targets;
}
Ref<OperateTarget> TimelineScene::Touched() const {
  if (!tap_) return nullptr;
  for (auto& target : Targets())
    if (target->node()->Rectangle()->Area().Contains(target->node()->ToLocal(*tap_).xy())) return target;
  return nullptr;
}
void TimelineScene::Point() {
  if (std::exchange(tap_, std::nullopt)) {
    idle_ = 0;
    player_.NoHand();
  }
  idle_ += Time().delta;
  if (idle_ < kHint) return;
  if (auto targets = Targets(); !targets.empty()) player_.Hand(targets[0]->node()->WorldPosition(), 1, {});
}

// Ends when all actions that it waits for are over or, if it waits for none, when the first of those that report their
// end is. Leaves out actions that would begin later. If none reports, it ends as soon as the last action has begun.
Task<bool> TimelineScene::Run(int32_t timeline) {
  const auto line = RowOf(Tables().CustomerTimeLineList(), timeline);
  if (!line) co_return false;
  struct Part {
    RowRef<FLG::Action> action;
    float start;  // seconds
    bool decides;
    std::optional<float> end = {};  // nullopt: it hasn't begun
  };
  std::vector<Part> parts;
  const bool waits = std::ranges::count(line->NeedWatingActionFinished, 1) > 0;
  for (size_t i = 0; i < line->ExcuteStartTime.size() && i < line->ExcuteActionId.size(); ++i) {
    const auto action = RowOf(Tables().ActionList(), line->ExcuteActionId[i]);
    parts.push_back({action, float(line->ExcuteStartTime[i]) / 1000,
                     waits ? At(line->NeedWatingActionFinished, i) == 1 : action && Reports(*action)});
  }
  const auto deciding = size_t(std::ranges::count(parts, true, &Part::decides));
  size_t left = !deciding ? parts.size() : waits ? deciding : 1;
  for (float now = 0; left > 0; now += Time().delta) {
    for (auto& part : parts) {
      if (!left) break;
      if (!part.end && now >= part.start) {
        part.end = now + (part.action ? Act(*part.action) : kAtOnce);
        if (!deciding) --left;
      }
      if (part.end && now >= *part.end && std::exchange(part.decides, false)) --left;
    }
    if (left > 0) co_await NextFrame();
  }
  for (int32_t id : line->FinishedExcuteActionId)
    if (const auto action = RowOf(Tables().ActionList(), id)) Act(*action);
  co_return line->IsEndTriggerStepCount;
}

float TimelineScene::Act(const FLG::Action& action) {
  const auto type = ActionType(action.Type);
  const int32_t value = At(action.Parameters, 0);
  if (action.Parameters1.empty()) return kAtOnce;
  switch (type) {
    case ActionType::Animate:
      return Move(action);
    case ActionType::AnimatePart:
      PlayPart(action);
      return kAtOnce;
    case ActionType::Sound:
      player_.Sound(action.Parameters1[0], value > 0);
      return kAtOnce;
    case ActionType::Silence:
      player_.StopSound(action.Parameters1[0]);
      return kAtOnce;
    case ActionType::Move: {
      auto node = Find(action.Parameters1[0]);
      auto& to = action.Parameters2;
      if (!node || to.size() < 3) return kAtOnce;
      const float seconds = float(std::max(value, 0)) / 1000;
      MoveTo(node, {Number(to[0]), Number(to[1]), Number(to[2])}, seconds);
      return seconds;
    }
    default:
      break;
  }
  for (auto& name : action.Parameters1) {
    auto node = Find(name);
    if (!node) continue;
    if (type == ActionType::Show) node->SetActive(value == 1);
    if (type == ActionType::Skin)
      for (auto& look : node->Children())
        look->SetActive(std::ranges::find(action.Parameters2, look->Name()) != action.Parameters2.end());
    if (auto figure = node->Get<Animator>(); figure && (type == ActionType::Pause || type == ActionType::Resume))
      figure->SetSpeed(type == ActionType::Resume);
  }
  return kAtOnce;
}
// Plays clips, or holds them at their first or last frame. Returns the length of the longest.
float TimelineScene::Move(const FLG::Action& action) {
  constexpr int32_t kFirst = -1, kLast = -2, kRepeats = 1;
  float longest = 0;
  for (size_t i = 0; i < action.Parameters1.size() && i < action.Parameters2.size(); ++i) {
    auto node = Find(action.Parameters1[i]);
    auto figure = node ? node->Get<Animator>() : nullptr;
    auto& clip = action.Parameters2[i];
    if (!figure || !figure->Has(clip)) continue;
    const int32_t value = At(action.Parameters, i);
    if (value == kFirst || value == kLast) {
      const float part = value == kLast ? kEnd : 0;
      Play(figure, clip, part, part, false);
    } else {
      Play(figure, clip, 0, 1, value == kRepeats);
      longest = std::max(longest, figure->ClipLength(clip));
    }
  }
  return longest;
}
// Plays a clip from one time to another, in ms. 0 is also its end.
void TimelineScene::PlayPart(const FLG::Action& action) {
  auto node = Find(action.Parameters1[0]);
  auto figure = node ? node->Get<Animator>() : nullptr;
  if (!figure || action.Parameters2.empty() || !figure->Has(action.Parameters2[0])) return;
  const float length = std::max(figure->ClipLength(action.Parameters2[0]) * 1000, 1.f);
  const int32_t to = At(action.Parameters, 1);
  Play(figure, action.Parameters2[0], float(At(action.Parameters, 0)) / length, to > 0 ? float(to) / length : 1, false);
}
void TimelineScene::Play(Ref<Animator> figure, const std::string& clip, float from, float to, bool repeats) {
  figure->SetSpeed(from == to ? 0 : 1);
  figure->Play(clip, from);
  figure->Advance(0);
  auto& kept = kept_[figure.get()];
  kept.Stop();
  const Clip* own = figure->ClipOf(clip);
  if (own && (own->loop != repeats || to < 1)) kept = Keep(figure, clip, std::min(to, kEnd), repeats).Detach();
}
// Repeats a clip, or holds it at its end, until the figure plays another one.
Task<> TimelineScene::Keep(Ref<Animator> figure, std::string clip, float to, bool repeats) {
  for (; figure && figure->Current() == clip; co_await NextFrame()) {
    if (repeats) {
      if (figure->Finished()) figure->Play(clip);
    } else if (figure->Part() > to) {
      figure->SetSpeed(0);
      figure->Play(clip, to);
      figure->Advance(0);
    }
  }
}
