// Buys everything that the shops offer by touch, from top to bottom: in the classic lobby, in the lobby of both games,
// and in the screw game.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/game.h"
#include "core/services/analytics_service.h"
#include "economy/currency_model.h"
#include "economy/energy_model.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/shop_popups.h"
#include "engine/data/text.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/touch.h"
#include "lobby/lobby_task_system.h"
#include "progress/home_param.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "tests/economy/game_of_purchases.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

void Collect(const UIView& view, std::vector<Ref<ShopItemView>>& rows) {
  for (auto& child : view.ChildViews()) {
    if (auto* row = dynamic_cast<ShopItemView*>(child.get())) rows.push_back(row);
    Collect(*child, rows);
  }
}

enum class Where { Classic, TripleMatch, Screws };
struct Shopping : testing::TestWithParam<Where>, AnalyticsService {
  PaymentServer server;
  Player player{{.save =
                     [] {
                       GetStorage<StorageTMatch>().mainLevel = 12;
                       GetStorage<StorageScrew>().curLobbyUIType = GetParam() == Where::Screws ? 2 : 1;
                       GetStorage<StorageGlobal>().guide.worldIntroFinished.Set(1, true);
                     },
                 .answers = server.Answers()}};
  bool mix = GetParam() != Where::Classic;

  Shopping() {
    if (mix) UIViewSystem::isMixGamePlayer = [] { return true; };
    AddStates(Main::Game()->Fsm());
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
    GoHome(FsmStateType::Login);
    player.Waits([] { return CommonUtils::TryGetLobbyView() && Main::Game()->IsInDecoration(); });
    player.Play(0.1);
    LobbyTaskSystem::Instance()->BreakTaskList();  // otherwise offers would open
    player.Play(2);
  }
  ~Shopping() override { UIViewSystem::isMixGamePlayer = nullptr; }
  void SendGameEvent(BiUtil::GameEventType type, const std::vector<std::string>&) override {
    checkouts += type == BiUtil::GameEventScrewCheckOut;
  }
  Service<AnalyticsService> service{this};
  int checkouts = 0;  // reported to statistics

  ShopBook& Book() const {
    auto shop = IAPController::Instance();
    if (GetParam() == Where::Screws) return *shop->screwGameModel;
    return *shop->model;
  }
  const UIView& Screen() const {
    if (GetParam() == Where::Screws) return *UIViewSystem::Instance()->Get<ScrewShopMainPopup>();
    if (mix) return *UIViewSystem::Instance()->Get<ShopWholePopup>();
    return dynamic_cast<const UIView&>(*CommonUtils::TryGetLobbyView());
  }
  Ref<ShopItemView> NextRow(const std::vector<int32_t>& bought) const {
    std::vector<Ref<ShopItemView>> rows;
    Collect(Screen(), rows);
    for (auto& row : rows)
      if (row->SceneObject()->Active() && !row->IsVideo() && !std::ranges::count(bought, row->Row().Id)) return row;
    return nullptr;
  }
  // Scrolls until a finger can reach the button, and taps it.
  bool Tap(const Node& button) {
    for (int drags = 0; drags < 20; ++drags) {
      const Vec2 at = player.PixelsOf(button);
      if (auto met = Touches::Topmost(at); met && met->GetAbove<Button>() && met->GetAbove<Button>()->node() == &button)
        return player.TapAt(at);
      player.Drag(button.GetAbove<ScrollView>()->node()->Name() + "/Viewport",
                  {0, at.y < float(player.PixelsOf(*player.Root()).y) ? 400.f : -400.f});
      player.Play(1);
    }
    return false;
  }
};

TEST_P(Shopping, EveryOfferCanBeBought) {
  ASSERT_TRUE(player.Tap(mix ? "CurrencyCoin" : "UINavigationBar/Root/Shop"));
  player.Play(1);
  std::vector<int32_t> bought;
  int64_t coins = CurrencyModel::Instance()->Amount(201);
  while (auto next = NextRow(bought)) {
    const Shop row = next->Row();  // another one may take its place
    checkouts = 0;
    ASSERT_TRUE(Tap(*next->SceneObject()->Find("BuyButton"))) << row.Id;
    player.Play(1);
    EXPECT_EQ(checkouts, GetParam() == Where::Screws) << row.Id;
    if (bought.empty()) player.Picture(mix ? "shopping_mix" : "shopping");
    ASSERT_TRUE(player.Tap("Pay")) << row.Id;
    player.Play(1);
    player.Picture(Format("{0}{1}", mix ? "bought_mix" : "bought", row.Id));
    for (size_t i = 0; i < row.ItemId.size(); ++i) coins += row.ItemId[i] == 1 ? row.ItemCnt[i] : 0;
    EXPECT_EQ(CurrencyModel::Instance()->Amount(201), coins) << row.Id;
    EXPECT_EQ(Book().GetPurchasedTimes(row.Id), 1) << row.Id;
    if (player.Sees("OKButton")) player.Tap("OKButton");
    player.Play(2);
    bought.push_back(row.Id);
  }
  std::vector<int32_t> offered{GetParam() == Where::Screws ? 1000801 : IAPModel::ICEBREAK_SHOPID};
  for (auto& item : Book().GetIAPItemDatas())
    if (item.shopCfg->Id != 101 && item.shopCfg->Id != 1000101)  // one of these is enough for a player
      offered.push_back(item.shopCfg->Id);
  EXPECT_THAT(bought, testing::UnorderedElementsAreArray(offered));
}
// The first pack contains lives, and is visible.
using ScrewShopping = Shopping;
TEST_P(ScrewShopping, LivesButtonOpensTheShopAtThePacks) {
  EnergyModel::Instance()->CostEnergy(2, {});
  player.Play(1.2);
  ASSERT_TRUE(player.Tap("CurrencyLive"));
  player.Play(1);
  player.Picture("shopping_for_lives");
  std::vector<Ref<ShopItemView>> rows;
  Collect(Screen(), rows);
  auto pack = std::ranges::find_if(rows, [](auto& r) { return r->Row().ShopType == int32_t(IAPShopType::ScrewPack); });
  ASSERT_NE(pack, rows.end());
  const Vec2 at = player.PixelsOf(*(*pack)->SceneObject()->Find("BuyButton"));
  EXPECT_TRUE(player.TapAt(at));
  player.Play(1);
  EXPECT_TRUE(player.Sees("Pay"));
}
INSTANTIATE_TEST_SUITE_P(Screws, ScrewShopping, testing::Values(Where::Screws));
INSTANTIATE_TEST_SUITE_P(AllShops, Shopping, testing::Values(Where::Classic, Where::TripleMatch, Where::Screws));

}  // namespace
