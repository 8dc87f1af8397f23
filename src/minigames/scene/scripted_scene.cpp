#include "minigames/scene/scripted_scene.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "core/enums/mini_games.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"
#include "engine/ui/one_finger.h"
#include "engine/ui/ui_rect.h"
#include "minigames/common/stage.h"
#include "minigames/scene/scratch_card.h"

using namespace engine;

namespace {

constexpr float kHint = 1.5f;                  // seconds until the hand shows what to do
constexpr float kBrush = 90;                   // radius within which a finger rubs
constexpr float kRubbed = 0.8f;                // this part of a surface is enough
constexpr float kNearly = 0.9f, kRun = 0.06f;  // part of a swipe from which it runs by itself, and its speed per second
constexpr float kHandTurn = 1.6f;              // seconds that the hand takes from a tool to its target
constexpr float kScreen = 1080;                // width of the screen, by which swipes are measured
constexpr float kGrain = 0.02f;                // part of a surface that is rubbed away between two vibrations
constexpr int32_t kCovers = 1, kUncovers = 2;  // TransitionAnimationType
constexpr float kBefore = 1, kFade = 0.3f;     // seconds that the end shows how the scene looked before
constexpr float kParty = 1.4f;                 // the least seconds for the end after that

float First(const std::vector<float>& values, size_t index, float otherwise = 0) {
  return index < values.size() ? values[index] : otherwise;
}
// Events in a clip make the phone vibrate: from "start" to "end", and once at each "vib".
bool Buzzes(const Clip& clip, float from, float to) {
  if (to <= from) return false;
  bool on = false;
  for (auto& event : clip.events) {
    if (event.at > to) break;
    if (event.call == "vib" && event.at > from) return true;
    if (event.call == "start") on = true;
    if (event.call == "end") on = false;
  }
  return on;
}

}  // namespace

ScriptedScene::ScriptedScene(Ref<Node> root, DrawArea& area, SceneScript script, ScenePlayer& player)
    : root_(root), area_(&area), script_(std::move(script)), player_(player) {
  area.pressed = {this, [this](Vec2 at) {
                    down_ = pressed_ = true;
                    spent_ = false;
                    at_ = from_ = area_->node()->ToWorld(Vec3(at));
                    way_.emplace_back(at_, at_);
                    idle_ = 0;
                    player_.NoHand();
                  }};
  area.moved = {this, [this](Vec2 at) {
                  const Vec3 from = std::exchange(at_, area_->node()->ToWorld(Vec3(at)));
                  way_.emplace_back(from, at_);
                }};
  area.lifted = {this, [this] { down_ = false, lifted_ = true; }};
  for (auto& steps : script_.steps)
    for (Step step : steps)
      if (auto tool = Find(step->ToolPath); !step->ToolPath.empty() && tool)
        homes_.emplace_back(tool, tool->Position());
  auto before = Copy(root_, root_);
  before->SetActive(false);
  before_ = before->GetOrAdd<CanvasGroup>();
  for (auto& path : script_.view->HidePaths_Finish)
    if (auto node = before->Find(path)) node->SetActive(false);
}

Task<> ScriptedScene::Play() {
  auto& view = *script_.view;
  const float x = First(view.CameraInitPos, 0), y = First(view.CameraInitPos, 1);
  const float from = First(view.CameraSize_Enter, 0, kWholeStage), to = First(view.CameraSize_Enter, 1, from);
  LookAt(root_, 0, 0, from, 0);  // as the player has seen it so far
  if (from != to || x != 0 || y != 0) {
    co_await Seconds(0.6f);
    LookAt(root_, x, y, to, 0.8f);
    co_await Seconds(1);
  }
  for (; group_ < script_.steps.size(); ++group_)
    while (auto next = Next()) {
      ReportProgress(0);
      done_.push_back((co_await Act(next))->Id);
    }
  ReportProgress(0);
  co_await ShowBefore();
  player_.Celebrate();
  const double since = Time().now;
  co_await Move(root_->Get<Animator>(), "finish");
  co_await Wait(kParty - float(Time().now - since));
}
Task<> ScriptedScene::ShowBefore() {
  player_.Sound("yx_common_sweep", false);
  LookAt(root_, 0, 0, First(script_.view->CameraSize_Finish, 0, kWholeStage), 0.5f);
  co_await Wait(0.5f);
  if (!hurried_) {
    before_->SetAlpha(0);
    before_->node()->SetActive(true);
    Change(before_, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 1, kFade);
    co_await Wait(kBefore);
    KillTweens(before_);
    Change(before_, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 0, kFade);
  }
  player_.Sound(player_.RevealSound(), false);
}
Task<> ScriptedScene::Wait(float seconds) {
  for (; seconds > 0 && !hurried_; seconds -= Time().delta) co_await NextFrame();
}

