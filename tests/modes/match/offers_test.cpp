#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/match.h"
#include "core/game.h"
#include "core/services/analytics_service.h"
#include "core/services/season_pass_service.h"
#include "items/rewards.h"
#include "liveops/framework/activity_model.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/reserved/shield_item.h"
#include "modes/match/revive_gift_pack.h"
#include "modes/match/screens/buy_booster.h"
#include "modes/match/screens/level_popups.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "progress/home_param.h"
#include "progress/special_level_model.h"
#include "progress/super_light_model.h"
#include "sdk/ads/ad_logic_manager.h"
#include "sdk/sdk.h"
#include "storage/global.h"
#include "tests/economy/game_of_purchases.h"
#include "tests/liveops/calendar.h"
#include "tests/modes/match/match_player.h"
#include "ui/fly/fly_system.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

TEST(LevelOffers, VideoAddsAnEighthSlotForThisLevel) {
  MatchPlayer player(45);
  auto match = player.Start();
  EXPECT_GT(match->BannerRoom(), 0);
  player.Picture("banner");
  auto& bar = match->GetBoard().GetBar();
  ASSERT_EQ(bar.Slots(), 7u);
  AdLogicManager::Instance().SkipRewardAd = true;
  match->GetBoard().Take({player.SeenToy([](auto&) { return true; })});
  player.Tap("Root/AddSlot");
  player.Play(0.5);
  ASSERT_EQ(bar.Slots(), 7u) << "no video starts while a toy flies, because that toy may end the level";
  match->GetBoard().EmptyBar();
  player.Tap("Root/AddSlot");
  player.Play(0.5);
  AdLogicManager::Instance().SkipRewardAd = false;
  EXPECT_EQ(bar.Slots(), 8u);
  EXPECT_FALSE(player.Sees("Root/AddSlot"));
  for (int i = 0; i < 7; ++i)
    match->GetBoard().Take({player.SeenToy([&](auto& toy) { return bar.CountOf(toy.Id()) == 0; })});
  player.Play(1);
  EXPECT_FALSE(player.Sees("The tray is full!"));
  match->GetBoard().Take({player.SeenToy([&](auto& toy) { return bar.CountOf(toy.Id()) == 0; })});
  EXPECT_TRUE(player.Waits([&] { return player.Sees("The tray is full!"); }));
}

// The player taps the offer while the last triple comes together.
TEST(LevelOffers, NoVideoStartsBetweenAWinAndItsWindow) {
  MatchPlayer player(45);
  player.Start()->Win();
  player.Tap("Root/AddSlot");
  player.Play(0.5);
  EXPECT_FALSE(player.Sees("Test ad"));
}

// The pack pays for playing on, even if the payment took so long that its window no longer waited for it.
struct RevivePack : testing::TestWithParam<const char*> {
  RevivePack() { SDK::GetInstance().words["store"] = GetParam(); }
  ~RevivePack() override { SDK::GetInstance().words.clear(); }
};
INSTANTIATE_TEST_SUITE_P(Stores, RevivePack, testing::Values("sell", "later"));
TEST_P(RevivePack, PaysForContinuingTheLevel) {
  PaymentServer server;
  MatchPlayer player(20, {.answers = server.Answers()});
  EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
  ActivityModel::Instance().Take({});
  auto match = player.Start();
  auto& record = GetStorage<StorageGlobal>().reviveGiftPack;
  auto runOut = [&] {
    match->Rules().AddTime(0.5f - match->Data()->LastTimes);
    ASSERT_TRUE(player.Waits([&] { return player.Sees("Out of time!"); }));
    player.Play(1);
  };
  runOut();
  player.Picture("revive_pack");
  auto popup = UIViewSystem::Instance()->Get<UITMatchContinueController>();
  ASSERT_EQ(popup->ChildViews().size(), 1u);
  EXPECT_EQ(record.level, 1);
  EXPECT_TRUE(FlySystem::Instance().GetShopTargetTransform(1)) << "bought items need a visible place to fly to";
  player.Tap("UIReviveGift(Clone)/BuyButton");
  EXPECT_TRUE(player.Waits([&] { return record.level == 2; }, 20)) << "the next pack is larger";
  player.Play(1);
  player.Picture("revive_pack_bought");
  if (player.Sees("OKButton")) player.Tap("OKButton");  // it says that the purchase has arrived
  player.Play(1);
  player.Tap("Root/PlayButton");
  player.Play(0.5);
  EXPECT_FALSE(player.Sees("Out of time!"));
  EXPECT_GT(match->Data()->LastTimes, 20);
  EXPECT_EQ(match->continues, 0);
  EXPECT_EQ(record.notBuyTimes, 0);
  runOut();  // too soon for another
  EXPECT_TRUE(UIViewSystem::Instance()->Get<UITMatchContinueController>()->ChildViews().empty());
}

