#include <gtest/gtest.h>

#include <set>

#include "assets/version_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/game.h"
#include "core/services/analytics_service.h"
#include "core/services/version_service.h"
#include "engine/data/preferences.h"
#include "engine/draw/mesh.h"
#include "engine/draw/renderer.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/ui/canvas.h"
#include "launch/game_setting_sub_system.h"
#include "launch/network_sub_system.h"
#include "launch/notification_manager.h"
#include "launch/quality.h"
#include "launch/reserved/quality.h"
#include "launch/reserved/small_models.h"
#include "launch/sdk_events_handler.h"
#include "launch/sdk_manager_pack.h"
#include "launch/session_service.h"
#include "net/protocol/user_complain.pb.h"
#include "progress/match_model.h"
#include "settings/support/contact_us_model.h"
#include "storage/common.h"
#include "storage/match.h"
#include "storage/profile_service.h"
#include "storage/storage_manager.h"
#include "tests/built_content.h"
#include "tests/play/player.h"
#include "tests/scripted_platform.h"
#include "ui/notices/notice.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct Place : IFsmState {
  FsmStateType type;
  explicit Place(FsmStateType t) : type(t) {}
  FsmStateType Type() const override { return type; }
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam>) override { co_return true; }
};

struct HandlerTest : testing::Test, Object, AnalyticsService, SessionService {
  Player player;
  std::string diary;
  bool deletion = false;
  Service<AnalyticsService> analytics{this};
  Service<SessionService> session{this};
  Ref<Node> host = Node::Make("Handler");

  HandlerTest() {
    StorageManager::Instance().Init(NewRoots());
    for (auto type : {FsmStateType::Decoration, FsmStateType::TripleMatch, FsmStateType::PVP, FsmStateType::Launch,
                      FsmStateType::Login})
      Main::Game()->Fsm().RigsterState(type, New<Place>(type));
    Go(FsmStateType::Decoration);
    host->Add<SDKEventsHandler>();
    diary.clear();
  }
  ~HandlerTest() override { DestroyNow(host); }
  void Go(FsmStateType type) {
    Main::Game()->Fsm().ChangeState(type);
    EXPECT_TRUE(player.Waits([type] { return Main::Game()->IsIn(type); }));
    player.Play(0.1);
  }
  template <class M>
  void Hear(const M& message) {
    EventManager::Instance().Trigger(message);
    player.Play(0.5);
  }
  std::string Told() { return std::exchange(diary, ""); }

  void SendGameEvent(BiUtil::GameEventType event, const std::vector<std::string>& data) override {
    diary += std::to_string(int32_t(event));
    for (auto& d : data) diary += "," + d;
    diary += ";";
  }
  void BackToLogin() override { diary += "login;"; }
  void ChooseProgress(const StorageProfile& server) override { diary += "choose " + server.json + ";"; }
  void SetChoosing(bool on) override { diary += on ? "choosing;" : "free;"; }
  bool TakeDeletionConfirmed() override { return std::exchange(deletion, false); }
  void DeliverPurchase(const std::string& id) override { diary += "deliver " + id + ";"; }
  void OnFinished(const DownloadFinishEvent&) { diary += "downloads are over;"; }
};

TEST_F(HandlerTest, ForcedUpdateNoticeReturnsAndSuggestedOneCloses) {
  using namespace SDKEvents;
  Hear(CheckUpdateEvent{CheckUpdateEventType::Finish, AppUpdateResult::Suggested, ""});
  EXPECT_EQ(Told(), "12,Suggested;");
  player.Tap("NoButton");
  player.Play(0.6);
  EXPECT_FALSE(player.Sees("OKButton"));
  // A forced update that is found while a suggested one is on the screen is shown after that one.
  Hear(CheckUpdateEvent{CheckUpdateEventType::Start, AppUpdateResult::Suggested, ""});
  Hear(CheckUpdateEvent{CheckUpdateEventType::Finish, AppUpdateResult::Force, ""});
  player.Tap("NoButton");
  player.Play(0.6);
  EXPECT_FALSE(player.Sees("NoButton"));
  for (int i = 0; i < 2; ++i) {
    player.Tap("OKButton");
    player.Play(0.8);
    EXPECT_TRUE(player.Sees("OKButton"));
  }
  EXPECT_EQ(Told(), "12,Force;14;12,Force;14;12,Force;");
  Go(FsmStateType::PVP);
  Hear(CheckUpdateEvent{CheckUpdateEventType::Failure, AppUpdateResult::Newest, "7"});
  EXPECT_EQ(Told(), "");
}

