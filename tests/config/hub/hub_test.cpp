#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>

#include "config/hub/all_modules.h"
#include "config/hub/config_hub_manager.h"
#include "config/hub/config_module_read.h"
#include "config/hub/modules.h"
#include "config/hub/segmentation_service.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/subjects.h"
#include "core/text/rijndael_manager.h"
#include "engine/data/preferences.h"
#include "engine/scene/asset.h"
#include "storage/common.h"
#include "storage/screw_activity.h"
#include "storage/storage_manager.h"
#include "tests/scripted_platform.h"

using engine::New;
using engine::Platform;
using engine::Preferences;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t Offer = 0;
};
struct Prices {
  int32_t Offer = 0;
  std::vector<int32_t> Coins;
};
struct SampleConfigManager : ConfigModule<SampleConfigManager, 9, 3, Mapping, Prices> {};
struct OtherConfigManager : ConfigModule<OtherConfigManager, 1, 1, Mapping> {};

std::string Json(int32_t offer) {
  return R"({"mapping":[{"id":1,"offer":)" + std::to_string(offer) +
         R"(}],"prices":[{"offer":1,"COINS":["5",6]},{"Offer":2}]})";
}
// The built-in copies of the modules that a test needs.
std::map<std::string, std::string>& Copies() {
  static std::map<std::string, std::string> copies;
  return copies;
}

bool ReadCopy(std::string_view, std::string_view address, std::string& bytes) {
  auto copy = Copies().find(std::string(address));
  if (copy == Copies().end()) return false;
  bytes = copy->second;
  return true;
}
const char* kSampleCopy = R"({"mapping":[{"UserGroup":4,"Offer":40},{"UserGroup":0,"Offer":100}],"prices":[],
              "rules":[{"GroupId":4}]})";

struct HubTest : testing::Test, SegmentationService {
  ConfigHubManager& hub = ConfigHubManager::Instance();
  SampleConfigManager module;
  OtherConfigManager other;
  std::vector<std::string> asked;
  std::vector<std::pair<std::string, int32_t>> askedGroups;
  OnAnswer answer;
  Service<SegmentationService> service{this};

  HubTest() {
    Platform::Use(New<engine::ScriptedPlatform>());
    Preferences::Open("");
    engine::SetAssetReader(&ReadCopy);
    Copies() = {{"configs/usergroup/sample", kSampleCopy}};
    RijndaelManager::Instance().RijndaelKey = std::string(32, 'k');
    RijndaelManager::Instance().RijndaelIV = std::string(16, 'v');
    StorageManager::Instance().Init(NewRoots());
    pins().Clear();
    hub.Register(module);
  }
  ~HubTest() override { hub.DebugCacheL1ClearAll(), hub.Unregister(module); }

  void Request(const std::vector<std::string>& ids, OnAnswer onAnswer, bool) override {
    asked = ids, answer = onAnswer;
  }
  void Request(const std::vector<std::pair<std::string, int32_t>>& groups, OnAnswer onAnswer, bool) override {
    askedGroups = groups, answer = onAnswer;
  }
  void Answer(int32_t group, int32_t version, std::string json) {
    answer(true, {{"config_sample", group, true, 0, version, std::move(json)}});
  }
  StorageDictionary<std::string, StorageConfigHub>& pins() { return GetStorage<StorageCommon>().configHub; }
  void Pin(int32_t group, int32_t version, int64_t duration) {
    auto record = New<StorageConfigHub>();
    record->userGroup = group, record->versionAndroid = version, record->duration = duration;
    record->createTime = Platform::Get().NowMs();
    pins().Set("config_sample", std::move(record));
  }
  int32_t Offer() {
    auto& rows = module.GetConfig<Mapping>();
    return rows.empty() ? -1 : rows[0].Offer;
  }
};

