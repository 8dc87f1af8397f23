#include <gtest/gtest.h>

#include "core/game.h"
#include "core/services/server_time_service.h"
#include "net/protocol/leaderboard_api.pb.h"
#include "social/ranks/rank_board.h"
#include "social/ranks/rank_view.h"
#include "social/ranks/robot_board.h"
#include "storage/common.h"
#include "storage/event_races.h"
#include "storage/storage_manager.h"
#include "storage/team.h"
#include "tests/play/player.h"
#include "ui/popup.h"

using namespace engine;

namespace {

struct Prize {
  std::vector<int32_t> Ranking;
  int32_t BoxType = 0;
  std::vector<int32_t> RewardId, RewardCnt;
};
const std::vector<Prize> kPrizes = {{{1}, 1, {1, 101}, {500, 2}}, {{2, 3}, 2, {1}, {200}}, {{4, 50}, 3, {1}, {50}}};

// One board on a server that may be silent.
struct Boards {
  std::string run;  // the run on whose board the player is
  int32_t score = 0;
  int lists = 0, updates = 0, quits = 0, others = 30;
  bool answers = true, knowsPlayer = true, namesPlaceless = false;
  int Say() const { return answers ? 0 : 1; }
  std::vector<ServerAnswer> Answers() {
    return {
        ::Answers<wire::CQuitMultipleLeaderboards, wire::SQuitMultipleLeaderboards>(
            [this](auto&, auto&) { return ++quits, answers ? (run.clear(), 0) : 1; }),
        ::Answers<wire::CUpdateMultipleLeaderboards, wire::SUpdateMultipleLeaderboards>(
            [this](auto& ask, auto&) { return ++updates, answers ? (Count(ask.data_list(0)), 0) : 1; }),
        ::Answers<wire::CListMultipleLeaderboards, wire::SListMultipleLeaderboards>([this](auto& ask, auto& answer) {
          ++lists;
          if (answers) List(ask.query_list(0), (*answer.mutable_leaderboards())["casd"]);
          return Say();
        })};
  }
  void Count(const wire::LeaderboardData& data) {
    const std::string to = data.unique_args().at("ActivityId");
    EXPECT_TRUE(run.empty() || run == to) << "the player must first leave the board of " << run;
    run = to;
    score = std::stoi(data.score());
  }
  void List(const wire::LeaderboardQueryItem& query, wire::LeaderboardListItem& list) {
    Count(query.update_data());
    uint64_t rank = 0;
    auto add = [&](wire::LeaderboardEntry& entry, int32_t points, std::string extra) {
      entry.set_rank(rank);
      entry.set_score(uint64_t(points));
      entry.set_extra(std::move(extra));
    };
    for (int i = 0; i <= others; ++i) {
      ++rank;
      const int32_t points = 100 - 3 * i;
      const bool own = points <= score && !list.has_me();
      if (own && knowsPlayer) add(*list.mutable_me(), score, "");
      if (rank <= query.count())
        add(*list.add_leaderboard_entries(), own ? score : points,
            i == 1 ? "{damaged" : R"({"name":"Rival)" + std::to_string(i) + R"(","avatar":0,"badge":0})");
    }
    if (namesPlaceless) list.mutable_me();
  }
};

struct RanksWindow : UIPopup {
  static constexpr Address<RanksWindow> kAddress{"Sample/Ranks"};
  Ref<CommonRankView> list;
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    list = AddChildView<CommonRankView>(SceneObject()->Find("Root/Ranks"), param);
    list->SetLook(BandedRankLookOf(kPrizes, "UIIconAllAtlas/bell"));
  }
};

struct OwnWindow : UIPopup {
  static constexpr Address<OwnWindow> kAddress{"Sample/Ranks"};
};

using Answer = std::shared_ptr<std::optional<RankList>>;
Task<> Ask(Ref<RankSource> ranks, Answer to) {
  auto list = co_await ranks->List();
  *to = std::move(list);
}

