#include <gtest/gtest.h>

#include "core/device/sdk_events.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/services/team_service.h"
#include "core/subjects.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "engine/ui/text_input.h"
#include "engine/ui/ui_rect.h"
#include "net/protocol/chat_api.pb.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/team_api.pb.h"
#include "social/team/chat.h"
#include "social/team/team_manager.h"
#include "storage/common.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "storage/taken.h"
#include "storage/team.h"
#include "tests/play/nap.h"
#include "tests/social/at_home.h"
#include "ui/notices/waiting_view.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr int64_t kSelf = 9;

// A server with a few teams. Members of a team get its messages, requests and gifts.
struct Server {
  int64_t own = 0;
  bool reachable = true, loses = false, losesLines = false;
  int pings = 0, joins = 0;
  int32_t level = 0;      // of the player, as the server was told
  int64_t asksAgain = 0;  // server ms from which on the player may ask for lives
  std::vector<int64_t> teams{5, 6, 7};
  int64_t leader = 1;
  std::vector<std::pair<int64_t, std::string>> members{{1, "Ann"}, {2, "Ben"}, {kSelf, "Me"}};
  std::vector<wire::RecvContent> lines;
  std::vector<wire::HelpInfo> helps;
  std::vector<wire::TeamPassGiftInfo> gifts;
  std::vector<std::string> said;

  void Fill(wire::TeamInfoWithMembers& team, int64_t id) const {
    team.set_team_id(id);
    team.set_name("Team" + std::to_string(id));
    team.set_badge(int32_t(id));
    team.set_leader_id(leader);
    for (auto& [player, name] : members) {
      auto* member = team.add_members();
      member->set_player_id(player);
      member->set_name(name);
      member->set_level(int32_t(30 + player));
    }
  }
  void Say(uint64_t id, int64_t player, std::string name, std::string text, int32_t note = 0) {
    wire::RecvContent line;
    line.set_chat_id(id);
    line.set_user_id(uint64_t(player));
    line.set_user_name(std::move(name));
    line.set_content(std::move(text));
    line.set_timestamp(int64_t(1000 + id));
    line.set_content_type(note);
    if (note) line.set_chat_type(wire::SYSTEM_MESSAGE);
    lines.push_back(line);
  }
  void AskLives(int64_t id, int64_t player, int32_t target) {
    wire::HelpInfo help;
    help.set_help_id(id);
    help.set_player_id(player);
    help.set_player_name("Ben");
    help.set_target_count(target);
    help.set_timestamp(2'000'000);
    helps.push_back(help);
  }
  void Give(int64_t id, int64_t player) {
    wire::TeamPassGiftInfo gift;
    gift.set_gift_id(id);
    gift.set_player_id(player);
    gift.set_player_name("Ann");
    gift.set_total_count(5);
    gift.set_timestamp(1767225500000);
    gifts.push_back(gift);
  }

