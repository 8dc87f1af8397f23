#include "liveops/framework/activity_model.h"

#include <algorithm>

#include "assets/asset_config.h"
#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "core/debug_util.h"
#include "core/device/sdk_events.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/economy.h"
#include "core/game.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/subjects.h"
#include "core/text/enum_name.h"
#include "engine/data/preferences.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "items/rewards.h"
#include "net/api_manager.h"
#include "net/protocol/activity.pb.h"
#include "progress/clock.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

namespace {
constexpr double kAgain = 10;  // seconds until the second attempt
constexpr char kKept[] = "ListedEvents";

bool IsOld(double fetched) {
  return Time().realNow >= fetched + GameConfigManager::Instance()->GlobalConfig().SeverActivityDataFetchCD;
}

// Returns the name under which saves keep the day of an event's latest OnNewDay(). For these kinds it isn't the name of
// the kind. Don't change the names, otherwise players would get the same day twice.
std::string_view DayNameOf(EActivityType kind) {
  using enum EActivityType;
  static constexpr std::pair<EActivityType, std::string_view> kNames[] = {
      {OPS_EVENT_TYPE_MONOPOLY, "Monopoly"},
      {OPS_EVENT_TYPE_SMASH_EGG, "SmashEgg"},
      {OPS_EVENT_TYPE_SMASH_EGG2, "SmashEgg2"},
      {OPS_EVENT_TYPE_MARBLES, "Marbles"},
      {OPS_EVENT_TYPE_PARTNER, "Partner"},
      {OPS_EVENT_TYPE_PERSIST, "Persist"},
      {OPS_EVENT_TYPE_BOXING_DUEL, "BoxingDuel"},
      {OPS_EVENT_TYPE_FRUIT_WINSTREAK, "FruitWinstreak"},
      {OPS_EVENT_TYPE_SHIBAINU, "ShibaInu"},
      {OPS_EVENT_TYPE_HAPPY_CHRISTMASEVE, "happy_christmas_eve"},
      {OPS_EVENT_TYPE_CATTERY, "cattery"},
      {OPS_EVENT_TYPE_CASD, "casd"},
      {OPS_EVENT_TYPE_HAPPY_FOOD, "happy_food"},
      {OPS_EVENT_TYPE_ISLAND_DECORATION, "IslandDecoration"},
      {OPS_EVENT_TYPE_ISLAND_DECORATION2, "IslandDecoration2"},
      {OPS_EVENT_TYPE_CRAZYBOXGIFT, "CrazyBoxGift"},
      {OPS_EVENT_TYPE_LUCKYPACK, "LuckyPack"},
      {OPS_EVENT_TYPE_LUCKYPACK2, "LuckyPack2"},
      {OPS_EVENT_TYPE_SELECTABLE_PACK, "SelectablePack"},
      {OPS_EVENT_TYPE_GUILD_LIFE_GIFT_PACK, "GuildLife"},
      {OPS_EVENT_TYPE_KITTEN_WHEEL, "KittenWheel"},
      {OPS_EVENT_TYPE_PVP, "PVP"}};
  auto* named = std::ranges::find(kNames, kind, &std::pair<EActivityType, std::string_view>::first);
  return named != std::end(kNames) ? named->second : EnumName(kind);
}

std::vector<ListedEvent> Read(const wire::SGetResActivities& answer) {
  std::vector<ListedEvent> list;
  for (auto& event : answer.activities()) {
    auto kind = EActivityType::NONE;
    if (!ParseEnum(event.activity_type(), kind)) {
      DebugUtil::LogError("Parse activity type from server error, activity id : {0}, activity type : {1}",
                          event.activity_id(), event.activity_type());
      continue;
    }
    list.push_back({.kind = kind,
                    .id = event.activity_id(),
                    .subType = event.activity_sub_type(),
                    .tables = event.config(),
                    .start = event.start_time(),
                    .end = event.end_time(),
                    .rewardEnd = event.reward_end_time(),
                    .manualEnd = event.manual_end(),
                    .resources = {event.resource_path().begin(), event.resource_path().end()}});
  }
  return list;
}
}  // namespace

