#include "net/messages.h"

#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

#include "core/settings/configuration_controller.h"
#include "net/body.h"
#include "net/protocol/abtest_common.pb.h"
#include "net/protocol/bi.pb.h"
#include "net/protocol/common.pb.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/route.pb.h"
#include "net/protocol/team_common.pb.h"
#include "net/server_address.h"

namespace {

std::string Hex(const std::string& bytes) {
  std::string out;
  for (unsigned char c : bytes) (out += "0123456789ABCDEF"[c >> 4]) += "0123456789ABCDEF"[c & 15];
  return out;
}

// Field numbers and types as the server has them.
struct OnTheWire {
  const char *name, *content, *bytes;
};
class Encoding : public testing::TestWithParam<OnTheWire> {};
TEST_P(Encoding, MatchesTheServersFieldNumbers) {
  auto* form = FindMessage(GetParam().name);
  ASSERT_TRUE(form);
  std::unique_ptr<Message> message(form->New());
  ASSERT_TRUE(google::protobuf::TextFormat::ParseFromString(GetParam().content, message.get()));
  EXPECT_EQ(Hex(message->SerializeAsString()), GetParam().bytes);
}
INSTANTIATE_TEST_SUITE_P(
    Messages, Encoding,
    testing::Values(
        OnTheWire{"CHeartBeat", "", ""}, OnTheWire{"CLogin", "platform: PLATFORM_GOOGLE", "800103"},
        OnTheWire{"CLogin", "apple_game_center_timestamp: 1", "980201"},
        OnTheWire{"SBindApple", "apple_account_id: 'a'", "8A010161"},
        OnTheWire{"CGetProfile", "old_version: 1", "1001"}, OnTheWire{"SUpdateProfile", "profile {}", "1200"},
        OnTheWire{"SGetConfig", "config {}", "4200"}, OnTheWire{"Personas", "device_id: 'a'", "4A0161"},
        OnTheWire{"Personas", "extras { key: 'a' value: 'b' }", "FA02060A0161120162"},
        OnTheWire{"SGetAdvertisementSplitter", "rate: 0.5", "09000000000000E03F"},
        OnTheWire{"CSendEvents", "sent_at: 1", "1001"}, OnTheWire{"BiEventCommon", "session_event {}", "4200"},
        OnTheWire{"BiEventCommon", "common_monetization_i_a_p_event {}", "820100"},
        OnTheWire{"LeaderboardEntry", "rank: 3", "1803"},
        OnTheWire{"CQuitMultipleLeaderboards", "leaderboard_type_list: 'casd'", "0A0463617364"},
        OnTheWire{"Mail", "extra_info {}", "820100"}, OnTheWire{"Mail", "validTime: 1", "880101"},
        OnTheWire{"UserComplainMessage", "message_type: REPLY", "1801"},
        OnTheWire{"CSendUserComplainMessage", "message {}", "0A00"}, OnTheWire{"SCreateTeam", "team_info {}", "0A00"},
        OnTheWire{"CGetMyTeamInfo", "no_chat: true", "0801"},
        OnTheWire{"CModifyPlayerName", "new_name: 'Zo\\303\\253'", "0A045A6FC3AB"},
        OnTheWire{"CUpdatePlayerInfo", "player_level: 12 player_name: 'Ann' player_extra: '{}' country_code: 'US'",
                  "080C1203416E6E1A027B7D22025553"},
        OnTheWire{"CTeamDebug", "action_type: TEAM_DEBUG_ACTION_CLEAR_HELP_CD params: 0", "0801120100"},
        OnTheWire{"CGetLocalLeaderBoard", "country_code: 'US' limit: 200", "0A02555318C801"},
        OnTheWire{"SGetLocalLeaderBoard", "leader_boards { key: 'US' value {} }", "0A060A0255531200"},
        OnTheWire{"SGetMyLeagueInfo", "is_open: true", "2001"},
        OnTheWire{"CAskFragment", "activity_id: 'a' fragment_id: 3", "0A01611003"},
        OnTheWire{"SAskFragment", "status: FRAGMENT_HELP_STATUS_GIVED", "2801"},
        OnTheWire{"SClaimFragment", "status: FRAGMENT_HELP_STATUS_GIVED", "3801"},
        OnTheWire{"TeamLeagueInfo", "can_open_next: true", "6001"},
        OnTheWire{"TeamPassGiftInfo", "claimed_players: 1 claimed_players: 2", "32020102"},
        OnTheWire{"TeamEnergyGiftInfo", "gift_players: 1", "2A0101"},
        OnTheWire{"CRoomReconnect", "max_server_sn: 3", "0803"}));

TEST(Messages, KnowTheirRoutes) {
  auto& update = *FindRoute(*FindMessage("CUpdateProfile"));
  EXPECT_EQ(update.uri() + update.method(), "/api/profilePUT");
  EXPECT_EQ(update.timeout(), 60u);
  EXPECT_TRUE(update.gzip());
  EXPECT_EQ(FindRoute(*FindMessage("SLogin")), nullptr);
  EXPECT_EQ(FindMessage("CNobody"), nullptr);
  auto& only = ConfigurationController::Instance().API_Config_Class_Name;
  only = "UaPlatformAPIConfig";
  EXPECT_TRUE(FindRoute(*FindMessage("CUpdateProfile")));
  EXPECT_TRUE(FindRoute(*FindMessage("CGetAdvertisement")));
  EXPECT_FALSE(FindRoute(*FindMessage("CCreateTeam")));
  only = "";

  int routes = 0;
  for (const char* file : {"account",
                           "profile",
                           "payment",
                           "mail",
                           "gift",
                           "user_complain",
                           "coupon",
                           "shop",
                           "activity",
                           "bundle_activity",
                           "remote_config",
                           "ad_mediation",
                           "helpers",
                           "others",
                           "bi",
                           "abtest_api",
                           "leaderboard_api",
                           "notification_api",
                           "personas_api",
                           "ua_platform_api",
                           "brimwell_api",
                           "chat_api",
                           "cpayment_api",
                           "guild_api",
                           "pvp_api",
                           "team_api"}) {
    auto* schema = google::protobuf::DescriptorPool::generated_pool()->FindFileByName(std::string("net/protocol/") +
                                                                                      file + ".proto");
    ASSERT_TRUE(schema) << file;
    for (int i = 0; i < schema->message_type_count(); ++i)
      routes += schema->message_type(i)->options().HasExtension(wire::route);
  }
  EXPECT_EQ(routes, 205);
}

TEST(Messages, WriteEnumValuesByTheirNames) {
  EXPECT_EQ(ValueName(wire::Platform_descriptor(), wire::PLATFORM_GOOGLE), "Google");
  EXPECT_EQ(ValueName(wire::Platform_descriptor(), wire::PLATFORM_WP8), "Wp8");
  EXPECT_EQ(ValueName(wire::BiEventCommon::IapStep_descriptor(), wire::BiEventCommon::IAP_STEP_START), "Start");
  EXPECT_EQ(ValueName(wire::TeamDebugActionType_descriptor(), wire::TEAM_DEBUG_ACTION_CLEAR_HELP_CD),
            "TeamDebugActionClearHelpCd");
  EXPECT_EQ(ErrorName(wire::PROFILE_NOT_EXISTS_ERROR), "ProfileNotExistsError");
  EXPECT_EQ(ErrorName(wire::ErrorCode(777)), "777");
}

TEST(Body, IsCompressedOnlyAboveOneKilobyte) {
  std::string plain(1024, 'a'), back;
  EXPECT_FALSE(SealBody(plain, true, "key").packed);
  plain += 'a';
  EXPECT_FALSE(SealBody(plain, false, "key").packed);
  auto sealed = SealBody(plain, true, "key");
  EXPECT_TRUE(sealed.packed);
  EXPECT_LT(sealed.bytes.size(), 100u);
  EXPECT_TRUE(OpenBody(sealed.bytes, true, "key", back));
  EXPECT_EQ(back, plain);
  EXPECT_FALSE(OpenBody(sealed.bytes, true, "other", back));
  // Slightly more than 64 MB of zeros, packed into a few kilobytes.
  EXPECT_FALSE(OpenBody(SealBody(std::string((64 << 20) + 1, '\0'), true, "key").bytes, true, "key", back));
}

TEST(ServerAddresses, MustBeEncryptedUnlessLocal) {
  ServerAddress address;
  for (const char* good : {"https://game.example", "wss://game.example:444/a/b", "http://127.0.0.1:80",
                           "ws://localhost/", "http://[::1]:3000/x"})
    EXPECT_TRUE(ParseServerAddress(good, address)) << good;
  EXPECT_EQ(address.host + ' ' + address.port + ' ' + address.target, "::1 3000 /x");
  for (const char* bad : {"http://game.example", "ws://10.0.0.1", "http://127.evil.example", "file:///etc/passwd",
                          "http://127.0.0.1@evil.example", "https://", "game.example", "https://a:b", ""})
    EXPECT_FALSE(ParseServerAddress(bad, address)) << bad;
}

}  // namespace