  std::vector<ServerAnswer> Answers() {
    return {::Answers<wire::CTeamPing, wire::STeamPing>([this](auto&, auto&) { return ++pings, reachable ? 0 : 1; }),
            ::Answers<wire::CGetRecommendTeams, wire::SGetRecommendTeams>([this](auto&, auto& answer) {
              for (int64_t id : teams) {
                auto* team = answer.add_teams();
                team->set_team_id(id);
                team->set_name("Team" + std::to_string(id));
                team->set_member_count(int32_t(id));
              }
              return 0;
            }),
            ::Answers<wire::CJoinTeam, wire::SJoinTeam>([this](auto& ask, auto& answer) {
              if (++joins; ask.team_id() == 7) return 304;
              Fill(*answer.mutable_team_info(), own = ask.team_id());
              return loses ? 7 : 0;
            }),
            ::Answers<wire::CCreateTeam, wire::SCreateTeam>([this](auto& ask, auto& answer) {
              Fill(*answer.mutable_team_info(), own = 8);
              answer.mutable_team_info()->set_name(ask.name());
              return 0;
            }),
            ::Answers<wire::CUpdatePlayerInfo, wire::SUpdatePlayerInfo>(
                [this](auto& ask, auto&) { return level = ask.player_level(), 0; }),
            ::Answers<wire::CLeaveTeam, wire::SLeaveTeam>([this](auto&, auto&) { return own = 0, 0; }),
            ::Answers<wire::CGetMyTeamInfo, wire::SGetMyTeamInfo>([this](auto&, auto& answer) {
              answer.set_team_id(own);
              answer.set_next_ask_help_timestamp(asksAgain);
              return 0;
            }),
            ::Answers<wire::CAskHelp, wire::SAskHelp>([](auto&, auto&) { return wire::TEAM_ASK_HELP_COOL_DOWN_ERROR; }),
            ::Answers<wire::CGetTeamDetail, wire::SGetTeamDetail>([this](auto& ask, auto& answer) {
              Fill(*answer.mutable_team_info(), ask.team_id());
              return 0;
            }),
            ::Answers<wire::CGetChannelChats, wire::SGetChannelChats>([this](auto& ask, auto& answer) {
              for (auto& line : lines)
                if (ask.load_type() == wire::FORWARD ? line.chat_id() > ask.max_chat_id()
                                                     : line.chat_id() < ask.min_chat_id())
                  *answer.add_added_contents() = line;
              return loses ? 7 : 0;
            }),
            ::Answers<wire::CSendChannelChat, wire::SSendChannelChat>([this](auto& ask, auto&) {
              said.push_back(ask.content().content());
              Say(900 + said.size(), kSelf, "Me", said.back());
              return losesLines ? 7 : 0;
            }),
            ::Answers<wire::CGetHelpList, wire::SGetHelpList>([this](auto&, auto& answer) {
              for (auto& help : helps) *answer.add_help_list() = help;
              return 0;
            }),
            ::Answers<wire::CSendHelp, wire::SSendHelp>([this](auto& ask, auto&) {
              for (auto& help : helps)
                if (help.help_id() == ask.help_id()) {
                  if (!help.helpers_size()) help.add_helpers(kSelf);
                  return loses ? 7 : 0;
                }
              return 309;
            }),
            ::Answers<wire::CGetPassGiftList, wire::SGetPassGiftList>([this](auto&, auto& answer) {
              for (auto& gift : gifts) *answer.add_gift_list() = gift;
              return 0;
            }),
            ::Answers<wire::CClaimTeamPassGift, wire::SClaimTeamPassGift>([this](auto& ask, auto& answer) {
              for (auto& gift : gifts)
                if (gift.gift_id() == ask.gift_id()) {
                  if (!gift.claimed_players_size()) gift.add_claimed_players(kSelf);
                  *answer.mutable_info() = gift;
                }
              return loses ? 7 : 0;
            })};
  }
};
struct TeamPlayer : Player {
  explicit TeamPlayer(Server& server)
      : Player({.save =
                    [] {
                      GetStorage<StorageTMatch>().mainLevel = 25;
                      GetStorage<StorageCommon>().playerId = kSelf;
                      Currency::Get().Add(201, 1000, {});
                    },
                .answers = server.Answers()}) {
    GoHomeAndConnect(*this);
  }
  bool OpenTeam(std::string_view shows) {
    UIViewSystem::Instance()->Open("TeamMainPopup");
    return Waits([&] { return Sees(shows); });
  }
  bool LooksAtATeam() {
    if (!OpenTeam("Team5") || !Tap("JoinButton") || !Waits([&] { return Sees("Ben"); })) return false;
    Play(0.5);
    return true;
  }
  void ComeToTeam() {
    Team::Get().OnLobbyReady();
    Waits([] { return Team::Get().HasTeam(); });
  }
  void Look(const std::string& picture) {
    Play(0.5);
    Picture(picture);
  }
};
int64_t Coins() { return Currency::Get().Amount(201); }

}  // namespace

TEST(Team, IsJoinedAndLeftByTouch) {
  Server server;
  TeamPlayer player(server);
  ASSERT_TRUE(player.OpenTeam("Team5"));
  player.Look("team_recommended");
  player.Tap("JoinButton");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Ben"); }));
  player.Look("team_details");
  player.Tap("ButtonGroup/JoinButton");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ChatInput"); }));
  EXPECT_EQ(Team::Get().TeamId(), server.own);
  EXPECT_GT(server.own, 0);
  player.Look("team_chat_empty");

  player.Tap("CreateButton");  // now it leads to the player's own team
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Ann"); }));
  player.Look("team_own");
  player.Tap("DetailButton");
  player.Play(0.5);
  player.Tap("LeaveButton");
  player.Play(1);
  player.Tap("YesButton");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Team5"); }));
  EXPECT_FALSE(Team::Get().HasTeam());

  server.own = 6;  // meanwhile, on another device
  Team::Get().OnLobbyReady();
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ChatInput"); }));
  EXPECT_EQ(Team::Get().TeamId(), 6);
  server.own = 0;
  Team::Get().OnLobbyReady();
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Team5"); }));
  EXPECT_TRUE(player.Waits([&] { return player.Sees("You are no longer a member of your team."); }));
}

