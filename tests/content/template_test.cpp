/*
 * Opens the templates under content on a canvas and checks the node trees and sprites that come
 * out. Templates are loaded by address, and faults gathered while they run are turned into test
 * failures. Other checks compare the make-up tables with the nodes of their levels, and the size
 * of a list with its contents.
 */
#include <filesystem>

#include "config/mini_game_config_managers.h"
#include "engine/draw/texture.h"
#include "tests/content/shown_content.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

using ContentTest = ShownContent;

// What a template names must exist: elements, parts, attributes, pictures, and the nodes that its settings refer to.
TEST_F(ContentTest, EveryTemplateOpensWithoutErrors) {
  int count = 0;
  for (auto& file : fs::recursive_directory_iterator("content")) {
    if (file.path().extension() != ".xml") continue;
    // The address is the path below content without its extension:
    // content/Prefabs/Sample/Everything.xml becomes Prefabs/Sample/Everything.
    std::string address = fs::relative(file.path(), "content").replace_extension().string();
    auto made = Instantiate(address, canvas);
    EXPECT_TRUE(made) << address;
    Step(0.02);
    if (made) DestroyNow(made);
    Step(0.02);
    // Read after one step with the instance and one after its removal, so faults from either are
    // reported under this address. Clearing them keeps the next template from being blamed.
    for (auto& fault : faults) ADD_FAILURE() << address << " has a fault:\n  " << fault;
    faults.clear();
    ++count;
  }
  EXPECT_GT(count, 10);
}

TEST_F(ContentTest, DollsHaveANodeForEachGroup) {
  Config::MakeUpConfigManager tables;
  for (auto& game : tables.GameList()) {
    auto stage = Instantiate("MakeUp/Levels/" + game.Resource, canvas);
    ASSERT_TRUE(stage) << game.Resource;
    for (int32_t id : game.GroupIds) {
      auto group = tables.GetGroup(id);
      EXPECT_TRUE(group && stage->Find("GroupRoot/" + group->NodeName)) << game.Resource << " " << id;
    }
  }
}

TEST_F(ContentTest, SpritesOfOneAtlasShareItsTexture) {
  auto one = LoadSprite("Common01Atlas/pill"), other = LoadSprite("Common01Atlas/plus");
  ASSERT_TRUE(one && other);
  EXPECT_EQ(one->texture, other->texture);
}

TEST_F(ContentTest, ListGrowsWithItsContents) {
  auto made = Instantiate("Prefabs/Sample/Everything", canvas);
  ASSERT_TRUE(made);
  auto list = made->Find("Safe/List/Viewport/Content");
  EXPECT_GT(list->Rectangle()->Size().y, 4 * 100 + 4 * 12);
  EXPECT_GT(list->Find("Note")->Rectangle()->Size().y, 50);
}

}  // namespace
