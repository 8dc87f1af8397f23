#include <gtest/gtest.h>

#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/currency_service.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "items/rewards.h"
#include "tests/play/player.h"
#include "ui/fly/fly_system.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct Purse : CurrencyService {
  std::map<int32_t, int64_t> owned;
  void Add(int32_t resource, int64_t amount, const BiUtil::ItemChangeReasonArgs&) override {
    owned[resource] += amount;
  }
  Service<CurrencyService> service{this};
};
constexpr int32_t kCoins = 201, kMagnets = 1001;

struct RewardTest : testing::Test, Object {
  Player player;
  Purse purse;
  int closed = 0, landed = 0, counted = 0, changed = 0;
  RewardTest() { Listen().Listen(Self(), &RewardTest::OnLanded), Listen().Listen(Self(), &RewardTest::OnChanged); }
  ~RewardTest() override {
    Listen().Unlisten(Self(), &RewardTest::OnLanded), Listen().Unlisten(Self(), &RewardTest::OnChanged);
  }
  static EventDispatcher& Listen() { return EventDispatcher::Instance(); }
  RewardTest* Self() { return this; }
  void OnLanded(const CurrencyFlyAniEnd&) { ++counted; }
  void OnChanged(const ResChangeEvent&) { ++changed; }
  template <class P = UIGetRewardParam>
  std::shared_ptr<P> Rewards(std::vector<ItemData> items) {
    auto param = std::make_shared<P>();
    param->itemDatas = std::move(items);
    param->autoAddReward = true;
    param->closeAction = {Self(), [this] { ++closed; }};
    return param;
  }
};

TEST_F(RewardTest, AreGrantedOnceWhenTheWindowOpens) {
  UIViewSystem::Instance()->Open<UIGetRewardView>(Rewards({{1, 500}, {11, 2}}));
  EXPECT_EQ(purse.owned[kCoins], 500) << "granted immediately, because the game may be closed before a tap";
  player.Play(0.8);
  player.Tap("ContinueButton");
  EXPECT_EQ(purse.owned[kCoins], 500);
  EXPECT_EQ(purse.owned[kMagnets], 2);
  EXPECT_EQ(closed, 1);
  player.Play(0.1);
  player.Picture("rewards-fly");
  EXPECT_TRUE(player.Waits([&] { return counted == 10; })) << "ten coins land";
  EXPECT_FALSE(UIViewSystem::Instance()->Get<UIGetRewardView>());
  EXPECT_EQ(purse.owned[kCoins], 500);
}

TEST_F(RewardTest, AreGrantedEachTimeTheyAreShown) {
  auto views = UIViewSystem::Instance();
  auto param = Rewards({{1, 100}});
  for (int i = 0; i < 2; ++i) {
    views->Open<UIGetRewardView>(param);
    views->CloseAll({});
  }
  EXPECT_EQ(purse.owned[kCoins], 200);
  EXPECT_EQ(closed, 2);
}

TEST_F(RewardTest, AreGrantedEvenWhenTheirWindowCannotOpen) {
  auto views = UIViewSystem::Instance();
  views->Open<UIGetRewardView>(Rewards({{1, 100}}), "Nowhere");
  EXPECT_EQ(purse.owned[kCoins], 100);
  EXPECT_EQ(closed, 1);
}

TEST_F(RewardTest, HoldBackTheCoinsThatReplaceALook) {
  UIViewSystem::Instance()->Open<UIGetRewardView>(Rewards({{1107, 1}}));  // a frame for a limited time
  EXPECT_EQ(Underway::Of(ResourceId::Coin), CommonUtils::kLookAsCoins.cnt);
}

TEST_F(RewardTest, AreShownOneAfterTheOther) {
  auto views = UIViewSystem::Instance();
  for (int coins : {100, 30, 7}) views->Open<UIGetRewardView>(Rewards({{1, coins}}));
  EXPECT_EQ(purse.owned[kCoins], 137);
  player.Play(0.8);
  player.Tap("ContinueButton");
  player.Play(1);
  EXPECT_TRUE(player.Sees("30"));
  views->CloseAll({});  // a level begins, or the game ends
  EXPECT_EQ(purse.owned[kCoins], 137);
  EXPECT_EQ(closed, 3);
  player.Play(1);
  EXPECT_FALSE(views->Get<UIGetRewardView>());
}

TEST_F(RewardTest, FlyOutOfABoxOnceItIsOpened) {
  auto param = Rewards({{1, 500}, {11, 1}, {12, 1}, {13, 1}, {3, 9}});
  param->boxType = 4;
  auto view = UIViewSystem::Instance()->Open<UIGetGradeRewardView>(param);
  player.Play(0.6);
  EXPECT_EQ((*player.Find("GradeOff")->Get<Image>()->sprite)->name, "box_red");
  EXPECT_FALSE(player.Sees("ContinueButton"));
  player.Tap("ClaimButton");
  auto& last = view->ChildViews()[4];
  auto alpha = [&] { return last->SceneObject()->Get<CanvasGroup>()->Alpha(); };
  EXPECT_TRUE(player.Waits([&] { return alpha() > 0; }));
  EXPECT_LT(last->SceneObject()->WorldPosition().y, 0) << "the reward starts at the box, not at its final place";
  player.Picture("rewards-out-of-box");
  player.Play(0.8);
  player.Picture("rewards-claimed");
  player.Tap("ContinueButton");
  EXPECT_EQ(purse.owned[kCoins], 500);
}

