#include <gtest/gtest.h>

#include "analytics/reserved/flexible_segmentation.h"
#include "analytics/segmentation/rule.h"
#include "analytics/segmentation/user_segmentation.h"
#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/services/account_service.h"
#include "core/services/server_time_service.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"

using namespace engine;
using Rules::Value;

TEST(Rules, EvaluateTheirExpressions) {
  auto look = [](std::string_view name) -> Value {
    if (name == "Days") return 3;
    if (name == "Price") return 4.99f;
    if (name == "Country") return std::string("DE");
    return {};
  };
  struct {
    const char* rule;
    bool holds;
  } cases[] = {
      {"", true},
      {"{Days} <= 3", true},
      {"《Days》 > 3 || {Days} + 1 == 2 * 2", true},
      {"!({Days} == 3) && {Price} > 1", false},
      {"{Days} == 3 || {Days} == 1 && {Days} == 2", true},
      {"{Price} >= 4.99", false},  // as a 32-bit number it is slightly smaller
      {"{Country} == \"DE\"", true},
      {"{In}({Country}, [\"AT\", \"DE\"])", true},
      {"{Nin}({Days}, [1, 2])", true},
      {"{In}({Days}, [3.0])", false},
      {"{Nobody} != 3", false},
      {"{Nobody} < 3 || {Days} / 0 == 0", true},
      {"{Days} <=", false},
      {"{Days", false},
      {"-{Days} < -2.5", true},
  };
  for (auto& c : cases) EXPECT_EQ(Rules::Holds(c.rule, look), c.holds) << c.rule;

  std::string inner = "{Days} < {Limit}", limit = "9", round = "{Round}";
  auto preset = [&](std::string_view name) {
    return name == "New" ? &inner : name == "Limit" ? &limit : name == "Round" ? &round : nullptr;
  };
  std::string rule = "{New} && 《New》";
  EXPECT_TRUE(Rules::Expand(rule, preset));
  EXPECT_EQ(rule, "{Days} < 9 && {Days} < 9");
  EXPECT_FALSE(Rules::Expand(round, preset));
}

TEST(Segments, FollowTheAdsWatchedAndThePurchases) {
  struct LoggedIn : AccountService {
    LoginStatus Status() const override { return LoginStatus::Login; }
  } account;
  Player player;
  Service<AccountService> service(&account);
  auto manager = UserSegmentationManager::Instance();
  auto controller = UserSegmentationController::Instance();
  auto& save = GetStorage<StorageCommon>();
  auto& record = GetStorage<StorageGlobal>().userSegmentation;
  save.installedAt = ServerTime::Get().NowMs() - 4 * 86400000;
  EXPECT_EQ(manager->StartGiftPackId(), 100);

  EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
  EXPECT_EQ(manager->SegmentationId(), 1900);
  EXPECT_EQ(manager->BeginnerGiftPackId(), 2);
  controller->AddRvRecord(10);
  EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
  EXPECT_EQ(manager->SegmentationId(), 1900);  // a second login on the same day changes nothing
  manager->GetMarketingInfo();
  EXPECT_EQ(manager->SegmentationId(), 1200);

  uint64_t version = StorageManager::Instance().LocalVersion();
  manager->GetMarketingInfo();  // called every minute
  EXPECT_EQ(StorageManager::Instance().LocalVersion(), version);

  GetStorage<StorageGlobal>().shop.purchasedTimes.Set(6, 1);
  record.purchaseRecord.Set(ServerTime::Get().NowMs() - 31ull * 86400000, 1);
  controller->AddPurchasedRecord(*GameConfigManager::Instance()->GetShopCfgById(6));  // 99.99
  EXPECT_EQ(record.purchaseRecord.Count(), 1u);
  manager->GetMarketingInfo();
  EXPECT_EQ(manager->BasicSegmentationId(), 2000);
  EXPECT_EQ(manager->SegmentationId(), 2100);
}

TEST(FlexibleSegmentation, TakesTheFirstRuleThatHolds) {
  int32_t level = 5;
  const FlexibleUserSegmentationEngine engine(
      R"([{"SegmentationId": 1, "RuleExpression": "{Level} > 《Many》"},
          {"SegmentationId": 2, "RuleExpression": "{Level} > 3"}])",
      R"([{"PresetKey": "Many", "PresetValue": "100"}])",
      [&](std::string_view name) { return name == "Level" ? Rules::Value(level) : Rules::Value(); });
  for (auto [reached, segment] : {std::pair{5, 2}, {101, 1}, {1, -1}}) {
    level = reached;
    EXPECT_EQ(engine.SegmentationId(), segment) << reached;
  }
}
