#include <gtest/gtest.h>

#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "liveops/boards/partner/invites.h"
#include "liveops/boards/partner/partner.h"
#include "liveops/framework/activity_model.h"
#include "lobby/guide/guide_sub_system.h"
#include "net/api_manager.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/team_api.pb.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "storage/team.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

void Known() {
  GetStorage<StorageTMatch>().mainLevel = 60;
  for (int i = 1; i <= 6; ++i) {
    const std::string lesson = "GUIDE_240" + std::to_string(i);
    GetStorage<StorageGlobal>().guide.guideFinished.Set(lesson, lesson);
  }
}
struct Treehouse : testing::Test {
  int refused = 0;    // how many invitations and scores get no answer
  int32_t score = 0;  // of the player, as the server knows it
  bool mate = true;   // a team mate's invitation is listed
  Player player{
      {.nowMs = 1767225600000 + 12 * 3600'000,  // noon
       .save = &Known,
       .answers = {Answers<wire::CAcceptPartnerInvite, wire::SAcceptPartnerInvite>([this](auto& ask, auto& answer) {
                     if (refused-- > 0) return mate ? 1 : int(wire::TEAM_PARTNER_INVITE_NOT_EXIST_ERROR);
                     auto* pair = answer.mutable_info();
                     pair->set_pair_id(7);
                     pair->set_activity_id(ask.activity_id());
                     auto* other = pair->add_players();
                     other->set_player_id(900001);
                     other->set_player_name(ask.robot_name());
                     other->set_player_extra(ask.robot_extra());
                     return 0;
                   }),
                   Answers<wire::CGetPartnerInviteList, wire::SGetPartnerInviteList>([this](auto&, auto& answer) {
                     if (!mate) return 0;
                     auto* invite = answer.add_invite_list();
                     invite->set_invite_id(3);
                     invite->set_player_id(900003);
                     invite->set_player_name("Mia");
                     return 0;
                   }),
                   Answers<wire::CUpdatePartnerScore, wire::SUpdatePartnerScore>([this](auto& ask, auto&) {
                     if (refused-- > 0) return 1;
                     score = ask.score();
                     return 0;
                   })}}};
  PartnerActivityController& pair = *PartnerActivityController::Instance();
  Treehouse() { ActivityModel::Instance().Take({FromCalendar("partner")}); }

  void Give(int32_t tokens) { CommonUtils::AddRewards(std::vector<ItemData>{{59, tokens}}, {}); }
  void FindPartner() {
    pair.Start();
    PartnerInvites::Instance().Join(DrawPartnerRobot());
    ASSERT_TRUE(player.Waits([&] { return pair.HasPartner(); }));
  }
  // Takes over what the calendar lists this many hours later.
  void Pass(int hours) {
    auto run = FromCalendar("partner");
    for (uint64_t* time : {&run.start, &run.end, &run.rewardEnd}) *time -= uint64_t(hours) * 3600'000;
    ActivityModel::Instance().Take({run});
  }
};

}  // namespace

TEST_F(Treehouse, IsBuiltByTouch) {
  ASSERT_TRUE(pair.IsOpen());
  EXPECT_TRUE(pair.Introduces());
  pair.Start();
  EntryHost lobby{"ButtonPartner"};
  player.Play(1.1);
  player.Tap("ButtonPartner");
  player.Play(1.5);
  player.Picture("house_alone");
  player.Tap("Root/Invite");
  player.Play(1);
  player.Picture("house_invites");
  refused = 1;
  player.Tap("Robot0/InviteButton");
  player.Play(1);
  EXPECT_FALSE(pair.HasPartner());
  player.Tap("Robot0/InviteButton");
  player.Play(1);
  EXPECT_TRUE(pair.HasPartner());
  player.Picture("house_success");
  player.Play(3);
  EXPECT_EQ(pair.Tokens(), 20);
  player.Picture("house_paired");
  player.Tap("BtnSpin");
  EXPECT_EQ(pair.Tokens(), 15);
  EXPECT_GT(pair.OwnScore(), 0) << "the score is booked before the wheel turns";
  player.Tap("BtnSpin");
  EXPECT_EQ(pair.Tokens(), 15) << "only one spin runs at a time";
  player.Play(2);
  EXPECT_EQ(score, pair.OwnScore()) << "the server hears the score even if the partner is a robot";
  player.Picture("house_spun");
  player.Play(6);
  player.Picture("house_after");
  player.Tap("Root/Ladder");
  player.Play(1);
  player.Picture("house_ladder");
}

// While the notice of a late payment is open, its tokens are left out of the count.
TEST_F(Treehouse, ShowsNoNegativeCountBeforeThereIsAPartner) {
  pair.Start();
  UIViewSystem::Instance()->Open("PartnerMainPopup");
  const std::vector<ItemData> paid{{59, 9}};
  CommonUtils::AddRewards(paid, {.reason = BiUtil::ItemChangeReason::Iap});
  const Underway held(paid);
  player.Play(1);
  EXPECT_EQ(player.Text("Root/EndGroup/Collection/Text"), "0");
}

