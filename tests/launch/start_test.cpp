#include <gtest/gtest.h>

#include <atomic>
#include <cstdlib>

#include "assets/file_paths.h"
#include "assets/version_manager.h"
#include "config/faq_config_manager.h"
#include "core/device/sdk_events.h"
#include "core/services/account_service.h"
#include "core/services/currency_service.h"
#include "core/settings/configuration_controller.h"
#include "economy/energy_model.h"
#include "engine/data/cipher.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/ui/label.h"
#include "launch/account/account_manager.h"
#include "launch/account/choose_progress.h"
#include "launch/account/facebook_manager.h"
#include "launch/asset_check_manager.h"
#include "launch/session_service.h"
#include "net/protocol/account.pb.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/profile.pb.h"
#include "progress/home_param.h"
#include "progress/level_data.h"
#include "progress/level_result.h"
#include "sdk/plugins/apple_sign_in.h"
#include "sdk/sdk.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/match.h"
#include "tests/engine/net/loopback_server.h"
#include "tests/launch/installed_game.h"
#include "tests/net/game_server.h"
#include "tests/play/play_level.h"
#include "ui/loading/loading_screen.h"
#include "ui/notices/notice.h"
#include "ui/notices/small_notices.h"
#include "ui/notices/waiting_view.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct StartTest : testing::Test, InstalledGame {
  StartTest() {
    if (!std::getenv("GAME_PICTURES")) Renderer::ExpectNone();
  }
  // Only a few texts exist before the tables are loaded. Any other text would show up as its key.
  static void ExpectWords() {
    std::vector<Ref<Label>> labels;
    UIRoot::Instance().mRootCanvas->node()->CollectBelow(labels);
    EXPECT_FALSE(labels.empty());
    for (auto& label : labels) EXPECT_EQ(label->Text().find("UI_"), std::string::npos) << label->Text();
  }
};

TEST_F(StartTest, FirstStartWithoutNetworkReachesTheLobby) {
  const int faults = FaultCount();
  Start();
  ASSERT_TRUE(Waits([] { return bool(Consent()); }));
  EXPECT_FALSE(Waits(&AtHome, 3)) << "the game must wait for consent";
  EXPECT_TRUE(UILoadingController::Shown());
  ExpectWords();
  Tap("BtnServicePolicy");
  auto& opened = static_cast<ScriptedPlatform&>(Platform::Get()).opened;
  EXPECT_TRUE(!opened.empty() && opened.back().ends_with("/terms.html#en")) << "the page must know the game's language";
  Agree();
  EXPECT_TRUE(Waits(&AtHome));
  EXPECT_FALSE(UILoadingController::Shown());
  EXPECT_FALSE(UIViewSystem::Instance()->HasPopup());
  EXPECT_EQ(Currency::Get().MainLevel(), 1);
  EXPECT_TRUE(EnergyModel::Instance()->IsEnergyFull()) << "a new player must have all lives";
  EXPECT_FALSE(FAQConfigManager::Instance().GetQuestion(2).empty()) << "the support's questions must be loaded";
  EXPECT_NE(GameConfigManager::Instance()->OuterBoostClockItemId, 0) << "the ids of the boosters must be loaded";

  GetStorage<StorageTMatch>().mainLevel = 12;
  StorageManager::Instance().SaveChanges();
  Start();
  EXPECT_TRUE(Waits(&AtHome, 4));
  EXPECT_EQ(GetStorage<StorageTMatch>().mainLevel, 12);
  EXPECT_EQ(FaultCount(), faults);
}

TEST_F(StartTest, DamagedSaveFallsBackToTheEarlierOne) {
  Start();
  Waits([] { return bool(Consent()); });
  Agree();
  for (int32_t level : {12, 13}) {
    ASSERT_TRUE(Waits(&AtHome));
    GetStorage<StorageTMatch>().mainLevel = level;
    StorageManager::Instance().Release();
    if (level == 13) Preferences::Get().SetText("StorageData", "damaged");
    Start();
  }
  EXPECT_TRUE(Waits(&AtHome));
  EXPECT_EQ(GetStorage<StorageTMatch>().mainLevel, 12);

  StorageManager::Instance().Release();
  for (auto* key : {"StorageData", "StorageDataEarlier"}) Preferences::Get().SetText(key, "damaged");
  Start();
  EXPECT_TRUE(Waits(&AtHome)) << "the game must start anew if both saves are damaged";
  EXPECT_EQ(Currency::Get().MainLevel(), 1);
}

