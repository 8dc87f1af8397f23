// What the lobby offers a player by itself: portraits, the page of the game, coupons, news, a confirmed address.
#include <gtest/gtest.h>

#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/file_cache/network_file_io_manager.h"
#include "core/services/account_service.h"
#include "core/services/server_time_service.h"
#include "core/services/team_service.h"
#include "economy/currency_model.h"
#include "economy/energy_model.h"
#include "engine/data/preferences.h"
#include "engine/files/files.h"
#include "engine/platform/platform.h"
#include "engine/ui/button.h"
#include "engine/ui/text_input.h"
#include "items/avatar_model.h"
#include "items/underway.h"
#include "launch/account/account_manager.h"
#include "net/protocol/account.pb.h"
#include "net/protocol/coupon.pb.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/gift.pb.h"
#include "net/protocol/others.pb.h"
#include "net/protocol/profile.pb.h"
#include "net/protocol/team_api.pb.h"
#include "sdk/sdk.h"
#include "settings/mail/mail_back.h"
#include "settings/social/announcements.h"
#include "settings/social/coupons.h"
#include "settings/social/fb_model.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "storage/team.h"
#include "tests/play/player.h"
#include "tests/play/pops.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

int32_t Coins() { return CurrencyModel::Instance()->GetRes(ResourceId::Coin); }
void SetMainLevel(int32_t level) { GetStorage<StorageTMatch>().mainLevel = level; }

TEST(Looks, UnlockedByALevelAreShownInTheLobby) {
  Player player({.save = [] { SetMainLevel(34); }});
  AvatarModel::Instance()->CheckState();
  auto& states = GetStorage<StorageGlobal>().avatarData.states;
  for (int32_t id : {1009, 1103}) states.Set(id, 0);
  EXPECT_FALSE(Pops("Portraits"));
  EventDispatcher::Instance().DispatchEventImmediately(EventName::TMATCH_GAME_WIN);
  bool over = false;
  EXPECT_TRUE(Pops("Portraits", LobbyTurn([&] { over = true; })));
  EXPECT_FALSE(Pops("Portraits"));
  player.Play(2);
  player.Picture("NewLooks");
  player.Tap("ContinueButton");
  EXPECT_TRUE(player.Waits([&] { return over; }));
}

TEST(LikeUs, GrantsItsGiftOnce) {
  Player player({.save = [] { SetMainLevel(30); },
                 .tables = {{"Configs/Game/globalreward",
                             R"([{"RewardType": "FBLikeUs", "RewardID": [1, 1107], "RewardCnt": [200, 1]}])"}}});
  GetStorage<StorageCommon>().installedAt = ServerTime::Get().NowMs();
  const char* check = "LikeUs";
  ASSERT_TRUE(Pops(check));
  player.Play(1);
  player.Picture("LikeUs");
  player.Tap("Later");
  player.Play(1);
  EXPECT_FALSE(Pops(check)) << "the offer must pause for a week";
  GetStorage<StorageGlobal>().likeUs.dt = 0;
  bool over = false;
  ASSERT_TRUE(Pops(check, LobbyTurn([&] { over = true; })));
  player.Play(1);
  const int32_t coins = Coins();
  player.Tap("See our page");
  player.Play(1);
  EXPECT_EQ(Coins(), coins) << "the gift must wait until the player has seen the page";
  player.Play(3);
  EXPECT_GT(Coins(), coins);
  EXPECT_TRUE(player.Sees("500")) << "the window must show the coins that replace a frame for a limited time";
  EXPECT_FALSE(over);
  player.Tap("ContinueButton");
  EXPECT_TRUE(player.Waits([&] { return over; }));
  EXPECT_FALSE(Pops(check));

  // The game has ended while the page was open, so the lobby still has the gift.
  GetStorage<StorageGlobal>().likeUs.isPopedReward = false;
  EXPECT_TRUE(Pops(check));
}

