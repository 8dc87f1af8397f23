// Teams, partners and leaderboards on the game's own server.
#include <unistd.h>

#include <algorithm>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>

#include "net/protocol/activity.pb.h"
#include "net/protocol/chat_api.pb.h"
#include "net/protocol/leaderboard_api.pb.h"
#include "net/protocol/others.pb.h"
#include "net/protocol/team_api.pb.h"
#include "server_fixture.h"

namespace {

TEST_F(ServerTest, TeamMembersShareLivesChatAndGifts) {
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
  for (int time = 0; time < 2; ++time)
    EXPECT_EQ(Ask<wire::SSendHelp>(send).code, 0) << "the answer to the first request may have been lost";
  wire::CSendChannelChat say;
  say.mutable_channel_id()->set_channel_type(wire::TEAM);
  say.mutable_channel_id()->set_target_id(team);
  say.set_user_name("Bob");
  say.mutable_content()->set_content("hello");
  EXPECT_EQ(Ask<wire::SSendChannelChat>(say).code, 0);
  std::string bob = account.token;

  account.token = ann;
  const auto lives = Ask<wire::SGetMyHelpInfo>(wire::CGetMyHelpInfo()).answer;
  ASSERT_EQ(lives->help_list_size(), 1) << "a repeated request must not send another life";
  const auto& sent = lives->help_list(0);
  EXPECT_EQ(sent.send_player_name(), "Bob");
  EXPECT_GT(sent.send_id(), sent.send_time())
      << "the number must differ from those of free lives, which are counted from 1 or taken from the time";
  EXPECT_EQ(Ask<wire::SGetMyHelpInfo>(wire::CGetMyHelpInfo()).answer->help_list_size(), 0)
      << "a second request right after the first must not repeat the life";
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

  // One share for two players: the one who is too late gets a gift without a count.
  wire::CSendTeamPassGift share;
  share.set_team_id(team);
  share.set_total_count(1);
  wire::CClaimTeamPassGift claim;
  claim.set_gift_id(Ask<wire::SSendTeamPassGift>(share).answer->info().gift_id());
  EXPECT_EQ(Ask<wire::SSendTeamPassGift>(share).answer->info().gift_id(), claim.gift_id())
      << "sharing again must return the same gift";
  EXPECT_EQ(Ask<wire::SClaimTeamPassGift>(claim).code, wire::TEAM_CAN_NOT_HELP_SELF_ERROR);
  account.token = bob;
  for (int time = 0; time < 2; ++time) EXPECT_EQ(Ask<wire::SClaimTeamPassGift>(claim).answer->info().total_count(), 1);
  Login("", "carl");
  EXPECT_EQ(Ask<wire::SJoinTeam>(join).answer->team_info().members_size(), 3);
  EXPECT_EQ(unread(), 0);
  EXPECT_EQ(Ask<wire::SClaimTeamPassGift>(claim).answer->info().total_count(), 0);
  wire::CGetPassGiftList gifts;
  gifts.set_team_id(team);
  EXPECT_EQ(Ask<wire::SGetPassGiftList>(gifts).answer->gift_list_size(), 0);
  account.token = bob;
  EXPECT_EQ(Ask<wire::SGetPassGiftList>(gifts).answer->gift_list_size(), 1)
      << "the gift stays listed for Bob, because his answer may have been lost";

  wire::CDeleteAccount deletion;
  deletion.set_confirm(true);
  EXPECT_EQ(Ask<wire::SDeleteAccount>(deletion).code, 0);
  account.token = ann;
  chat = *Ask<wire::SGetChannelChats>(read).answer;
  for (auto& line : chat.added_contents()) EXPECT_NE(line.content(), "hello") << "Bob's messages go with his account";
}

// Games remember the numbers of what they have received, and ask for the chat lines after the last one that they know.
TEST_F(ServerTest, RestoringAnOlderStateReusesNoNumbers) {
  const std::string player = "player=" + std::to_string(Login());
  wire::CCreateTeam create;
  create.set_name("Rewound");
  wire::CSendChannelChat say;
  say.mutable_channel_id()->set_channel_type(wire::TEAM);
  say.mutable_channel_id()->set_target_id(Ask<wire::SCreateTeam>(create).answer->team_info().team_id());
  say.mutable_content()->set_content("hello");
  wire::CAskHelp help;
  help.set_team_id(say.channel_id().target_id());
  const std::string folder = server->Folder(), older = folder + "-older";
  server->Stop();
  std::filesystem::copy(folder, older);
  server->Start();
  const std::string letter = server->Control("mail?" + player), sale = server->Control("buy?" + player);
  const auto line = Ask<wire::SSendChannelChat>(say).answer->chat_id();
  const auto request = Ask<wire::SAskHelp>(help).answer->help_info().help_id();

  server->Stop();
  std::filesystem::remove_all(folder);
  std::filesystem::rename(older, folder);
  server->Start();
  EXPECT_NE(server->Control("mail?" + player), letter);
  EXPECT_NE(server->Control("buy?" + player), sale);
  EXPECT_GT(Ask<wire::SSendChannelChat>(say).answer->chat_id(), line);
  EXPECT_GT(Ask<wire::SAskHelp>(help).answer->help_info().help_id(), request);
}

TEST_F(ServerTest, PassesTeamLeadershipToPeopleBeforeRobots) {
  Login("", "ann");
  wire::CCreateTeam create;
  create.set_name("Heirs");
  wire::CJoinTeam join;
  join.set_team_id(Ask<wire::SCreateTeam>(create).answer->team_info().team_id());
  server->Control("clock?ms=3600000");  // robots have joined
  Ask<wire::SGetMyTeamInfo>(wire::CGetMyTeamInfo());
  server->Control("clock?ms=-3600000");
  const std::string ann = account.token;
  const auto bob = Login("", "bob");
  EXPECT_GT(Ask<wire::SJoinTeam>(join).answer->team_info().members_size(), 2);
  account.token = ann;
  wire::CLeaveTeam leave;
  leave.set_team_id(join.team_id());
  EXPECT_EQ(Ask<wire::SLeaveTeam>(leave).code, 0);
  wire::CGetTeamDetail detail;
  detail.set_team_id(join.team_id());
  EXPECT_EQ(Ask<wire::SGetTeamDetail>(detail).answer->team_info().leader_id(), int64_t(bob));
}

// Whatever a device claims, other players mustn't have to read endless texts, or fall behind because of it.
TEST_F(ServerTest, RejectsEndlessTextsAndImpossibleScores) {
  const std::string player = std::to_string(Login());
  wire::CCreateTeam create;
  create.set_name(std::string(2'000'000, 'x'));
  EXPECT_EQ(Ask<wire::SCreateTeam>(create).code, wire::TEAM_PARAM_INVALID_ERROR);
  create.set_name("Short");
  create.set_player_name(std::string(100'000, 'y'));
  EXPECT_EQ(Ask<wire::SCreateTeam>(create).answer->team_info().members(0).name().size(), 32u);
  wire::CUpdateMultipleLeaderboards update;
  auto& data = *update.add_data_list();
  data.set_leaderboard_type("casd");
  data.set_extra(R"({"name":"Two\nlines"})");
  (*data.mutable_unique_args())["ActivityId"] = "limits";
  for (const char* score : {"1e30", "-5", "many"}) {
    data.set_score(score);
    EXPECT_EQ(Ask<wire::SUpdateMultipleLeaderboards>(update).code, wire::PARAMETER_ERROR) << score;
  }
  for (const char* score : {"17", "12"}) {  // the lower one was sent first, but arrives late
    data.set_score(score);
    EXPECT_EQ(Ask<wire::SUpdateMultipleLeaderboards>(update).code, 0);
  }
  wire::CListMultipleLeaderboards list;
  *list.add_query_list()->mutable_update_data() = data;
  list.mutable_query_list(0)->set_leaderboard_type("casd");
  const auto own = Ask<wire::SListMultipleLeaderboards>(list).answer->leaderboards().at("casd").me();
  EXPECT_EQ(own.score(), 17u);
  EXPECT_EQ(own.extra(), R"({"name":"Two lines"})");
  for (int i = 0; i < 2000; ++i) *update.add_data_list() = data;
  EXPECT_EQ(Ask<wire::SUpdateMultipleLeaderboards>(update).code, wire::PARAMETER_ERROR);
}

// Texts stay on one line, keep their direction, and are never invisible.
TEST_F(ServerTest, RemovesInvisibleCharactersFromTexts) {
  Login();
  wire::CCreateTeam create;
  create.set_name("Two\nlines \u202eback");
  create.set_player_name("Ann\tLee");
  const auto team = Ask<wire::SCreateTeam>(create).answer->team_info();
  EXPECT_EQ(team.name(), "Two lines  back");
  EXPECT_EQ(team.members(0).name(), "Ann Lee");
  wire::CModifyPlayerName rename;
  rename.set_new_name("\u200b\u2067");
  EXPECT_EQ(Ask<wire::SModifyPlayerName>(rename).code, wire::TEAM_PARAM_INVALID_ERROR);
  wire::CSendChannelChat say;
  say.mutable_channel_id()->set_channel_type(wire::TEAM);
  say.mutable_channel_id()->set_target_id(team.team_id());
  wire::CGetChannelChats read;
  *read.mutable_channel_id() = say.channel_id();
  read.set_load_type(wire::FORWARD);
  const struct {
    const char *said, *heard;
  } lines[] = {{"a\r\nb", "a  b"},
               {"a\u0301\u0301\u0301\u0301\u0301\u0301\u0301 b", "a\u0301\u0301\u0301\u0301\u0301\u0301 b"},
               {"\u101c\u103b\u103e\u102d\u102f\u1037", "\u101c\u103b\u103e\u102d\u102f\u1037"},
               {"\U0001F468\u200d\U0001F467 \u2764\ufe0f", "\U0001F468\u200d\U0001F467 \u2764\ufe0f"}};
  for (auto& line : lines) {
    say.mutable_content()->set_content(line.said);
    EXPECT_EQ(Ask<wire::SSendChannelChat>(say).code, 0);
    const auto chat = *Ask<wire::SGetChannelChats>(read).answer;
    EXPECT_EQ(chat.added_contents(chat.added_contents_size() - 1).content(), line.heard);
  }
  say.mutable_content()->set_content("\u3164");
  EXPECT_EQ(Ask<wire::SSendChannelChat>(say).code, wire::CHAT_CONTENT_FORMAT_ERROR);
}

TEST_F(ServerTest, ForgetsCooldownsOfAClockThatRanAhead) {
  Login();
  wire::CCreateTeam create;
  create.set_name("Early");
  wire::CAskHelp help;
  help.set_team_id(Ask<wire::SCreateTeam>(create).answer->team_info().team_id());
  server->Control("clock?ms=900000000");
  Login();
  EXPECT_EQ(Ask<wire::SAskHelp>(help).code, 0);
  server->Control("clock?ms=-900000000");
  EXPECT_EQ(Ask<wire::SGetMyTeamInfo>(wire::CGetMyTeamInfo()).answer->next_ask_help_timestamp(), 0);
  EXPECT_EQ(Ask<wire::SAskHelp>(help).code, 0);
  EXPECT_EQ(Ask<wire::SAskHelp>(help).code, wire::TEAM_ASK_HELP_COOL_DOWN_ERROR);
}

TEST_F(ServerTest, RobotsJoinANewTeamAndSendLives) {
  Login();
  wire::CCreateTeam create;
  create.set_name("Alone");
  create.set_player_name("Ann");
  wire::CGetTeamDetail detail;
  detail.set_team_id(Ask<wire::SCreateTeam>(create).answer->team_info().team_id());
  wire::CAskHelp help;
  help.set_team_id(detail.team_id());
  EXPECT_EQ(Ask<wire::SAskHelp>(help).code, 0);
  auto lives = [&] { return Ask<wire::SGetMyHelpInfo>(wire::CGetMyHelpInfo()).answer->help_list_size(); };
  EXPECT_EQ(lives(), 0);
  server->Control("clock?ms=3600000");
  EXPECT_EQ(lives(), 5);
  server->Control("clock?ms=60000");
  EXPECT_EQ(lives(), 5) << "the lives must be reported again, because the answer may have been lost";
  EXPECT_EQ(Ask<wire::SGetTeamDetail>(detail).answer->team_info().members_size(), 10);
  wire::CSendTeamPassGift share;
  share.set_team_id(detail.team_id());
  share.set_total_count(3);
  EXPECT_EQ(Ask<wire::SSendTeamPassGift>(share).code, 0);
  wire::CGetPassGiftList list;
  list.set_team_id(detail.team_id());
  auto claimed = [&] { return Ask<wire::SGetPassGiftList>(list).answer->gift_list(0).claimed_players_size(); };
  EXPECT_EQ(claimed(), 0);
  server->Control("clock?ms=3600000");
  EXPECT_EQ(claimed(), 2) << "the last share must be left to people";
  server->Control("clock?ms=400000000");
  Login();
  EXPECT_EQ(lives(), 0) << "lives are repeated for some days only";
  server->Control("clock?ms=-407260000");
}

TEST_F(ServerTest, RobotsAnswerThankAndGive) {
  Login();
  wire::CJoinTeam join;
  join.set_team_id(Ask<wire::SGetRecommendTeams>(wire::CGetRecommendTeams()).answer->teams(0).team_id());
  join.set_player_name("Ann");
  ASSERT_EQ(Ask<wire::SJoinTeam>(join).code, 0);
  wire::CGetChannelChats read;
  read.mutable_channel_id()->set_channel_type(wire::TEAM);
  read.mutable_channel_id()->set_target_id(join.team_id());
  read.set_load_type(wire::FORWARD);
  auto last = [&] {
    auto chat = *Ask<wire::SGetChannelChats>(read).answer;
    return chat.added_contents(chat.added_contents_size() - 1).content();
  };
  wire::CGetHelpList wishes;
  wishes.set_team_id(join.team_id());
  wire::CSendHelp help;
  help.set_help_id(Ask<wire::SGetHelpList>(wishes).answer->help_list(0).help_id());
  help.set_player_name("Ann");
  EXPECT_EQ(Ask<wire::SSendHelp>(help).code, 0);
  EXPECT_EQ(last(), "Thank you, Ann!");

  wire::CSendChannelChat say;
  *say.mutable_channel_id() = read.channel_id();
  say.set_user_name("Ann");
  say.mutable_content()->set_content("Good morning!");
  EXPECT_EQ(Ask<wire::SSendChannelChat>(say).code, 0);
  EXPECT_EQ(last(), "Good morning!");
  server->Control("clock?ms=60000");
  EXPECT_EQ(last(), "Hi, Ann!");
  server->Control("clock?ms=-60000");

  wire::CGetPassGiftList gifts;
  gifts.set_team_id(join.team_id());
  for (int time = 0; time < 2; ++time)
    EXPECT_EQ(Ask<wire::SGetPassGiftList>(gifts).answer->gift_list_size(), 1) << "robots give one gift a day";
  server->Control("clock?ms=14400000");
  const auto gift = Ask<wire::SGetPassGiftList>(gifts).answer->gift_list(0);
  EXPECT_GT(gift.claimed_players_size(), 1);
  EXPECT_EQ(std::ranges::count(gift.claimed_players(), gift.player_id()), 0) << "they would thank themselves";
}

TEST_F(ServerTest, PairsPartnersAndAddsUpTheirScores) {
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
  EXPECT_EQ(Ask<wire::SSendPartnerInvite>(invite).code, 0) << "an invitation may arrive after the pair was formed";
  wire::CGetPartnerInviteList invites;
  invites.set_team_id(join.team_id());
  invites.set_activity_id("partner-1");
  EXPECT_EQ(Ask<wire::SGetPartnerInviteList>(invites).answer->invite_list_size(), 0);
  score.set_score(5);
  EXPECT_EQ(Ask<wire::SUpdatePartnerScore>(score).code, 0);
  wire::CGetPartnerTotalScore total;
  total.set_pair_id(pair.pair_id());
  EXPECT_EQ(Ask<wire::SGetPartnerTotalScore>(total).answer->score(), 12);
  score.set_score(3);  // an earlier one that was slow
  EXPECT_EQ(Ask<wire::SUpdatePartnerScore>(score).code, 0);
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
  EXPECT_NE(last.leader_board_entries(0).SerializeAsString(), now.leader_board_entries(0).SerializeAsString());
  EXPECT_GT(last.leader_board_entries_size(), 100) << "all places with a prize must be listed";

  get.set_leader_board_id("team_" + seasons.last_season_key());
  const auto best = Ask<wire::SGetLeaderBoard>(get).answer->leader_board_entries(0);
  wire::CJoinTeam join;
  join.set_team_id(std::stoll(best.leader_board_entry_id()));
  join.set_player_level(50);
  EXPECT_EQ(Ask<wire::SJoinTeam>(join).code, 0);
  EXPECT_EQ(Ask<wire::SGetLeaderBoard>(get).answer->leader_board_entries(0).score(), best.score())
      << "new members don't change a past season";

  const int64_t halfAYear = 200ll * 24 * 3600'000;
  server->Control("clock?ms=" + std::to_string(halfAYear));
  Login();
  const auto fame = *Ask<wire::SGetHallOfFame>(wire::CGetHallOfFame()).answer;
  get.set_leader_board_id("player_global_" +
                          Ask<wire::SGetSeasonKey>(wire::CGetSeasonKey()).answer->current_season_key());
  const auto later = *Ask<wire::SGetLeaderBoard>(get).answer;
  server->Control("clock?ms=" + std::to_string(-halfAYear));
  EXPECT_EQ(later.me().score(), 50u) << "players enter a new season with their level";
  std::set<std::string> rivals{player};
  for (const auto& season : {now, last, later}) {
    int inTeams = 0;
    for (auto& row : season.leader_board_entries()) {
      if (row.leader_board_entry_id() == player) continue;
      EXPECT_TRUE(rivals.insert(row.leader_board_entry_id()).second) << "each season has rivals of its own";
      inTeams += row.extra().find(R"("TeamId":0,)") == std::string::npos;
    }
    EXPECT_GT(inTeams, 0) << "a tap on some of them opens their team";
  }
  for (auto& season : fame.entries())
    if (season.season_key() == "player_global_" + seasons.current_season_key())
      EXPECT_EQ(season.top_entries(0).SerializeAsString(), now.leader_board_entries(0).SerializeAsString())
          << "a season must end as players have watched it, and stay so";
  EXPECT_EQ(std::ranges::count(fame.entries(), "player_global_" + seasons.current_season_key(),
                               [](auto& season) { return season.season_key(); }),
            1)
      << "the hall of fame must keep earlier seasons";
}

// Each answer holds a part of the board, and the player's own row, which may be elsewhere.
TEST_F(ServerTest, RanksEverybodyOnceWhicheverRowsAreRequested) {
  const std::string player = std::to_string(Login());
  wire::CGetLeaderBoard get;
  get.set_leader_board_id("player_global_" +
                          Ask<wire::SGetSeasonKey>(wire::CGetSeasonKey()).answer->current_season_key());
  for (uint32_t level : {1, 50, 9000}) {
    wire::CUpdatePlayerInfo update;
    update.set_player_level(level);
    EXPECT_EQ(Ask<wire::SUpdatePlayerInfo>(update).code, 0);
    get.set_offset(0), get.set_limit(0);
    const auto all = *Ask<wire::SGetLeaderBoard>(get).answer;
    std::set<std::string> ids;
    for (auto& row : all.leader_board_entries()) {
      ids.insert(row.leader_board_entry_id());
      EXPECT_EQ(row.rank(), ids.size()) << "somebody is listed twice, or a place is missing";
    }
    EXPECT_EQ(all.me().leader_board_entry_id(), player);
    EXPECT_EQ(all.me().score(), level);
    EXPECT_EQ(all.me().SerializeAsString(), all.leader_board_entries(int(all.me().rank()) - 1).SerializeAsString());
    get.set_offset(10), get.set_limit(5);
    const auto part = *Ask<wire::SGetLeaderBoard>(get).answer;
    ASSERT_EQ(part.leader_board_entries_size(), 5);
    EXPECT_EQ(part.leader_board_entries(0).SerializeAsString(), all.leader_board_entries(10).SerializeAsString());
    EXPECT_EQ(part.me().SerializeAsString(), all.me().SerializeAsString());
  }
}

// Returns a request that reports the player's score in an event's run, and asks for its board.
wire::CListMultipleLeaderboards ScoreOf(const std::string& type, const std::string& score, const std::string& run) {
  wire::CListMultipleLeaderboards list;
  auto& query = *list.add_query_list();
  query.set_leaderboard_type(type);
  auto& own = *query.mutable_update_data();
  own.set_leaderboard_type(type);
  own.set_score(score);
  (*own.mutable_unique_args())["ActivityId"] = run;
  return list;
}

// In an event of three days, players who play every day end about eighth, and those who play a lot are first. It makes
// no difference whether they score with each level or with what they have saved up.
TEST_F(ServerTest, RanksPlayersByHowMuchTheyPlay) {
  constexpr int kDays = 3, kDay = 86'400'000;
  auto rankWith = [&](int levelsADay, int atOnce) {
    const std::string device = std::to_string(levelsADay * 100 + atOnce), player = std::to_string(Login("", device));
    auto list = ScoreOf("casd", "0", "casd-" + player);
    list.mutable_query_list(0)->set_count(100);
    auto& own = *list.mutable_query_list(0)->mutable_update_data();
    auto rank = [&] {
      return Ask<wire::SListMultipleLeaderboards>(list).answer->leaderboards().at("casd").me().rank();
    };
    for (int day = 0, score = 0; day < kDays; ++day) {
      for (int level = 0; level < levelsADay; level += atOnce) {
        own.set_score(std::to_string(score += 5 * atOnce));
        rank();
      }
      server->Control("clock?ms=" + std::to_string(kDay));
      Login("", device);
    }
    const auto last = rank();
    server->Control("clock?ms=-" + std::to_string(kDays * kDay));
    return last;
  };
  for (int atOnce : {1, 11}) {
    const auto regular = rankWith(11, atOnce);
    EXPECT_GE(regular, 5u);
    EXPECT_LE(regular, 11u);
  }
  EXPECT_EQ(rankWith(35, 1), 1u);
  EXPECT_EQ(rankWith(35, 35), 1u);
}

// Nobody on a board loses points, even if the leader gains very few.
TEST_F(ServerTest, ScoresOnABoardNeverDrop) {
  Login();
  std::map<std::string, uint64_t> scores;
  for (const char* score : {"25", "50", "75", "100", "101", "102"}) {
    const auto list = ScoreOf("walks", score, "walks-0");
    const auto board = Ask<wire::SListMultipleLeaderboards>(list).answer->leaderboards().at("walks");
    for (auto& entry : board.leaderboard_entries()) {
      auto& known = scores[entry.leaderboard_entry_id()];
      EXPECT_GE(entry.score(), known) << entry.extra() << " at " << score;
      known = entry.score();
    }
  }
}

TEST_F(ServerTest, EachBoardHasADifferentLeader) {
  Login();
  std::set<std::string> leaders;
  for (const char* type : {"casd", "monopoly", "happy_food", "super_star"}) {
    wire::CListMultipleLeaderboards list;
    list.add_query_list()->set_leaderboard_type(type);
    const auto board = Ask<wire::SListMultipleLeaderboards>(list).answer->leaderboards().at(type);
    leaders.insert(board.leaderboard_entries(0).leaderboard_entry_id());
  }
  EXPECT_EQ(leaders.size(), 4u);
}

// The first request for a board may come on the last evening, or after the end.
TEST_F(ServerTest, FillsABoardThatIsRequestedLate) {
  Login();
  const auto events = Ask<wire::SGetActivities>(wire::CGetActivities()).answer->activities();
  const auto event = std::ranges::find_if(events, [](auto& e) { return e.reward_end_time() > e.end_time(); });
  ASSERT_NE(event, events.end());
  const auto now = Ask<wire::SHeartBeat>(wire::CHeartBeat()).answer->timestamp();
  const auto boardAt = [&](uint64_t time, const std::string& type) {
    const auto ahead = int64_t(time - now);
    server->Control("clock?ms=" + std::to_string(ahead));
    Login();
    const auto list = ScoreOf(type, "40", event->activity_id());
    const auto board = Ask<wire::SListMultipleLeaderboards>(list).answer->leaderboards().at(type);
    server->Control("clock?ms=" + std::to_string(-ahead));
    return board;
  };
  EXPECT_GT(boardAt(event->end_time() - 3600'000, "evening").me().rank(), 10u)
      << "a late start must not bring first place";
  const auto board = boardAt((event->end_time() + event->reward_end_time()) / 2, "late");
  EXPECT_FALSE(board.has_me());
  ASSERT_GT(board.leaderboard_entries_size(), 100);
  for (auto& entry : board.leaderboard_entries()) EXPECT_LT(entry.score(), 1000u);
  EXPECT_GT(board.leaderboard_entries(0).score(), 0u);
}

// The operator may extend an event while it is running.
TEST_F(ServerTest, CountsScoresAfterAnEventIsExtended) {
  const auto calendar = std::filesystem::path(testing::TempDir()) / ("longer" + std::to_string(getpid()));
  std::filesystem::create_directory(calendar);
  const int64_t hours = std::time(nullptr) / 3600;  // since 1970, when its only run began
  const auto endsIn = [&](int64_t more) {
    std::ofstream(calendar / "long.json") << R"({"type": "OPS_EVENT_TYPE_CASD", "everyHours": 10000000, "hours": )"
                                          << hours + more << R"(, "rewardHours": 24})";
  };
  endsIn(2);
  Begin("--ping 8000", calendar.c_str());  // a server of its own
  Login();
  const auto score = [&](const char* told) {
    const auto list = ScoreOf("casd", told, "casd-0");
    return Ask<wire::SListMultipleLeaderboards>(list).answer->leaderboards().at("casd").me().score();
  };
  EXPECT_EQ(score("40"), 40u);
  server->Control("clock?ms=10800000");
  Login();
  EXPECT_EQ(score("50"), 40u);
  endsIn(5);
  EXPECT_EQ(score("50"), 50u);
  std::filesystem::remove_all(calendar);
}

}  // namespace
