// The settings as a player uses them.
#include <gtest/gtest.h>

#include "config/faq_config_manager.h"
#include "config/game_config_manager.h"
#include "config/languages.h"
#include "config/localization_manager.h"
#include "core/services/server_time_service.h"
#include "economy/currency_model.h"
#include "engine/platform/platform.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text_input.h"
#include "launch/account/account_manager.h"
#include "net/protocol/account.pb.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/profile.pb.h"
#include "net/protocol/user_complain.pb.h"
#include "sdk/sdk.h"
#include "settings/support/account_deletion.h"
#include "settings/support/contact_us_model.h"
#include "settings/support/rate_us.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"
#include "tests/play/pops.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

void OpenSettings(Player& player) {
  ASSERT_TRUE(UIViewSystem::Instance()->Open("UISettingPopup"));
  player.Play(1);
}

TEST(Settings, SwitchesAreKeptInTheSave) {
  Player player;
  auto& record = GetStorage<StorageGlobal>();
  OpenSettings(player);
  player.Picture("Settings");
  const std::pair<const char*, Stored<bool>*> switches[] = {
      {"Music", &record.musicClose}, {"Sound", &record.soundEffectClose}, {"Shock", &record.shakeClose}};
  for (auto& [name, closed] : switches) {
    const std::string off = std::string(name) + "/Off";
    player.Tap(name);
    EXPECT_TRUE(*closed && player.Sees(off)) << name;
    player.Tap(name);
    EXPECT_FALSE(*closed || player.Sees(off)) << name;
  }
}

TEST(Settings, OneTapChangesTheLanguageOfEverything) {
  Player player;
  OpenSettings(player);
  player.Tap("LanguageButton");
  player.Play(1);
  player.Picture("Languages");
  std::vector<std::string> offered;
  for (auto& language : Languages())
    if (language.IsEnabled) offered.emplace_back(language.LKey);
  EXPECT_EQ(offered, (std::vector<std::string>{"en", "fr", "de", "pt", "es", "it", "id", "ru", "tr", "th", "jp", "kr",
                                               "zh", "zht", "sv", "nl"}));
  EXPECT_TRUE(player.Sees("Terms of use"));
  player.Tap("Deutsch");
  player.Play(0.1);
  EXPECT_FALSE(player.Sees("Terms of use")) << "the window below has changed, too";
  EXPECT_EQ(*GetStorage<StorageCommon>().locale, "de");
  player.Picture("LanguagesGerman");
  player.Tap("English");
  player.Play(0.1);
  EXPECT_TRUE(player.Sees("Terms of use"));
}

struct Network : SocialLogin {
  End end = End::Done;
  std::optional<SocialUser> user = SocialUser{"id", "token", "Tim", ""};
  Task<End> Login(std::vector<Permission>, bool) override { co_return end; }
  void Logout() override {}
  const std::optional<SocialUser>& User() const override { return user; }
};

TEST(Settings, FirstBindingsGiftWaitsForTheLobby) {
  Player player({.answers = {Answers<wire::CLogin, wire::SLogin>([](auto&, auto& answer) {
                               answer.set_player_id(7);
                               answer.set_facebook_id("id");
                               answer.set_token("t");
                               return 0;
                             }),
                             Answers<wire::CGetProfile, wire::SGetProfile>(
                                 [](auto&, auto&) { return wire::PROFILE_NOT_EXISTS_ERROR; }),
                             Answers<wire::CCreateProfile, wire::SCreateProfile>([](auto&, auto&) { return 0; })}});
  auto network = New<Network>();
  Ref<Network> social = network;
  SDK::Instance().social = std::move(network);
  social->end = SocialLogin::End::Cancelled;
  OpenSettings(player);
  player.Tap("FBButton");
  player.Play(1);
  player.Picture("BindFacebook");
  auto bind = [&] {
    player.Tap("UISetFB(Clone)/Root/FBButton");
    player.Play(1);
  };
  bind();
  EXPECT_TRUE(player.Sees("Your Facebook account isn't connected yet. Try again whenever you like."));
  player.Tap("OK");
  player.Play(1);
  social->end = SocialLogin::End::Done;
  bind();
  EXPECT_TRUE(AccountManager::Instance().IsBound(Provider::Facebook));
  EXPECT_FALSE(player.Sees("UISetFB(Clone)"));
  EXPECT_TRUE(player.Sees("FBButton/Selected")) << "the settings below must show the binding";
  auto& record = GetStorage<StorageGlobal>().socialBind;
  EXPECT_TRUE(record.facebookFirstBindPendingReward) << "the gift must wait until the lobby can show it";

  const int32_t coins = CurrencyModel::Instance()->GetRes(ResourceId::Coin);
  auto check = FindLobbyFeature("Bindings").prize;
  bool over = false;
  EXPECT_TRUE(check(LobbyTurn([&] { over = true; })));
  EXPECT_GT(CurrencyModel::Instance()->GetRes(ResourceId::Coin), coins)
      << "the coins must be granted before the window opens";
  EXPECT_FALSE(check({}));
  EXPECT_TRUE(record.facebookBindRewardReceived);
  EXPECT_FALSE(over);
  player.Play(3);
  player.Picture("BindGift");
  UIViewSystem::Instance()->CloseAll({});
  player.Play(2);
  EXPECT_TRUE(over);
  UIViewSystem::Instance()->Open("UIFBSetPopup");
  player.Play(0.5);
  player.Picture("BindAgain");
  EXPECT_TRUE(player.Sees("Connect an account to find your home and your levels again on any device."))
      << "no gift is promised twice";
  SDK::Instance().social = nullptr;
}

