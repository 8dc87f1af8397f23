#include "social/ranks/rank_board.h"

#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/time/units.h"
#include "engine/data/fields.h"
#include "items/player_info.h"
#include "net/api_manager.h"
#include "net/protocol/leaderboard_api.pb.h"
#include "storage/event_races.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/waiting_view.h"

using namespace engine;

namespace {

constexpr int64_t kGoodForMs = kMinuteMs;
constexpr double kAnswerMs = 5000, kAgainMs = 10000;

// Returns the id of the run whose board of this type the player is on.
std::string Joined(const std::string& type) {
  if (type == "happy_food") return HistoryData().happyFoodActivityId;
  return HistoryData().rankId.Get(type);
}
void SetJoined(const std::string& type, const std::string& run) {
  if (type == "happy_food")
    HistoryData().happyFoodActivityId = run;
  else
    HistoryData().rankId.Set(type, run);
}

wire::LeaderboardData DataOf(const std::string& type, const RankedRun& run) {
  const RankPlayerInfo own = OwnRankInfo(0, run.score);
  const RankExtraInfo& card = own;
  JsonWriter extra;
  WriteFields(&card, FieldsOf<RankExtraInfo>(), extra);
  wire::LeaderboardData data;
  data.set_leaderboard_type(type);
  data.set_score(std::to_string(run.score));
  data.set_extra(std::string(extra.Text()));
  (*data.mutable_unique_args())["ActivityId"] = run.id;
  return data;
}
RankPlayerInfo InfoOf(const wire::LeaderboardEntry& entry) {
  RankPlayerInfo info;
  JsonReader in{entry.extra()};
  ReadFields(&info, FieldsOf<RankExtraInfo>(), in);
  if (entry.extra().empty() || !in.Error().empty()) {
    DebugUtil::LogError("a player's look can't be read: {0}", entry.extra());
    const auto usual = CommonUtils::DeserializePlayerExtraInfo("");
    info = {{"player0", usual.avatar, usual.avatarFrame}};
  }
  info.rank = int32_t(entry.rank());
  info.score = int32_t(entry.score());
  return info;
}
// Reads a list of ranks. The player's own row shows their current look, whatever the server has stored. If their score
// didn't arrive before the end of the run, they are placed last: they have played, and get the reward of the last
// place.
std::optional<RankList> ListOf(const wire::LeaderboardListItem& item, bool over) {
  if (!item.has_me() && !over) return std::nullopt;
  const auto place = int32_t(item.me().rank());  // 0: the player has none
  const int32_t rank = place > 0 || !over ? place : item.leaderboard_entries_size() + 1;
  const RankPlayerInfo own = OwnRankInfo(rank, int32_t(item.me().score()));
  RankList list;
  for (auto& entry : item.leaderboard_entries()) {
    if (list.own < 0 && int32_t(entry.rank()) == rank) {
      list.own = int32_t(list.rows.size());
      list.rows.push_back(own);
    } else {
      list.rows.push_back(InfoOf(entry));
    }
  }
  if (list.own < 0) {
    list.own = int32_t(list.rows.size());
    list.rows.push_back(own);
  }
  return list;
}

}  // namespace

RankBoard::RankBoard(std::string type, uint32_t count, Callback<RankedRun()> run)
    : type_(std::move(type)), count_(count), run_(std::move(run)) {
  // Another player may have signed in.
  EventDispatcher::Instance().AddEventListener(EventName::LOGIN_SUCCESS, {this, [this](const BaseEvent&) {
                                                                            sent_ = {};
                                                                            knownFor_ = {};
                                                                          }});
}

bool RankBoard::MayUseBoard(const RankedRun& run) const {
  const std::string joined = Joined(type_);
  return joined.empty() || joined == run.id;
}
void RankBoard::Join(const RankedRun& run) const { SetJoined(type_, run.id); }
// Returns true if there is something to send: the player has to leave an earlier board, or has a score that the server
// may not know, for example from before a restart.
bool RankBoard::HasToSend(const RankedRun& run) const {
  if (run.id.empty() || ServerTime::Get().NowMs() >= run.end) return false;
  return !MayUseBoard(run) || ((run.score > 0 || run.joined) && run != sent_);
}

bool RankBoard::IsReady() const {
  Upload();
  const RankedRun run = run_();
  return !run.id.empty() && MayUseBoard(run);
}
void RankBoard::Upload() const {
  if (!sends_ && HasToSend(run_())) Send().Detach();
}
Task<> RankBoard::Send() const {
  sends_ = true;
  for (RankedRun run = run_(); HasToSend(run); run = run_()) {
    bool came = false;
    if (!MayUseBoard(run)) {
      wire::CQuitMultipleLeaderboards quit;
      quit.add_leaderboard_type_list(type_);
      if ((came = bool(co_await APIManager::Instance().Ask(quit)))) Join(run);
    } else {
      wire::CUpdateMultipleLeaderboards update;
      *update.add_data_list() = DataOf(type_, run);
      if ((came = bool(co_await APIManager::Instance().Ask(update)))) Join(run), sent_ = run;
    }
    if (!came) co_await Milliseconds(kAgainMs);
  }
  sends_ = false;
}

bool RankBoard::IsFresh(const RankedRun& run) const {
  const uint64_t now = ServerTime::Get().NowMs();
  const bool over = now >= run.end, wasOver = knownAt_ >= run.end;  // only the final ranks win something
  return known_ && run == knownFor_ && over == wasOver && int64_t(now - knownAt_) < kGoodForMs;
}
Task<std::optional<RankList>> RankBoard::List() {
  const RankedRun run = run_();
  Guard waits;
  if (!run.id.empty() && MayUseBoard(run) && !IsFresh(run)) waits = WaittingView::Hold(float(kAnswerMs / 1000));
  auto list = co_await Peek();
  if (!reached_ || !MayUseBoard(run))
    FlySystem::Instance().ShowTip(LocalizationManager::Instance().GetLocalizedString("UI_foodfes_netwarning"));
  co_return list;
}
Task<std::optional<RankList>> RankBoard::Peek() {
  const RankedRun run = run_();
  if (run.id.empty() || !MayUseBoard(run)) co_return std::nullopt;
  if (IsFresh(run)) co_return known_;
  if (!std::exchange(asks_, true)) {
    asked_ = {};
    GiveUp(asked_).Detach();
    Ask(run, asked_).Detach();
  }
  co_return co_await asked_;
}
Task<> RankBoard::GiveUp(Completion<Answer> answer) {
  co_await Milliseconds(kAnswerMs);
  Complete(answer, std::nullopt, false);
}
Task<> RankBoard::Ask(RankedRun run, Completion<Answer> answer) {
  wire::CListMultipleLeaderboards question;
  auto& query = *question.add_query_list();
  query.set_leaderboard_type(type_);
  query.set_count(count_);
  *query.mutable_update_data() = DataOf(type_, run);
  const auto came = co_await APIManager::Instance().Ask(question);
  if (answer.IsSet()) co_return;  // too late
  const auto item = came->leaderboards().find(type_);
  knownAt_ = ServerTime::Get().NowMs();
  known_ = item == came->leaderboards().end() ? std::nullopt : ListOf(item->second, knownAt_ >= run.end);
  knownFor_ = run;
  if (known_) {
    Join(run);
    sent_ = run;
    id_ = item->second.info().leaderboard_id();
  }
  Complete(answer, known_, bool(came));
}
void RankBoard::Complete(Completion<Answer> answer, Answer list, bool came) {
  if (answer.IsSet()) return;
  reached_ = came;
  asks_ = false;
  answer.Set(std::move(list));
}