struct Ranks : testing::Test {
  Boards server;
  Player player{{.save =
                     [] {
                       GetStorage<StorageCommon>().playerId = 9;
                       GetStorage<StorageTeam>().playerName = "Myself";
                     },
                 .answers = server.Answers()}};
  struct Event : Object {
    RankedRun run{"casd-7", ServerTime::Get().NowMs() + 3600000, 0};
    RankBoard ranks{"casd", 20, {this, [this] { return run; }}};
  };
  Own<Event> event = New<Event>();
  RankBoard& ranks = event->ranks;

  std::optional<RankList> List() {
    auto answer = std::make_shared<std::optional<RankList>>();
    auto asks = Ask(&ranks, answer);
    player.Waits([&] { return asks.Done(); });
    return *answer;
  }
};

}  // namespace

TEST_F(Ranks, OlderBoardIsLeftBeforeTheScoreIsUploaded) {
  HistoryData().rankId.Set("casd", "casd-6");
  server.run = "casd-6";
  server.answers = false;
  event->run.score = 5;
  for (int i = 0; i < 3; ++i) EXPECT_FALSE(ranks.IsReady()), player.Play(1);
  EXPECT_EQ(server.quits, 1) << "only one request may run at a time";
  server.answers = true;
  EXPECT_TRUE(player.Waits([&] { return ranks.IsReady(); }, 15));
  EXPECT_TRUE(player.Waits([&] { return server.score == 5; }));
  EXPECT_EQ(server.run, "casd-7");

  server.answers = false;
  event->run.score = 8;
  ranks.Upload();
  player.Play(1);
  server.answers = true;
  event->run.score = 9;
  EXPECT_TRUE(player.Waits([&] { return server.score == 9; }, 15))
      << "a lost score must be sent again, with the points won since then";
  const int sent = server.updates;
  player.Play(30);
  EXPECT_EQ(server.updates, sent);
  event->run.end = ServerTime::Get().NowMs();
  event->run.score = 20;
  ranks.Upload();
  player.Play(15);
  EXPECT_EQ(server.score, 9) << "no score may be sent after the run's end";
}

TEST_F(Ranks, AnswerIsReusedForAMinuteUnlessTheScoreChanges) {
  event->run.score = 90;
  auto one = ranks.List(), two = ranks.List();
  ASSERT_TRUE(player.Waits([&] { return one.Done() && two.Done(); }));
  EXPECT_EQ(server.lists, 1);
  const auto list = List();
  ASSERT_TRUE(list);
  EXPECT_EQ(server.lists, 1);
  EXPECT_EQ(list->Own().rank, 5);
  EXPECT_EQ(list->Own().name, "Myself");
  EXPECT_EQ(list->rows[0].name, "Rival0");
  EXPECT_EQ(list->rows[1].name, "player0") << "a damaged entry must get a default name";
  event->run.score = 99;
  EXPECT_EQ(List()->Own().rank, 2);
  player.Play(61);
  List();
  EXPECT_EQ(server.lists, 3);

  event->run.score = 10;  // behind those that are listed
  const auto behind = List();
  EXPECT_EQ(behind->rows.size(), 21u);
  EXPECT_EQ(behind->own, 20);
  EXPECT_EQ(behind->Own().rank, 31);

  server.knowsPlayer = false;
  event->run.score = 11;
  EXPECT_FALSE(List());
  event->run.end = ServerTime::Get().NowMs();
  const auto late = List();
  ASSERT_TRUE(late) << "the list must be shown even if the player's score came too late";
  EXPECT_EQ(late->own, 20);
  EXPECT_EQ(late->Own().rank, 21) << "a player without a place must be ranked behind the listed ones";
  server.namesPlaceless = true;
  event->run.score = 13;
  EXPECT_EQ(List()->Own().rank, 21);
  server.answers = false;
  event->run.score = 12;
  EXPECT_FALSE(List());
}