TEST_F(StartTest, UpdatedAppKeepsTheProgress) {
  Start();
  Waits([] { return bool(Consent()); });
  Agree();
  ASSERT_TRUE(Waits(&AtHome));
  GetStorage<StorageTMatch>().mainLevel = 12;
  version = 2;
  Start();
  EXPECT_TRUE(Waits(&AtHome));
  EXPECT_EQ(GetStorage<StorageTMatch>().mainLevel, 12);
  EXPECT_FALSE(UIViewSystem::Instance()->HasPopup());
  GetStorage<StorageGlobal>().storageNativeVersion = 100;  // another device has a newer one
  Start();
  EXPECT_TRUE(Waits(&AtHome));
  EXPECT_TRUE(UIViewSystem::Instance()->Get<TopNoticeController>())
      << "the player must hear that another device has a newer version";
}

// The resource server has new pictures, but one of the files can't be downloaded at first.
TEST_F(StartTest, FailedDownloadCanBeRetried) {
  Start();
  Waits([] { return bool(Consent()); });
  Agree();
  ASSERT_TRUE(Waits(&AtHome));
  const std::string pictures = "new pictures", files = folder + "/server/android/";
  auto news = std::make_shared<VersionItemInfo>();
  news->UpdateWholeGroup = true;
  auto& versions = VersionManager::Instance();
  versions.GetLocalVersion()->Add("News", news);
  versions.SaveVersionFile();
  auto newest = versions.GetLocalVersion()->Clone();
  newest->Version = "v2";
  AssetBundleInfo entry;
  entry.AssetBundleName = "news/today.ab";
  entry.HashString = entry.Md5 = Md5(pictures);
  newest->GetVersionItemInfo("News")->Add(entry.AssetBundleName, entry);
  ReplaceFile(files + versions.RemoteVersionFileName(), newest->ToJson());
  GameServer resources("--files " + folder + "/server");
  ConfigurationController::Instance().Res_Server_URL_Beta = resources.Address() + "/files/";

  server = [](const PendingRequest&, Message&) { return wire::UNKNOWN_ERROR; };
  Start();
  ASSERT_TRUE(Waits([] { return bool(UIViewSystem::Instance()->Get<NetworkErrorView>()); }));
  EXPECT_FALSE(Waits(&AtHome, 3));
  EXPECT_TRUE(Main::Game()->IsIn(FsmStateType::Launch));
  ExpectWords();
  ReplaceFile(files + "v2/news/today.ab", pictures);
  Tap("RetryButton");
  EXPECT_TRUE(Waits(&AtHome));
  EXPECT_TRUE(FilePathTools::IsFileExists(entry.AssetBundleName));
  EXPECT_TRUE(VersionManager::Instance().IsVersionInfoValid())
      << "the lobby needs the version list to find its pictures";

  server = nullptr;
  SetLocalManifest(nullptr);  // of the process that ended
  Start();
  EXPECT_TRUE(Waits(&AtHome));
  EXPECT_EQ(VersionManager::Instance().GetAssetBundleInfo(entry.AssetBundleName).Md5, entry.Md5)
      << "the downloaded file must be known without a network, too";
}

// The app comes with small pictures of the town; the large ones lie on the resource server.
const std::string kSmall = BuiltContent() + "/split", kTown = "spriteatlas/deco101atlas/hd.ab";

TEST_F(StartTest, StartsWithSmallPicturesWithoutANetwork) {
  content = kSmall;
  Start();
  Waits([] { return bool(Consent()); });
  Agree();
  EXPECT_TRUE(Waits(&AtHome));
  EXPECT_FALSE(FilePathTools::IsFileExists(kTown));
  EXPECT_FALSE(UIViewSystem::Instance()->HasPopup());
}

// The only button of that window would end the player's game.
TEST_F(StartTest, FailedDownloadShowsNoErrorDuringPlay) {
  Start();
  Waits([] { return bool(Consent()); });
  Agree();
  ASSERT_TRUE(Waits(&AtHome));
  Main::Game()->Fsm().ChangeState(FsmStateType::CG);
  auto news = AssetCheckManager::instance().DownloadFiles({{"news/today.ab", "digest"}});
  ASSERT_TRUE(Waits([&] { return news.Done(); }));
  EXPECT_FALSE(UIViewSystem::Instance()->Get<NetworkErrorView>());
}