struct Friends : SocialLogin {
  std::optional<SocialUser> user = SocialUser{"1", "token", "Tim", ""};
  Task<End> Login(std::vector<Permission>, bool) override { co_return End::Done; }
  void Logout() override {}
  const std::optional<SocialUser>& User() const override { return user; }
  Task<Answer> Ask(std::string path, std::string) override {
    co_return Answer{true, path.starts_with("me/") ? R"({"data": [{"id": "2", "name": "Ann"}, {"id": "3"}]})" : "{}"};
  }
};
TEST(Friends, SendEachOtherLives) {
  std::vector<std::string> sent;
  Player player({.save = [] { GetStorage<StorageCommon>().facebookId = "1"; },
                 .answers = {Answers<wire::CListGifts, wire::SListGifts>([](auto&, auto& answer) {
                               const struct {
                                 const char *id, *from, *to;
                                 wire::GiftStatus status;
                                 bool today;
                               } gifts[] = {{"a", "1", "2", wire::SENT, true},
                                            {"b", "1", "3", wire::SENT, false},
                                            {"c", "1", "3", wire::ASKED, true},
                                            {"d", "2", "1", wire::SENT, false},
                                            {"e", "2", "1", wire::CLAIMED, true}};
                               for (auto& it : gifts) {
                                 auto* gift = answer.add_gifts();
                                 gift->set_gift_id(it.id);
                                 gift->set_sender_facebook_id(it.from);
                                 gift->set_receiver_facebook_id(it.to);
                                 gift->set_gift_status(it.status);
                                 gift->set_is_today(it.today);
                               }
                               return 0;
                             }),
                             Answers<wire::CSendGifts, wire::SSendGifts>([&](auto& ask, auto&) {
                               sent.assign(ask.target_facebook_ids().begin(), ask.target_facebook_ids().end());
                               return 0;
                             }),
                             Answers<wire::CClaimGifts, wire::SClaimGifts>([](auto& ask, auto& answer) {
                               *answer.mutable_gift_ids() = ask.gift_ids();
                               return 0;
                             })}});
  SDK::Instance().social = New<Friends>();
  auto& model = FBModel::Instance();
  model.RequestFacebookFriendsList();
  player.Play(1);
  EXPECT_EQ(model.FBFriends().size(), 2u);
  EXPECT_TRUE(model.IsSentToday("2") && !model.IsSentToday("3"));
  EXPECT_TRUE(model.IsCanAskingFor("2") && !model.IsCanAskingFor("3"));
  model.SendAllGifts();
  player.Play(1);
  EXPECT_EQ(sent, std::vector<std::string>{"3"});
  EXPECT_TRUE(model.IsSentToday("3"));

  ASSERT_TRUE(model.CheckIsHaveFriendGifts());
  EnergyModel::Instance()->SetEnergy(1);
  model.ClaimAllGifts();
  player.Play(1);
  EXPECT_EQ(EnergyModel::Instance()->EnergyNumber(), 2);
  EXPECT_FALSE(model.CheckIsHaveFriendGifts());
  SDK::Instance().social = nullptr;
}

TEST(Coupons, AreGrantedOnceTheServerConfirms) {
  int code = wire::UNKNOWN_ERROR;
  std::vector<std::pair<const char*, int>> gifts{{"coin", 100}, {"nothing", 5}, {"magnet", 2}};
  Player player({.answers = {Answers<wire::CLogin, wire::SLogin>([](auto&, auto& answer) {
                               answer.set_player_id(7);
                               answer.set_token("t");
                               return 0;
                             }),
                             Answers<wire::CGetProfile, wire::SGetProfile>(
                                 [](auto&, auto&) { return wire::PROFILE_NOT_EXISTS_ERROR; }),
                             Answers<wire::CCreateProfile, wire::SCreateProfile>([](auto&, auto&) { return 0; }),
                             Answers<wire::CClaimCoupon, wire::SClaimCoupon>([&](auto& ask, auto& answer) {
                               EXPECT_NE(ask.coupon_id(), "");
                               auto& coupon = *answer.mutable_coupon();
                               coupon.set_title("Welcome");
                               for (auto& [what, count] : gifts) {
                                 auto* reward = coupon.add_rewards();
                                 reward->set_reward_type(what);
                                 reward->set_reward_value(uint32_t(count));
                               }
                               return code;
                             })}});
  AccountManager::Instance().Login().Detach();
  player.Play(1);
  auto& preferences = Preferences::Get();
  const char* link = "DeepLinkRawQueryString";
  auto claim = [&](const char* text) {
    preferences.SetText(link, text);
    DeepLinkModel::Instance().TryClaimCoupon();
    player.Play(1);
  };
  const int32_t coins = Coins();
  claim("route=shop");
  EXPECT_FALSE(preferences.Has(link));
  claim("route=coupon&couponId=WELCOME");
  EXPECT_TRUE(preferences.Has(link)) << "the link must be kept until the server decides";
  code = wire::COUPON_EXPIRE_ERROR;
  claim("route=coupon&couponId=WELCOME");
  EXPECT_FALSE(preferences.Has(link));
  EXPECT_EQ(Coins(), coins);
  code = 0;
  claim("route=coupon&couponId=WELCOME");
  EXPECT_EQ(Coins(), coins + 100);
  EXPECT_FALSE(preferences.Has(link));
  EXPECT_TRUE(DeepLinkModel::Instance().GiveCoupon());
  player.Play(1);
  player.Picture("Coupon");
  EXPECT_TRUE(player.Sees("Welcome"));
  EXPECT_EQ(ShownAmount(ResourceId::Coin), coins);
  player.Tap("OK");
  player.Play(3);
  EXPECT_EQ(ShownAmount(ResourceId::Coin), coins + 100) << "the coins fly to their counter";

  // The refusal contains the coupon, for players who never got the first answer.
  code = wire::COUPON_ALREADY_CLAIMED_ERROR;
  claim("route=coupon&couponId=welcome");
  EXPECT_EQ(Coins(), coins + 100) << "a coupon must be granted only once";
  for (int time = 0; time < 2; ++time) claim("route=coupon&couponId=LOST");
  EXPECT_EQ(Coins(), coins + 200);
  EXPECT_FALSE(preferences.Has(link));

  const auto known = std::exchange(gifts, {{"nothing", 5}});
  claim("route=coupon&couponId=NEW");
  EXPECT_TRUE(preferences.Has(link)) << "the link must be kept, because an update may know the reward";
  gifts = known;
  DeepLinkModel::Instance().TryClaimCoupon();
  player.Play(1);
  EXPECT_EQ(Coins(), coins + 300);
  AccountManager::Instance().Clear();
}

