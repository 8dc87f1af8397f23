#pragma once
#include <type_traits>
#include <vector>
#include "engine/motion/ease.h"
#include "engine/object/callback.h"
#include "engine/object/task.h"
#include "engine/scene/node.h"

namespace engine {

class TweenBody;

// Changes something over time. It starts by itself, from the value found at its first step, and ends with its target.
//   MoveTo(icon, {0, 200}, 0.5f).SetEase(Ease::OutBack).OnComplete({this, &Fly::Land});
//   co_await ScaleTo(star, 1.2f, 0.3f);
class Tween {
 public:
  Tween() = default;
  Tween SetEase(Ease ease) const;
  Tween SetDelay(float seconds) const;
  Tween SetLoops(int times, bool back_and_forth = false) const;  // -1: for ever
  Tween SetUnscaled(bool unscaled = true) const;                 // goes on while game time stands still
  Tween SetTarget(Ref<Object> target) const;                     // whose end ends it, and by which it is found
  Tween OnStart(Callback<void()> call) const;
  Tween OnUpdate(Callback<void()> call) const;
  Tween OnComplete(Callback<void()> call) const;
  // However it ends: after the completion, when it is killed, or when its target is gone.
  Tween OnKill(Callback<void()> call) const;

  void Kill() const;      // ends where it is, without completing
  void Complete() const;  // jumps to its end and completes, in this call
  void Pause(bool pause = true) const;
  bool Alive() const { return bool(body_); }
  float Duration() const;  // one round, without the delay

  struct Awaiter {
    Ref<TweenBody> body;
    bool await_ready() const { return !body; }
    template <class P>
    void await_suspend(std::coroutine_handle<P> h) {
      Wait(h.promise());
    }
    void await_resume() {}
    void Wait(TaskBase& task);
  };
  Awaiter operator co_await() const { return {body_}; }  // goes on however it ends

  explicit Tween(Ref<TweenBody> body) : body_(body) {}

 protected:
  friend class Sequence;
  Ref<TweenBody> body_;
};

// Tweens one after the other or side by side. What joins a sequence is played by it alone.
class Sequence : public Tween {
 public:
  Sequence();
  Sequence& Append(Tween tween);
  Sequence& Join(Tween tween);  // starts with the one appended last
  Sequence& Insert(float at, Tween tween);
  Sequence& Interval(float seconds);
  Sequence& Call(Callback<void()> call);  // when all before it is over
  Sequence& CallAt(float at, Callback<void()> call);
};

Tween MoveTo(Ref<Node> node, Vec3 position, float seconds);  // in the parent's space
Tween MoveWorldTo(Ref<Node> node, Vec3 position, float seconds);
Tween ScaleTo(Ref<Node> node, Vec3 scale, float seconds);
inline Tween ScaleTo(Ref<Node> node, float scale, float seconds) {
  return ScaleTo(node, Vec3{scale, scale, scale}, seconds);
}
Tween RotateTo(Ref<Node> node, Vec3 degrees, float seconds);  // the shortest way
Tween RotateBy(Ref<Node> node, Vec3 degrees, float seconds);  // may turn more than once
Tween JumpTo(Ref<Node> node, Vec3 position, float power, int jumps, float seconds);
enum class Path : uint8_t { Straight, Smooth };  // smooth: Catmull-Rom through all points, at even speed
Tween MoveAlong(Ref<Node> node, std::vector<Vec3> points, float seconds, Path path = Path::Smooth, bool world = false);
// From one number to another, handed to the callback.
Tween Count(float from, float to, float seconds, Callback<void(float)> set);
Tween CallLater(float seconds, Callback<void()> call, bool unscaled = false);

void KillTweens(Ref<Object> target);  // without completing
void CompleteTweens(Ref<Object> target);
void PauseTweens(Ref<Object> target, bool pause = true);
bool IsTweening(Ref<Object> target);
size_t CountTweens();  // all that run

// One running change. Own kinds of change derive from it and go through Run().
class TweenBody : public Object {
 public:
  virtual void Begin() {}              // reads where it starts from
  virtual void Apply(float part) = 0;  // 0 to 1, beyond while an ease overshoots

 private:
  friend class Tween;
  friend class Sequence;
  friend class Tweens;
  friend struct SequenceBody;
  friend Tween Run(Own<TweenBody>, Ref<Object>, float);
  struct Waiter {
    LifeId life;
    TaskBase* task;
  };
  virtual void Play(float time) { Apply(Eased(ease_, duration_ > 0 ? time / duration_ : 1)); }  // within one round
  virtual TweenBody* Part(size_t) const { return nullptr; }  // of a sequence; none beyond the last
  bool Lost() const { return has_target_ && !target_; }
  void Start();
  bool Advance(float seconds);  // false: it is over
  void Finish(bool completed);

  Ref<Object> target_;
  bool has_target_ = false, begun_ = false, paused_ = false, unscaled_ = false, back_and_forth_ = false, over_ = false;
  bool killed_ = false;  // and not again in a sequence's next round
  Ease ease_ = Ease::OutQuad;
  int loops_ = 1;
  float duration_ = 0, delay_ = 0, elapsed_ = 0;
  Callback<void()> on_start_, on_update_, on_complete_, on_kill_;
  std::vector<Waiter> waiting_;
};
Tween Run(Own<TweenBody> body, Ref<Object> target, float seconds);

namespace detail {
template <class C, class V>
struct ChangeBody : TweenBody {
  Ref<C> object;
  V (C::*get)() const;
  void (C::*set)(V);
  V from{}, to;
  ChangeBody(Ref<C> o, V (C::*g)() const, void (C::*s)(V), V t) : object(o), get(g), set(s), to(t) {}
  void Begin() override { from = (object.get()->*get)(); }
  void Apply(float part) override { (object.get()->*set)(Lerp(from, to, part)); }
};
}  // namespace detail

// Anything with a getter and a setter:  Change(bar, &Slider::Value, &Slider::SetValue, 1.f, 0.6f)
template <class O, class C, class V>
Tween Change(O target, V (C::*get)() const, void (C::*set)(V), std::type_identity_t<V> to, float seconds) {
  Ref<C> object = target;
  return Run(New<detail::ChangeBody<C, V>>(object, get, set, to), object, seconds);
}

}  // namespace engine
