// Changes a scene in all ways and in any order, also from within hooks, events and the ends of tweens. Whatever the
// game's code does, nothing may crash, throw or lose its place.
#include <gtest/gtest.h>

#include <cmath>
#include <span>

#include "engine/data/random.h"
#include "engine/draw/mesh.h"
#include "engine/draw/painter.h"
#include "engine/draw/particles.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/motion/animator.h"
#include "engine/motion/skeleton.h"
#include "engine/motion/tween.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "engine/ui/touch.h"
#include "tests/built_content.h"

using namespace engine;

namespace {

constexpr int kFrames = 600;
constexpr size_t kMostNodes = 250;

constexpr const char* kClips = R"(<Animator>
  <Clip name="A" length="0.3" loop="true"><Track path="" value="scale" keys="0 0.7, 0.2 1.05 out-quad, 0.3 1"/>
    <Track path="N1" value="position" keys="0 0 0, 1 1 1"/><Event at="0.2" call="End"/></Clip>
  <State name="B" clip="A" speed="2" next="A"/><When trigger="open" to="B" fade="0.1"/></Animator>)";
constexpr const char* kFigure = R"(<Skeleton><Bone name="hip"/><Slot name="head" bone="hip" picture="head"/>
  <Skin name="default"><Picture slot="head" name="head" sprite="UIIconAllAtlas/star"/></Skin>
  <Animation name="nod" length="0.2"><Bone name="hip" turn="0 0, 0.1 12, 0.2 0"/><Event at="0.1" name="blink"/>
  </Animation></Skeleton>)";

struct NoPaper : Painter {
  void Triangles(const DrawState&, std::span<const Vertex> vertices, std::span<const uint16_t> corners) override {
    for (uint16_t corner : corners) ASSERT_LT(corner, vertices.size());
  }
  void Mask(const DrawState&, std::span<const Vertex>, std::span<const uint16_t>, bool) override {}
  Vec2 ToPixels(Vec3 world) const override { return world.xy(); }
};

struct Scene {
  Random chance;
  std::vector<Ref<Node>> nodes;
  std::shared_ptr<AnimatorData> clips = std::static_pointer_cast<AnimatorData>(AnimatorData::Decode(kClips, "Test"));
  std::shared_ptr<SkeletonData> figure = std::static_pointer_cast<SkeletonData>(SkeletonData::Decode(kFigure, "Test"));
  std::shared_ptr<Mesh> apple = LoadAsset<Mesh>("TMatch/Item/Prefabs/apple");
  Own<PhysicsWorld> otherWorld = New<PhysicsWorld>();
  int depth = 0;

  explicit Scene(unsigned seed) : chance(seed) {}
  int Any(int count) { return chance.Range(0, count); }
  Ref<Node> AnyNode() { return nodes.empty() ? nullptr : nodes[size_t(Any(int(nodes.size())))]; }
  Vec3 AnyPlace(float reach = 5) {
    auto one = [&] { return chance.Range(-reach, reach); };
    return {one(), one(), one()};
  }
  void Do();
};
Scene* scene = nullptr;

// Changes the scene from within its hooks and touches.
struct Busybody : Component, TouchHandler {
  void Perhaps(int oneIn) {
    if (!scene || scene->depth > 3 || scene->Any(oneIn)) return;
    ++scene->depth;
    scene->Do();
    --scene->depth;
  }
  void Often() { Perhaps(2); }
  void OnAttached() override { Perhaps(30); }
  void OnCreated() override { Perhaps(12); }
  void OnEnabled() override { Perhaps(12); }
  void OnStarted() override { Perhaps(12); }
  void OnDisabled() override { Perhaps(12); }
  void OnDestroyed() override { Perhaps(12); }
  void OnDetached() override { Perhaps(30); }
  void OnParentChanged() override { Perhaps(30); }
  void OnFrame(float) override { Perhaps(60); }
  void OnPhysics(float) override { Perhaps(60); }
  void OnAfterFrame(float) override { Perhaps(60); }
  uint32_t Wants() const override { return kPress | kClick | kDrag | kHover | kSelect; }
  void OnPress(const Touch&) override { Perhaps(3); }
  void OnRelease(const Touch&) override { Perhaps(3); }
  void OnClick(const Touch&) override { Perhaps(3); }
  void OnDrag(const Touch&) override { Perhaps(3); }
  void OnSelected(bool) override { Perhaps(3); }
  Task<> Wait() {
    co_await Seconds{0.05};
    Often();
    co_await PhysicsStep{};
    Often();
    co_await MoveTo(node(), {1, 2, 3}, 0.1f);
    Often();
  }
};

