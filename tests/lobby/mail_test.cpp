#include <gtest/gtest.h>

#include "config/localization_manager.h"
#include "core/device/sdk_events.h"
#include "core/item_types.h"
#include "core/subjects.h"
#include "economy/currency_model.h"
#include "liveops/framework/activity_model.h"
#include "lobby/mail/mail_model.h"
#include "net/protocol/mail.pb.h"
#include "progress/home_param.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"
#include "tests/play/pops.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// A server with one letter of 100 coins, which it gives away once and then no longer lists.
struct Post {
  bool given = false, silent = false, away = false;
  int asked = 0, gifts = 1;
  std::vector<ServerAnswer> Answers() {
    return {::Answers<wire::CListMail, wire::SListMail>([this](auto&, auto& answer) {
              if (away) return 6;
              if (given) return 0;
              auto& mail = *answer.add_mails();
              mail.set_mail_id("letter");
              mail.set_mail_type(wire::Mail::NORMAL);
              mail.set_is_pop(true);
              mail.mutable_mail_info()->set_title("Hello");
              (*mail.mutable_locale_mail_infos())["en"].set_title("Good day");
              (*mail.mutable_locale_mail_infos())["de"].set_title("Guten Tag");
              for (int i = 0; i < gifts; ++i) {
                auto& coins = *mail.add_rewards();
                coins.set_reward_id(1);
                coins.set_reward_value(100);
              }
              mail.add_rewards()->set_reward_id(987654);  // an item of a later version
              return 0;
            }),
            ::Answers<wire::CClaimMail, wire::SClaimMail>([this](auto&, auto&) {
              ++asked;
              given = true;
              return silent ? 5 : 0;
            })};
  }
};
int32_t Coins() { return CurrencyModel::Instance()->GetRes(ResourceId::Coin); }

TEST(Mail, PaysOnceWhenTheServerConfirms) {
  Post post;
  Player player({.answers = post.Answers()});
  auto& mail = MailModel::Instance();
  player.Play(21);  // the server is asked every 20 seconds at most
  mail.RequestMailList();
  ASSERT_TRUE(player.Waits([&] { return mail.GetMailsCount() == 1; }));
  EXPECT_EQ(mail.PopMail()->title, "Good day");
  EXPECT_EQ(mail.PopMail()->rewards.size(), 1u);
  storageChanges.syncForceRemote = false;
  mail.ClaimMail("letter").Detach();
  mail.ClaimMail("letter").Detach();
  ASSERT_TRUE(player.Waits([&] { return !mail.PopMail(); }));
  EXPECT_TRUE(storageChanges.syncForceRemote) << "other devices won't get this mail, so the save is uploaded";
  player.Play(1);
  EXPECT_EQ(Coins(), 100);
}

TEST(Mail, PopsUpAtHomeAndIsCollectedByTouch) {
  Post post;
  Player player({.answers = post.Answers()});
  player.Play(21);
  MailModel::Instance().RequestMailList();
  ASSERT_TRUE(player.Waits([] { return MailModel::Instance().GetMailsCount() == 1; }));
  bool over = false;
  ASSERT_TRUE(Pops("Mail", LobbyTurn([&] { over = true; })));
  player.Play(1);
  player.Picture("mail");
  const Vec2 button = player.PixelsOf(*player.Find("MailGroup/Button"));
  player.TapAt(button);
  player.TapAt(button);  // an impatient second tap
  ASSERT_TRUE(player.Waits([] { return Coins() == 100; }));
  EXPECT_EQ(post.asked, 1);
  player.Play(2);
  ASSERT_TRUE(player.Tap("Collect"));
  EXPECT_TRUE(player.Waits([&] { return over; })) << "the lobby continues";
  EXPECT_EQ(Coins(), 100);
}

