#include <gtest/gtest.h>

#include <unistd.h>

#include <filesystem>

#include "config/game_config_manager.h"
#include "core/device/sdk_events.h"
#include "core/subjects.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/preferences.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "liveops/framework/activity_model.h"
#include "net/api_manager.h"
#include "sdk/sdk.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "tests/economy/game_of_purchases.h"
#include "tests/engine/net/loopback_server.h"
#include "tests/kill.h"
#include "ui/view_system.h"

using namespace engine;
namespace fs = std::filesystem;

// Accepts a reward that the purse can't hold, because its own subsystem doesn't matter here.
[[maybe_unused]] static const bool timed = RegisterReward(ItemType::EnergyInfinity, [](auto&, auto&, auto&) {});

namespace {

constexpr int64_t kGoods = 1000 + GameOfPurchases::kExtra;
struct Word {  // how the store answers
  explicit Word(const char* word) { SDK::GetInstance().words["store"] = word; }
  ~Word() { SDK::GetInstance().words.erase("store"); }
};

// Delivers what the store reports unasked, as the game does while the player is at home.
void StayAtHome() {
  Ref<IAPController> shop = IAPController::Instance();
  EventManager::Instance().Of<SDKEvents::UnfulfilledPaymentPending>().Subscribe(
      {shop.get(), [shop](auto&) { shop->DeliverLate(); }});
}

struct Folder : fs::path {
  Folder() : fs::path(fs::temp_directory_path() / ("purchases" + std::to_string(::getpid()))) {
    fs::create_directories(*this);
  }
  ~Folder() { fs::remove_all(*this); }
};

}  // namespace

TEST(Purchases, AreDeliveredOnlyWhenPaid) {
  PaymentServer server;
  GameOfPurchases game(server);
  struct {
    const char* button;
    int64_t coins;
    const char* told = nullptr;
  } cases[] = {{"Cancel", 0, "The purchase was cancelled."},
               {"Card declined", 0, "The payment was not accepted."},
               {"Pay", kGoods},
               {"Pay", 2 * kGoods}};
  for (auto& [button, coins, told] : cases) {
    game.Buy();
    game.Buy();  // tapped twice
    game.player.Play(1);
    game.player.Picture("store");
    EXPECT_TRUE(game.player.Tap(button));
    game.player.Play(1);
    EXPECT_EQ(game.Amount(201), coins) << button;
    if (told) {
      EXPECT_TRUE(game.player.Sees(told)) << button;
      EXPECT_TRUE(game.player.Tap("OK"));
      game.player.Play(1);
    }
    EXPECT_FALSE(IAPController::Instance()->IsPaying());
  }
  EXPECT_EQ(game.events, 2);
  EXPECT_EQ(game.run, "summer");
  EXPECT_EQ(game.Bought(), 2);
}

TEST(Purchases, AreDeliveredLaterIfTheAnswerIsDelayed) {
  struct {
    const char* word;
    int down;  // verifications without an answer
    int64_t atOnce;
  } cases[] = {{"later", 0, 0}, {"sell", 4, 0}, {"sell", 3, kGoods}, {"slow", 0, 0}};
  for (auto& c : cases) {
    Word word(c.word);
    PaymentServer server;
    server.down = c.down;
    GameOfPurchases game(server);
    game.Buy();
    game.player.Play(3);
    EXPECT_EQ(game.Amount(201), c.atOnce) << c.word;
    game.player.Play(30);
    IAPController::Instance()->DeliverLate();
    game.player.Play(2);
    EXPECT_EQ(game.Amount(201), kGoods) << c.word;
    EXPECT_EQ(game.Bought(), 1) << c.word;
    EXPECT_EQ(GetStorage<StorageGlobal>().completePayment.Count(), 0u) << c.word;
  }
}