TEST(Team, ShowsAWaitingSignForSlowAnswers) {
  Server server;
  TeamPlayer player(server);
  ASSERT_TRUE(player.LooksAtATeam());
  auto waits = [] { return bool(UIViewSystem::Instance()->Get<WaittingView>()); };
  APIManager::Instance().SetEnabled(false);  // the answer is on its way
  player.Tap("ButtonGroup/JoinButton");
  player.Play(0.2);
  EXPECT_FALSE(waits()) << "a quick answer needs no waiting sign";
  player.Play(0.5);
  EXPECT_TRUE(waits());
  player.TapAt(player.PixelsOf(*player.Find("ButtonGroup/JoinButton")));
  APIManager::Instance().SetEnabled(true);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ChatInput"); }));
  player.Play(0.2);
  EXPECT_FALSE(waits());
  EXPECT_EQ(server.joins, 1);
}

TEST(Team, ReportsALostAnswerWhenJoining) {
  Server server;
  TeamPlayer player(server);
  ASSERT_TRUE(player.LooksAtATeam());
  server.loses = true;  // the server accepts the player, but its answer is lost
  player.Tap("ButtonGroup/JoinButton");
  EXPECT_TRUE(player.Waits([&] { return player.Sees("That didn't work. Try again!"); }));
  EXPECT_TRUE(player.Waits([&] { return player.Sees("ChatInput"); }))
      << "the player is a member although the answer was lost";
}

TEST(Team, ListKeepsItsPositionWhileMoreTeamsLoad) {
  Server server;
  for (int64_t id = 8; id < 30; ++id) server.teams.push_back(id);
  TeamPlayer player(server);
  ASSERT_TRUE(player.OpenTeam("Team5"));
  for (int i = 0; i < 4; ++i) {
    player.Drag("TeamList", {0, 900});
    player.Play(1);
  }
  EXPECT_TRUE(player.Sees("Team29"));
}

TEST(Team, CreatingATeamCostsCoins) {
  Server server;
  TeamPlayer player(server);
  ASSERT_TRUE(player.OpenTeam("Team5"));
  player.Tap("MenuBarGroup/CreateButton");
  player.Play(0.3);
  const int64_t before = Coins();
  player.Tap("NameInput");
  player.Type("Ab");
  player.Tap("CreateButton/Price");
  player.Look("team_create_refused");
  EXPECT_TRUE(player.Sees("That name is too short or too long."));
  player.Play(1);
  player.Tap("NameInput");
  player.Type("c Club");
  player.Tap("EnlargeButton");
  player.Tap("CreateButton/Price");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ChatInput"); }));
  EXPECT_EQ(TheTeam().TeamName(), "Abc Club");
  EXPECT_EQ(Coins(), before - 50);
}

// Players who look something up in another app must find their new team as they left it.
TEST(Team, CreationPageSurvivesAPause) {
  Server server;
  TeamPlayer player(server);
  ASSERT_TRUE(player.OpenTeam("Team5"));
  player.Tap("MenuBarGroup/CreateButton");
  player.Play(0.3);
  player.Tap("NameInput");
  player.Type("Abc Club");
  const auto badge = [&]() -> std::shared_ptr<const Sprite> { return player.Find("Badge")->Get<Image>()->sprite; };
  const auto chosen = badge();
  const int pings = server.pings;
  for (int i = 0; i < 3; ++i) EXPECT_EQ(ChangedByANap(player), "");
  player.Play(2);
  EXPECT_EQ(badge(), chosen);
  EXPECT_GT(server.pings, pings) << "after a pause, the server must be pinged at once";
}

