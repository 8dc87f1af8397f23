#include <gtest/gtest.h>

#include "engine/object/loop.h"
#include "engine/ui/touch.h"
#include "tests/play/player.h"
#include "ui/notices/notice.h"
#include "ui/notices/star_popups.h"
#include "ui/notices/waiting_view.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct NoticeTest : testing::Test, Object {
  Player player;
  std::string diary;
  Callback<void()> Write(std::string word) {
    auto* self = static_cast<NoticeTest*>(this);
    return {self, [self, word] { self->diary += word + ";"; }};
  }
  std::shared_ptr<NoticeUIData> Question(std::string text) {
    auto notice = std::make_shared<NoticeUIData>();
    notice->DescString = text;
    notice->HasCancelButton = true;
    notice->OKCallback = Write("yes to " + text);
    notice->CancelCallback = Write("no to " + text);
    notice->CloseCallback = Write("end of " + text);
    return notice;
  }
  Task<> AskForTea() {
    const bool tea = co_await Confirm({.text = "tea?", .onNo = Write("no")});
    diary += tea ? "tea;" : "none;";
  }
};

TEST_F(NoticeTest, CallsTheAnswersCallbackThenTheCloseCallback) {
  auto question = Question("tea");
  for (const char* answer : {"NoButton", "YesButton"}) {
    CommonUtils::OpenCommonConfirmWindow(question);
    player.Play(0.4);
    player.Tap(answer);
    player.Play(0.3);
  }
  EXPECT_EQ(diary, "no to tea;end of tea;yes to tea;end of tea;");
}

TEST_F(NoticeTest, AwaitedAnswerIsNoIfTheWindowIsClosed) {
  for (const char* answer : {"YesButton", "NoButton", "CloseButton"}) {
    AskForTea().Detach();
    player.Play(0.4);
    player.Tap(answer);
    player.Play(0.3);
  }
  EXPECT_EQ(diary, "tea;no;none;none;");
}

TEST_F(NoticeTest, ClosesEvenIfACallbackThrows) {
  auto question = Question("tea");
  question->OKCallback = {static_cast<NoticeTest*>(this), [] { throw std::runtime_error("no tea"); }};
  CommonUtils::OpenCommonConfirmWindow(question);
  player.Play(0.4);
  player.Tap("YesButton");
  EXPECT_EQ(diary, "end of tea;");
  EXPECT_EQ(player.TakeFaults(), 1);
}

TEST_F(NoticeTest, CanStayOpenUntilTheCloseButtonIsTapped) {
  auto question = Question("tea");
  question->closeForDefault = false;
  CommonUtils::OpenCommonConfirmWindow(question);
  player.Play(0.4);
  for (const char* button : {"YesButton", "NoButton", "CloseButton"}) player.Tap(button);
  EXPECT_EQ(diary, "yes to tea;no to tea;end of tea;");
}

TEST_F(NoticeTest, IgnoresAQuickSecondTap) {
  auto param = std::make_shared<LackStarsViewParam>();
  param->OkAction = Write("play");
  UIViewSystem::Instance()->Open<LackStarsView>(param);
  player.Play(0.4);
  player.Tap("OKButton");
  player.Tap("OKButton");  // while the notice is fading
  EXPECT_EQ(diary, "play;");
}

TEST_F(NoticeTest, OnlyTheSeriousAnswerMustWait) {
  for (bool backLocked : {false, true}) {
    auto question = Question("tea");
    question->HasCloseButton = false;
    question->IsLockSystemBack = backLocked;
    CommonUtils::OpenCommonConfirmWindow(question);
    player.Play(0.7);
    player.Tap(backLocked ? "NoButton" : "YesButton");
    EXPECT_EQ(diary, "") << backLocked;
    player.Tap(backLocked ? "YesButton" : "NoButton");
    EXPECT_NE(std::exchange(diary, ""), "") << backLocked;
    player.Play(0.6);
    diary.clear();
  }
}

