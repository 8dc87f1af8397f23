#pragma once
#include <string>
#include <string_view>

#include "core/enums/lobby.h"
#include "engine/motion/tween.h"
#include "engine/object/task.h"
#include "engine/scene/node.h"
#include "ui/lobby_view.h"

namespace engine {
class Animator;
class Label;
class ScrollView;
class SkeletonGraphic;
class Slider;
}  // namespace engine

// Small motions, points and lists of screens.
namespace CommonUtils {

// --- motions
// Pops a node up from nothing. The callback runs at the peak, before it settles.
void TweenOpen(engine::Ref<engine::Node> node, engine::Callback<void()> callback = nullptr);
void TweenClose(engine::Ref<engine::Node> node, engine::Callback<void()> callback = nullptr);  // swells once
void TweenBuyBoost(engine::Ref<engine::Node> node);
// The wait ends with the node, and leaves it at scale 1.
void TransformDelayWork(engine::Ref<engine::Node> node, float seconds, engine::Callback<void()> action);
engine::Tween DelayedCall(float seconds, engine::Callback<void()> callback, bool ignoreTimeScale = false);
engine::Task<> DelayWork(float seconds, engine::Callback<void()> action);

// --- animators
float GetAnimTime(engine::Ref<engine::Animator> animator, std::string_view state);  // 1 for one that isn't there
// When the first event of a state's clip comes, if it is the one of that name; else 0.
float GetAnimEventTime(engine::Ref<engine::Animator> animator, std::string_view state, std::string_view event);
// Plays a state, waits for its clip, plays the other one and calls the action.
engine::Task<> PlayAnimation(engine::Ref<engine::Animator> animator, std::string state, std::string endState = "",
                             engine::Callback<void()> action = nullptr);
// Plays a state and waits for the clip of its name, if there is one. In real time: windows also close while the game
// stands still.
engine::Task<> PlayAnimationAsync(engine::Ref<engine::Animator> animator, std::string state,
                                  engine::Callback<void()> done = nullptr);

// --- numbers that run, thirty steps a second
engine::Task<> DoNumberJump(engine::Ref<engine::Label> label, int32_t from, int32_t to, float time,
                            std::string suffix = "", engine::Callback<void()> action = nullptr);
engine::Task<> DoProgressJump(engine::Ref<engine::Slider> slider, float from, float to, float time,
                              engine::Callback<void()> action = nullptr);

// --- lists: bring a child of the content to the middle, as far as the content reaches
void ScrollToCenter(engine::Ref<engine::ScrollView> view, engine::Ref<engine::Node> target);    // upright
void ScrollToCenter_W(engine::Ref<engine::ScrollView> view, engine::Ref<engine::Node> target);  // sideways
// Where the view must stand, 0 to 1, so that a point of the target (0 its left edge, 1 its right one) is in the middle.
float CalculateHorizontalNormalizedPosition(engine::Ref<engine::ScrollView> view, engine::Ref<engine::Node> target,
                                            float alignment);
void HorizontallyAlign(engine::Ref<engine::ScrollView> view, engine::Ref<engine::Node> target, float alignment);

// --- points and the screen
engine::Vec2 ScreenToCanvasPos(engine::Ref<engine::Node> rect, engine::Vec2 screen);  // 0, 0 when it misses
engine::Vec2 WorldToCanvasPos(engine::Ref<engine::Node> rect, engine::Vec3 world);
bool IsTouchOnUI();
bool IsNotch();
float GetSafeAreaOffset();  // by which upper rows move down: 0, or -30 below a notch
// Moves a node as far as it takes for all of its rectangle to lie on its parent's.
void KeepOnParent(engine::Ref<engine::Node> node);
void NotchAdapte(engine::Ref<engine::Node> rect);
bool IsWideScreenDevice();  // also every upright one
bool IsLE_16_10();          // as square as tablets are
constexpr bool IsFullScreenIOS() { return false; }

// --- the lobby
bool IsMixGamePlayer();  // has the lobby of both games
// The game that the player is in: in a level its own, whichever page it was begun from, elsewhere that of the page.
MixGamePlayType PresentGame();
IUILobbyView* TryGetLobbyView();  // none while it isn't open
void OpenLobbyView(ViewParam param = nullptr);
// Which of two pictures a player gets to see: the test groups' owner sets the answer.
inline bool (*showNewLighting)() = nullptr;
void TryToShowNewLightBgImage(engine::Ref<engine::Node> before, engine::Ref<engine::Node> now);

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

engine::Vec3 CalculateBezierPoint(float t, engine::Vec3 start, engine::Vec3 end, engine::Vec3 control);
engine::Vec3 CalculateBezierPoint(float t, engine::Vec3 start, engine::Vec3 end, engine::Vec3 control1,
                                  engine::Vec3 control2);

}  // namespace CommonUtils
