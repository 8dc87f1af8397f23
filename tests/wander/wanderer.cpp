#include "tests/wander/wanderer.h"

#include <algorithm>

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/game.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "engine/scene/camera.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/text_input.h"
#include "engine/ui/touch.h"
#include "launch/account/choose_progress.h"
#include "progress/home_param.h"
#include "tests/play/nap.h"
#include "tests/scripted_platform.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr size_t kRemembered = 12;  // actions that a complaint lists
constexpr int kPatience = 60;       // actions on one screen
constexpr int kUntilHome = 400;     // actions
constexpr int kOutside = 12;        // on average, actions between two events outside the phone
constexpr int kTapsOnLessons = 8;   // enough for several lessons in a row that any tap ends
constexpr double kTouchOff = 30;    // seconds
constexpr double kPays = 130;       // seconds that the game may wait for a payment
constexpr int kUsedTo = 3;          // visits home until everything that is reused exists
constexpr double kMayGrow = 1.25;

std::vector<std::string>* faults = nullptr;

size_t CountNodes(const Node& from) {
  size_t count = 1;
  for (auto& child : from.Children()) count += CountNodes(*child);
  return count;
}
}  // namespace

Wanderer::Wanderer(Scenario scenario, unsigned seed, World* world)
    : world_(world), player_(std::move(scenario)), chance_(seed) {
  if (!world_) {
    AddStates(Main::Game()->Fsm());
    GoHome();
    return;
  }
  const auto home = [] { return Main::Game()->IsIn(FsmStateType::Decoration); };
  player_.Waits(home, 20);
  for (int i = 0; i < kUntilHome && !home(); ++i) Do();  // something may have to be answered first
  if (!home()) Complain("the player never gets home");
  player_.Play(3);
}

void Wanderer::GoHome() {
  ::GoHome(FsmStateType::Launch);
  player_.Play(3);
  place_.clear();
  here_ = 0;
}

void Wanderer::Wander(double seconds) {
  std::vector<std::string> said;
  faults = &said;
  LogSink before = SetLogSink([](std::string_view text, bool fault) {
    if (fault && faults) faults->emplace_back(text);
  });
  for (const double end = Time().realNow + seconds; Time().realNow < end;) {
    Do();
    for (auto& fault : std::exchange(said, {})) Complain("FAULT " + fault);
    LookForTheWayOut();
    LookForWhatStays();
  }
  SetLogSink(before);
  faults = nullptr;
  player_.TakeFaults();  // they are among the complaints
}

void Wanderer::Do() {
  if (world_ && chance_.Range(0, kOutside) == 0) Note(world_->Happens(chance_));
  const Vec2 screen = ScreenSize(), anywhere{chance_.Range(0.f, screen.x), chance_.Range(0.f, screen.y)};
  switch (chance_.Range(0, 22)) {
    case 0:
      Note("taps anywhere");
      player_.TapAt(anywhere);
      break;
    case 1: {
      Note("drags");
      const Vec2 by{chance_.Range(-300.f, 300.f), chance_.Range(-600.f, 600.f)};
      const Vec2 from = chance_.Range(0, 2) ? anywhere : SomeTarget();
      Touches::Feed({0, TouchPhase::Began, from});
      for (int i = 1; i <= 6; ++i) {
        player_.Play(0.03);
        Touches::Feed({0, TouchPhase::Moved, from + by * (float(i) / 6)});
      }
      Touches::Feed({0, TouchPhase::Ended, from + by});
      break;
    }
    case 2:
      Note("goes back");
      Platform::Get().BackPressed();
      break;
    case 3:
      LeaveAndReturn();
      break;
    case 4:
      Note("waits");
      player_.Play(chance_.Range(2.f, 12.f));
      break;
    case 5: {
      Note("taps two things at once");
      const Vec2 places[] = {SomeTarget(), SomeTarget()};
      for (auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
        for (int finger : {0, 1}) Touches::Feed({finger, phase, places[finger]});
        player_.Play(0.03);
      }
      break;
    }
    case 6: {
      constexpr Vec2 kShapes[] = {{540, 960}, {1920, 1040}, {520, 1200}, {1104, 1200}, {1024, 768}, {320, 480}};
      const Vec2 shape = kShapes[size_t(chance_.Range(0, int(std::size(kShapes))))];
      Note(Format("turns, folds or maximises it to {0} x {1}", shape.x, shape.y));
      SetScreenSize(shape);
      break;
    }
    default:
      TapSomething();
  }
  player_.Play(chance_.Range(0.f, 1.f) < 0.3f ? 0.05 : double(chance_.Range(0.3f, 1.5f)));
}

