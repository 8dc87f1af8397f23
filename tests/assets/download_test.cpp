#include "download_fixture.h"

#include "core/device/sdk_events.h"
#include "core/subjects.h"
#include "engine/data/text.h"
#include "tests/engine/net/loopback_server.h"

using namespace engine;

namespace {

TEST_F(Downloads, FilesArriveInOrderAndIntact) {
  manager().SetMaxDownloadsCount(1);
  std::vector<DownloadManager::Info> asked;
  for (int i = 0; i < 5; ++i) {
    std::string name = "prefabs/ui/" + std::to_string(i) + ".ab";
    asked.push_back(Ask(name, Put(name, Noise(30000, uint32_t(i)))));
  }
  ASSERT_TRUE(ended_.empty());
  ASSERT_TRUE(Ended(5));
  for (size_t i = 0; i < 5; ++i) {
    EXPECT_EQ(ended_[i], asked[i].get());
    EXPECT_EQ(asked[i]->result, DownloadResult::Success);
    EXPECT_EQ(asked[i]->downloadedSize, 30000);
    EXPECT_EQ(Have(asked[i]->fileName), Noise(30000, uint32_t(i)));
    EXPECT_FALSE(FileExists(asked[i]->tempPath));
  }
}

TEST_F(Downloads, ReadPathAndDigestFromTheFileName) {
  std::string bytes = Noise(100), whole = "shop_icons_v7_" + Md5(bytes) + ".ab";
  Write("server/android/activities/" + whole, bytes);
  auto info = manager().DownloadInSeconds("12", whole, ActivityResType::Activity);
  EXPECT_TRUE(RunUntil([&] { return info->isFinished; }));
  EXPECT_EQ(info->fileName, "shop/icons.ab");
  EXPECT_EQ(Have("shop/icons.ab"), bytes);
  for (auto [name, type] : {std::pair("shop.ab", ActivityResType::Activity),
                            {"x", ActivityResType::Bundle},
                            {whole.c_str(), ActivityResType::Non},
                            {".._.._x_1_2.ab", ActivityResType::Bundle}}) {
    auto refused = manager().DownloadInSeconds("12", name, type);
    EXPECT_TRUE(RunUntil([&] { return refused->isFinished; })) << name;
    EXPECT_EQ(refused->result, DownloadResult::Failed) << name;
  }
}

TEST_F(Downloads, ContinueAfterTheConnectionBreaks) {
  const std::string bytes = Noise(50000);
  LoopbackServer server([&](const std::string& request) {
    auto range = request.find("bytes=");
    std::string rest = bytes.substr(range == request.npos ? 0 : std::stoul(request.substr(range + 6)));
    std::string answer = Format("HTTP/1.1 206 Partial Content\r\nContent-Length: {0}\r\n\r\n", rest.size());
    return range == request.npos ? answer : answer + rest.substr(0, 10240);
  });
  ConfigurationController::Instance().Res_Server_URL_Beta = server.Address("/");
  Ask("big.ab", Md5(bytes));
  ASSERT_TRUE(Ended(1));
  EXPECT_EQ(ended_[0]->result, DownloadResult::Success);
  EXPECT_TRUE(Have("big.ab") == bytes);
  EXPECT_EQ(Begins(), (std::vector<std::string>{"0", "10240", "20480", "30720", "40960"}))
      << "attempts that make progress don't count as failures";
}

// Proxies that inspect the traffic send files like this, too. The game can't start without its files.
TEST_F(Downloads, SupportChunkedAnswersOfUnknownLength) {
  const std::string bytes = Noise(50000);
  LoopbackServer server([&](const std::string& request) {
    const std::string head = "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n";
    return request.starts_with("HEAD") ? head : head + "c350\r\n" + bytes + "\r\n0\r\n\r\n";
  });
  ConfigurationController::Instance().Res_Server_URL_Beta = server.Address("/");
  float progress = 0;
  auto info = Ask("big.ab", Md5(bytes));
  info->onProgressChange = {&manager(), [&](int32_t, int32_t) { progress = info->currProgress; }};
  ASSERT_TRUE(Ended(1));
  EXPECT_GT(progress, 0) << "progress is reported even if the size is unknown";
  EXPECT_EQ(ended_[0]->result, DownloadResult::Success);
  EXPECT_TRUE(Have("big.ab") == bytes);
}

// If each waiting file made its own attempts, the player would have to wait for half an hour.
TEST_F(Downloads, UnreachableServerEndsAllWaitingDownloads) {
  LoseServer();
  manager().SetMaxDownloadsCount(1);
  for (int i = 0; i < 5; ++i) Ask(Format("{0}.ab", i), Md5("x"));
  EXPECT_TRUE(Ended(5));
  for (auto* info : ended_) EXPECT_EQ(info->result, DownloadResult::ServerUnreachable);
  EXPECT_EQ(std::count_if(steps_.begin(), steps_.end(), [](auto& step) { return step.first == 9; }), 4);
}

// What an earlier run of the game may have left: half of this file, half of another one, all of it, or more than that.
TEST_F(Downloads, ContinueOrReplacePartialFilesOfTheLastRun) {
  std::string bytes = Noise(50000);
  struct Case {
    std::string there;
    std::vector<std::string> begins;
  };
  int n = 0;
  for (auto& [there, begins] : std::vector<Case>{{bytes.substr(0, 20000), {"20000"}},
                                                 {Noise(20000, 7), {"20000", "0"}},
                                                 {bytes, {"50000", "0"}},
                                                 {Noise(60000), {"60000", "0"}}}) {
    std::string name = std::to_string(++n) + ".ab";
    ReplaceFile(Here(name) + ".temp", there);
    steps_.clear();
    ended_.clear();
    auto info = Ask(name, Put(name, bytes));
    ASSERT_TRUE(Ended(1));
    EXPECT_EQ(info->result, DownloadResult::Success) << n;
    EXPECT_TRUE(Have(name) == bytes) << n;
    EXPECT_EQ(Begins(), begins) << n;
  }
}

TEST_F(Downloads, FailAfterFourAttemptsAndKeepTheOldFile) {
  struct Case {
    const char* name;
    std::string md5;
    DownloadResult result;
  };
  std::string md5 = Put("wrong.ab", Noise(100));
  for (auto& [name, digest, result] : std::vector<Case>{{"wrong.ab", Md5("another"), DownloadResult::Md5Error},
                                                        {"missing.ab", md5, DownloadResult::Failed},
                                                        {"gone.ab", md5, DownloadResult::ServerUnreachable}}) {
    if (result == DownloadResult::ServerUnreachable) LoseServer();
    ReplaceFile(Here(name), "old");
    steps_.clear();
    ended_.clear();
    auto info = Ask(name, digest);
    ASSERT_TRUE(Ended(1));
    EXPECT_EQ(info->result, result) << name;
    EXPECT_EQ(info->retry, 0);
    EXPECT_EQ(std::count_if(steps_.begin(), steps_.end(), [](auto& step) { return step.first == 9; }), 4);
    EXPECT_EQ(Have(name), "old");
    EXPECT_FALSE(FileExists(info->tempPath));
  }
}

TEST_F(Downloads, ReportAFullDisk) {
  std::vector<std::string> stages;
  Subject<SDKEvents::DownloadFileEvent>::Handler hear{
      this, [&](const SDKEvents::DownloadFileEvent& event) { stages.push_back(event.stage); }};
  EventManager::Instance().Of<SDKEvents::DownloadFileEvent>().Subscribe(hear);
  MakeFolder(FilePathTools::platformDownloadPath());
  std::filesystem::create_symlink("/dev/full", Here("full.ab.temp"));
  auto info = Ask("full.ab", Put("full.ab", Noise(100000)));
  ASSERT_TRUE(Ended(1));
  EXPECT_EQ(info->result, DownloadResult::Failed);
  EXPECT_EQ(stages, std::vector<std::string>(4, "DiskFullException"));
}

TEST_F(Downloads, NamesThatLeaveTheFolderAreRefused) {
  for (const char* name : {"../out.ab", "a/../../out.ab", "/tmp/out.ab", "..\\out.ab", ""}) {
    ended_.clear();
    auto info = Ask(name, Put("out.ab", "x"));
    ASSERT_TRUE(Ended(1));
    EXPECT_EQ(info->result, DownloadResult::Failed) << name;
  }
  EXPECT_EQ(OnDevice(), "");
  EXPECT_FALSE(FileExists(folder_ + "/device/DownLoad/out.ab"));
}

TEST_F(Downloads, ReportEachAbortOnceAndNotImmediately) {
  manager().SetMaxDownloadsCount(2);
  std::string md5 = Put("big.ab", Noise(50000));
  std::string small = Put("small.ab", "small");
  // Aborted while the server is asked for the size.
  auto head = Ask("big.ab", md5);
  Step(0);
  manager().AbortDownloadTask("big.ab");
  EXPECT_TRUE(ended_.empty());
  ASSERT_TRUE(Ended(1));
  EXPECT_EQ(head->result, DownloadResult::ForceAbort);

  // One file is being downloaded, one is just beginning, and two are waiting. The last one is requested again while all
  // of them are aborted.
  onStep_ = [this](int32_t step) {
    if (step == 14) server_.Freeze(true);
  };
  Ask("big.ab", md5);
  ASSERT_TRUE(RunUntil([&] { return !Begins().empty(); }));
  Ask("begins.ab", md5);
  Step(0);
  Ask("waits.ab", md5);
  auto waits = Ask("small.ab", small);
  manager().AbortAllDownloadTask();
  EXPECT_EQ(ended_.size(), 1u);
  onStep_ = nullptr;
  server_.Freeze(false);
  auto again = Ask("small.ab", small);
  ASSERT_TRUE(Ended(6));
  EXPECT_EQ(std::count_if(ended_.begin(), ended_.end(), [](auto i) { return i->result == DownloadResult::ForceAbort; }),
            5);
  EXPECT_EQ(waits->result, DownloadResult::ForceAbort);
  EXPECT_EQ(again->result, DownloadResult::Success);
  EXPECT_FALSE(FileExists(Here("big.ab")));
}

TEST_F(Downloads, ReportTheSameFileToEveryCaller) {
  std::string md5 = Put("a.ab", Noise(100));
  Ask("a.ab", md5), Ask("a.ab", md5), Ask("a.ab", Md5("another"));
  ASSERT_TRUE(Ended(3));
  EXPECT_EQ(Begins().size(), 5u);  // one for the first two, four for the last
  EXPECT_EQ(ended_[1]->result, DownloadResult::Success);
  EXPECT_EQ(ended_[2]->result, DownloadResult::Md5Error);
  EXPECT_EQ(Have("a.ab"), Noise(100));
}

TEST_F(Downloads, CopyBundlesFromTheApp) {
  std::string from = folder_ + "/app", to = folder_ + "/here";
  ReplaceFile(from + "/ui/a.ab", "a");
  ReplaceFile(from + "/b.ab", "b");
  ReplaceFile(to + "/old.ab", "old");
  std::vector<std::string> missing;
  int told = 0;
  auto copy = [&](std::vector<std::string> names, bool clear) {
    missing.clear();
    manager().CopyBundleToDownloadFolder(from, to, std::move(names),
                                         {this,
                                          [&](std::vector<DownloadManager::CopyFailure> failures) {
                                            ++told;
                                            for (auto& f : failures) missing.push_back(f.bundle);
                                          }},
                                         clear);
    int before = told;
    return RunUntil([&] { return told > before; });
  };
  EXPECT_TRUE(copy({}, false));
  EXPECT_TRUE(FileExists(to + "/old.ab"));
  EXPECT_TRUE(copy({"ui/a", "c", "b"}, true));
  EXPECT_EQ(missing, std::vector<std::string>{"c"});
  EXPECT_EQ(ListFiles(to, true), (std::vector<std::string>{"b.ab", "ui/a.ab"}));
  EXPECT_EQ(told, 2);
}

TEST_F(Downloads, FindMissingAndOutdatedFiles) {
  ReplaceFile(Here("same.ab"), "same");
  ReplaceFile(Here("other.ab"), "old");
  auto outdated = DownloadManager::FiterUpdateFiles(
      {{"same.ab", " " + Md5("same") + "\n"}, {"other.ab", Md5("new")}, {"missing.ab", Md5("x")}});
  EXPECT_EQ(outdated, (DownloadManager::Files{{"other.ab", Md5("new")}, {"missing.ab", Md5("x")}}));
}

}  // namespace