void ScriptedScene::ReportProgress(float part) {
  size_t all = 0;
  for (auto& steps : script_.steps) all += steps.size();
  player_.Progress((float(done_.size()) + std::min(part, 1.f)) / float(std::max<size_t>(all, 1)));
}

// Returns the first step to do. In groups of mixed order, steps that others still lock come last.
ScriptedScene::Step ScriptedScene::Next() const {
  const bool mixed = AsmrStepOrderType(script_.groups[group_]->FixedOrder) == AsmrStepOrderType::MixedOrder;
  Step first;
  for (Step step : script_.steps[group_]) {
    if (Done(step->Id)) continue;
    if (!mixed || AllDone(step->Unlock)) return step;
    if (!first) first = step;
  }
  return first;
}
bool ScriptedScene::AllDone(const std::vector<int32_t>& steps) const {
  return std::ranges::all_of(steps, [this](int32_t id) { return Done(id) || !IsOfGroup(id); });
}
bool ScriptedScene::IsOfGroup(int32_t id) const {
  return std::ranges::any_of(script_.steps[group_], [id](Step step) { return step->Id == id; });
}
bool ScriptedScene::IsFree(Step step) const { return AllDone(step->DependStepId) && AllDone(step->Unlock); }
std::vector<ScriptedScene::Step> ScriptedScene::Live() const {
  std::vector<Step> live;
  const auto order = AsmrStepOrderType(script_.groups[group_]->FixedOrder);
  for (Step step : script_.steps[group_]) {
    if (Done(step->Id)) continue;
    if (order == AsmrStepOrderType::FixedOrder) return {step};
    if (order == AsmrStepOrderType::None || IsFree(step)) live.push_back(step);
  }
  return live;
}