using Deed = void (*)(Scene& s, Ref<Node> node, Ref<Node> other, Callback<void()> later);
constexpr Deed kDeeds[] = {
    [](Scene& s, Ref<Node>, Ref<Node> other, Callback<void()>) {
      auto made = s.nodes.emplace_back(Node::Make("N" + std::to_string(s.Any(9)), s.Any(3) ? other : nullptr));
      if (s.Any(2)) made->Add<Busybody>();
    },
    [](Scene&, Ref<Node> node, Ref<Node>, Callback<void()>) { Destroy(node); },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()>) {
      if (!s.Any(3)) DestroyNow(node);
    },
    [](Scene& s, Ref<Node> node, Ref<Node> other, Callback<void()>) {
      if (!other || !other->IsBelow(node.get())) node->SetParent(other, s.Any(2) ? Keep::World : Keep::Local);
    },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()>) { node->SetActive(s.Any(2)); },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()>) { node->SetPosition(s.AnyPlace()); },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()>) { node->SetScale(s.chance.Range(0.5f, 1.8f)); },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()>) { node->SetAngles(s.AnyPlace(200)); },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()>) {
      if (s.depth == 0 && s.nodes.size() < kMostNodes) s.nodes.push_back(Copy(node));
    },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()>) {
      if (s.Any(2)) node->GetOrAdd<Shape>()->mesh = s.apple;
      if (!node->Get<Body>()) node->Add<Body>()->kind = BodyKind(s.Any(3));
    },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()>) {
      auto body = node->Get<Body>();
      if (!body) return;
      body->Push(s.AnyPlace(500));
      body->Explode(450, s.AnyPlace(), 3);
      body->SetCollides(s.Any(2));
      body->UseGravity(s.Any(2));
      if (s.Any(2)) body->SetWorld(s.Any(2) ? Ref<PhysicsWorld>(s.otherWorld) : nullptr);
    },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()>) {
      if (node->Get<Body2D>()) return;
      auto body = node->Add<Body2D>();
      body->kind = BodyKind(s.Any(3));
      if (s.Any(2))
        body->radius = 0.5f;
      else
        body->SetOutlines({{{-2, -1}, {2, -1}, {2, 1}, {-2, 1}}, {{-1, -.3f}, {-.4f, -.3f}, {-.4f, .3f}}});
      if (auto busy = node->Get<Busybody>()) body->Met.Add({busy.get(), [busy](Ref<Body2D>) { busy->Perhaps(3); }});
    },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()>) {
      auto& all = node->Components();
      if (all.size() < 2) return;
      auto& one = all[size_t(s.Any(int(all.size())))];
      if (s.Any(2))
        one->SetEnabled(s.Any(2));
      else if (!dynamic_cast<UIRect*>(one.get()))
        node->Remove(one.get());
    },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()> later) {
      auto tween = s.Any(2) ? MoveTo(node, s.AnyPlace(), 0.2f) : ScaleTo(node, s.chance.Range(0.5f, 1.8f), 0.1f);
      tween.OnComplete(later).OnKill(later);
      if (!s.Any(4)) tween.SetLoops(-1, true);
    },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()> later) {
      Sequence all;
      all.Append(MoveTo(node, s.AnyPlace(), 0.1f)).Join(ScaleTo(node, 1, 0.05f)).Call(later);
      all.Append(RotateBy(node, s.AnyPlace(300), 0.1f));
    },
    [](Scene&, Ref<Node> node, Ref<Node>, Callback<void()>) { KillTweens(node); },
    [](Scene&, Ref<Node> node, Ref<Node>, Callback<void()>) { CompleteTweens(node); },
    [](Scene&, Ref<Node> node, Ref<Node>, Callback<void()>) {
      if (auto busy = node->Get<Busybody>()) busy->Wait().Detach();
    },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()> later) {
      auto animator = node->GetOrAdd<Animator>();
      animator->data = s.clips;
      if (auto busy = node->Get<Busybody>())
        animator->Called.Add({busy.get(), [later](std::string_view, std::string_view) { later(); }});
      animator->Play("A");
      animator->CrossFade("B", 0.1f);
      animator->Trigger("open");
    },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()>) {
      auto figure = node->GetOrAdd<SkeletonRenderer>();
      figure->pose.Begin(s.figure, "nod");
      if (auto busy = node->Get<Busybody>())
        figure->pose.Completed.Add({busy.get(), [busy](int, std::string_view) { busy->Perhaps(3); }});
      figure->pose.Queue(s.Any(3), "nod", s.Any(2));
    },
    [](Scene&, Ref<Node> node, Ref<Node>, Callback<void()>) {
      node->GetOrAdd<SpriteRenderer>()->sprite = LoadSprite("UIIconAllAtlas/star");
      node->GetOrAdd<Particles>()->Play();
    },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()>) {
      RectOf(node).SetSize(s.AnyPlace(300).xy());
      if (!node->Get<Canvas>()) node->Add<Canvas>()->overrides = s.Any(2);
      node->GetOrAdd<Label>()->SetText("Hi");
    },
    [](Scene& s, Ref<Node> node, Ref<Node>, Callback<void()>) {
      if (s.nodes.size() < kMostNodes)
        s.nodes.push_back(Instantiate(s.Any(2) ? "Prefabs/UI/Common/Popup" : "Prefabs/UI/Common/Button", node));
    },
    [](Scene& s, Ref<Node>, Ref<Node>, Callback<void()>) {
      Touches::Feed({s.Any(2), TouchPhase(s.Any(4)), {s.chance.Range(0.f, 1080.f), s.chance.Range(0.f, 1920.f)}});
    },
    [](Scene& s, Ref<Node>, Ref<Node>, Callback<void()>) {
      PhysicsWorld::Main().RayAll(s.AnyPlace(), s.AnyPlace(), 50);
      PhysicsWorld::Main().InBox(s.AnyPlace(), {2, 2, 2});
      Ref<Body2D> found[4];
      World2D::Main().Touching({0, 0}, 3, found);
    },
    [](Scene& s, Ref<Node>, Ref<Node>, Callback<void()>) { SetTimeScale(s.Any(4) ? 1 : 0); },
};
void Scene::Do() {
  auto node = AnyNode(), other = AnyNode();
  if (!node) return kDeeds[0](*this, nullptr, nullptr, {});
  auto busy = node->Get<Busybody>();
  kDeeds[Any(int(std::size(kDeeds)))](*this, node, other,
                                      busy ? Callback<void()>{busy.get(), &Busybody::Often} : nullptr);
}