TEST(Purchases, StopWaitingForASilentServer) {
  PaymentServer server;
  GameOfPurchases game(server);
  game.Buy();
  game.player.Play(1);
  int port = 0;
  const int line = ListenOnLoopback(port);
  APIManager::Instance().Init({.url = "http://127.0.0.1:" + std::to_string(port), .timeout = 60});
  game.player.Tap("Pay");
  auto shop = IAPController::Instance();
  game.player.Play(12);
  EXPECT_TRUE(shop->IsPaying());
  game.player.Play(5);
  EXPECT_FALSE(shop->IsPaying());
  EXPECT_FALSE(game.player.Sees("UIWaiting(Clone)"));
  const char* paid = "Thank you! Your purchase is on its way and will arrive by itself.";
  EXPECT_TRUE(game.player.Sees(paid));
  game.player.Tap("OKButton");
  game.player.Play(1);
  game.Buy();
  game.player.Play(1);
  EXPECT_FALSE(shop->IsPaying()) << "the player must not be able to pay twice";
  EXPECT_TRUE(game.player.Sees(paid));
  close(line);
}

TEST(Purchases, AreDeliveredAsSoonAsAParentAgrees) {
  Word word("later");
  PaymentServer server;
  GameOfPurchases game(server);
  StayAtHome();
  game.Buy();
  const char* waits = "The store is still waiting for the payment. You'll get your purchase once it arrives.";
  game.player.Play(9);
  EXPECT_EQ(game.Amount(201), 0);
  EXPECT_TRUE(game.player.Sees(waits));
  game.player.Play(3);
  EXPECT_EQ(game.Amount(201), kGoods);
  EXPECT_FALSE(game.player.Sees(waits)) << "the notice about waiting must close when the purchase arrives";
  game.player.Tap("OKButton");
  game.player.Play(1);
  game.Buy();
  game.player.Play(1);
  game.player.Tap("OKButton");
  game.player.Play(1);
  game.Buy();
  game.player.Play(1);
  EXPECT_TRUE(game.player.Sees("YesButton"));
  game.player.Play(9);
  EXPECT_EQ(game.Amount(201), 2 * kGoods);
  EXPECT_FALSE(game.player.Sees("YesButton")) << "the question whether to buy again must close, too";
}

TEST(Purchases, AreNotPaidAgainWhileALatePaymentIsVerified) {
  Word word("later");
  PaymentServer server;
  bool asked = false;
  GameOfPurchases game(server, "", [&] { asked = true; });
  StayAtHome();
  game.Buy();
  game.player.Play(1);
  game.player.Tap("OKButton");
  asked = false;
  server.down = 3;
  EXPECT_TRUE(game.player.Waits([&] { return asked; }, 12));
  game.Buy();
  game.player.Play(3);
  EXPECT_EQ(game.Amount(201), kGoods);
  EXPECT_EQ(server.payments.size(), 1u) << "the store must not ask for a second payment";
}

TEST(Purchases, AskBeforeRepeatingAPendingPurchase) {
  constexpr int32_t kNoAds = 100;
  Word word("later");
  PaymentServer server;
  GameOfPurchases game(server);
  auto buy = [&](int32_t row, const char* answer) {
    IAPController::Instance()->Purchase({.shopId = row});
    game.player.Play(1);
    EXPECT_TRUE(game.player.Tap(answer)) << row;
    game.player.Play(1);
    return server.payments.size();
  };
  EXPECT_EQ(buy(GameOfPurchases::kRow, "OKButton"), 1u) << "the first purchase must be reported as waiting";
  EXPECT_EQ(buy(GameOfPurchases::kRow, "NoButton"), 1u);
  EXPECT_EQ(buy(GameOfPurchases::kRow, "YesButton"), 2u);
  game.player.Tap("OKButton");
  game.player.Play(1);
  EXPECT_EQ(buy(kNoAds, "OKButton"), 3u);
  EXPECT_EQ(buy(kNoAds, "OKButton"), 3u) << "a second removal of ads would bring nothing";
}