TEST(Settings, AccountIsErasedOnlyAfterTheServerHasDeletedIt) {
  int asked = 0;
  std::vector<bool> said;
  bool waits = true, lost = false;
  Player player({.answers = {Answers<wire::CAutoSendUserComplainMessage, wire::SAutoSendUserComplainMessage>(
                                 [&](auto& ask, auto&) {
                                   EXPECT_EQ(ask.id(), 5u);
                                   return ++asked, 0;
                                 }),
                             Answers<wire::CCheckDeleteAccount, wire::SCheckDeleteAccount>([&](auto&, auto& answer) {
                               answer.set_result(waits);
                               return 0;
                             }),
                             Answers<wire::CDeleteAccount, wire::SDeleteAccount>([&](auto& ask, auto&) {
                               said.push_back(ask.confirm());
                               waits = ask.confirm();
                               return ask.confirm() || lost ? int(wire::UNKNOWN_ERROR) : 0;
                             })}});
  auto& record = GetStorage<StorageGlobal>();
  OpenSettings(player);
  for (int i = 0; i < 2; ++i) {
    const engine::Vec2 button = player.PixelsOf(*player.Find("DelectButton"));
    for (double pause : {i ? 0 : 0.35, 1.0}) {
      player.TapAt(button);
      player.Play(pause);
    }
    if (i == 0) {
      EXPECT_EQ(asked, 0) << "a double tap doesn't answer the question";
      player.Picture("DeleteAccount");
      player.Tap("OK");
      player.Play(1.5);
    }
    EXPECT_TRUE(player.Sees("We got your request"));
    player.Tap("OK");
    player.Play(1);
  }
  EXPECT_EQ(asked, 1);
  EXPECT_TRUE(record.isDeleteAccount);

  GetStorage<StorageCommon>().playerId = 7;
  for (const char* button : {"OK", "Cancel"}) {
    FAQModel::Instance().CheckDeleteAccount();
    player.Play(1.5);
    player.Tap(button);
    player.Play(1.5);
    if (std::string_view(button) == "OK") {
      EXPECT_TRUE(record.isDeleteAccount);
      EXPECT_FALSE(engine::Platform::Get().QuitAsked());
      player.Tap("OK");  // of the notice that it didn't work
      player.Play(1);
    }
  }
  EXPECT_EQ(said, (std::vector<bool>{true, false}));
  EXPECT_FALSE(record.isDeleteAccount) << "the player may ask again";
  EXPECT_EQ(GetStorage<StorageCommon>().playerId, 7u);

  // Another time, the server gets the player's "no", but its answer is lost. Once the player is home again, nothing
  // waits any more.
  record.isDeleteAccount = waits = lost = true;
  FAQModel::Instance().CheckDeleteAccount();
  player.Play(1.5);
  for (const char* button : {"Cancel", "OK"}) {
    player.Tap(button);
    player.Play(1.5);
  }
  FAQModel::Instance().CheckDeleteAccount();
  player.Play(1.5);
  player.Tap("DelectButton");
  player.Play(1);
  EXPECT_TRUE(player.Sees("Delete account?"));
}

