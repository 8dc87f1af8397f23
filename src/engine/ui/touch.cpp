#include "engine/ui/touch.h"

#include <algorithm>
#include <ranges>
#include <utility>
#include <variant>

#include "engine/data/sort.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/ui/canvas.h"
#include "engine/ui/one_finger.h"
#include "engine/ui/text_input.h"

namespace engine {

GAME_COMPONENT(TouchArea);

Event<> Touches::BeganAnywhere;

float Touch::DistanceFromPress() const { return (at - from).Length() / ScreenUnit(); }

uint32_t TouchArea::Wants() const {
  return (Pressed.Count() || Released.Count() ? kPress : 0) | (Clicked.Count() ? kClick : 0) |
         (DragBegun.Count() || Dragged.Count() || DragEnded.Count() ? kDrag : 0) |
         (Entered.Count() || Left.Count() ? kHover : 0);
}

namespace {

constexpr float kDragDistance = 24;  // ScreenUnits that a finger has to move to begin a drag
constexpr float kSlip = 50;          // ScreenUnits that a tap may slip, 3 mm on a phone, since few fingers keep still
constexpr double kFlick = 0.3;       // seconds; a shorter drag is a flick, which throws a list and never clicks

struct Wheel {
  Vec2 at, steps;
};
struct Composed {
  std::string text;
};
using Input = std::variant<TouchInput, Wheel, std::string, Composed, Key>;

struct Finger {
  Touch touch;
  Ref<Component> press, click, drag, hover;  // the components that handle it; null once they are destroyed
};

struct Click {
  Ref<Component> on;
  Vec2 at;
  double when = -1;
  double repeats = 0;  // seconds; see IgnoreRepeats()
};

struct State {
  std::vector<Input> inputs;
  std::vector<Finger> fingers;
  std::vector<Touch> down;
  std::vector<Touch> shortEnds;  // of fingers that came and went in one frame
  std::vector<Touches::SceneCaster> casters;
  Ref<Node> selected;
  Click clicked;    // the last one
  double time = 0;  // real time, which goes on while the game is CoveredByOtherApp()
  bool several = false;
};
void Process();
State& S() {
  static auto* state = [] {
    AtStage(Stage::Input, "touches", &Process);
    return new State;
  }();
  return *state;
}

TouchHandler* HandlerOf(const Ref<Component>& c) { return c ? dynamic_cast<TouchHandler*>(c.get()) : nullptr; }
Ref<Component> FindHandler(Node* from, uint32_t wants) {
  for (Node* at = from; at; at = at->Parent())
    for (auto& c : at->Components())
      if (c->Kind().takesTouches && c->Running() && (dynamic_cast<TouchHandler&>(*c).Wants() & wants))
        return ViewAt(*at).interactable ? Ref<Component>(c) : nullptr;
  return nullptr;
}
template <class F>
void CallHandler(const Ref<Component>& to, F call) {
  if (auto* handler = HandlerOf(to)) Guarded(to->Kind().name, [&] { call(*handler); });
}

class HitTest {
 public:
  HitTest(Vec2 at, bool all) : at_(at), all_(all) {}
  std::vector<Ref<Node>> found;

  void Run() {
    struct Top {
      Canvas* canvas;
      Camera* camera;
    };
    std::vector<Top> canvases;
    for (Drawable* d : Drawable::All())
      if (d->IsCanvas() && dynamic_cast<Canvas*>(d))
        if (auto camera = Canvas::CameraOf(*d->node())) canvases.push_back({static_cast<Canvas*>(d), camera.get()});
    StableSort(canvases, [](const Top& a, const Top& b) {
      if (a.camera != b.camera) return *a.camera->depth < *b.camera->depth;
      if (*a.canvas->sorting_layer != *b.canvas->sorting_layer)
        return *a.canvas->sorting_layer < *b.canvas->sorting_layer;
      return a.canvas->WholeOrder() < b.canvas->WholeOrder();
    });
    for (size_t i = canvases.size(); i-- > 0;) {  // what is painted last is asked first
      auto& top = canvases[i];
      top.camera->ScreenRay(at_, from_, way_);
      if (Node* above = top.canvas->node()->Parent()) {
        CanvasView view = ViewAt(*above);
        if (!view.touchable || view.alpha <= kFaintest) continue;
      }
      Visit(*top.canvas->node(), top.canvas);
      if (!all_ && !found.empty()) return;
    }
  }