TEST_F(HubTest, UsesBuiltInSettingsUntilTheServerAnswers) {
  hub.Init();
  EXPECT_THAT(asked, Contains("config_sample"));
  EXPECT_EQ(Offer(), 100);
  EXPECT_FALSE(module.IsRemote);
  auto& before = module.GetConfig<Prices>();

  Answer(7, 3, Json(70));
  EXPECT_EQ(Offer(), 70);
  EXPECT_THAT(module.GetConfig<Prices>()[0].Coins, ElementsAre(5, 6));
  EXPECT_TRUE(before.empty()) << "rows that were returned earlier don't change";
  EXPECT_THAT(hub.GetStatusInfo(), Contains(Pair("config_sample", "7")));
  hub.OnLoginSuccess();
  Answer(7, 3, Json(71));
  EXPECT_EQ(Offer(), 71) << "new settings of the same version replace the old ones";
  auto* rows = &module.GetConfig<Mapping>();
  hub.OnLoginSuccess();
  Answer(7, 3, Json(71));
  EXPECT_EQ(&module.GetConfig<Mapping>(), rows) << "equal settings aren't stored again";

  for (auto [version, json] : {std::pair{2, Json(1)},
                               {3, std::string()},
                               {3, std::string("{\"mapping\":[]}")},
                               {3, std::string(R"({"mapping":[{"Offer":1}],"prices":7})")}}) {
    SCOPED_TRACE(json);
    hub.DebugCacheGetRemote();
    Answer(7, version, json);
    EXPECT_TRUE(module.IsLoaded);
    EXPECT_EQ(Offer(), 71) << "outdated and invalid settings are ignored";
  }
}

TEST_F(HubTest, NextRunStartsWithTheLastReceivedSettings) {
  hub.Init();
  Answer(7, 5, Json(70));
  // Only what is stored on the device is left of this run.
  std::string kept = Preferences::Get().GetText("ConfigHub_config_sample");
  EXPECT_EQ(kept.find("offer"), kept.npos);
  hub.DebugCacheL1ClearAll();
  hub.Unregister(module);
  for (auto [text, offer] : {std::pair{kept, 70}, {std::string("damaged"), 100}}) {
    Preferences::Get().SetText("ConfigHub_config_sample", text);
    SampleConfigManager next;
    hub.Register(next);
    hub.Init();
    EXPECT_EQ(next.GetConfig<Mapping>()[0].Offer, offer);
    hub.DebugCacheL1ClearAll();
    hub.Unregister(next);
  }
  hub.Register(module);
}

TEST_F(HubTest, PinnedGroupTakesPrecedenceOverTheServers) {
  Pin(4, 3, 1000);
  module.Init();
  hub.Init();
  EXPECT_EQ(Offer(), 40) << "the built-in rows of the pinned group are used";
  Answer(7, 3, Json(70));
  EXPECT_EQ(Offer(), 40);
  EXPECT_THAT(askedGroups, ElementsAre(Pair("config_sample", 4))) << "the pinned group is missing, so it is requested";
  Answer(4, 3, Json(44));
  EXPECT_EQ(Offer(), 44);
  EXPECT_EQ(hub.GetGroupIdSpecified("config_sample"), 7);

  module.GetConfig<Mapping>(CacheOperate::UpdateCache, 5000);
  EXPECT_EQ(module.GetCacheGroupId(false), 7);
  EXPECT_EQ(Offer(), 70);
  module.GetConfig<Mapping>(CacheOperate::UseCache, 9000);
  EXPECT_EQ(pins()["config_sample"]->duration, 5000) << "an existing pin isn't replaced";
  module.GetConfig<Mapping>(CacheOperate::UpdateCache, 0);
  EXPECT_EQ(module.GetCacheGroupId(false), -1);
}

TEST_F(HubTest, PinsExpireOrBecomeInvalid) {
  struct Case {
    int32_t group, version;
    int64_t duration;
    int32_t stays;
  };
  for (Case c : {Case{4, 3, 0, 4}, {4, 3, -5, 4}, {4, 2, 0, -1}, {5, 3, 0, -1}}) {
    Pin(c.group, c.version, c.duration);
    module.Init();
    EXPECT_EQ(module.GetCacheGroupId(false), c.stays) << c.group << " " << c.version << " " << c.duration;
  }
  Pin(4, 3, 1000);
  pins()["config_sample"]->createTime = Platform::Get().NowMs() - 1000;
  EXPECT_EQ(module.GetCacheGroupId(false), 4);
  pins()["config_sample"]->createTime -= 1;
  EXPECT_EQ(module.GetCacheGroupId(false), -1);
}