TEST_F(Treehouse, DeclinedInvitationLeavesNoGap) {
  pair.Start();
  UIViewSystem::Instance()->Open("PartnerInvitePopup");
  player.Play(1);
  const auto above = [&] {
    return player.PixelsOf(*player.Find("Root/TitleText")).y - player.PixelsOf(*player.Find("Robot0/Name")).y;
  };
  const float before = above();
  player.Tap("Receive/NOButton");
  player.Play(0.5);
  player.Picture("house_declined");
  EXPECT_LT(std::abs(above()), std::abs(before) * 0.6f);
}

TEST_F(Treehouse, LessonLetsThePlayerPickAnyPartner) {
  GetStorage<StorageGlobal>().guide.guideFinished.Remove("GUIDE_2402");
  pair.Start();
  UIViewSystem::Instance()->Open("PartnerInvitePopup");
  ASSERT_TRUE(player.Waits([] { return GuideSubSystem::Instance()->IsShowingGuide(); }));
  player.Play(1);
  player.Picture("house_lesson");
  player.Tap("Robot3/InviteButton");
  EXPECT_TRUE(player.Waits([&] { return pair.HasPartner(); }, 2));
  EXPECT_TRUE(GuideSubSystem::Instance()->IsFinished("GUIDE_2402"));
}

