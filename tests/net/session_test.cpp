// Tests connections and sessions with a socket and a clock that the test controls.
#include <gtest/gtest.h>

#include "core/event_dispatcher.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "net/body.h"
#include "net/network_system.h"
#include "net/protocol/account.pb.h"
#include "net/protocol/pvp_api.pb.h"
#include "net/socket_io_manager.h"
#include "net_fixture.h"

namespace {

constexpr const char* kSecret = "secret";

struct FakeSocket : SocketIo {
  struct Sent {
    std::string event, body;
    OnAnswer onAnswer;
  };
  static inline int opened = 0;
  static inline engine::Ref<FakeSocket> last;
  std::vector<Sent> sent;
  bool open = false;

  bool Connected() const override { return open; }
  void Emit(std::string_view event) override { sent.push_back({std::string(event), "", nullptr}); }
  void Emit(std::string_view event, std::string body, bool, OnAnswer onAnswer) override {
    OpenBody(std::string(body), false, kSecret, body);
    sent.push_back({std::string(event), body, std::move(onAnswer)});
  }
  void Disconnect() override { Lose(); }

  void Accept() {
    open = true;
    onConnect();
  }
  void Lose() {
    if (std::exchange(open, false)) onDisconnect();
  }
  void Push(const Message& message) {
    SocketPacket packet;
    packet.arguments.Add(MessageName(message));
    packet.attachments = {SealBody(message.SerializeAsString(), false, kSecret).bytes};
    onEvent("/push", packet);
  }
  // Returns the client_sn of the packages that were sent since the last call.
  std::vector<int> Numbers() {
    std::vector<int> numbers;
    for (auto& message : std::exchange(sent, {})) {
      wire::CRoomProtocolEntry batch;
      if (message.event != "CRoomProtocolEntry") continue;
      EXPECT_TRUE(batch.ParseFromString(message.body));
      for (auto& package : batch.packages()) numbers.push_back(package.client_sn());
    }
    return numbers;
  }
};

engine::Own<SocketIo> OpenFake(SocketOptions) {
  auto made = engine::New<FakeSocket>();
  FakeSocket::last = made;
  ++FakeSocket::opened;
  return made;
}

SocketPacket Answer(int code, const Message& message) {
  SocketPacket packet;
  for (auto value : {engine::Document(code), engine::Document(""), engine::Document(), engine::Document(false)})
    packet.arguments.Add(value);
  packet.attachments = {SealBody(message.SerializeAsString(), false, kSecret).bytes};
  return packet;
}

// Lets time pass in short frames, because a long one would count as a pause.
void Pass(double seconds) {
  for (double t = 0; t < seconds; t += 0.1) engine::Step(0.1);
}

class LineTest : public testing::Test {
 protected:
  void SetUp() override {
    before_ = SetSocketOpener(&OpenFake);
    FakeSocket::opened = 0;
    account.status = LoginStatus::Login;
  }
  void TearDown() override { SetSocketOpener(before_); }
  TestAccount account;

