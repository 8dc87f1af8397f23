#include "engine/motion/tween.h"

#include <algorithm>

#include "engine/object/log.h"
#include "engine/object/loop.h"

namespace engine {

// All running tweens, in the order in which they were created.
class Tweens {
 public:
  static Tweens& Get() {
    static auto* tweens = new Tweens;
    return *tweens;
  }
  Tweens() {
    AtStage(Stage::Motion, "tweens", [] { Get().Frame(); });
  }
  void Add(Own<TweenBody> body) { running_.push_back(std::move(body)); }
  Own<TweenBody> Take(TweenBody* body) {
    for (auto& own : running_)
      if (own.get() == body) return std::move(own);  // its empty entry is removed in the next frame
    return nullptr;
  }
  size_t Count() const { return running_.size(); }
  void Frame() {
    const Clock& clock = Time();
    for (size_t i = 0, n = running_.size(); i < n; ++i) {
      Ref<TweenBody> tween = running_[i];
      if (!tween || tween->paused_) continue;
      bool goesOn = false;
      Guarded("a tween", [&] { goesOn = tween->Advance(tween->unscaled_ ? clock.realDelta : clock.delta); });
      if (!goesOn && tween && !tween->over_) tween->Finish(false);  // it has thrown an exception
    }
    std::erase_if(running_, [](auto& own) { return !own || own->over_; });
  }
  template <class F>
  void Each(Ref<Object> target, F call) {  // call(tween, its sequence or, without one, the tween itself)
    auto its = [&](TweenBody* t) { return t && !t->over_ && t->hasTarget_ && t->target_ == target; };
    for (size_t i = 0; i < running_.size(); ++i) {
      Ref<TweenBody> t = running_[i];
      if (its(t.get())) call(t, t);
      for (size_t k = 0; t && !t->over_ && t->Part(k); ++k)
        if (its(t->Part(k))) call(Ref<TweenBody>(t->Part(k)), t);
    }
  }