TEST_P(RevivePack, ASeasonPassPaysForItToo) {
  PaymentServer server;
  MatchPlayer player(20, {.answers = server.Answers()});
  EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
  ActivityModel::Instance().Take({FromCalendar("golden_pass_7")});
  ReviveGiftPackController::Instance()->SetShowTime();  // it rests
  auto match = player.Start();
  match->Rules().AddTime(0.5f - match->Data()->LastTimes);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("UIReviveGoldPass(Clone)/BuyButton"); }));
  player.Play(1);
  player.Tap("UIReviveGoldPass(Clone)/BuyButton");
  player.Play(1);
  player.Tap("Root/Buttons/BuyButton");
  EXPECT_TRUE(player.Waits([] { return SeasonPass::Get().IsBuy(); }, 20));
  player.Play(1);
  for (const char* news : {"OKButton", "Root/ContinueButton"})  // about the payment and the pass
    if (player.Sees(news)) player.Tap(news), player.Play(1);
  player.Picture(Format("revive_pass_bought_{0}", GetParam()));
  player.Tap("UIContinue(Clone)/Root/PlayButton");
  player.Play(0.5);
  EXPECT_GT(match->Data()->LastTimes, 20);
  EXPECT_EQ(match->continues, 0) << "the pass has paid for it";
}

TEST(LevelOffers, ChallengeStartsFromItsWindowAndGrantsCards) {
  MatchPlayer player(40, {.save = [] {
                       auto& special = GetStorage<StorageGlobal>().specialLevel;
                       special.currentStage = 1;
                       special.showSpecial = true;
                       special.endTime = 1767225600000 + 7200000;
                     }});
  GetStorage<StorageGlobal>().guide.guideFinished.Remove("GUIDE_131");
  ASSERT_TRUE(TMatchSpecialLevelModel::Instance()->NeedOpenSpecialMainView());
  player.Play(0.5);
  player.Picture("challenge");
  player.Tap("Root/Buttons/StartButton");
  player.Tap("Root/Buttons/StartButton");
  ASSERT_TRUE(player.Waits([] { return Match::Current() && Match::Current()->Rules().Begun(); }));
  auto match = Match::Current();
  EXPECT_EQ(match->Data()->playType, TMatchPlayType::SpecialLevel);
  ASSERT_TRUE(player.Waits([&] { return GuideSubSystem::Instance()->IsShowingGuide(); }));
  player.Play(0.7);
  player.Picture("combo_lesson");
  player.TapAt({270, 700});
  player.Play(0.5);
  EXPECT_FALSE(GuideSubSystem::Instance()->IsShowingGuide());
  EXPECT_EQ(GetStorage<StorageGlobal>().specialLevel.winCardCnt, 0);
  match->Win();
  EXPECT_EQ(GetStorage<StorageGlobal>().specialLevel.winCardCnt, 2);
  EXPECT_EQ(GetStorage<StorageTMatch>().mainLevel, 40);
}

TEST(LevelOffers, SuperLightningIsChargedByWins) {
  MatchPlayer player(40, {.save = [] { GetStorage<StorageGlobal>().superLight.winCnt = 9; }});
  auto level = std::make_shared<TMatchLevelData>();
  level->win = true;
  TMatchResultExecuteEvent won;
  won.LevelData = std::move(level);
  won.ExecuteType = TMatchResultExecuteType::Last;
  auto model = SuperLightModel::Instance();
  for (int i = 0; i < 2; ++i) EventDispatcher::Instance().DispatchEventImmediately(won);
  EXPECT_EQ(model->GetWinCnt(), 10) << "wins beyond the required ten don't count";
  EXPECT_EQ(model->TakeGained(), 1);
  ASSERT_TRUE(model->OpenMainView(false));
  player.Play(0.5);
  player.Picture("super_main");
  EXPECT_TRUE(player.Sees("Charged! It stays with you as long as you win."));
  player.Tap("Root/HelpButton");
  player.Play(0.7);
  player.Picture("super_help");
  player.TapAt({270, 500});
  player.Play(1.5);
  player.TapAt({270, 500});
  player.Play(0.5);
  player.Tap("Root/CloseButton");
  player.Play(0.5);
  ASSERT_TRUE(model->CheckPopClaim({}));
  player.Play(0.8);
  player.Picture("super_claim");
  player.Tap("Got it!");
  player.Play(0.5);
  EXPECT_FALSE(player.Sees("Got it!"));
}

