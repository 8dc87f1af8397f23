#include <gtest/gtest.h>

#include <cstdlib>

#include "core/event_dispatcher.h"
#include "core/sub_system_manager.h"
#include "engine/draw/renderer.h"
#include "engine/object/loop.h"
#include "engine/scene/asset.h"
#include "engine/scene/camera.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "tests/built_content.h"
#include "ui/popup.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

std::string diary;

class PausePopup : public UIPopup {
 public:
  static constexpr Address<PausePopup> kAddress{"Test/Pause", "Test/PausePad"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    diary += "open;";
    if (title_) diary += title_->Text() + ";";
  }
  void OnViewDestroy() override {
    UIPopup::OnViewDestroy();
    diary += "gone;";
  }
  void OnClose() { DoViewClose(); }
  engine::Callback<void()> EmptyCloseAction() override { return {this, &PausePopup::OnClose}; }
  Bound<Button> close_{this, "CloseButton", &PausePopup::OnClose};
  Bound<Label> title_{this, "Title"};
  Bound<Label> nowhere_{this, "Panel/Nowhere"};
};
class Nameless : public PausePopup {};
class Lobby : public UIView {
 public:
  static constexpr Address<Lobby> kAddress{"Test/Lobby"};
  UIViewLayer ViewLayer() const override { return UIViewLayer::Lobby; }
};

bool ReadTest(std::string_view kind, std::string_view address, std::string& bytes) {
  if (kind == "animator" && address == "test/popup") {
    bytes = R"(<Animator><Clip name="PopupAppear"><Track value="scale" keys="0 .5, .2 1"/></Clip>
               <Clip name="PopupDisappear"><Track value="scale" keys="0 1, .1 .5"/></Clip></Animator>)";
    return true;
  }
  if (kind != "template") return false;
  std::string_view name = address.substr(address.rfind('/') + 1);
  if (name == "pause" || name == "pausepad")
    bytes =
        R"(<Screen add="TouchField" Animator.data="Test/Popup"><Node name="Panel" size="400 400"><Image anchor="fill" touchable="true"/>
               <Label name="Title" text=")" +
        std::string(name) +
        R"("/><Image name="CloseButton" at="0 -100" touchable="true" add="Button"/></Node></Screen>)";
  else if (name == "lobby")
    bytes = R"(<Screen><Node name="A" Canvas.order="5"/></Screen>)";
  else
    return false;
  return true;
}

struct ViewTest : testing::Test {
  SubSystemManager systems;
  Ref<UIViewSystem> views;
  ViewTest() {
    diary.clear();
    if (!std::getenv("GAME_PICTURES")) Renderer::ExpectNone();
    SetScreenSize({540, 960});
    UseBuiltContent();  // the settings, which are read only once for all tests
    SetAssetReader(&ReadTest);
    systems.AddGroup("Framework");
    views = systems.AddSubSystem<UIViewSystem>();
    UIRoot::Instance();
    Run(0.05);
  }
  ~ViewTest() override {
    systems.Release();
    Run(1);
  }
  void Run(double seconds) {
    for (double t = 0; t < seconds; t += 0.05) {
      views->Update(0.05f);
      Step(0.05);
    }
  }
  void Tap(Vec2 at) {
    Touches::Feed({0, TouchPhase::Began, at});
    Run(0.05);
    Touches::Feed({0, TouchPhase::Ended, at});
    Run(0.05);
  }
};

TEST_F(ViewTest, ScreenOpensOnceAndIsDestroyedAfterClosing) {
  auto popup = views->Open<PausePopup>();
  ASSERT_TRUE(popup);
  EXPECT_EQ(diary, "open;pause;");
  EXPECT_TRUE(popup->close_);
  EXPECT_FALSE(popup->nowhere_);
  EXPECT_FALSE(views->Open<PausePopup>());
  EXPECT_TRUE(views->HasPopup());
  auto node = popup->SceneObject();
  Run(0.3);
  EXPECT_EQ(node->Scale().x, 1);
  views->Close<PausePopup>();
  EXPECT_FALSE(views->HasPopup());
  views->Close<PausePopup>();
  EXPECT_TRUE(views->Open<PausePopup>());  // while the old one still closes
  EXPECT_TRUE(node);
  Run(0.2);
  EXPECT_FALSE(node);
  EXPECT_EQ(diary, "open;pause;open;pause;gone;");
}