TEST_F(Treehouse, PairsThePlayerWithTheChosenPartner) {
  pair.Start();
  UIViewSystem::Instance()->Open("PartnerInvitePopup");
  player.Play(1);
  const std::string name = player.Text("Robot2/Name");
  ASSERT_FALSE(name.empty());
  APIManager::Instance().SaveServerTime(ServerTime::Get().NowMs() + 3600'000);  // others look for a partner now
  player.Tap("Robot2/InviteButton");
  ASSERT_TRUE(player.Waits([&] { return pair.HasPartner(); }));
  EXPECT_EQ(pair.Partner().name, name);
}

// A team mate may have found another partner since the last list.
TEST_F(Treehouse, ARobotReplacesAnInvitationThatIsGone) {
  GetStorage<StorageTeam>().teamId = 6;
  pair.Start();
  UIViewSystem::Instance()->Open("PartnerInvitePopup");
  ASSERT_TRUE(player.Waits([&] { return player.Text("Receive/Name") == "Mia"; }));
  mate = false;
  refused = 1;
  player.Tap("Receive/OKButton");
  ASSERT_TRUE(player.Waits([&] { return player.Text("Receive/Name") != "Mia"; }));
  EXPECT_TRUE(player.Sees("Mia isn't looking for a partner any more"));
  player.Tap("Receive/OKButton");
  EXPECT_TRUE(player.Waits([&] { return pair.HasPartner(); }));
}

TEST_F(Treehouse, ShowsAWinsRewardAboveThePartnersPortrait) {
  FindPartner();
  EntryHost lobby{"ButtonPartner"};
  player.Play(1.1);
  player.Picture("house_button");
  EXPECT_EQ(player.Text("ButtonPartner/Tag"), "x3");
  auto tag = player.Find("ButtonPartner/Tag"), head = player.Find("ButtonPartner/Head(Clone)");
  ASSERT_TRUE(tag && head);
  const float top = head->ToWorld({0, head->Rectangle()->Area().Top(), 0}).y;
  EXPECT_LT(top, tag->ToWorld({0, tag->Rectangle()->Area().y, 0}).y);
}

TEST_F(Treehouse, SpinsByItselfAfterALongPress) {
  FindPartner();
  EntryHost lobby{"ButtonPartner"};
  player.Play(1.1);
  player.Tap("ButtonPartner");
  player.Play(5);
  pair.Record()->partnerScore = 9;  // the partner plays at the same time
  player.Drag("BtnSpin", {0, 0}, 1.3);
  EXPECT_EQ(pair.Tokens(), 15);
  EXPECT_TRUE(player.Waits([&] { return pair.Tokens() == 10; }, 8));
  player.Tap("BtnStop");
  EXPECT_EQ(player.Text("Root/Player/Score"), "9");
  player.Play(8);
  EXPECT_GE(pair.Tokens(), 10);
}

TEST_F(Treehouse, PaysEachStageOnce) {
  FindPartner();
  Give(5000);
  const auto& ladder = pair.Ladder();
  std::vector<ItemData> won;
  int32_t spins = 0;
  while (!pair.IsCompleted()) {
    ASSERT_LT(++spins, 400);
    const int32_t tokens = pair.Tokens(), score = pair.OwnScore();
    const bool free = pair.IsFree();
    auto spin = pair.Spin(1);
    ASSERT_TRUE(spin);
    EXPECT_EQ(pair.OwnScore(), score + spin->score);
    int32_t back = 0;
    for (auto* items : {&spin->stages.plain, &spin->stages.boxed})
      for (auto& item : *items) {
        won.push_back(item);
        if (item.id == 59) back += item.cnt;
      }
    ASSERT_EQ(pair.Tokens(), tokens - (free ? 0 : 5) + back);
  }
  size_t all = 0;
  for (auto& stage : ladder) all += stage.RewardIds.size();
  EXPECT_EQ(won.size(), all);
  EXPECT_EQ(pair.Boxes(), 5);
  EXPECT_FALSE(pair.Spin(1));
  EXPECT_FALSE(pair.IsOpen()) << "the event ends with the last stage";
  UIViewSystem::Instance()->Open("PartnerMainPopup");
  player.Play(3);
  player.Picture("partner_done");
  EXPECT_TRUE(player.Tap("DoneButton"));
  player.Play(1);
  EXPECT_FALSE(player.Sees("DoneButton"));
}

TEST_F(Treehouse, AFreeSpinKeepsItsMultiplier) {
  FindPartner();
  Give(2000);
  for (int i = 0; i < 60 && !pair.IsFree(); ++i) pair.Spin(5);
  ASSERT_TRUE(pair.IsFree());
  pair.Clear();
  EXPECT_EQ(pair.BestMultiple(1), 5);
  auto spin = pair.Spin(1);
  ASSERT_TRUE(spin);
  EXPECT_EQ(spin->score % 5, 0);
  EXPECT_EQ(pair.Tokens() < 0, false);
}

TEST_F(Treehouse, WonLevelsBringTokensOnceThereIsAPartner) {
  pair.Start();
  PlayLevel();
  EXPECT_EQ(pair.Tokens(), 0);
  FindPartner();
  for (int32_t tokens : {23, 28, 35, 44, 56, 80}) {  // the last level is a hard one
    PlayLevel();
    EXPECT_EQ(pair.Tokens(), tokens);
  }
  PlayLevel({}, false);
  PlayLevel();
  EXPECT_EQ(pair.Tokens(), 83);
}

// The robot goes on while the player is away, and the gifts that it completes can be claimed after the end.
TEST_F(Treehouse, ARobotPartnerBuildsWhileThePlayerIsAway) {
  FindPartner();
  const auto record = pair.Record();
  record->robotTime -= 4 * 3600'000;
  pair.Seen();
  EXPECT_FALSE(pair.IsNews());
  pair.Follow();
  EXPECT_EQ(record->robotTimes, 2) << "the robot builds once every 90 minutes";
  EXPECT_TRUE(pair.IsNews()) << "the button has a dot until the player looks";
  const int32_t total = pair.Total();
  EXPECT_GE(total, 10);
  pair.Follow();
  EXPECT_EQ(pair.Total(), total);
  record->partnerScore = 40;
  Pass(97);
  EXPECT_FALSE(pair.IsOpen());
  pair.Clear();
  EXPECT_TRUE(pair.CanShow()) << "a completed stage can still be claimed";
  const int64_t coins = Currency::Get().Amount(201);
  EXPECT_FALSE(pair.Claim().plain.empty());
  EXPECT_TRUE(pair.Claim().plain.empty());
  EXPECT_EQ(Currency::Get().Amount(201), coins + 40);
  EXPECT_FALSE(pair.CanShow());
}

// The robot's turns are counted past midnight, before anything else has noticed the new day.
TEST_F(Treehouse, TheRobotsDailyTurnsStartAgainAtMidnight) {
  FindPartner();
  const auto record = pair.Record();
  record->robotTime -= 16 * 3600'000;
  record->robotTimes = 2;
  pair.Follow();
  player.Play(1.1);
  EXPECT_LE(record->robotTimes, 8) << "at most 8 of today's 12 turns are due by noon";
  EXPECT_GE(pair.Total(), 50) << "the turns of last evening and night count, too";
}

// The partner's rewards depend on this score.
TEST_F(Treehouse, ResendsTheScoreToAPersonUntilItArrives) {
  pair.Start();
  wire::PartnerPairInfo info;
  info.set_pair_id(7);
  info.set_activity_id(pair.Run().id);
  info.add_players()->set_player_id(900002);
  pair.SetPair(info);
  refused = 1;
  ASSERT_TRUE(pair.Spin(1));
  player.Play(1);
  EXPECT_EQ(score, 0);
  pair.Follow();
  EXPECT_TRUE(player.Waits([&] { return score == pair.OwnScore(); }));
  player.TakeFaults();
}

// The player may come back only after the end.
TEST_F(Treehouse, CountsTheRobotsTurnsUpToTheEnd) {
  FindPartner();
  Pass(100);
  ASSERT_TRUE(pair.InReward());
  const auto record = pair.Record();
  record->robotTime = pair.Run().end - 4 * 3600'000;
  pair.Follow();
  EXPECT_EQ(record->robotTimes, 2) << "the robot builds every 90 minutes until the end";
  EXPECT_GT(pair.Total(), 0);
  record->robotTime -= 48 * 3600'000;
  pair.Follow();
  EXPECT_EQ(record->robotId, 3) << "the robot goes on until the last day, which has a row of its own";
}

TEST_F(Treehouse, StagesFilledByTheRobotShowAsAPrize) {
  FindPartner();
  Pass(100);
  pair.Clear();
  pair.Record()->robotTime = pair.Run().end - 20 * 3600'000;
  EXPECT_TRUE(FindLobbyFeature("Partner").prize({}));
  player.Play(1);
  player.LeaveWindows();
}