TEST(Announcements, ReachOnlyPlayersThatMeetTheirConditions) {
  std::string conditions;
  Player player({.save = [] { SetMainLevel(20); },
                 .answers = {Answers<wire::CListAnnouncements, wire::SListAnnouncements>([&](auto&, auto& answer) {
                   auto* one = answer.add_announcement();
                   one->set_player_condition(conditions);
                   one->set_img_url("https://toybox.example/news.png");
                   one->set_cd_seconds(60);
                   one->set_msg_text("News");
                   return 0;
                 })}});
  const std::string now = std::to_string(Platform::Get().NowMs());
  GetStorage<StorageCommon>().installedAt = uint64_t(Platform::Get().NowMs());
  std::string picture;
  ReadFile("server/promotion/update.png", picture);
  FileMemoryCacheManager::Instance().AddDataToMemoryCache(
      NetworkFileIOManager::Url2Key("https://toybox.example/news.png"), std::make_shared<const std::string>(picture));
  const std::pair<std::string, bool> cases[] = {
      {"", true},
      {"broken", false},
      {R"({"isPaid": false, "isFacebook": false, "platform": 3})", true},
      {R"({"isPaid": true})", false},
      {R"({"platform": 2})", false},
      {R"({"createdTimeRange": [)" + now + ", " + now + "]}", true},
      {R"({"createdTimeRange": [0, 5]})", false},
      {R"({"maxNativeVersion": {"3": "0"}})", false},
      {R"({"maxNativeVersion": {"3": "100000000"}})", true},
      {R"({"maxNativeVersion": {"2": "0"}})", true},
  };
  for (auto& [condition, reaches] : cases) {
    conditions = condition;
    Preferences::Get().Delete("NEWEVENT_EXPIRE_TIME_V2");
    NewEventModel::Instance().GetUpdateInfo().Detach();
    player.Play(0.5);
    EXPECT_EQ(NewEventModel::Instance().GetOpenState(), reaches) << condition;
  }
  ASSERT_TRUE(Pops("Announcements"));
  player.Play(1);
  player.Picture("News");
  EXPECT_TRUE(player.Sees("News"));
  EXPECT_FALSE(player.Sees("Rocket")) << "the template's picture must not cover the announcement's own";
  EXPECT_FALSE(Pops("Announcements")) << "an announcement must not be repeated at once";
}