void ActivityModel::InitImmediately() {
  files_ = New<EventFiles>();
  files_->came = {this, &ActivityModel::OnFiles};
  EventDispatcher::Instance().Listen(this, &ActivityModel::OnSale);
  EventManager::Instance().Subscribe(this, &ActivityModel::OnProfileReplaced);
  // A player who leaves the game open in the background may not return home for a long time, so the list is also
  // fetched on resuming. The time away is subtracted because realNow may stand still while a phone sleeps.
  const auto returns = [this](const BaseEvent& event) {
    const double away = double(event.As<OnApplicationPauseEvent>()->away) / 1000;  // 0: the pause begins
    const bool known = fetched_ != kNever;
    if (known) fetched_ -= away;
    // Without any list so far, a short pause, such as for a video, is no reason to ask again.
    if (away > 0 && IsOld(known ? fetched_ : Time().realNow - away)) RequestActivityInfosFromServer();
  };
  EventDispatcher::Instance().AddEventListener(OnApplicationPauseEvent::kName, {this, returns});
}
// When the save has been replaced, all runs count as new.
void ActivityModel::OnProfileReplaced(const SDKEvents::ProfileReplacedEvent&) {
  Preferences::Get().Delete(kKept);  // may be older than this save, and would delete the records of later runs
  ForgetList();
  for (auto& [kind, event] : events_) event->Forget();
}
void ActivityModel::ForgetList() {
  list_.clear();
  next_ = {};
  // Whoever is still waiting will get the answer of the next list.
  if (answered_.IsSet()) answered_ = {};
  if (listed_.IsSet()) listed_ = {};
  fetched_ = kNever;
}

// --- telling the events what happens

template <class F>
void ActivityModel::TellEach(F what) {
  for (auto& [kind, event] : events_) Guarded(EnumName(kind), [&, event = event] { what(*event); });
}
static bool Hears(LevelsOf levels, const PlayedLevel& level) {
  return (levels == LevelsOf::Heaps) == bool(level.match);
}
void ActivityModel::LevelBegins(const PlayedLevel& level) {
  TellEach([&](LiveEvent& event) {
    if (Hears(event.levels_, level)) event.LevelBegins(level);
  });
}
void ActivityModel::LevelWon(const PlayedLevel& level) {
  TellEach([&](LiveEvent& event) {
    if (Hears(event.levels_, level)) event.LevelWon(level);
  });
}
void ActivityModel::LevelLeft(const PlayedLevel& level) {
  TellEach([&](LiveEvent& event) {
    if (Hears(event.levels_, level)) event.LevelLeft();
  });
}
// Rewards for watching a video aren't purchases. A window that has asked for a purchase shows the result itself;
// otherwise the event's buttons and windows are refreshed.
void ActivityModel::OnSale(const IAPSuccessEvent& sale) {
  if (sale.road == SaleRoad::Video) return;
  TellEach([&](LiveEvent& event) {
    if (!event.HasTables() || !event.IsOfRun(sale.run)) return;
    event.OnSold(sale);
    if (!sale.asker) event.RefreshViews();
  });
}
void ActivityModel::OnSecond() {
  // Of the events that exclude each other, the next one may also begin while the player is at home.
  const uint64_t before = std::exchange(looked_, ServerTime::Get().NowMs());
  const auto passed = [&](uint64_t time) { return before <= time && time < looked_; };
  const bool turns = std::ranges::any_of(list_, [&](auto& run) { return passed(run.start) || passed(run.rewardEnd); });
  if (turns && Choose()) EventDispatcher::Instance().DispatchEvent(ActivityUpdateEvent());
  GrantWaiting();
  TellEach([](LiveEvent& event) { event.CheckPhase(); });
  TellNewDay();
}
void ActivityModel::TellNewDay() {
  TellEach([](LiveEvent& event) {
    if (!event.HasTables() || !BeginsDay(DayNameOf(event.run_.kind))) return;
    event.OnNewDay();
    event.RefreshViews();
  });
}
void ActivityModel::OnFrame(float delta) {
  if (next_) TakeNext();
  if ((second_ += delta) >= 1) {
    second_ = 0;
    OnSecond();
  }
  for (auto& [kind, event] : events_)
    if (std::exchange(event->changed_, false))
      EventDispatcher::Instance().DispatchEventImmediately(ActivityUpdateEvent{.activity = kind});
}