// Super lightning flies from the lobby's badge into its window, where the button must react to a tap.
TEST(LevelOffers, SuperLightningCanBeCollectedAsSoonAsItIsVisible) {
  Player player({.save = [] {
    GetStorage<StorageTMatch>().mainLevel = 40;
    GetStorage<StorageGlobal>().superLight.winCnt = 10;
    GetStorage<StorageGlobal>().guide.worldIntroFinished.Set(1, true);
  }});
  AddStates(Main::Game()->Fsm());
  EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
  GoHome(FsmStateType::Launch);
  player.Play(4);
  player.LeaveWindows();
  ASSERT_TRUE(player.Sees("ButtonSuperLightning"));
  ASSERT_TRUE(UIViewSystem::Instance()->Open("SuperLightClaimView"));
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Got it!"); }));
  player.Play(0.4);
  player.Tap("Got it!");
  player.Play(0.5);
  EXPECT_FALSE(player.Sees("Got it!"));
}

TEST(LevelOffers, BoostsAreOfferedOnceTheyAreUnlocked) {
  for (auto [level, open] : {std::pair{11, false}, {12, true}}) {
    Player player({.save = [level = level] {
      GetStorage<StorageTMatch>().mainLevel = level;
      GetStorage<StorageTMatch>().levelBoost.useLighting = true;
    }});
    ASSERT_TRUE(UIViewSystem::Instance()->Open("UITMatchLevelPrepareView"));
    player.Play(1);
    EXPECT_TRUE(player.Sees("Lv.13"));
    EXPECT_EQ(player.Sees("Choose your boosters"), open);
    EXPECT_EQ(player.Sees("Lighting/BuyTag"), open);
    EXPECT_FALSE(player.Sees("Lighting/FreeGroup")) << "the chosen boost is used up and must be bought";
  }
}

TEST(Shield, FillsWhenGainedAndEmptiesWhenLost) {
  Player player;
  auto shield = player.Open("Prefabs/UI/UITMatchMain/Shield")->Get<ShieldItemController>();
  EXPECT_TRUE(shield->IsEmpty());
  shield->PlayGetShieldAnim();
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("EnabledImage"));
  shield->PlayOverflowShieldAnim();
  EXPECT_FALSE(shield->IsEmpty());
  shield->PlayLoseShieldAnim();
  player.Play(0.5);
  EXPECT_FALSE(player.Sees("EnabledImage"));
  EXPECT_TRUE(shield->IsEmpty());
}

// The badge has a white rim, on which the white digits couldn't be read.
TEST(BoosterButtons, FitFourDigitsIntoTheBadge) {
  constexpr float kRim = 6;
  Player player;
  for (auto [button, badge] : {std::pair{"BoosterButton", "Number"}, std::pair{"BoostSlot", "NumberTag"}}) {
    auto mark = player.Open(std::string("Prefabs/UI/UITMatchMain/") + button)->FindDeep(badge);
    auto count = mark->Find<Label>("Text");
    count->SetText("1002");
    player.Play(0.1);
    EXPECT_LT(count->Block().Size().x, mark->Rectangle()->SizeDelta().x - 2 * kRim) << button;
  }
}

struct Told : AnalyticsService {
  std::vector<brimwell_bi::BiEventBrimwell_LevelInfo> records;
  std::map<BiUtil::GameEventType, std::vector<std::string>> events;  // the last of each kind
  std::string paidAt;                                                // where coins were spent last
  void SendGameEvent(BiUtil::GameEventType type, const std::vector<std::string>& data) override { events[type] = data; }
  void SendItemChangeEvent(BiUtil::Item item, int64_t change, int64_t,
                           const BiUtil::ItemChangeReasonArgs& why) override {
    if (item == BiUtil::Item::Coin && change < 0) paidAt = why.data3;
  }
  void SendEvent(const google::protobuf::Message& payload) override {
    if (auto* record = dynamic_cast<const brimwell_bi::BiEventBrimwell_LevelInfo*>(&payload))
      records.push_back(*record);
  }
  Service<AnalyticsService> service{this};
};

TEST(LevelOffers, AdvertisementFollowsALostLevelButNotAnAbandonedOne) {
  for (auto end : {LevelStop::Left, LevelStop::Time}) {
    MatchPlayer player(30);
    auto match = player.Start();
    player.Play(3);  // until an advertisement is available
    match->Lose(end);
    player.Play(0.3);
    EXPECT_EQ(GetStorage<StorageGlobal>().ad.interWatchCount.Get(int32_t(eAdInterstitial::GameFail)),
              end == LevelStop::Time);
    if (end == LevelStop::Time) player.Tap("Close");
    player.Play(0.5);
  }
}

