#include "assets/download_batch.h"
#include "assets/grouped_downloader.h"
#include "assets/reserved/grouped_downloads.h"
#include "download_fixture.h"

using namespace engine;
using Code = AssetManager::DownloadResultCode;

namespace {

// The app brought two groups; the server has newer ones.
class Groups : public Downloads {
 protected:
  Groups() {
    Install(Describe("v1", {{"ui/a", "old"}, {"ui/b", "same"}, {"sea/c", "old"}}, true), {});
    Publish(Describe("v2", newest_, true), newest_);
    for (auto [file, text] : {std::pair("ui/a", "old"), {"ui/b", "same"}, {"sea/c", "old"}})
      Write(std::string("device/DownLoad/android/") + file + ".ab", text);
    SetLocalManifest(nullptr);
    EXPECT_EQ(Load(), "yes");
  }
  static AssetManager& assets() { return AssetManager::Instance(); }
  AssetManager::ResultCallBack Hear() {
    return {this, [this](Code code) { codes_.push_back(code); }};
  }
  std::vector<Code> Heard(size_t count) {
    RunUntil([&] { return codes_.size() >= count; });
    Play(1);
    return std::exchange(codes_, {});
  }
  const Bundles newest_{{"ui/a", "new"}, {"ui/b", "same"}, {"ui/d", "added"}, {"sea/c", "new"}};
  std::vector<Code> codes_;
};

TEST_F(Groups, DownloadMissingAndOutdatedFiles) {
  auto task = assets().GetGroupTask("ui");
  EXPECT_EQ(task->WaitFileDict.size(), 2u);
  EXPECT_TRUE(task->CheckFileEmpty());
  assets().DownloadGroup("ui", Hear());
  assets().DownloadGroup("ui", Hear());
  EXPECT_EQ(Heard(2), (std::vector{Code::Downloading, Code::Success}));
  EXPECT_EQ(OnDevice(), "sea/c.ab=old ui/a.ab=new ui/b.ab=same ui/d.ab=added ");
  EXPECT_TRUE(versions().GetUpdateFilesDict("ui").empty());
  assets().DownloadGroup("ui", Hear());
  assets().DownloadGroupList({"ui"}, Hear());  // nothing to do
  EXPECT_EQ(Heard(2), (std::vector{Code::AlreadyDownload, Code::Success}));
}

TEST_F(Groups, ReportOneFailureAndCanBeRetried) {
  DeleteFile(folder_ + "/server/android/v2/sea/c.ab");
  EXPECT_EQ(assets().DownloadGroupList({"ui", "sea"}, Hear()).size(), 2u);
  EXPECT_EQ(Heard(1), std::vector{Code::DownloadError});
  EXPECT_EQ(Have("sea/c.ab"), "old");
  Write("server/android/v2/sea/c.ab", "new");
  assets().DownloadGroup("sea", Hear());
  EXPECT_EQ(Heard(1), std::vector{Code::Success});
  EXPECT_EQ(Have("sea/c.ab"), "new");
}

TEST_F(Groups, DownloaderReportsItsEndOnce) {
  std::vector<bool> ends;
  auto make = [&](const std::vector<AssetGroup>& wanted) {
    auto made = New<Downloader>(wanted);
    made->OnDownloadOverCallback.Add({this, [&](bool good) { ends.push_back(good); }});
    return made;
  };
  auto run = [&](bool cancel) {
    auto downloader = make({{"ui", "UI/D.ab"}, {"sea", "sea/c.ab"}, {"ui", "ui/d.ab"}});
    if (!downloader->NeedDownload()) return false;
    downloader->StartDownload();
    if (cancel) downloader->CancelDownload();
    RunUntil([&] { return !ends.empty(); });
    Play(1);
    return true;
  };
  EXPECT_TRUE(run(true));
  EXPECT_EQ(std::exchange(ends, {}), std::vector{false});
  EXPECT_TRUE(run(false));
  EXPECT_EQ(std::exchange(ends, {}), std::vector{true});
  EXPECT_EQ(OnDevice(), "sea/c.ab=new ui/a.ab=new ui/b.ab=same ui/d.ab=added ");
  EXPECT_FALSE(run(false));
}

TEST_F(Groups, CancellingADownloaderDoesNotAffectOthers) {
  std::map<int, bool> ends;
  Own<Downloader> both[2];
  for (int i = 0; i < 2; ++i) {
    both[i] = New<Downloader>(std::vector<AssetGroup>{{"sea", "sea/c.ab"}});
    both[i]->OnDownloadOverCallback.Add({this, [&ends, i](bool good) { ends[i] = good; }});
    both[i]->StartDownload();
  }
  Step(0);
  both[1]->CancelDownload();
  RunUntil([&] { return ends.size() == 2; });
  EXPECT_EQ(ends, (std::map<int, bool>{{0, true}, {1, false}}));
}

// On a new device, the app's own version list counts only until the login. Pictures may still be downloading then.
TEST_F(Groups, DownloadIsRecordedWithTheRequestedVersion) {
  auto batch = New<DownloadBatch>();
  batch->Start(versions().GetUpdateFilesDict("sea"));
  versions().SetRemoteVersion(Describe("v3", {{"sea/c", "newer"}}, true));
  RunUntil([&] { return batch->Left() == 0; });
  EXPECT_EQ(Have("sea/c.ab"), "new");
  EXPECT_EQ(versions().GetUpdateFiles("sea"), std::vector<std::string>{"sea/c.ab"});
}

struct Listener : DownloadingListener {
  std::string heard;
  void OnDownloadVersionFileFailed() override { heard += "no versions"; }
  void OnDownloadResFailed() override { heard += "failed"; }
  void OnDownloadFinished() override { heard += "finished"; }
  void OnDownloading(float) override {}
};
TEST_F(Groups, DownloadReportsSuccessOrFailureToItsListener) {
  auto files = LevelResVisiter::CheckNeedUpdateFile("sea");
  ASSERT_EQ(files.size(), 1u);
  for (auto expected : {"finished", "failed"}) {
    auto listener = std::make_shared<Listener>();
    DownloadUtils::DownloadRes(listener, files).Detach();
    RunUntil([&] { return !listener->heard.empty(); });
    EXPECT_EQ(listener->heard, expected);
    files[0].md5 = Md5("another");
  }
  EXPECT_EQ(Have("sea/c.ab"), "new");
}

}  // namespace
