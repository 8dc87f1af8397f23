// The client against the game's own server.
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/data/cipher.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "game_server.h"
#include "net/network_system.h"
#include "net/profile_requests.h"
#include "net/protocol/account.pb.h"
#include "net/protocol/activity.pb.h"
#include "net/protocol/chat_api.pb.h"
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
#include "net/protocol/team_api.pb.h"
#include "net/protocol/user_complain.pb.h"
#include "net/socket_io_manager.h"
#include "net_fixture.h"

namespace {

class ServerTest : public testing::Test {
 protected:
  void SetUp() override {
    if (!GameServer::HasNode()) GTEST_SKIP() << "node is missing: nothing was tried against the game server";
    Begin("");
  }
  static void TearDownTestSuite() { shared = nullptr; }
  // One server for all tests that ask for nothing special: each has players of its own.
  void Begin(const std::string& options) {
    api = nullptr;
    auto& place = options.empty() ? shared : own;
    if (!place) place = std::make_unique<GameServer>("--files tests/net " + options);
    server = place.get();
    APISettings settings{.url = server->Address(), .secret = GameServer::kSecret};
    settings.socket_io = settings.notifications = true;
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
    refresh_token = outcome.answer->refresh_token();
    return outcome.answer->player_id();
  }
  // The lines open when their first delay is over.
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
  std::string refresh_token;
};

TEST_F(ServerTest, LogsInAndKeepsTheClock) {
  EXPECT_EQ(Ask<wire::SHeartBeat>(wire::CHeartBeat()).text, "not login");
  wire::CLogin wrong;
  wrong.set_device_id("device");
  EXPECT_EQ(Ask<wire::SLogin>(wrong).code, wire::CHECKSUM_ERROR);
  uint64_t player = Login();
  EXPECT_EQ(Login(), player);
  std::string first = refresh_token;
  EXPECT_EQ(Login(first), player);
  EXPECT_EQ(Login(first), player) << "the answer before may have been lost";
  server->Control("clock?ms=3600000");
  api->HeartBeat();
  EXPECT_TRUE(Until([&] { return api->GetServerTimeOffset() > 3500000; }));
  server->Control("clock?ms=-3600000");
}

TEST_F(ServerTest, ActsOnDeadTokensOfNowOnly) {
  Login();
  server->Control("expire");
  auto late = caller->Send<wire::CHeartBeat, wire::SHeartBeat>(*api, {});
  account.token = "fresh";  // meanwhile somebody has logged in anew
  EXPECT_TRUE(Until([&] { return late->calls > 0; }));
  EXPECT_EQ(late->code, wire::TOKEN_EXPIRE_ERROR);
  EXPECT_EQ(account.expired, 0);
  EXPECT_EQ(Ask<wire::SHeartBeat>(wire::CHeartBeat()).code, wire::TOKEN_EXPIRE_ERROR);
  EXPECT_EQ(account.expired, 1);

  // The next request waits for the login that is under way.
  auto waiting = caller->Send<wire::CHeartBeat, wire::SHeartBeat>(*api, {});
  Login(refresh_token);
  EXPECT_TRUE(Until([&] { return waiting->calls > 0; }));
  EXPECT_EQ(waiting->code, 0);

  server->Control("elsewhere");
  EXPECT_EQ(Ask<wire::SHeartBeat>(wire::CHeartBeat()).code, wire::REFRESH_TOKEN_EXPIRE_ERROR);
  EXPECT_EQ(account.elsewhere, 1);
}

TEST_F(ServerTest, KeepsTheSaveAndTellsConflicts) {
  std::string player = std::to_string(Login());
  EXPECT_EQ(Ask<wire::SGetProfile>(wire::CGetProfile()).code, wire::PROFILE_NOT_EXISTS_ERROR);
  wire::CCreateProfile create;
  create.mutable_profile()->set_json("{\"a\":\"" + std::string(300000, 'x') + "é\"}");
  create.mutable_profile()->set_version(3);
  EXPECT_EQ(Ask<wire::SCreateProfile>(create).code, 0);
  EXPECT_EQ(Ask<wire::SCreateProfile>(create).code, 0) << "the same again";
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

// One player, two devices: the account goes along with whom he is to his friends.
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
  login.set_device_id("phone");
  EXPECT_NE(Ask<wire::SLogin>(login).answer->player_id(), player);
}

TEST_F(ServerTest, ServesTheStore) {
  Login();
  ProfileReply last;
  int replies = 0;
  ProfileService::OnReply on_reply{caller.get(), [&](const ProfileReply& reply) { last = reply, ++replies; }};
  auto next = [&] { return Until([&, before = replies] { return replies > before; }); };
  ProfileServer::Get().Get(0, on_reply);
  ASSERT_TRUE(next());
  EXPECT_EQ(last.error, ProfileReply::kNotExists);
  EXPECT_EQ(last.errorName, "ProfileNotExistsError");
  ProfileServer::Get().Create({.json = std::string(100000, 'x'), .version = 4}, on_reply);
  ASSERT_TRUE(next());
  EXPECT_EQ(last.error, 0);
  ProfileServer::Get().Update({.json = "{}", .version = 5}, 3, on_reply);
  ASSERT_TRUE(next());
  EXPECT_EQ(last.error, ProfileReply::kVersionConflict);
  EXPECT_EQ(last.profile->json.size(), 100000u);
  EXPECT_EQ(last.profile->version, 4u);
}

TEST_F(ServerTest, SellsEachThingOnce) {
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
  EXPECT_EQ(Ask<wire::SVerifyPayment>(verify).code, wire::PAYMENT_ALREADY_FULFILLED_ERROR) << "the same receipt";
}

TEST_F(ServerTest, TakesACouponOnceHoweverItIsTyped) {
  Login();
  wire::CClaimCoupon claim;
  claim.set_coupon_id("welcome");
  EXPECT_EQ(Ask<wire::SClaimCoupon>(claim).code, 0);
  claim.set_coupon_id("Welcome");
  EXPECT_EQ(Ask<wire::SClaimCoupon>(claim).code, wire::COUPON_ALREADY_CLAIMED_ERROR);
}

TEST_F(ServerTest, KeepsALetterUntilItIsOpened) {
  std::string player = std::to_string(Login());
  server->Control("mail?player=" + player + "&title=Hi&text=there&item=201&count=5");
  auto mails = *Ask<wire::SListMail>(wire::CListMail()).answer;
  ASSERT_EQ(mails.mails_size(), 1);
  wire::CClaimMail claim;
  claim.set_mail_id(mails.mails(0).mail_id());
  EXPECT_EQ(Ask<wire::SClaimMail>(claim).code, 0);
  EXPECT_EQ(Ask<wire::SClaimMail>(claim).code, 0) << "the first answer may have been lost";
  EXPECT_EQ(Ask<wire::SListMail>(wire::CListMail()).answer->mails_size(), 0);
}

TEST_F(ServerTest, DeletesAnAccountOnceThatIsConfirmed) {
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
  answer.set_confirm(true);
  EXPECT_EQ(Ask<wire::SDeleteAccount>(answer).code, 0);
  EXPECT_NE(Login(), player);
}

TEST_F(ServerTest, RanksPlayersInTheSeasonsThatTheyPlayed) {
  std::string player = std::to_string(Login());
  wire::CUpdatePlayerInfo update;
  update.set_player_level(50);
  EXPECT_EQ(Ask<wire::SUpdatePlayerInfo>(update).code, 0);
  auto seasons = *Ask<wire::SGetSeasonKey>(wire::CGetSeasonKey()).answer;
  wire::CGetLeaderBoard get;
  get.set_limit(200);
  get.set_leader_board_id("player_global_" + seasons.current_season_key());
  auto now = *Ask<wire::SGetLeaderBoard>(get).answer;
  EXPECT_EQ(now.me().leader_board_entry_id(), player);
  EXPECT_EQ(now.me().score(), 50u);
  get.set_leader_board_id("player_global_" + seasons.last_season_key());
  auto last = *Ask<wire::SGetLeaderBoard>(get).answer;
  EXPECT_FALSE(last.has_me());
  EXPECT_GT(last.leader_board_entries_size(), 100) << "behind them is no prize";
}

TEST_F(ServerTest, LetsTheBestPlayerWinAnEvent) {
  std::string player = std::to_string(Login());
  wire::CListMultipleLeaderboards list;
  auto* query = list.add_query_list();
  query->set_leaderboard_type("casd");
  query->set_count(100);
  auto& own = *query->mutable_update_data();
  own.set_leaderboard_type("casd");
  (*own.mutable_unique_args())["ActivityId"] = "casd-" + player;
  uint64_t first = 0, last = 0;
  for (int score = 0; score <= 2000; score += 100) {
    own.set_score(std::to_string(score));
    auto board = Ask<wire::SListMultipleLeaderboards>(list).answer->leaderboards().at("casd");
    EXPECT_EQ(board.leaderboard_entries_size(), 100);
    last = board.me().rank();
    if (!first) first = last;
  }
  EXPECT_GT(first, 50u);
  EXPECT_EQ(last, 1u);
  server->Control("clock?ms=43200000");  // hours later the others have caught up, but not with him
  EXPECT_EQ(Ask<wire::SListMultipleLeaderboards>(list).answer->leaderboards().at("casd").me().rank(), 1u);
  server->Control("clock?ms=-43200000");
}

TEST_F(ServerTest, HandsOutSettings) {
  wire::CGetConfig get;
  get.set_route("p_g_s_b");
  EXPECT_NE(Ask<wire::SGetConfig>(get).answer->config().json().find("p_g_s_b"), std::string::npos);
  Login();
  wire::CGetSegmentationConfig segments;
  segments.add_config_key("config_screwopen");
  segments.add_config_key("../../package");
  auto answer = *Ask<wire::SGetSegmentationConfig>(segments).answer;
  EXPECT_EQ(answer.config_data_size(), 1);
  EXPECT_EQ(Ask<wire::SGetResActivities>(wire::CGetResActivities()).code, 0);
  // What it does not know is an error, never a false success.
  EXPECT_EQ(Ask<wire::SCreateGuild>(wire::CCreateGuild()).code, wire::UNKNOWN_ERROR);
}

TEST_F(ServerTest, TellsOfPurchasesOnTheWeb) {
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

TEST_F(ServerTest, SpeaksOverTheLineWhileItStands) {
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

// What the main thread itself works for a request, whatever else the machine does.
double MainThreadMs() {
  timespec now{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return double(now.tv_sec) * 1000 + double(now.tv_nsec) / 1e6;
}

// The best of some rounds: the others tell what else the machine does.
TEST_F(ServerTest, CostsTheMainThreadLittle) {
  Login();
  constexpr int kRounds = 8, kRequests = 50;
  double best = 1e9, best_idle = 1e9;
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
    if (frames) best_idle = std::min(best_idle, idle / frames);
  }
  RecordProperty("microseconds a request", std::to_string(best * 1000));
  RecordProperty("microseconds an idle frame", std::to_string(best_idle * 1000));
  EXPECT_LT(best, 0.2);
  EXPECT_LT(best_idle, 0.01);
}

TEST_F(ServerTest, BringsPlayersTogetherInTeams) {
  Login("", "ann");
  wire::CCreateTeam create;
  create.set_name("Ours");
  create.set_player_name("Ann");
  create.set_player_level(30);
  auto team = Ask<wire::SCreateTeam>(create).answer->team_info().team_id();
  EXPECT_EQ(Ask<wire::SCreateTeam>(create).code, wire::TEAM_ALREADY_IN_TEAM_ERROR);
  wire::CAskHelp help;
  help.set_team_id(team);
  auto asked = *Ask<wire::SAskHelp>(help).answer;
  EXPECT_EQ(Ask<wire::SAskHelp>(help).code, wire::TEAM_ASK_HELP_COOL_DOWN_ERROR);
  std::string ann = account.token;

  Login("", "bob");
  EXPECT_EQ(Ask<wire::SAskHelp>(help).code, wire::TEAM_NOT_MEMBER_ERROR);
  wire::CJoinTeam join;
  join.set_team_id(team);
  join.set_player_name("Bob");
  EXPECT_EQ(Ask<wire::SJoinTeam>(join).answer->team_info().members_size(), 2);
  wire::CSendHelp send;
  send.set_help_id(asked.help_info().help_id());
  EXPECT_EQ(Ask<wire::SSendHelp>(send).code, 0);
  EXPECT_EQ(Ask<wire::SSendHelp>(send).code, wire::TEAM_ALREADY_HELPED_ERROR);
  wire::CSendChannelChat say;
  say.mutable_channel_id()->set_channel_type(wire::TEAM);
  say.mutable_channel_id()->set_target_id(team);
  say.set_user_name("Bob");
  say.mutable_content()->set_content("hello");
  EXPECT_EQ(Ask<wire::SSendChannelChat>(say).code, 0);
  std::string bob = account.token;

  account.token = ann;
  EXPECT_EQ(Ask<wire::SGetMyHelpInfo>(wire::CGetMyHelpInfo()).answer->help_list(0).send_player_name(), "Bob");
  EXPECT_EQ(Ask<wire::SGetMyHelpInfo>(wire::CGetMyHelpInfo()).answer->help_list_size(), 0) << "a life that was used";
  wire::CGetTeamDetail detail;
  detail.set_team_id(team);
  auto info = Ask<wire::SGetTeamDetail>(detail).answer->team_info();
  EXPECT_EQ(info.weekly_helps(), 1);
  EXPECT_EQ(info.members(1).weekly_helps(), 1);
  auto unread = [&] { return Ask<wire::SGetMyTeamInfo>(wire::CGetMyTeamInfo()).answer->unread_chat_count(); };
  EXPECT_EQ(unread(), 1);
  wire::CGetChannelChats read;
  *read.mutable_channel_id() = say.channel_id();
  read.set_load_type(wire::FORWARD);
  auto chat = *Ask<wire::SGetChannelChats>(read).answer;
  ASSERT_GT(chat.added_contents_size(), 0);
  EXPECT_EQ(chat.added_contents(chat.added_contents_size() - 1).content(), "hello");
  EXPECT_EQ(unread(), 0);

  // One share for two: who comes too late gets a gift without a count.
  wire::CSendTeamPassGift share;
  share.set_team_id(team);
  share.set_total_count(1);
  wire::CClaimTeamPassGift claim;
  claim.set_gift_id(Ask<wire::SSendTeamPassGift>(share).answer->info().gift_id());
  EXPECT_EQ(Ask<wire::SClaimTeamPassGift>(claim).code, wire::TEAM_CAN_NOT_HELP_SELF_ERROR);
  account.token = bob;
  for (int time = 0; time < 2; ++time) EXPECT_EQ(Ask<wire::SClaimTeamPassGift>(claim).answer->info().total_count(), 1);
  Login("", "carl");
  EXPECT_EQ(Ask<wire::SJoinTeam>(join).answer->team_info().members_size(), 3);
  EXPECT_EQ(unread(), 0);
  EXPECT_EQ(Ask<wire::SClaimTeamPassGift>(claim).answer->info().total_count(), 0);
}

TEST_F(ServerTest, PairsPartners) {
  Login("", "ann");
  wire::CCreateTeam create;
  create.set_name("Pairs");
  create.set_player_name("Ann");
  wire::CJoinTeam join;
  join.set_team_id(Ask<wire::SCreateTeam>(create).answer->team_info().team_id());
  join.set_player_name("Bob");
  wire::CSendPartnerInvite invite;
  invite.set_activity_id("partner-1");
  wire::CAcceptPartnerInvite accept;
  accept.set_activity_id("partner-1");
  accept.set_invite_id(Ask<wire::SSendPartnerInvite>(invite).answer->info().invite_id());
  std::string ann = account.token;
  Login("", "bob");
  EXPECT_EQ(Ask<wire::SAcceptPartnerInvite>(accept).code, wire::TEAM_NOT_MEMBER_ERROR);
  Ask<wire::SJoinTeam>(join);
  auto pair = Ask<wire::SAcceptPartnerInvite>(accept).answer->info();
  EXPECT_EQ(pair.players_size(), 2);
  EXPECT_EQ(Ask<wire::SAcceptPartnerInvite>(accept).answer->info().pair_id(), pair.pair_id());
  wire::CUpdatePartnerScore score;
  score.set_pair_id(pair.pair_id());
  score.set_score(7);
  EXPECT_EQ(Ask<wire::SUpdatePartnerScore>(score).code, 0);

  account.token = ann;
  score.set_score(5);
  EXPECT_EQ(Ask<wire::SUpdatePartnerScore>(score).code, 0);
  wire::CGetPartnerTotalScore total;
  total.set_pair_id(pair.pair_id());
  EXPECT_EQ(Ask<wire::SGetPartnerTotalScore>(total).answer->score(), 12);
  wire::CGetChannelChats read;
  read.mutable_channel_id()->set_channel_type(wire::TEAM);
  read.mutable_channel_id()->set_target_id(join.team_id());
  read.set_load_type(wire::FORWARD);
  auto chat = *Ask<wire::SGetChannelChats>(read).answer;
  auto& note = chat.added_contents(chat.added_contents_size() - 1);
  EXPECT_EQ(note.content_type(), wire::TEAM_PARTNER_JOIN);
  EXPECT_EQ(note.user_name(), "Bob");  // to Ann, about Bob
}

// Two players, each with sessions of his own.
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
    account.token = token;  // lines open with the token of now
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
    ann_id = Login("", "ann");
    ann_token = account.token;
    bob_id = Login("", "bob");
    bob_token = account.token;
  }
  bool Until(const std::function<bool()>& holds) {
    return RunUntil(holds, [&] { ann->Update(), bob->Update(); });
  }
  void Match() {
    ann = engine::New<Duellist>(server->Address(), account, ann_token);
    bob = engine::New<Duellist>(server->Address(), account, bob_token);
    for (auto* one : {ann.get(), bob.get()}) {
      one->Open(ESessionType::EST_C2Match, "/pvp/match/socket.io/");
      one->system->Send(ESessionType::EST_C2Match, wire::CStartMatch());
    }
    ASSERT_TRUE(Until([&] { return ann->Has("PMatchSuccess") && bob->Has("PMatchSuccess"); }));
    EXPECT_EQ(ann->match.players_size(), 2);
    EXPECT_EQ(ann->match.level_id(), bob->match.level_id());
  }
  void Send(Duellist& one, const Message& message) { one.system->Send(ESessionType::EST_C2Fight, message); }
  void Enter(Duellist& one) {
    one.address = one.match.room_address();
    one.Open(ESessionType::EST_C2Fight, "/socket.io/");
    Send(one, wire::CEnterRoom());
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
  uint64_t ann_id = 0, bob_id = 0;
  std::string ann_token, bob_token;
  engine::Own<Duellist> ann, bob;
};

TEST_F(DuelTest, IsFoughtOverLinesThatBreak) {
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

  // Both lines break in the middle; what is said meanwhile arrives all the same, once.
  server->Control("drop");
  Send(*ann, frames);
  auto gone = [](Duellist& one) {
    return one.system->GetSession(ESessionType::EST_C2Fight)->State() == ESessionState::ESS_DisConnected;
  };
  ASSERT_TRUE(Until([&] { return gone(*ann) && gone(*bob); }));
  for (int i = 0; i < 4; ++i) engine::Step(0.3);  // lines that lived so short wait a second
  ASSERT_TRUE(Until([&] { return std::ranges::count(bob->pushes, "PFrameDataSync") == 2; }));
  Report(*ann, wire::RESULT_TYPE_CLEAR);
  ASSERT_TRUE(Until([&] { return ann->Has("PBattleOver") && bob->Has("PBattleOver"); }));
  EXPECT_EQ(bob->over.winner_id(), ann_id);
  EXPECT_EQ(std::ranges::count(bob->pushes, "PFrameDataSync"), 2);
}

// Who has a full board may watch the other, who still has to clear his own.
TEST_F(DuelTest, IsWonByAClearedBoardOnly) {
  struct {
    const char* how;
    std::vector<wire::MatchResultType> anns;
    bool ann_leaves;
    wire::MatchResultType bobs;
    bool bob_wins;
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
    for (auto* side : {ann.get(), bob.get()}) Enter(*side);
    ASSERT_TRUE(Until([&] { return ann->Has("PEnterRoomSuccess") && bob->Has("PEnterRoomSuccess"); }));
    for (auto result : one.anns) Report(*ann, result);
    if (one.ann_leaves) Send(*ann, wire::CLeaveRoom());
    ASSERT_TRUE(Until([&] { return bob->Has("PPlayerStateChange"); }));
    if (one.bobs) {
      EXPECT_FALSE(bob->Has("PBattleOver"));
      Report(*bob, one.bobs);
    }
    ASSERT_TRUE(Until([&] { return bob->Has("PBattleOver"); }));
    EXPECT_EQ(bob->over.winner_id(), one.bob_wins ? bob_id : 0);
    wins = one.bob_wins ? wins + 1 : std::max<int64_t>(wins - 1, 0);
    EXPECT_EQ(Score(bob_id), wins);
    EXPECT_EQ(Score(ann_id), 0);
  }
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
}

TEST_F(ServerTest, HandsOutFilesInPieces) {
  std::string whole = Fetch(server->Address() + "/files/CMakeLists.txt");
  EXPECT_TRUE(whole.starts_with("game_tests("));
  EXPECT_EQ(Fetch(server->Address() + "/files/CMakeLists.txt", 5, 9), whole.substr(5, 5));
  EXPECT_EQ(Fetch(server->Address() + "/files/CMakeLists.txt", 5), whole.substr(5));
  EXPECT_EQ(Fetch(server->Address() + "/files/CMakeLists.txt", 5000), "");
  EXPECT_EQ(Fetch(server->Address() + "/files/..%2fcore%2fCMakeLists.txt"), "");
}

TEST_F(ServerTest, NoticesASilentServerAndOutlivesALongLoad) {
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