TEST_F(RewardTest, ShowTheirRaysEvenIfTheBoxOpensImmediately) {
  auto param = Rewards({{1, 500}});
  param->boxType = 4;
  auto view = UIViewSystem::Instance()->Open<UIGetGradeRewardView>(param);
  player.Play(0.05);
  player.Tap("ClaimButton");
  player.Play(1.5);
  player.Picture("rewards-out-of-box-at-once");
  for (auto* part : {"Stage", "Root/Header"})
    EXPECT_EQ(view->SceneObject()->Find(part)->Get<CanvasGroup>()->Alpha(), 1) << part;
}

TEST_F(RewardTest, AreArrangedInCentredRowsOfFour) {
  auto view = UIViewSystem::Instance()->Open<UIGetRewardNoLimitView>(Rewards({9, ItemData{1, 1}}));
  auto place = [&](size_t i) { return view->ChildViews()[i]->SceneObject()->Rectangle()->AnchoredPosition(); };
  ASSERT_EQ(view->ChildViews().size(), 9u);
  EXPECT_EQ(place(0), (Vec2{-300, 200}));
  EXPECT_EQ(place(7), (Vec2{300, 0}));
  EXPECT_EQ(place(8), (Vec2{0, -200}));
}

TEST_F(RewardTest, DontCoverTheTitleHoweverManyThereAre) {
  auto view = UIViewSystem::Instance()->Open<UIGetRewardNoLimitView>(Rewards({27, ItemData{1, 1}}));
  player.Play(0.8);
  player.Picture("rewards-many");
  auto edge = [](Ref<Node> node, float part) {
    Rect area = node->Rectangle()->Area();
    return node->ToWorld({0, area.y + area.height * part, 0}).y;
  };
  EXPECT_LT(edge(view->ChildViews().front()->SceneObject(), 1), edge(player.Find("Ribbon"), 0));
  EXPECT_GT(edge(view->ChildViews().back()->SceneObject(), 0), edge(player.Find("ContinueButton"), 1));
}

TEST_F(RewardTest, DontOverlapIfThereAreMoreThanSlots) {
  auto view = UIViewSystem::Instance()->Open<UIGetRewardView>(Rewards({5, ItemData{1, 1}}));
  player.Play(0.8);
  player.Picture("rewards-beyond-slots");
  auto corner = [&](size_t i, Vec2 part) {
    auto node = view->ChildViews()[i]->SceneObject();
    const Rect area = node->Rectangle()->Area();
    return node->ToWorld({area.x + area.width * part.x, area.y + area.height * part.y, 0});
  };
  EXPECT_LE(corner(0, {1, 0}).x, corner(1, {0, 0}).x);
  EXPECT_GE(corner(0, {0, 0}).y, corner(4, {0, 1}).y);
}

TEST_F(RewardTest, RewardsWithTheSameKeyShareACell) {
  auto param = Rewards<UIGetStackewardParam>({{1, 100}, {11, 1}, {1, 250}});
  param->itemDataGroups = {5, 7, 5};
  auto view = UIViewSystem::Instance()->Open<UIGetRewardStackView>(param);
  ASSERT_EQ(view->ChildViews().size(), 2u);
  EXPECT_EQ(view->ChildViews()[0]->SceneObject()->Find<Label>("NumberText")->Text(), "350");
}

TEST_F(RewardTest, FlyWithAtMostTenIconsAndOneCallback) {
  player.Play(4);  // until everything from other tests has landed
  counted = changed = 0;
  auto& fly = FlySystem::Instance();
  fly.FlyItem(1, 25, {0, 0}, {0, 600}, {Self(), [this] { ++landed; }});
  player.Play(0.35 + 0.8);
  EXPECT_EQ(changed, 1);
  EXPECT_LT(counted, 3);
  EXPECT_EQ(landed, 0);
  player.Play(9 * 0.15 + 0.1);
  EXPECT_EQ(counted, 10);
  EXPECT_EQ(changed, 1);
  EXPECT_EQ(landed, 1);
  fly.FlyItem(1, 0, {0, 0}, {0, 600}, {Self(), [this] { ++landed; }});
  EXPECT_EQ(landed, 2) << "the callback is called even if nothing flies";
  auto object = Node::Make("Thing", fly.Root());
  fly.FlyObject(object, {.to = {0, 600}}, {Self(), [this] { ++landed; }});
  player.Play(0.1);
  DestroyNow(object);
  player.Play(0.1);
  EXPECT_EQ(landed, 3) << "the callback is called even if the object is destroyed on the way";
}

TEST_F(RewardTest, DoubledRewardsShowTheirFactor) {
  UIViewSystem::Instance()->Open<UIGetRewardView>(Rewards({{211, 1}}));
  EXPECT_EQ(player.Text("Double"), "x2");
  EXPECT_EQ(player.Text("TagImage"), "15m");
}

TEST_F(RewardTest, TimeLimitedItemShowsItsDuration) {
  auto view = UIViewSystem::Instance()->Open<UIItemView>(std::make_shared<ItemViewParam>(ItemData{102, 2}));
  EXPECT_EQ(view->SceneObject()->Find<Label>("NumberText")->Text(), "2h");
  EXPECT_TRUE(view->SceneObject()->Find("InfiniteTag")->Active());
}

}  // namespace
