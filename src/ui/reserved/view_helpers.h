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

// More of ui/view_helpers.h.
namespace CommonUtils {

// --- motions
void TweenBuyBoost(engine::Ref<engine::Node> node);
engine::Task<> DelayWork(float seconds, engine::Callback<void()> action);

// --- animators
float GetAnimTime(engine::Ref<engine::Animator> animator, std::string_view state);  // 1 for one that isn't there
// When the first event of a state's clip comes, if it is the one of that name; else 0.
float GetAnimEventTime(engine::Ref<engine::Animator> animator, std::string_view state, std::string_view event);
// Plays a state, waits for its clip, plays the other one and calls the action.
engine::Task<> PlayAnimation(engine::Ref<engine::Animator> animator, std::string state, std::string endState = "",
                             engine::Callback<void()> action = nullptr);

// --- numbers that run, thirty steps a second
engine::Task<> DoNumberJump(engine::Ref<engine::Label> label, int32_t from, int32_t to, float time,
                            std::string suffix = "", engine::Callback<void()> action = nullptr);
engine::Task<> DoProgressJump(engine::Ref<engine::Slider> slider, float from, float to, float time,
                              engine::Callback<void()> action = nullptr);

// --- the screen
bool IsTouchOnUI();
bool IsNotch();
float GetSafeAreaOffset();  // by which upper rows move down: 0, or -30 below a notch
void NotchAdapte(engine::Ref<engine::Node> rect);
bool IsWideScreenDevice();  // also every upright one
constexpr bool IsFullScreenIOS() { return false; }

// --- nodes
void AddChildTo(engine::Ref<engine::Node> parent, engine::Ref<engine::Node> child);
void AddChild(engine::Ref<engine::Node> parent, engine::Ref<engine::Node> child, bool resetState);
void DestroyAllChildren(engine::Ref<engine::Node> node);
void ClearChildObjects(engine::Ref<engine::Node> parent);  // it is empty at once
engine::Ref<engine::Node> FindTransform(engine::Ref<engine::Node> root, std::string_view name);
void SetVisible(engine::Ref<engine::Node> node, bool visible);
template <class T>
engine::Ref<T> GetOrCreateComponent(engine::Ref<engine::Node> node) {
  return node->GetOrAdd<T>();
}
inline engine::Task<> SetActivityLayoutVertical() { co_await engine::EndOfFrame{}; }
inline void AdaptArialFont(engine::Ref<engine::Label>) {}  // fonts go by language on their own

// --- pictures and figures
// Images named "..._ReplaceDiff" take the form of a level's difficulty: 1 normal, 2 hard, 3 very hard.
void TMatchRefreshImageByDifficulty(engine::Ref<engine::Node> root, int32_t difficulty);
// The figure of a person, made once and put wherever it is needed.
engine::Ref<engine::SkeletonGraphic> GetNpcSkeleton(std::string_view name, engine::Ref<engine::Node> parent,
                                                    engine::Vec3 scale);
void ResetSkeletonAnim(engine::Ref<engine::Node> node, float time = 0);
void PauseSkeletonAnim(engine::Ref<engine::Node> node, bool pause);

}  // namespace CommonUtils
