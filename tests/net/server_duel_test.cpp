// Duels on the game's own server.
#include <algorithm>
#include <array>
#include <chrono>
#include <cstdlib>
#include <optional>

#include "net/body.h"
#include "net/network_system.h"
#include "net/protocol/activity.pb.h"
#include "net/protocol/others.pb.h"
#include "net/protocol/pvp_api.pb.h"
#include "net/socket_io.h"
#include "server_fixture.h"

namespace {

// One of two players, each with sessions of their own.
struct Duellist : engine::Object {
  Duellist(const std::string& address, TestAccount& shared, std::string own)
      : address(address), account(shared), token(std::move(own)) {}
  void Open(ESessionType type, const char* path) {
    auto& session = system->CreateSession(type, address, GameServer::kSecret, path);
    session.RegisterPushMsg({this, [this](const wire::CommonServerPushPackage& push) {
                               pushes.push_back(push.type());
                               if (push.type() == "PBattleOver") over.ParseFromString(push.data());
                               if (push.type() == "PMatchSuccess") match.ParseFromString(push.data());
                             }});
  }
  void Update() {
    account.token = token;  // connections open with the current token
    system->Update(0);
  }
  bool Has(const std::string& type) const { return std::ranges::count(pushes, type); }
  std::string address;
  TestAccount& account;
  std::string token;
  engine::Own<NetworkSystem> system = engine::New<NetworkSystem>();
  std::vector<std::string> pushes;
  wire::PMatchSuccess match;
  wire::PBattleOver over;
};

class DuelTest : public ServerTest {
 protected:
  void SetUp() override {
    ServerTest::SetUp();
    if (IsSkipped()) return;
    annId = Login("", "ann");
    annToken = account.token;
    bobId = Login("", "bob");
    bobToken = account.token;
  }
  bool Until(const std::function<bool()>& holds) {
    return RunUntil(holds, [&] { ann->Update(), bob->Update(); });
  }
  // Both games have been started again, and know nothing of what was before.
  void ComeAnew() {
    ann = engine::New<Duellist>(server->Address(), account, annToken);
    bob = engine::New<Duellist>(server->Address(), account, bobToken);
    for (auto* one : {ann.get(), bob.get()}) one->Open(ESessionType::EST_C2Match, "/pvp/match/socket.io/");
  }
  void Match() {
    ComeAnew();
    for (auto* one : {ann.get(), bob.get()}) one->system->Send(ESessionType::EST_C2Match, wire::CStartMatch());
    ASSERT_TRUE(Until([&] { return ann->Has("PMatchSuccess") && bob->Has("PMatchSuccess"); }));
    EXPECT_EQ(ann->match.players_size(), 2);
    EXPECT_EQ(ann->match.level_id(), bob->match.level_id());
  }
  void SayAsLinesBreak(ESessionType type, const Message& word, bool before) {
    const auto are = [&](ESessionState state) {
      return Until([&] {
        return std::ranges::all_of(std::array{ann.get(), bob.get()},
                                   [&](auto* one) { return one->system->GetSession(type)->State() == state; });
      });
    };
    const auto say = [&] {
      for (auto* one : {ann.get(), bob.get()}) one->system->Send(type, word), one->Update();
    };
    ASSERT_TRUE(are(ESessionState::ESS_Connected));
    engine::Step(0.1);  // from now on they may send again
    // Breaks the connections without a frame, in which the games would notice it.
    const std::string drop = "node -e \"require('http').get('" + server->Address() + "/control/drop')\"";
    ASSERT_EQ(std::system(drop.c_str()), 0);
    if (before) say();
    ASSERT_TRUE(are(ESessionState::ESS_DisConnected));
    if (!before) say();
    for (int i = 0; i < 4; ++i) engine::Step(0.3);  // after such a short connection, they wait for a second
  }
  void Send(Duellist& one, const Message& message) { one.system->Send(ESessionType::EST_C2Fight, message); }
  void Enter(Duellist& one) {
    one.system->DestorySession(ESessionType::EST_C2Match);
    one.address = one.match.room_address();
    one.Open(ESessionType::EST_C2Fight, "/socket.io/");
    Send(one, wire::CEnterRoom());
  }
  void Begin() {
    for (auto* side : {ann.get(), bob.get()}) Enter(*side);
    ASSERT_TRUE(Until([&] { return ann->Has("PEnterRoomSuccess") && bob->Has("PEnterRoomSuccess"); }));
    for (auto* side : {ann.get(), bob.get()}) Send(*side, wire::CNotifyResLoadComplete());
    ASSERT_TRUE(Until([&] { return ann->Has("PBattleStart") && bob->Has("PBattleStart"); }));
  }
  void PickAll(Duellist& one) {
    wire::CUploadFrames frames;
    for (int toy = 1; toy <= 54; ++toy) {
      auto& command = *frames.add_frames()->add_cmd_list();
      command.set_cmd_type(wire::COMMAND_TYPE_PICK);
      command.add_params(toy);
    }
    Send(one, frames);
  }
  void Report(Duellist& one, wire::MatchResultType type) {
    wire::CNotifyMatchResult result;
    result.set_result_type(type);
    Send(one, result);
  }
  int64_t Score(uint64_t player) {
    auto board = *Ask<wire::SGetPvpLeaderBoard>(wire::CGetPvpLeaderBoard()).answer;
    for (auto& row : board.entries())
      if (row.leaderboard_entry_id() == std::to_string(player)) return int64_t(row.score());
    return -1;
  }
  uint64_t annId = 0, bobId = 0;
  std::string annToken, bobToken;
  engine::Own<Duellist> ann, bob;
};

TEST_F(DuelTest, SurvivesBrokenConnections) {
  Match();
  // Ann lays out the board before Bob is there.
  Enter(*ann);
  Send(*ann, wire::CSyncLayoutInfo());
  ASSERT_TRUE(Until([&] { return ann->Has("PEnterRoomSuccess"); }));
  Enter(*bob);
  ASSERT_TRUE(Until([&] { return bob->Has("PSyncLayoutInfo"); }));
  EXPECT_EQ(std::ranges::find(bob->pushes, "PMatchSuccess")[1], "PEnterRoomSuccess");
  for (auto* one : {ann.get(), bob.get()}) Send(*one, wire::CNotifyResLoadComplete());
  ASSERT_TRUE(Until([&] { return ann->Has("PBattleStart") && bob->Has("PBattleStart"); }));
  wire::CUploadFrames frames;
  frames.add_frames()->add_cmd_list()->add_params(7);
  Send(*ann, frames);
  ASSERT_TRUE(Until([&] { return bob->Has("PFrameDataSync"); }));

  // Both connections break during the duel. What is sent in the meantime still arrives, exactly once.
  server->Control("drop");
  Send(*ann, frames);
  auto gone = [](Duellist& one) {
    return one.system->GetSession(ESessionType::EST_C2Fight)->State() == ESessionState::ESS_DisConnected;
  };
  ASSERT_TRUE(Until([&] { return gone(*ann) && gone(*bob); }));
  for (int i = 0; i < 4; ++i) engine::Step(0.3);  // after such a short connection, they wait for a second
  ASSERT_TRUE(Until([&] { return std::ranges::count(bob->pushes, "PFrameDataSync") == 2; }));
  PickAll(*ann);
  Report(*ann, wire::RESULT_TYPE_CLEAR);
  ASSERT_TRUE(Until([&] { return ann->Has("PBattleOver") && bob->Has("PBattleOver"); }));
  EXPECT_EQ(bob->over.winner_id(), annId);
  EXPECT_EQ(std::ranges::count(bob->pushes, "PFrameDataSync"), 3);
}

// The server still knows the sessions of the last search, which both players have cancelled.
TEST_F(DuelTest, IsFoundEvenIfTheConnectionBreaksAtTheStart) {
  for (bool said : {false, true}) {
    SCOPED_TRACE(said ? "lost on its way" : "not said yet");
    Match();
    for (auto* one : {ann.get(), bob.get()}) one->system->Send(ESessionType::EST_C2Match, wire::CCancelMatch());
    int frames = 0;
    Until([&] { return ++frames > 100; });
    ComeAnew();
    SayAsLinesBreak(ESessionType::EST_C2Match, wire::CStartMatch(), said);
    ASSERT_TRUE(Until([&] { return ann->Has("PMatchSuccess") && bob->Has("PMatchSuccess"); }));
    for (auto* side : {ann.get(), bob.get()}) Enter(*side);
    EXPECT_TRUE(Until([&] { return ann->Has("PEnterRoomSuccess") && bob->Has("PEnterRoomSuccess"); }));
  }
}

// The server still knows the sessions of the last duel.
TEST_F(DuelTest, StartsAnewEvenIfItsFirstMessagesAreLost) {
  Match();
  Begin();
  Send(*ann, wire::CLeaveRoom());
  ASSERT_TRUE(Until([&] { return bob->Has("PBattleOver"); }));
  ComeAnew();
  SayAsLinesBreak(ESessionType::EST_C2Match, wire::CStartMatch(), true);
  ASSERT_TRUE(Until([&] { return ann->Has("PMatchSuccess") && bob->Has("PMatchSuccess"); }));
  for (auto* one : {ann.get(), bob.get()}) {
    one->system->DestorySession(ESessionType::EST_C2Match);
    one->Open(ESessionType::EST_C2Fight, "/socket.io/");
  }
  SayAsLinesBreak(ESessionType::EST_C2Fight, wire::CEnterRoom(), true);
  ASSERT_TRUE(Until([&] { return ann->Has("PEnterRoomSuccess") && bob->Has("PEnterRoomSuccess"); }));
  EXPECT_FALSE(ann->Has("PBattleOver") || bob->Has("PBattleOver"));
}

// Bob's game was killed before it could report that Bob had left, and the next duel is over before Bob enters it.
TEST_F(DuelTest, EnteringADeletedDuelReportsNoOldResult) {
  Match();
  Begin();
  Send(*ann, wire::CLeaveRoom());
  ASSERT_TRUE(Until([&] { return bob->Has("PBattleOver"); }));
  Match();
  bob->system->Send(ESessionType::EST_C2Match, wire::CCancelMatch());
  int frames = 0;
  Until([&] { return ++frames > 100; });
  Enter(*bob);
  ASSERT_TRUE(Until([&] { return bob->Has("PRoomDeleted"); }));
  EXPECT_FALSE(bob->Has("PBattleOver"));
}

TEST_F(DuelTest, EndsWhenTheServerRestarts) {
  Match();
  for (auto* side : {ann.get(), bob.get()}) Enter(*side);
  ASSERT_TRUE(Until([&] { return ann->Has("PEnterRoomSuccess") && bob->Has("PEnterRoomSuccess"); }));
  server->Stop();
  server->Start();
  for (int i = 0; i < 4; ++i) engine::Step(0.3);
  EXPECT_TRUE(Until([&] { return ann->Has("PRoomDeleted") && bob->Has("PRoomDeleted"); }));
}

// A player whose board is full may watch the other one, who still has to clear theirs.
TEST_F(DuelTest, IsWonByAClearedBoardOrAForfeit) {
  struct {
    const char* how;
    std::vector<wire::MatchResultType> anns;
    bool annLeaves;
    wire::MatchResultType bobs;
    bool bobWins;
  } cases[] = {
      {"Ann's board is full, Bob clears his", {wire::RESULT_TYPE_FULL}, false, wire::RESULT_TYPE_CLEAR, true},
      {"both boards are full", {wire::RESULT_TYPE_FULL}, false, wire::RESULT_TYPE_FULL, false},
      {"the time is over",
       {wire::RESULT_TYPE_FULL, wire::RESULT_TYPE_TIME_OUT},
       true,
       wire::RESULT_TYPE_TIME_OUT,
       false},
      {"Ann gives up", {}, true, wire::RESULT_TYPE_UNKNOW, true},
  };
  int64_t wins = 0;
  for (auto& one : cases) {
    SCOPED_TRACE(one.how);
    Match();
    Begin();
    for (auto result : one.anns) Report(*ann, result);
    if (one.annLeaves) Send(*ann, wire::CLeaveRoom());
    ASSERT_TRUE(Until([&] { return bob->Has("PPlayerStateChange"); }));
    if (one.bobs) {
      EXPECT_FALSE(bob->Has("PBattleOver"));
      if (one.bobWins) PickAll(*bob);
      Report(*bob, one.bobs);
    }
    ASSERT_TRUE(Until([&] { return bob->Has("PBattleOver"); }));
    EXPECT_EQ(bob->over.winner_id(), one.bobWins ? bobId : 0);
    wins = one.bobWins ? wins + 1 : std::max<int64_t>(wins - 1, 0);
    EXPECT_EQ(Score(bobId), wins);
    EXPECT_EQ(Score(annId), 0);
  }
}

// A player who has lost and only watches may put the phone away for longer than a connection may be down.
TEST_F(DuelTest, LoserSeesTheEndAfterALongDisconnection) {
  using Clock = std::chrono::steady_clock;
  constexpr auto kAway = std::chrono::milliseconds(3500);  // 35 seconds for the server, which allows 30
  for (const char* name : {"GAME_CLOCK", "GAME_CLOCK_FROM"}) setenv(name, "0", 1);
  setenv("GAME_PACE", "10", 1);
  setenv("NODE_OPTIONS", "--require=./tests/wander/fast_clock.js", 1);
  ServerTest::Begin("--robots 9");
  unsetenv("NODE_OPTIONS");
  Login("", "ann");
  annToken = account.token;
  bobId = Login("", "bob");
  bobToken = account.token;
  Match();
  Begin();
  const auto changes = [&] { return std::ranges::count(bob->pushes, "PPlayerStateChange"); };
  const auto before = changes();
  Report(*ann, wire::RESULT_TYPE_FULL);
  ASSERT_TRUE(Until([&] { return changes() > before; }));
  server->Control("drop");
  for (int i = 0; i < 4; ++i) engine::Step(0.3);  // after such a short connection, they wait for a second
  const auto dropped = Clock::now();
  RunUntil([&] { return Clock::now() - dropped > kAway; }, [&] { bob->Update(); });
  int frames = 0;
  Until([&] { return ++frames > 100; });
  PickAll(*bob);
  Report(*bob, wire::RESULT_TYPE_CLEAR);
  EXPECT_TRUE(Until([&] { return ann->Has("PFrameDataSync") && ann->Has("PBattleOver"); }));
  EXPECT_EQ(ann->over.winner_id(), bobId);
}

TEST_F(DuelTest, IgnoresClaimedWinsWithoutAClearedBoard) {
  Match();
  for (auto* side : {ann.get(), bob.get()}) Enter(*side);
  ASSERT_TRUE(Until([&] { return ann->Has("PEnterRoomSuccess") && bob->Has("PEnterRoomSuccess"); }));
  PickAll(*ann);
  Report(*ann, wire::RESULT_TYPE_CLEAR);  // nobody has a board yet
  for (auto* side : {ann.get(), bob.get()}) Send(*side, wire::CNotifyResLoadComplete());
  ASSERT_TRUE(Until([&] { return ann->Has("PBattleStart") && bob->Has("PBattleStart"); }));
  Report(*bob, wire::RESULT_TYPE_CLEAR);  // Bob has picked nothing
  Send(*bob, wire::CSyncLayoutInfo());
  ASSERT_TRUE(Until([&] { return ann->Has("PSyncLayoutInfo"); }));
  EXPECT_FALSE(ann->Has("PBattleOver"));
  Report(*ann, wire::RESULT_TYPE_CLEAR);
  ASSERT_TRUE(Until([&] { return bob->Has("PBattleOver"); }));
  EXPECT_EQ(bob->over.winner_id(), annId);
}

// Ann gives up at the moment when she is matched. That counts as leaving, so Bob needn't wait for her.
TEST_F(DuelTest, IsWonWhenTheOpponentNeverEnters) {
  Match();
  ann->system->Send(ESessionType::EST_C2Match, wire::CCancelMatch());
  for (int i = 0; i < 20; ++i) ann->Update(), engine::Step(0.02);
  Enter(*bob);
  ASSERT_TRUE(Until([&] { return bob->Has("PBattleOver"); }));
  EXPECT_EQ(bob->over.winner_id(), bobId);
  EXPECT_EQ(Score(annId), -1) << "Ann must not be ranked for a duel that she never entered";
  Send(*bob, wire::CLeaveRoom());
  Report(*bob, wire::RESULT_TYPE_CLEAR);  // to a room that is gone
  EXPECT_TRUE(Until([&] { return bob->Has("PRoomDeleted"); }));
}

// Ann doesn't enter the duel, or enters only after Bob has given up waiting. Bob's game has refunded the duel's price.
TEST_F(DuelTest, WaitingInVainCostsNoPoint) {
  int64_t wins = 0;
  for (bool comes : {false, true}) {
    Match();
    Begin();
    Send(*ann, wire::CLeaveRoom());
    ASSERT_TRUE(Until([&] { return bob->Has("PBattleOver"); }));
    EXPECT_EQ(Score(bobId), ++wins);
    Match();
    Enter(*bob);
    ASSERT_TRUE(Until([&] { return bob->Has("PEnterRoomSuccess"); }));
    Send(*bob, wire::CLeaveRoom());
    int frames = 0;
    Until([&] { return ++frames > 100; });
    if (comes)
      Enter(*ann);
    else
      ann->system->Send(ESessionType::EST_C2Match, wire::CCancelMatch());
    Until([&] { return ++frames > 200; });
    EXPECT_EQ(ann->over.winner_id() == annId, comes);
    EXPECT_EQ(Score(bobId), wins);
  }
}

// A player who lets a ready opponent wait until that one gives up still has to get ready.
TEST_F(DuelTest, IsNotWonBeforeThePlayerIsReady) {
  Match();
  for (auto* side : {ann.get(), bob.get()}) Enter(*side);
  ASSERT_TRUE(Until([&] { return ann->Has("PEnterRoomSuccess") && bob->Has("PEnterRoomSuccess"); }));
  Send(*ann, wire::CNotifyResLoadComplete());
  Send(*ann, wire::CLeaveRoom());
  ASSERT_TRUE(Until([&] { return bob->Has("PPlayerStateChange"); }));
  int frames = 0;
  Until([&] { return ++frames > 100; });
  EXPECT_FALSE(bob->Has("PBattleOver"));
  Send(*bob, wire::CNotifyResLoadComplete());
  ASSERT_TRUE(Until([&] { return bob->Has("PBattleOver"); }));
  EXPECT_EQ(bob->over.winner_id(), bobId);
}

// Players mustn't hear of a result that a crash could take back.
TEST_F(DuelTest, DoesNotCountIfItsResultCannotBeSaved) {
  Match();
  Begin();
  server->FillDisk(true);
  Send(*ann, wire::CLeaveRoom());
  EXPECT_TRUE(Until([&] { return bob->Has("PRoomDeleted"); }));
  server->FillDisk(false);
  EXPECT_FALSE(bob->Has("PBattleOver"));
  EXPECT_EQ(Score(bobId), 0);
}

// Whatever count a client claims to have reached, the server must go on for everybody.
TEST_F(ServerTest, SurvivesWrongPushCounts) {
  Login();
  auto line = OpenSocket({.address = server->Address() + "/socket.io/", .query = {{"x-token", account.token}}});
  ASSERT_TRUE(Until([&] { return line->Connected(); }));
  for (int count : {5, 3, INT32_MAX, 0, -1, INT32_MIN}) {
    wire::CRoomReconnect ask;
    ask.set_max_server_sn(count);
    int answers = 0;
    line->Emit("CRoomReconnect", SealBody(ask.SerializeAsString(), false, GameServer::kSecret).bytes, false,
               {caller.get(), [&](const SocketPacket&) { ++answers; }});
    EXPECT_TRUE(Until([&] { return answers > 0; })) << count;
    wire::CRoomProtocolEntry batch;  // nobody is in a room: answered with a push
    auto* package = batch.add_packages();
    package->set_client_sn(0);
    package->set_protocol("CEnterRoom");
    line->Emit("CRoomProtocolEntry", SealBody(batch.SerializeAsString(), false, GameServer::kSecret).bytes, false);
  }
  EXPECT_EQ(Ask<wire::SHeartBeat>(wire::CHeartBeat()).code, 0);
}

TEST_F(ServerTest, FindsARobotWhenNobodyElsePlays) {
  Begin("--robots 0.1");
  Login();
  auto ann = engine::New<Duellist>(server->Address(), account, account.token);
  ann->Open(ESessionType::EST_C2Match, "/pvp/match/socket.io/");
  wire::CStartMatch start;
  start.set_no_robot(true);
  ann->system->Send(ESessionType::EST_C2Match, start);
  int frames = 0;
  RunUntil([&] { return ++frames > 200; }, [&] { ann->Update(); });
  EXPECT_FALSE(ann->Has("PMatchSuccess"));
  ann->system->Send(ESessionType::EST_C2Match, wire::CStartMatch());
  EXPECT_TRUE(RunUntil([&] { return ann->Has("PMatchSuccess"); }, [&] { ann->Update(); }));
  EXPECT_TRUE(ann->match.is_robot());
  EXPECT_GT(ann->match.level_id(), 100);  // as the layouts are numbered
  EXPECT_NE(ann->match.robot_name(), "");
  EXPECT_EQ(ann->match.robot_difficulty(), 1);
}

TEST_F(ServerTest, FindsNoRobotAfterThePlayerHasLeft) {
  Begin("--robots 2");  // a busy machine needs a while for a hundred frames
  const uint64_t id = Login();
  auto ann = engine::New<Duellist>(server->Address(), account, account.token);
  ann->Open(ESessionType::EST_C2Match, "/pvp/match/socket.io/");
  ann->system->Send(ESessionType::EST_C2Match, wire::CStartMatch());
  int frames = 0;
  RunUntil([&] { return ++frames > 100; }, [&] { ann->Update(); });
  ann->system->DestorySession(ESessionType::EST_C2Match);
  RunUntil([&] { return ++frames > 2500; });
  wire::CUpdatePvpLeaderBoard tell;
  tell.add_updates()->set_player_id(id);
  tell.mutable_updates(0)->set_is_win(true);
  EXPECT_EQ(Ask<wire::SUpdatePvpLeaderBoard>(tell).code, 0);
  auto board = *Ask<wire::SGetPvpLeaderBoard>(wire::CGetPvpLeaderBoard()).answer;
  for (auto& row : board.entries())
    EXPECT_NE(row.leaderboard_entry_id(), std::to_string(id)) << "a result without a duel must not count";
}

// Duels against robots, whose results are reported by the player's device.
class RobotDuelTest : public ServerTest {
 protected:
  void Enter() {
    id = Login();
    ann = engine::New<Duellist>(server->Address(), account, account.token);
    ann->Open(ESessionType::EST_C2Match, "/pvp/match/socket.io/");
  }
  void Match(int32_t streak = 0) {
    auto found = [&] { return std::ranges::count(ann->pushes, "PMatchSuccess"); };
    wire::CStartMatch start;
    start.set_win_count(streak);
    ann->system->Send(ESessionType::EST_C2Match, start);
    EXPECT_TRUE(RunUntil([&, next = found() + 1] { return found() == next; }, [&] { ann->Update(); }));
  }
  void Tell(bool won, int times = 1) {
    wire::CUpdatePvpLeaderBoard ask;
    for (int i = 0; i < times; ++i) {
      ask.add_updates()->set_player_id(id);
      ask.mutable_updates(i)->set_is_win(won);
    }
    for (int i = 0; i < 2; ++i) EXPECT_EQ(Ask<wire::SUpdatePvpLeaderBoard>(ask).code, 0);
  }
  // The player's points, and those of the others from the first place on.
  struct Board {
    int64_t own = -1;
    std::vector<int64_t> others;
  };
  Board Ranks(const std::string& run = "") {
    wire::CGetPvpLeaderBoard ask;
    ask.set_activity_id(run);
    Board board;
    const auto answer = *Ask<wire::SGetPvpLeaderBoard>(ask).answer;
    for (auto& row : answer.entries())
      if (row.leaderboard_entry_id() == std::to_string(id))
        board.own = int64_t(row.score());
      else
        board.others.push_back(int64_t(row.score()));
    return board;
  }
  uint64_t id = 0;
  engine::Own<Duellist> ann;
};

// An abandoned duel counts as lost. Reporting a result again changes nothing.
TEST_F(RobotDuelTest, EachResultCountsOnce) {
  Begin("--robots 0.1");
  Enter();
  Tell(true, 1000);
  EXPECT_EQ(Ranks().own, -1) << "a result without a duel must not count";
  for (int duel = 0; duel < 3; ++duel) Match(), Tell(true, 2);
  EXPECT_EQ(Ranks().own, 3);
  Match();
  Match();
  EXPECT_EQ(Ranks().own, 2) << "an abandoned duel counts as lost";
  Tell(false);
  EXPECT_EQ(Ranks().own, 1);
}

// The others' scores grow with the event's time, not with the player's wins, and stand still after its end. A player
// who plays a lot is first.
TEST_F(RobotDuelTest, RivalsGainPointsWithTimeNotWithThePlayersWins) {
  constexpr int64_t kHour = 3600'000;
  const struct {
    const char* who;
    int winsADay;
    size_t least, most;  // others ahead of the player at the end
  } players[] = {{"eager", 7, 0, 0}, {"regular", 4, 1, 8}, {"lazy", 1, 10, 30}};
  for (auto& [who, winsADay, least, most] : players) {
    SCOPED_TRACE(who);
    own = nullptr;
    Begin("--robots 0.01", "server/calendar");
    auto goOn = [&](int64_t ms) { server->Control("clock?ms=" + std::to_string(ms)), Enter(); };
    std::optional<wire::Activity> event;
    while (!event) {
      goOn(12 * kHour);
      const auto list = *Ask<wire::SGetActivities>(wire::CGetActivities()).answer;
      for (auto& one : list.activities())
        if (one.activity_type() == "OPS_EVENT_TYPE_PVP") event = one;
    }
    auto goTo = [&](int64_t ms) { goOn(ms - int64_t(Ask<wire::SHeartBeat>(wire::CHeartBeat()).answer->timestamp())); };
    int64_t best = 0;
    for (int hour : {11, 35, 59}) {
      goTo(int64_t(event->start_time()) + hour * kHour);
      const auto before = Ranks(event->activity_id()).others;
      EXPECT_GT(before.at(0), best + 20) << "at hour " << hour;
      best = before[0];
      for (int win = 0; win < winsADay; ++win) Match(win), Tell(true);
      EXPECT_NEAR(Ranks(event->activity_id()).others.at(0), best, 1) << "at hour " << hour;
    }
    goTo(int64_t(event->end_time()));
    const auto last = Ranks(event->activity_id());
    goOn(12 * kHour);
    EXPECT_EQ(Ranks(event->activity_id()).others, last.others);
    const auto ahead = size_t(std::ranges::count_if(last.others, [&](int64_t score) { return score > last.own; }));
    EXPECT_TRUE(least <= ahead && ahead <= most) << ahead;
  }
}

}  // namespace
