/*
 * Measures how long it takes to save and load a large game, to write and read 100,000 fields, and
 * to change a single stored field. Save() and Rows() build their data on first use and share it
 * between benchmarks, so a benchmark has to leave it as full as it found it. The limits are in
 * milliseconds, or a ratio to the same work on plain values.
 */
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/data/preferences.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "storage/decoration.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "test_world.h"
#include "tests/bench.h"

using engine::New;

namespace {

// A save with every record filled and 2,000 entries more in its containers.
struct FullSave {
  // The process id keeps two benchmarks that run at the same time out of each other's files.
  std::filesystem::path folder = std::filesystem::temp_directory_path() / ("storage_bench" + std::to_string(getpid()));
  TestWorld world;
  StorageManager& store = world.store;
  FullSave() {
    std::filesystem::create_directories(folder);
    engine::SetLogSink([](std::string_view, bool) {});
    engine::Preferences::Open(folder / "preferences");
    std::ifstream file("tests/storage/full_save.json");
    store.FromJson({std::istreambuf_iterator<char>(file), {}});
    auto world = store.GetStorage<StorageDecoration>().worldMap.Add(1, New<StorageWorld>());
    // 20 areas with 100 nodes each make the 2,000 entries.
    for (int stage = 0; stage < 20; ++stage) {
      auto area = world->areasData.Add(stage, New<StorageArea>());
      auto nodes = area->stagesData.Add(1, New<StorageStage>());
      for (int node = 0; node < 100; ++node) nodes->nodesData.Add(node, New<StorageNode>())->id = node;
    }
  }
  ~FullSave() {
    // Lets go of the file before its folder is deleted.
    engine::Preferences::Open("");
    std::filesystem::remove_all(folder);
  }
};

FullSave& Save() {
  static FullSave save;
  return save;
}

BENCH(
    full_save_written,
    .ours =
        [](int times) {
          for (int i = 0; i < times; ++i) Save().store.SaveToLocal();
        },
    .mostMs = 3, .times = 20);

BENCH(
    full_save_read,
    .ours =
        [](int times) {
          // Makes sure that there is a save to read, whichever benchmark ran before.
          Save().store.SaveToLocal();
          // Reading replaces the records, so the old ones are freed within the loop. Otherwise
          // they would pile up and their cost would be missing.
          for (int i = 0; i < times; ++i) Save().store.ReadFromLocal(), engine::FreeRetired();
        },
    .mostMs = 10, .times = 20);

BENCH(
    saved_field_changed,
    .ours =
        [](int times) {
          StorageTMatch match;
          // UseResult keeps the compiler from dropping assignments that nobody reads.
          for (int i = 0; i < times; ++i) match.mainLevelFailCnt = i, UseResult(match);
        },
    .bare =
        [](int times) {
          struct {
            int32_t value = 0;
            uint64_t version = 0;
          } plain;
          for (int i = 0; i < times; ++i) {
            // Does by hand what a stored field has to do at least: compare, assign and count the
            // change.
            if (plain.value != i) plain.value = i, ++plain.version;
            UseResult(plain);
          }
        },
    .mostRatio = 4, .times = 100000);

// 100,000 fields: rows of ten.
struct Ten : StorageBase {
  // Types, signs and lengths are mixed, and some fields keep their default, so no single kind of
  // value decides the time.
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
TenThousand& Rows() {
  // Never deleted, so the end of the program doesn't spend time on taking 10,000 rows apart.
  static auto* all = [] {
    auto* made = new TenThousand;
    for (int i = 0; i < 10000; ++i) made->rows.Add(New<Ten>());
    return made;
  }();
  return *all;
}

BENCH(
    fields_written_100000,
    .ours =
        [](int times) {
          for (int i = 0; i < times; ++i) UseResult(Text(Rows()));
        },
    .mostMs = 10, .times = 5);

BENCH(
    fields_read_100000,
    .ours =
        [](int times) {
          // Made only once. Reading it back into Rows() gives the same 10,000 rows, so the writing
          // benchmark isn't affected.
          static const std::string text = Text(Rows());
          for (int i = 0; i < times; ++i) {
            engine::JsonReader in(text);
            engine::ReadFields(&Rows(), engine::FieldsOf<TenThousand>(), in);
            engine::FreeRetired();
          }
        },
    .mostMs = 10, .times = 5);

}  // namespace