TEST_F(HandlerTest, EndOfManyDownloadsIsReportedOnce) {
  auto* self = static_cast<HandlerTest*>(this);
  EventDispatcher::Instance().Listen(self, &HandlerTest::OnFinished);
  for (auto name : {"a", "b"}) EventManager::Instance().Trigger(SDKEvents::DownloadFileEvent{name, "finish", 12, "x"});
  EventManager::Instance().Trigger(SDKEvents::DownloadFileEvent{"c", "head_timeout", 0, "x"});
  EventManager::Instance().Trigger(SDKEvents::DownloadFileEvent{"d", "IOException", 0, "x"});
  EXPECT_EQ(Told(), "19,a,12,x;19,b,12,x;20,headc,0,timeout;");
  player.Play(0.9);
  EXPECT_EQ(Told(), "");
  player.Play(0.5);
  EXPECT_EQ(Told(), "downloads are over;");
}

TEST_F(HandlerTest, FullDiskShowsOnlyOneNotice) {
  for (int i = 0; i < 3; ++i) Hear(SDKEvents::DownloadFileEvent{"a", "DiskFullException"});
  player.Tap("OKButton");
  player.Play(0.8);
  EXPECT_FALSE(player.Sees("OKButton"));
  Hear(SDKEvents::DiskFullEvent{});
  EXPECT_TRUE(player.Sees("OKButton"));
}

TEST_F(HandlerTest, NoticesCanReopenAfterAllScreensWereClosed) {
  const int faults = FaultCount();
  Hear(SDKEvents::DiskFullEvent{});
  Hear(SDKEvents::AssetCheckClearEvent{});
  auto views = UIViewSystem::Instance();
  EXPECT_EQ(FaultCount(), faults);
  EXPECT_FALSE(views->Get<TopNoticeController>());
  Hear(SDKEvents::DiskFullEvent{});
  EXPECT_TRUE(views->Get<TopNoticeController>());
}

TEST_F(HandlerTest, BackKeyClosesWindowsAndThenAsksToQuit) {
  auto views = UIViewSystem::Instance();
  auto presses = [&] {
    Platform::Get().BackPressed();
    player.Play(0.6);
    return views->OpenViews().size();
  };
  auto must = std::static_pointer_cast<NoticeUIData>(NoticeController::Sample());
  must->HasCloseButton = false;
  must->IsLockSystemBack = true;
  views->Open<NoticeController>(must);
  player.Play(0.6);
  EXPECT_EQ(presses(), 1u) << "a locked notice must ignore the back key";
  views->Open<TopNoticeController>(NoticeController::Sample());
  views->Close<NoticeController>();
  player.Play(0.6);
  EXPECT_EQ(presses(), 0u) << "the back key must work like the close button";
  {
    TouchLock still;
    EXPECT_EQ(presses(), 0u);
  }
  EXPECT_EQ(presses(), 1u);
  EXPECT_TRUE(player.Sees("Do you want to leave the game?"));
  EXPECT_EQ(presses(), 0u) << "the back key must close the question";
  presses();
  player.Tap("YesButton");
  EXPECT_TRUE(Platform::Get().QuitAsked());
}

TEST_F(HandlerTest, LoginOnAnotherDeviceEndsTheSession) {
  deletion = true;
  Hear(SDKEvents::AccountLoginOtherDeviceEvent{});
  EXPECT_EQ(Told(), "");
  Hear(SDKEvents::AccountLoginOtherDeviceEvent{});
  player.Tap("OKButton");
  player.Play(0.5);
  EXPECT_EQ(Told(), "choosing;login;free;");
}