Task<ScriptedScene::Step> ScriptedScene::Act(Step step) {
  Enter(step);
  if (step->TransitionAnimationType == kUncovers) co_await player_.Cover(false);
  co_await Begin(step);
  spent_ = down_ && !pressed_;
  pressed_ = lifted_ = second_ = false;
  way_.clear();
  idle_ = posed_ = 0;
  Step played = step;
  switch (AsmrTypes(step->ActionType)) {
    case AsmrTypes::Click:
      played = co_await Tapped(step);
      co_await Result(played);
      break;
    case AsmrTypes::Drag:
      played = co_await Dragged(step);
      co_await Result(played);
      break;
    case AsmrTypes::Swipe_Single:
    case AsmrTypes::Swipe_Double:
      co_await Swiped(step, AsmrTypes(step->ActionType) == AsmrTypes::Swipe_Double);
      break;
    case AsmrTypes::LongPress_Double:
      co_await Held(step);
      break;
    case AsmrTypes::Erase:
    case AsmrTypes::Paint:
      co_await Rubbed(step, AsmrTypes(step->ActionType) == AsmrTypes::Erase);
      break;
  }
  player_.NoHand();
  player_.StopLoopingSounds();
  if (played->TransitionAnimationType == kCovers) co_await player_.Cover(true);
  Leave(played);
  co_return played;
}
void ScriptedScene::Enter(Step step) {
  Show(step->HidePaths_Enter, false);
  Show(step->ShowPaths_Enter, true);
  // ShowPaths_Enter may show the tools of the whole group. Hide those again that are used up.
  for (Step used : script_.steps[group_])
    if (Done(used->Id) && used->ToolPath != step->ToolPath &&
        std::ranges::find(used->HidePaths_Exit, used->ToolPath) != used->HidePaths_Exit.end())
      Show({used->ToolPath}, false);
  if (step->CameraPos.empty() && step->CameraSize <= 0) return;
  const Vec3 now = root_->Position() * (-1 / (kStageUnit * root_->Scale().x));
  LookAt(root_, First(step->CameraPos, 0, now.x), First(step->CameraPos, 1, now.y), step->CameraSize);
}
Task<> ScriptedScene::Begin(Step step) {
  if (step->PlaySpineAnim_Enter.empty()) co_return;
  Show(step->HidePaths_EnterPlaySpineBegin, false);
  co_await Move(step->PlaySpineAnim_Enter, step->PlaySpineAnimName_Enter);
  Show(step->ShowPaths_EnterPlaySpineFinish, true);
}
void ScriptedScene::Leave(Step step) {
  Show(step->HidePaths_Exit, false);
  for (auto& [tool, home] : homes_)
    if (tool && std::ranges::none_of(step->ToolsKeepPos, [&](auto& path) { return Find(path) == tool; }))
      tool->SetPosition(home);
}
Task<> ScriptedScene::Result(Step step) {
  player_.Tremble();
  Show(step->ShowPaths_SpinePlay, true);
  SoundOf(step).Detach();
  HideLater(step).Detach();
  if (auto node = Find(step->AnimatorPath); !step->AnimatorPath.empty() && node) {
    node->SetActive(true);
    co_await Move(node->Get<Animator>(), step->AnimatorName);
  }
  co_await Move(step->SpinePath, step->SpineAnimName);
}
Task<> ScriptedScene::HideLater(Step step) {
  auto& paths = step->HidePaths_Player_with_Delay;  // the first entry is the delay
  float delay = 0;
  if (paths.size() < 2 || !ParseNumber(paths[0], delay)) co_return;
  co_await Seconds(delay);
  Show(paths, false, 1);
}
Task<> ScriptedScene::SoundOf(Step step) {
  if (step->Sound.empty()) co_return;
  if (const float delay = First(step->SoundDelay, 0); delay > 0) co_await Seconds(delay);
  player_.Sound(step->Sound[0], false);
}
void ScriptedScene::Work(Step step, float part) {
  if (step->Sound.size() > 1 && !second_ && part > First(step->SoundDelay, 1)) {
    second_ = true;
    player_.Sound(step->Sound[1], false);
  }
  if (Touches::Down().empty()) {
    if (!second_) player_.PauseLoopingSounds();
  } else if (!step->Sound.empty()) {
    player_.Sound(step->Sound[0], true);
  }
}