TEST(Team, ChatOffersHelpAndGiftsOnceEach) {
  Server server;
  server.own = 5;
  server.Say(1, 1, "Ann", "", wire::TEAM_CREATE);
  server.Say(2, 1, "Ann", "Good morning, team! Who else is stuck on a really hard level today? I am, since yesterday.");
  server.Say(3, kSelf, "Me", "Me too");
  server.Say(4, 1, "Ann", "A kind of message that only newer versions show");
  server.lines.back().set_chat_type(wire::TEAM_CONGRATULATION);
  server.AskLives(4, 2, 2);
  server.Give(5, 1);
  server.Give(6, kSelf);
  TeamPlayer player(server);
  player.ComeToTeam();
  ASSERT_TRUE(player.OpenTeam("Me too"));
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Help") && player.Sees("Collect"); }));
  player.Look("team_chat");
  EXPECT_FALSE(player.Sees("newer versions"));

  const int64_t before = Coins();
  player.Tap("Help");
  ASSERT_TRUE(player.Waits([&] { return server.helps[0].helpers_size() == 1; }));
  player.Play(0.2);
  EXPECT_EQ(Coins(), before + 1);
  player.Tap("Help");  // each player can help only once
  player.Play(2);
  EXPECT_EQ(Coins(), before + 1);

  player.Tap("Collect");
  ASSERT_TRUE(player.Waits([&] { return server.gifts[0].claimed_players_size() == 1; }));
  player.Look("team_gift");
}

TEST(Team, SentLifeIsPaidOnceEvenIfTheAnswerIsLost) {
  Server server;
  server.own = 5;
  server.AskLives(4, 2, 5);
  server.loses = true;
  int64_t before = 0;
  {
    TeamPlayer player(server);
    player.ComeToTeam();
    ASSERT_TRUE(player.OpenTeam("Help"));
    player.Play(1);
    before = Coins();
    player.Tap("Help");
    ASSERT_TRUE(player.Waits([&] { return server.helps[0].helpers_size() == 1; }));
    player.Play(130);
    EXPECT_EQ(Coins(), before);
    EXPECT_EQ(GetStorage<StorageTaken>().unpaidHelps.Count(), 1u);
    server.loses = false;
    EXPECT_TRUE(player.Waits([&] { return Coins() == before + 1; }, 70));
    player.Play(130);
    EXPECT_EQ(Coins(), before + 1) << "the coin must be paid only once";
  }
  // The game ended before the answer could come.
  TeamPlayer player(server);
  for (int64_t id : {4, 9}) GetStorage<StorageTaken>().unpaidHelps.Add(id);  // for 9, others were faster
  before = Coins();
  player.ComeToTeam();
  ASSERT_TRUE(player.OpenTeam("ChatInput"));
  EXPECT_TRUE(player.Waits([&] { return Coins() == before + 2; }));
  player.Play(70);
  EXPECT_EQ(Coins(), before + 2) << "each coin must be paid only once";
}

// The player has asked on another device, or the answer was lost.
TEST(Team, ShowsWhenLivesCanBeRequestedAgain) {
  Server server;
  server.own = 5;
  TeamPlayer player(server);
  player.ComeToTeam();
  ASSERT_TRUE(player.OpenTeam("ChatInput"));
  player.Play(1);
  server.asksAgain = int64_t(ServerTime::Get().NowMs()) + 3600'000;
  player.Tap("GuildHelpButton");
  EXPECT_TRUE(player.Waits([&] { return player.Sees("TimeButton"); }, 2));
}

TEST(Team, GiftIsGrantedOnceEvenIfTheAnswerIsLost) {
  Server server;
  server.own = 5;
  server.Give(5, 1);
  server.loses = true;
  TeamPlayer player(server);
  player.ComeToTeam();
  ASSERT_TRUE(player.OpenTeam("Collect"));
  player.Play(1);
  const Own<Object> reader = New<Object>();
  int jumps = 0;
  ChatSource::Changed.Add({reader.get(), [&](bool toEnd) { jumps += toEnd; }});
  player.Tap("Collect");
  EXPECT_TRUE(player.Waits([&] { return server.gifts[0].claimed_players_size() == 1; }));
  EXPECT_TRUE(player.Waits([] { return GetStorage<StorageTeam>().passGiftClaimCount == 1; }));
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Team Gift"); }));
  player.Play(70);
  EXPECT_EQ(GetStorage<StorageTeam>().passGiftClaimCount, 1) << "the gift must be granted only once";
  EXPECT_EQ(jumps, 0) << "the list must not jump to its end, because nothing new is there";
}