// A server that knows one player.
struct LoginTest : StartTest {
  std::string refused;  // name of the request that is refused
  std::string seen;
  bool taken = false;   // the social account is player 8's
  std::string profile;  // the save on the server; empty: there is none yet
  bool counts = false;  // the server's save is used without asking the player
  std::string saved;    // the save of another device that plays at the same time
  LoginTest() {
    server = [this](const PendingRequest& request, Message& answer) {
      seen += request.name + " ";
      if (request.name == refused) return wire::UNKNOWN_ERROR;
      if (request.name == "CLogin") {
        auto& login = static_cast<wire::SLogin&>(answer);
        wire::CLogin ask;
        ask.ParseFromString(request.body);
        login.set_player_id(ask.facebook_token().empty() ? 7 : 8);
        login.set_facebook_id(ask.facebook_token());
        login.set_token("secret-token");
        login.set_refresh_token("secret-refresh");
        login.set_expire(1000'000);
        login.set_timestamp(1767225600000);
      }
      if (request.name == "CBindApple") {
        wire::CBindApple ask;
        ask.ParseFromString(request.body);
        static_cast<wire::SBindApple&>(answer).set_apple_account_id(ask.apple_identity_token());
      }
      if (request.name == "CBindFacebook" && taken) return wire::FACEBOOK_ALREADY_BINDED_ERROR;
      if (request.name == "CGetProfile") {
        if (profile.empty()) return wire::PROFILE_NOT_EXISTS_ERROR;
        auto& kept = *static_cast<wire::SGetProfile&>(answer).mutable_profile();
        kept.set_json(profile);
        kept.set_version(1'000'000);
        kept.set_force(counts);
        return wire::PROFILE_VERSION_CONFLICTION_ERROR;
      }
      if (request.name == "CUpdateProfile" && !saved.empty()) {
        auto& kept = *static_cast<wire::SUpdateProfile&>(answer).mutable_profile();
        kept.set_json(saved);
        kept.set_version(1'000'000);
        return wire::PROFILE_VERSION_CONFLICTION_ERROR;
      }
      return wire::SUCCESS;
    };
  }
  void Reach() {
    Start();
    Waits([] { return bool(Consent()) || AtHome(); });
    if (Consent()) Agree();
  }
};

TEST_F(LoginTest, KeepsTheSessionOnTheDevice) {
  Reach();
  EXPECT_TRUE(Waits(&AtHome));
  EXPECT_EQ(GetStorage<StorageCommon>().playerId, 7u);
  EXPECT_TRUE(Account::Get().HasLogin());
  std::string kept;
  ReadFile(folder + "/preferences", kept);
  EXPECT_EQ(kept.find("secret-"), kept.npos) << "tokens must not be stored in the clear";
  StorageManager::Instance().SaveChanges();

  seen.clear();
  Start();
  EXPECT_TRUE(Waits(&AtHome));
  EXPECT_EQ(seen.find("CLogin"), seen.npos) << "a valid token needs no new login";

  Account::Get().OnTokenExpire();
  EXPECT_TRUE(Waits([] { return Account::Get().HasLogin(); })) << "an expired token must be renewed automatically";
  EXPECT_NE(seen.find("CLogin"), seen.npos);
}

TEST_F(LoginTest, ReachesTheLobbyWhenTheServerRefuses) {
  refused = "CLogin";
  Reach();
  EXPECT_TRUE(Waits(&AtHome));
  EXPECT_FALSE(Account::Get().HasLogin());
  refused = "";
  EXPECT_TRUE(Waits([] { return Account::Get().HasLogin(); }, 40)) << "the login must be tried again";
}

TEST_F(LoginTest, SilentServerDoesNotBlockTheStart) {
  Reach();
  ASSERT_TRUE(Waits(&AtHome));
  GetStorage<StorageTMatch>().mainLevel = 12;
  StorageManager::Instance().SaveChanges();
  Preferences::Get().Delete("token");  // the session has run out
  int port = 0;
  const int line = ListenOnLoopback(port);
  silent = "http://127.0.0.1:" + std::to_string(port);
  Start();
  EXPECT_TRUE(Waits(&AtHome, 8));
  EXPECT_EQ(GetStorage<StorageTMatch>().mainLevel, 12);
  EXPECT_EQ(Account::Get().Status(), LoginStatus::LoginLocking) << "the login must continue in the background";
  End();
  close(line);
}

TEST_F(LoginTest, ForcedUpdateNoticeReturnsAfterEachTap) {
  Reach();
  ASSERT_TRUE(Waits(&AtHome));
  SDKEvents::CheckUpdateEvent check;
  check.checkUpdateEventType = SDKEvents::CheckUpdateEventType::Finish;
  check.updateResult = SDKEvents::AppUpdateResult::Force;
  EventManager::Instance().Trigger(check);
  auto notice = [] { return UIViewSystem::Instance()->HasPopup(); };
  for (int i = 0; i < 2; ++i) {
    ASSERT_TRUE(Waits(notice, 2));
    Waits([] { return false; }, 0.6);
    Tap("OKButton");
    Waits([] { return false; }, 0.3);
  }
  EXPECT_TRUE(notice());
}

TEST_F(LoginTest, SessionTakenByAnotherDeviceIsReportedAndRenewed) {
  Reach();
  ASSERT_TRUE(Waits(&AtHome));
  Account::Get().OnRefreshTokenExpire();
  ASSERT_TRUE(Waits([] { return UIViewSystem::Instance()->HasPopup(); }, 2));
  seen.clear();
  AccountManager::Instance().Login().Detach();  // as at the start, if the notice opens over the loading screen
  auto logsIn = [&] { return seen.find("CLogin") != seen.npos; };
  EXPECT_FALSE(Waits(logsIn, 40)) << "a login before the tap would end the session on the other device";
  Tap("OKButton");
  Session::Get().BackToLogin();  // another notice has sent the player there, too
  EXPECT_TRUE(Waits(logsIn));
  EXPECT_TRUE(Waits([] { return Account::Get().HasLogin() && AtHome(); }));
}

// A login that forgets the player at each start of the game, like Apple's.
struct Sheet : SocialLogin {
  std::optional<SocialUser> user;
  End answer = End::Cancelled;
  int shown = 0;
  Task<End> Login(std::vector<Permission>, bool) override {
    ++shown;
    if (answer == End::Done) user = SocialUser{"ann", "token", "Ann", ""};
    co_return answer;
  }
  void Logout() override {}
  const std::optional<SocialUser>& User() const override { return user; }
  static Sheet* Open() {
    auto made = New<Sheet>();
    auto* sheet = made.get();
    SDK::Instance().social = std::move(made);
    GetStorage<StorageCommon>().facebookId = "ann";
    return sheet;
  }
};
TEST_F(LoginTest, SignInAfterALostSessionWaitsForTheLobby) {
  Reach();
  ASSERT_TRUE(Waits(&AtHome));
  auto* sheet = Sheet::Open();
  Main::Game()->Fsm().ChangeState(FsmStateType::CG);
  Account::Get().OnRefreshTokenExpire();
  Waits([] { return false; }, 1);
  Tap("OKButton");
  auto asked = [&] { return sheet->shown > 0; };
  EXPECT_FALSE(Waits(asked, 40)) << "no sign-in may open during play";
  Main::Game()->Fsm().ChangeState(FsmStateType::Decoration, std::make_shared<FsmParamDecoration>(FsmStateType::CG));
  EXPECT_TRUE(Waits(asked, 40));
  Waits([] { return false; }, 70);
  EXPECT_EQ(sheet->shown, 1) << "a cancelled sign-in must not be repeated";
  EXPECT_FALSE(AccountManager::Instance().IsConnected(Provider::Facebook)) << "the settings offer it again";
  sheet->answer = SocialLogin::End::Done;
  AccountManager::Instance().Bind(Provider::Facebook).Detach();
  EXPECT_TRUE(Waits([] { return Account::Get().HasLogin(); }, 5));
}

TEST_F(LoginTest, FailedSignInIsOfferedOnceMore) {
  Reach();
  ASSERT_TRUE(Waits(&AtHome));
  auto* sheet = Sheet::Open();
  sheet->answer = SocialLogin::End::Failed;
  Account::Get().OnRefreshTokenExpire();
  Waits([] { return false; }, 1);
  Tap("OKButton");
  EXPECT_TRUE(Waits([&] { return sheet->shown == 1 && AtHome(); }, 20));
  EXPECT_TRUE(Waits([&] { return sheet->shown == 2; }, 70));
  Waits([] { return false; }, 70);
  EXPECT_EQ(sheet->shown, 2);
}

// A tablet was used without a network, and its progress now conflicts with the phone's.
TEST_F(LoginTest, AsksWhichProgressToKeep) {
  Reach();
  EXPECT_TRUE(Waits(&AtHome));
  GetStorage<StorageTMatch>().mainLevel = 12;
  profile = Replace(StorageManager::Instance().ToJson(), "\"mainLevel\":12", "\"mainLevel\":40");
  profile = Replace(profile, "\"updatedAt\":", "\"updatedAt\":1");  // of another device
  StorageManager::Instance().SaveChanges();
  Preferences::Get().Delete("token");
  Start();
  auto views = [] { return UIViewSystem::Instance(); };
  for (bool again : {false, true}) {
    if (again) {
      StorageManager::Instance().PutOffConflict();
      Start();  // the game was killed at the question
    }
    ASSERT_TRUE(Waits([&] { return bool(views()->Get<ChooseProgressController>()); })) << again;
  }
  Session::Get().SetChoosing(false);  // as if a notice above it, about another device, had closed
  EXPECT_FALSE(Waits(&AtHome, 8)) << "the game must wait for the choice";
  EXPECT_FALSE(views()->Get<WaittingView>()) << "the player must be able to answer";
  auto choice = views()->Get<ChooseProgressController>()->SceneObject();
  EXPECT_FALSE(choice->Find("Root/Progress1/cellGroup/LevelScrewCell")->Active())
      << "the screw game was never played, so its level must be hidden";
  choice->Find<Button>("Root/Progress1/ButtonGreen")->Clicked();
  auto tip = views()->Get<UiChooseTipController>();
  ASSERT_TRUE(tip);
  tip->SceneObject()->Find<TextInput>("Root/ContentGroup/InputField")->Type("111");
  tip->SceneObject()->Find<Button>("Root/ContentGroup/ButtonGroup/ConfirmButton")->Clicked();
  EXPECT_TRUE(Waits(&AtHome));
  EXPECT_EQ(GetStorage<StorageTMatch>().mainLevel, 40);
}

TEST_F(LoginTest, WonLevelIsUploadedWithinSeconds) {
  Reach();
  ASSERT_TRUE(Waits(&AtHome));
  auto uploads = [&] { return seen.find("CUpdateProfile") != seen.npos; };
  ASSERT_TRUE(Waits(uploads, 40));
  Waits([] { return false; }, 1);
  seen.clear();
  PlayLevel();
  EXPECT_TRUE(Waits(uploads, 3));
  auto level = std::make_shared<TMatchLevelData>();
  level->level = Currency::Get().MainLevel() - 1;
  level->stars = 3;
  LevelResult::Put(level);
  Waits([] { return false; }, 1);
  seen.clear();
  LevelResult::Settle();  // at home
  EXPECT_TRUE(Waits(uploads, 3)) << "the level's stars must be uploaded, too";
}

TEST_F(LoginTest, AsksAgainIfTheProgressQuestionWasClosed) {
  Reach();
  ASSERT_TRUE(Waits(&AtHome));
  saved = Replace(StorageManager::Instance().ToJson(), "\"updatedAt\":", "\"updatedAt\":1");
  GetStorage<StorageTMatch>().mainLevel = 12;
  auto asks = [] { return bool(UIViewSystem::Instance()->Get<ChooseProgressController>()); };
  ASSERT_TRUE(Waits(asks, 40));
  UIViewSystem::Instance()->CloseAll({UIViewLayer::Notice, UIViewLayer::Loading, UIViewLayer::TopNotice});
  EXPECT_TRUE(Waits(asks, 40));
}

// A new device of a player whose progress is on the server.
struct NewDevice : LoginTest {
  const std::string published = std::filesystem::absolute(BuiltContent() + "/server/android/");
  const std::string offered = folder + "/server/android/", list = VersionManager::Instance().RemoteVersionFileName();
  std::optional<GameServer> resources;
  NewDevice() {
    Reach();
    EXPECT_TRUE(Waits(&AtHome));
    GetStorage<StorageTMatch>().mainLevel = 40;
    profile = Replace(StorageManager::Instance().ToJson(), "\"updatedAt\":", "\"updatedAt\":1");  // of another device
    counts = true;
    End();
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(offered);
    std::filesystem::copy_file(published + list, offered + list);
    resources.emplace("--files " + folder + "/server");
    ConfigurationController::Instance().Res_Server_URL_Beta = resources->Address() + "/files/";
    content = kSmall;
  }
  void OfferPictures() {
    const std::string version = VersionManager::Instance().GetLocalVersion()->Version;
    std::filesystem::create_directory_symlink(published + version, offered + version);
  }
};

TEST_F(NewDevice, DownloadsTheTownOfAKnownPlayer) {
  OfferPictures();
  Reach();
  EXPECT_TRUE(Waits(&AtHome));
  EXPECT_EQ(GetStorage<StorageTMatch>().mainLevel, 40);
  EXPECT_TRUE(FilePathTools::IsFileExists(kTown));
}

TEST_F(NewDevice, WaitsForPicturesOnlyIfSmallOnesAreMissing) {
  Reach();
  EXPECT_TRUE(Waits(&AtHome));
  EXPECT_FALSE(UIViewSystem::Instance()->Get<NetworkErrorView>());
  EXPECT_FALSE(FilePathTools::IsFileExists(kTown));
  End();

  for (auto& kept : {"/DownLoad", "/preferences"}) std::filesystem::remove_all(folder + kept);
  content = folder + "/app";
  std::filesystem::copy(kSmall, content, std::filesystem::copy_options::recursive);
  std::filesystem::remove(content + "/assetpack/spriteatlas/deco101atlas/sd.ab");
  Reach();
  ASSERT_TRUE(Waits([] { return bool(UIViewSystem::Instance()->Get<NetworkErrorView>()); }));
  OfferPictures();
  Waits([] { return false; }, 1);
  Tap("RetryButton");
  EXPECT_TRUE(Waits(&AtHome));
  EXPECT_TRUE(FilePathTools::IsFileExists(kTown));
}

TEST_F(NewDevice, GivesUpAStalledDownloadAfterSeconds) {
  std::atomic<bool> dead = false;
  LoopbackServer dying(
      [&](const std::string& request) {
        const auto words = Split(std::string_view(request).substr(0, request.find("\r\n")), ' ');
        std::string bytes;
        ReadFile(published + std::string(words[1].substr(std::string_view("/files/android/").size())), bytes);
        const std::string head = Format("HTTP/1.1 200 OK\r\nContent-Length: {0}\r\n\r\n", bytes.size());
        if (words[0] == "HEAD") return head;
        dead = words[1].ends_with(".ab");
        return head + bytes.substr(0, dead ? bytes.size() / 2 : bytes.size());
      },
      true);
  ConfigurationController::Instance().Res_Server_URL_Beta = dying.Address("/files/");
  Reach();
  ASSERT_TRUE(Waits([&] { return bool(dead); }));
  EXPECT_TRUE(Waits(&AtHome, 10));
  EXPECT_FALSE(FilePathTools::IsFileExists(kTown));
  End();
}

// Linking an account that belongs to another player switches this device to that player.
TEST_F(LoginTest, BindingATakenAccountSwitchesToItsPlayer) {
  struct Ann : SocialLogin {
    std::optional<SocialUser> user;
    End end = End::Cancelled;
    Task<End> Login(std::vector<Permission>, bool) override {
      if (end == End::Done) user = SocialUser{.id = "ann", .token = "ann"};
      co_return end;
    }
    void Logout() override { user.reset(); }
    std::string says = R"({"data":[{"id":"5","name":"Jo","picture":{"data":{"url":"u","width":50}}},{"id":"6"}]})";
    Task<Answer> Ask(std::string, std::string) override { co_return Answer{says.starts_with("{\"data"), says}; }
    const std::optional<SocialUser>& User() const override { return user; }
  };
  struct Asker : Object {
    std::string said;
    Task<> Bind() { said += std::to_string(int(co_await AccountManager::Instance().Bind(Provider::Facebook))); }
    Task<> Friends() {
      auto friends = co_await FacebookManager::Instance().GetFBFriendInGame();
      said = friends.empty() ? "nobody" : friends[0].Name + friends[0].AvatarUrl;
    }
    Task<> Invite(std::string id) { said = co_await FacebookManager::Instance().SendRequest(id) ? "sent" : "refused"; }
    Task<> Unbind() { said += co_await AccountManager::Instance().Unbind(Provider::Facebook) ? "free" : "kept"; }
  };
  Reach();
  EXPECT_TRUE(Waits(&AtHome));
  auto social = New<Ann>();
  auto* ann = social.get();
  SDK::Instance().social = std::move(social);
  auto asker = New<Asker>();
  asker->Bind().Detach();
  Waits([&] { return asker->said.size() == 1; });
  ann->end = SocialLogin::End::Done;
  taken = true;
  asker->Bind().Detach();
  EXPECT_TRUE(Waits([&] { return asker->said.size() == 2; }));
  EXPECT_EQ(asker->said, "10");
  EXPECT_EQ(GetStorage<StorageCommon>().playerId, 8u);
  EXPECT_TRUE(AccountManager::Instance().IsBound(Provider::Facebook));

  asker->Friends().Detach();
  EXPECT_EQ(asker->said, "Jou");
  asker->Invite("5").Detach();
  EXPECT_EQ(asker->said, "sent");
  asker->Invite("me/feed").Detach();
  EXPECT_EQ(asker->said, "refused");
  ann->says = R"({"error":{"type":"OAuthException","code":190,"error_subcode":460}})";
  asker->Friends().Detach();
  EXPECT_EQ(asker->said, "nobody");
  EXPECT_TRUE(Waits([] { return UIViewSystem::Instance()->HasPopup(); }, 2))
      << "the player must be asked to sign in again";
  UIViewSystem::Instance()->CloseAll({UIViewLayer::Lobby});

  asker->said = "10";
  asker->Unbind().Detach();
  EXPECT_TRUE(Waits([&] { return asker->said == "10free"; }));
  EXPECT_FALSE(AccountManager::Instance().IsBound(Provider::Facebook));
}

// On a device that has Apple's sign-in.
TEST_F(LoginTest, AppleAccountCanBeBoundAndUnbound) {
  struct Orchard : AppleId {
    State state = State::Authorized;
    Task<Credential> SignIn() override {
      co_return Credential{
          .end = SocialLogin::End::Done, .id = "eve", .identityToken = "eve", .authorizationCode = "1"};
    }
    Task<State> StateOf(std::string) override { co_return state; }
  };
  struct Asker : Object {
    std::string said;
    Task<> Bind() { said += std::to_string(int(co_await AccountManager::Instance().Bind(Provider::Apple))); }
    Task<> Unbind() { said += co_await AccountManager::Instance().Unbind(Provider::Apple) ? "free" : "kept"; }
  };
  Reach();
  ASSERT_TRUE(Waits(&AtHome));
  auto asker = New<Asker>();
  asker->Bind().Detach();
  asker->Unbind().Detach();
  EXPECT_EQ(asker->said, "2kept") << "without Apple's sign-in, binding must fail";
  auto orchard = New<Orchard>();
  SDK::Instance().apple = New<AppleSignInPlugin>(orchard);
  asker->Bind().Detach();
  EXPECT_TRUE(Waits([&] { return asker->said == "2kept0"; }));
  EXPECT_TRUE(AccountManager::Instance().IsBound(Provider::Apple));
  EXPECT_EQ(*GetStorage<StorageCommon>().appleAccountId, "eve");

  EXPECT_EQ(Preferences::Get().GetText("AppleUserId"), "eve");
  orchard->state = AppleId::State::Revoked;
  SDK::Instance().apple = New<AppleSignInPlugin>(orchard);  // the next start
  EXPECT_FALSE(Preferences::Get().Has("AppleUserId"));
  asker->Unbind().Detach();
  EXPECT_TRUE(Waits([&] { return asker->said == "2kept0free"; }));
  SDK::Instance().apple = nullptr;
}

TEST(ChooseProgress, FindsWhichSaveIsAhead) {
  auto save = [](int level, int screws) {
    std::string json = "{\"StorageTMatch\":{\"mainLevel\":" + std::to_string(level) + "}";
    if (screws >= 0) json += ",\"StorageScrew\":{\"mainLevel\":" + std::to_string(screws) + "}";
    return ChooseProgressData(json + "}");
  };
  struct {
    int level, screws, server, serverScrews, best;
  } cases[] = {{5, -1, 5, -1, 0},  {6, -1, 5, -1, 1},   {5, -1, 6, -1, 3}, {10, 30, 12, 5, 2},
               {20, 3, 20, 19, 1}, {20, 30, 20, 30, 0}, {1, 1, 2, 9, 4},   {1, -1, 2, 0, 3}};
  for (auto& one : cases)
    EXPECT_EQ(ChooseProgressController::WhichDataBest(save(one.level, one.screws), save(one.server, one.serverScrews)),
              one.best)
        << one.level << " " << one.screws;
  EXPECT_EQ(ChooseProgressData("damaged").Level, 0);
}

}  // namespace
