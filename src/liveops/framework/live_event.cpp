#include "liveops/framework/live_event.h"

#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "liveops/framework/activity_model.h"
#include "liveops/framework/level_streak.h"
#include "storage/screw.h"

using namespace engine;

EventTableBase::EventTableBase(LiveEvent& event, const char* name, size_t fewest) : name_(name), fewest_(fewest) {
  event.tables_.push_back(this);
}

LiveEvent::LiveEvent(EActivityType kind, LevelsOf levels) : levels_(levels) {
  run_.kind = kind;
  ActivityModel::Instance().Join(*this);
}
LiveEvent::~LiveEvent() {
  if (ActivityModel::Exists()) ActivityModel::Instance().Leave(*this);
}

bool LiveEvent::IsActiveBetween(uint64_t from, uint64_t to) const {
  const uint64_t now = ServerTime::Get().NowMs();
  return tablesValid_ && ready_ && !run_.manualEnd && from < now && now < to;
}
int32_t LiveEvent::PlayerLevel() const {
  return levels_ == LevelsOf::Screws ? ScrewMainLevel() : Currency::Get().MainLevel();
}
bool LiveEvent::IsOpen() const {
  return !excluded_ && IsActiveBetween(run_.start, run_.end) && PlayerLevel() >= UnlockLevel();
}
bool LiveEvent::InReward() const { return IsActiveBetween(run_.end, run_.rewardEnd) && PlayerLevel() >= UnlockLevel(); }
bool LiveEvent::IsPreview() const {
  const int32_t level = PlayerLevel();
  return !excluded_ && level >= PreviewLevel() && level < UnlockLevel() && IsActiveBetween(run_.start, run_.end);
}
int64_t LiveEvent::LeftMs() const { return LeftUntil(run_.end); }
int64_t LiveEvent::RewardLeftMs() const { return LeftUntil(run_.rewardEnd); }
int64_t LiveEvent::LeftUntil(uint64_t time) const {
  return run_.manualEnd ? 0 : std::max<int64_t>(0, int64_t(time - ServerTime::Get().NowMs()));
}
int64_t LiveEvent::EndMs() const {
  return int64_t(ServerTime::Get().NowMs()) + (LeftMs() > 0 ? LeftMs() : RewardLeftMs());
}
void LiveEvent::RefreshViews() { changed_ = true; }
void LiveEvent::CheckPhase() {
  const uint64_t now = ServerTime::Get().NowMs();
  const int32_t times = (now > run_.start) + (now >= run_.end) + (now >= run_.rewardEnd);
  if (std::exchange(times_, times) != times) RefreshViews();
}

// --- levels

// Streaks are updated separately, so that an event that throws can't spoil its streak.
void LiveEvent::LevelBegins(const PlayedLevel& level) {
  inLevel_ = HearsLevels();
  if (!inLevel_) return;
  for (auto* streak : streaks_) Guarded("a streak", [&] { streak->Begin(); });
  OnLevelBegins(level);
}
void LiveEvent::LevelWon(const PlayedLevel& level) {
  const bool hears = HearsLevels();
  if (std::exchange(inLevel_, false) || hears)
    for (auto* streak : streaks_) Guarded("a streak", [&] { streak->Win(); });
  if (hears) OnLevelWon(level);
}
void LiveEvent::LevelLeft() {
  if (!std::exchange(inLevel_, false)) return;
  for (auto* streak : streaks_) streak->Lose();
  OnLevelLeft();
}

bool LiveEvent::IsListed(std::string_view id) { return ActivityModel::Instance().IsListed(id); }

void LiveEvent::Forget() {
  run_ = {.kind = run_.kind};
  tablesValid_ = ready_ = excluded_ = inLevel_ = false;
  Guarded("a forgotten event", [this] { OnForgotten(); });
}
bool LiveEvent::Take(const ListedEvent& run) {
  if (tablesValid_ && run_.SameRun(run)) return false;
  const bool sameTables = tablesValid_ && run_.id == run.id;  // damaged tables don't end a running event
  if (run_.id != run.id && std::exchange(inLevel_, false))    // the present level's stake belongs to the previous run
    for (auto* streak : streaks_) streak->Lose();
  run_ = run;
  if (ReadTables(run.tables))
    tablesValid_ = true;
  else if (LogFault(Format("the tables of the event {0} are invalid", run.id)); !sameTables)
    tablesValid_ = false;
  if (tablesValid_) OnListed();
  return true;
}
bool LiveEvent::ReadTables(const std::string& text) {
  JsonReader in(text);
  std::vector<EventTableBase*> left = tables_;
  bool enough = in.Next() == JsonKind::Object || tables_.empty();
  std::string_view name;
  if (in.BeginObject())
    while (in.NextMember(name)) {
      auto table = std::find_if(left.begin(), left.end(), [&](auto* t) { return t && name == t->name_; });
      if (table == left.end()) {
        in.Skip();
        continue;
      }
      enough &= (*table)->Read(in.Null() ? nullptr : &in) >= (*table)->fewest_;
      *table = nullptr;
    }
  for (auto* table : left)
    if (table) enough &= table->Read(nullptr) >= table->fewest_;
  if (enough && in.Error().empty() && AreTablesValid()) return true;
  for (auto* table : tables_) table->GoBack();
  return false;
}
