#include "engine/scene/node.h"

#include <gtest/gtest.h>

#include "engine/object/loop.h"

using namespace engine;

class Diary : public Component {
 public:
  static inline std::string text;
  void OnCreated() override { text += "c"; }
  void OnEnabled() override { text += "e"; }
  void OnStarted() override { text += "s"; }
  void OnFrame(float) override { text += "f"; }
  void OnDisabled() override { text += "d"; }
  void OnDestroyed() override { text += "x"; }

 private:
  Setting<float> speed_{90};
};
GAME_COMPONENT(Diary);

namespace {

TEST(Node, ComponentHooksRunInOrder) {
  Diary::text.clear();
  auto node = Node::Make("A");
  node->SetActive(false);
  node->Add<Diary>();
  Step(0.01);
  EXPECT_EQ(Diary::text, "");
  node->SetActive(true);
  EXPECT_EQ(Diary::text, "ce");
  Step(0.01);
  Destroy(node);
  EXPECT_TRUE(node);
  EXPECT_EQ(Diary::text, "cesf");
  Step(0.01);
  EXPECT_FALSE(node);
  EXPECT_EQ(Diary::text, "cesffdx");
  ASSERT_TRUE(FindComponentKind("Diary"));
  EXPECT_EQ(FindComponentKind("Diary")->settings()->size(), 1u);
}

// A window may close while an advertisement covers the game. Its object is destroyed immediately, so its nodes mustn't
// stay.
TEST(Node, IsDestroyedEvenWhileAnotherProgramCoversTheGame) {
  auto window = Node::Make("Window");
  const Guard cover = CoveredByOtherApp().Take();
  Destroy(window);
  Step(0.01);
  EXPECT_FALSE(window);
}

// Hides a node as long as it is enabled itself, like a waiting spinner.
struct Hides : Component {
  Ref<Node> what;
  void OnEnabled() override { what->SetActive(false); }
  void OnDisabled() override { what->SetActive(true); }
};
TEST(Node, ComponentsAreNotEnabledWhileTheirTreeIsDestroyed) {
  auto popup = Node::Make("Popup"), clock = Node::Make("Clock", popup), spinner = Node::Make("Spinner", popup);
  clock->Add<Diary>();
  spinner->SetActive(false);
  spinner->Add<Hides>()->what = clock;
  spinner->SetActive(true);
  Diary::text.clear();
  Destroy(popup);
  Step(0.01);
  EXPECT_EQ(Diary::text, "x");
  Step(0.01);
  EXPECT_EQ(Diary::text, "x");
}

// Destroys a whole window when it is destroyed itself.
struct Closer : Component {
  Ref<Node> window;
  void OnDestroyed() override { DestroyNow(window); }
};
TEST(Node, DestructionHooksRunOnceIfOneDestroysTheParent) {
  auto window = Node::Make("Window"), row = Node::Make("Row", window), icon = Node::Make("Icon", row);
  row->Add<Closer>()->window = window;
  row->Add<Diary>();
  icon->Add<Diary>();
  Diary::text.clear();
  DestroyNow(row);
  EXPECT_FALSE(window);
  EXPECT_EQ(Diary::text, "dxdx");
  Step(0.01);
  EXPECT_EQ(Diary::text, "dxdx");
}

// Moves to a window as soon as it is created, even if that window is closing.
struct Guest : Component {
  Ref<Node> window;
  void OnCreated() override { node()->SetParent(window); }
};
struct Host : Component {
  Ref<Node> guest;
  void OnDisabled() override { guest->SetActive(true); }
};
TEST(Node, ComponentMovedIntoADyingTreeDoesNotRun) {
  auto window = Node::Make("Window"), guest = Node::Make("Guest");
  guest->SetActive(false);
  guest->Add<Guest>()->window = window;
  window->Add<Host>()->guest = guest;
  auto component = guest->Get<Guest>().get();
  DestroyNow(window);
  EXPECT_FALSE(guest);
  EXPECT_FALSE(component->Running());  // its memory is freed at the end of the frame
  Step(0.01);
}

// Moves to the front as soon as it is enabled.
struct Pushy : Component {
  void OnEnabled() override { node()->SetLast(); }
};
TEST(Node, AllChildrenAreEnabledEvenIfOneReordersThem) {
  auto list = Node::Make("List"), first = Node::Make("First", list), second = Node::Make("Second", list);
  list->SetActive(false);
  first->Add<Pushy>();
  list->SetActive(true);
  EXPECT_TRUE(second->Active());
  DestroyNow(list);
}

TEST(Node, KeepsItsWorldPlacementUnderANewParent) {
  auto a = Node::Make("A");
  a->SetPosition({10, 0, 0});
  a->SetAngles({0, 90, 0});
  a->SetScale(2);
  auto b = Node::Make("B");
  b->SetPosition({3, 4, 5});
  b->SetParent(a, Keep::World);
  EXPECT_NEAR((b->WorldPosition() - Vec3{3, 4, 5}).Length(), 0, 1e-4);
  EXPECT_NEAR(b->Scale().x, 0.5f, 1e-6);
  b->SetParent(nullptr, Keep::World);
  EXPECT_NEAR((b->Position() - Vec3{3, 4, 5}).Length(), 0, 1e-4);
  a->SetScale({1, 1, 0});
  b->SetParent(a);
  b->SetWorldPosition({12, 1, 3});
  EXPECT_EQ(b->Position().z, 0);
  EXPECT_TRUE(b->TakeMoved());
  EXPECT_FALSE(b->TakeMoved());
  a->SetPosition({0, 0, 0});
  EXPECT_TRUE(b->TakeMoved());
  DestroyNow(a);
  EXPECT_FALSE(b);
}

TEST(Quat, ConvertsEulerAnglesThereAndBack) {
  for (Vec3 angles : {Vec3{0, 0, 30}, Vec3{10, 200, 300}, Vec3{350, 90, 0}, Vec3{45, 45, 45}}) {
    Vec3 read = Quat::Euler(angles).ToEuler();
    EXPECT_NEAR((read - angles).Length(), 0, 1e-2) << angles.x << " " << angles.y << " " << angles.z;
  }
  Vec3 turned = Quat::Euler({0, 90, 0}) * Vec3{0, 0, 1};
  EXPECT_NEAR(turned.x, 1, 1e-5);
}

TEST(Node, FindsChildrenByPathAndAtAnyDepth) {
  auto root = Node::Make("Root");
  auto a = Node::Make("A", root);
  auto b = Node::Make("B", a);
  b->SetActive(false);
  EXPECT_EQ(root->Find("A/B"), b);
  EXPECT_FALSE(root->Find("B"));
  EXPECT_EQ(root->FindDeep("B"), b);
  auto c = Node::Make("C", a);
  c->SetFirst();
  EXPECT_EQ(a->Child(0), c.get());
  EXPECT_EQ(b->Index(), 1u);
  DestroyNow(root);
}

}  // namespace
