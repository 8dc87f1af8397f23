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
constexpr float kAtOnce = 0;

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

}  // namespace

TimelineScene::TimelineScene(Ref<Node> root, DrawArea& area, int32_t level, ScenePlayer& player)
    : root_(root), player_(player) {
  area.pressed = {this, [this, place = Ref<DrawArea>(&area)](Vec2 at) { tap_ = place->node()->ToWorld(Vec3(at)); }};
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
  if (step->StartTrigger > 0) start = Run(step->StartTrigger).Detach();
  tap_.reset();
  idle_ = 0;
  for (int32_t count = 0; count < step->FinishedCount; co_await NextFrame()) {
    auto target = Touched();
    Point();
    if (!target) continue;
    start.Stop();
    player_.NoHand();
    player_.Tremble();
    target->node()->SetActive(false);
    if (co_await Run(target->timeline)) ++count;
    tap_.reset();
    idle_ = 0;
  }
}
Ref<OperateTarget> TimelineScene::Touched() const {
  std::vector<Ref<OperateTarget>> targets;
  if (tap_) root_->CollectBelow(targets, false);
  for (auto& target : targets)
    if (target->node()->Rectangle()->Area().Contains(target->node()->ToLocal(*tap_).xy())) return target;
  return nullptr;
}
void TimelineScene::Point() {
  if (std::exchange(tap_, std::nullopt)) {
    idle_ = 0;
    player_.NoHand();
  }
  idle_ += Time().delta;
  if (auto next = root_->GetBelow<OperateTarget>(false); next && idle_ >= kHint)
    player_.Hand(next->node()->WorldPosition(), 1, {});
}

// Ends when all actions that it waits for are over, and leaves out those that would begin later. If it waits for none,
// it ends as soon as the last action has begun.
Task<bool> TimelineScene::Run(int32_t timeline) {
  const auto line = RowOf(Tables().CustomerTimeLineList(), timeline);
  if (!line) co_return false;
  const size_t count = std::min(line->ExcuteStartTime.size(), line->ExcuteActionId.size());
  const bool waits = std::ranges::count(line->NeedWatingActionFinished, 1) > 0;
  std::vector<std::optional<float>> ends(count);  // when each action ends; nullopt: it hasn't begun
  float now = 0;
  for (bool over = false; !over; now += Time().delta) {
    over = true;
    for (size_t i = 0; i < count; ++i) {
      if (!ends[i] && now * 1000 >= float(line->ExcuteStartTime[i])) {
        const auto action = RowOf(Tables().ActionList(), line->ExcuteActionId[i]);
        ends[i] = now + (action ? Act(*action) : kAtOnce);
      }
      const bool open = !ends[i] || (waits && now < *ends[i]);
      if (open && (!waits || At(line->NeedWatingActionFinished, i) == 1)) over = false;
    }
    if (!over) co_await NextFrame();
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
    case ActionType::AnimatePart:
      return Move(action);
    case ActionType::Sound:
      player_.Sound(action.Parameters1[0], value > 0);
      return kAtOnce;
    case ActionType::Silence:
      player_.StopLoopingSounds();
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
// Plays clips from the beginning or from a given time, or holds them at their first or last frame.
float TimelineScene::Move(const FLG::Action& action) {
  constexpr int32_t kFirst = -1, kLast = -2;
  float longest = 0;
  for (size_t i = 0; i < action.Parameters1.size() && i < action.Parameters2.size(); ++i) {
    auto node = Find(action.Parameters1[i]);
    auto figure = node ? node->Get<Animator>() : nullptr;
    auto& clip = action.Parameters2[i];
    if (!figure || !figure->Has(clip)) continue;
    const float length = figure->ClipLength(clip);
    const int32_t value = At(action.Parameters, i);
    const bool part = ActionType(action.Type) == ActionType::AnimatePart;
    const bool still = !part && (value == kFirst || value == kLast);
    figure->SetSpeed(still ? 0 : 1);
    figure->Play(clip, part ? float(value) / 1000 / length : value == kLast ? 0.999f : 0);
    figure->Advance(0);
    if (!part && !still) longest = std::max(longest, length);
  }
  return longest;
}