TEST(Support, ShowsAnswersAndSendsMessages) {
  std::vector<uint32_t> asked;
  std::string sent;
  bool replied = false;
  constexpr uint64_t kReplyAt = 1767225000000;
  Player player(
      {.answers = {Answers<wire::CListUserComplainMessage, wire::SListUserComplainMessage>([&](auto&, auto& answer) {
                     auto* mine = answer.add_messages();
                     mine->set_message("Where are my coins?");
                     mine->set_created_at(kReplyAt - 1000);
                     if (!asked.empty()) {  // the server keeps what the robot has answered
                       auto* known = answer.add_messages();
                       known->set_message(FAQConfigManager::Instance().GetAnswer(2));
                       known->set_message_type(wire::UserComplainMessage::REPLY);
                       known->set_created_at(kReplyAt - 500);
                     }
                     if (!replied) return 0;
                     auto* reply = answer.add_messages();
                     reply->set_message("Here: https://toybox.example/coins.");
                     reply->set_message_type(wire::UserComplainMessage::REPLY);
                     reply->set_created_at(kReplyAt);
                     return 0;
                   }),
                   Answers<wire::CAutoSendUserComplainMessage, wire::SAutoSendUserComplainMessage>(
                       [&](auto& ask, auto& answer) {
                         asked.push_back(ask.id());
                         answer.set_id(ask.id());
                         return 0;
                       }),
                   Answers<wire::CSendUserComplainMessage, wire::SSendUserComplainMessage>(
                       [&](auto& ask, auto&) { return sent = ask.message().message(), 0; })}});
  OpenSettings(player);
  auto open = [&] {
    player.Tap("SupportButton");
    player.Play(1.5);
  };
  open();
  player.Picture("Support");
  EXPECT_TRUE(player.Sees("Where are my coins?"));
  const std::string question = FAQConfigManager::Instance().GetQuestion(2);
  player.Tap(question);
  player.Play(1);
  player.Picture("SupportAnswer");
  EXPECT_TRUE(player.Sees(FAQConfigManager::Instance().GetAnswer(2)));
  EXPECT_EQ(asked, std::vector<uint32_t>{2});
  EXPECT_FALSE(Vantor::ContactUsModel::Instance().IsShowRedTips()) << "the player has just read this answer";
  replied = true;
  player.Tap(FAQConfigManager::Instance().GetQuestion(9));
  player.Play(1);
  EXPECT_TRUE(Vantor::ContactUsModel::Instance().IsShowRedTips()) << "the open chat doesn't show this reply yet";

  player.Tap("Send");
  player.Play(1);
  EXPECT_TRUE(player.Sees("Please write a message first."));
  player.Tap("OK");
  player.Play(1);
  player.Tap("InputField");
  player.Type("Hello 😀there");
  EXPECT_TRUE(player.Sees("11/2000")) << "emoji must be left out";
  std::string more;
  for (int i = 0; i < 40; ++i) more += " and coins";
  player.Type(more);
  player.Play(0.2);
  auto paper = player.Find("InputField")->Get<ScrollView>();
  EXPECT_NEAR(paper->Normalized().y, 0, 0.01f) << "the end of the text must be visible while the player writes";
  player.Drag("InputField", {0, -600});
  player.Play(1);
  player.Picture("SupportReads");
  EXPECT_NEAR(paper->Normalized().y, 1, 0.01f) << "the player must be able to scroll back to the start";
  player.Find("InputField")->Get<TextInput>()->SetText("Hello there");
  GetStorage<StorageCommon>().email = "ann+games@toybox.example";
  const Vec2 send = player.PixelsOf(*player.Find("Send"));
  for (int taps = 0; taps < 2; ++taps) player.TapAt(send);
  player.Play(1);
  EXPECT_EQ(sent, "Hello there");
  EXPECT_TRUE(player.Sees("Hello there") && player.Sees("0/2000"));
  EXPECT_FALSE(player.Sees("Please write a message first.")) << "a double tap must not send an empty message";
  player.Tap("ContactUs(Clone)/Root/CloseButton");
  player.Play(1);

  Vantor::ContactUsModel::Instance().OnRequestMessageList().Detach();
  player.Play(0.5);
  EXPECT_TRUE(Vantor::ContactUsModel::Instance().IsShowRedTips());
  open();
  player.Picture("SupportReply");
  EXPECT_FALSE(Vantor::ContactUsModel::Instance().IsShowRedTips()) << "an open reply must count as read";
  EXPECT_FALSE(player.Sees(question)) << "the list of questions must not hide the reply";
  EXPECT_EQ(*GetStorage<StorageGlobal>().lastReadReplyMsgAt, kReplyAt);
}

