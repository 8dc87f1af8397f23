/*
 * Builds small node trees and checks the helpers that wrap, reuse, order, move and draw them. The
 * fixture gives each test its own top node, silences the log and undoes both afterwards. Most
 * effects are visible right after a call; followers, component bridges, the memory inspector and
 * camera copies need a Step first. Tests that draw open a small renderer without a window and are
 * skipped where that fails.
 */
#include <gtest/gtest.h>

#include "core/reserved/auto_order_object.h"
#include "core/reserved/cameras.h"
#include "core/reserved/code_gen_view.h"
#include "core/reserved/component_bridge.h"
#include "core/reserved/component_collector.h"
#include "core/reserved/component_lookup.h"
#include "core/reserved/followers.h"
#include "core/reserved/game_object_wrapper.h"
#include "core/reserved/particle_system_utils.h"
#include "core/reserved/render_texture_factory.h"
#include "core/reserved/renderer_wrapper.h"
#include "core/reserved/skeleton.h"
#include "core/reserved/transform_util.h"
#include "core/scene/cell_container.h"
#include "core/scene/game_object_factory.h"
#include "core/scene/in_game_mem_inspector.h"
#include "core/sub_system_manager.h"
#include "engine/draw/render_target.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/ui/label.h"

using namespace engine;

