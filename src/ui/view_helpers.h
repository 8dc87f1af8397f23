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

// Helpers for screens: small motions, lists and coordinates.
namespace CommonUtils {

// --- motions
// Makes a node pop up from scale 0. The callback is called when it is largest, before it settles.
void TweenOpen(engine::Ref<engine::Node> node, engine::Callback<void()> callback = nullptr);
void TweenClose(engine::Ref<engine::Node> node, engine::Callback<void()> callback = nullptr);  // grows and shrinks once
// Calls the action after these seconds, unless the node is gone by then. Scales the node to 1 in the meantime.
void TransformDelayWork(engine::Ref<engine::Node> node, float seconds, engine::Callback<void()> action);
engine::Tween DelayedCall(float seconds, engine::Callback<void()> callback, bool ignoreTimeScale = false);

// --- animators
// Plays a state and waits until the clip of this name is over, if there is one. Waits in real time, because windows
// also close while the game is paused.
engine::Task<> PlayAnimationAsync(engine::Ref<engine::Animator> animator, std::string state,
                                  engine::Callback<void()> done = nullptr);

// --- lists: scroll a child of the content to the middle, as far as the content allows
void ScrollToCenter(engine::Ref<engine::ScrollView> view, engine::Ref<engine::Node> target);    // vertical lists
void ScrollToCenter_W(engine::Ref<engine::ScrollView> view, engine::Ref<engine::Node> target);  // horizontal lists
// Returns the scroll position, 0 to 1, at which a point of the target (0: its left edge, 1: its right one) is in the
// middle.
float CalculateHorizontalNormalizedPosition(engine::Ref<engine::ScrollView> view, engine::Ref<engine::Node> target,
                                            float alignment);
void HorizontallyAlign(engine::Ref<engine::ScrollView> view, engine::Ref<engine::Node> target, float alignment);

// --- points and the screen
engine::Vec2 ScreenToCanvasPos(engine::Ref<engine::Node> rect, engine::Vec2 screen);  // (0, 0) if not on its plane
engine::Vec2 WorldToCanvasPos(engine::Ref<engine::Node> rect, engine::Vec3 world);
// Moves a node so that its whole rectangle lies within its parent's.
void KeepOnParent(engine::Ref<engine::Node> node);
bool IsLE_16_10();  // true for tablets, whose screens are nearly square

std::string UserIdText();  // "User ID: 1a2b", in the player's language

// --- the lobby
bool IsMixGamePlayer();  // the player has the lobby with both games
// Returns the game that the player is in. In a level that is the level's game, whichever page it was started from,
// elsewhere that of the lobby's page.
MixGamePlayType PresentGame();
IUILobbyView* TryGetLobbyView();  // null while it isn't open
bool ShowsTown();                 // the lobby shows its main page; the others cover the home world
void OpenLobbyView(ViewParam param = nullptr);
// Returns true if the player sees the new picture of the lightning button. Set by the A/B tests.
inline bool (*showNewLighting)() = nullptr;
void TryToShowNewLightBgImage(engine::Ref<engine::Node> before, engine::Ref<engine::Node> now);

engine::Vec3 CalculateBezierPoint(float t, engine::Vec3 start, engine::Vec3 end, engine::Vec3 control);
engine::Vec3 CalculateBezierPoint(float t, engine::Vec3 start, engine::Vec3 end, engine::Vec3 control1,
                                  engine::Vec3 control2);

}  // namespace CommonUtils
