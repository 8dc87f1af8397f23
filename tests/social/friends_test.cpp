#include <gtest/gtest.h>

#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/match.h"
#include "core/services/currency_service.h"
#include "net/api_manager.h"
#include "net/protocol/account.pb.h"
#include "progress/clock.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"
#include "tests/play/pops.h"
#include "tests/scripted_platform.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr int64_t kDay = 86'400'000, kMidnight = 1796000000000 / kDay * kDay, kStart = kMidnight - 20'000;
constexpr const char* kRecall = "BackGift";

void LogIn() { EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS); }

}  // namespace

TEST(Friends, DailyGiftsWaitAfterALongAbsence) {
  Player player{{.nowMs = kStart, .save = [] {
                   GetStorage<StorageTMatch>().mainLevel = 25;
                   GetStorage<StorageGlobal>().lastLoginServerTime = uint64_t(kStart - 8 * kDay);
                 }}};
  EXPECT_FALSE(Pops(kRecall));
  LogIn();
  GetStorage<StorageGlobal>().lastLoginServerTime = uint64_t(kStart);  // noted right after it
  LogIn();                                                             // again without a server
  EXPECT_EQ(GetStorage<StorageGlobal>().mailBack.rewardCfgId, 0)
      << "without the server's time, no absence may be assumed";
  APIManager::Instance().SaveServerTime(uint64_t(kStart));
  player.Play(1.1);
  EXPECT_EQ(GetStorage<StorageGlobal>().mailBack.rewardCfgId, 2) << "the best gift that the absence has earned";
  ASSERT_TRUE(Pops(kRecall));
  player.Play(0.6);
  player.Picture("return_gift");
  const int64_t coins = Currency::Get().Amount(201);
  player.Tap("PlayButton");
  EXPECT_EQ(Currency::Get().Amount(201), coins + 100);
  player.Play(1);
  player.Picture("return_gift_won");
  EXPECT_FALSE(Pops(kRecall)) << "the next gift comes tomorrow";

  LogIn();
  EXPECT_EQ(GetStorage<StorageGlobal>().mailBack.rewardInfo.Count(), 3u);
  player.Play(30);  // past midnight
  LogIn();
  EXPECT_TRUE(Pops(kRecall));
}

TEST(Friends, DailyVisitsWithoutANetworkAreNoAbsence) {
  Player player{{.nowMs = kStart, .save = [] { GetStorage<StorageTMatch>().mainLevel = 25; }}};
  auto& record = GetStorage<StorageGlobal>();
  for (int64_t day = 4; day > 0; --day) {
    record.lastLoginLocalTime = uint64_t(kStart - day * kDay);
    LogIn();
  }
  APIManager::Instance().SaveServerTime(uint64_t(kStart));
  player.Play(1.1);
  EXPECT_EQ(record.mailBack.rewardCfgId, 0);
}

TEST(Friends, AbsenceIsNoticedInAGameThatStaysOpen) {
  Player player{{.nowMs = kStart, .save = [] { GetStorage<StorageTMatch>().mainLevel = 25; }}};
  auto& record = GetStorage<StorageGlobal>();
  record.lastLoginServerTime = uint64_t(kStart);
  const auto sleep = [&](int64_t days) {
    static_cast<ScriptedPlatform&>(Platform::Get()).Sleep(days * kDay);
    APIManager::Instance().SaveServerTime(uint64_t(Platform::Get().NowMs()));
    player.Play(1.1);
  };
  CrossDaysModel::Instance()->StartUp();
  LogIn();
  for (int day = 0; day < 4; ++day) sleep(1);
  LogIn();
  EXPECT_EQ(record.mailBack.rewardCfgId, 0) << "the player was there each day";
  sleep(8);
  EXPECT_EQ(record.mailBack.rewardCfgId, 2) << "an absence must count without a new login";
}

TEST(Friends, FinishedInvitationIsReportedUntilTheServerAnswers) {
  int asked = 0;
  bool reachable = false;
  Player player{{.save =
                     [] {
                       GetStorage<StorageTMatch>().mainLevel = 14;
                       GetStorage<StorageCommon>().inviteCode = "10001";
                     },
                 .answers = {Answers<wire::CInviteFinished, wire::SInviteFinished>([&](auto& ask, auto&) {
                   EXPECT_EQ(ask.invite_code(), "10001");
                   return ++asked, reachable ? 0 : 1;
                 })}}};
  auto win = [&] {
    EventDispatcher::Instance().DispatchEventImmediately(EventName::TMATCH_GAME_WIN);
    player.Play(0.3);
  };
  win();
  EXPECT_EQ(asked, 0);
  GetStorage<StorageTMatch>().mainLevel = 15;
  win();
  reachable = true;
  GetStorage<StorageTMatch>().mainLevel = 16;
  win();
  win();
  EXPECT_EQ(asked, 2);
  UIViewSystem::Instance()->Open("InviteMainPopup");
  player.Play(0.6);
  player.Picture("invite");
}
