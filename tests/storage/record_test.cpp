/*
 * Checks how stored records are read, written, changed and counted. Assignments and container
 * calls report to the global storageChanges, whose version the Changes helper compares before and
 * after a call, while a few tests reset it to look at its flags. Text and Read take a record to
 * JSON and back through its list of fields. The container tests also fix what may happen to
 * entries while a loop walks over them.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <sstream>

#include "storage/activity.h"
#include "storage/common.h"
#include "storage/currency.h"
#include "storage/event_collections.h"
#include "storage/event_games.h"
#include "storage/event_record.h"
#include "storage/root.h"

using namespace engine;

namespace {

template <class T>
std::string Text(const T& record) {
  JsonWriter out;
  WriteFields(&record, FieldsOf<T>(), out);
  return std::string(out.Text());
}
// Fields that the text doesn't name keep their values, so this can also apply a partial record.
template <class T>
void Read(T& record, std::string text) {
  JsonReader in(std::move(text));
  ReadFields(&record, FieldsOf<T>(), in);
  EXPECT_EQ(in.Error(), "");
}
// Returns how many changes the call has counted.
template <class F>
uint64_t Changes(F call) {
  // Takes a difference instead of resetting the global, so the flags that were set before stay
  // visible to the test.
  uint64_t before = storageChanges.localVersion;
  call();
  return storageChanges.localVersion - before;
}

TEST(Records, FullSaveIsReadAndWrittenUnchanged) {
  std::ifstream file("tests/storage/full_save.json");
  std::string text{std::istreambuf_iterator<char>(file), {}};
  // Records are written without line breaks, so the file may be split into lines for easier
  // reading.
  std::erase(text, '\n');
  // A file that can't be opened gives an empty text, which this stops here.
  ASSERT_GT(text.size(), 40000u);
  auto roots = NewRoots();
  // Loading a save must not look like a change, or each start of the game would cause another
  // save.
  EXPECT_EQ(Changes([&] {
              JsonReader in(text);
              ReadRoots(roots, in);
              EXPECT_EQ(in.Error(), "");
            }),
            0u);
  JsonWriter out;
  WriteRoots(roots, out);
  const std::string_view saved = out.Text();
  const auto same = size_t(std::ranges::mismatch(text, saved).in1 - text.begin());
  // Shows some text before the first difference: at 500 it starts from 440, at 25 from 0, as an
  // unsigned 25 - 60 would wrap around. The start can't lie past the end of either text, where
  // substr would throw.
  const size_t from = same < 60 ? 0 : same - 60;
  EXPECT_TRUE(text == saved) << "A new value? Add it to full_save.json.\n"
                             << text.substr(from, 100) << "\n"
                             << saved.substr(from, 100);
}

TEST(Records, CountOnlyRealChanges) {
  auto common = New<StorageCommon>();
  storageChanges = {};
  // The id is 0 already, and assigning an equal value isn't a change.
  common->playerId = 0;
  EXPECT_EQ(storageChanges.localVersion, 0u);
  common->name = "Ada";
  EXPECT_EQ(storageChanges.localVersion, 1u);
  EXPECT_FALSE(storageChanges.syncForce);
  common->playerId = 5;
  EXPECT_TRUE(storageChanges.syncForce);
  EXPECT_FALSE(storageChanges.syncForceRemote);
  common->extensions.Set("k", "v");
  EXPECT_TRUE(storageChanges.syncForceRemote);
  EXPECT_EQ(Changes([&] { common->extensions.Set("k", "v"); }), 0u);

  common->marketing.campaignGroup = 7;
  Clear(*common);
  EXPECT_EQ(common->marketing.campaignGroup, 0);
  // Plain fields count only if their value differs, but a container counts each Clear, even when
  // it is empty already.
  EXPECT_EQ(Changes([&] { Clear(*common); }), 4u) << "one change for each container";
}

TEST(Records, DictionariesKeepTheOrderOfInsertion) {
  StorageDictionary<int32_t, std::string> map;
  std::vector<int32_t> keys;
  for (int32_t i = 0; i < 300; ++i) {
    // 7919 shares no factor with 1000, so these 300 keys are all different, in mixed order, and
    // lie between -500 and 499. They can't meet the keys from 2000 up that are added below.
    int32_t key = (i * 7919) % 1000 - 500;
    map.Add(key, std::to_string(key));
    keys.push_back(key);
    if (i % 3 == 2) {
      // Takes an entry out of the middle: at i = 2 it is the second of three.
      EXPECT_TRUE(map.Remove(keys[size_t(i / 2)]));
      keys.erase(keys.begin() + i / 2);
      // On even i a lookup comes between the removal and the next insertion, on odd i the
      // insertion follows directly, so both orders are tried.
      i % 2 ? void() : (void)map.ContainsKey(-1000);
      map.Add(2000 + i, "");
      keys.push_back(2000 + i);
    }
  }
  std::vector<int32_t> walked;
  for (auto [key, value] : map) {
    walked.push_back(key);
    EXPECT_EQ(map[key], value);
  }
  EXPECT_EQ(walked, keys);

  EXPECT_EQ(Changes([&] { EXPECT_ANY_THROW(map.Add(keys[0], "")); }), 0u);
  // A removal that finds nothing still counts as a change, whereas an Add that throws doesn't.
  EXPECT_EQ(Changes([&] { EXPECT_FALSE(map.Remove(-7777)); }), 1u);
  EXPECT_ANY_THROW(map[-7777]);
  EXPECT_EQ(map.Get(-7777, "none"), "none");
}

TEST(Records, ContainersCanBeClearedDuringALoop) {
  StorageActivity activity;
  for (auto key : {"a", "b", "c"}) activity.goldenPass.Add(key, New<StorageActivityGoldenPass>());
  int seen = 0;
  for (auto [key, pass] : activity.goldenPass) {
    ++seen;
    activity.goldenPass.Clear();
    // The loop's reference doesn't keep the record alive: it turns empty once the dictionary drops
    // the entry. Code that clears a container in a loop must not use the entry afterwards.
    EXPECT_FALSE(pass);
  }
  EXPECT_EQ(seen, 1);
}

TEST(Records, RemovingEntriesDuringALoopSkipsNoOthers) {
  StorageDictionary<int32_t, int32_t> map;
  StorageList<int32_t> list;
  for (int32_t i = 0; i < 10; ++i) map.Set(i, i), list.Add(i);
  std::vector<int32_t> seen;
  for (auto [key, value] : map) {
    seen.push_back(key);
    // Removing the current entry must not move the walk: after 0 goes, a plain index would step
    // from 0 straight to 2.
    if (key % 3 == 0) map.Remove(key);
    // Takes away one entry that was already visited and one still to come. 5 must not appear, and
    // 6 must not be skipped.
    if (key == 4) map.Remove(1), map.Remove(5);
  }
  EXPECT_EQ(seen, (std::vector<int32_t>{0, 1, 2, 3, 4, 6, 7, 8, 9}));
  seen.clear();
  for (int32_t item : list) {
    seen.push_back(item);
    // Removes 0 to 4, both behind and ahead of the loop, which has to go on with 5.
    if (item == 2) list.RemoveAll([](int32_t i) { return i < 5; });
  }
  EXPECT_EQ(seen, (std::vector<int32_t>{0, 1, 2, 5, 6, 7, 8, 9}));
  // The loop has left 2, 4, 7 and 8, of which 7 and 8 go now.
  EXPECT_EQ(map.RemoveAll([](int32_t key, int32_t) { return key > 4; }), 2);
  EXPECT_EQ(map.Count(), 2u);
  EXPECT_TRUE(map.ContainsKey(4));
}

TEST(Records, ListsCountEachOperationOnce) {
  StorageList<int32_t> list;
  EXPECT_EQ(Changes([&] { list.AddRange({3, 1, 2, 3, 4}); }), 1u);
  EXPECT_EQ(Changes([&] { list.Sort([](int a, int b) { return a < b; }); }), 1u);
  EXPECT_EQ(Changes([&] { EXPECT_EQ(list.RemoveAll([](int v) { return v == 3; }), 2); }), 1u);
  // As with dictionaries, a removal that finds nothing is counted.
  EXPECT_EQ(Changes([&] { EXPECT_FALSE(list.Remove(99)); }), 1u);
  // The list is 1, 2, 4 by now, so two items from index 2 would reach past its end. Nothing may be
  // removed or counted then.
  EXPECT_EQ(Changes([&] { EXPECT_ANY_THROW(list.RemoveRange(2, 2)); }), 0u);
  EXPECT_EQ(Changes([&] { EXPECT_ANY_THROW(list.RemoveAt(3)); }), 0u);
  EXPECT_EQ(Changes([&] { list.Set(0, 1); }), 0u);
  list.Insert(1, 7);
  list.Reverse();
  std::vector<int32_t> left;
  for (int v : list) left.push_back(v);
  EXPECT_EQ(left, (std::vector<int32_t>{4, 2, 7, 1}));
}

TEST(Records, ReadingReplacesEntriesAndKeepsMissingFields) {
  auto currency = New<StorageCurrency>();
  currency->userResourceDic.Add(201, New<StorageSafeCount>())->SetValue(50);
  currency->maxEnergy = 3;
  Ref<StorageSafeCount> coins = currency->userResourceDic[201];
  Read(*currency, Text(*currency));
  // Reading makes new entries even for keys that exist, so references taken before a load are
  // empty afterwards and have to be fetched again.
  EXPECT_FALSE(coins);
  EXPECT_EQ(currency->userResourceDic[201]->GetValue(), 50);
  // A null leaves a plain field as it was and makes no dictionary entry. Unknown names such as
  // "later" are skipped without an error, and entry 201 goes because the text doesn't list it.
  Read(*currency, R"({"energy":4,"maxEnergy":null,"userResourceDic":{"202":null},"later":[1,{}]})");
  EXPECT_EQ(currency->maxEnergy, 3);
  EXPECT_EQ(currency->energy, 4);
  EXPECT_EQ(currency->userResourceDic.Count(), 0u);
}

TEST(EventRecord, KeepsRecordsOfEventsThatRunTogether) {
  StorageActivity activity;
  std::vector<std::string> listed{"1", "2"};
  auto isListed = [&](std::string_view id) { return std::ranges::find(listed, id) != listed.end(); };
  auto pass = [&](std::string_view id) {
    // The last argument fills in a record only when it is first made. Otherwise the second call
    // for "1" would set its 8 back to 1.
    return EventRecord(activity.smashEgg, id, isListed, [](StorageActivitySmashEgg& r) { r.hammerCount = 1; });
  };
  pass("1")->hammerCount = 8;
  pass("2");
  EXPECT_EQ(pass("1")->hammerCount, 8);
  EXPECT_EQ(pass("2")->hammerCount, 1);
  listed = {"2", "3"};
  // Making a record drops those whose events are no longer listed: 1 goes, 2 stays, 3 is new.
  pass("3");
  EXPECT_FALSE(activity.smashEgg.ContainsKey("Activity_1"));
  EXPECT_EQ(activity.smashEgg.Count(), 2u);
  listed = {};
  pass("");
  EXPECT_EQ(activity.smashEgg.Count(), 3u) << "an event without an id removes no records";
}

TEST(SafeCount, ReadsBackEveryCount) {
  StorageSafeCount count;
  // Beyond 16777216, which is 2 to the 24th, a float can't hold each whole number, so the
  // neighbours of that value show a loss of precision. Negative counts read back as 0.
  for (int32_t v : {0, 1, 7, 100, 16777215, 16777216, 16777217, 123456789, 2147483647, -5})
    for (int i = 0; i < 20; ++i) {
      // Setting the same count again does nothing, so another value goes first to make each round
      // store it anew.
      count.SetValue(v == 0 ? 1 : 0);
      count.SetValue(v);
      ASSERT_EQ(count.GetValue(), std::max(v, 0));
    }
  count.SetValue(10);
  storageChanges = {};
  count.SetValue(10);
  EXPECT_EQ(storageChanges.localVersion, 0u);
  count.SetValue(11);
  EXPECT_EQ(storageChanges.localVersion, 1u);
  EXPECT_TRUE(storageChanges.syncForce);
  Read(count, R"({"_vc0":0.3125,"_vc1":0})");
  EXPECT_EQ(count.GetValue(), 2) << "halves are rounded to the even number";
  Clear(count);
  // Clear doesn't reset a count, unlike the plain fields of other records.
  EXPECT_EQ(count.GetValue(), 2);
}

}  // namespace