 private:
  std::vector<Own<TweenBody>> running_;
};

void TweenBody::Start() {
  if (begun_) return;
  begun_ = true;
  Begin();
  onStart_();
}
bool TweenBody::Advance(float seconds) {
  if (over_) return false;
  if (Lost()) return Finish(false), false;
  elapsed_ += seconds;
  float time = elapsed_ - delay_;
  if (time < 0) return true;
  Start();
  if (over_) return false;
  int round = duration_ > 0 ? int(std::min(time / duration_, 1e9f)) : 1;
  bool last = loops_ >= 0 && round >= loops_;
  if (last) round = loops_ - 1;
  float inRound = last ? duration_ : duration_ > 0 ? time - float(round) * duration_ : 0;
  if (backAndForth_ && round % 2) inRound = duration_ - inRound;
  Play(inRound);
  if (over_) return false;
  onUpdate_();
  if (last && !over_) Finish(true);
  return !over_;
}
void TweenBody::Finish(bool completed) {
  if (over_) return;
  over_ = true;
  killed_ = !completed;
  Ref<TweenBody> self = this;
  if (completed) Guarded("the end of a tween", [&] { onComplete_(); });
  Guarded("the end of a tween", [&] { onKill_(); });
  for (size_t i = 0; self && Part(i); ++i) Part(i)->Finish(false);  // the parts that a sequence hasn't finished
  if (!self) return;
  auto waiting = std::move(waiting_);
  for (auto& w : waiting)
    if (detail::Lives(w.life)) w.task->Next().resume();
}

Tween Run(Own<TweenBody> body, Ref<Object> target, float seconds) {
  Ref<TweenBody> ref = body;
  body->target_ = target;
  body->hasTarget_ = true;
  body->duration_ = std::max(seconds, 0.f);
  Tweens::Get().Add(std::move(body));
  return Tween(ref);
}

Tween Tween::SetEase(Ease ease) const {
  if (body_) body_->ease_ = ease;
  return *this;
}
Tween Tween::SetDelay(float seconds) const {
  if (body_) body_->delay_ = seconds;
  return *this;
}
Tween Tween::SetLoops(int times, bool backAndForth) const {
  if (body_) body_->loops_ = times, body_->backAndForth_ = backAndForth;
  return *this;
}
Tween Tween::SetUnscaled(bool unscaled) const {
  if (body_) body_->unscaled_ = unscaled;
  return *this;
}
Tween Tween::SetTarget(Ref<Object> target) const {
  if (body_) body_->target_ = target, body_->hasTarget_ = true;
  return *this;
}
Tween Tween::OnStart(Callback<void()> call) const {
  if (body_) body_->onStart_ = call;
  return *this;
}
Tween Tween::OnUpdate(Callback<void()> call) const {
  if (body_) body_->onUpdate_ = call;
  return *this;
}
Tween Tween::OnComplete(Callback<void()> call) const {
  if (body_) body_->onComplete_ = call;
  return *this;
}
Tween Tween::OnKill(Callback<void()> call) const {
  if (body_) body_->onKill_ = call;
  return *this;
}
void Tween::Kill() const {
  if (body_) body_->Finish(false);
}
void Tween::Complete() const {
  if (!body_ || body_->over_) return;
  if (body_->Lost()) return body_->Finish(false);
  body_->Start();
  if (body_->over_) return;
  body_->Play(body_->backAndForth_ && body_->loops_ % 2 == 0 ? 0 : body_->duration_);
  body_->Finish(true);
}
void Tween::Pause(bool pause) const {
  if (body_) body_->paused_ = pause;
}
float Tween::Duration() const { return body_ ? body_->duration_ : 0; }
void Tween::Awaiter::Wait(TaskBase& task) { body->waiting_.push_back({task.Life(), &task}); }

void KillTweens(Ref<Object> target) {
  Tweens::Get().Each(target, [](Ref<TweenBody> t, auto&) { Tween(t).Kill(); });
}
void CompleteTweens(Ref<Object> target) {
  Tweens::Get().Each(target, [](Ref<TweenBody> t, auto&) { Tween(t).Complete(); });
}
bool IsTweening(Ref<Object> target) {
  bool any = false;
  Tweens::Get().Each(target, [&](auto&&, auto&&) { any = true; });
  return any;
}

// --- sequences

struct SequenceBody : TweenBody {
  struct Step {
    float at;
    Own<TweenBody> tween;  // null: the step is a call
    Callback<void()> call;
    float End() const { return tween ? at + Length(*tween) : at; }
  };
  TweenBody* Part(size_t index) const override { return index < tweens.size() ? tweens[index] : nullptr; }
  static float Length(const TweenBody& t) { return t.delay_ + t.duration_ * float(std::max(t.loops_, 1)); }