TEST(LevelOffers, StatisticsRecordBoosterPurchasesAndRemainingLives) {
  MatchPlayer player(45);
  Told told;
  CommonUtils::AddRewards(std::vector<ItemData>{{1, 9000}}, {});
  auto buy = [&](int32_t resource) {
    told.paidAt = "nowhere";
    auto item = GameConfigManager::Instance()->GetItemByResourceId(resource);
    UIViewSystem::Instance()->Open<UITMatchBuyProps>(std::make_shared<UITMatchBuyPropsData>(item));
    player.Play(1);
    EXPECT_EQ(player.Sees("Purse"), Main::Game()->IsInMatch())
        << "only a level's window shows the player's coins, because the lobby always does";
    EXPECT_EQ(player.Text("Root/Offers/BuyButton/Price"), resource == 1005 ? "1,200" : "900")
        << "the price is formatted like the player's coins";
    player.Tap("Root/Offers/BuyButton");
    player.Play(0.5);
    return told.paidAt;
  };
  EXPECT_EQ(buy(1005), "");
  auto match = player.Start();
  EXPECT_EQ(buy(1001), "45");
  EnergyModel::Instance()->SetEnergy(0);
  match->Lose(LevelStop::Left);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Not this time"); }));
  player.Play(0.7);
  player.Tap("Root/CloseButton");
  EXPECT_EQ(told.events[BiUtil::GameEventFailPageClick], (std::vector<std::string>{"45", "close", "false"}));
}

TEST(LevelOffers, OnlyFullSuperLightningIsAtStake) {
  for (auto [wins, text] : {std::pair{9, "The magic hat goes back to the start. Super Lightning keeps its charge!"},
                            std::pair{10, "You lose the magic hat and Super Lightning!"}}) {
    MatchPlayer player(40, {.save = [wins = wins] {
                         GetStorage<StorageGlobal>().glodenHatter.winningStreakCnt = 2;
                         GetStorage<StorageGlobal>().superLight.winCnt = wins;
                       }});
    auto match = player.Start();
    match->Rules().AddTime(0.5f - match->Data()->LastTimes);
    ASSERT_TRUE(player.Waits([&] { return player.Sees("Out of time!"); }));
    for (double read : {0.6, 1.}) player.Play(read), player.Tap("Root/CloseButton");
    player.Play(1);
    EXPECT_TRUE(player.Sees(text));
    player.Picture(Format("super_stake_{0}", wins));
    EXPECT_EQ(SuperLightModel::Instance()->GetWinCnt(), wins % 10) << "what is lost if the player gives up now";
  }
}

TEST(LevelOffers, LeavingShowsTheHatsLossAndRecordsTheLevel) {
  MatchPlayer player(18, {.save = [] { GetStorage<StorageGlobal>().glodenHatter.winningStreakCnt = 2; }});
  Told told;
  EnergyModel::Instance()->SetEnergyUnlimitedTime(60'000);
  auto match = player.Start();
  player.Play(1);
  ASSERT_EQ(told.records.size(), 1u);
  EXPECT_TRUE(told.records[0].energy_infinite()) << "the level cost no life";
  EXPECT_EQ(told.records[0].level_result(), "enter");
  EXPECT_EQ(told.records[0].buff_win(), 2u);
  ASSERT_TRUE(player.TapToy([&](auto& toy) { return match->Rules().IsGoal(toy.Id()); }));
  player.Play(0.5);
  player.Tap("Root/TOPGroup/Halt");
  player.Play(0.5);
  player.Tap("Quit");
  player.Play(0.5);
  player.Tap("Leave");
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("The magic hat goes back to the start!"));
  player.Picture("hat_stake");
  player.Tap("Leave");
  ASSERT_TRUE(player.Waits([&] { return told.records.size() == 2; }));
  const auto& record = told.records[1];
  EXPECT_EQ(record.level_result(), "quit");
  EXPECT_EQ(record.fail_reason(), 3u);
  EXPECT_EQ(record.left_goal_count() + 1, record.left_step_count());
  ASSERT_EQ(record.player_actions_size(), 1);
  EXPECT_EQ(record.player_actions(0).target_cnt(), 1);
  EXPECT_EQ(record.player_actions(0).collector_cnt(), 1);
}

}  // namespace
