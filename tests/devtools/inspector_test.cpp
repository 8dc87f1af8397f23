#include "devtools/inspector/inspector.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/inspected_sub_systems.h"
#include "core/sub_system_manager.h"
#include "engine/object/loop.h"
#include "engine/scene/node.h"
#include "storage/record.h"

namespace {

struct Toy : StorageBase {
  Stored<std::string> name;
  Stored<int32_t> price;
};
struct Chest : StorageBase {
  Stored<int32_t> coins;
  Stored<bool> open;
  Toy best;
  StorageDictionary<std::string, int32_t> counts;
  StorageList<int32_t> places;
};

// Opens and edits the rows that a test names, and records what was shown.
struct ScriptedTools : GUITools {
  std::vector<std::string> rows, opens;
  std::map<std::string, std::string> types;
  bool Foldout(bool open, const std::string& text) override {
    rows.push_back(std::string(size_t(indentLevel), ' ') + text);
    return open || std::ranges::find(opens, text) != opens.end();
  }
  void LabelField(const std::string& label, const std::string& text) override { rows.push_back(label + "=" + text); }
  std::string TextField(const std::string& label, const std::string& text) override {
    rows.push_back(std::string(size_t(indentLevel), ' ') + label + "=" + text);
    auto typed = types.find(label);
    return typed == types.end() ? text : typed->second;
  }
  std::string SearchField(const std::string& label, const std::string& text) override { return TextField(label, text); }
  bool Toggle(const std::string& label, bool on) override { return types.contains(label) ? !on : on; }
};

struct InspectorTest : testing::Test {
  Chest chest;
  ScriptedTools tools;
  Inspector inspector{tools};
  std::vector<int32_t> Places() {
    std::vector<int32_t> places;
    for (int32_t place : chest.places) places.push_back(place);
    return places;
  }
  bool Look() {
    tools.rows.clear();
    return inspector.Inspect("Chest", "Chest", &chest, engine::FieldsOf<Chest>());
  }
};

TEST_F(InspectorTest, ShowsOpenRowsAndStoresTypedValues) {
  chest.coins = 5;
  chest.best.name = "Teddy";
  chest.best.price = 7;
  EXPECT_FALSE(Look());
  EXPECT_THAT(tools.rows, testing::ElementsAre("Chest"));
  tools.opens = {"Chest", "best (2)"};
  Look();
  EXPECT_THAT(tools.rows, testing::ElementsAre("Chest", " coins=5", " best (2)", "  name=Teddy", "  price=7",
                                               " counts (0)", " places (0)"));
  tools.types = {{"coins", "12"}, {"open", ""}, {"price", "cheap"}, {"name", "Duck"}};
  const uint64_t changes = storageChanges.localVersion;
  EXPECT_TRUE(Look());
  EXPECT_EQ(chest.coins, 12);
  EXPECT_TRUE(*chest.open);
  EXPECT_EQ(chest.best.name, "Duck");
  EXPECT_EQ(chest.best.price, 7) << "a mistyped number changes nothing";
  EXPECT_GT(storageChanges.localVersion, changes);
}

TEST_F(InspectorTest, ListsCanBeResizedAndAcceptUnusualNumbers) {
  for (int32_t place : {4, 5, 6}) chest.places.Add(place);
  tools.opens = {"Chest", "places (3)", "places (4)"};
  tools.types = {{"1", "007"}, {"2", "+.5e1"}};
  EXPECT_TRUE(Look());
  EXPECT_THAT(Places(), testing::ElementsAre(4, 7, 5));
  tools.types = {{"Size", "4"}};
  EXPECT_TRUE(Look());
  EXPECT_THAT(Places(), testing::ElementsAre(4, 7, 5, 0));
  tools.types = {{"Size", "-1"}};
  EXPECT_TRUE(Look());
  EXPECT_EQ(chest.places.Count(), 0);
}

TEST_F(InspectorTest, LongListsAreSearchedAndGrouped) {
  for (int32_t i = 0; i < 901; ++i) chest.places.Add(i);
  tools.opens = {"Chest", "places (901)"};
  Look();
  EXPECT_THAT(tools.rows, testing::Contains("  0, ..."));
  EXPECT_THAT(tools.rows, testing::Contains("  900, ..."));
  EXPECT_EQ(tools.rows.size(), 9u);  // with the size and the search field
  tools.types["Search: "] = "77";
  Look();
  EXPECT_THAT(tools.rows, testing::Contains("  900, ..."));  // still there while somebody types
  for (int i = 0; i < 10; ++i) engine::Step(0.1);
  Look();
  EXPECT_THAT(tools.rows, testing::Contains("  177=177"));
  EXPECT_THAT(tools.rows, testing::Not(testing::Contains("  178=178")));
  EXPECT_EQ(CutName("a very long key\nwith a line break"), "a very long ...a line break");
}

class Bakery : public GlobalSystem<Bakery>, public IInitable, public IUpdatable {
 public:
  enum class Mood : int32_t { Calm, Busy };
  void Update(float) override {}
  int32_t Cakes() const { return cakes_; }
  Mood MoodNow() const { return mood_; }
  int32_t Shelf(int32_t shelf) const { return shelves_.at(shelf); }