// --- the list

void ActivityModel::RequestActivityInfosFromServer() {
  if (!IsOld(fetched_)) {
    // The player may have reached the level of another event since the list was fetched.
    if (Choose()) EventDispatcher::Instance().DispatchEvent(ActivityUpdateEvent());
    FetchFiles();  // tries failed downloads again
  } else if (!asking_) {
    Fetch().Detach();
  }
}
Task<> ActivityModel::Fetch() {
  wire::CGetResActivities question;
  question.set_platform(wire::PLATFORM_GOOGLE);
  uint64_t version = 0;
  ParseNumber(AssetConfigController::Instance().VersionCode, version);
  question.set_version(version);
  asking_ = true;
  const auto answer = co_await APIManager::Instance().Ask(question);
  asking_ = false;
  if (!answer) {
    DebugUtil::LogError("could not get the list of events: error {0}, {1}", int(answer.code), answer.text);
    answered_.Set(false);
    // Without an answer, the events of the last session continue.
    wire::SGetResActivities kept;
    if (list_.empty() && kept.ParseFromString(Preferences::Get().GetText(kKept)) && kept.activities_size())
      Take(Read(kept));
    // Ask once more after a while. Otherwise a player who came home before the login, or whose phone woke up before its
    // network, would see no new event until the next return.
    if (std::exchange(asksAgain_, true)) co_return;
    co_await Seconds(kAgain);
    asksAgain_ = false;
    if (IsOld(fetched_) && !asking_) Fetch().Detach();
    co_return;
  }
  if (const std::string text = answer->SerializeAsString(); text != Preferences::Get().GetText(kKept))
    Preferences::Get().SetText(kKept, text);
  fetched_ = Time().realNow;
  next_ = Read(*answer);
  TakeNext();
}
// Open windows and levels refer to rows of the tables by their place, so a new list waits until there are none.
void ActivityModel::TakeNext() {
  const auto game = Main::Game();
  const bool plays = game && (game->IsInMatch() || game->IsInRovivUzide() || game->IsInPVP());
  if (listed_.IsSet() && (plays || UIViewSystem::Instance()->HasPopup())) return;
  Take(*std::exchange(next_, {}));
}

void ActivityModel::Take(std::vector<ListedEvent> list) {
  list_ = std::move(list);
  bool changed = Choose();
  for (auto& [kind, event] : events_)
    for (size_t i = list_.size(); i-- > 0;)
      if (list_[i].kind == kind) {
        Guarded(list_[i].id, [&, event = event] { changed |= event->Take(list_[i]); });
        event->ready_ = EventFiles::AreHere(list_[i].resources);
        Guarded(list_[i].id, [event = event] { event->OnEachList(); });
        break;
      }
  TellNewDay();  // must come first, because the lobby invites players as soon as the list is here
  FetchFiles();
  if (changed) EventDispatcher::Instance().DispatchEvent(ActivityUpdateEvent());
  answered_.Set(true);
  listed_.Set(true);
}
void ActivityModel::FetchFiles() {
  for (auto& [kind, event] : events_)
    for (auto& run : list_)
      if (run.id == event->run_.id && !event->ready_ && !run.manualEnd) files_->Fetch(run.id, run.resources);
}
void ActivityModel::OnFiles() {
  for (auto& [kind, event] : events_)
    for (auto& run : list_)
      if (run.id == event->run_.id) event->ready_ = EventFiles::AreHere(run.resources);
  EventDispatcher::Instance().DispatchEvent(ActivityUpdateEvent());
}
void ActivityModel::Join(LiveEvent& event) {
  auto& place = events_[event.run_.kind];
  if (place) ForgetList();  // the game has been started again in the same process, as in tests
  place = &event;
}
void ActivityModel::Leave(LiveEvent& event) {
  auto it = events_.find(event.run_.kind);
  if (it != events_.end() && it->second == &event) events_.erase(it);
}

