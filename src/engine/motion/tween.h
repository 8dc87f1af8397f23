#pragma once
#include <type_traits>
#include <vector>
#include "engine/motion/ease.h"
#include "engine/object/callback.h"
#include "engine/object/task.h"
#include "engine/scene/node.h"

namespace engine {

class TweenBody;

// Changes something over time. It starts by itself, reads the start value at its first step, and ends early if its
// target is destroyed.
//   MoveTo(icon, {0, 200}, 0.5f).SetEase(Ease::OutBack).OnComplete({this, &Fly::Land});
//   co_await ScaleTo(star, 1.2f, 0.3f);
class Tween {
 public:
  Tween() = default;
  Tween SetEase(Ease ease) const;
  Tween SetDelay(float seconds) const;
  Tween SetLoops(int times, bool backAndForth = false) const;  // -1: forever
  Tween SetUnscaled(bool unscaled = true) const;               // in real time, also while game time stands still
  // The tween ends if its target is destroyed. KillTweens() and the like find it by its target.
  Tween SetTarget(Ref<Object> target) const;
  Tween OnStart(Callback<void()> call) const;
  Tween OnUpdate(Callback<void()> call) const;
  Tween OnComplete(Callback<void()> call) const;
  // Called however the tween ends: after OnComplete, when it is killed, or when its target is gone.
  Tween OnKill(Callback<void()> call) const;

  void Kill() const;      // ends it where it is, without OnComplete
  void Complete() const;  // jumps to the end and calls OnComplete immediately
  void Pause(bool pause = true) const;
  bool Alive() const { return bool(body_); }
  float Duration() const;  // of one round, without the delay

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
  Awaiter operator co_await() const { return {body_}; }  // resumes however the tween ends

  explicit Tween(Ref<TweenBody> body) : body_(body) {}

 protected:
  friend class Sequence;
  Ref<TweenBody> body_;
};

// Plays tweens one after the other or at the same time. A tween that has been added is played only by the sequence.
class Sequence : public Tween {
 public:
  Sequence();
  Sequence& Append(Tween tween);
  Sequence& Join(Tween tween);  // starts together with the last appended one
  Sequence& Insert(float at, Tween tween);
  Sequence& Interval(float seconds);
  Sequence& Call(Callback<void()> call);  // after everything that has been added so far
  Sequence& CallAt(float at, Callback<void()> call);
};

Tween MoveTo(Ref<Node> node, Vec3 position, float seconds);  // in the parent's space
Tween MoveWorldTo(Ref<Node> node, Vec3 position, float seconds);
Tween ScaleTo(Ref<Node> node, Vec3 scale, float seconds);
inline Tween ScaleTo(Ref<Node> node, float scale, float seconds) {
  return ScaleTo(node, Vec3{scale, scale, scale}, seconds);
}
Tween RotateTo(Ref<Node> node, Vec3 degrees, float seconds);  // takes the shortest way
Tween RotateBy(Ref<Node> node, Vec3 degrees, float seconds);  // may turn more than once
Tween JumpTo(Ref<Node> node, Vec3 position, float power, int jumps, float seconds);
enum class Path : uint8_t { Straight, Smooth };  // smooth: a Catmull-Rom curve through all points
Tween MoveAlong(Ref<Node> node, std::vector<Vec3> points, float seconds, Path path = Path::Smooth, bool world = false);
// Counts from one number to another and passes each value to the callback.
Tween Count(float from, float to, float seconds, Callback<void(float)> set);
Tween CallLater(float seconds, Callback<void()> call, bool unscaled = false);

void KillTweens(Ref<Object> target);  // without completing
void CompleteTweens(Ref<Object> target);
bool IsTweening(Ref<Object> target);
size_t CountTweens();  // all running ones

// A running tween. New kinds of tweens derive from it and are started by Run().
class TweenBody : public Object {
 public:
  virtual void Begin() {}              // reads the start value
  virtual void Apply(float part) = 0;  // 0 to 1, or beyond if the ease overshoots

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
  // `time` counts from the start of the current round.
  virtual void Play(float time) { Apply(Eased(ease_, duration_ > 0 ? time / duration_ : 1)); }
  virtual TweenBody* Part(size_t) const { return nullptr; }  // the tweens of a sequence; null after the last one
  bool Lost() const { return hasTarget_ && !target_; }
  void Start();
  bool Advance(float seconds);  // false: it has ended
  void Finish(bool completed);

  Ref<Object> target_;
  bool hasTarget_ = false, begun_ = false, paused_ = false, unscaled_ = false, backAndForth_ = false, over_ = false;
  bool killed_ = false;  // it didn't complete, so the next round of its sequence leaves it out
  Ease ease_ = Ease::OutQuad;
  int loops_ = 1;
  float duration_ = 0, delay_ = 0, elapsed_ = 0;
  Callback<void()> onStart_, onUpdate_, onComplete_, onKill_;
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

// Changes anything that has a getter and a setter:  Change(bar, &Slider::Value, &Slider::SetValue, 1.f, 0.6f)
template <class O, class C, class V>
Tween Change(O target, V (C::*get)() const, void (C::*set)(V), std::type_identity_t<V> to, float seconds) {
  Ref<C> object = target;
  return Run(New<detail::ChangeBody<C, V>>(object, get, set, to), object, seconds);
}

}  // namespace engine