struct Room : IFsmState {
  FsmStateType type;
  explicit Room(FsmStateType t) : type(t) {}
  FsmStateType Type() const override { return type; }
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam>) override { co_return true; }
};
struct SlowRanks : RankSource {
  Task<std::optional<RankList>> List() override {
    co_await Seconds(10);
    co_return Ranked(OwnRankInfo(1, 5), {});
  }
};
TEST_F(Ranks, ThatArriveLateDoNotOpenOverALevel) {
  auto& modes = Main::Game()->Fsm();
  for (auto type : {FsmStateType::Decoration, FsmStateType::TripleMatch}) modes.RigsterState(type, New<Room>(type));
  modes.ChangeState(FsmStateType::Decoration);
  player.Play(3);
  ASSERT_TRUE(Main::Game()->IsInDecoration());
  auto slow = New<SlowRanks>();
  auto views = UIViewSystem::Instance();
  slow->Open<RanksWindow>().Detach();
  player.Play(12);
  EXPECT_TRUE(views->Get<RanksWindow>());
  views->Close(kViewKind<RanksWindow>);
  slow->Open<RanksWindow>().Detach();
  modes.ChangeState(FsmStateType::TripleMatch);
  player.Play(12);
  EXPECT_FALSE(Main::Game()->IsInDecoration());
  EXPECT_FALSE(views->Get<RanksWindow>());
}

// The lobby shows these by itself. The player hasn't asked for ranks, and needn't be told that there are none.
TEST_F(Ranks, OpenedByTheLobbyShowNoErrors) {
  const auto complains = [&] { return player.Sees("The rankings can't be reached right now. Please try again."); };
  server.answers = false;
  bool over = false;
  ranks.Open<RanksWindow>(LobbyTurn([&] { over = true; })).Detach();
  EXPECT_FALSE(player.Waits([&] { return complains() || player.Sees("UIWaiting(Clone)"); }, 6));
  EXPECT_TRUE(over) << "the lobby's next window must have its turn";
  ranks.Open<RanksWindow>().Detach();
  EXPECT_TRUE(player.Waits(complains, 6));

  server.answers = true;
  auto slow = New<SlowRanks>();
  slow->Open<RanksWindow>(LobbyTurn([] {})).Detach();
  UIViewSystem::Instance()->Open<OwnWindow>();
  player.Play(12);
  EXPECT_FALSE(UIViewSystem::Instance()->Get<RanksWindow>())
      << "a late list must not cover a window that the player has opened";
}

TEST_F(Ranks, WindowAlwaysShowsThePlayersRow) {
  event->run.score = 58;
  ranks.Open<RanksWindow>().Detach();
  ASSERT_TRUE(player.Waits([] { return bool(UIViewSystem::Instance()->Get<RanksWindow>()); }));
  player.Play(1);
  player.Picture("ranks");
  EXPECT_TRUE(player.Sees("Myself")) << "the player's row must be pinned to the lower edge";
  EXPECT_TRUE(player.Sees("3+")) << "the pinned row must show the player's place as a band";
  EXPECT_TRUE(player.Sees("5"));
  player.Tap("BoxButton");
  player.Play(0.5);
  player.Picture("ranks_box");
  EXPECT_TRUE(player.Sees("500"));
  player.Drag("Root/Ranks/List", {0, 900});
  player.Play(1);
  EXPECT_FALSE(player.Sees("500"));
  EXPECT_TRUE(player.Sees("Myself"));
  EXPECT_TRUE(player.Sees("15")) << "the player's own row must be in the list";
  EXPECT_FALSE(player.Sees("3+"));
  player.Picture("ranks_end");
}