// Gives one of the events that exclude each other the turn: among those that can be played, the one with the highest
// unlock level that the player has reached. It keeps the turn until its rewards expire, the server ends it, or it is no
// longer listed. Returns true if anything has changed.
bool ActivityModel::Choose() {
  const uint64_t now = ServerTime::Get().NowMs();
  const int32_t level = Currency::Get().MainLevel();
  struct Group {
    int32_t best = -1;
    const ListedEvent* choice = nullptr;
    std::vector<LiveEvent*> listed;
  };
  std::map<int32_t, Group> groups;
  for (auto& row : GameSystemConfigManager::Instance()->ActivityMutuallyExclusiveList())
    for (auto& run : list_) {
      if (run.manualEnd) continue;  // the server has ended this event, so it loses its turn
      auto event = row.ActivityType == EnumName(run.kind) ? events_.find(run.kind) : events_.end();
      if (event == events_.end()) continue;
      auto& group = groups[row.GroupId];
      group.listed.push_back(event->second);
      const bool playable = run.start < now && now < run.end;
      if (playable && level >= row.OpenLevel && row.OpenLevel > group.best)
        group.best = row.OpenLevel, group.choice = &run;
    }
  std::map<LiveEvent*, bool> held;  // an event waits if any of its groups holds it back
  for (auto& [id, group] : groups) {
    auto turn = GetStorage<StorageGlobal>().activityMutuallyExclusive.GetOrAdd(id);
    if (turn->endTime >= now)  // its end may have been postponed
      for (auto& run : list_)
        if (int32_t(run.kind) == turn->curActivityType && !run.manualEnd && run.start < now && now < run.rewardEnd)
          turn->endTime = run.rewardEnd;
    const bool runs = turn->endTime >= now && std::ranges::any_of(group.listed, [&](LiveEvent* event) {
                        return int32_t(event->run_.kind) == turn->curActivityType;
                      });
    if (!runs) {
      turn->curActivityType = group.choice ? int32_t(group.choice->kind) : 0;
      turn->endTime = group.choice ? group.choice->rewardEnd : 0;
    }
    for (auto* event : group.listed)
      held[event] |= group.listed.size() > 1 && int32_t(event->run_.kind) != turn->curActivityType;
  }
  bool changed = false;
  for (auto [event, waits] : held) changed |= std::exchange(event->excluded_, waits) != waits;
  return changed;
}
bool ActivityModel::IsListed(std::string_view id) const {
  return std::ranges::any_of(list_, [&](auto& event) { return event.id == id; });
}

bool ActivityModel::CheckOpenType(const std::vector<int32_t>& conditions, const std::vector<int32_t>& values) {
  const int32_t level = Currency::Get().MainLevel();
  auto& player = GetStorage<StorageCommon>();
  const int64_t seconds = int64_t(ServerTime::Get().NowMs() - player.installedAt) / 1000;
  const bool paid = player.revenueUSDCents != 0;
  for (size_t i = 0; i < std::min(conditions.size(), values.size()); ++i) {
    const int32_t value = values[i];
    const bool holds[] = {
        true,         level >= value, value == 1 ? paid : value == 2 ? !paid : true, seconds >= value, seconds <= value,
        level < value};
    if (size_t(conditions[i]) < std::size(holds) && !holds[conditions[i]]) return false;
  }
  return true;
}

static const bool asks = JoinLobby({.name = "Events", .onReturnHome = [](const FsmParamDecoration&) {
                                      ActivityModel::Instance().RequestActivityInfosFromServer();
                                      return false;
                                    }});
