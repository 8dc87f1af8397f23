#include <gtest/gtest.h>

#include "config/game_config_manager.h"
#include "engine/platform/platform.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/others.pb.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"
#include "ui/notices/notice.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct Asker : Object {
  int time = 0, error = 0;
  void Ask() {
    APIManager::Instance().Send<wire::CHeartBeat, wire::SHeartBeat>(
        {}, {this, [this](const wire::SHeartBeat& answer) { time = int(answer.timestamp()); }},
        {this, [this](wire::ErrorCode code, const std::string&, auto*) { error = code; }});
  }
};

TEST(Scenario, SetsSaveTablesClockAndServerForOnePlayerOnly) {
  auto asker = New<Asker>();
  {
    Player player({.nowMs = 5000,
                   .save = [] { GetStorage<StorageTMatch>().mainLevelFailCnt = 12; },
                   .tables = {{"Configs/Game/item", R"([{"ItemId": 77, "ResourceId": 3}])"}},
                   .answers = {Answers<wire::CHeartBeat, wire::SHeartBeat>([](auto&, auto& answer) {
                     answer.set_timestamp(123);
                     return 0;
                   })}});
    EXPECT_EQ(GetStorage<StorageTMatch>().mainLevelFailCnt, 12);
    EXPECT_EQ(GameConfigManager::Instance()->ItemList().size(), 1u);
    EXPECT_GE(GameConfigManager::Instance()->ShopList().size(), 2u) << "other tables must stay the game's own";
    asker->Ask();
    EXPECT_EQ(asker->time, 0) << "answers must arrive in a later frame";
    player.Play(60);
    EXPECT_EQ(asker->time, 123);
    EXPECT_NEAR(double(Platform::Get().NowMs()), 65000, 200);
  }
  Player next;
  EXPECT_EQ(GetStorage<StorageTMatch>().mainLevelFailCnt, 0);
  EXPECT_GE(GameConfigManager::Instance()->ItemList().size(), 50u);
  asker->Ask();
  next.Play(0.2);
  EXPECT_EQ(asker->error, wire::NETWORK_ERROR);
}

TEST(Scenario, CancelsWindowsThatWereAboutToOpen) {
  {
    Player player;
    UIViewSystem::Instance()->OpenLastFrame<NoticeController>(NoticeController::Sample());
  }
  Player next;
  EXPECT_FALSE(next.Sees("Root/TipsText"));
}

}  // namespace