TEST(Anything, DoneToASceneInAnyOrderCausesNoFault) {
  UseBuiltContent();
  NoPaper paper;
  for (unsigned seed : {2123, 1, 2, 3, 4}) {
    SCOPED_TRACE(seed);
    const int faults = FaultCount();
    Scene own(seed);
    scene = &own;
    for (int frame = 0; frame < kFrames; ++frame) {
      for (int deeds = own.Any(8); deeds > 0; --deeds) own.Do();
      std::erase_if(own.nodes, [](auto& node) { return !node; });
      for (size_t i = kMostNodes; i < own.nodes.size(); ++i) Destroy(own.AnyNode());
      Step(own.chance.Range(0.f, 0.04f));
      for (auto& node : own.nodes)
        if (node) ASSERT_TRUE(std::isfinite(node->WorldPosition().Length())) << node->Name() << " in frame " << frame;
      for (auto* drawable : std::vector(Drawable::All())) {
        MeshPass pass;
        drawable->Paint(paper);
        drawable->AddMeshes(pass);
      }
    }
    scene = nullptr;
    for (auto& node : own.nodes) DestroyNow(node);
    SetTimeScale(1);
    for (int finger : {0, 1}) Touches::Feed({finger, TouchPhase::Cancelled, {}});  // none stays for the next test
    Step(0.01);
    EXPECT_EQ(FaultCount(), faults);
  }
}

}  // namespace
