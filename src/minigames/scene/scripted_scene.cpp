#include "minigames/scene/scripted_scene.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "core/enums/mini_games.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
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
constexpr float kNearly = 0.9f, kRun = 0.06f;  // part of a swipe or press from which it runs by itself, and its speed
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
bool IsRubbed(const SceneStep& step) {
  return AsmrTypes(step.ActionType) == AsmrTypes::Erase || AsmrTypes(step.ActionType) == AsmrTypes::Paint;
}
// Reports what would keep the player from finishing the step.
void Check(const Node& scene, const SceneStep& step) {
  const auto lacks = [&](const std::string& path) { return !path.empty() && !scene.Find(path); };
  if (lacks(step.Target)) LogFault("Target Path 未找到:" + step.Target);
  if (lacks(step.ToolPath)) LogFault("dragToolPath:" + step.ToolPath + "  not found");
  for (auto& path : step.SpinePath)
    if (lacks(path)) LogFault("Spine Path没有找到" + path);
  const auto type = AsmrTypes(step.ActionType);
  if (step.RequireValue > 0) return;
  if (type == AsmrTypes::Swipe_Single || type == AsmrTypes::Swipe_Double) LogFault("_totalDistance 不可为0");
  if (type == AsmrTypes::LongPress_Double) LogFault("_totalTouchTime 不可为0");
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
    for (Step step : steps) {
      Check(*root_, *step);
      ShowTarget(step, false);
      auto tool = ToolOf(step);
      if (!tool || std::ranges::find(tools_, step->ToolPath, &Tool::path) != tools_.end()) continue;
      tools_.push_back(
          {step->ToolPath, tool, tool->Parent(), tool->Index(), tool->Position(), tool->Scale(), tool->Rotation()});
      tool->SetActive(false);
    }
  std::ranges::sort(tools_, {}, &Tool::index);  // for SortTools
  if (auto& name = script_.view->VideoName; !name.empty()) {
    auto screen = root_->Find("video");
    if (!screen) {
      LogFault("a scene with a film has no node \"video\": " + name);
      return;
    }
    film_ = screen->GetOrAdd<VideoPlayer>();
    film_->film = script_.films + name;
    return;
  }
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
  if (film_) {
    film_->Play();
    film_->Pause(true);  // until the first tap
  } else if (from != to || x != 0 || y != 0) {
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
  if (before_) co_await ShowBefore();
  player_.Celebrate();
  const double since = Time().now;
  if (before_) co_await Move(root_->Get<Animator>(), "finish");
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

// Returns the first step to do. In groups of mixed order, steps that wait for others come last.
ScriptedScene::Step ScriptedScene::Next() const {
  const bool mixed = AsmrStepOrderType(script_.groups[group_]->FixedOrder) == AsmrStepOrderType::MixedOrder;
  Step first;
  for (Step step : script_.steps[group_]) {
    if (Done(step->Id)) continue;
    if (!mixed || IsFree(step)) return step;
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
      co_await (film_ ? Watch(played) : Result(played));
      break;
    case AsmrTypes::Drag:
      played = co_await Dragged(step);
      co_await Result(played);
      break;
    case AsmrTypes::Swipe_Single:
    case AsmrTypes::Swipe_Double:
    case AsmrTypes::LongPress_Double:
      co_await Filled(step);
      break;
    case AsmrTypes::Erase:
    case AsmrTypes::Paint:
      co_await Rubbed(step, AsmrTypes(step->ActionType) == AsmrTypes::Erase);
      break;
  }
  player_.NoHand();
  if (!film_) player_.StopLoopingSounds();  // that of a film only pauses
  if (played->TransitionAnimationType == kCovers) co_await player_.Cover(true);
  Leave(played);
  co_return played;
}
void ScriptedScene::Enter(Step step) {
  if (auto tool = ToolOf(step)) tool->SetActive(true);
  ShowTarget(step, true);
  for (Step live : Live()) ShowTarget(live, true);
  Show(step->HidePaths_Enter, false);
  Show(step->ShowPaths_Enter, true);
  // ShowPaths_Enter may show the tools of the whole group. Hide those again that are used up.
  for (Step used : script_.steps[group_])
    if (Done(used->Id) && used->ToolPath != step->ToolPath &&
        std::ranges::find(used->HidePaths_Exit, used->ToolPath) != used->HidePaths_Exit.end())
      Show({used->ToolPath}, false);
  if (step->AutoAttachTool) Attach(step);
  if (!step->DontUpdateFirstSpineFrame) Pose(step, 0);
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
  for (auto& tool : tools_) {
    if (!tool.node) continue;
    if (tool.node->Parent() != tool.parent.get()) {
      tool.node->SetParent(tool.parent, Keep::World);
      tool.node->SetScale(tool.scale);
      tool.node->SetActive(false);
    }
    if (std::ranges::find(step->ToolsKeepPos, tool.path) != step->ToolsKeepPos.end()) continue;
    tool.node->SetPosition(tool.position);
    tool.node->SetRotation(tool.rotation);
  }
  SortTools();
}
Task<> ScriptedScene::Result(Step step) {
  player_.Tremble();
  ShowTarget(step, false);
  SortTools();
  Attach(step);
  if (auto tool = ToolOf(step); tool && step->ToolLayer > 0) tool->SetIndex(size_t(step->ToolLayer));
  Show(step->ShowPaths_SpinePlay, true);
  SoundOf(step).Detach();
  HideLater(step).Detach();
  if (auto node = Find(step->AnimatorPath); !step->AnimatorPath.empty() && node) {
    node->SetActive(true);
    co_await Move(node->Get<Animator>(), step->AnimatorName);
  }
  co_await Move(step->SpinePath, step->SpineAnimName);
}
Task<> ScriptedScene::Watch(Step step) {
  player_.Tremble();
  ShowTarget(step, false);
  film_->Pause(false);
  player_.Sound(script_.view->VideoName, true);
  while (film_->IsPlaying() && (step->VideoFrame <= 0 || film_->Seconds() < step->VideoFrame)) co_await NextFrame();
  film_->Pause(true);
  player_.PauseLoopingSounds();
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
    Point(step, Find(step->Target));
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
    Point(step, ToolOf(step));
    if (std::exchange(pressed_, false))
      for (Step live : Live())
        if (live->ActionType == step->ActionType && Hits(ToolOf(live), from_)) step = live;
    auto tool = ToolOf(step);
    if (!tool) co_return step;
    if (spent_) lifted_ = false;
    if ((down_ && !spent_) || lifted_) TakeTool(step, at_);
    if (!std::exchange(lifted_, false)) continue;
    if (Step reached = Reached(step)) {
      TakeTool(reached, Find(reached->Target)->WorldPosition());
      co_return reached;
    }
    for (auto& own : tools_)
      if (own.node == tool) MoveTo(tool, tool->Parent() == own.parent.get() ? own.position : Vec3(), 0.25f);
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
Task<> ScriptedScene::Filled(Step step) {
  const auto type = AsmrTypes(step->ActionType);
  std::optional<SeveralFingers> fingers;
  if (type != AsmrTypes::Swipe_Single) fingers.emplace();
  float done = 0, spread = 0;  // done: seconds, or widths of the screen
  for (float part = 0; part < 1 && !hurried_; co_await NextFrame()) {
    if (part < kNearly) {
      Point(step, Find(step->Target));
      pressed_ = false;  // this finger doesn't count for the next step
    }
    ShowTarget(step, !down_ && part < kNearly);  // it would cover what the finger moves
    const auto& touches = Touches::Down();
    const bool mouse = touches.size() == 1 && touches[0].finger == 0;  // counts as two fingers
    const float unit = std::max(root_->World().Direction({1, 0, 0}).Length() / root_->Scale().x, 0.01f);
    const bool both = mouse || touches.size() == 2;
    const auto way = std::exchange(way_, {});
    if (spent_) {
      spread = 0;
    } else if (type == AsmrTypes::LongPress_Double) {
      if (both) done += Time().delta;
    } else if (type == AsmrTypes::Swipe_Single || mouse) {
      for (auto [from, to] : way) done += (to - from).Length() / unit / kScreen;
    } else {
      const float now = both ? (touches[0].at - touches[1].at).Length() / ScreenSize().x : 0;
      if (now > 0 && spread > 0) done += std::abs(now - spread);
      spread = now;
    }
    if (part >= kNearly) part += kRun * Time().delta;
    part = std::max(part, step->RequireValue > 0 ? done / step->RequireValue : 1);
    Work(step, part);
    Pose(step, std::min(part, 1.f));
    ReportProgress(part < kNearly ? part : 1);  // the player's part is done; the rest runs by itself
  }
  player_.Tremble();
  player_.NoHand();
  player_.StopLoopingSounds();
  ShowTarget(step, false);
  auto rest = step->SpineAnimName;
  for (auto& clips : rest) clips.erase(0, clips.find('-'));
  co_await Move(step->SpinePath, rest);
}
Task<> ScriptedScene::Rubbed(Step step, bool erase) {
  auto node = Find(step->Target);
  auto card = node ? node->Get<ScratchCard>() : nullptr;
  if (!card) co_return;
  node->SetActive(true);
  card->Fill(erase ? 1 : 0);
  Vec2 rest = card->FindRemaining(erase);
  for (float done = 0, felt = 0;; co_await NextFrame()) {
    Point(step, node, node->ToWorld(Vec3(rest)));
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
        const std::string first = step->SpineAnimName[i].substr(0, step->SpineAnimName[i].find('-'));
        figure->SetSpeed(0);
        figure->Play(first, std::min(part, 0.999f));
        figure->Advance(0);
        const Clip* clip = figure->ClipOf(first);
        if (clip && Buzzes(*clip, posed_ * clip->length, part * clip->length)) player_.Tremble();
      }
  posed_ = part;
}
bool ScriptedScene::Hits(Ref<Node> node, Vec3 at) const {
  return node && node->Rectangle() && node->Rectangle()->Area().Contains(node->ToLocal(at).xy());
}
void ScriptedScene::ShowTarget(Step step, bool on) {
  auto target = step->Target.empty() || IsRubbed(*step) ? nullptr : Find(step->Target);
  if (!target || !target->GetBelow<Graphic>()) return;
  target->SetActive(on);
  if (AsmrTypes(step->ActionType) != AsmrTypes::Click) return;
  // The target's own picture is a hint.
  if (auto picture = target->Get<Graphic>()) picture->SetEnabled(AsmrHintType(step->TipType) == AsmrHintType::Once);
}
// After a while without a touch, the hand points at the target, goes there from the tool, or moves to and fro.
void ScriptedScene::Point(Step step, Ref<Node> start, std::optional<Vec3> at) {
  if (down_) return void(idle_ = 0);
  idle_ += Time().delta;
  const auto type = AsmrTypes(step->ActionType);
  const bool tap = type == AsmrTypes::Click, drag = type == AsmrTypes::Drag;
  if (idle_ < kHint || !start || (tap && AsmrHintType(step->TipType) != AsmrHintType::Loop)) return;
  const float turn = std::fmod(idle_ - kHint, kHandTurn) / kHandTurn;
  const float sway = turn < 0.5f ? turn * 4 - 1 : 3 - turn * 4;  // from -1 to 1 and back
  auto end = Find(step->Target);
  Vec3 to = at ? *at : end ? end->WorldPosition() : start->WorldPosition();
  if (!tap && !drag && step->TipPos.size() == 2)
    to = root_->ToWorld(Vec3{step->TipPos[0], step->TipPos[1], 0} * kStageUnit);
  const Vec3 aside = Vec3{1, 0, 0} * root_->World().Direction({1, 0, 0}).Length();
  std::optional<Vec3> second;
  if (drag) {
    to = Lerp(start->WorldPosition(), to, std::min(1.f, turn * 1.3f));
  } else if (type == AsmrTypes::Swipe_Double || type == AsmrTypes::LongPress_Double) {
    const Vec3 apart = aside * (type == AsmrTypes::Swipe_Double ? 170 + 80 * sway : 90);
    second = to - apart;
    to = to + apart;
  } else if (!tap) {
    to = to + aside * (130 * sway);
  }
  player_.Hand(to, step->TipSize > 0 ? step->TipSize : 1, second);
}

// --- tools
Ref<Node> ScriptedScene::Find(const std::string& path) const {
  const auto tool = std::ranges::find(tools_, path, &Tool::path);
  return tool == tools_.end() ? root_->Find(path) : tool->node;
}
Ref<Node> ScriptedScene::ToolOf(Step step) const { return step->ToolPath.empty() ? nullptr : Find(step->ToolPath); }
Ref<Node> ScriptedScene::GripOf(Step step) const {
  auto tool = ToolOf(step);
  auto grip = tool ? tool->Find("collision") : nullptr;
  return grip ? grip : tool;
}
void ScriptedScene::TakeTool(Step step, Vec3 to) {
  auto tool = ToolOf(step);
  if (!tool) return;
  KillTweens(tool);
  tool->SetWorldPosition(to + tool->WorldPosition() - GripOf(step)->WorldPosition());
  if (!step->AutoAttachTool) tool->SetIndex(tool->Parent()->ChildCount());  // in front of everything
}
void ScriptedScene::SortTools() {
  for (auto& tool : tools_)
    if (tool.node && tool.node->Parent() == tool.parent.get()) tool.node->SetIndex(tool.index);
}
void ScriptedScene::Attach(Step step) {
  auto tool = ToolOf(step), to = step->ToolAttachPath.empty() ? nullptr : Find(step->ToolAttachPath);
  if (!tool || !to) return;
  KillTweens(tool);
  tool->SetParent(to, Keep::World);
  tool->SetPosition({});
  if (step->ToolResetRotation) tool->SetRotation({});
  if (step->ToolResetScale) tool->SetScale(1);
}
