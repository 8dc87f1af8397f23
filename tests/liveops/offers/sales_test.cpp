// Checks that everything that is sold brings something, even if it is paid long after the moment for which it was
// offered.
#include <map>

#include "config/game_config_manager.h"
#include "core/enums/shop.h"
#include "daily/sign_in/sign_in_wheel.h"
#include "liveops/boards/persist/persist.h"
#include "liveops/passes/season_pass/season_pass.h"
#include "storage/event_races.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/screw_activity.h"
#include "storage/unseen.h"
#include "tests/liveops/offers/buyer.h"
#include "ui/view_system.h"

namespace {

struct Moment {
  const char* name;
  std::vector<const char*> events;
  enum { Runs, StaysForClaims, Over } time = Runs;
};
void PrintTo(const Moment& moment, std::ostream* out) { *out << moment.name; }

struct Sales : Buyer, testing::WithParamInterface<Moment> {
  void Begin() {
    std::vector<ListedEvent> runs;
    for (auto* name : GetParam().events) {
      auto run = FromCalendar(name);
      const uint64_t now = ServerTime::Get().NowMs();
      if (GetParam().time != Moment::Runs) run.end = now - 2000, run.rewardEnd = now + kDay;
      if (GetParam().time == Moment::Over) run.rewardEnd = now - 1000;
      runs.push_back(run);
    }
    GetStorage<StorageScrew>().mainLevel = 70;
    ActivityModel::Instance().Take(runs);
    player.Play(1.1);
  }
  // Adds up everything that can be bought.
  static int64_t Has() {
    auto& global = GetStorage<StorageGlobal>();
    int64_t sum = int64_t(global.avatarData.states.Count()) + global.removeAd.removeAd +
                  GetStorage<StorageScrew>().removeAd.removeAd + SignInWheelController::Instance()->Look(false).left +
                  PersistController::Instance()->Tokens();
    for (int32_t id : {201, 301, 1001, 1002, 1003, 1004, 1005, 1006, 2001, 2002, 2003})
      sum += Currency::Get().Amount(id);
    for (auto&& [item, count] : GetStorage<StorageUnseen>().untaken) sum += count;
    for (auto* pass : AllPasses()) sum += pass->IsBought() + pass->IsGolden();
    for (auto&& [run, pass] : GetStorage<StorageScrewActivity>().screwGoldenPass) sum += pass->isBuy;
    for (auto&& [run, trail] : PersistRecords()) sum += trail->leftMastWin;
    return sum;
  }
};

const Moment kMoments[] = {
    {"nothing is listed", {}},
    {"between two seasons of the screws", {"screw_golden_pass"}, Moment::Over},
    {"the last days of a season", {"golden_pass_1", "screw_golden_pass"}, Moment::StaysForClaims},
    {"a season without a higher tier", {"golden_pass_6", "screw_golden_pass"}},
    {"another run of the trail", {"persist"}}};

}  // namespace

TEST_P(Sales, EveryPurchaseBringsSomething) {
  Begin();
  std::map<std::pair<int32_t, std::string>, int32_t> rows;  // one of each kind and price
  for (auto& row : GameConfigManager::Instance()->ShopList())
    if (!std::ranges::count(row.ItemId, kCoinItem)) rows.emplace(std::pair(row.ShopType, row.Price), row.Id);
  EXPECT_GT(rows.size(), 20u);
  for (auto& [kind, row] : rows) {
    const int64_t before = Has();
    IAPController::Instance()->Purchase({.shopId = row, .run = "gone"});
    player.Play(0.7);
    EXPECT_GT(Has(), before) << "row " << row;
    UIViewSystem::Instance()->CloseAll({});
  }
}
INSTANTIATE_TEST_SUITE_P(AtAnyTime, Sales, testing::ValuesIn(kMoments));

// For example, one purchase waits for a parent's approval while the player buys another one.
struct NoAds : Buyer {};
TEST_F(NoAds, ASecondPurchaseBringsCoins) {
  auto claims = [](int32_t row) {
    return IAPController::Instance()->ClaimReward(*GameConfigManager::Instance()->GetShopCfgById(row));
  };
  EXPECT_TRUE(claims(100).empty());
  EXPECT_FALSE(claims(100).empty());
  claims(1'000'101);
  EXPECT_FALSE(claims(1'000'100).empty()) << "the other pack has already removed the ads";
}