TEST(BindMail, LeadsFromTheOfferToTheGift) {
  int code = wire::EMAIL_COUNT_ERROR;
  Ref<Button> back;
  Player player(
      {.save = [] { SetMainLevel(25); },
       .answers = {
           Answers<wire::CSendEmailVerify, wire::SSendEmailVerify>([&](auto&, auto&) { return code; }),
           Answers<wire::CBindEmailVerify, wire::SBindEmailVerify>([&](auto& ask, auto& answer) {
             EXPECT_TRUE(!back || !*back->interactable) << "the back button must be locked while the server is asked";
             answer.set_email(ask.email());
             return ask.verify() == "1234" ? 0 : int(wire::EMAIL_VERIFY_ERROR);
           }),
           Answers<wire::CGetProfile, wire::SGetProfile>([](auto&, auto&) { return wire::PROFILE_NOT_EXISTS_ERROR; }),
           Answers<wire::CCreateProfile, wire::SCreateProfile>([](auto&, auto&) { return 0; })}});
  EXPECT_FALSE(Pops("MailBack"));
  EventDispatcher::Instance().DispatchEventImmediately(EventName::TMATCH_GAME_WIN);
  EXPECT_FALSE(Pops("MailBack")) << "only the server can confirm an address, so the offer waits for a login";
  struct LoggedIn : AccountService {
    LoginStatus Status() const override { return LoginStatus::Login; }
    Service<AccountService> service{this};
  } account;
  bool over = false;
  ASSERT_TRUE(Pops("MailBack", LobbyTurn([&] { over = true; })));
  auto tap = [&](const char* what) {
    EXPECT_TRUE(player.Tap(what));
    player.Play(1);
    player.Picture(std::string("Mail") + what);
  };
  player.Play(1);
  player.Picture("MailOffer");
  tap("Confirm");
  tap("Yes");
  tap("Next");
  EXPECT_TRUE(player.Sees("Please enter a valid e-mail address."));
  player.Tap("InputField");
  player.Type("tim@toybox.example");
  tap("Next");
  EXPECT_TRUE(player.Find("TipsText1") && player.Text("TipsText1").starts_with("Too many tries."));
  code = 0;
  tap("Next");
  player.Tap("InputField");
  player.Type("9");
  back = player.Find("ReturnButton")->Get<Button>();
  tap("Next");
  EXPECT_TRUE(player.Sees("This code is wrong or has expired."));
  tap("UIBindMailInput2(Clone)/Root/CloseButton");
  tap("Stay");
  player.Tap("InputField");
  player.Type("\b");
  tap("ReturnButton");
  player.Tap("InputField");
  player.Type("tim@toybox.example ");  // keyboards add such a blank behind a word
  tap("Next");
  player.Tap("InputField");
  player.Type("1234 ");
  tap("Next");
  EXPECT_EQ(*GetStorage<StorageCommon>().email, "tim@toybox.example");
  EXPECT_FALSE(over);
  const int32_t coins = Coins();
  tap("Collect");
  EXPECT_GT(Coins(), coins);
  EXPECT_TRUE(over);
  EXPECT_FALSE(Pops("MailBack"));
}

TEST(Rename, SendsValidNamesAndRejectsInvalidOnes) {
  std::string known;
  Player player({.answers = {Answers<wire::CModifyPlayerName, wire::SModifyPlayerName>(
                     [&](auto& ask, auto&) { return known = ask.new_name(), 0; })}});
  const struct {
    const char *typed, *name, *told;
  } cases[] = {{"Jo", "", "That name is too short or too long."},
               {"Ann😀", "", "This text can't be used. Please write something else."},
               {"  Ann B \t", "Ann B", ""},
               {"Ann B", "Ann B", ""}};  // keeping the name counts as a choice, too
  for (auto& it : cases) {
    known.clear();
    UIViewSystem::Instance()->Open("UiPlayerNameModifyController");
    player.Play(1);
    player.Picture("Rename");
    player.Find("InputFieldBG")->Get<TextInput>()->SetText("");
    player.Type(it.typed);  // no tap on the field before
    player.Tap("OK");
    player.Play(1);
    EXPECT_EQ(known, it.name);
    if (!*it.told) continue;
    EXPECT_TRUE(player.Sees(it.told));
    player.Tap("OK");
    player.Play(1);
  }
  EXPECT_EQ(Team::Get().PlayerName(), "Ann B");
}
TEST(Rename, TypingReplacesADefaultNameButExtendsAChosenOne) {
  Player player;
  auto& record = GetStorage<StorageTeam>();
  record.playerName = "Player10001";
  struct {
    bool chosen, corrects;
    const char *typed, *name;
  } cases[] = {{false, false, "T", "T"}, {false, true, "2", "Player10002"}, {true, false, "b", "Player10001b"}};
  for (auto& it : cases) {
    record.hasSetPlayerName = it.chosen;
    UIViewSystem::Instance()->Open("UiPlayerNameModifyController");
    player.Play(1);
    auto field = player.Find("InputFieldBG")->Get<TextInput>();
    EXPECT_EQ(field->Text(), "Player10001");
    if (it.corrects) field->Press(Key::Backspace);
    player.Type(it.typed);
    EXPECT_EQ(field->Text(), it.name);
    player.TapAt({540, 40});  // beside the window
    player.Play(1);
    ASSERT_TRUE(player.Sees("InputFieldBG")) << "a tap beside the window must not discard the text";
    player.Tap("Root/CloseButton");
    player.Play(1);
  }
}

}  // namespace
