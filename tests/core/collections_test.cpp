/*
 * Exercises the container helpers on small fixed inputs, so an expected value shows which of
 * several equal items is chosen and where items are added or taken. The tests share no data. One
 * list, though, has static storage and is filled once by its test, and the pool test relies on
 * lists surviving from one call to the next.
 */
#include <gtest/gtest.h>

#include "core/place_list.h"
#include "core/reserved/collections.h"
#include "core/reserved/containers.h"
#include "core/reserved/letters.h"
#include "core/reserved/pool_utils.h"

namespace {

TEST(Collections, FindSelectAndRemoveItems) {
  using namespace IEnumerableExtensions;
  const std::vector<std::string> names{"a", "b", "b"};
  EXPECT_EQ(IndexOfEx(names, "b"), 1);
  EXPECT_EQ(IndexOfEx(names, "c"), -1);
  EXPECT_EQ(IndexOfEx(names, [](auto& name) { return name > "a"; }), 1);
  EXPECT_TRUE(CheckContains(names, "a"));
  EXPECT_EQ(Select(names, [](auto& name) { return name != "a"; }).size(), 2u);
  EXPECT_EQ(ToHashSet(names).size(), 2u);
  EXPECT_EQ(ToStringEx(std::vector{1, 2}, "ids"), "ids = {\n\t1,\n\t2,\n}");
  std::map<int, int> same{{1, 5}, {2, 5}, {3, 5}};
  // With equal values the highest key is found: 3, not 1. RemoveByValue then erases a single
  // entry, so two of the three remain.
  EXPECT_EQ(DictionaryExtensions::FindKeyByValue(same, 5), 3);
  EXPECT_TRUE(DictionaryExtensions::RemoveByValue(same, 5));
  EXPECT_EQ(same.size(), 2u);
}

TEST(Collections, ShuffleLeavesItemsOutsideTheRangeInPlace) {
  std::vector<int> list{1, 2, 3, 4, 5}, middle;
  // The end index is exclusive: 1 to 4 shuffles indexes 1, 2 and 3. With a uniform shuffle, the
  // chance that one of the three values never reaches index 1 in 50 rounds is about 3 × (2/3)^50,
  // below one in a hundred million.
  for (int i = 0; i < 50; ++i) {
    IListExtensions::Shuffle(list, 1, 4);
    middle.push_back(list[1]);
    EXPECT_TRUE(list[0] == 1 && list[4] == 5);
  }
  EXPECT_EQ(IEnumerableExtensions::ToHashSet(middle), (std::set{2, 3, 4}));
}

constexpr std::string_view kSteps[] = {"first", kOthers, "last"};
constinit PlaceList<int> steps{"steps of a test", kSteps};

TEST(Collections, PlaceListsKeepTheirOrder) {
  // Filled in an unsorted order on purpose. "first" and "last" go to their listed places, while
  // "ant" and "zebra" share the kOthers place and come out by name, not by time of filling.
  steps.Fill("last", 4) && steps.Fill("zebra", 3) && steps.Fill("ant", 2) && steps.Fill("first", 1);
  std::vector<int> order;
  for (auto* step : steps) order.push_back(step->value);
  EXPECT_EQ(order, (std::vector{1, 2, 3, 4}));
  EXPECT_TRUE(PlaceListBase::Faults().empty());
}

TEST(Collections, ListsWorkAsStacksAndQueues) {
  using namespace ListExtension;
  std::vector<int> list;
  // Push and Enqueue both append, giving 1, 2, 3. Pop takes from the back and Dequeue from the
  // front.
  Push(list, 1), Enqueue(list, 2), Push(list, 3);
  EXPECT_EQ(Pop(list), 3);
  EXPECT_EQ(Dequeue(list), 1);
  EXPECT_EQ(Pop(list), 2);
  EXPECT_THROW(Pop(list), std::logic_error);
  EXPECT_THROW(Dequeue(list), std::logic_error);

  SimpleEnumerable<std::string> rows;
  rows.SetData(3);
  EXPECT_EQ(rows.Count(), 3);
  EXPECT_EQ(rows[2], "");
  EXPECT_THROW(rows[3], std::out_of_range);
  rows.SetData(std::vector<std::string>{"one"});
  EXPECT_EQ(rows[0], "one");
  EXPECT_EQ(ArrayExtensions::GetWithDefault(std::vector{1}, 1, 7), 7);
  EXPECT_EQ(ArrayExtensions::AppendEnumerable(std::vector{1}, std::list{2, 3}), (std::vector{1, 2, 3}));
}

TEST(PoolUtils, ReusedListsContainOnlyTheGivenItems) {
  // The second round would show leftovers if a reused list weren't emptied.
  for (int round = 0; round < 2; ++round)
    PoolUtils::GetItemList({7, 8}, {3, 4}, [](auto& items) {
      EXPECT_EQ(items, (std::vector<ItemData>{{7, 3}, {8, 4}}));
      // A nested call must get another list, because the outer one is still in use.
      PoolUtils::GetItemList(9, 1, [&](auto& other) { EXPECT_NE(&other, &items); });
    });
}

}  // namespace
