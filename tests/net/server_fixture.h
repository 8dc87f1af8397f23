#pragma once
#include <gtest/gtest.h>

#include "engine/data/cipher.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "game_server.h"
#include "net/protocol/account.pb.h"
#include "net/socket_io_manager.h"
#include "net_fixture.h"

// Tests the client with the game's own server.
class ServerTest : public testing::Test {
 protected:
  void SetUp() override {
    if (!GameServer::HasNode()) GTEST_SKIP() << "node is missing: nothing was tried against the game server";
    Begin("");
  }
  static void TearDownTestSuite() { shared = nullptr; }
  // All tests without special options share a server, and have players of their own there.
  void Begin(const std::string& options, const char* calendar = "tests/net/calendar") {
    api = nullptr;
    setenv("GAME_SERVER_CALENDAR", calendar, 1);  // the same events whatever the day
    auto& place = options.empty() ? shared : own;
    if (!place) place = std::make_unique<GameServer>("--files tests/net " + options);
    server = place.get();
    APISettings settings{.url = server->Address(), .secret = GameServer::kSecret};
    settings.socketIo = settings.notifications = true;
    api = engine::New<APIManager>();
    api->Init(settings);
  }
  bool Until(const std::function<bool()>& holds) {
    return RunUntil(holds, [&] { api->Update(engine::Time().delta); });
  }
  template <class Resp, class Req>
  Outcome<Resp> Ask(const Req& request) {
    auto outcome = caller->Send<Req, Resp>(*api, request);
    EXPECT_TRUE(Until([&] { return outcome->calls > 0; }));
    return *outcome;
  }
  uint64_t Login(const std::string& refresh = "", std::string device = "device") {
    device += testing::UnitTest::GetInstance()->current_test_info()->name();
    wire::CLogin login;
    login.set_device_id(device);
    login.set_checksum(engine::Sha1(device + GameServer::kSecret));
    login.set_refresh_token(refresh);
    auto outcome = Ask<wire::SLogin>(login);
    EXPECT_EQ(outcome.code, 0) << outcome.text;
    account.token = outcome.answer->token();
    account.status = LoginStatus::Login;
    refreshToken = outcome.answer->refresh_token();
    return outcome.answer->player_id();
  }
  // The connections open after their first delay.
  void OpenLines() {
    api->Update(9);
    ASSERT_TRUE(Until([&] { return api->RequestLine()->Connected() && api->NotificationLine()->Connected(); }));
  }

  engine::Own<engine::Platform> platform = engine::New<engine::Platform>();
  TestAccount account;
  static inline std::unique_ptr<GameServer> shared;
  std::unique_ptr<GameServer> own;
  GameServer* server = nullptr;
  engine::Own<APIManager> api;
  engine::Own<Caller> caller = engine::New<Caller>();
  std::string refreshToken;
};