  void Insert(Step part) {
    duration_ = std::max(duration_, part.End());
    if (part.tween) tweens.push_back(part.tween.get());
    auto after = std::find_if(parts.begin(), parts.end(), [&](auto& p) { return p.at > part.at; });
    parts.insert(after, std::move(part));
  }
  void Apply(float) override {}
  void Play(float time) override {
    if (time < played) {  // a new round, or on the way back
      if (!backAndForth_) {
        PlayParts(played, duration_, true);
        for (auto& part : parts)
          if (part.tween) part.tween->over_ = part.tween->killed_;
        played = -1;
      } else {
        for (size_t i = parts.size(); i-- > 0;)
          if (parts[i].tween && parts[i].at < played && !parts[i].tween->Lost())
            Show(*parts[i].tween, std::max(time - parts[i].at, 0.f));
        played = time;
        return;
      }
    }
    PlayParts(played, time, false);
    played = time;
  }
  void PlayParts(float from, float to, bool ends) {
    for (size_t i = 0; i < parts.size() && !over_; ++i) {
      Step& part = parts[i];
      if (part.at > to) break;
      if (!part.tween) {
        if (part.at > from || (from < 0 && part.at == 0)) Guarded("a step of a sequence", [&] { part.call(); });
        continue;
      }
      TweenBody& tween = *part.tween;
      if (tween.over_ || part.End() < from) continue;
      if (tween.Lost()) {
        tween.Finish(false);
        continue;
      }
      float time = to - part.at - tween.delay_;
      if (time < 0) continue;
      Guarded("a step of a sequence", [&] {
        tween.Start();
        Show(tween, to >= part.End() || ends ? Length(tween) : to - part.at);
        tween.onUpdate_();
      });
      if (to >= part.End() || ends) tween.Finish(true);
    }
  }
  static void Show(TweenBody& tween, float time) {
    time = std::max(time - tween.delay_, 0.f);
    int rounds = std::max(tween.loops_, 1);
    int round = tween.duration_ > 0 ? std::min(int(time / tween.duration_), rounds - 1) : rounds - 1;
    float inRound = std::min(time - float(round) * tween.duration_, tween.duration_);
    if (tween.duration_ - inRound < 1e-5f) inRound = tween.duration_;  // rounding errors may stop it too early
    if (tween.backAndForth_ && round % 2) inRound = tween.duration_ - inRound;
    tween.Play(inRound);
  }