// The first purchase gets no answer, so the player buys again. Both are delivered later, each with what was promised.
TEST(Purchases, KeepTheirGoodsEvenIfTheStoreGaveNoAnswer) {
  Folder folder;
  PaymentServer server;
  const auto buy = [](Player& player, int32_t extra) {
    IAPController::Instance()->Purchase({.shopId = GameOfPurchases::kRow, .goods = {{1, extra}}});
    player.Play(2);
  };
  {
    GameOfPurchases game(server, folder / "preferences");
    Word lost("lost");
    buy(game.player, 100);
    EXPECT_TRUE(game.player.Sees("No answer from the store yet. Anything you've paid for will arrive by itself."));
    game.player.Tap("OKButton");
    SDK::GetInstance().words["store"] = "later";
    buy(game.player, 20);
    game.player.Play(12);
    IAPController::Instance()->DeliverLate();
    game.player.Play(2);
    EXPECT_EQ(game.Amount(201), 1020) << "only the second purchase has arrived, because a parent has agreed to it";
  }
  Word word("repeat");
  GameOfPurchases game(server, folder / "preferences");
  IAPController::Instance()->DeliverLate();
  game.player.Play(3);
  EXPECT_EQ(game.Amount(201), 1020 + 1100);
}

// The notice of a late payment may disappear with the page on which it is.
TEST(Purchases, AreShownInTheBalanceIfTheirNoticeIsClosed) {
  Word word("later");
  PaymentServer server;
  GameOfPurchases game(server);
  game.Buy();
  game.player.Play(12);
  IAPController::Instance()->DeliverLate();
  game.player.Play(1);
  EXPECT_EQ(ShownAmount(ResourceId::Coin), 0) << "the balance must not change until the player has read the notice";
  EXPECT_TRUE(game.player.Sees("Your delayed purchase has arrived!"));
  UIViewSystem::Instance()->CloseAll({});
  game.player.Play(1);
  EXPECT_EQ(game.Amount(201), kGoods);
  EXPECT_EQ(ShownAmount(ResourceId::Coin), kGoods);
}

TEST(Purchases, AreDeliveredOnceIfTheStoreRepeatsThem) {
  Folder folder;
  PaymentServer server;
  struct {
    const char* word;
    int64_t coins;
  } runs[] = {{"lost", 0}, {"repeat", kGoods}, {"repeat", kGoods}};
  for (auto& run : runs) {
    Word word(run.word);
    GameOfPurchases game(server, folder / "preferences");
    if (run.coins) IAPController::Instance()->DeliverLate();
    if (!run.coins) game.Buy();
    game.player.Play(3);
    EXPECT_EQ(game.Amount(201), run.coins);
  }
}

TEST(Purchases, AreCompletedOnceTheServerHasTheSave) {
  Word word("sell");
  PaymentServer server;
  GameOfPurchases game(server);
  game.saves.up = false;
  GetStorage<StorageCommon>().playerId = 7;
  game.Buy();
  game.player.Play(2);
  EXPECT_EQ(game.Amount(201), kGoods);
  auto over = [&] { return server.payments["pay0"].status == PaymentServer::kFulfilled; };
  auto& delivered = GetStorage<StorageGlobal>().completePayment;
  EXPECT_FALSE(over()) << "without a save on the server, the purchase could be lost with the device";
  EXPECT_EQ(delivered.Count(), 1u);
  game.saves.up = true;
  game.player.Play(31);
  EXPECT_TRUE(over());
  EXPECT_EQ(delivered.Count(), 0u);

  // The next player on this device gets nothing of it.
  game.saves.up = false;
  game.Buy();
  game.player.Play(2);
  EXPECT_EQ(game.Amount(201), 2 * kGoods);
  GetStorage<StorageCommon>().playerId = 8;
  delivered.Clear();
  IAPController::Instance()->DeliverLate();
  game.player.Play(2);
  EXPECT_EQ(game.Amount(201), 2 * kGoods);
}