Vec2 Wanderer::SomeTarget() {
  const auto targets = TargetsOf(player_);
  return targets.empty() ? ScreenSize() / 2 : targets[size_t(chance_.Range(0, int(targets.size())))].at;
}
void Wanderer::TapSomething() {
  auto targets = TargetsOf(player_);
  if (targets.empty()) return;
  // Usually takes the target that was tapped least, and sometimes any other.
  for (size_t i = targets.size(); i > 1; --i) std::swap(targets[i - 1], targets[size_t(chance_.Range(0, int(i)))]);
  auto& chosen = chance_.Range(0, 4) == 0 ? targets.front() : *std::ranges::min_element(targets, {}, [&](auto& target) {
    auto known = known_.find(target.name);
    return known == known_.end() ? 0 : known->second;
  });
  ++known_[chosen.name];
  Note("taps " + chosen.name);
  auto input = chosen.node->Get<TextInput>();
  player_.TapAt(chosen.at);
  if (chance_.Range(0, 8) == 0) player_.TapAt(chosen.at);  // an impatient second tap
  const bool confirms = UIViewSystem::Instance()->Get<UiChooseTipController>() && chance_.Range(0, 3);
  if (input)
    player_.Type(confirms ? UiChooseTipController::ConfirmString : chance_.Range(0, 2) ? "Toy ☺ 12" : "%s{0}</color>");
}
void Wanderer::LeaveAndReturn() {
  constexpr int64_t kHour = 3600'000;
  const int which = chance_.Range(0, 3);
  Note(which == 0 ? "puts the phone away for a second" : which == 1 ? "for an hour" : "for a day");
  if (which) return static_cast<ScriptedPlatform&>(Platform::Get()).Sleep(which == 1 ? kHour : 24 * kHour);
  // Online, anything may happen during the nap.
  if (const std::string changed = ChangedByANap(player_); !changed.empty() && !world_)
    Complain("after a nap " + changed);
}

std::string Wanderer::Place() const {
  std::string place;
  for (auto& view : UIViewSystem::Instance()->OpenViews()) place += Format("{0} ", view->Kind().name);
  return place;
}
void Wanderer::LookForTheWayOut() {
  // An ad can be touched in spite of a lock, and time stands still until it is closed.
  const auto answers = [] { return !TouchLock::Locked() || CoveredByOtherApp().Any(); };
  if (!answers() && !player_.Waits(answers, kTouchOff)) {
    Complain("nothing can be touched in " + Place());
    UIViewSystem::Instance()->CloseAll({});
    return GoHome();
  }
  const auto something = [&] { return !TargetsOf(player_).empty(); };
  for (int i = 0; i < kTapsOnLessons && !player_.Waits(something, 1); ++i) player_.TapAt(ScreenSize() / 2);
  if (!player_.Waits(something, kPays)) {
    Complain("there is nothing to tap in " + Place());
    UIViewSystem::Instance()->CloseAll({});
    return GoHome();
  }
  std::string place = Place();
  screens_.insert(place);
  here_ = place == std::exchange(place_, place) ? here_ + 1 : 0;
  if (here_ < kPatience) return;
  // In a window with several pages, each of them leads back to the one before.
  for (int i = 0; i < 4 && Place() == place; ++i)
    for (auto& target : TargetsOf(player_))
      if (target.name.ends_with("CloseButton")) {
        player_.TapAt(target.at);
        player_.Play(1);
        break;
      }
  for (int i = 0; i < kTapsOnLessons && Place() == place; ++i) {
    player_.TapAt(ScreenSize() / 2);
    player_.Play(1);
  }
  if (Place() != place) return;
  if (UIViewSystem::Instance()->HasPopup()) Complain("there is no way out of " + place);
  UIViewSystem::Instance()->CloseAll({});
  GoHome();
}
void Wanderer::LookForWhatStays() {
  // Counts only when nothing but the lobby is open. Its other pages are created when they are first shown.
  const auto isHome = [] {
    const auto isLobby = [](auto& view) { return dynamic_cast<IUILobbyView*>(view.get()) != nullptr; };
    return CommonUtils::ShowsTown() && std::ranges::all_of(UIViewSystem::Instance()->OpenViews(), isLobby);
  };
  if (here_ != 0 || !isHome()) return;
  player_.Play(3);
  if (!isHome()) return;
  Left now{0, CountTweens(), EventDispatcher::Instance().CountListeners()};
  for (auto& root : Node::Roots()) now.nodes += CountNodes(*root);
  if (++home_ <= kUsedTo) {
    first_ = {std::max(first_.nodes, now.nodes), std::max(first_.tweens, now.tweens),
              std::max(first_.listeners, now.listeners)};
    return;
  }
  auto grown = [&](const char* what, size_t before, size_t after) {
    if (double(after) <= double(before) * kMayGrow + 40) return;
    Complain(Format("{0} stay behind", what));
  };
  grown("nodes", first_.nodes, now.nodes);
  grown("tweens", first_.tweens, now.tweens);
  grown("listeners", first_.listeners, now.listeners);
}

void Wanderer::Note(std::string deed) {
  deeds_.push_back(std::move(deed));
  if (deeds_.size() > kRemembered) deeds_.erase(deeds_.begin());
}
void Wanderer::Complain(std::string what) {
  if (std::ranges::any_of(complaints_, [&](auto& known) { return known.starts_with(what); })) return;
  std::string all = what + "\n  in " + Place() + "\n  after the player";
  for (auto& deed : deeds_) all += "\n    " + deed;
  complaints_.push_back(std::move(all));
}