TEST_F(Ranks, WindowShowsHowThePlayerRises) {
  auto ranked = [](int32_t score) {
    std::vector<RankPlayerInfo> rivals;
    for (int32_t i = 1; i <= 12; ++i) rivals.push_back({{"Rival"}, 0, 130 - 10 * i});
    return Ranked(OwnRankInfo(0, score), std::move(rivals));
  };
  auto param = std::make_shared<RankViewParams>();
  param->ranks = ranked(25);
  auto list = UIViewSystem::Instance()->Open<RanksWindow>(param)->list;
  player.Play(1);
  auto row = list->ShowOwn();
  std::vector<std::string> shown;
  for (auto travel = list->Travel(ranked(65)); !travel.Done(); player.Play(0.05)) {
    const std::string rank = *row->Find<Label>("Rank")->text;
    if (shown.empty() || shown.back() != rank) shown.push_back(rank);
  }
  EXPECT_EQ(shown, (std::vector<std::string>{"11", "10", "9", "8", "7"}));

  list->SetRanks(ranked(105));
  player.Play(0.1);
  const Ref<Node> place = list->SceneObject()->FindDeep("First"), head = place->Find("Head"), podium = place->Parent();
  auto travel = list->Travel(ranked(125));
  player.Play(0.3);
  player.Picture("ranks_podium");
  EXPECT_FALSE(head->Active());
  EXPECT_GT(podium->Child(podium->ChildCount() - 1)->WorldPosition().x, head->WorldPosition().x + 1)
      << "the player's head must come from the third place";
  player.Play(0.5);
  EXPECT_TRUE(travel.Done());
  EXPECT_TRUE(head->Active());
}

TEST_F(Ranks, WindowGrowsWithItsRowsUpToTheScreen) {
  auto open = [&](int32_t others) {
    auto param = std::make_shared<RankViewParams>();
    std::vector<RankPlayerInfo> rivals(size_t(others), {{"Rival"}, 0, 7});
    param->ranks = Ranked(OwnRankInfo(0, 9), std::move(rivals));
    auto window = UIViewSystem::Instance()->Open<RanksWindow>(param);
    player.Play(1);
    const float high = RectOf(window->SceneObject()->Find("Root")).Size().y;
    EXPECT_TRUE(player.Sees("Myself"));
    EXPECT_EQ(window->list->ShowOwn()->Name(), "First");
    UIViewSystem::Instance()->Close(kViewKind<RanksWindow>);
    player.Play(1);
    return high;
  };
  const float alone = open(0), few = open(4), many = open(40), more = open(60);
  EXPECT_EQ(few - alone, 2 * 130) << "two players must be listed below the podium";
  EXPECT_GT(many, few + 300);
  EXPECT_EQ(more, many) << "the window must not grow beyond the screen";
}

TEST(RankLook, ShowsPlacesWithoutPrizesAsBands) {
  RankLook look;
  look.bands = {10, 50, 100, 500};
  look.lastPlace = 10;
  for (auto [rank, text] : std::initializer_list<std::pair<int32_t, const char*>>{
           {8, "8"}, {30, "10-50"}, {73, "50-100"}, {500, "100-500"}, {600, "500+"}})
    EXPECT_EQ(look.RankText(rank), text);
  look.bands = {10, 11, 12, 100};
  look.lastPlace = 5;
  EXPECT_EQ(look.RankText(11), "11-12");
  EXPECT_EQ(look.RankText(12), "12-100");
}

TEST_F(Ranks, RobotsStayForARunAndAreReplacedInTheNext) {
  struct Marbles : Object {
    RankedRun run{"marbles-1", 0, 7};
    int seeded = 0;
    RobotBoard ranks{
        "MarblesActivity", 20, {this, [this] { return run; }}, {this, &Marbles::Seed}, {this, &Marbles::Raise}};
    void Seed(StorageRobotRankData& board) {
      ++seeded;
      for (auto robot : board.robotInfos) robot->score = 5;
    }
    void Raise(StorageRobotRankData& board) { ++board.robotInfos[3]->score; }
  };
  auto marbles = New<Marbles>();
  auto list = [&] {
    auto answer = std::make_shared<std::optional<RankList>>();
    Ask(&marbles->ranks, answer).Detach();
    return **answer;
  };
  EXPECT_EQ(list().Own().rank, 1);
  EXPECT_EQ(list().Own().rank, 1) << "the player must be first among equal scores";
  const auto first = list();
  EXPECT_EQ(first.Own().rank, 2);
  EXPECT_EQ(first.rows.size(), 21u);
  EXPECT_EQ(marbles->seeded, 1);
  marbles->run.id = "marbles-2";
  EXPECT_EQ(list().Own().rank, 1);
  EXPECT_EQ(marbles->seeded, 2);
}
