// Checks that the player's settings are kept on this device, and taken over by the next one.
#include <gtest/gtest.h>

#include <cstdlib>
#include <map>

#include "config/localization_manager.h"
#include "engine/data/preferences.h"
#include "engine/ui/text_input.h"
#include "items/avatar_model.h"
#include "launch/account/account_manager.h"
#include "launch/account/choose_progress.h"
#include "net/protocol/account.pb.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/profile.pb.h"
#include "sdk/sdk.h"
#include "storage/common.h"
#include "storage/global.h"
#include "tests/launch/installed_game.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct Ann : SocialLogin {
  std::optional<SocialUser> user = SocialUser{.id = "ann", .token = "ann"};
  Task<End> Login(std::vector<Permission>, bool) override { co_return End::Done; }
  void Logout() override {}
  const std::optional<SocialUser>& User() const override { return user; }
};

// Two devices and a server that keeps a save for each player. Ann's account belongs to the first player who links it.
struct Devices : testing::Test, InstalledGame {
  std::map<uint64_t, wire::Profile> kept;
  uint64_t device = 7, ann = 0;
  Devices() {
    if (!std::getenv("GAME_PICTURES")) Renderer::ExpectNone();
    server = [this](const PendingRequest& request, Message& answer) { return Answer(request, answer); };
  }
  ~Devices() override { LocalizationManager::Instance().SetCurrentLocale("en"); }
  wire::ErrorCode Answer(const PendingRequest& request, Message& answer) {
    const auto read = [&](auto question) { return question.ParseFromString(request.body), question; };
    const uint64_t player = GetStorage<StorageCommon>().playerId;
    if (request.name == "CLogin") {
      const bool asAnn = !read(wire::CLogin()).facebook_token().empty();
      auto& login = static_cast<wire::SLogin&>(answer);
      login.set_player_id(asAnn ? ann : device);
      if (login.player_id() == ann) login.set_facebook_id("ann");
      login.set_token("token");
      login.set_refresh_token("refresh");
      login.set_expire(1000'000);
      login.set_timestamp(1767225600000);
    }
    if (request.name == "CBindFacebook") {
      if (ann && ann != player) return wire::FACEBOOK_ALREADY_BINDED_ERROR;
      ann = player;
      static_cast<wire::SBindFacebook&>(answer).set_facebook_id("ann");
    }
    if (request.name == "CCreateProfile") kept[player] = read(wire::CCreateProfile()).profile();
    if (request.name == "CUpdateProfile") {
      kept[player] = read(wire::CUpdateProfile()).profile();
      *static_cast<wire::SUpdateProfile&>(answer).mutable_profile() = kept[player];
    }
    if (request.name == "CGetProfile") {
      if (!kept.contains(player)) return wire::PROFILE_NOT_EXISTS_ERROR;
      *static_cast<wire::SGetProfile&>(answer).mutable_profile() = kept[player];
      if (read(wire::CGetProfile()).old_version() != kept[player].version())
        return wire::PROFILE_VERSION_CONFLICTION_ERROR;
    }
    return wire::SUCCESS;
  }
  void Reach() {
    Start();
    ASSERT_TRUE(Waits([] { return bool(Consent()) || AtHome(); }));
    if (Consent()) Agree();
    ASSERT_TRUE(Waits([] { return AtHome() && Account::Get().HasLogin(); }));
    LocalizationManager::Instance().SaveLanguageCheckResult();  // the player was asked about the device's language
  }
  void BindToAnn() {
    SDK::Instance().social = New<Ann>();
    AccountManager::Instance().Bind(Provider::Facebook).Detach();
    Waits([] { return false; }, 2);
  }
  void Expect(const char* where) {
    EXPECT_EQ(LocalizationManager::Instance().GetCurrentLocale(), "de") << where;
    EXPECT_TRUE(GetStorage<StorageGlobal>().musicClose) << where;
    EXPECT_EQ(AvatarModel::Instance()->UsingAvatar()->Item_id, 1004) << where;
    EXPECT_TRUE(AccountManager::Instance().IsBound(Provider::Facebook)) << where;
  }
};

TEST_F(Devices, KeepThePlayersSettings) {
  Reach();
  GetStorage<StorageGlobal>().musicClose = true;
  GetStorage<StorageCommon>().locale = "de";
  AvatarModel::Instance()->UseAvatar(1004);
  BindToAnn();
  ASSERT_TRUE(Waits([&] { return kept[7].json().find(R"("locale":"de")") != std::string::npos; }))
      << "the server must have the settings";
  Reach();
  Expect("after a restart");

  device = 9;
  End();
  Preferences::Open("");  // closes its files
  std::filesystem::remove_all(folder);
  Reach();
  EXPECT_EQ(GetStorage<StorageCommon>().playerId, 9u);
  BindToAnn();
  if (auto choice = UIViewSystem::Instance()->Get<ChooseProgressController>()) {
    choice->SceneObject()->Find<Button>("Root/Progress1/ButtonGreen")->Clicked();
    auto tip = UIViewSystem::Instance()->Get<UiChooseTipController>();
    ASSERT_TRUE(tip);
    tip->SceneObject()->Find<TextInput>("Root/ContentGroup/InputField")->Type("111");
    tip->SceneObject()->Find<Button>("Root/ContentGroup/ButtonGroup/ConfirmButton")->Clicked();
  }
  ASSERT_TRUE(Waits([] { return GetStorage<StorageCommon>().playerId == 7u && AtHome(); }));
  Reach();
  Expect("on the tablet");
  SDK::Instance().social = nullptr;
}

}  // namespace
