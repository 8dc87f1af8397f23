// Tests the hub with the game's own server.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "config/hub/config_hub_manager.h"
#include "config/hub/modules.h"
#include "config/hub/modules/ad.h"
#include "config/hub/modules/pipe.h"
#include "core/services/analytics_service.h"
#include "core/text/rijndael_manager.h"
#include "engine/data/cipher.h"
#include "engine/data/preferences.h"
#include "engine/object/loop.h"
#include "engine/scene/asset.h"
#include "net/protocol/account.pb.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "tests/net/game_server.h"
#include "tests/net/net_fixture.h"

using testing::AllOf;
using testing::Contains;
using testing::Each;
using testing::IsEmpty;
using testing::Pair;
using testing::SizeIs;

namespace {

struct SentEvents : AnalyticsService {
  std::vector<std::pair<BiUtil::CommonGameEventType, std::vector<std::string>>> all;
  Service<AnalyticsService> service{this};
  void SendCommonGameEvent(BiUtil::CommonGameEventType event, const std::vector<std::string>& arguments) override {
    all.emplace_back(event, arguments);
  }
};

TEST(Segmentation, EveryModuleGetsThePlayersGroupFromTheServer) {
  if (!GameServer::HasNode()) GTEST_SKIP() << "node is missing: nothing was tried against the game server";
  engine::Preferences::Open("");
  engine::SetAssetReader(nullptr);  // so that everything comes from the server
  RijndaelManager::Instance().RijndaelKey = std::string(32, 'k');
  RijndaelManager::Instance().RijndaelIV = std::string(16, 'v');
  StorageManager::Instance().Init(NewRoots());
  GameServer server;
  TestAccount account;
  SentEvents sent;
  auto api = engine::New<APIManager>();
  api->Init({.url = server.Address(), .secret = GameServer::kSecret});
  auto until = [&](auto holds) { return RunUntil(holds, [&] { api->Update(engine::Time().delta); }); };

  auto& hub = ConfigHubManager::Instance();
  JoinHub();
  hub.AutoSync = true;
  hub.Init();
  EXPECT_TRUE(until([&] { return !sent.all.empty(); }));
  EXPECT_THAT(sent.all,
              Contains(Pair(BiUtil::CommonGameEventType::UserGroupConfigFailure, testing::ElementsAre("not login"))));
  auto& save = GetStorage<StorageCommon>();
  EXPECT_EQ(save.remoteGroupIdDatas.Count(), 0u);

  wire::CLogin login;
  login.set_device_id("device");
  login.set_checksum(engine::Sha1(std::string("device") + GameServer::kSecret));
  auto caller = engine::New<Caller>();
  auto outcome = caller->Send<wire::CLogin, wire::SLogin>(*api, login);
  ASSERT_TRUE(until([&] { return outcome->code == 0; }));
  account.token = outcome->answer->token();
  account.status = LoginStatus::Login;
  sent.all.clear();
  hub.OnLoginSuccess();
  EXPECT_TRUE(until([&] { return !sent.all.empty(); }));

  EXPECT_THAT(sent.all, AllOf(SizeIs(45), Each(Pair(BiUtil::CommonGameEventType::UserGroupConfigSuccess, SizeIs(2)))));
  EXPECT_EQ(save.remoteGroupIdDatas.Count(), 45u);
  EXPECT_THAT(hub.GetStatusInfo(), AllOf(SizeIs(45), Contains(Pair("config_ad", "0"))));
  for (auto& [id, group] : hub.GetStatusInfo()) EXPECT_TRUE(hub.GetMetaDataCached(id)) << id;
  EXPECT_EQ(ConfigHub::PipeConfigManager::Instance().GetConfig<Pipe::Mapping>().at(0).LevelGroup, 100);
  EXPECT_FALSE(AdConfigManager::Instance().GetConfig<Ad::AdReward>().empty());

  // A save from another device pins the player to a group whose tables this one lacks.
  hub.DebugCacheL1ClearAll();
  auto pinned = engine::New<StorageConfigHub>();
  pinned->versionAndroid = 35;
  save.configHub.Set("config_pipe", std::move(pinned));
  hub.CheckRemoteConfig();
  EXPECT_TRUE(until([&] { return hub.CacheExist("config_pipe", 0); }));
  EXPECT_FALSE(hub.CacheExist("config_ad", 0));
  hub.DebugCacheL1ClearAll();
}

}  // namespace