namespace {

struct SceneTest : testing::Test {
  Ref<Node> top = Node::Make("Top");
  LogSink before = SetLogSink([](std::string_view, bool) {});
  ~SceneTest() override {
    DestroyNow(top);
    SetLogSink(before);
  }
  // Puts nodes without a given parent under the top node, so the destructor removes them too.
  Ref<Node> Make(const char* name, Ref<Node> parent = nullptr) { return Node::Make(name, parent ? parent : top); }
};

TEST_F(SceneTest, NodeWrapperDoesNothingOnceItsNodeIsDestroyed) {
  auto cell = Make("Cell3"), icon = Make("Icon", cell);
  UIGameObjectWrapper wrapper(icon);
  EXPECT_EQ(wrapper.GetNameMark(), "IconCell3");
  cell->SetScale(2);
  // The parent is scaled by 2, so a world scale of 4 becomes a local scale of 2.
  wrapper.SetScale({4, 4, 4}, Space::World);
  EXPECT_EQ(icon->Scale(), Vec3(2, 2, 2));
  // A scale with a zero or a negative part is ignored, so the node keeps its 2.
  wrapper.SetScale({1, 0, 1}, Space::Self);
  wrapper.SetScale(-1);
  EXPECT_EQ(icon->Scale(), Vec3(2, 2, 2));
  icon->SetPosition({5, 0, 0});
  // Local 5 under a parent of scale 2 is 10 in the world. With true that place is kept; with
  // false, further down, the node moves to its new parent's origin.
  wrapper.SetParent(top, true);
  EXPECT_EQ(icon->Position(), Vec3(10, 0, 0));
  wrapper.SetParent(cell, false);
  EXPECT_EQ(icon->Position(), Vec3());
  wrapper.SetAngleH(90);
  EXPECT_NEAR(wrapper.GetAngleH(), 90, 0.01);

  auto button = Make("Buy", icon)->Add<Button>();
  int bought = 0;
  wrapper.BindButton("Buy", {icon.get(), [&] { bought = 100; }});
  // Binding again replaces the earlier action. If both ran, the result would be 101.
  wrapper.BindButton("Buy", {icon.get(), [&] { ++bought; }});
  EXPECT_FALSE(wrapper.BindButton("Sell", nullptr));
  button->Click();
  EXPECT_EQ(bought, 1);

  DestroyNow(icon);
  // From here on the node is gone: setters do nothing, and getters return neutral values such as
  // scale 1 and an empty name.
  wrapper.SetActive(true);
  wrapper.SetScale(3);
  wrapper.AttachChild(cell);
  EXPECT_EQ(wrapper.GetScale(Space::World), Vec3(1, 1, 1));
  EXPECT_FALSE(wrapper.GetItem("Buy"));
  EXPECT_EQ(wrapper.Name(), "");
}

struct Waking : Component {
  static inline int woken = 0;
  void OnEnabled() override { ++woken; }
};
struct PriceCell {
  Ref<Node> node;
  static inline int made = 0;
  explicit PriceCell(Ref<Node> n) : node(n) { ++made; }
};
TEST_F(SceneTest, CellsAreReusedAndDisabledWhenUnneeded) {
  auto pattern = Make("Pattern");
  pattern->Add<Waking>();
  // Adding the component to the active pattern may have counted already, so counting starts here.
  Waking::woken = 0;
  CellContainerWrapper<PriceCell> cells(pattern);
  auto show = [&](std::vector<int> prices) {
    cells.UpdateWith(prices, [](int price, PriceCell& cell) { cell.node->SetName(std::to_string(price)); });
    std::string shown;
    for (auto& child : top->Children())
      if (child->ActiveSelf()) shown += child->Name() + " ";
    return shown;
  };
  EXPECT_EQ(show({5, 6, 7}), "5 6 7 ");
  EXPECT_EQ(show({8}), "8 ");
  // Three cells were enabled for the first list. Disabling all of them before showing "8" would
  // have woken one again and given 4.
  EXPECT_EQ(Waking::woken, 3) << "a cell in use isn't disabled";
  EXPECT_EQ(show({1, 2, 3, 4}), "1 2 3 4 ");
  // The three existing cells were used again and one was added.
  EXPECT_EQ(PriceCell::made, 4);
  EXPECT_EQ(show({}), "");
  EXPECT_FALSE(cells.GetCellAt(5));
  EXPECT_FALSE(cells.GetCellAt(-1));
  int visited = 0;
  cells.ForEach([&](PriceCell&) { ++visited; });
  // Four cells exist, but none is in use, so none is visited.
  EXPECT_EQ(visited, 0);

  CellContainerWrapper<SpriteRenderer> pictures(Make("Other"));
  EXPECT_EQ(pictures.GetCellAt(0), pictures.GetCellAt(0));
}

TEST_F(SceneTest, RotatesAndFindsNodes) {
  Quat turn;
  // A vertical direction has no heading, so there is no rotation to return. In the next call the
  // height is ignored and z remains.
  EXPECT_FALSE(TransformUtil::ToRotationH({0, 5, 0}, turn));
  EXPECT_TRUE(TransformUtil::ToRotationH({0, 5, 3}, turn));
  EXPECT_EQ(turn * Vec3(0, 0, 1), Vec3(0, 0, 1));
  EXPECT_FALSE(TransformUtil::ToRotation({1, 0, 0}, {}, turn));
  auto house = Make("House");
  struct {
    float is, becomes;
  } cases[] = {{-50, 270}, {46, 90}, {45, 0}, {316, 0}, {180, 180}};
  for (auto& c : cases) {
    house->SetAngles({0, c.is, 0});
    TransformUtil::AmendBuildingRotation(house);
    EXPECT_NEAR(house->Angles().y, c.becomes, 0.01) << c.is;
  }
  auto a = Make("A"), under = Make("X", a);
  Make("X");
  EXPECT_EQ(GameObjectVisitor::FindChildren(top, "X").size(), 2u);
  // The search goes into A before it looks at A's sibling, so the deeper X is found first.
  EXPECT_EQ(GameObjectVisitor::FindChildInCondition(top, [](Ref<Node> n) { return n->Name() == "X"; }), under);
  auto root = GameObjectFactory::GetDefaultRoot();
  DestroyNow(root);
  EXPECT_TRUE(GameObjectFactory::GetDefaultRoot()->SurvivesScenes());
}

TEST_F(SceneTest, LowerObjectsAreDrawnInFront) {
  auto make = [&](const char* name, float y) {
    auto node = Make(name);
    node->SetPosition({0, y, 0});
    node->Add<SpriteRenderer>();
    return node->Add<AutoOrderObject>();
  };
  auto order = [](Ref<AutoOrderObject> o) { return *o->node()->Get<SpriteRenderer>()->order; };
  struct {
    float y;
    int32_t floor, order;
  } cases[] = {{2.5f, 1, 9500}, {-3, 1, 10600}, {0.004f, 0, 0}, {0.006f, 0, -1}};
  for (auto& c : cases) {
    auto thing = make("Thing", c.y);
    thing->setLayer(c.floor);
    EXPECT_EQ(order(thing), c.order) << c.y;
  }
  auto parent = make("Parent", 1), child = make("Child", 2), other = make("Other", 3);
  child->SetParent(parent);
  EXPECT_EQ(order(child), -200);
  // A second parent is refused: the order stays at -200, not the -600 of a parent at y = 3. The
  // floor set next doesn't show either while the parent decides.
  child->SetParent(other);
  child->setLayer(4);
  EXPECT_EQ(order(child), -200);
  parent->SetSortingOrder(37);
  EXPECT_EQ(order(child), 37);
  DestroyNow(parent->node());
  // Without its parent the child uses its own values again, including the floor set earlier: 4 ×
  // 10000 - 2 × 200.
  EXPECT_EQ(order(child), 40000 - 400);
}

TEST_F(SceneTest, FollowersMoveAndScaleAdaptersFitTheScreen) {
  auto goal = Make("Goal"), one = Make("One");
  goal->SetPosition({7, 0, 0});
  one->Add<PositionFollower>()->reference = goal;
  auto near = Make("Near"), far = Make("Far");
  // The distances to the goal are 1.4 and 1.5. The first is close enough to switch the node off,
  // the second isn't.
  near->SetPosition({8.4f, 0, 0}), far->SetPosition({8.5f, 0, 0});
  near->Add<DistanceWatcher>()->reference = goal;
  far->Add<DistanceWatcher>()->reference = goal;
  Step(0.01), Step(0.01);
  EXPECT_EQ(one->Position(), goal->Position());
  EXPECT_FALSE(near->ActiveSelf());
  EXPECT_TRUE(far->ActiveSelf());

  struct {
    Vec2 screen;
    float scale;
  } cases[] = {{{1080, 2160}, 0.8f}, {{960, 2150}, 1}, {{1080, 1920}, 0.8f}, {{1000, 1500}, 1}};
  const Vec2 was = ScreenSize();
  for (auto& c : cases) {
    SetScreenSize(c.screen);
    auto node = Make("Fits");
    // Inactive until the limits are set, because the adapter applies its scale when it becomes
    // active.
    node->SetActive(false);
    auto fits = node->Add<UITransformScaleAdapter>();
    fits->min = 0.8f, fits->max = 1;
    node->SetActive(true);
    EXPECT_NEAR(node->Scale().x, c.scale, 0.0001) << c.screen.y;
  }
  SetScreenSize(was);
}

struct PictureBridge : ComponentBridge {
  Ref<Component> AddTargetComponent() override { return node()->Add<SpriteRenderer>(); }
};
TEST_F(SceneTest, BridgeIsReplacedByTheComponentItAdds) {
  auto node = Make("House");
  node->SetActive(false);
  node->Add<PictureBridge>();
  // The disabled state has to pass to the added component, so the second renderer must not be
  // running.
  node->Add<PictureBridge>()->SetEnabled(false);
  node->SetActive(true);
  Step(0.01);
  ComponentCollector found(node);
  EXPECT_EQ(found.Transforms, std::vector{node});
  ASSERT_EQ(found.Renderers.size(), 2u);
  EXPECT_TRUE(found.Renderers[0]->Running());
  EXPECT_FALSE(found.Renderers[1]->Running());
  EXPECT_FALSE(node->Get<PictureBridge>());
}

TEST_F(SceneTest, RendererWrapperRestoresOriginalMaterials) {
  auto plain = Make("Plain")->Add<SpriteRenderer>(), shiny = Make("Shiny")->Add<SpriteRenderer>();
  auto shine = std::make_shared<Material>("shine"), other = std::make_shared<Material>("other");
  shiny->material = shine;
  RendererWrapper both({plain, shiny, nullptr});
  both.SetMaterialProperty("_Hue", Color(1, 0, 0));
  // Setting a property gives the renderer a copy of its material. The shared original keeps its 0,
  // so other users of it don't change colour.
  EXPECT_EQ((*shiny->material)->Get("_Hue")[0], 1);
  EXPECT_EQ(shine->Get("_Hue")[0], 0);
  both.SetMaterial(other);
  EXPECT_EQ(*plain->material, other);
  both.ResetMaterial();
  // This renderer had no material of its own, so resetting gives it none.
  EXPECT_EQ(*plain->material, nullptr);
  EXPECT_EQ(*shiny->material, shine);
}

TEST_F(SceneTest, MemoryInspectorListsTheMostFrequentComponents) {
  using Framework::InGameMemInspector;
  // Enough copies to put this component among the most frequent ones. Switching the inspector on
  // or off twice must do no harm.
  for (int i = 0; i < 500; ++i) Make("Many")->Add<PositionFollower>();
  InGameMemInspector::SetOn(true);
  InGameMemInspector::SetOn(true);
  Step(0.01);
  auto text = GameObjectFactory::GetDefaultRoot()->FindDeep("MemoryText")->Get<Label>()->Text();
  EXPECT_NE(text.find("500 PositionFollower"), std::string::npos) << text;
  InGameMemInspector::SetOn(false);
  EXPECT_FALSE(InGameMemInspector::On());
  InGameMemInspector::SetOn(false);
}

TEST_F(SceneTest, CameraCopiesOneFrameIntoATexture) {
  if (!Renderer::Open({.width = 32, .height = 32, .window = false, .samples = 0})) GTEST_SKIP() << "no graphics here";
  auto camera = Make("Eye")->Add<Camera>();
  auto visitor = camera->node()->Add<CameraTextureVisitor>();
  visitor->RT = RenderTarget::Make(4, 4);
  auto take = [&](Color sky) {
    camera->background = sky;
    visitor->CopyRTOnce = true;
    Step(0.01);
    // The second frame is blue and must not reach the texture, since the request covers one frame.
    // The next call to take shows that the request can be repeated.
    camera->background = Color(0, 0, 1);
    Step(0.01);
    return Renderer::ReadPixels(visitor->RT.get()).pixels.at(0);
  };
  EXPECT_EQ(take(Color(1, 0, 0)), PackColor({1, 0, 0}));
  EXPECT_EQ(take(Color(0, 1, 0)), PackColor({0, 1, 0}));
  EXPECT_FALSE(camera->target);
  Renderer::Close();
}

TEST_F(SceneTest, CameraStopsWhenItsSceneRendererIsDestroyed) {
  if (!Renderer::Open({.width = 32, .height = 32, .window = false, .samples = 0})) GTEST_SKIP() << "no graphics here";
  SubSystemManager systems;
  systems.AddGroup("Framework");
  // Added before the SceneRenderer, which needs it for its texture.
  systems.AddSubSystem<RenderTextureFactory>();
  auto camera = Make("Eye")->Add<Camera>();
  auto picture = Make("Picture")->Add<RawImage>();
  RectOf(picture->node()).SetSize({8, 8});
  {
    // The inner block ends the scene renderer's life, and its destructor must detach the texture
    // and stop the camera.
    SceneRenderer scene(camera, picture);
    scene.Render(5);
    EXPECT_TRUE(camera->target && camera->Running());
  }
  EXPECT_FALSE(camera->target || camera->Running());
  systems.Release();
  Renderer::Close();
}

TEST(RenderTextures, AreReusedOnceReleased) {
  SubSystemManager systems;
  systems.AddGroup("Framework");
  auto factory = systems.AddSubSystem<RenderTextureFactory>();
  auto a = factory->Create(64, 64);
  factory->Destroy(a);
  // Destroying twice must not put the texture into the pool twice, or both of the next two Create
  // calls would return it.
  factory->Destroy(a);
  EXPECT_EQ(factory->Create(64, 64), a);
  EXPECT_NE(factory->Create(64, 64), a);
  EXPECT_FALSE(factory->Create(0, 64));
  systems.Release();
}

}  // namespace