  std::vector<Step> parts;
  std::vector<TweenBody*> tweens;  // the parts that are tweens
  float played = -1;
  float last = 0;  // the start of the last appended tween
};

Sequence::Sequence() {
  auto body = New<SequenceBody>();
  body_ = Ref<TweenBody>(body.get());
  Tweens::Get().Add(std::move(body));
}
Sequence& Sequence::Insert(float at, Tween tween) {
  if (!body_ || !tween.body_) return *this;
  auto* self = static_cast<SequenceBody*>(body_.get());
  if (auto own = Tweens::Get().Take(tween.body_.get())) self->Insert({at, std::move(own), nullptr});
  return *this;
}
Sequence& Sequence::Append(Tween tween) {
  if (!body_) return *this;
  static_cast<SequenceBody*>(body_.get())->last = Duration();
  return Insert(Duration(), tween);
}
Sequence& Sequence::Join(Tween tween) {
  return body_ ? Insert(static_cast<SequenceBody*>(body_.get())->last, tween) : *this;
}
Sequence& Sequence::Interval(float seconds) {
  if (body_) body_->duration_ += seconds;
  return *this;
}
Sequence& Sequence::Call(Callback<void()> call) { return CallAt(Duration(), call); }
Sequence& Sequence::CallAt(float at, Callback<void()> call) {
  if (body_) static_cast<SequenceBody*>(body_.get())->Insert({at, nullptr, call});
  return *this;
}

// --- kinds of change

namespace {

struct MoveBody : TweenBody {
  Ref<Node> node;
  Vec3 from, to;
  bool world;
  MoveBody(Ref<Node> n, Vec3 t, bool w) : node(n), to(t), world(w) {}
  void Begin() override { from = world ? node->WorldPosition() : node->Position(); }
  void Apply(float part) override { Set(Lerp(from, to, part)); }
  void Set(Vec3 at) {
    if (world)
      node->SetWorldPosition(at);
    else
      node->SetPosition(at);
  }
};
struct JumpBody : MoveBody {
  float power;
  int jumps;
  JumpBody(Ref<Node> n, Vec3 t, float p, int j) : MoveBody(n, t, false), power(p), jumps(std::max(j, 1)) {}
  void Apply(float part) override {
    float hop = part * float(jumps);
    hop -= std::floor(hop);
    Set(Lerp(from, to, part) + Vec3{0, power * 4 * hop * (1 - hop), 0});
  }
};
struct PathBody : MoveBody {
  // The path as short straight pieces, and its length up to each of their ends, so that only the ease changes the
  // speed.
  std::vector<Vec3> points, way;
  std::vector<float> lengths;
  bool smooth;
  PathBody(Ref<Node> n, std::vector<Vec3> p, bool s, bool w)
      : MoveBody(n, p.empty() ? Vec3() : p.back(), w), points(std::move(p)), smooth(s) {}
  void Begin() override {
    MoveBody::Begin();
    points.insert(points.begin(), from);
    constexpr int kSteps = 10;
    way = {from};
    for (size_t i = 0; i + 1 < points.size(); ++i) {
      if (!smooth) {
        way.push_back(points[i + 1]);
        continue;
      }
      Vec3 b = points[i], c = points[i + 1];
      Vec3 a = i ? points[i - 1] : b * 2 - c, d = i + 2 < points.size() ? points[i + 2] : c * 2 - b;
      for (int k = 1; k <= kSteps; ++k) way.push_back(CatmullRom(a, b, c, d, float(k) / kSteps));
    }
    lengths = {0};
    for (size_t i = 1; i < way.size(); ++i) lengths.push_back(lengths.back() + (way[i] - way[i - 1]).Length());
  }
  void Apply(float part) override {
    float at = std::clamp(part, 0.f, 1.f) * lengths.back();
    size_t i =
        size_t(std::lower_bound(lengths.begin() + 1, lengths.end() - (lengths.size() > 1), at) - lengths.begin());
    if (i >= way.size()) return Set(way.back());
    float piece = lengths[i] - lengths[i - 1];
    Set(Lerp(way[i - 1], way[i], piece > 0 ? (at - lengths[i - 1]) / piece : 1));
  }
};
struct TurnBody : TweenBody {
  Ref<Node> node;
  Vec3 from, by;
  TurnBody(Ref<Node> n, Vec3 b) : node(n), by(b) {}
  void Begin() override { from = node->Angles(); }
  void Apply(float part) override { node->SetAngles(from + by * part); }
};
struct CountBody : TweenBody {
  float from, to;
  Callback<void(float)> set;
  CountBody(float f, float t, Callback<void(float)> s) : from(f), to(t), set(s) {}
  void Apply(float part) override { set(Lerp(from, to, part)); }
};

}  // namespace

size_t CountTweens() { return Tweens::Get().Count(); }

Tween MoveTo(Ref<Node> node, Vec3 to, float seconds) { return Run(New<MoveBody>(node, to, false), node, seconds); }
Tween MoveWorldTo(Ref<Node> node, Vec3 to, float seconds) { return Run(New<MoveBody>(node, to, true), node, seconds); }
Tween ScaleTo(Ref<Node> node, Vec3 scale, float seconds) {
  return Change(node, &Node::Scale, static_cast<void (Node::*)(Vec3)>(&Node::SetScale), scale, seconds);
}
Tween RotateTo(Ref<Node> node, Vec3 degrees, float seconds) {
  return Change(node, &Node::Rotation, &Node::SetRotation, Quat::Euler(degrees), seconds);
}
Tween RotateBy(Ref<Node> node, Vec3 degrees, float seconds) { return Run(New<TurnBody>(node, degrees), node, seconds); }
Tween JumpTo(Ref<Node> node, Vec3 to, float power, int jumps, float seconds) {
  return Run(New<JumpBody>(node, to, power, jumps), node, seconds);
}
Tween MoveAlong(Ref<Node> node, std::vector<Vec3> points, float seconds, Path path, bool world) {
  return Run(New<PathBody>(node, std::move(points), path == Path::Smooth, world), node, seconds);
}
Tween Count(float from, float to, float seconds, Callback<void(float)> set) {
  auto body = New<CountBody>(from, to, set);
  Ref<Object> itself = body;
  return Run(std::move(body), itself, seconds);
}
Tween CallLater(float seconds, Callback<void()> call, bool unscaled) {
  return Count(0, 1, seconds, nullptr).SetUnscaled(unscaled).OnComplete(call);
}

}  // namespace engine
