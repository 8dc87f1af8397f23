#include <gtest/gtest.h>

#include <chrono>
#include <mutex>

#include "engine/data/text.h"
#include "engine/net/http_client.h"
#include "engine/object/loop.h"
#include "loopback_server.h"

using namespace engine;

namespace {

struct Caller : Object {
  HttpResponse response;
  std::vector<std::string> pieces;
  int ends = 0;
  void OnEnd(const HttpResponse& r) { response = r, ++ends; }
  void OnPiece(std::string piece) { pieces.push_back(std::move(piece)); }
  HttpCall Send(HttpRequest request) {
    request.onEnd = {this, &Caller::OnEnd};
    request.onFragment = {this, &Caller::OnPiece};
    return SendHttp(std::move(request));
  }
  void Wait(int forEnds = 1) {
    for (int i = 0; i < 5000 && ends < forEnds; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      Step(0.001);
    }
  }
};

struct HttpTest : testing::Test {
  std::mutex lock;
  std::string seen;
  LoopbackServer server{[this](const std::string& request) -> std::string {
    {
      std::lock_guard hold(lock);
      seen = request;
    }
    if (request.starts_with("GET /slow")) std::this_thread::sleep_for(std::chrono::milliseconds(600));
    if (request.starts_with("GET /cut")) return "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nshort";
    if (request.starts_with("GET /head")) return "HTTP/1.1 200 OK\r\nX-Errno: 0\r\n";
    if (request.starts_with("GET /odd")) return "HTTP/1.1 200 OK\r\nContent-Length: 0x\r\n\r\n";
    if (request.starts_with("GET /big"))
      return "HTTP/1.1 200 OK\r\nContent-Length: 2500\r\n\r\n" + std::string(2500, 'b');
    if (request.starts_with("POST /moved")) return "HTTP/1.1 302 Found\r\nLocation: /big\r\nContent-Length: 0\r\n\r\n";
    return "HTTP/1.1 404 Not Found\r\nX-Errno: 7\r\nContent-Length: 4\r\n\r\nnone";
  }};
  Own<Caller> caller = New<Caller>();
};

TEST_F(HttpTest, ReturnsTheAnswerEvenWithAnErrorStatus) {
  HttpRequest request{
      .method = "POST", .address = server.Address("/x"), .headers = {{"x-a", "1\r\nx-b: 2"}}, .body = "body"};
  caller->Send(request);
  EXPECT_EQ(caller->ends, 0);
  caller->Wait();
  EXPECT_EQ(caller->response.end, HttpEnd::Finished);
  EXPECT_EQ(caller->response.status, 404);
  EXPECT_EQ(caller->response.Header("x-errno"), "7");
  EXPECT_EQ(caller->response.body, "none");
  EXPECT_TRUE(seen.ends_with("\r\n\r\nbody"));
  EXPECT_NE(seen.find("x-a: 1x-b: 2\r\n"), seen.npos);
  for (auto own : {"Expect", "Accept", "Content-Type", "User-Agent"}) EXPECT_EQ(seen.find(own), seen.npos) << own;
}

// Many networks have a proxy, but the game's own server runs on the same machine as the game.
TEST_F(HttpTest, IgnoresTheProxyForTheLocalMachine) {
  setenv("http_proxy", "http://127.0.0.1:1", 1);
  for (int asked = 0; auto host : {"127.0.0.1", "localhost"}) {
    caller->Send({.address = Replace(server.Address("/x"), "127.0.0.1", host)});
    caller->Wait(++asked);
    EXPECT_EQ(caller->response.status, 404) << host;
  }
  unsetenv("http_proxy");
}

TEST_F(HttpTest, DownloadsInFragmentsFromAGivenPosition) {
  HttpRequest request{.address = server.Address("/big"), .rangeFrom = 10, .fragment = 1000};
  SetUserAgent("Game/1.0");
  auto call = caller->Send(request);
  SetUserAgent("");
  caller->Wait();
  ASSERT_EQ(caller->pieces.size(), 3u);
  EXPECT_EQ(caller->pieces[0].size(), 1000u);
  EXPECT_EQ(caller->pieces[2].size(), 500u);
  EXPECT_TRUE(caller->response.body.empty());
  EXPECT_EQ(call.Received(), 2500);
  EXPECT_EQ(call.Expected(), 2500);
  EXPECT_NE(seen.find("Range: bytes=10-\r\n"), seen.npos);
  EXPECT_NE(seen.find("User-Agent: Game/1.0\r\n"), seen.npos);
}

TEST_F(HttpTest, DistinguishesTimeoutErrorAndAbort) {
  caller->Send({.address = server.Address("/slow"), .seconds = 0.1});
  caller->Wait(1);
  EXPECT_EQ(caller->response.end, HttpEnd::TimedOut);
  caller->Send({.address = server.Address("/cut")});
  caller->Wait(2);
  EXPECT_EQ(caller->response.end, HttpEnd::Error);
  caller->Send({.address = "http://127.0.0.1:1/"});
  caller->Wait(3);
  EXPECT_EQ(caller->response.end, HttpEnd::Error);
  caller->Send({.address = "file:///etc/passwd"});
  caller->Wait(4);
  EXPECT_EQ(caller->response.end, HttpEnd::Error);
  caller->Send({.method = "POST", .address = server.Address("/moved")});
  caller->Wait(5);
  EXPECT_EQ(caller->response.status, 302);
  auto call = caller->Send({.address = server.Address("/slow")});
  call.Abort();
  call.Abort();
  EXPECT_EQ(caller->ends, 5);
  caller->Wait(6);
  EXPECT_EQ(caller->response.end, HttpEnd::Aborted);
  Step(0.01);
  EXPECT_EQ(caller->ends, 6);
}

// If the game took half an answer for a whole one, it would believe that the player owns nothing.
TEST_F(HttpTest, RefusesIncompleteAndOversizedAnswers) {
  int ends = 0;
  for (HttpRequest request : {HttpRequest{.address = server.Address("/head")},
                              {.address = server.Address("/odd")},
                              {.address = server.Address("/big"), .mostBytes = 2499}}) {
    caller->Send(request);
    caller->Wait(++ends);
    EXPECT_EQ(caller->response.end, HttpEnd::Error) << request.address;
    EXPECT_FALSE(caller->response.Good());
  }
  caller->Send({.address = server.Address("/big"), .mostBytes = 2500});
  caller->Wait(++ends);
  EXPECT_TRUE(caller->response.Good());
}

TEST_F(HttpTest, DistinguishesConnectTimeoutFromAnswerTimeout) {
  caller->Send({.address = server.Address("/big")});
  caller->Wait(1);
  caller->Send({.address = server.Address("/slow"), .seconds = 0.1});  // over the connection that is still open
  caller->Wait(2);
  EXPECT_EQ(caller->response.end, HttpEnd::TimedOut);

  // A server that accepts no more connections, because its queue is full and never emptied.
  sockaddr_in at{};
  at.sin_family = AF_INET;
  at.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof at;
  int deaf = socket(AF_INET, SOCK_STREAM, 0);
  bind(deaf, reinterpret_cast<sockaddr*>(&at), size);
  getsockname(deaf, reinterpret_cast<sockaddr*>(&at), &size);
  listen(deaf, 0);
  int waiting[3];
  for (int& line : waiting) {
    line = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
    connect(line, reinterpret_cast<sockaddr*>(&at), size);
  }
  caller->Send({.address = "http://127.0.0.1:" + std::to_string(ntohs(at.sin_port)) + "/", .connectSeconds = 0.2});
  caller->Wait(3);
  EXPECT_EQ(caller->response.end, HttpEnd::ConnectTimedOut);
  for (int line : waiting) close(line);
  close(deaf);
}

TEST_F(HttpTest, DoesNotCallBackADestroyedObject) {
  caller->Send({.address = server.Address("/big"), .fragment = 10});
  caller = nullptr;
  Step(0.01);
  std::this_thread::sleep_for(std::chrono::milliseconds(100));
  Step(0.01);
}

}  // namespace
