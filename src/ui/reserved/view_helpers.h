#pragma once
#include <string>
#include <string_view>

#include "engine/object/task.h"
#include "engine/scene/node.h"

namespace engine {
class Animator;
class Label;
class SkeletonGraphic;
class Slider;
}  // namespace engine

// More helpers like those in ui/view_helpers.h.
namespace CommonUtils {

// --- motions
void TweenBuyBoost(engine::Ref<engine::Node> node);
engine::Task<> DelayWork(float seconds, engine::Callback<void()> action);

// --- animators
float GetAnimTime(engine::Ref<engine::Animator> animator, std::string_view state);  // 1 if there is none
// Returns the time of the first event in a state's clip if it has this name, otherwise 0.
float GetAnimEventTime(engine::Ref<engine::Animator> animator, std::string_view state, std::string_view event);
// Plays a state, waits until its clip is over, then plays endState and calls the action.
engine::Task<> PlayAnimation(engine::Ref<engine::Animator> animator, std::string state, std::string endState = "",
                             engine::Callback<void()> action = nullptr);

// --- numbers that count to a new value, in thirty steps per second
engine::Task<> DoNumberJump(engine::Ref<engine::Label> label, int32_t from, int32_t to, float time,
                            std::string suffix = "", engine::Callback<void()> action = nullptr);
engine::Task<> DoProgressJump(engine::Ref<engine::Slider> slider, float from, float to, float time,
                              engine::Callback<void()> action = nullptr);

// --- the screen
bool IsTouchOnUI();
bool IsNotch();
float GetSafeAreaOffset();  // offset for rows at the upper edge: 0, or -30 below a notch
void NotchAdapte(engine::Ref<engine::Node> rect);
bool IsWideScreenDevice();  // also true for every upright screen
constexpr bool IsFullScreenIOS() { return false; }

// --- nodes
void AddChildTo(engine::Ref<engine::Node> parent, engine::Ref<engine::Node> child);
void AddChild(engine::Ref<engine::Node> parent, engine::Ref<engine::Node> child, bool resetState);
void DestroyAllChildren(engine::Ref<engine::Node> node);
void ClearChildObjects(engine::Ref<engine::Node> parent);  // the parent is empty immediately
engine::Ref<engine::Node> FindTransform(engine::Ref<engine::Node> root, std::string_view name);
void SetVisible(engine::Ref<engine::Node> node, bool visible);
template <class T>
engine::Ref<T> GetOrCreateComponent(engine::Ref<engine::Node> node) {
  return node->GetOrAdd<T>();
}
inline engine::Task<> SetActivityLayoutVertical() { co_await engine::EndOfFrame{}; }
inline void AdaptArialFont(engine::Ref<engine::Label>) {}  // fonts are chosen by language anyway

// --- pictures and figures
// Switches images named "..._ReplaceDiff" to the variant for the difficulty of a level: 1 normal, 2 hard, 3 very hard.
void TMatchRefreshImageByDifficulty(engine::Ref<engine::Node> root, int32_t difficulty);
// Returns the figure of a character. It is created once and moved wherever it is needed.
engine::Ref<engine::SkeletonGraphic> GetNpcSkeleton(std::string_view name, engine::Ref<engine::Node> parent,
                                                    engine::Vec3 scale);
void ResetSkeletonAnim(engine::Ref<engine::Node> node, float time = 0);
void PauseSkeletonAnim(engine::Ref<engine::Node> node, bool pause);

}  // namespace CommonUtils