TEST(Purchases, WaitUntilTheEventsAreKnown) {
  Folder folder;
  PaymentServer server;
  {
    Word word("lost");
    GameOfPurchases game(server, folder / "preferences");
    game.Buy();
    game.player.Play(2);
  }
  Word word("repeat");
  GameOfPurchases game(server, folder / "preferences", [] {}, false);
  IAPController::Instance()->DeliverLate();
  game.player.Play(2);
  EXPECT_EQ(game.Amount(201), 0) << "the purchase must wait, because items of unknown events would be lost";
  ActivityModel::Instance().Take({});
  game.player.Play(1);
  EXPECT_EQ(game.Amount(201), kGoods);
}

// As when a subscription renews itself: the store reports the sale only when the player restores purchases.
TEST(Purchases, AreDeliveredOnceIfTheyArriveDuringARestoration) {
  PaymentServer server;
  GameOfPurchases game(server);
  const auto row = GameConfigManager::Instance()->GetShopCfgById(1'000'101);  // 3000 coins, and no more ads
  StayAtHome();
  int64_t coins = 0;
  for (bool renewed : {true, false, true}) {
    if (renewed) {
      Word lost("lost");
      SDK::GetInstance().store->Buy(row->Product_id_google2, "").Detach();
      coins += 3000;
    }
    UIViewSystem::Instance()->Open("UISettingPopup");
    game.player.Play(0.5);
    EXPECT_TRUE(game.player.Tap("RestoreBuyButton"));
    game.player.Play(2);
    EXPECT_EQ(game.Amount(201), coins);
    UIViewSystem::Instance()->CloseAll({});
    game.player.Play(1);
  }
}

// Ends the game at every step of a purchase, and also of the next run, which completes it. In the end, everything that
// was paid must have been delivered exactly once.
class Killer {
 public:
  void Play(int down) {
    PaymentServer server;
    server.down = down;
    Run({}, server, true, 0);
  }
  int ends = 0;

 private:
  struct End {
    fs::path preferences;
    PaymentServer server;
  };
  End Take(const fs::path& now, const PaymentServer& server) {
    End end{folder_ / ("end" + std::to_string(ends++)), server};
    CopyAsKilled(now.string(), end.preferences.string());
    return end;
  }
  void Run(const fs::path& from, PaymentServer server, bool buys, int depth) {
    fs::path own = from.empty() ? folder_ / "first" : from;
    std::vector<End> left;
    bool begun = false;
    {
      auto step = [&] {
        if (begun) left.push_back(Take(own, server));
      };
      GameOfPurchases game(server, own.string(), step);
      begun = depth < 2;
      if (buys)
        game.Buy();
      else
        IAPController::Instance()->DeliverLate();
      for (int frame = 0; frame < 40; ++frame) {
        game.player.Play(1.0 / 30);
        if (frame % (depth ? 7 : 2) == 0) step();
      }
      begun = false;
      bool paid = !Preferences::Get().GetText("test_store").empty();
      ASSERT_EQ(game.Amount(201), paid ? kGoods : 0) << from;
      ASSERT_EQ(game.Bought(), paid) << from;
      if (paid) ASSERT_EQ(GetStorage<StorageGlobal>().completePayment.Count(), 0u) << from;
    }
    for (auto& end : left) {
      if (testing::Test::HasFatalFailure()) return;
      if (depth == 0 || &end == &left[left.size() / 2]) Run(end.preferences, end.server, false, depth + 1);
    }
  }
  Folder folder_;
  Word word_{"sell"};
};

TEST(Purchases, AreDeliveredOnceWheneverTheGameIsKilled) {
  for (int down : {0, 2}) {
    Killer killer;
    killer.Play(down);
    EXPECT_GT(killer.ends, 200);
  }
}