TEST_F(ViewTest, OnlyATapOutsideAPopupClosesIt) {
  views->Open<PausePopup>();
  Run(0.2);
  Tap({20, 20});
  EXPECT_TRUE(views->Get<PausePopup>()) << "the tap that opened the popup must not close it";
  Run(0.4);
  Tap({270, 480 + 60});
  EXPECT_TRUE(views->Get<PausePopup>());
  Tap({20, 20});
  EXPECT_FALSE(views->Get<PausePopup>());
  Run(0.3);
  views->Open<PausePopup>();
  Run(0.3);
  Tap({270, 480 - 50});  // the close button
  EXPECT_FALSE(views->Get<PausePopup>());
}

// All of them are meant for the button that opened the popup.
TEST_F(ViewTest, SeveralQuickTapsOnOnePlaceLeaveThePopupOpen) {
  Touches::Feed({0, TouchPhase::Began, {20, 20}});
  Run(0.05);
  views->Open<PausePopup>();
  Touches::Feed({0, TouchPhase::Ended, {20, 20}});
  Run(0.55);
  Tap({25, 20});
  EXPECT_TRUE(views->Get<PausePopup>());
  Tap({500, 20});
  EXPECT_FALSE(views->Get<PausePopup>()) << "a tap elsewhere closes it";
}

TEST_F(ViewTest, LayersKeepTheirOrderWhateverOpensFirst) {
  auto popup = views->Open<PausePopup>();
  auto lobby = views->Open<Lobby>();
  auto order = [](Ref<UIView> view, const char* path) { return *view->SceneObject()->Find<Canvas>(path)->order; };
  EXPECT_EQ(order(lobby, ""), 10);
  EXPECT_EQ(order(lobby, "A"), 15);
  EXPECT_EQ(order(popup, ""), 16);
  views->CloseAll({UIViewLayer::Lobby});
  EXPECT_TRUE(views->Get<Lobby>());
  EXPECT_FALSE(views->Get<PausePopup>());
}

class Panel : public UIView {};
class Home : public Lobby {
 public:
  static constexpr Address<Home> kAddress{"Test/Lobby"};
  void OnViewOpen(ViewParam) override {
    AddChildView<Panel>(SceneObject()->Find("A"));
    AddChildView<Panel>("Test/Lobby", SceneObject());
    RefreshCanvases();  // as after cells were added
    SetSortingOrder();
  }
};
TEST_F(ViewTest, CanvasesKeepTheirOrderWithinAScreen) {
  views->Open<Lobby>();
  auto home = views->Open<Home>();
  auto order = [&](const char* path) { return *home->SceneObject()->Find<Canvas>(path)->order; };
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(order(""), 16);
    EXPECT_EQ(order("A"), 16 + 5);
    EXPECT_EQ(order("Lobby(Clone)/A"), 16 + 5);
    views->SortLayer();
  }
}

TEST_F(ViewTest, ClosingScreenIgnoresASecondTap) {
  auto popup = views->Open<PausePopup>();
  Run(0.3);
  int clicks = 0;
  popup->close_->Clicked.Add({popup.get(), [&] { ++clicks; }});
  for (int i = 0; i < 2; ++i) {
    Touches::Feed({0, TouchPhase::Began, {270, 480 - 50}});
    Touches::Feed({0, TouchPhase::Ended, {270, 480 - 50}});
  }
  Run(0.05);
  EXPECT_EQ(clicks, 1);
}

TEST_F(ViewTest, TemplateDependsOnTheClassAndTheScreensShape) {
  EXPECT_FALSE(views->Open<Nameless>());
  EXPECT_TRUE(views->Open<Nameless>(nullptr, "Test/Pause"));
  views->Close<Nameless>();
  SetScreenSize({1536, 2048});
  views->Open<PausePopup>();
  EXPECT_EQ(diary.substr(diary.rfind("pause")), "pausepad;");
}

TEST_F(ViewTest, OpenLastFrameUnlocksTouchesAfterwards) {
  views->OpenLastFrame<PausePopup>();
  EXPECT_TRUE(TouchLock::Locked());
  EXPECT_FALSE(views->Get<PausePopup>());
  Run(0.05);
  EXPECT_TRUE(views->Get<PausePopup>());
  EXPECT_FALSE(TouchLock::Locked());
}

}  // namespace