struct StoreReview : Review {
  int opened = 0;
  Task<bool> Prepare() override { co_return true; }
  Task<> Open() override { co_return void(++opened); }
};

TEST(RateUs, AsksNewPlayersEveryThirdDayUntilTheyRate) {
  constexpr int64_t kDay = 86'400'000, kNow = 1767225600000 + kDay / 2;
  Player player({.nowMs = kNow});
  const auto& rules = GameConfigManager::Instance()->GlobalConfig();
  auto& record = GetStorage<StorageGlobal>().rateUs;
  auto& installed = GetStorage<StorageCommon>().installedAt;
  auto& level = GetStorage<StorageTMatch>().mainLevel;
  const int64_t newFor = (rules.LoginPopRegistrationTimeCheck + 1) * kDay;
  const struct {
    const char* what;
    int32_t level;
    int64_t installedFor, shownDaysAgo;
    bool rated, asks;
  } cases[] = {
      {"too early", rules.RateUsUnlock - 1, 0, 99, false, false},
      {"unlocked", rules.RateUsUnlock, 0, 99, false, true},
      {"the last level", rules.LoginPopLevelCheck, 0, 99, false, true},
      {"too far", rules.LoginPopLevelCheck + 1, 0, 99, false, false},
      {"installed long ago", rules.RateUsUnlock, newFor, 99, false, false},
      {"still new", rules.RateUsUnlock, newFor - kDay / 2, 99, false, true},
      {"two days", rules.RateUsUnlock, 0, 2, false, false},
      {"three days", rules.RateUsUnlock, 0, 3, false, true},
      {"rated", rules.RateUsUnlock, 0, 99, true, false},
  };
  for (auto& it : cases) {
    level = it.level;
    installed = uint64_t(int64_t(ServerTime::Get().NowMs()) - it.installedFor);
    record.lastPopUpTime = Platform::Get().NowMs() - it.shownDaysAgo * kDay;
    record.finished = it.rated;
    EXPECT_EQ(RateUsModel::Instance().ShouldPopUpRateUs(), it.asks) << it.what;
  }
}

TEST(RateUs, LobbyWaitsUntilTheSupportIsClosed) {
  Player player({.save = [] { GetStorage<StorageTMatch>().mainLevel = 20; }});
  auto review = New<StoreReview>();
  Ref<StoreReview> store = review;
  SDK::Instance().review = std::move(review);
  GetStorage<StorageCommon>().installedAt = ServerTime::Get().NowMs();
  auto& record = GetStorage<StorageGlobal>().rateUs;
  auto check = [](LobbyTurn turn) {
    auto& model = RateUsModel::Instance();
    return model.ShouldPopUpRateUs() && model.PopUpRateUs(std::move(turn));
  };
  bool over = false;
  auto ask = [&] {
    over = false;
    record.lastPopUpTime = 0;
    EXPECT_TRUE(check(LobbyTurn([&] { over = true; })));
    player.Play(1);
  };
  ask();
  player.Picture("RateUs");
  EXPECT_FALSE(check({})) << "the question must not be shown twice a day";
  player.Tap("I need help");
  player.Play(2);
  EXPECT_TRUE(player.Sees("ContactUs(Clone)"));
  EXPECT_FALSE(over);
  player.Tap("ContactUs(Clone)/Root/CloseButton");
  player.Play(1);
  EXPECT_TRUE(over);

  ask();
  player.Tap("Later");
  player.Play(1);
  EXPECT_TRUE(over);
  EXPECT_FALSE(record.finished);

  ask();
  player.Tap("Rate now");
  player.Play(1);
  EXPECT_TRUE(over && record.finished);
  EXPECT_EQ(store->opened, 1);
  record.lastPopUpTime = 0;
  EXPECT_FALSE(check({}));
  SDK::Instance().review = nullptr;
}

}  // namespace