TEST_F(HandlerTest, HandlesProfileAndPaymentEvents) {
  StorageProfile server{.json = "{}"};
  Hear(SDKEvents::ProfileConflictEvent{server});
  Hear(SDKEvents::ProfileReplacedEvent{true});
  Hear(SDKEvents::ProfileResolvedEvent{true});
  Hear(SDKEvents::UnfulfilledPaymentPending{"coins"});
  for (auto start : {FsmStateType::Launch, FsmStateType::Login}) {  // both lead to the login anyway
    Go(start);
    Hear(SDKEvents::ProfileReplacedEvent{true});
  }
  Hear(SDKEvents::UnfulfilledPaymentPending{"coins"});
  EXPECT_EQ(Told(), "22;choose {};login;25,True;deliver coins;");
}

// The player chose that progress on a new phone, so the notice mustn't blame anybody.
TEST_F(HandlerTest, NoticeAboutReplacedProgressBlamesNobody) {
  Hear(SDKEvents::ProfileReplacedEvent{false});
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("We found your saved progress. The game will load it now."));
  player.Tap("OKButton");
}

TEST_F(HandlerTest, RecognizesTheReturnFromAWonMatch) {
  auto& failures = GetStorage<StorageTMatch>().mainLevelFailCnt;
  struct {
    FsmStateType from;
    int32_t failures;
    bool won;
  } cases[] = {
      {FsmStateType::TripleMatch, 0, true}, {FsmStateType::TripleMatch, 1, false}, {FsmStateType::PVP, 0, false}};
  for (auto& c : cases) {
    Go(c.from);
    EXPECT_FALSE(IsJustWinInTMatch());
    Go(FsmStateType::Decoration);
    failures = c.failures;
    EXPECT_EQ(IsJustWinInTMatch(), c.won);
  }
}

TEST(ContactUs, SendsThePlayersDataWithTheMessage) {
  wire::UserComplainMessage sent;
  Player player({.save = [] { GetStorage<StorageCommon>().playerId = 77; },
                 .answers = {Answers<wire::CSendUserComplainMessage, wire::SSendUserComplainMessage>(
                     [&](auto& question, auto&) { return sent = question.message(), 0; })}});
  auto& support = Vantor::ContactUsModel::Instance();
  auto told = support.SenMyMessage("tim@toybox.example", "Where are my coins?");
  player.Play(0.5);
  EXPECT_TRUE(told.Done());
  EXPECT_EQ(sent.email(), "tim@toybox.example");
  EXPECT_EQ(sent.message(), "Where are my coins?");
  EXPECT_EQ(sent.player_id(), 77u);
  EXPECT_EQ(sent.network_type(), "Wifi");
  EXPECT_EQ(sent.created_at() / 1000000, 1767225600000u / 1000000);
}

class WholeGame : public Framework::Game {
  void OnInit() override {
    AddSubSystems(SubSystems());
    AddStates(Fsm());
  }
};
class WholeMain : public Main {
  Own<Framework::Game> createGame() override { return New<WholeGame>(); }
};
TEST(WholeGame, StartsAndEndsWithoutAFault) {
  Platform::Use(New<ScriptedPlatform>());
  Preferences::Open("");
  UseBuiltContent();
  Renderer::ExpectNone();
  SetScreenSize({540, 960});
  const int faults = FaultCount();
  for (int run = 0; run < 2; ++run) {
    StorageManager::Instance().Release();
    auto main = Node::Make("Main");
    main->Add<WholeMain>();
    for (int i = 0; i < 300; ++i) Step(0.1);
    NotifyPause(true);
    NotifyPause(false);
    Step(0.1);
    DestroyNow(main);
    Step(0.1);
  }
  EXPECT_EQ(FaultCount(), faults);
}

TEST(SDKManagerPack, BeginsOfflineWithoutANetwork) {
  for (Reach reach : {Reach::None, Reach::Local}) {
    Platform::Use(New<ScriptedPlatform>());
    Platform::Get().contentFolder = BuiltContent();
    Platform::Get().reach = reach;
    VersionManager::Instance().OfflineMode = false;
    SubSystemManager systems;
    systems.AddSubSystem<SDKManagerPack>("Framework");
    systems.AddSubSystem<NetworkSubSystem>("Gameplay");
    systems.Start();
    EXPECT_EQ(VersionManager::Instance().OfflineMode, reach == Reach::None);
    systems.Release();
  }
}

