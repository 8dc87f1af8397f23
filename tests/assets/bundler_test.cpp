#include "assets/resources.h"
#include "download_fixture.h"
#include "net/protocol/account.pb.h"
#include "net/protocol/activity.pb.h"

using namespace engine;

namespace {

// Lets the bundler build small contents that the tests write.
struct Bundler : GameFolders, Caller {
  TestAccount account;

  bool Build() {
    Write("content/palette.txt", "");
    const std::string in_it = "cd '" + folder_ + "' && '", bundler = BuiltContent() + "/../tools/bundler/bundler'";
    return std::system((in_it + bundler + " content . >said 2>&1").c_str()) == 0;
  }
  template <class Resp, class Req>
  Resp Ask(APIManager& api, const Req& request) {
    auto outcome = Send<Req, Resp>(api, request);
    EXPECT_TRUE(RunUntil([&] { return outcome->calls > 0; }, [&] { api.Update(Time().delta); }));
    return outcome->answer.value_or(Resp());
  }
  std::vector<std::string> ResourcesOfTheEvent(const GameServer& server) {
    auto api = New<APIManager>();
    api->Init({.url = server.Address(), .secret = GameServer::kSecret});
    wire::CLogin login;
    login.set_device_id("device");
    login.set_checksum(Sha1(std::string("device") + GameServer::kSecret));
    account.token = Ask<wire::SLogin>(*api, login).token();
    account.status = LoginStatus::Login;
    auto events = Ask<wire::SGetResActivities>(*api, wire::CGetResActivities()).activities();
    if (events.size() != 1) return {};
    return {events[0].resource_path().begin(), events[0].resource_path().end()};
  }
};

}  // namespace

TEST_F(Bundler, BuildsEventBundlesThatTheGameDownloads) {
  Write("content/Activities/Party/Tables/prizes.json", "[1]");
  Write("content/Activities/Party2/prizes.json", "[2]");
  Write("content/Prefabs/Decoration/Area/World1/area.json", "[]");
  Write("calendar/party.json", R"({"type": "OPS_EVENT_TYPE_PARTY", "everyHours": 24, "hours": 24,
                                   "resources": ["Activities/Party"]})");
  ASSERT_TRUE(Build()) << Read("said");
  auto manifest = ::Asset::VersionInfo::Parse(Read("versionfile/Version"));
  EXPECT_EQ(manifest->GetAssetBundlesByKey("Decoration"),
            std::vector<std::string>{"prefabs/decoration/area/world1.ab"});
  EXPECT_FALSE(manifest->GetVersionItemInfo("Activities"));
  GameServer& server = StartServer();
  auto first = ResourcesOfTheEvent(server);
  ASSERT_EQ(first.size(), 1u);
  auto info = DownloadManager::Instance().DownloadInSeconds("party-7", first[0], ActivityResType::Activity);
  EXPECT_TRUE(RunUntil([&] { return info->isFinished; }));
  EXPECT_EQ(info->result, DownloadResult::Success);
  auto prizes = LoadResource<TextAsset>("Activities/Party/Tables/prizes");
  EXPECT_EQ(prizes ? prizes->Text() : "none", "[1]");

  // The bundle's name changes with its contents, so that players download it again.
  Write("content/Activities/Party/Tables/prizes.json", "[1, 2]");
  ASSERT_TRUE(Build()) << Read("said");
  auto second = ResourcesOfTheEvent(server);
  ASSERT_EQ(second.size(), 1u);
  EXPECT_NE(first, second);
}

TEST_F(Bundler, RebuildsCopiesWhenTheirOriginalChanges) {
  Write("content/Prefabs/UI/First/Box.xml", "<Node/>");
  Write("content/Prefabs/UI/Second/all.like", "Prefabs/UI/First hue=\"red\"");
  ASSERT_TRUE(Build()) << Read("said");
  const std::string before = Read("assetpack/prefabs/ui/second.ab");
  ASSERT_FALSE(before.empty());
  Write("content/Prefabs/UI/First/Box.xml", "<Node name=\"{hue:blue}\"/>");
  ASSERT_TRUE(Build()) << Read("said");
  EXPECT_NE(Read("assetpack/prefabs/ui/second.ab"), before);
}

TEST_F(Bundler, RefusesInvalidContentFiles) {
  struct {
    const char *file, *text, *fault;
  } cases[] = {
      {"Activities/My_Party/a.json", "[]", "event folders can't have '_' in their names"},
      {"Prefabs/Hd/a.xml", "<Node/>", "only atlases can have folders named 'hd' and 'sd'"},
      {"Configs/a.json", "[", "Configs"},
      {"Configs/a.exe", "", "unknown file type"},
  };
  for (auto& c : cases) {
    Write(std::string("content/") + c.file, c.text);
    EXPECT_FALSE(Build());
    EXPECT_NE(Read("said").find(c.fault), std::string::npos) << Read("said");
    std::filesystem::remove_all(folder_ + "/content");
  }
}