TEST_F(NoticeTest, OpensAndClosesWhileGameTimeIsPaused) {
  SetTimeScale(0);
  CommonUtils::OpenCommonConfirmWindow(Question("tea"));
  player.Play(0.4);
  player.Tap("NoButton");
  player.Play(0.3);
  EXPECT_FALSE(player.Sees("NoButton"));
  SetTimeScale(1);
}

TEST_F(NoticeTest, TheWindowGrowsWithItsText) {
  for (int sentences : {1, 8, 60}) {
    std::string text;
    for (int i = 0; i < sentences; ++i) text += "We are back at noon. ";
    CommonUtils::OpenCommonConfirmWindow(Question(text));
    player.Play(0.4);
    auto label = player.Find("TipsText")->Get<Label>();
    EXPECT_LE(label->Block().Size().y, label->node()->Rectangle()->Size().y * 1.05f + 1) << sentences;
    EXPECT_LE(player.Find("Frame")->Rectangle()->Size().y, UIRoot::Instance().RootHeight() - 300);
    player.Tap("YesButton");
    player.Play(0.3);
  }
}

TEST_F(NoticeTest, SecondNoticeWaitsForTheFirst) {
  CommonUtils::OpenCommonConfirmWindow(Question("tea"));
  CommonUtils::OpenCommonConfirmWindow(Question("cake"));
  player.Play(0.4);
  player.Tap("YesButton");
  player.Play(0.6);
  EXPECT_TRUE(player.Sees("cake"));
  UIViewSystem::Instance()->CloseAll({});  // nobody answers, but the caller still hears of the end
  player.Play(0.3);
  EXPECT_EQ(diary, "yes to tea;end of tea;end of cake;");
}

TEST_F(NoticeTest, WaitingViewTimesOutAndAnswersEveryCaller) {
  auto* self = static_cast<NoticeTest*>(this);
  auto heard = [self](const char* who) {
    return Callback<void(bool)>{
        self, [self, who](bool replaced) { self->diary += who + std::string(replaced ? " replaced;" : " over;"); }};
  };
  WaittingView::Open(5, heard("first"));
  player.Play(3);
  WaittingView::Open(2, heard("second"));
  EXPECT_EQ(diary, "first replaced;");
  player.Play(1.8);
  EXPECT_TRUE(UIViewSystem::Instance()->Get<WaittingView>());
  player.Play(0.4);
  EXPECT_FALSE(UIViewSystem::Instance()->Get<WaittingView>());
  EXPECT_EQ(diary, "first replaced;second over;");
}

TEST_F(NoticeTest, WaitingViewClosesWhenTheLastGuardIsReleased) {
  auto open = [] { return bool(UIViewSystem::Instance()->Get<WaittingView>()); };
  Guard purchase = WaittingView::Hold(30), shorter = WaittingView::Hold(2);
  WaittingView::Open(1);
  player.Play(1.5);
  WaittingView::Close();
  EXPECT_TRUE(open());
  player.Play(1);
  SetTimeScale(0);
  purchase.Release();
  player.Play(0.1);
  SetTimeScale(1);
  EXPECT_FALSE(open());
}

TEST_F(NoticeTest, WaitingViewIsNotShownForQuickAnswers) {
  WaittingView::Open(30, nullptr, 0.5f);
  player.Play(0.3);
  EXPECT_FALSE(player.Sees("image"));
  player.Play(0.3);
  EXPECT_TRUE(player.Sees("image"));
  WaittingView::Close();

  auto open = [] { return bool(UIViewSystem::Instance()->Get<WaittingView>()); };
  {
    Guard quick = WaittingView::Hold(30, 0.5f);
    player.Play(0.4);
  }
  player.Play(0.2);
  EXPECT_FALSE(open());
  Guard slow = WaittingView::Hold(30, 0.5f);
  player.Play(0.6);
  EXPECT_TRUE(open());
  slow.Release();
  player.Play(0.1);
  EXPECT_FALSE(open());
}

}  // namespace