struct Server : VersionService {
  Service<VersionService> service{this};
  int asked = 0;
  void LoadRemoteVersionFile(Callback<void(bool)> done) override { done(++asked == 3); }
};
TEST(Network, LoadsTheVersionFileUntilThatSucceeds) {
  Platform::Use(New<ScriptedPlatform>());
  Platform::Get().contentFolder = BuiltContent();
  Platform::Get().reach = Reach::None;
  Server server;
  SubSystemManager systems;
  systems.AddGroup("Gameplay");
  auto network = systems.AddSubSystem<NetworkSubSystem>();
  EXPECT_FALSE(network->UseNetwork());
  for (int i = 0; i < 70; ++i) Step(0.1);
  EXPECT_EQ(server.asked, 0);
  Platform::Get().reach = Reach::Local;
  for (int i = 0; i < 130; ++i) Step(0.1);
  EXPECT_TRUE(network->UseNetwork());
  EXPECT_EQ(server.asked, 3);
  systems.Release();
}

TEST(Reminders, OfAnEarlierRunAreCancelledAtTheStart) {
  struct Device : ScriptedPlatform {
    std::set<int32_t> waiting{1, 2, 3, 4};
    void CancelNotice(int32_t id) override { waiting.erase(id); }
  };
  auto made = New<Device>();
  auto& device = *made;
  Platform::Use(std::move(made));
  NotificationManager::Instance().InitManager();
  EXPECT_TRUE(device.waiting.empty());
}

TEST(SmallModels, HandleMissingItemsAndDownloads) {
  auto& items = TempUseItemData::Instance();
  EXPECT_EQ(items.RemoveCount(7, 2), 0);
  EXPECT_EQ(items.AddCount(7, 3), 3);
  EXPECT_EQ(items.RemoveCount(7, 5), 0);
  EXPECT_EQ(DownloadRecorder().End("never"), 0);
}

TEST(Quality, DropsOnlyOnWeakPhonesAndAtLowFrameRates) {
  struct {
    const char* system;
    int32_t mhz, memory, frames;
  } cases[] = {{"Linux", 800, 500, 60},
               {"Android OS 13 / API-33", 0, 0, 60},
               {"Android OS 13 / API-33", 1250, 1200, 60},
               {"Android OS 13 / API-33", 1250, 1199, 30}};
  for (auto& c : cases) {
    auto device = New<Platform>();
    device->system = c.system, device->cpuMhz = c.mhz, device->memoryMb = c.memory;
    Platform::Use(std::move(device));
    QualityManager::MatchQuality();
    EXPECT_EQ(Platform::Get().frameRate, c.frames);
  }
  auto levels = New<QualitySubSystem>();
  using enum QualitySubSystem::QualityLevel;
  struct {
    float fps;
    QualitySubSystem::QualityLevel level;
  } home[] = {{30, MobileHigh}, {20, Medium}, {25, Medium}, {5, VeryLow}, {13, VeryLow}};
  for (auto& h : home) {
    levels->AdjustHomeByFps(h.fps);
    EXPECT_EQ(levels->CurrentLevel(), h.level) << h.fps;
  }
}

TEST(Quality, DetectsABlackScreen) {
  EXPECT_FALSE(QualitySubSystem::IsBlackScreen());
  if (!Renderer::Open({.width = 32, .height = 32, .window = false, .samples = 0})) GTEST_SKIP() << "no graphics here";
  auto camera = Node::Make("Main Camera")->Add<Camera>();
  for (auto [sky, black] : {std::pair{Color(0, 0.08f, 0), true}, std::pair{Color(0, 0.2f, 0), false}}) {
    camera->background = sky;
    EXPECT_EQ(QualitySubSystem::IsBlackScreen(), black);
  }
  DestroyNow(camera->node());
  Renderer::Close();
}

TEST(GameSettings, ShadowsAreRestoredWhenSwitchedOnAgain) {
  GameSettingSubSystem settings;
  SolidLight().floor = 3;
  for (int round = 0; round < 2; ++round) {
    settings.EnableLightMap(false);
    settings.EnableLightMap(false);
    EXPECT_LT(SolidLight().floor, -1e8);
    settings.EnableLightMap(true);
    settings.EnableLightMap(true);
    EXPECT_EQ(SolidLight().floor, 3);
  }
  SolidLight() = {};
}

}  // namespace
