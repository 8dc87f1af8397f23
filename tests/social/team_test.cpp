#include <gtest/gtest.h>

#include "core/services/team_service.h"
#include "net/protocol/team_api.pb.h"
#include "storage/common.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct Teams {
  int64_t own = 0;
  std::vector<ServerAnswer> Answers() {
    return {::Answers<wire::CGetRecommendTeams, wire::SGetRecommendTeams>([](auto&, auto& answer) {
              for (int64_t id : {5, 6, 7}) {
                auto* team = answer.add_teams();
                team->set_team_id(id);
                team->set_name("Team" + std::to_string(id));
                team->set_member_count(int32_t(id));
              }
              return 0;
            }),
            ::Answers<wire::CJoinTeam, wire::SJoinTeam>(
                [this](auto& ask, auto&) { return ask.team_id() == 7 ? 304 : (own = ask.team_id(), 0); }),
            ::Answers<wire::CLeaveTeam, wire::SLeaveTeam>([this](auto&, auto&) { return own = 0, 0; }),
            ::Answers<wire::CGetMyTeamInfo, wire::SGetMyTeamInfo>(
                [this](auto&, auto& answer) { return answer.set_team_id(own), 0; }),
            ::Answers<wire::CGetTeamDetail, wire::SGetTeamDetail>([](auto& ask, auto& answer) {
              answer.mutable_team_info()->set_team_id(ask.team_id());
              answer.mutable_team_info()->set_name("Team" + std::to_string(ask.team_id()));
              auto* member = answer.mutable_team_info()->add_members();
              member->set_name("Ann");
              member->set_level(31);
              return 0;
            })};
  }
};

}  // namespace

TEST(Team, IsJoinedAndLeftByTouch) {
  Teams server;
  Player player{{.save =
                     [] {
                       GetStorage<StorageTMatch>().mainLevel = 25;
                       GetStorage<StorageCommon>().playerId = 9;
                     },
                 .answers = server.Answers()}};
  UIViewSystem::Instance()->Open("TeamMainPopup");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Team5"); }));
  player.Picture("teams");
  player.Tap("JoinButton");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Ann"); }));
  player.Play(0.5);
  player.Picture("team");
  EXPECT_EQ(Team::Get().TeamId(), server.own);
  EXPECT_GT(server.own, 0);

  player.Tap("LeaveButton");
  player.Play(1);
  player.Tap("YesButton");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Team5"); }));
  EXPECT_FALSE(Team::Get().HasTeam());

  server.own = 6;  // meanwhile, on another device
  Team::Get().OnLobbyReady();
  ASSERT_TRUE(player.Waits([] { return Team::Get().TeamId() == 6; }));
  server.own = 0;
  Team::Get().OnLobbyReady();
  EXPECT_TRUE(player.Waits([] { return !Team::Get().HasTeam(); }));
}
