#include "lobby/guide/guide_sub_system.h"

#include <algorithm>
#include <cmath>

#include "analytics/bi_util.h"
#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/place_list.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/ui/canvas.h"
#include "engine/ui/scroll_view.h"
#include "lobby/guide/guide_view.h"
#include "lobby/in_sight.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"
#include "ui/widgets/normal_layer_block.h"

using namespace engine;

GAME_SYSTEM(GuideSubSystem);

namespace {

constexpr float kRest = 0.12f, kPatience = 2;  // seconds
constexpr float kCalm = 0.12f;                 // screen heights per second; anything slower counts as at rest

auto& Conditions() {
  static auto* conditions = new std::map<std::string, bool (*)(), std::less<>>;
  return *conditions;
}
bool ConditionHolds(const std::string& condition) {
  if (condition.empty()) return true;
  auto known = Conditions().find(condition);
  return known != Conditions().end() && known->second();
}
// Searches the table each time, because it may have been replaced.
RowRef<Guide> FindRow(std::string_view guideId) {
  for (auto& row : GameConfigManager::Instance()->GuideList())
    if (row.GuideId == guideId) return &row;
  return {};
}

bool IsOutOfSight(const Node& target) {
  auto list = target.GetAbove<ScrollView>();
  return list && !RectOf(list->node()).Area().Contains(list->node()->ToLocal(target.WorldPosition()).xy());
}

}  // namespace

bool RegisterGuideCondition(const char* name, bool (*holds)()) {
  if (!Conditions().emplace(name, holds).second)
    PlaceListBase::Report(Format("two conditions of lessons are called {0}", name));
  return true;
}

size_t CountTargets(const Guide& row) {
  return row.TargetTypes.empty() ? 0 : std::min(row.TargetTypes.size(), std::max<size_t>(row.TargetParams.size(), 1));
}
Ref<Node> TargetOf(const Guide& row, size_t index) {
  if (index >= CountTargets(row)) return nullptr;
  return GuideSubSystem::Instance()->GetTarget(GuideTargetType(row.TargetTypes[index]),
                                               index < row.TargetParams.size() ? row.TargetParams[index] : "");
}

// Rows with a condition are preferred, so that a row without one can be the fallback for all other players.
RowRef<Guide> GuideSubSystem::Match(GuideTrigger when, std::string_view param) const {
  RowRef<Guide> best;
  auto before = [](const Guide& a, const Guide& b) {
    return a.TriggerCondition.empty() != b.TriggerCondition.empty() ? b.TriggerCondition.empty() : a.Id < b.Id;
  };
  for (auto& row : GameConfigManager::Instance()->GuideList()) {
    if (row.TriggerPosition != int32_t(when)) continue;
    if (!param.empty() && row.TriggerParam != "*" && row.TriggerParam != param) continue;
    if (IsFinished(row.GuideId) || !ConditionHolds(row.TriggerCondition)) continue;
    if (!row.PreGuideId.empty() && !IsFinished(row.PreGuideId)) continue;
    if (!best || before(row, *best)) best = &row;
  }
  return best;
}

bool GuideSubSystem::Trigger(GuideTrigger when, std::string_view param, LobbyTurn turn) {
  auto row = Match(when, param);
  if (!row) return false;
  // Don't start if the target doesn't exist, such as the first building plot after the player has already built there:
  // the lobby would wait for it forever. The next step of a lesson (GuideEnd) is an exception, because its target may
  // be about to appear.
  if (turn && when != GuideTrigger::GuideEnd && CountTargets(*row) && !TargetOf(*row, 0)) return false;
  waiting_.Stop();
  UIViewSystem::Instance()->Close<GuideView>();
  current_ = row->GuideId;
  turn_ = std::move(turn);
  GetStorage<StorageGlobal>().guide.guidingId = row->Id;
  waiting_ = Show().Detach();
  return true;
}

// Waits, for at most kPatience, until the target has come to rest in a window that isn't closing, so that no lesson
// starts during an animation. Slight bobbing counts as rest. Returns false if the target is not on the screen.
Task<bool> GuideSubSystem::WaitForTarget() {
  Guard still = NormalLayerBlock::Hold();
  Vec2 last;
  bool seen = true;
  float rests = 0;
  for (float waited = 0; rests < kRest && waited < kPatience; waited += Time().realDelta) {
    co_await NextFrame();
    auto row = FindRow(current_);
    auto target = row ? TargetOf(*row, 0) : nullptr;
    auto camera = target ? Canvas::CameraOf(*target) : nullptr;
    if (!camera || !ConditionHolds(row->TriggerCondition)) co_return false;
    const Vec2 at = camera->WorldToScreen(target->WorldPosition()).xy(), size = ScreenSize();
    seen = at.x >= 0 && at.y >= 0 && at.x <= size.x && at.y <= size.y;
    const bool stays = ViewAt(*target).interactable;  // false while its window is closing
    const float moved = std::abs(at.x - last.x) + std::abs(at.y - last.y);
    rests = seen && stays && moved < kCalm * size.y * Time().realDelta ? rests + Time().realDelta : 0;
    last = at;
  }
  co_return seen;
}
Task<> GuideSubSystem::Show() {
  auto ready = [&] {
    auto row = FindRow(current_);
    for (size_t i = 0; row && i < CountTargets(*row); ++i)
      if (!TargetOf(*row, i)) return false;
    return true;
  };
  while (!ready()) co_await NextFrame();
  BringIntoSight(TargetOf(*FindRow(current_), 0));
  const bool seen = CountTargets(*FindRow(current_)) == 0 || co_await WaitForTarget();
  auto row = FindRow(current_);
  if (!seen || !row || !ConditionHolds(row->TriggerCondition)) co_return Drop();  // the player has gone elsewhere
  UIViewSystem::Instance()->Open<GuideView>(std::make_shared<GuideViewParam>(*row));
  EventDispatcher::Instance().DispatchEventImmediately(GuideStartEvent{.Config = &*row});
  // The target may be pushed out of sight again, for example by an event's button that joins its column. Scroll it
  // back, because nothing else can be touched. If the target was destroyed, for example with its window, drop the
  // lesson and show it another time. A target that is only hidden will come back.
  auto exists = [&] {
    for (size_t i = 0; i < CountTargets(*row); ++i) {
      auto found = targets_.find(
          {GuideTargetType(row->TargetTypes[i]), i < row->TargetParams.size() ? row->TargetParams[i] : ""});
      if (found == targets_.end() || std::ranges::none_of(found->second, [](auto& node) { return bool(node); }))
        return false;
    }
    return true;
  };
  float gone = 0;
  for (; (row = FindRow(current_)); co_await NextFrame()) {
    auto target = TargetOf(*row, 0);
    if (target && IsOutOfSight(*target)) BringIntoSight(target);
    gone = exists() ? 0 : gone + Time().realDelta;
    if (gone < kPatience) continue;
    Drop();
    UIViewSystem::Instance()->Close<GuideView>();
    co_return;
  }
}