 private:
  bool open_ = true;  // directly after the members that all subsystems have
  int32_t cakes_ = 3;
  Mood mood_ = Mood::Busy;
  std::string baker_ = "Fox";
  std::vector<int32_t> orders_ = {7, 8};
  engine::Ref<Bakery> rival_;  // no value: left out
  std::map<int32_t, int32_t> shelves_ = {{4, 1}, {5, 2}};
  std::set<Mood> moods_ = {Mood::Calm, Mood::Busy};
};

TEST_F(InspectorTest, RunningSubSystemsCanBeShownAndEdited) {
  InspectSubSystems<Bakery>();
  auto look = InspectedSubSystems().back();
  EXPECT_EQ(look().object, nullptr);
  engine::Own<SubSystemManager> systems = engine::New<SubSystemManager>();
  systems->AddGroup("Town");
  systems->AddSubSystem<Bakery>();
  tools.opens = {"Bakery", "shelves_ (2)", "moods_ (2)"};
  tools.types = {{"cakes_", "12"}, {"open_", ""}, {"mood_", "Calm"}, {"5", "9"}};
  InspectedObject seen = look();
  EXPECT_EQ(seen.name, "Bakery");
  EXPECT_TRUE(inspector.Inspect("Bakery", "Bakery", seen.object, seen.fields));
  EXPECT_THAT(tools.rows,
              testing::ElementsAre("Bakery", " cakes_=3", " mood_=Busy", " baker_=Fox", " orders_ (2)", " shelves_ (2)",
                                   "  4=1", "  5=2", " moods_ (2)", "  Size=2", "  0=Calm", "  1=Busy"));
  EXPECT_EQ(Bakery::Instance()->Cakes(), 12);
  EXPECT_EQ(Bakery::Instance()->MoodNow(), Bakery::Mood::Calm);
  EXPECT_EQ(Bakery::Instance()->Shelf(5), 9);
}

class Oven : public engine::Component {
 public:
  bool Hot() const { return hot_; }

 private:
  bool hot_ = true;  // directly after the members that all components have
  engine::Vec2 door_{3, 4};
  int32_t trays_ = 2;
};

TEST_F(InspectorTest, ComponentsShowTheirMembers) {
  auto& oven = *engine::Node::Make("Kitchen")->Add<Oven>();
  tools.opens = {"Oven"};
  tools.types = {{"hot_", ""}};
  inspector.Inspect("Oven", "Oven", &oven, oven.Kind().members(oven));
  EXPECT_THAT(tools.rows, testing::ElementsAre("Oven", " door_.x=3", " door_.y=4", " trays_=2"));
  EXPECT_FALSE(oven.Hot());
}

}  // namespace
