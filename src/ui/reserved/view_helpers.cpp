/*
 * Gathers free functions with which screens play motions, count numbers, fit their upper edge and
 * edit nodes, images and skeleton figures. The counting tasks and PlayAnimation check their label,
 * slider or animator again after a wait, since it may be gone by then. The only data kept here
 * between calls is the table of figures in GetNpcSkeleton.
 */
#include "ui/reserved/view_helpers.h"

#include <algorithm>
#include <map>
#include <vector>

#include "assets/resources.h"
#include "engine/data/text.h"
#include "engine/motion/animator.h"
#include "engine/motion/skeleton.h"
#include "engine/motion/tween.h"
#include "engine/object/log.h"
#include "engine/platform/platform.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/touch.h"

using namespace engine;

namespace {

constexpr float kStepsPerSecond = 30;
constexpr float kNotchOffset = -30;

}  // namespace

namespace CommonUtils {

void TweenBuyBoost(Ref<Node> node) { Sequence().Append(ScaleTo(node, 1.2f, 0.1f)).Append(ScaleTo(node, 1, 0.05f)); }
Task<> DelayWork(float seconds, Callback<void()> action) {
  // Without an action, the task ends at once, so awaiting it gives no delay.
  if (!action) co_return;
  co_await Seconds{seconds};
  action();
}

float GetAnimTime(Ref<Animator> animator, std::string_view state) { return animator ? animator->ClipLength(state) : 1; }
float GetAnimEventTime(Ref<Animator> animator, std::string_view state, std::string_view event) {
  auto* clip = animator ? animator->ClipOf(state) : nullptr;
  return clip && !clip->events.empty() && clip->events[0].call == event ? clip->events[0].at : 0;
}
Task<> PlayAnimation(Ref<Animator> animator, std::string state, std::string endState, Callback<void()> action) {
  if (animator) {
    animator->Play(state);
    // If nothing has to follow the clip, the task ends right after starting it. Awaiting it then
    // doesn't wait for the clip.
    if (endState.empty() && !action) co_return;
    co_await Seconds{GetAnimTime(animator, state)};
    // The animator can be destroyed during the wait. The action is called even then, as it is when
    // there was none from the start.
    if (animator && !endState.empty()) animator->Play(endState);
  }
  action();
}

Task<> DoNumberJump(Ref<Label> label, int32_t from, int32_t to, float time, std::string suffix,
                    Callback<void()> action) {
  // Half a second makes 15 steps. Times under a thirtieth of a second make 1, which avoids a
  // division by 0.
  auto count = std::max(1, int32_t(time * kStepsPerSecond));
  float delta = (float(to) - float(from)) / float(count);
  // Counting from 10 to 20 in 0.1 s has 3 steps and shows 10, 13, 16 and 20. The last number is
  // `to` itself, so rounding can't miss it. There is a wait after each number, the last included,
  // so the action comes after four waits. If the label goes away, the loop stops and the action
  // follows early.
  for (int32_t i = 0; i <= count && label; ++i) {
    label->SetText(Format("{0}{1}", i == count ? to : int32_t(float(from) + delta * float(i)), suffix));
    co_await Seconds{time / float(count)};
  }
  action();
}
Task<> DoProgressJump(Ref<Slider> slider, float from, float to, float time, Callback<void()> action) {
  auto count = std::max(1, int32_t(time * kStepsPerSecond));
  for (int32_t i = 0; i <= count && slider; ++i) {
    // Sets the end value itself, because the sum of the steps may differ from it by a rounding
    // error.
    slider->SetValue(i == count ? to : from + (to - from) / float(count) * float(i));
    co_await Seconds{time / float(count)};
  }
  action();
}

// Only the first touch counts; a second finger on a button changes nothing.
bool IsTouchOnUI() { return !Touches::Down().empty() && Touches::HitsUI(Touches::Down()[0].at); }
bool IsNotch() { return Platform::Get().safeArea.Top() < 1; }
float GetSafeAreaOffset() { return IsNotch() ? kNotchOffset : 0; }
void NotchAdapte(Ref<Node> node) {
  if (!node) return;
  UIRect& rect = RectOf(node);
  // Keeps the first offset and replaces the second one whole, so whatever x or y it had is lost.
  rect.SetOffsets(rect.OffsetMin(), {0, GetSafeAreaOffset()});
}
// True up to a ratio of 3:2. A screen of 1200 x 800 passes, one of 1280 x 720 doesn't.
bool IsWideScreenDevice() { return ScreenSize().x <= 1.5f * ScreenSize().y; }

void AddChildTo(Ref<Node> parent, Ref<Node> child) { AddChild(parent, child, true); }
void AddChild(Ref<Node> parent, Ref<Node> child, bool resetState) {
  if (!parent || !child) return;
  child->SetParent(parent);
  if (!resetState) return;
  child->SetPosition({});
  child->SetRotation({});
  child->SetScale(1);
}
void DestroyAllChildren(Ref<Node> node) {
  if (node) DestroyChildren(node);
}
void ClearChildObjects(Ref<Node> parent) { DestroyAllChildren(parent); }
Ref<Node> FindTransform(Ref<Node> root, std::string_view name) { return root ? root->FindDeep(name) : nullptr; }
void SetVisible(Ref<Node> node, bool visible) {
  if (node && node->ActiveSelf() != visible) node->SetActive(visible);
}

void TMatchRefreshImageByDifficulty(Ref<Node> root, int32_t difficulty) {
  constexpr std::string_view kEnds[] = {"_diffnormal", "_diffhard", "_diffsuperhard"};
  // This also keeps the index into kEnds below within its three entries.
  if (difficulty < 1 || difficulty > 3) return LogFault(Format("unknown level difficulty: {0}", difficulty));
  std::vector<Ref<Image>> images;
  root->CollectBelow(images);
  for (auto& image : images) {
    if (!image->node()->Name().ends_with("_ReplaceDiff") || !*image->sprite) continue;
    std::string name = (*image->sprite)->name;
    // Cuts off the old ending first, so that repeated calls don't pile them up: "box_diffhard"
    // becomes "box" and, for difficulty 1, "box_diffnormal". A name without an ending just gets
    // one.
    for (auto end : kEnds)
      if (auto at = name.rfind(end); at != name.npos && at > 0) {
        name.resize(at);
        break;
      }
    image->SetSprite(GetSpriteVariant("Common01Atlas", name.append(kEnds[difficulty - 1])));
  }
}

Ref<SkeletonGraphic> GetNpcSkeleton(std::string_view name, Ref<Node> parent, Vec3 scale) {
  static std::map<std::string, Ref<SkeletonGraphic>, std::less<>> known;
  // This adds an empty entry for a new name. If loading fails, the entry stays null and the next
  // call tries again.
  auto& graphic = known[std::string(name)];
  if (!graphic) {
    auto figure = LoadResource<Template>(std::string("Character/").append(name));
    auto made = figure ? figure->Instantiate(parent) : nullptr;
    if (!made) return Log(std::string("npcPrefab is null:").append(name)), nullptr;
    graphic = made->GetBelow<SkeletonGraphic>();
  }
  if (!graphic) return nullptr;
  AddChildTo(parent, graphic->node());
  // AddChildTo has just set the figure's own scale to 1, so the size goes to the parent and
  // affects its other children too.
  parent->SetScale(scale);
  return graphic;
}
void ResetSkeletonAnim(Ref<Node> node, float time) {
  auto graphic = node ? node->Get<SkeletonGraphic>() : nullptr;
  if (!graphic) return;
  graphic->pose.SetUpPose();
  graphic->pose.Play(0, *graphic->play, false);
  // Must come last, since the time applies to the animation that Play has just put on track 0.
  graphic->pose.SetTrackTime(0, time);
}
void PauseSkeletonAnim(Ref<Node> node, bool pause) {
  // Resuming sets the speed to 1, whatever it was before the pause.
  if (auto graphic = node ? node->Get<SkeletonGraphic>() : nullptr) graphic->pose.speed = pause ? 0 : 1;
}

}  // namespace CommonUtils