// --- what a finger can do
Task<ScriptedScene::Step> ScriptedScene::Tapped(Step step) {
  for (;; co_await NextFrame()) {
    Point(step, step->Target);
    if (!std::exchange(pressed_, false)) continue;
    player_.Sound("yx_common_tap", false);
    for (Step live : Live())
      if (live->ActionType == step->ActionType && Hits(Find(live->Target), from_)) co_return live;
  }
}
// The step's tool follows the finger, wherever that comes down. Touching another tool that can be used now takes that
// one instead. A tool that is dropped beside its target returns to its place.
Task<ScriptedScene::Step> ScriptedScene::Dragged(Step step) {
  for (;; co_await NextFrame()) {
    Point(step, step->ToolPath);
    if (std::exchange(pressed_, false))
      for (Step live : Live())
        if (live->ActionType == step->ActionType && Hits(Find(live->ToolPath), from_)) step = live;
    auto tool = Find(step->ToolPath);
    if (!tool) co_return step;
    if (spent_) lifted_ = false;
    if ((down_ && !spent_) || lifted_) TakeTool(step, at_);
    if (!std::exchange(lifted_, false)) continue;
    if (Step reached = Reached(step)) {
      TakeTool(reached, Find(reached->Target)->WorldPosition());
      co_return reached;
    }
    for (auto& [moved, home] : homes_)
      if (moved == tool) MoveTo(tool, home, 0.25f);
  }
}
// Returns the step whose target the tool lies on: with its middle or, if there is none, with its edge.
ScriptedScene::Step ScriptedScene::Reached(Step step) const {
  auto tool = GripOf(step);
  const bool carried = !Hits(tool, from_);  // after a tap, its edge doesn't count
  Step touched;
  for (Step live : Live()) {
    auto target = Find(live->Target);
    if (live->ActionType != step->ActionType || live->ToolPath != step->ToolPath || !target) continue;
    if (Hits(target, tool->WorldPosition())) return live;
    if (touched || !carried || !tool->Rectangle()) continue;
    const Rect own = tool->Rectangle()->Area();
    const Vec3 middle = tool->ToLocal(target->WorldPosition());
    const Vec2 nearest{std::clamp(middle.x, own.x, own.Right()), std::clamp(middle.y, own.y, own.Top())};
    if (Hits(target, tool->ToWorld(Vec3(nearest)))) touched = live;
  }
  return touched;
}
Task<> ScriptedScene::Swiped(Step step, bool twoFingers) {
  std::optional<SeveralFingers> fingers;
  if (twoFingers) fingers.emplace();
  float way = 0, spread = 0;
  for (float part = 0; part < 1 && !hurried_; co_await NextFrame()) {
    if (part < kNearly) Point(step, step->Target);
    const float unit = root_->World().Direction({1, 0, 0}).Length();
    if (twoFingers) {
      auto touches = Touches::Down();
      const float now = touches.size() == 2 ? (touches[0].at - touches[1].at).Length() : 0;
      if (now > 0 && spread > 0) way += std::abs(now - spread);
      spread = now;
    } else {
      for (auto [from, to] : std::exchange(way_, {}))
        way += (to - from).Length() / std::max(unit, 0.01f) * root_->Scale().x;
    }
    if (part >= kNearly) part += kRun * Time().delta;
    part = std::max(part, step->RequireValue > 0 ? way / kScreen / step->RequireValue : 1);
    Work(step, part);
    Pose(step, std::min(part, 1.f));
    ReportProgress(part < kNearly ? part : 1);  // the player's part is done; the rest runs by itself
  }
  player_.Tremble();
}
Task<> ScriptedScene::Held(Step step) {
  const SeveralFingers fingers;
  for (float part = 0; part < 1; co_await NextFrame()) {
    Point(step, step->Target);
    if (Touches::Down().size() == 2) part += step->RequireValue > 0 ? Time().delta / step->RequireValue : 1;
    Work(step, part);
    Pose(step, std::min(part, 1.f));
    ReportProgress(part);
  }
  player_.Tremble();
}
Task<> ScriptedScene::Rubbed(Step step, bool erase) {
  auto node = Find(step->Target);
  auto card = node ? node->Get<ScratchCard>() : nullptr;
  if (!card) co_return;
  node->SetActive(true);
  card->Fill(erase ? 1 : 0);
  Vec2 rest = card->FindRemaining(erase);
  for (float done = 0, felt = 0;; co_await NextFrame()) {
    Point(step, step->Target, node->ToWorld(Vec3(rest)));
    Work(step, done / kRubbed);
    if (way_.empty()) continue;
    if (std::exchange(pressed_, false)) Show(step->Hide_when_start_erase, false);
    TakeTool(step, at_);
    for (auto [from, to] : std::exchange(way_, {}))
      card->Rub(node->ToLocal(from).xy(), node->ToLocal(to).xy(), kBrush, erase);
    rest = card->FindRemaining(erase);
    done = erase ? card->Removed() : 1 - card->Removed();
    if (done > felt + kGrain) felt = done, player_.Tremble();
    ReportProgress(done / kRubbed);
    if (done >= kRubbed) break;
  }
  player_.Tremble();
  player_.NoHand();
  player_.StopLoopingSounds();
  if (!erase) co_return card->Fill(1);
  co_await Change(card, &Graphic::Alpha, &Graphic::SetAlpha, 0, 0.5f);
  node->SetActive(false);
}

