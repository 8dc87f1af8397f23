#pragma once
#include <string>

#include "core/enums/lobby.h"
#include "engine/motion/tween.h"
#include "engine/object/task.h"
#include "engine/scene/node.h"
#include "ui/lobby_view.h"

namespace engine {
class Animator;
class ScrollView;
}  // namespace engine

// Small motions, points and lists of screens.
namespace CommonUtils {

// --- motions
// Pops a node up from nothing. The callback runs at the peak, before it settles.
void TweenOpen(engine::Ref<engine::Node> node, engine::Callback<void()> callback = nullptr);
void TweenClose(engine::Ref<engine::Node> node, engine::Callback<void()> callback = nullptr);  // swells once
// The wait ends with the node, and leaves it at scale 1.
void TransformDelayWork(engine::Ref<engine::Node> node, float seconds, engine::Callback<void()> action);
engine::Tween DelayedCall(float seconds, engine::Callback<void()> callback, bool ignoreTimeScale = false);

// --- animators
// Plays a state and waits for the clip of its name, if there is one. In real time: windows also close while the game
// stands still.
engine::Task<> PlayAnimationAsync(engine::Ref<engine::Animator> animator, std::string state,
                                  engine::Callback<void()> done = nullptr);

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
// Moves a node as far as it takes for all of its rectangle to lie on its parent's.
void KeepOnParent(engine::Ref<engine::Node> node);
bool IsLE_16_10();  // as square as tablets are

// --- the lobby
bool IsMixGamePlayer();  // has the lobby of both games
// The game that the player is in: in a level its own, whichever page it was begun from, elsewhere that of the page.
MixGamePlayType PresentGame();
IUILobbyView* TryGetLobbyView();  // none while it isn't open
bool ShowsTown();                 // the lobby is on its first page: the others lie over the home world
void OpenLobbyView(ViewParam param = nullptr);
// Which of two pictures a player gets to see: the test groups' owner sets the answer.
inline bool (*showNewLighting)() = nullptr;
void TryToShowNewLightBgImage(engine::Ref<engine::Node> before, engine::Ref<engine::Node> now);

engine::Vec3 CalculateBezierPoint(float t, engine::Vec3 start, engine::Vec3 end, engine::Vec3 control);
engine::Vec3 CalculateBezierPoint(float t, engine::Vec3 start, engine::Vec3 end, engine::Vec3 control1,
                                  engine::Vec3 control2);

}  // namespace CommonUtils