TEST_F(HubTest, ModelsKeepThePlayersRowUntilAnUpdateEvent) {
  Copies()["configs/usergroup/triplegiftpack"] =
      R"({"mapping":[{"TripleGroup":7},{"TripleGroup":8}],"group":[{"TripleGroup":100,"Id":1},{"TripleGroup":7,"Id":2},
          {"TripleGroup":7,"Id":3}]})";
  Copies()["configs/usergroup/smashegg"] = R"({"mapping":[]})";
  Copies()["configs/usergroup/screwendlessgiftpack"] =
      R"({"mapping":[{"Group":8}],"packgroup":[{"Group":8},{"Group":7}]})";
  JoinHub();
  hub.Init();
  auto& model = TripleGiftPackConfig::Model::Instance();
  EXPECT_EQ(model.Group()->Id, 2);
  TripleGiftPack::TripleGiftPackConfigManager::Instance().InitConfig(
      MetaData{}, R"({"mapping":[],"group":[{"TripleGroup":100,"Id":9}]})");
  EXPECT_EQ(model.Group()->Id, 2);
  EventDispatcher::Instance().DispatchEventImmediately(EventName::OnConfigHubUpdated);
  EXPECT_EQ(model.Group()->Id, 9);
  EXPECT_EQ(SmashEggConfig::Model::Instance().Group(), 1);
  EXPECT_FALSE(LuckyPackConfig::Model::Instance().Group());

  auto chain = New<StorageActivityScrewEndlessGiftPack>();
  auto& chains = ScrewEndlessGiftPackConfig::Model::Instance();
  EXPECT_EQ(chains.Group(chain)->Group, 8);
  EXPECT_EQ(chain->userGroup, 8);
  auto earlier = New<StorageActivityScrewEndlessGiftPack>();
  earlier->userGroup = 7;
  EXPECT_EQ(chains.Group(earlier)->Group, 7);
  EXPECT_EQ(chains.Group(nullptr)->Group, 8);
}

TEST_F(HubTest, ScrewGameIsClosedOnlyForSomeEarlyPlayers) {
  Copies()["configs/usergroup/screwopen"] = R"({"mapping":[],"group":[{"ScrewGroup":100,"IsOpen":false}]})";
  Copies()["configs/game/global"] = R"([{"ScrewOpenInstallAt":"5000"}])";
  ScrewOpenConfigManager::Instance().Init();
  for (auto [installed, open] : {std::pair{0, true}, {5001, true}, {5000, false}}) {
    ScrewOpenConfig::Model model;
    model.Init();
    GetStorage<StorageCommon>().installedAt = 0;
    EXPECT_TRUE(model.IsOpenScrew()) << "always open for players without an installation time";
    GetStorage<StorageCommon>().installedAt = uint64_t(installed);
    EXPECT_EQ(model.IsOpenScrew(), open) << "before the login";
    EventDispatcher::Instance().DispatchEventImmediately("LOGIN_SUCCESS");
    EXPECT_EQ(model.IsOpenScrew(), open) << installed;
    GetStorage<StorageCommon>().installedAt = 1;
    EXPECT_EQ(model.IsOpenScrew(), open);
  }
}

TEST_F(HubTest, FailedAnswerChangesNothing) {
  hub.Init();
  int updates = 0;
  auto counter = New<engine::Object>();
  EventManager::Instance().Of<ConfigHubUpdatedEvent>().Subscribe({counter.get(), [&](auto&) { ++updates; }});
  answer(false, {});
  EXPECT_EQ(updates, 0);
  answer(true, {{"config_sample", 7, false, 0, 0, Json(70)}});
  EXPECT_EQ(updates, 1);
  EXPECT_EQ(Offer(), 100) << "a group without a version is ignored";
  EXPECT_TRUE(other.GetConfig<Mapping>().empty());
  EXPECT_FALSE(other.IsLoaded);
}

}  // namespace