 private:
  Vec2 Local(const Node& node) const {
    Mat4 back = node.World().Inverse();
    Vec3 start = back.Point(from_), way = back.Direction(way_);
    return way.z == 0 ? start.xy() : (start - way * (start.z / way.z)).xy();
  }
  void Visit(Node& node, Canvas* within) {
    if (node.Scale().x == 0 || node.Scale().y == 0) return;  // shrunk to nothing
    const Graphic* own = nullptr;
    bool wanted = false;
    for (auto& c : node.Components()) {
      if (!c->Running()) continue;
      if (c->Kind().graphic) {
        own = static_cast<const Graphic*>(c.get());
        wanted |= *own->touchable;
        continue;
      }
      if (c->Kind().takesTouches) {
        wanted |= dynamic_cast<TouchHandler&>(*c).Wants() != 0;
        continue;
      }
      if (auto* group = dynamic_cast<CanvasGroup*>(c.get()); group && (!group->touchable || *group->alpha <= kFaintest))
        return;
      if (auto* canvas = dynamic_cast<Canvas*>(c.get()); canvas && canvas != within && *canvas->overrides) return;
      if ((dynamic_cast<RectMask*>(c.get()) || dynamic_cast<Mask*>(c.get())) && node.Rectangle() &&
          !node.Rectangle()->Area().Contains(Local(node)))
        return;
    }
    for (size_t i = node.ChildCount(); i-- > 0;) {
      Node* child = node.Child(i);
      if (child->ActiveSelf()) Visit(*child, within);
      if (!all_ && !found.empty()) return;
    }
    if (!wanted || !node.Rectangle()) return;
    if (own ? own->Contains(Local(node)) : node.Rectangle()->Area().Contains(Local(node))) found.push_back(&node);
  }
  Vec2 at_;
  bool all_;
  Vec3 from_, way_;
};

// --- Touches::Down(), for code that looks once a frame

bool IsOver(const Touch& touch) { return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled; }
void BeginLook() {
  std::erase_if(S().down, &IsOver);
  for (auto& touch : S().down) {
    touch.phase = TouchPhase::Moved;
    touch.moved = {};
  }
  for (auto& end : std::exchange(S().shortEnds, {})) {
    end.moved = {};
    // If a finger has tapped several times in one frame, each tap gets its own end.
    *std::find_if(S().down.begin(), S().down.end(), [&](auto& t) { return t.finger == end.finger && !IsOver(t); }) =
        end;
  }
}
void RecordForPolling(Touch touch) {
  auto& down = S().down;
  auto before = std::find_if(down.rbegin(), down.rend(), [&](auto& t) { return t.finger == touch.finger; });
  if (touch.phase == TouchPhase::Began || before == down.rend()) return down.push_back(touch);
  touch.moved = before->moved + touch.at - before->at;
  if (before->phase == TouchPhase::Began) {  // this frame shows its beginning, the next one its end
    if (IsOver(touch)) S().shortEnds.push_back(touch);
    touch.phase = TouchPhase::Began;
  }
  *before = touch;
}

void Release(Finger& f) {
  if (!f.press) return;
  auto press = f.press;
  f.press = nullptr;
  CallHandler(press, [&](auto& h) { h.OnRelease(f.touch); });
}
void Hover(Finger& f, Ref<Component> now) {
  if (f.hover == now) return;
  CallHandler(f.hover, [&](auto& h) { h.OnLeave(f.touch); });
  f.hover = now;
  CallHandler(f.hover, [&](auto& h) { h.OnEnter(f.touch); });
}

// Returns true if a window has opened in front of the node that was hit there.
bool IsBuried(const Node& hit, Vec2 at) {
  const auto now = Touches::Topmost(at);
  const auto canvas = now && !now->IsBelow(&hit) ? Canvas::Of(*now) : nullptr;
  return canvas && !hit.IsBelow(canvas->node());
}
// Returns true for the second tap of a double tap whose first tap has closed or opened a window. The second one isn't
// meant for what was behind the closed window or is in the new one, even if that belongs to another program.
bool Repeats(Vec2 at) {
  constexpr double kSeconds = 0.35, kInScene = 0.5;  // longer in the scene, where a tap can't be undone
  constexpr float kNear = 60;
  const Click& last = S().clicked;
  const double since = S().time - last.when;
  if (since >= std::max(kInScene, last.repeats) || (at - last.at).Length() >= kNear * ScreenUnit()) return false;
  if (since >= std::max(kSeconds, last.repeats) && Touches::HitsUI(at)) return false;
  return !last.on || !last.on->Running() || IsBuried(*last.on->node(), last.at);
}

void Begin(const TouchInput& input) {
  Touches::BeganAnywhere();
  Finger f;
  f.touch.finger = input.finger;
  f.touch.at = f.touch.from = input.at;
  f.touch.since = Time().realNow;
  if (!Repeats(input.at)) f.touch.over = Touches::Topmost(input.at);
  Node* hit = f.touch.over.get();
  f.press = FindHandler(hit, TouchHandler::kPress);
  f.click = FindHandler(hit, TouchHandler::kClick);
  f.drag = FindHandler(hit, TouchHandler::kDrag);
  bool taken = false;
  CallHandler(f.drag, [&](auto& h) { taken = h.OnTouched(f.touch); });
  if (taken) {
    if (f.press != f.drag) f.press = nullptr;
    if (f.click != f.drag) f.click = nullptr;
  }
  f.touch.pressed = f.press ? f.press->node() : f.click ? f.click->node() : nullptr;
  auto select = FindHandler(hit, TouchHandler::kSelect);
  Touches::Select(select ? select->node() : nullptr);
  S().fingers.push_back(f);
  RecordForPolling(f.touch);
  Hover(S().fingers.back(), FindHandler(hit, TouchHandler::kHover));
  CallHandler(f.press, [&](auto& h) { h.OnPress(f.touch); });
}
void Move(Finger& f, const TouchInput& input) {
  f.touch.phase = input.phase;
  f.touch.moved = input.at - f.touch.at;
  f.touch.at = input.at;
  RecordForPolling(f.touch);
  if (f.touch.moved == Vec2()) return;
  f.touch.over = Touches::Topmost(input.at);
  auto together = S().fingers | std::views::filter([&](auto& other) { return f.drag && other.drag == f.drag; });
  // Only one finger drags a list, or it would jump between them. The next one takes over when the first has left.
  const bool taken = std::ranges::any_of(together, [](auto& one) { return one.touch.dragging; });
  if (f.drag && !taken && f.touch.DistanceFromPress() >= kDragDistance) {
    f.touch.dragging = true;
    CallHandler(f.drag, [&](auto& h) { h.OnDragBegin(f.touch); });
  }
  // A finger that drags a list past a button isn't meant for the button, nor are two fingers that pinch.
  if (f.touch.DistanceFromPress() >= (std::ranges::distance(together) > 1 ? kDragDistance : kSlip))
    for (auto& one : together) {
      if (one.press != one.drag) Release(one);
      one.click = nullptr;
    }
  Hover(f, FindHandler(f.touch.over.get(), TouchHandler::kHover));
  if (f.touch.dragging) CallHandler(f.drag, [&](auto& h) { h.OnDrag(f.touch); });
}
void End(Finger f) {
  const bool cancelled = f.touch.phase == TouchPhase::Cancelled;
  Release(f);
  const auto hits = [&](Node* over, Vec2 at) {
    return f.click && FindHandler(over, TouchHandler::kClick) == f.click && !IsBuried(*f.click->node(), at);
  };
  // A tap still clicks the button if the finger has slipped off it a little.
  const auto slipped = [&] {
    return f.touch.DistanceFromPress() <= kSlip && hits(Touches::Topmost(f.touch.from).get(), f.touch.from);
  };
  const bool flick = f.touch.dragging && Time().realNow - f.touch.since < kFlick;
  if (!cancelled && !flick && (hits(f.touch.over.get(), f.touch.at) || slipped())) {
    S().clicked = {f.click, f.touch.at, S().time};
    CallHandler(f.click, [&](auto& h) { h.OnClick(f.touch); });
  }
  if (f.touch.dragging) CallHandler(f.drag, [&](auto& h) { h.OnDragEnd(f.touch); });
  Hover(f, nullptr);
}

// --- input from the device, one function for each kind

void Take(const TouchInput& input) {
  auto find = [&] {
    return std::find_if(S().fingers.begin(), S().fingers.end(),
                        [&](auto& f) { return f.touch.finger == input.finger; });
  };
  auto at = find();
  if (input.phase == TouchPhase::Began) {
    const bool several = SeveralFingers::Active() || (S().several && !OneFinger::Active());
    if (at == S().fingers.end() && (S().fingers.empty() || several)) Begin(input);
    return;
  }
  if (at == S().fingers.end()) return;
  Move(*at, input);
  if (input.phase == TouchPhase::Moved || (at = find()) == S().fingers.end()) return;
  Finger ended = *at;
  S().fingers.erase(at);
  End(ended);
}
void Take(const Wheel& wheel) {
  CallHandler(FindHandler(Touches::Topmost(wheel.at).get(), TouchHandler::kScroll),
              [&](auto& h) { h.OnScroll(wheel.steps); });
}
Ref<TextInput> Typing() { return S().selected ? S().selected->Get<TextInput>() : nullptr; }
void Take(const std::string& text) {
  if (auto typing = Typing()) typing->Type(text);
}
void Take(const Composed& composed) {
  if (auto typing = Typing()) typing->Compose(composed.text);
}
void Take(Key key) {
  if (auto typing = Typing()) typing->Press(key);
}

// A window that covers the game like another program, see CoveredByOtherApp(), gets touches even while the game is
// locked.
bool Locked() { return TouchLock::Locked() && !CoveredByOtherApp().Any(); }

void LetGo() {
  for (auto& f : std::exchange(S().fingers, {})) {
    f.touch.phase = TouchPhase::Cancelled;
    RecordForPolling(f.touch);
    End(f);
  }
}
void Process() {
  S().time += Time().realDelta;
  auto inputs = std::move(S().inputs);
  S().inputs.clear();
  BeginLook();
  if (Locked()) LetGo();
  for (auto& input : inputs) {
    // Cancels all fingers: one whose end is dropped here would otherwise stay down for good after a short lock.
    if (Locked()) return LetGo();
    std::visit([](auto& one) { Take(one); }, input);
  }
}

}  // namespace

void Touches::Feed(const TouchInput& input) { S().inputs.push_back(input); }
void Touches::FeedWheel(Vec2 at, Vec2 steps) { S().inputs.push_back(Wheel{at, steps}); }
void Touches::FeedText(std::string text) { S().inputs.push_back(std::move(text)); }
void Touches::FeedComposed(std::string text) { S().inputs.push_back(Composed{std::move(text)}); }
void Touches::FeedKey(Key key) { S().inputs.push_back(key); }
const std::vector<Touch>& Touches::Down() { return S().down; }
void Touches::SetSeveralFingers(bool several) { S().several = several; }
void Touches::IgnoreRepeats(double seconds) { S().clicked.repeats = seconds; }

std::vector<Ref<Node>> Touches::AllAt(Vec2 at) {
  HitTest test(at, true);
  test.Run();
  for (auto caster : std::vector(S().casters))
    if (Node* node = caster(at)) test.found.push_back(node);
  return test.found;
}
bool Touches::HitsUI(Vec2 at) {
  HitTest test(at, false);
  test.Run();
  return !test.found.empty();
}
Ref<Node> Touches::Topmost(Vec2 at) {
  HitTest test(at, false);
  test.Run();
  if (!test.found.empty()) return test.found[0];
  for (auto caster : std::vector(S().casters))
    if (Node* node = caster(at)) return node;
  return nullptr;
}

Ref<Node> Touches::Selected() { return S().selected; }
void Touches::Select(Ref<Node> node) {
  if (S().selected == node) return;
  auto tell = [](Ref<Node> to, bool selected) {
    for (size_t i = 0; to && i < to->Components().size(); ++i) {  // handlers may add components
      Component* c = to->Components()[i].get();
      if (auto* handler = dynamic_cast<TouchHandler*>(c); handler && (handler->Wants() & TouchHandler::kSelect))
        Guarded(c->Kind().name, [&] { handler->OnSelected(selected); });
    }
  };
  auto before = S().selected;
  S().selected = node;
  tell(before, false);
  tell(node, true);
}

void Touches::AddSceneCaster(SceneCaster caster) { S().casters.push_back(caster); }
// Removes the caster only once, even if it was added twice: when a level starts again, the new one adds the same caster
// before the old one removes it.
void Touches::RemoveSceneCaster(SceneCaster caster) {
  auto& all = S().casters;
  if (auto at = std::ranges::find(all, caster); at != all.end()) all.erase(at);
}

}  // namespace engine