RowRef<Guide> GuideSubSystem::Present() const { return current_.empty() ? RowRef<Guide>() : FindRow(current_); }
void GuideSubSystem::FinishCurrent(GuideTargetType target) {
  auto row = Present();
  if (row && target != GuideTargetType::None && !row->TargetTypes.empty() && int32_t(target) != row->TargetTypes[0])
    return;
  const std::string done = row ? row->GuideId : "";
  End(true);
  if (!done.empty()) Chain(done, std::exchange(turn_, {})).Detach();
}
void GuideSubSystem::GiveUpLesson() {
  auto row = Present();
  if (!row) return;
  // If the lobby has started a lesson of several steps, it begins again with the first one when the player next comes
  // home.
  const bool again = turn_ && (!row->SaveFlag || !row->SaveGroup.empty());
  if (again)
    for (auto id : Split(row->SaveGroup, ',', false)) finishedNow_.erase(std::string(id));
  End(!again);
  turn_ = {};
}
void GuideSubSystem::End(bool learnt) {
  auto row = Present();
  if (row && learnt) {
    if (BiUtil::GameEventType type; !row->Bi.empty() && (BiUtil::TryParseGameEventType(row->Bi, type), true))
      Guarded("a tutorial's statistics", [&] { Analytics::Get().SendGameEvent(type, {}); });
    Record(*row);
  }
  if (row) {
    current_.clear();
    waiting_.Stop();
  }
  UIViewSystem::Instance()->Close<GuideView>();
  if (row) EventDispatcher::Instance().DispatchEventImmediately(GuideFinishEvent{.Config = &*row});
}
void GuideSubSystem::PutOff(GuideTargetType target) {
  auto row = Present();
  if (!row || std::ranges::find(row->TargetTypes, int32_t(target)) == row->TargetTypes.end()) return;
  waiting_.Stop();
  Drop();
  UIViewSystem::Instance()->Close<GuideView>();
}
void GuideSubSystem::Skip(GuideTrigger when) {
  if (auto row = current_.empty() ? Match(when, "") : RowRef<Guide>()) Record(*row);
}
void GuideSubSystem::Drop() {
  current_.clear();
  turn_ = {};
}
void GuideSubSystem::Record(const Guide& row) {
  auto& record = GetStorage<StorageGlobal>().guide;
  record.guidingId = -1;
  if (!row.IgnoreCache) finishedNow_.insert(row.GuideId);
  if (!row.SaveFlag) return;
  record.guideFinished.Set(row.GuideId, row.GuideId);
  for (auto id : Split(row.SaveGroup, ',', false)) record.guideFinished.Set(std::string(id), std::string(id));
}
Task<> GuideSubSystem::Chain(std::string guideId, LobbyTurn turn) {
  co_await NextFrame();
  if (current_.empty()) Trigger(GuideTrigger::GuideEnd, guideId, std::move(turn));
}

bool GuideSubSystem::IsFinished(std::string_view guideId) const {
  return finishedNow_.contains(guideId) ||
         GetStorage<StorageGlobal>().guide.guideFinished.ContainsKey(std::string(guideId));
}
bool GuideSubSystem::IsShowingGuide() const { return !current_.empty() && UIViewSystem::Instance()->Get<GuideView>(); }
bool GuideSubSystem::HoldsPlayer() const {
  auto view = current_.empty() ? nullptr : UIViewSystem::Instance()->Get<GuideView>();
  return view && view->Holds();
}
std::string GuideSubSystem::GetCurGuideId() const { return current_; }

void GuideSubSystem::RegisterTarget(GuideTargetType type, Ref<Node> target, std::string_view param) {
  auto& list = targets_[{type, std::string(param)}];
  std::erase_if(list, [&](auto& node) { return !node || node == target; });
  list.push_back(target);
}
Ref<Node> GuideSubSystem::GetTarget(GuideTargetType type, std::string_view param) const {
  auto found = targets_.find({type, std::string(param)});
  if (found == targets_.end()) return nullptr;
  for (size_t i = found->second.size(); i-- > 0;)
    if (auto& node = found->second[i]; node && node->Active()) return node;
  return nullptr;
}
