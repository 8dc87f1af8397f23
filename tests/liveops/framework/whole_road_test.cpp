// Plays an event from start to end: the server's list starts it, its window sells something, the game is killed during
// the payment, the goods are delivered once, the gift is claimed, and the event ends.
#include <gtest/gtest.h>

#include <unistd.h>

#include <filesystem>

#include "economy/purchase/iap_controller.h"
#include "economy/shop/buy_button.h"
#include "engine/data/preferences.h"
#include "items/rewards.h"
#include "liveops/framework/activity_model.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_popup.h"
#include "tests/economy/game_of_purchases.h"
#include "tests/kill.h"
#include "tests/liveops/entry_host.h"
#include "ui/view_system.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

constexpr auto kFair = EActivityType(1000);  // none of the game's own
struct FairRow {
  int32_t Gift = 0;
};
class Fair : public LiveEvent {
 public:
  static inline Fair* now = nullptr;
  Fair() : LiveEvent(kFair) { now = this; }
  ~Fair() override { now = nullptr; }
  bool HasGift() const { return IsOpen() && Preferences::Get().GetText("fair") != Run().id; }
  void Claim() {
    if (!HasGift()) return;
    Preferences::Get().SetText("fair", Run().id);
    CommonUtils::AddRewards(std::vector<ItemData>{{1, base_.First().Gift}}, {.reason = BiUtil::ItemChangeReason::Iap});
  }

 private:
  EventTable<FairRow> base_{*this, "base"};
};

class FairPopup : public EventPopup {
 public:
  static constexpr Address<FairPopup> kAddress{"Activities/Chests/CollectCoinView"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    buy_->node()->GetOrAdd<BuyButton>()->Sell(
        {.shopId = GameOfPurchases::kRow, .asker = this, .goods = {{1, GameOfPurchases::kExtra}}});
  }
  LiveEvent& Event() override { return *Fair::now; }

 private:
  Bound<Button> buy_{this, "Root/ContinueButton"};
};
class FairEntry : public EventEntry {
  LiveEvent& Event() override { return *Fair::now; }
  std::string Icon() const override { return "balloon"; }
  LobbyFace Face() override { return WithTime({.claim = Fair::now->HasGift()}); }
  void OnTap() override { Fair::now->Claim(); }
};
const bool button = RegisterLobbyEntry({"ButtonFair", &kViewKind<FairEntry>});
ListedEvent Listed(int64_t endsInMs) {
  const uint64_t now = ServerTime::Get().NowMs();
  return {.kind = kFair,
          .id = "fair-1",
          .tables = R"({"base": [{"Gift": 30}]})",
          .start = now - 3600'000,
          .end = now + uint64_t(endsInMs),
          .rewardEnd = now + uint64_t(endsInMs)};
}

struct Folder : fs::path {
  Folder() : fs::path(fs::temp_directory_path() / ("fair" + std::to_string(::getpid()))) {
    fs::create_directories(*this);
  }
  ~Folder() { fs::remove_all(*this); }
};

}  // namespace

TEST(LiveEvents, SurviveAGameKilledDuringAPurchase) {
  ASSERT_TRUE(button);
  constexpr int64_t kGoods = 1000 + GameOfPurchases::kExtra;
  Folder folder;
  const std::string first = folder / "first", killed = folder / "killed";
  PaymentServer server, atKill;
  {
    bool paying = false;
    // The moment when the store has been paid.
    auto kill = [&] {
      if (!paying || fs::exists(killed) || Preferences::Get().GetText("test_store").empty()) return;
      CopyAsKilled(first, killed);
      atKill = server;
    };
    GameOfPurchases game(server, first, kill);
    Fair fair;
    ActivityModel::Instance().Take({Listed(7200'000)});
    UIViewSystem::Instance()->Open<FairPopup>();
    ASSERT_TRUE(game.player.Waits([] { return bool(UIViewSystem::Instance()->Get<FairPopup>()); }));
    game.player.Play(1);
    game.player.Picture("fair");
    paying = true;
    game.player.Tap("Root/ContinueButton");
    game.player.Play(1);
    game.player.Tap("Pay");
    game.player.Play(2);
    EXPECT_EQ(game.Amount(201), kGoods);
  }
  ASSERT_TRUE(fs::exists(killed));
  GameOfPurchases game(atKill, killed);
  Fair fair;
  EXPECT_EQ(game.Amount(201), 0);
  ActivityModel::Instance().Take({Listed(20'000)});
  IAPController::Instance()->DeliverLate();
  IAPController::Instance()->DeliverLate();
  game.player.Play(2);
  EXPECT_EQ(game.Amount(201), kGoods) << "goods that were paid once are delivered once";
  UIViewSystem::Instance()->CloseAll({});
  game.player.Play(2);

  EntryHost lobby{"ButtonFair"};
  game.player.Play(1.1);
  EXPECT_FALSE(game.player.Text("ButtonFair/Time").empty());
  game.player.Tap("ButtonFair");
  game.player.Tap("ButtonFair");
  EXPECT_EQ(game.Amount(201), kGoods + 30);
  game.player.Play(20);
  EXPECT_FALSE(fair.IsOpen());
  EXPECT_FALSE(game.player.Sees("ButtonFair")) << "the button disappears when the event ends";
}