TEST(Team, GiftIsGrantedEvenIfThePlayerLeavesTheTeam) {
  Server server;
  server.own = 5;
  server.Give(5, 1);
  TeamPlayer player(server);
  player.ComeToTeam();
  ASSERT_TRUE(player.OpenTeam("Collect"));
  player.Play(1);
  APIManager::Instance().SetEnabled(false);  // the answers are on their way
  TheTeam().LeaveTeam().Detach();
  player.Tap("Collect");
  APIManager::Instance().SetEnabled(true);
  ASSERT_TRUE(player.Waits([] { return !TheTeam().HasTeam(); }));
  EXPECT_TRUE(player.Waits([] { return GetStorage<StorageTeam>().passGiftClaimCount == 1; }));
}

TEST(Team, IsReplacedByTheTeamOfAnotherSave) {
  Server server;
  server.own = 5;
  TeamPlayer player(server);
  player.ComeToTeam();
  ASSERT_TRUE(player.OpenTeam("ChatInput"));
  ASSERT_TRUE(player.Waits([] { return TheTeam().TeamName() == "Team5"; }));
  UIViewSystem::Instance()->CloseAll({});
  player.Play(1);
  GetStorage<StorageTeam>().teamId = server.own = 6;
  EventManager::Instance().Trigger(SDKEvents::ProfileResolvedEvent{});
  EXPECT_TRUE(player.Waits([&] { return server.level == 25; })) << "the others would see the other save's level";
  Team::Get().OnLobbyReady();
  EXPECT_TRUE(player.Waits([] { return TheTeam().TeamName() != "Team5"; }));
}

// The game ended before it could hear that the player has got the last share.
TEST(Team, GiftClaimedBeforeARestartIsGrantedOnce) {
  Server server;
  server.own = 5;
  server.Give(5, 1);
  server.gifts[0].set_total_count(1);
  server.gifts[0].add_claimed_players(kSelf);
  TeamPlayer player(server);
  player.ComeToTeam();
  ASSERT_TRUE(player.OpenTeam("ChatInput"));
  EXPECT_TRUE(player.Waits([] { return GetStorage<StorageTeam>().passGiftClaimCount == 1; }));
  player.Play(70);
  EXPECT_EQ(GetStorage<StorageTeam>().passGiftClaimCount, 1) << "the gift must be granted only once";
}

TEST(Team, ChatSendsMessagesAndHidesMutedMembers) {
  Server server;
  server.own = 5;
  for (uint64_t id = 1; id <= 12; ++id) server.Say(id, 1, "Ann", "Line " + std::to_string(id));
  TeamPlayer player(server);
  player.ComeToTeam();
  ASSERT_TRUE(player.OpenTeam("Line 12"));
  player.Tap("ChatInput");
  player.Type("Hello!");
  player.Tap("SendButton");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Hello!"); }));
  EXPECT_EQ(server.said, std::vector<std::string>{"Hello!"});
  player.Look("team_said");

  // A member who is muted in this team, until that is undone.
  TheTeam().Block(1, true);
  player.Play(0.1);
  EXPECT_FALSE(player.Sees("Line 12"));
  TheTeam().Block(1, false);
  player.Play(0.1);
  EXPECT_TRUE(player.Sees("Line 12"));
}

// Laughter and addresses have no spaces at which a line could break.
TEST(Team, ChatShowsLongWordsAtFullSize) {
  Server server;
  server.own = 5;
  const std::string laughter(100, 'h');
  server.Say(1, 1, "Ann", laughter);
  TeamPlayer player(server);
  player.ComeToTeam();
  ASSERT_TRUE(player.OpenTeam(laughter));
  auto& line = *player.Find(laughter)->Get<Label>();
  EXPECT_EQ(line.Block().UsedSize(), *line.letters);
}