// --- parts
void ScriptedScene::Show(const std::vector<std::string>& paths, bool on, size_t from) {
  for (size_t i = from; i < paths.size(); ++i)
    if (auto node = Find(paths[i])) node->SetActive(on);
}
Task<> ScriptedScene::Move(Ref<Animator> figure, std::string clips) {
  for (auto clip : Split(clips, '-', false)) {
    if (!figure || !figure->Has(clip)) co_return;
    const std::string name(clip);
    figure->SetSpeed(1);
    figure->Play(name);
    const Clip* felt = figure->ClipOf(name);
    const float length = figure->ClipLength(name);
    for (float at = 0; at < length && !hurried_;) {
      co_await NextFrame();
      const float before = std::exchange(at, at + Time().delta);
      if (felt && Buzzes(*felt, before, at)) player_.Tremble();
    }
  }
}
Task<> ScriptedScene::Move(std::vector<std::string> figures, std::vector<std::string> clips) {
  std::vector<Task<>> moves;
  for (size_t i = 0; i < figures.size() && i < clips.size(); ++i)
    if (auto figure = Find(figures[i])) moves.push_back(Move(figure->Get<Animator>(), clips[i]));
  for (auto& move : moves) co_await move;
}
void ScriptedScene::Pose(Step step, float part) {
  for (size_t i = 0; i < step->SpinePath.size() && i < step->SpineAnimName.size(); ++i)
    if (auto node = Find(step->SpinePath[i]))
      if (auto figure = node->Get<Animator>()) {
        figure->SetSpeed(0);
        figure->Play(step->SpineAnimName[i], std::min(part, 0.999f));
        figure->Advance(0);
        const Clip* clip = figure->ClipOf(step->SpineAnimName[i]);
        if (clip && Buzzes(*clip, posed_ * clip->length, part * clip->length)) player_.Tremble();
      }
  posed_ = part;
}
bool ScriptedScene::Hits(Ref<Node> node, Vec3 at) const {
  return node && node->Rectangle() && node->Rectangle()->Area().Contains(node->ToLocal(at).xy());
}
Ref<Node> ScriptedScene::GripOf(Step step) const {
  auto tool = Find(step->ToolPath);
  auto grip = tool ? tool->Find("collision") : nullptr;
  return grip ? grip : tool;
}
void ScriptedScene::TakeTool(Step step, Vec3 to) {
  if (auto tool = Find(step->ToolPath); !step->ToolPath.empty() && tool) {
    KillTweens(tool);
    tool->SetWorldPosition(to + tool->WorldPosition() - GripOf(step)->WorldPosition());
  }
}
// After a while without a touch, the hand points at the target, goes there from the tool, or moves to and fro.
void ScriptedScene::Point(Step step, const std::string& from, std::optional<Vec3> at) {
  if (down_) return void(idle_ = 0);
  idle_ += Time().delta;
  auto start = Find(from), end = Find(step->Target);
  const auto wanted = AsmrHintType(step->TipType);
  if (idle_ < kHint || !start || wanted == AsmrHintType::None) return;
  if (wanted == AsmrHintType::Once && idle_ > kHint + kHandTurn) return player_.NoHand();
  const float turn = std::fmod(idle_ - kHint, kHandTurn) / kHandTurn, on = std::min(1.f, turn * 1.3f);
  Vec3 to = at ? *at : end ? end->WorldPosition() : start->WorldPosition();
  const auto type = AsmrTypes(step->ActionType);
  if (type != AsmrTypes::Click && type != AsmrTypes::Drag && type != AsmrTypes::LongPress_Double)
    to = to +
         Vec3{130 * (turn < 0.5f ? turn * 4 - 1 : 3 - turn * 4), 0, 0} * root_->World().Direction({1, 0, 0}).Length();
  player_.Hand(type == AsmrTypes::Drag ? Lerp(start->WorldPosition(), to, on) : to);
}
