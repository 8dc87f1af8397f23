// Tests what can go wrong with a single request, without the game's own server.
#include <gtest/gtest.h>

#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "net/body.h"
#include "net/protocol/others.pb.h"
#include "net/protocol/profile.pb.h"
#include "net_fixture.h"
#include "tests/engine/net/loopback_server.h"

namespace {

constexpr const char* kSecret = "secret";

std::string Reply(const std::string& head, const std::string& body = "") {
  return "HTTP/1.1 " + head + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

class RequestTest : public testing::Test {
 protected:
  Outcome<wire::SHeartBeat> Ask() {
    auto outcome = caller->Send<wire::CHeartBeat, wire::SHeartBeat>(*api, {});
    RunUntil([&] { return outcome->calls > 0; }, [&] { api->Update(0); });
    return *outcome;
  }
  std::string answer, seen;
  LoopbackServer server{[this](const std::string& request) { return seen = request, answer; }};
  TestAccount account;
  engine::Own<APIManager> api = engine::New<APIManager>();
  engine::Own<Caller> caller = engine::New<Caller>();
  void SetUp() override {
    account.status = LoginStatus::Login;
    account.token = "token";
    engine::Platform::Get().reach = engine::Reach::Local;
    api->Init({.url = server.Address(""), .secret = kSecret});
  }
};

TEST_F(RequestTest, ReportsTheServersAnswersAndErrors) {
  wire::SHeartBeat beat;
  beat.set_timestamp(5);
  std::string body = SealBody(beat.SerializeAsString(), false, kSecret).bytes;
  struct {
    std::string answer;
    int code;
    std::string text;
  } cases[] = {
      {Reply("200 OK\r\nx-errno: 0", body), 0, ""},
      {Reply("200 OK\r\nX-Errno: -3", body), 0, ""},
      {Reply("304 Not Modified\r\nx-errno: 0"), 0, ""},
      {Reply("200 OK"), wire::UNKNOWN_ERROR, "Unknow"},
      {Reply("200 OK", "<html>Welcome to our hotel"), wire::UNKNOWN_ERROR, "Unknow"},  // not our fault
      {Reply("200 OK\r\nx-errno: none\r\nx-errmsg: why"), wire::UNKNOWN_ERROR, "why"},
      {Reply("200 OK\r\nx-errno: 300\r\nx-errmsg: no team", body), 300, "no team"},
      {Reply("404 Not Found\r\nx-errno: 0"), wire::HTTP_ERROR, "404"},
      {Reply("200 OK\r\nx-errno: 0", "\xff\xff\xff"), wire::UNKNOWN_ERROR, "unreadable answer"},
      {Reply("200 OK\r\nx-errno: 0\r\nx-gzip: 1", body), wire::UNKNOWN_ERROR, "unreadable answer"},
  };
  for (auto& one : cases) {
    answer = one.answer;
    auto outcome = Ask();
    EXPECT_EQ(outcome.calls, 1) << one.answer;
    EXPECT_EQ(outcome.code, one.code) << one.answer;
    EXPECT_EQ(outcome.text, one.text) << one.answer;
  }
  EXPECT_NE(seen.find("POST /api/heart_beat "), seen.npos);
  EXPECT_NE(seen.find("x-method: GET\r\n"), seen.npos);
  EXPECT_NE(seen.find("x-token: token\r\n"), seen.npos);
}

TEST_F(RequestTest, IsNotSentWithoutNetworkOrLogin) {
  account.status = LoginStatus::LoginLocking;
  auto waiting = caller->Send<wire::CHeartBeat, wire::SHeartBeat>(*api, {});
  for (int i = 0; i < 160; ++i) {
    engine::Step(0.1);
    api->Update(0);
  }
  EXPECT_EQ(waiting->text, "timeout wating for login lock");
  account.status = LoginStatus::Logout;
  EXPECT_EQ(Ask().text, "not login");
  engine::Platform::Get().reach = engine::Reach::None;
  api->Update(1);
  EXPECT_EQ(Ask().text, "no network");
  EXPECT_EQ(seen, "");
  engine::Platform::Get().reach = engine::Reach::Local;
}

// Otherwise a lock that waits for the answer would stay forever.
TEST_F(RequestTest, AnswersEvenIfTheAccountServiceThrows) {
  struct : TestAccount {
    void OnTokenExpire() override { throw std::runtime_error("a broken account"); }
  } broken;
  broken.status = LoginStatus::Login;
  answer = Reply("200 OK\r\nx-errno: 16");
  auto outcome = Ask();
  EXPECT_EQ(outcome.calls, 1);
  EXPECT_EQ(outcome.text, "a broken account");
}

// Other programs may cut names in the middle of a letter. That mustn't make the whole save unreadable.
TEST_F(RequestTest, RepairsBrokenLettersBeforeSendingASave) {
  wire::CCreateProfile sent;
  bool readable = false;
  api->Init({.standIn = [&](const PendingRequest& request, Message&) {
    readable = sent.ParseFromString(request.body);
    return wire::SUCCESS;
  }});
  ProfileServer::Get().Create({.json = "{\"name\":\"Zo\xC3\"}"}, {});
  EXPECT_TRUE(readable);
  EXPECT_EQ(sent.profile().json(), "{\"name\":\"Zo\uFFFD\"}");
}

TEST_F(RequestTest, SendsMessagesByTheirBaseClass) {
  std::string answered;
  api->Init({.standIn = [](auto&, Message& answer) {
    static_cast<wire::SHeartBeat&>(answer).set_timestamp(7);
    return wire::SUCCESS;
  }});
  api->Send(wire::CHeartBeat(), {caller.get(), [&](const Message& beat) { answered = beat.ShortDebugString(); }});
  api->Update(0);
  EXPECT_EQ(answered, "timestamp: 7");
  int refused = 0;
  api->Send(wire::SHeartBeat(), {}, {caller.get(), [&](wire::ErrorCode code, auto&, auto*) { refused = code; }});
  EXPECT_EQ(refused, wire::PARAMETER_ERROR);
}

TEST_F(RequestTest, DeliversOneAnswerAndOneErrorPerFrame) {
  std::vector<std::shared_ptr<Outcome<wire::SHeartBeat>>> all;
  for (auto code : {wire::SUCCESS, wire::SUCCESS, wire::UNKNOWN_ERROR, wire::SUCCESS}) {
    api->Init({.standIn = [code](auto&, auto&) { return code; }});
    all.push_back(caller->Send<wire::CHeartBeat, wire::SHeartBeat>(*api, {}));
  }
  std::string answered;
  for (int frame = 0; frame < 3; ++frame) {
    api->Update(0);
    for (auto& one : all) answered += char('0' + one->calls);
    answered += ' ';
  }
  EXPECT_EQ(answered, "1010 1110 1111 ") << "at most one answer and one error in each frame";
}

// Sends a request as a feature does. The feature may be gone when the answer comes.
struct Feature : engine::Object {
  Feature(APIManager& a, std::string& s) : api(a), said(s) {}
  engine::Task<> Beat() {
    auto answer = co_await api.Ask(wire::CHeartBeat());
    said += answer ? std::to_string(answer->timestamp()) : answer.text + std::to_string(int(answer.code));
  }
  APIManager& api;
  std::string& said;
};
TEST_F(RequestTest, AnswersCanBeAwaited) {
  auto code = wire::SUCCESS;
  api->Init({.standIn = [&](auto&, Message& answer) {
    static_cast<wire::SHeartBeat&>(answer).set_timestamp(7);
    return code;
  }});
  std::string said;
  auto feature = engine::New<Feature>(*api, said);
  feature->Beat().Detach();
  EXPECT_EQ(said, "");
  api->Update(0);
  code = wire::HTTP_ERROR;
  feature->Beat().Detach();
  api->Update(0);
  EXPECT_EQ(said, "7HttpError6");
  feature->Beat().Detach();
  feature = nullptr;
  api->Update(0);
  EXPECT_EQ(said, "7HttpError6") << "an answer to a deleted feature must be dropped";
}

// Otherwise events would still open and close by the time at which the player went to bed.
TEST_F(RequestTest, AsksForTheTimeAfterAPauseAndWithANewNetwork) {
  int beats = 0;
  api->Init({.standIn = [&](auto& request, auto&) { return beats += request.name == "CHeartBeat", wire::SUCCESS; }});
  api->OnPause(true);
  EXPECT_EQ(beats, 0);
  api->OnPause(false);
  EXPECT_EQ(beats, 1);
  for (auto reach : {engine::Reach::Local, engine::Reach::None, engine::Reach::Carrier}) {
    engine::Platform::Get().reach = reach;
    api->Update(1);
  }
  EXPECT_EQ(beats, 2);
  engine::Platform::Get().reach = engine::Reach::Local;
}

struct ClockPlatform : engine::Platform {
  int64_t now = 0;
  int64_t NowMs() const override { return now; }
};

TEST(ServerClock, FollowsTheDevicesClockForTwoHoursOnly) {
  auto owned = engine::New<ClockPlatform>();
  auto& device = *owned;
  engine::Platform::Use(std::move(owned));
  auto api = engine::New<APIManager>();
  constexpr int64_t kDay = 1'800'000'000'000;
  device.now = kDay + 2'000'000;
  EXPECT_EQ(api->GetServerTime(), uint64_t(device.now));
  api->SaveServerTime(kDay + 5'000'000);
  api->SaveServerTime(0);  // an answer without a time
  api->SaveServerTime(1'600'000'000'000);
  for (auto [now, expected] :
       {std::pair{2'500'000, 5'500'000}, {1'900'000, 5'000'000}, {9'200'000, 12'200'000}, {9'200'001, 5'000'000}}) {
    device.now = kDay + now;
    EXPECT_EQ(api->GetServerTime(), uint64_t(kDay + expected)) << now;
  }
  engine::Platform::Use(engine::New<engine::Platform>());
}

}  // namespace