// Otherwise the player would think that the message is lost, and write it again.
TEST(Team, SentMessageAppearsSoonEvenIfAnAnswerIsLost) {
  Server server;
  server.own = 5;
  TeamPlayer player(server);
  player.ComeToTeam();
  ASSERT_TRUE(player.OpenTeam("ChatInput"));
  player.Play(2);
  const auto says = [&](bool& loses) {
    player.Tap("ChatInput");
    player.Type("Hello!");
    loses = true;
    player.Tap("SendButton");
    player.Play(0.3);
    loses = false;
    return player.Waits([&] { return TeamChat::Instance()->Rows().size() == server.said.size(); }, 8);
  };
  EXPECT_TRUE(says(server.loses)) << "the answer with the list of messages was lost";
  EXPECT_TRUE(says(server.losesLines)) << "the answer to the sent message was lost";
  const auto line = [&] { return player.Find("ChatInput")->Get<TextInput>()->Text(); };
  EXPECT_EQ(line(), "") << "the player would send it again";
  EXPECT_EQ(server.said.size(), 2u);

  player.Tap("ChatInput");
  player.Type("Hello!");
  server.losesLines = true;
  player.Tap("SendButton");
  player.LeaveWindows();
  server.losesLines = false;
  ASSERT_TRUE(player.OpenTeam("ChatInput"));
  player.Play(2);
  player.Tap("ChatInput");
  player.Type("Hello!");
  server.Say(950, 1, "Ann", "Hi!");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Hi!"); }, 70));
  EXPECT_EQ(line(), "Hello!") << "the player is about to say it once more";
}

TEST(Team, LoadsTheDataOfANewMember) {
  Server server;
  server.own = 5;
  TeamPlayer player(server);
  player.ComeToTeam();
  ASSERT_TRUE(player.OpenTeam("ChatInput"));
  player.Play(2);
  server.members.push_back({3, "Cleo"});
  server.Say(1, 3, "Cleo", "Cleo", wire::TEAM_JOIN);
  player.Play(61);
  ASSERT_TRUE(player.Sees("Cleo joined the team"));
  EXPECT_TRUE(TheTeam().Own()->Find(3)) << "without this data, the member's messages have no portrait";
}

TEST(Team, LeaderCanRemoveMembersFromTheTeamsDetails) {
  Server server;
  server.own = 5;
  server.leader = kSelf;
  TeamPlayer player(server);
  player.ComeToTeam();
  TheTeam().Block(2, true);
  TheTeam().AskOwn().Detach();
  TheTeam().ShowTeam(5);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Ben"); }));
  player.Play(0.5);
  EXPECT_FALSE(TheTeam().IsPlayerBlock(2)) << "a leader couldn't unmute them";
  player.Tap("Ben");
  player.Play(0.1);
  EXPECT_TRUE(player.Sees("Remove"));
  player.Tap("LeaveButton");
  player.Look("team_leader_leaves");
  EXPECT_NE(player.Text("TipsText").find("Somebody else will lead the team"), std::string::npos);

  player.Tap("NoButton");
  player.Play(1);
  player.LeaveWindows();
  TheTeam().ShowTeam(6);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ButtonGroup/JoinButton"); }));
  player.Play(0.5);
  player.Tap("ButtonGroup/JoinButton");
  player.Play(1);
  player.Look("team_leader_changes");
  EXPECT_NE(player.Text("UIGuildReplace(Clone)/Root/DescText").find("Somebody else will lead"), std::string::npos);
}

TEST(Team, WindowWaitsWhileTheServerIsUnreachable) {
  Server server;
  TeamPlayer player(server);
  ASSERT_TRUE(player.OpenTeam("Team5"));
  player.Tap("MenuBarGroup/SearchButton");
  player.Play(0.2);
  const auto height = [] {
    for (auto& view : UIViewSystem::Instance()->OpenViews())
      if (view->Kind().name == "TeamMainPopup") return RectOf(view->SceneObject()->Find("Root")).Size().y;
    return 0.f;
  };
  const float whole = height();
  server.reachable = false;
  OnApplicationPauseEvent back;
  EventDispatcher::Instance().DispatchEvent(back);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("NoNetText"); }));
  player.Look("team_offline");
  player.Play(5);
  EXPECT_TRUE(player.Sees("NoNetText"));
  EXPECT_LT(height(), whole * 0.6f) << "the window must shrink to its picture";
  server.reachable = true;
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Line/SearchButton"); })) << "the previous page must come back";
  EXPECT_EQ(height(), whole);
  const int pings = server.pings;
  player.Play(60);
  EXPECT_LE(server.pings, pings + 3) << "a server that answers must not be pinged often";
}
