#include "app/window.h"

#include <SDL.h>

#include <algorithm>
#include <vector>

#include "app/debug_window.h"
#include "engine/draw/renderer.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "engine/scene/camera.h"
#include "engine/scene/node.h"
#include "engine/sound/sound.h"
#include "engine/ui/text_input.h"
#include "engine/ui/touch.h"

using namespace engine;

namespace {

// Converts a point from the window's coordinates (points from the upper left corner) to the game's (pixels from the
// lower left corner).
Vec2 ToPixels(float x, float y) {
  int width = 1, height = 1;
  SDL_GetWindowSize(Renderer::Window(), &width, &height);
  return {x / float(width) * ScreenSize().x, (1 - y / float(height)) * ScreenSize().y};
}

// SDL reports the first finger as a mouse, too. Returns true for these events, which must be ignored.
bool IsMouseOfFinger(const SDL_Event& event) {
  return event.type == SDL_MOUSEMOTION ? event.motion.which == SDL_TOUCH_MOUSEID
                                       : (event.type == SDL_MOUSEBUTTONDOWN || event.type == SDL_MOUSEBUTTONUP) &&
                                             event.button.which == SDL_TOUCH_MOUSEID;
}
void OnFinger(const SDL_TouchFingerEvent& event) {
  // SDL's finger ids can be any numbers. The game counts fingers from 1, because 0 is the mouse, and reuses the number
  // of a finger that has left.
  static std::vector<SDL_FingerID> fingers;
  constexpr SDL_FingerID kFree = -1;
  auto at = std::find(fingers.begin(), fingers.end(), event.fingerId);
  if (event.type == SDL_FINGERDOWN && at == fingers.end()) {
    at = std::find(fingers.begin(), fingers.end(), kFree);
    if (at == fingers.end()) at = fingers.insert(at, kFree);
    *at = event.fingerId;
  }
  if (at == fingers.end()) return;
  TouchPhase phase = event.type == SDL_FINGERDOWN ? TouchPhase::Began
                     : event.type == SDL_FINGERUP ? TouchPhase::Ended
                                                  : TouchPhase::Moved;
  Touches::Feed({int(at - fingers.begin()) + 1, phase, Vec2{event.x, 1 - event.y} * ScreenSize()});
  if (phase == TouchPhase::Ended) *at = kFree;
}

void OnWindow(const SDL_WindowEvent& event) {
  switch (event.event) {
    case SDL_WINDOWEVENT_FOCUS_GAINED:
    case SDL_WINDOWEVENT_FOCUS_LOST: {
      bool focus = event.event == SDL_WINDOWEVENT_FOCUS_GAINED;
      MuteSound(!focus);
      Platform::Get().Focused(focus);
      return NotifyFocus(focus);
    }
    case SDL_WINDOWEVENT_MINIMIZED:
    case SDL_WINDOWEVENT_RESTORED:
      return NotifyPause(event.event == SDL_WINDOWEVENT_MINIMIZED);
    default:
      return;
  }
}

void OnKey(const SDL_KeyboardEvent& event) {
  switch (event.keysym.sym) {
    case SDLK_BACKSPACE:
      return Touches::FeedKey(Key::Backspace);
    case SDLK_RETURN:
      return Touches::FeedKey(Key::Enter);
    case SDLK_LEFT:
      return Touches::FeedKey(Key::Left);
    case SDLK_RIGHT:
      return Touches::FeedKey(Key::Right);
    case SDLK_ESCAPE:
      if (Touches::Selected()) return Touches::FeedKey(Key::Escape);
      if (CoveredByOtherApp().Any()) return;
      return Platform::Get().BackPressed();  // phones send SDLK_AC_BACK for their back gesture: not handled yet
    default:
      return;
  }
}

}  // namespace

bool HandleWindowEvents() {
  // On phones, the keyboard covers the lower half of the screen, so a version for phones must also tell SDL where the
  // text field is (SDL_SetTextInputRect).
  TextInput::keyboard = [](bool shown) { shown ? SDL_StartTextInput() : SDL_StopTextInput(); };
  bool open = true;
  for (SDL_Event event; SDL_PollEvent(&event);) {
    auto feed = [](TouchPhase phase, float x, float y) { Touches::Feed({0, phase, ToPixels(x, y)}); };
    if (DebugTakes(event)) continue;
    if (IsMouseOfFinger(event)) continue;
    switch (event.type) {
      case SDL_QUIT:
        open = false;
        break;
      case SDL_APP_LOWMEMORY:
        Platform::Get().MemoryLow();
        break;
      case SDL_WINDOWEVENT:
        OnWindow(event.window);
        break;
      case SDL_KEYDOWN:
        OnKey(event.key);
        break;
      case SDL_DROPTEXT:
        Platform::Get().LinkOpened(event.drop.file);
        SDL_free(event.drop.file);
        break;
      case SDL_TEXTINPUT:
        Touches::FeedText(event.text.text);
        break;
      case SDL_TEXTEDITING:
        Touches::FeedComposed(event.edit.text);
        break;
      case SDL_MOUSEBUTTONDOWN:
        feed(TouchPhase::Began, float(event.button.x), float(event.button.y));
        break;
      case SDL_MOUSEBUTTONUP:
        feed(TouchPhase::Ended, float(event.button.x), float(event.button.y));
        break;
      case SDL_MOUSEMOTION:
        if (event.motion.state) feed(TouchPhase::Moved, float(event.motion.x), float(event.motion.y));
        break;
      case SDL_FINGERDOWN:
      case SDL_FINGERMOTION:
      case SDL_FINGERUP:
        OnFinger(event.tfinger);
        break;
      case SDL_MOUSEWHEEL: {
        int x = 0, y = 0;
        SDL_GetMouseState(&x, &y);
        Touches::FeedWheel(ToPixels(float(x), float(y)), {event.wheel.preciseX, event.wheel.preciseY});
        break;
      }
      default:
        break;
    }
  }
  return open;
}

void WaitForEvent(double seconds) { SDL_WaitEventTimeout(nullptr, int(seconds * 1000)); }
