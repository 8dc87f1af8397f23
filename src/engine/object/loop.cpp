#include "engine/object/loop.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <mutex>
#include <queue>
#include <vector>

#include "engine/object/log.h"
#include "engine/object/pace.h"
#include "engine/object/task.h"

namespace engine {
namespace {
// The most time that a frame can cover, in seconds: after a pause, the game continues where it was.
constexpr double kLongestFrame = 1.0 / 3;
// Limits the physics steps in a frame. A phone that takes longer to compute a step than the step covers would otherwise
// have more of them to run in each frame, until the game stands still.
constexpr int kMostSteps = 4;
double longestSteps = 0;  // seconds after which a frame begins no further step, see LimitPhysicsTime(); 0: no limit

struct Hook {
  const char* name;
  void (*call)();
};
struct Wait {
  LifeId life;
  TaskBase* task;
  bool Alive() const { return detail::Lives(life) && task->MayGoOn(); }
};
struct TimedWait : Wait {
  double due;
  uint64_t order;
  bool operator<(const TimedWait& o) const { return due != o.due ? due > o.due : order > o.order; }
};
struct Condition : Wait {
  bool (*ready)(void*);
  void* context;
};

struct Loop {
  Clock clock;
  double physicsLeft = 0;
  uint64_t order = 0;
  std::array<std::vector<Hook>, size_t(Stage::Count)> hooks;
  std::priority_queue<TimedWait> timed, timedReal;
  std::vector<Wait> next, endOfFrame, afterStep, due, now;
  std::vector<Condition> conditions, asked;
  std::mutex inboxLock;
  std::vector<std::function<void()>> inbox, work;
};
Loop& L() {
  static auto* loop = new Loop;
  return *loop;
}

void Resume(const Wait& wait) {
  if (detail::Lives(wait.life)) wait.task->Next().resume();
}
// Calls goOn for each entry and empties the list. Entries that are added meanwhile wait for the next time. `now` is a
// spare list, so that both keep their memory.
template <class T, class F>
void TakeAll(std::vector<T>& waits, std::vector<T>& now, F&& goOn) {
  now.swap(waits);
  for (auto& wait : now) goOn(wait);
  now.clear();
}
void ResumeDue(std::priority_queue<TimedWait>& waits, double now) {
  for (; !waits.empty() && waits.top().due <= now; waits.pop()) L().due.push_back(waits.top());
  TakeAll(L().due, L().now, Resume);
}
void ResumeReady() {
  TakeAll(L().conditions, L().asked, [](Condition& c) {
    if (!c.Alive()) return;  // the condition may use objects that are gone
    bool ready = true;       // a condition that throws ends the wait, or it would throw in every frame
    Guarded("the condition of a wait", [&] { ready = c.ready(c.context); });
    if (ready)
      Resume(c);
    else
      L().conditions.push_back(c);
  });
}
void EmptyInbox() {
  {
    std::lock_guard lock(L().inboxLock);
    L().work.swap(L().inbox);
  }
  for (auto& w : L().work) Guarded("work from another thread", w);
  L().work.clear();
}

void Run(Stage stage) {
  auto& hooks = L().hooks[size_t(stage)];
  for (size_t i = 0; i < hooks.size(); ++i) Guarded(hooks[i].name, hooks[i].call);
}
void RunPhysics() {
  auto& clock = L().clock;
  if (clock.scale <= 0) return;
  L().physicsLeft += clock.delta;
  const auto start = std::chrono::steady_clock::now();
  auto slow = [&] {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() > longestSteps;
  };
  for (int i = 0; i < kMostSteps && L().physicsLeft >= clock.fixedDelta; ++i) {
    if (longestSteps > 0 && i > 0 && slow()) break;
    L().physicsLeft -= clock.fixedDelta;
    Run(Stage::Physics);
    TakeAll(L().afterStep, L().now, Resume);
  }
  L().physicsLeft = std::fmod(L().physicsLeft, double(clock.fixedDelta));
  clock.sinceFixed = float(L().physicsLeft);
}
}  // namespace

const Clock& Time() { return L().clock; }
void LimitPhysicsTime(double longest) { longestSteps = longest; }
void SetTimeScale(float scale) { L().clock.scale = std::max(scale, 0.f); }
bool AtStage(Stage stage, const char* name, void (*hook)()) {
  L().hooks[size_t(stage)].push_back({name, hook});
  return true;
}
void Post(std::function<void()> work) {
  std::lock_guard lock(L().inboxLock);
  L().inbox.push_back(std::move(work));
}

Holds& CoveredByOtherApp() {
  static auto* covered = new Holds;
  return *covered;
}

void Step(double seconds) {
  auto& clock = L().clock;
  seconds = std::clamp(seconds, 0.0, kLongestFrame);
  clock.realDelta = float(seconds);
  if (CoveredByOtherApp().Any()) {
    clock.delta = 0;
    for (auto stage : {Stage::Input, Stage::Layout, Stage::Draw, Stage::EndOfFrame}) Run(stage);
    return FreeRetired();
  }
  clock.delta = float(seconds * clock.scale);
  clock.realNow += seconds;
  clock.now += seconds * clock.scale;
  ++clock.frame;

  Run(Stage::Input);
  Run(Stage::Start);
  RunPhysics();
  EmptyInbox();
  Run(Stage::Inbox);
  Run(Stage::Root);
  Run(Stage::Events);
  Run(Stage::Frame);
  TakeAll(L().next, L().now, [](Wait& wait) {
    if (detail::Lives(wait.life)) FrameCame(*wait.task);
  });
  ResumeDue(L().timed, clock.now);
  ResumeDue(L().timedReal, clock.realNow);
  ResumeReady();
  Run(Stage::Waits);
  Run(Stage::Clips);
  Run(Stage::Motion);
  Run(Stage::AfterFrame);
  Run(Stage::Layout);
  Run(Stage::Draw);
  TakeAll(L().endOfFrame, L().now, Resume);
  Run(Stage::EndOfFrame);
  FreeRetired();
}

void ResumeAfter(double seconds, TaskBase& task) {
  L().timed.push({{task.Life(), &task}, L().clock.now + seconds, L().order++});
}
void ResumeAfterReal(double seconds, TaskBase& task) {
  L().timedReal.push({{task.Life(), &task}, L().clock.realNow + seconds, L().order++});
}
void ResumeNextFrame(TaskBase& task) {
  task.waitsForFrame_ = true;
  if (!task.byHand_) L().next.push_back({task.Life(), &task});
}
void FrameCame(TaskBase& task) {
  if (task.byHand_ || !task.waitsForFrame_) return;
  task.waitsForFrame_ = false;
  task.Next().resume();
}
void ResumeEndOfFrame(TaskBase& task) { L().endOfFrame.push_back({task.Life(), &task}); }
void ResumeAfterStep(TaskBase& task) { L().afterStep.push_back({task.Life(), &task}); }
void ResumeWhen(bool (*ready)(void*), void* context, TaskBase& task) {
  L().conditions.push_back({{task.Life(), &task}, ready, context});
}

void Shutdown() {
  FreeRetired();
  // Tasks of free functions have no object that ends them, so they end here.
  auto end = [](const Wait& wait) {
    if (detail::Lives(wait.life)) wait.task->End();
  };
  bool any = true;
  while (any) {
    std::vector<Wait> left;
    for (auto* waits : {&L().next, &L().endOfFrame, &L().afterStep}) {
      left.insert(left.end(), waits->begin(), waits->end());
      waits->clear();
    }
    for (auto* waits : {&L().timed, &L().timedReal})
      for (; !waits->empty(); waits->pop()) left.push_back(waits->top());
    left.insert(left.end(), L().conditions.begin(), L().conditions.end());
    L().conditions.clear();
    any = !left.empty();
    for (auto& wait : left) end(wait);
  }
  FreeRetired();
}

}  // namespace engine
