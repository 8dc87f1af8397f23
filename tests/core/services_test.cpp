#include <gtest/gtest.h>
#include <atomic>

#include <filesystem>
#include <thread>

#include "core/device/device_helper.h"
#include "core/file_cache/network_file_io_manager.h"
#include "core/reserved/async.h"
#include "core/reserved/async_task_manager.h"
#include "core/reserved/collections.h"
#include "core/reserved/device_helper.h"
#include "core/reserved/object_pool.h"
#include "core/table_manager.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "engine/scene/asset.h"
#include "tests/engine/net/loopback_server.h"

using namespace engine;

namespace {

template <class F>
bool StepUntil(F done) {
  for (int i = 0; i < 2000 && !done(); ++i) {
    Step(0.01);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return done();
}

TEST(Async, DeliversResultsOnTheMainThread) {
  const auto here = std::this_thread::get_id();
  int result = 0;
  std::string counted;
  auto sink = SetLogSink([](std::string_view, bool) {});
  Async::Run([here] { return std::this_thread::get_id() == here ? 0 : 42; })->ContinueInMainThread([&](int r) {
    result = std::this_thread::get_id() == here ? r : -1;
  });
  bool afterFault = false;
  Async::Run([]() -> int { throw std::runtime_error("broken"); })->ContinueInMainThread([&](int) {
    afterFault = true;
  });
  std::atomic<int> runs = 0;
  auto loop = Async::RunInBackground("loop", 1, [&runs] { return int(++runs); });
  EXPECT_EQ(loop, Async::RunInBackground("loop", 50, [] { return 0; }));
  EXPECT_THROW(Async::RunInBackground("loop", 50, [] {}), std::logic_error);
  bool told = false;
  Async::Run([] { return 1; })->ContinueInMainThread([&] { told = true; });
  StepUntil([&] { return result != 0; });
  loop->ContinueInMainThread([&](int r) { counted += char('0' + r % 10); });
  StepUntil([&] { return counted.size() >= 5 && told; });
  ThreadDispatcher::Reset();
  SetLogSink(sink);
  const int stoppedAt = runs;
  std::this_thread::sleep_for(std::chrono::milliseconds(20));
  EXPECT_EQ(runs, stoppedAt);
  EXPECT_EQ(result, 42);
  EXPECT_TRUE(told);
  EXPECT_FALSE(afterFault);
  EXPECT_EQ(counted.substr(0, 5), "12345");
}

TEST(Async, ContinuationCanReplaceItself) {
  std::string heard;
  std::atomic<int> runs = 0;
  auto loop = Async::RunInBackground("loop", 1, [&runs] { return int(++runs); });
  loop->ContinueInMainThread([&, first = std::string("the first of many, ")](int) {
    loop->ContinueInMainThread([&, times = 0](int) mutable { heard += std::to_string(++times) + " "; });
    heard += first;
  });
  EXPECT_TRUE(StepUntil([&] { return heard.starts_with("the first of many, 1 2 "); })) << heard;
  ThreadDispatcher::Reset();
}

struct Piece : AsyncWork {
  static inline std::atomic<int> begun = 0;
  std::string& diary;
  int number;
  Piece(std::string& d, int n) : diary(d), number(n) {}
  void Execute() override {
    begun = number;
    begun.notify_all();
    if (number == 2) throw std::runtime_error("broken");
  }
  void OnFinish() override { diary += std::to_string(number) + (exception ? "!" : "") + "@" + At() + " "; }
  static std::string At() { return std::to_string(Time().frame); }
};
TEST(Async, WorkerThreadReturnsOneFinishedTaskPerFrame) {
  std::string diary;
  auto& manager = AsyncTaskManager::Instance();
  constexpr int kPieces = 4;
  for (int i = 1; i <= kPieces; ++i) manager.AddTask(std::make_unique<Piece>(diary, i));
  for (int now = Piece::begun; now < kPieces; now = Piece::begun) Piece::begun.wait(now);
  manager.StopThread();  // after the last one
  auto first = Time().frame;
  for (int i = 0; i < kPieces; ++i) Step(0.01);
  EXPECT_EQ(diary, Format("1@{0} 2!@{1} 3@{2} 4@{3} ", first + 1, first + 2, first + 3, first + 4));
}

struct Asker : Object {
  std::string heard;
  void OnFile(bool good, FileBytes bytes, int32_t status) {
    heard += (good ? "+" : "-") + std::to_string(status) + *bytes + " ";
  }
};
TEST(FileCache, DownloadsEachFileOnceAndDoesNotCacheErrors) {
  const std::string folder = std::filesystem::temp_directory_path() / "game_file_cache_test";
  std::filesystem::remove_all(folder);
  Platform::Get().dataFolder = folder;
  int served = 0, unchanged = 0;
  LoopbackServer server([&](const std::string& request) -> std::string {
    ++served;
    if (request.starts_with("GET /missing")) return "HTTP/1.1 404 Not Found\r\nContent-Length: 5\r\n\r\nsorry";
    if (request.find("If-None-Match: \"v1\"") != std::string::npos)
      return ++unchanged, "HTTP/1.1 304 Not Modified\r\n\r\n";
    return "HTTP/1.1 200 OK\r\nETag: \"v1\"\r\nContent-Length: 7\r\n\r\npicture";
  });
  auto& files = NetworkFileIOManager::Instance();
  auto asker = New<Asker>();
  NetworkFileIOManager::Response tell{asker.get(), &Asker::OnFile};
  const std::string good = server.Address("/good"), missing = server.Address("/missing");
  EXPECT_FALSE(files.GetFileBytesWithUrl(good, tell));
  EXPECT_FALSE(files.GetFileBytesWithUrl(good, tell));
  StepUntil([&] { return !asker->heard.empty(); });
  EXPECT_EQ(asker->heard, "+200picture +200picture ");
  EXPECT_TRUE(files.GetFileBytesWithUrl(good, tell));
  EXPECT_EQ(asker->heard, "+200picture +200picture +0picture ");
  EXPECT_EQ(served, 1);

  for (int i = 0; i < 2; ++i) {
    asker->heard.clear();
    files.GetFileBytesWithUrl(missing, tell);
    StepUntil([&] { return !asker->heard.empty(); });
    EXPECT_EQ(asker->heard, "-404sorry ");
  }
  EXPECT_EQ(served, 3);

  // The next run asks the server, which says that nothing has changed.
  FileMemoryCacheManager::Instance().ClearMemoryCache();
  asker->heard.clear();
  files.GetFileBytesWithUrl(good, tell);
  StepUntil([&] { return !asker->heard.empty(); });
  EXPECT_EQ(asker->heard, "+200picture ");
  EXPECT_EQ(unchanged, 1);
  std::filesystem::remove_all(folder);
}

TEST(FileCache, RemovesTheLeastRecentlyUsedFiles) {
  auto& cache = FileMemoryCacheManager::Instance();
  cache.ClearMemoryCache();
  cache.maxMemoryCacheSize = 10, cache.maxSingleFileMemoryCacheSize = 8;
  auto add = [&](const char* key, size_t size) {
    cache.AddDataToMemoryCache(key, std::make_shared<const std::string>(size, 'x'));
  };
  add("a", 4), add("b", 4), add("big", 8);
  EXPECT_EQ(cache.CurrentMemoryCacheSize(), 8);
  EXPECT_TRUE(cache.GetDataFromMemoryCache("a"));
  add("c", 5);
  EXPECT_TRUE(cache.GetDataFromMemoryCache("a"));
  EXPECT_FALSE(cache.GetDataFromMemoryCache("b"));
  EXPECT_EQ(cache.CurrentMemoryCacheSize(), 9);
  add("c", 6);
  EXPECT_EQ(cache.CurrentMemoryCacheSize(), 10);
}

struct TableFestivalTheme {
  int32_t id = 0;
  std::string name;
  int32_t GetID() const { return id; }
};
TEST(TableManager, FindsATableByItsRowType) {
  SetAssetReader([](std::string_view, std::string_view address, std::string& bytes) {
    bytes = "{\"v\": [{\"id\": 1, \"name\": \"spring\"}, {\"id\": 2}, {\"id\": 2, \"name\": \"x\"}]}";
    return EqualNoCase(address, "configs/decoration/festivaltheme");
  });
  auto& tables = TableManager::Instance();
  tables.InitLocation("configs/decoration");
  EXPECT_EQ(tables.GetTable<TableFestivalTheme>().size(), 3u);
  EXPECT_EQ(tables.GetTableByID<TableFestivalTheme>(2)->name, "");
  EXPECT_FALSE(tables.GetTableByID<TableFestivalTheme>(3));
  EXPECT_EQ(TableManager::DeSerialize<TableFestivalTheme>(" [{\"id\": 7}]")[0].id, 7);
  EXPECT_TRUE(tables.GetTable<TableFestivalTheme>("configs/other").empty());
  SetAssetReader(nullptr);
}

TEST(DeviceHelper, ReadsTheSystemsVersion) {
  auto& device = Platform::Get();
  struct {
    const char* system;
    int32_t main, second;
  } cases[] = {{"Android OS 13 / API-33 (TP1A)", 33, 0}, {"Linux 16.1.7", 16, 1}, {"", 0, 0}, {"Unknown", 0, 0}};
  for (auto& c : cases) {
    device.system = c.system;
    EXPECT_EQ(DeviceHelper::MainOSVersion(), c.main) << c.system;
    EXPECT_EQ(DeviceHelper::SecondaryOSVersion(), c.second) << c.system;
  }
}
TEST(DeviceHelper, ReturnsTheEnglishNameOfTheLanguage) {
  auto& device = Platform::Get();
  struct {
    const char *code, *name;
  } cases[] = {{"zh_TW", "ChineseTraditional"},
               {"zh-HK", "ChineseTraditional"},
               {"zh", "ChineseSimplified"},
               {"en-GB", "English"},
               {"sv", "Swedish"}};
  for (auto& c : cases) {
    device.language = c.code;
    EXPECT_EQ(DeviceHelper::GetLanguage(), c.name) << c.code;
  }
  device.language = "en";
}

TEST(Collections, ChooseRandomAndWeightedItems) {
  const std::vector<int> five{1, 2, 3, 4, 5};
  auto three = IListExtensions::RandomList(five, 3);
  std::sort(three.begin(), three.end());
  EXPECT_EQ(three.size(), 3u);
  EXPECT_EQ(std::unique(three.begin(), three.end()), three.end());
  EXPECT_EQ(IListExtensions::RandomList(five, 5), five);
  EXPECT_TRUE(IListExtensions::RandomList(five, 0).empty());
  EXPECT_THROW(IListExtensions::Random(std::vector<int>{}), std::out_of_range);
  for (int i = 0; i < 50; ++i)
    EXPECT_NE(IListExtensions::WeightedSelectionIndex(five, 0, [](int n) { return n == 1 ? 0 : 5; }), 0u);
  std::map<int, int> same{{1, 7}, {2, 7}, {3, 7}};
  EXPECT_EQ(DictionaryExtensions::FindKeyByValue(same, 7), 3);
  EXPECT_TRUE(DictionaryExtensions::RemoveByValue(same, 7));
  EXPECT_EQ(same.size(), 2u);
  auto a = five, b = five;
  Algorithm::ShuffleInPlace(a), Algorithm::ShuffleInPlace(b);
  EXPECT_EQ(a, b);
}

TEST(ObjectPool, ReturnsTheNewestAndShrinksToTheOldestHalf) {
  auto& pool = ObjectPool::Get<std::string>();
  EXPECT_EQ(&pool, &ObjectPool::Get<std::string>());
  for (auto text : {"a", "b", "c", "d", "e"}) pool.Free(std::make_unique<std::string>(text));
  EXPECT_EQ(*pool.Alloc(), "e");
  pool.Free(std::make_unique<std::string>("e"));
  ObjectPool::Shrink();
  EXPECT_EQ(pool.Resting(), 2u);
  EXPECT_EQ(*pool.Alloc(), "b");
}

}  // namespace