TEST(Mail, ShowsAllGiftsOfAMail) {
  Post post{.gifts = 8};
  Player player({.answers = post.Answers()});
  player.Play(21);
  MailModel::Instance().RequestMailList();
  ASSERT_TRUE(player.Waits([] { return MailModel::Instance().GetMailsCount() == 1; }));
  ASSERT_TRUE(Pops("Mail"));
  player.Play(1);
  player.Picture("mail_gifts");
  const auto gifts = player.Find("RewardGroup");
  EXPECT_GT(player.PixelsOf(*gifts->Child(1)).x, player.PixelsOf(*player.Find("MailGroup/Paper")).x / 5);
  player.Tap("MailGroup/Button");
  EXPECT_TRUE(player.Waits([] { return Coins() == 800; }));
}

TEST(Mail, HidesAMailThatHoldsOnlyUnknownItems) {
  Post post{.gifts = 0};
  Player player({.answers = post.Answers()});
  auto& mail = MailModel::Instance();
  player.Play(21);
  mail.RequestMailList();
  player.Play(1);
  EXPECT_FALSE(mail.PopMail());
}

TEST(Mail, PaysWithTheNextListAfterALostAnswer) {
  Post post;
  post.silent = true;
  Player player({.answers = post.Answers()});
  auto& mail = MailModel::Instance();
  player.Play(21);  // the server is asked every 20 seconds at most
  mail.RequestMailList();
  ASSERT_TRUE(player.Waits([&] { return mail.GetMailsCount() == 1; }));
  mail.ClaimMail("letter").Detach();
  player.Waits([&] { return post.asked == 1; });
  player.Play(21);
  EXPECT_EQ(Coins(), 0);
  post.silent = false;
  mail.RequestMailList();
  ASSERT_TRUE(player.Waits([&] { return Coins() == 100; }));
  player.Play(21);
  mail.RequestMailList();
  player.Play(2);
  EXPECT_EQ(Coins(), 100);
  EXPECT_EQ(post.asked, 2);
}

TEST(Mail, IsRequestedAgainOnReturningHomeAfterAFailureOrInAnotherLanguage) {
  Post post;
  post.away = true;
  Player player({.answers = post.Answers()});
  auto comesHome = [](FsmStateType from) { FindLobbyFeature("Mail").onReturnHome(FsmParamDecoration(from)); };
  player.Play(21);
  comesHome(FsmStateType::Login);
  player.Play(21);
  post.away = false;
  comesHome(FsmStateType::TripleMatch);
  EXPECT_TRUE(player.Waits([] { return MailModel::Instance().GetMailsCount() == 1; }));

  auto& texts = LocalizationManager::Instance();
  texts.SetCurrentLocale("de");
  comesHome(FsmStateType::Decoration);
  ASSERT_TRUE(player.Waits([] { return MailModel::Instance().PopMail(); }));
  EXPECT_EQ(MailModel::Instance().PopMail()->title, "Guten Tag");
  texts.SetCurrentLocale("en");
}

// Without the list of events, the game can't know to which event a prize belongs.
TEST(Mail, CanBeClosedWhileWaitingForTheEventList) {
  Post post;
  Player player({.answers = post.Answers(), .eventsKnown = false});
  player.Play(21);
  MailModel::Instance().RequestMailList();
  ASSERT_TRUE(player.Waits([] { return MailModel::Instance().GetMailsCount() == 1; }));
  bool over = false;
  ASSERT_TRUE(Pops("Mail", LobbyTurn([&] { over = true; })));
  player.Play(1);
  player.Tap("MailGroup/Button");
  ASSERT_TRUE(player.Waits([&] { return post.given; }));
  player.Play(1);
  EXPECT_TRUE(player.Tap("Root/CloseButton"));
  EXPECT_TRUE(player.Waits([&] { return over; })) << "the lobby continues";
  EventManager::Instance().Trigger(SDKEvents::ProfileReplacedEvent{});
  player.Play(1);
  EXPECT_EQ(Coins(), 0) << "the events of the new save aren't known either";
  ActivityModel::Instance().Take({});
  EXPECT_EQ(Coins(), 100);
}

}  // namespace
