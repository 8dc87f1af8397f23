// Tests the client with the game's own server.
#include <filesystem>
#include <fstream>

#include "net/profile_requests.h"
#include "net/protocol/activity.pb.h"
#include "net/protocol/bi.pb.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "net/protocol/coupon.pb.h"
#include "net/protocol/cpayment_api.pb.h"
#include "net/protocol/guild_api.pb.h"
#include "net/protocol/leaderboard_api.pb.h"
#include "net/protocol/mail.pb.h"
#include "net/protocol/notification_api.pb.h"
#include "net/protocol/others.pb.h"
#include "net/protocol/payment.pb.h"
#include "net/protocol/profile.pb.h"
#include "net/protocol/pvp_api.pb.h"
#include "net/protocol/remote_config.pb.h"
#include "net/protocol/user_complain.pb.h"
#include "server_fixture.h"

namespace {

TEST_F(ServerTest, LogsInAndSynchronizesTheClock) {
  EXPECT_EQ(Ask<wire::SHeartBeat>(wire::CHeartBeat()).text, "not login");
  wire::CLogin wrong;
  wrong.set_device_id("device");
  EXPECT_EQ(Ask<wire::SLogin>(wrong).code, wire::CHECKSUM_ERROR);
  uint64_t player = Login();
  EXPECT_EQ(Login(), player);
  std::string first = refreshToken;
  EXPECT_EQ(Login(first), player);
  const std::string token = account.token;
  EXPECT_EQ(Login(first), player)
      << "the old refresh token must still work, because the answer with the new one may have been lost";
  account.token = token;
  EXPECT_EQ(Ask<wire::SHeartBeat>(wire::CHeartBeat()).code, 0)
      << "the token of another game on this device must stay valid";
  server->Control("clock?ms=3600000");
  api->HeartBeat();
  EXPECT_TRUE(Until([&] { return api->GetServerTimeOffset() > 3500000; }));
  server->Control("clock?ms=-3600000");
}

TEST_F(ServerTest, IgnoresTheExpiryOfOutdatedTokens) {
  Login();
  server->Control("expire");
  auto late = caller->Send<wire::CHeartBeat, wire::SHeartBeat>(*api, {});
  account.token = "fresh";  // there was a new login in the meantime
  EXPECT_TRUE(Until([&] { return late->calls > 0; }));
  EXPECT_EQ(late->code, wire::TOKEN_EXPIRE_ERROR);
  EXPECT_EQ(account.expired, 0);
  EXPECT_EQ(Ask<wire::SHeartBeat>(wire::CHeartBeat()).code, wire::TOKEN_EXPIRE_ERROR);
  EXPECT_EQ(account.expired, 1);

  // The next request waits for the login that is under way.
  auto waiting = caller->Send<wire::CHeartBeat, wire::SHeartBeat>(*api, {});
  Login(refreshToken);
  EXPECT_TRUE(Until([&] { return waiting->calls > 0; }));
  EXPECT_EQ(waiting->code, 0);

  server->Control("elsewhere");
  EXPECT_EQ(Ask<wire::SHeartBeat>(wire::CHeartBeat()).code, wire::REFRESH_TOKEN_EXPIRE_ERROR);
  EXPECT_EQ(account.elsewhere, 1);
}

// Both devices send the same id, because the save has brought it to the new one.
TEST_F(ServerTest, SignInEndsTheSessionOfTheOtherDevice) {
  wire::CLogin login;
  login.set_device_id("device");
  login.set_facebook_token("shared");
  account.token = Ask<wire::SLogin>(login).answer->token();
  account.status = LoginStatus::Login;
  EXPECT_EQ(Ask<wire::SHeartBeat>(wire::CHeartBeat()).code, 0);
  const uint64_t player = Ask<wire::SLogin>(login).answer->player_id();
  EXPECT_EQ(Ask<wire::SHeartBeat>(wire::CHeartBeat()).code, wire::REFRESH_TOKEN_EXPIRE_ERROR);
  login.clear_facebook_token();
  login.set_apple_identity_token("next owner");
  EXPECT_NE(Ask<wire::SLogin>(login).answer->player_id(), player)
      << "the next owner of the old phone must not get the player";
}

TEST_F(ServerTest, KeepsTheSaveAndReportsConflicts) {
  std::string player = std::to_string(Login());
  EXPECT_EQ(Ask<wire::SGetProfile>(wire::CGetProfile()).code, wire::PROFILE_NOT_EXISTS_ERROR);
  wire::CCreateProfile create;
  create.mutable_profile()->set_json("{\"a\":\"" + std::string(300000, 'x') + "é\"}");
  create.mutable_profile()->set_version(3);
  EXPECT_EQ(Ask<wire::SCreateProfile>(create).code, 0);
  EXPECT_EQ(Ask<wire::SCreateProfile>(create).code, 0) << "creating the same save again must succeed";
  wire::CUpdateProfile update;
  update.mutable_profile()->set_json("{}");
  update.mutable_profile()->set_version(5);
  update.set_old_version(3);
  EXPECT_EQ(Ask<wire::SUpdateProfile>(update).answer->profile().version(), 5u);
  EXPECT_EQ(Ask<wire::SCreateProfile>(create).code, wire::PROFILE_EXISTS_ERROR);

  server->Control("profile?player=" + player + "&version=9&force=1");
  update.set_old_version(5);
  auto conflict = Ask<wire::SUpdateProfile>(update);
  EXPECT_EQ(conflict.code, wire::PROFILE_VERSION_CONFLICTION_ERROR);
  EXPECT_EQ(conflict.answer->profile().version(), 9u);
  EXPECT_TRUE(conflict.answer->profile().force());

  // A crash loses neither the save nor the login.
  server->Stop();
  EXPECT_NE(Ask<wire::SHeartBeat>(wire::CHeartBeat()).code, 0);
  server->Start();
  wire::CGetProfile get;
  get.set_old_version(9);
  EXPECT_EQ(Ask<wire::SGetProfile>(get).answer->profile().json(), "{}");
}

// One player with two devices: the game's account follows the player's social account.
TEST_F(ServerTest, CarriesAnAccountToAnotherDevice) {
  uint64_t player = Login("", "phone");
  std::string phone = account.token;
  wire::CBindFacebook bind;
  bind.set_facebook_token("ann");
  EXPECT_EQ(Ask<wire::SBindFacebook>(bind).answer->facebook_id(), "ann");
  wire::CCreateProfile create;
  create.mutable_profile()->set_json("{}");
  create.mutable_profile()->set_version(3);
  EXPECT_EQ(Ask<wire::SCreateProfile>(create).code, 0);

  uint64_t other = Login("", "tablet");
  EXPECT_NE(other, player);
  EXPECT_EQ(Ask<wire::SBindFacebook>(bind).code, wire::FACEBOOK_ALREADY_BINDED_ERROR);
  wire::CLogin login;
  login.set_device_id("tablet");
  login.set_facebook_token("ann");
  auto answer = *Ask<wire::SLogin>(login).answer;
  EXPECT_EQ(answer.player_id(), player);
  EXPECT_EQ(answer.facebook_id(), "ann");
  account.token = answer.token();
  EXPECT_EQ(Ask<wire::SGetProfile>(wire::CGetProfile()).code, wire::PROFILE_VERSION_CONFLICTION_ERROR);
  account.token = phone;
  EXPECT_EQ(Ask<wire::SHeartBeat>(wire::CHeartBeat()).code, wire::REFRESH_TOKEN_EXPIRE_ERROR);

  account.status = LoginStatus::Login;
  account.token = answer.token();
  EXPECT_EQ(Ask<wire::SUnbindFacebook>(wire::CUnbindFacebook()).code, 0);
  login.set_device_id("a new phone");
  account.token.clear();
  EXPECT_NE(Ask<wire::SLogin>(login).answer->player_id(), player);
}

// The player began without a network, and signs in as soon as there is one.
TEST_F(ServerTest, FirstSignInKeepsThePlayerOfTheDevice) {
  const uint64_t player = Login();
  wire::CLogin login;
  login.set_device_id("deviceFirstSignInKeepsThePlayerOfTheDevice");
  login.set_facebook_token("sue");
  EXPECT_EQ(Ask<wire::SLogin>(login).answer->player_id(), player);
  login.set_facebook_token("tom");
  EXPECT_NE(Ask<wire::SLogin>(login).answer->player_id(), player);
}

// The server prints the code instead of sending it by email.
TEST_F(ServerTest, BindsAnEmailAddressByItsCode) {
  testing::internal::CaptureStderr();
  Begin("--port 0");  // a server of its own, whose output is captured
  Login();
  wire::CSendEmailVerify send;
  send.set_email("not an address");
  EXPECT_EQ(Ask<wire::SSendEmailVerify>(send).code, wire::EMAIL_FORMAT_ERROR);
  send.set_email("ann@toybox.example");
  EXPECT_EQ(Ask<wire::SSendEmailVerify>(send).code, 0);
  std::string letter = testing::internal::GetCapturedStderr();
  wire::CBindEmailVerify bind;
  bind.set_email("ann@toybox.example");
  bind.set_verify("no code");
  EXPECT_EQ(Ask<wire::SBindEmailVerify>(bind).code, wire::EMAIL_VERIFY_ERROR);
  auto at = letter.find("toybox.example\": ");
  ASSERT_NE(at, letter.npos) << letter;
  bind.set_verify(letter.substr(at + 17, 6));
  EXPECT_EQ(Ask<wire::SBindEmailVerify>(bind).answer->email(), "ann@toybox.example");
  EXPECT_EQ(Ask<wire::SBindEmailVerify>(bind).code, wire::EMAIL_VERIFY_ERROR) << "a code must work only once";
}

TEST_F(ServerTest, ServesTheProfileService) {
  Login();
  ProfileReply last;
  int replies = 0;
  ProfileService::OnReply onReply{caller.get(), [&](const ProfileReply& reply) { last = reply, ++replies; }};
  auto next = [&] { return Until([&, before = replies] { return replies > before; }); };
  ProfileServer::Get().Get(0, onReply);
  ASSERT_TRUE(next());
  EXPECT_EQ(last.error, ProfileReply::kNotExists);
  EXPECT_EQ(last.errorName, "ProfileNotExistsError");
  ProfileServer::Get().Create({.json = std::string(100000, 'x'), .version = 4}, onReply);
  ASSERT_TRUE(next());
  EXPECT_EQ(last.error, 0);
  ProfileServer::Get().Update({.json = "{}", .version = 5}, 3, onReply);
  ASSERT_TRUE(next());
  EXPECT_EQ(last.error, ProfileReply::kVersionConflict);
  EXPECT_EQ(last.profile->json.size(), 100000u);
  EXPECT_EQ(last.profile->version, 4u);
}

TEST_F(ServerTest, FulfillsEachPaymentOnce) {
  Login();
  wire::CPreparePayment prepare;
  prepare.set_product_id("coins1");
  std::string payment = Ask<wire::SPreparePayment>(prepare).answer->payment().payment_id();
  EXPECT_EQ(Ask<wire::SListUnfulfilledPayments>(wire::CListUnfulfilledPayments()).answer->payments_size(), 1);
  wire::CVerifyPayment verify;
  verify.set_payment_id(payment);
  verify.set_transaction_id("t1");
  EXPECT_EQ(Ask<wire::SVerifyPayment>(verify).code, wire::PAYMENT_VERIFY_ERROR);
  verify.set_receipt("receipt");
  verify.set_iso_currency_code("USD");
  verify.set_localized_price("1.99");
  EXPECT_EQ(Ask<wire::SVerifyPayment>(verify).answer->payment().price_u_s(), "1.99");
  wire::CFulfillPayment fulfill;
  fulfill.set_payment_id(payment);
  EXPECT_EQ(Ask<wire::SFulfillPayment>(fulfill).code, 0);
  EXPECT_EQ(Ask<wire::SVerifyPayment>(verify).code, wire::PAYMENT_ALREADY_FULFILLED_ERROR);
  EXPECT_EQ(Ask<wire::SListUnfulfilledPayments>(wire::CListUnfulfilledPayments()).answer->payments_size(), 0);
  verify.set_payment_id(Ask<wire::SPreparePayment>(prepare).answer->payment().payment_id());
  EXPECT_EQ(Ask<wire::SVerifyPayment>(verify).code, wire::PAYMENT_ALREADY_FULFILLED_ERROR)
      << "a receipt must not be used twice";
}

TEST_F(ServerTest, AcceptsACouponOnceHoweverItIsTyped) {
  Login();
  wire::CClaimCoupon claim;
  claim.set_coupon_id("welcome");
  EXPECT_EQ(Ask<wire::SClaimCoupon>(claim).code, 0);
  claim.set_coupon_id("Welcome");
  const auto again = Ask<wire::SClaimCoupon>(claim);
  EXPECT_EQ(again.code, wire::COUPON_ALREADY_CLAIMED_ERROR);
  EXPECT_EQ(again.answer->coupon().rewards_size(), 1)
      << "the refusal must contain the rewards, because the first answer may have been lost";
}

TEST_F(ServerTest, KeepsMailUntilItIsClaimed) {
  std::string player = std::to_string(Login());
  server->Control("mail?player=" + player + "&title=Hi&text=there&item=201&count=5");
  auto mails = *Ask<wire::SListMail>(wire::CListMail()).answer;
  ASSERT_EQ(mails.mails_size(), 2) << "besides the new mail, one welcomes every player";
  wire::CClaimMail claim;
  claim.set_mail_id(mails.mails(1).mail_id());
  EXPECT_EQ(Ask<wire::SClaimMail>(claim).code, 0);
  EXPECT_EQ(Ask<wire::SClaimMail>(claim).code, 0)
      << "claiming twice must succeed, because the first answer may have been lost";
  EXPECT_EQ(Ask<wire::SListMail>(wire::CListMail()).answer->mails_size(), 1);
}

TEST_F(ServerTest, KeepsCommonQuestionsAndTheirAnswersInTheChat) {
  Login();
  wire::CAutoSendUserComplainMessage ask;
  ask.set_id(9);
  ask.set_locale("de");
  EXPECT_EQ(Ask<wire::SAutoSendUserComplainMessage>(ask).code, 0);
  const auto chat = *Ask<wire::SListUserComplainMessage>(wire::CListUserComplainMessage()).answer;
  ASSERT_EQ(chat.messages_size(), 2);
  EXPECT_EQ(chat.messages(0).message_type(), wire::UserComplainMessage::COMPLAIN);
  EXPECT_EQ(chat.messages(1).message_type(), wire::UserComplainMessage::REPLY);
  EXPECT_TRUE(chat.messages(1).message().starts_with("In der E-Mail"));
}

TEST_F(ServerTest, ThanksForMessagesInThePlayersLanguage) {
  Login();
  wire::CCreateProfile create;
  create.mutable_profile()->set_json(R"({"StorageCommon":{"locale":"de"}})");
  EXPECT_EQ(Ask<wire::SCreateProfile>(create).code, 0);
  wire::CSendUserComplainMessage send;
  send.mutable_message()->set_message("Wo sind meine Münzen?");
  EXPECT_EQ(Ask<wire::SSendUserComplainMessage>(send).code, 0);
  server->Control("clock?ms=10000");
  const auto chat = *Ask<wire::SListUserComplainMessage>(wire::CListUserComplainMessage()).answer;
  server->Control("clock?ms=-10000");
  ASSERT_EQ(chat.messages_size(), 2);
  EXPECT_TRUE(chat.messages(1).message().starts_with("Danke"));
}

TEST_F(ServerTest, DeletesAnAccountOnlyAfterConfirmation) {
  uint64_t player = Login();
  auto wanted = [&] { return Ask<wire::SCheckDeleteAccount>(wire::CCheckDeleteAccount()).answer->result(); };
  wire::CAutoSendUserComplainMessage ask;
  ask.set_id(5);
  EXPECT_FALSE(wanted());
  EXPECT_EQ(Ask<wire::SAutoSendUserComplainMessage>(ask).answer->id(), 5u);
  EXPECT_TRUE(wanted());
  wire::CDeleteAccount answer;
  EXPECT_EQ(Ask<wire::SDeleteAccount>(answer).code, 0);
  EXPECT_FALSE(wanted());
  wire::CListMultipleLeaderboards list;
  list.add_query_list()->set_leaderboard_type("casd");
  auto ranked = [&] {
    return Ask<wire::SListMultipleLeaderboards>(list).answer->leaderboards().at("casd").leaderboard_entries_size();
  };
  const int before = ranked();
  const std::string deleted = account.token;
  answer.set_confirm(true);
  EXPECT_EQ(Ask<wire::SDeleteAccount>(answer).code, 0);
  const uint64_t next = Login();
  EXPECT_NE(next, player);
  EXPECT_EQ(ranked(), before) << "the new player takes the deleted player's place";
  wire::CLogin other;
  other.set_device_id("deviceDeletesAnAccountOnlyAfterConfirmation");
  other.set_facebook_token("rob");
  account.token = deleted;
  EXPECT_NE(Ask<wire::SLogin>(other).answer->player_id(), next)
      << "another phone with the same device id must not become the new player";
}

TEST_F(ServerTest, ServesSettingsAndRefusesUnknownRequests) {
  wire::CGetConfig get;
  get.set_route("p_g_s_b");
  EXPECT_NE(Ask<wire::SGetConfig>(get).answer->config().json().find("p_g_s_b"), std::string::npos);
  Login();
  wire::CGetSegmentationConfig segments;
  segments.add_config_key("config_screwopen");
  segments.add_config_key("../../package");
  auto answer = *Ask<wire::SGetSegmentationConfig>(segments).answer;
  EXPECT_EQ(answer.config_data_size(), 1);
  for (int i = 0; i < 1000; ++i) segments.add_config_key("config_screwopen");
  EXPECT_EQ(Ask<wire::SGetSegmentationConfig>(segments).code, wire::PARAMETER_ERROR)
      << "so many keys would keep the server busy for long";
  EXPECT_EQ(Ask<wire::SGetResActivities>(wire::CGetResActivities()).code, 0);
  // Unknown requests get an error, never a false success.
  EXPECT_EQ(Ask<wire::SCreateGuild>(wire::CCreateGuild()).code, wire::UNKNOWN_ERROR);
}

// The operator may make a mistake in the calendar of a running server.
TEST_F(ServerTest, EventContinuesWhileItsFileIsUnreadable) {
  const auto calendar = std::filesystem::path(testing::TempDir()) / ("calendar" + std::to_string(getpid()));
  std::filesystem::copy("tests/net/calendar", calendar);
  Begin("--ping 8000", calendar.c_str());  // a server of its own
  Login();
  const int events = Ask<wire::SGetActivities>(wire::CGetActivities()).answer->activities_size();
  EXPECT_GT(events, 0);
  for (auto slip :
       {R"({"type": "OPS_EVENT_TYPE_GOLDEN_PASS" "everyHours": 672, "hours": 672})",
        R"({"type": "OPS_EVENT_TYPE_GOLDEN_PASS", "everyHour": 672, "hours": 672})",
        R"({"type": "OPS_EVENT_TYPE_GOLDEN_PASS", "everyHours": 672, "hours": 672, "resources": [null]})"}) {
    std::ofstream(calendar / "golden_pass.json") << slip;
    const auto after = Ask<wire::SGetResActivities>(wire::CGetResActivities());
    EXPECT_EQ(after.code, 0);
    EXPECT_EQ(after.answer ? after.answer->activities_size() : 0, events) << slip;
  }
  std::filesystem::remove_all(calendar);
}

// Even after years of playing on a computer, only the latest statistics are kept.
TEST_F(ServerTest, StatisticsFileStaysBelowItsSizeLimit) {
  constexpr size_t kMost = 20 << 20;
  const std::string file = server->Folder() + "/events.jsonl", old = "{" + std::string(1000, ' ') + "}";
  std::ofstream filled(file);
  for (size_t size = 0; size < kMost; size += old.size() + 1) filled << old << '\n';
  filled.close();
  wire::CSendEvents ask;
  ask.add_bi_events()->mutable_common()->set_player_id(7);
  for (int i = 0; i < 2; ++i) EXPECT_EQ(Ask<wire::SSendEvents>(ask).code, 0);
  std::ifstream kept(file);
  std::vector<std::string> lines;
  for (std::string line; std::getline(kept, line);) lines.push_back(line);
  ASSERT_GT(lines.size(), kMost / 2 / old.size());
  EXPECT_LT(std::filesystem::file_size(file), kMost);
  EXPECT_EQ(lines.front(), old) << "the first remaining line must be whole";
  for (size_t last : {1, 2}) EXPECT_NE(lines[lines.size() - last].find(R"("7")"), std::string::npos);

  std::filesystem::resize_file(file, kMost);
  std::filesystem::create_symlink("/dev/full", file + ".new");  // no room for a shorter one beside it
  EXPECT_EQ(Ask<wire::SSendEvents>(ask).code, 0);
  EXPECT_LT(std::filesystem::file_size(file), 200u) << "only the new statistics must remain";
}

// The first value of each enumeration is 0, which messages don't contain.
TEST_F(ServerTest, StatisticsIncludeEnumValuesThatAreZero) {
  brimwell_bi::BiEventBrimwell launch;
  launch.mutable_game_event()->set_game_event_type(brimwell_bi::BiEventBrimwell::GAME_EVENT_FTE_LAUNCH_APP);
  wire::BiEventCommon group;
  for (auto* part : {"config_ad", "0"}) group.mutable_common_game_event()->add_params(part);
  wire::CSendEvents ask;
  const auto tell = [&](const char* type, const google::protobuf::Message& payload) {
    auto* event = ask.add_bi_events();
    event->set_payload_type(type);
    event->set_payload(payload.SerializeAsString());
  };
  tell("BiEventBrimwell", launch);
  tell("BiEventCommon", group);
  EXPECT_EQ(Ask<wire::SSendEvents>(ask).code, 0);
  std::ifstream file(server->Folder() + "/events.jsonl");
  const std::string kept{std::istreambuf_iterator<char>(file), {}};
  for (auto* line : {R"({"game_event":{"game_event_type":"GAME_EVENT_FTE_LAUNCH_APP"}})",
                     R"({"common_game_event":{"params":["config_ad","0"]}})"})
    EXPECT_NE(kept.find(line), kept.npos) << line;
}

TEST_F(ServerTest, NotifiesOfPurchasesOnTheWeb) {
  std::string player = std::to_string(Login());
  int pushes = 0;
  api->RegisterNotification<wire::POfficialPayCenterSuccess>(
      {caller.get(), [&](const wire::POfficialPayCenterSuccess& push) { pushes += push.transaction_id().size() > 0; }});
  OpenLines();
  api->JoinNotificationChannel("/player/" + player);
  EXPECT_TRUE(Until([&] { return server->Control("buy?player=" + player + "&product=7"), pushes > 0; }));
  auto bought = *Ask<wire::SGetTransaction>(wire::CGetTransaction()).answer;
  ASSERT_GE(bought.cpayment_size(), 1);
  EXPECT_EQ(bought.cpayment(0).product_id(), "7");
  EXPECT_EQ(Ask<wire::SListUnfulfilledPayments>(wire::CListUnfulfilledPayments()).answer->payments_size(), 0);
  int before = engine::FaultCount();
  server->Control("garble");
  EXPECT_TRUE(Until([&] { return engine::FaultCount() > before; }));
  EXPECT_TRUE(api->NotificationLine()->Connected());
}

TEST_F(ServerTest, SendsRequestsByWebsocketWhileItIsOpen) {
  Login();
  wire::CPvpMatchPing ping;
  ping.set_time(1.5f);
  EXPECT_EQ(Ask<wire::SPvpMatchPing>(ping).answer->time(), 1.5f);  // over HTTP
  OpenLines();
  EXPECT_EQ(Ask<wire::SPvpMatchPing>(ping).answer->time(), 1.5f);
  EXPECT_EQ(Ask<wire::SPvpMatchPing>(wire::CPvpMatchPing()).answer->time(), 0);  // no bodies at all

  server->Control("drop");
  EXPECT_TRUE(Until([&] { return !api->RequestLine()->Connected(); }));
  EXPECT_EQ(Ask<wire::SPvpMatchPing>(ping).code, 0);
  api->Update(9);
  EXPECT_TRUE(Until([&] { return api->RequestLine()->Connected(); }));
  account.token = "another";
  api->CloseWebsockets();  // opens again at once, with that token, and is refused
  EXPECT_FALSE(api->RequestLine()->Connected());
  EXPECT_TRUE(api->RequestLine()->Connecting());
  EXPECT_TRUE(Until([&] { return !api->RequestLine()->Connecting(); }));
  EXPECT_FALSE(api->RequestLine()->Connected());
}

// Returns the processor time of the main thread, which hardly depends on what else the machine does.
double MainThreadMs() {
  timespec now{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return double(now.tv_sec) * 1000 + double(now.tv_nsec) / 1e6;
}

#if __has_feature(address_sanitizer)
constexpr double kSlower = 3;
#else
constexpr double kSlower = 1;
#endif

// Takes the best of several rounds, because in the others the machine was busy with something else.
TEST_F(ServerTest, RequestsTakeLittleTimeOfTheMainThread) {
  Login();
  constexpr int kRounds = 40, kRequests = 10;
  double best = 1e9, bestIdle = 1e9;
  for (int round = 0; round < kRounds; ++round) {
    double spent = 0, idle = 0;
    int frames = 0;
    for (int i = 0; i < kRequests; ++i) {
      double start = MainThreadMs();
      auto beat = caller->Send<wire::CHeartBeat, wire::SHeartBeat>(*api, {});
      spent += MainThreadMs() - start;
      while (!beat->calls) {
        usleep(100);
        start = MainThreadMs();
        engine::Step(0.001);
        api->Update(0);
        double frame = MainThreadMs() - start;
        if (beat->calls)
          spent += frame;
        else
          idle += frame, ++frames;
      }
      ASSERT_EQ(beat->code, 0);
    }
    best = std::min(best, spent / kRequests);
    if (frames) bestIdle = std::min(bestIdle, idle / frames);
  }
  RecordProperty("microseconds a request", std::to_string(best * 1000));
  RecordProperty("microseconds an idle frame", std::to_string(bestIdle * 1000));
  EXPECT_LT(best, 0.2 * kSlower);
  EXPECT_LT(bestIdle, 0.01 * kSlower);
}

TEST_F(ServerTest, ServesPartsOfFiles) {
  std::string whole = Fetch(server->Address() + "/files/CMakeLists.txt");
  EXPECT_TRUE(whole.starts_with("game_tests("));
  EXPECT_EQ(Fetch(server->Address() + "/files/CMakeLists.txt", 5, 9), whole.substr(5, 5));
  EXPECT_EQ(Fetch(server->Address() + "/files/CMakeLists.txt", 5), whole.substr(5));
  EXPECT_EQ(Fetch(server->Address() + "/files/CMakeLists.txt", 5000), "");
  EXPECT_EQ(Fetch(server->Address() + "/files/..%2fcore%2fCMakeLists.txt"), "");
}

TEST_F(ServerTest, ConnectionSurvivesALongLoadButNotASilentServer) {
  Begin("--ping 100 --silence 250");
  Login();
  OpenLines();
  usleep(600000);  // the main thread loads a level
  engine::Step(0.001);
  EXPECT_TRUE(api->RequestLine()->Connected());
  server->Freeze(true);
  EXPECT_TRUE(Until([&] { return !api->RequestLine()->Connected(); }));
  server->Freeze(false);
}

}  // namespace
