#include <benchmark/benchmark.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/data/preferences.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "storage/decoration.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "test_services.h"

using engine::New;

namespace {

// A save with every record filled and 2,000 entries more in its containers.
struct FullSave {
  std::filesystem::path folder = std::filesystem::temp_directory_path() / ("storage_bench" + std::to_string(getpid()));
  StorageManager store;
  FullSave() {
    std::filesystem::create_directories(folder);
    engine::SetLogSink([](std::string_view, bool) {});
    engine::Preferences::Open(folder / "preferences");
    store.Use(New<TestServices>());
    store.Init(NewRoots());
    std::ifstream file("tests/storage/full_save.json");
    store.FromJson({std::istreambuf_iterator<char>(file), {}});
    auto world = store.GetStorage<StorageDecoration>().worldMap.Add(1, New<StorageWorld>());
    for (int stage = 0; stage < 20; ++stage) {
      auto area = world->areasData.Add(stage, New<StorageArea>());
      auto nodes = area->stagesData.Add(1, New<StorageStage>());
      for (int node = 0; node < 100; ++node) nodes->nodesData.Add(node, New<StorageNode>())->id = node;
    }
  }
  ~FullSave() {
    engine::Preferences::Open("");
    std::filesystem::remove_all(folder);
  }
};

void SaveWritten(benchmark::State& state) {
  FullSave save;
  for (auto _ : state) benchmark::DoNotOptimize(save.store.SaveToLocal());
}
BENCHMARK(SaveWritten)->Unit(benchmark::kMillisecond);

void SaveRead(benchmark::State& state) {
  FullSave save;
  save.store.SaveToLocal();
  for (auto _ : state) {
    save.store.ReadFromLocal();
    engine::Bury();
  }
}
BENCHMARK(SaveRead)->Unit(benchmark::kMillisecond);

void FieldChanged(benchmark::State& state) {
  StorageTMatch match;
  int32_t value = 0;
  for (auto _ : state) {
    match.mainLevelFailCnt = ++value;
    benchmark::DoNotOptimize(match);
  }
}
BENCHMARK(FieldChanged);
void PlainFieldChanged(benchmark::State& state) {
  struct {
    int32_t value = 0;
    uint64_t version = 0;
  } plain;
  int32_t value = 0;
  for (auto _ : state) {
    if (plain.value != ++value) plain.value = value, ++plain.version;
    benchmark::DoNotOptimize(plain);
  }
}
BENCHMARK(PlainFieldChanged);

// 100,000 fields: rows of ten.
struct Ten : StorageBase {
  Stored<int32_t> a{1}, b{-22222}, c{333333333};
  Stored<uint64_t> d{1700000000000}, e;
  Stored<int64_t> f{-5};
  Stored<bool> g, h{true};
  Stored<float> i{0.1f};
  Stored<std::string> j{"a short text"};
};
struct TenThousand : StorageBase {
  StorageList<Ten> rows;
};
std::string Text(const TenThousand& all) {
  engine::JsonWriter out;
  engine::WriteFields(&all, engine::FieldsOf<TenThousand>(), out);
  return std::string(out.Text());
}
void FieldsWritten(benchmark::State& state) {
  TenThousand all;
  for (int i = 0; i < 10000; ++i) all.rows.Add(New<Ten>());
  for (auto _ : state) benchmark::DoNotOptimize(Text(all));
}
BENCHMARK(FieldsWritten)->Unit(benchmark::kMillisecond);
void FieldsRead(benchmark::State& state) {
  TenThousand all;
  for (int i = 0; i < 10000; ++i) all.rows.Add(New<Ten>());
  std::string text = Text(all);
  for (auto _ : state) {
    engine::JsonReader in(text);
    engine::ReadFields(&all, engine::FieldsOf<TenThousand>(), in);
    state.PauseTiming();
    engine::Bury();
    state.ResumeTiming();
  }
}
BENCHMARK(FieldsRead)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