 private:
  SocketOpener before_ = nullptr;
};

class SessionTest : public LineTest {
 protected:
  void SetUp() override {
    LineTest::SetUp();
    system = engine::New<NetworkSystem>();
    session = &system->CreateSession(ESessionType::EST_C2Fight, "http://127.0.0.1", kSecret, "/socket.io/");
    session->RegisterPushMsg({system.get(), [this](const wire::CommonServerPushPackage& push) {
                                pushed.push_back(push.server_sn());
                                if (push.type() == "bad") throw std::runtime_error("a broken handler");
                              }});
    Frame();
    FakeSocket::last->Accept();
  }
  void TearDown() override {
    system->Release();
    LineTest::TearDown();
  }
  void Frame(double seconds = 0.06) {
    engine::Step(seconds);
    system->Update(float(seconds));
  }
  void Send(int count, size_t size) {
    wire::CStartMatch message;
    message.set_name(std::string(size, 'x'));
    for (int i = 0; i < count; ++i) system->Send(ESessionType::EST_C2Fight, message);
  }
  void Push(std::vector<int> numbers, const char* type = "PBattleStart") {
    wire::PNotificationPvp batch;
    for (int number : numbers) {
      auto* package = batch.add_packages();
      package->set_type(type);
      package->set_server_sn(number);
    }
    FakeSocket::last->Push(batch);
  }
  engine::Own<NetworkSystem> system;
  WebSocketSession* session = nullptr;
  std::vector<int> pushed;
};

TEST_F(SessionTest, SendsInBatches) {
  Send(150, 1);
  Frame();
  auto first = FakeSocket::last->Numbers();
  EXPECT_EQ(first.size(), 100u);
  Frame(0.02);
  EXPECT_TRUE(FakeSocket::last->Numbers().empty());  // too soon
  Frame();
  EXPECT_EQ(FakeSocket::last->Numbers().back(), 149);

  Send(3, 600);
  Send(1, 5000);
  Frame();
  EXPECT_EQ(FakeSocket::last->Numbers(), (std::vector{150, 151}));
  Frame();
  EXPECT_EQ(FakeSocket::last->Numbers(), (std::vector{152, 153}));
}

TEST_F(SessionTest, TakesPushesInOrder) {
  Push({0, 1, 2}, "bad");
  Frame();
  EXPECT_EQ(pushed, (std::vector{0, 1, 2}));
  Push({2, 3});  // an old push spoils its whole batch
  Frame();
  EXPECT_EQ(pushed.size(), 3u);

  auto corrections = [] {
    int count = 0;
    for (auto& message : std::exchange(FakeSocket::last->sent, {})) count += message.event == "CRoomReconnect";
    return count;
  };
  Push({5});
  EXPECT_EQ(corrections(), 1);
  for (int i = 0; i < 99; ++i) Push({5});
  EXPECT_EQ(corrections(), 0);
  Push({5});
  EXPECT_EQ(corrections(), 1);
  int before = engine::FaultCount();
  FakeSocket::last->Push(wire::CLogin());  // not for sessions
  EXPECT_EQ(engine::FaultCount(), before + 1);
}

TEST_F(SessionTest, ResendsWhatTheServerHasMissed) {
  Send(10, 1);
  Frame();
  FakeSocket::last->Numbers();
  Pass(2);
  FakeSocket::last->Lose();
  Frame();  // immediately, because the connection had lasted long enough
  EXPECT_EQ(FakeSocket::opened, 2);
  FakeSocket::last->Accept();
  ASSERT_EQ(FakeSocket::last->sent.size(), 1u);
  auto ask = FakeSocket::last->sent[0];
  EXPECT_EQ(ask.event, "CRoomReconnect");
  wire::SRoomReconnect answer;
  answer.set_max_client_sn(11);  // too high: the next message has number 10 and would never be sent
  ask.onAnswer(Answer(0, answer));
  Send(1, 1);
  Frame();
  EXPECT_EQ(FakeSocket::last->Numbers(), (std::vector{10}));
  answer.set_max_client_sn(7);
  ask.onAnswer(Answer(0, answer));
  Frame();
  EXPECT_EQ(FakeSocket::last->Numbers(), (std::vector{7, 8, 9, 10}));
}

TEST_F(SessionTest, WaitsBeforeReconnectingAfterAShortConnection) {
  FakeSocket::last->Lose();
  for (int i = 0; i < 15; ++i) Frame();
  EXPECT_EQ(FakeSocket::opened, 1);
  for (int i = 0; i < 3; ++i) Frame();
  EXPECT_EQ(FakeSocket::opened, 2);
  FakeSocket::last->onError("refused");
  Frame();
  EXPECT_EQ(FakeSocket::opened, 2);
}

TEST_F(SessionTest, ReconnectsAfterAMomentWithoutNetwork) {
  const auto before = std::exchange(engine::Platform::Get().reach, engine::Reach::None);
  Frame();
  EXPECT_EQ(FakeSocket::opened, 1);
  engine::Platform::Get().reach = before;
  Frame();
  EXPECT_EQ(FakeSocket::opened, 2);
  FakeSocket::last->Accept();
  Frame();
  EXPECT_EQ(FakeSocket::opened, 2);
  EXPECT_EQ(session->State(), ESessionState::ESS_Connected);
}

TEST_F(SessionTest, CanBeDestroyedInsideItsOwnCallback) {
  session->RegisterPushMsg({system.get(), [this](const wire::CommonServerPushPackage& push) {
                              pushed.push_back(push.server_sn());
                              system->DestorySession(ESessionType::EST_C2Fight);
                            }});
  Push({0, 1, 2});
  Frame();
  EXPECT_EQ(pushed, (std::vector{0}));
  EXPECT_FALSE(system->GetSession(ESessionType::EST_C2Fight));
}

class RequestLineTest : public LineTest {
 protected:
  void SetUp() override {
    LineTest::SetUp();
    api = engine::New<APIManager>();
    api->Init({.url = "http://127.0.0.1", .secret = kSecret, .socketIo = true});
  }
  int AttemptsIn(double seconds) {
    int before = FakeSocket::opened;
    for (double t = 0; t < seconds; t += 1) {
      engine::Step(1);
      api->RequestLine()->Update(1);
      if (FakeSocket::last && api->RequestLine()->Connecting()) FakeSocket::last->onError("refused");
    }
    return FakeSocket::opened - before;
  }
  engine::Own<APIManager> api;
  engine::Own<Caller> caller = engine::New<Caller>();
};

TEST_F(RequestLineTest, WaitsLongerAfterEachFailure) {
  EXPECT_EQ(AttemptsIn(8), 0);
  EXPECT_EQ(AttemptsIn(600), 6);  // after 9, 17, 33, 65, 129 and 257 s
  EXPECT_EQ(AttemptsIn(514), 2);
}

TEST_F(RequestLineTest, ReconnectsWhenAnotherPlayerLogsIn) {
  account.token = "ann";
  api->RequestLine()->Update(9);
  account.token = "bob";
  auto anns = FakeSocket::last;
  api->CloseWebsockets();
  EXPECT_FALSE(anns);
  EXPECT_EQ(FakeSocket::opened, 2);
  FakeSocket::last->Accept();
  EXPECT_TRUE(api->RequestLine()->Connected());
}

TEST_F(RequestLineTest, AnswersEachRequestExactlyOnce) {
  api->RequestLine()->Update(9);
  FakeSocket::last->Accept();
  auto send = [&] { return caller->Send<wire::CPvpMatchPing, wire::SPvpMatchPing>(*api, {}); };
  auto late = send(), odd = send(), good = send();
  auto sent = FakeSocket::last->sent;
  ASSERT_EQ(sent.size(), 3u);
  SocketPacket unreadable;
  unreadable.arguments.Add("7");
  sent[1].onAnswer(unreadable);
  sent[2].onAnswer(Answer(0, wire::SPvpMatchPing()));
  Pass(16);
  sent[0].onAnswer(Answer(0, wire::SPvpMatchPing()));
  for (int i = 0; i < 5; ++i) api->Update(0);
  EXPECT_EQ(late->text, "websocket timeout");
  EXPECT_EQ(late->calls + odd->calls + good->calls, 3);
  EXPECT_EQ(odd->code, wire::UNKNOWN_ERROR);
  EXPECT_EQ(good->code, 0);
}

// Callers may hold a lock until they get an answer.
TEST_F(RequestLineTest, FailsRequestsWhenTheConnectionIsClosed) {
  auto send = [&] { return caller->Send<wire::CPvpMatchPing, wire::SPvpMatchPing>(*api, {}); };
  std::string said;
  api->RequestLine()->Send(wire::CPvpMatchPing(), {}, {caller.get(), [&](auto, auto& text, auto*) { said = text; }});
  api->Update(0);
  EXPECT_EQ(said, "the line isn't open");
  api->RequestLine()->Update(9);
  FakeSocket::last->Accept();
  auto lost = send();
  FakeSocket::last->Lose();
  api->Update(0);
  EXPECT_EQ(lost->code, wire::CONNECTION_CLOSED_ERROR);
}

TEST_F(RequestLineTest, ReconnectsWhenTheKindOfNetworkChanges) {
  api->RequestLine()->Update(9);
  FakeSocket::last->Accept();
  engine::Platform::Get().reach = engine::Reach::Carrier;
  api->Update(1);
  EXPECT_EQ(FakeSocket::opened, 2);
  engine::Platform::Get().reach = engine::Reach::Local;
  api->Update(1);
  EXPECT_EQ(FakeSocket::opened, 3);
}

TEST_F(RequestLineTest, SendsMessagesByTheirBaseClass) {
  api->RequestLine()->Update(9);
  FakeSocket::last->Accept();
  std::string answered;
  api->RequestLine()->Send(wire::CPvpMatchPing(),
                           {caller.get(), [&](const Message& answer) { answered = MessageName(answer); }}, {});
  ASSERT_EQ(FakeSocket::last->sent.size(), 1u);
  EXPECT_EQ(FakeSocket::last->sent[0].event, "CPvpMatchPing");
  FakeSocket::last->sent[0].onAnswer(Answer(0, wire::SPvpMatchPing()));
  api->Update(0);
  EXPECT_EQ(answered, "SPvpMatchPing");
}

TEST_F(RequestLineTest, RejectsMismatchedMessagesImmediately) {
  auto pair = caller->Send<wire::CLogin, wire::SPvpMatchPing>(*api, {});
  EXPECT_EQ(pair->code, wire::PARAMETER_ERROR);
  auto noRoute = caller->Send<wire::CSyncRoomServiceState, wire::SSyncRoomServiceState>(*api, {});
  EXPECT_EQ(noRoute->text, "api mapping dosen't contain the CSyncRoomServiceState");
}

}  // namespace
