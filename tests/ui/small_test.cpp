// The small things that many screens share.
#include <gtest/gtest.h>

#include "core/services/server_time_service.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/text_input.h"
#include "engine/ui/ui_rect.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"
#include "ui/bubbles/bubbles.h"
#include "ui/fly/fly_effect_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/fly_notice.h"
#include "ui/notices/help_popup.h"
#include "ui/notices/notice.h"
#include "ui/pools/game_object_pool_manager.h"
#include "ui/rewards/reward_slot.h"
#include "ui/scene_root.h"
#include "ui/shake_manager.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"
#include "ui/widgets/countdown.h"
#include "ui/widgets/long_press.h"
#include "ui/widgets/normal_layer_block.h"
#include "ui/widgets/scroll_number.h"

using namespace engine;

namespace {

// A screen to which tests can add anything.
struct Stage : NormalLayerBlock {
  using UIView::AddChildView;
};
constexpr const char* kStage = "UICommon/UINormalLayerBlock";

struct SmallTest : testing::Test, Object {
  Player player;
  Ref<Stage> stage = UIViewSystem::Instance()->Open<Stage>(nullptr, kStage);
  int heard = 0;
  Callback<void()> Count() {
    auto* self = static_cast<SmallTest*>(this);
    return {self, [self] { ++self->heard; }};
  }
  template <class T>
  Ref<T> Bubble(const char* part, std::shared_ptr<BasicBubbleViewParam> param, Vec2 at) {
    auto node = Instantiate(part, stage->SceneObject());
    RectOf(node).SetAnchoredPosition(at);
    node->SetActive(false);
    return stage->AddChildView<T>(node, param);
  }
};

TEST_F(SmallTest, LongInputScrollsToTheCaret) {
  auto field = player.Open("Prefabs/UI/Common/InputField");
  auto input = field->Get<TextInput>();
  auto text = field->Find<Label>("Text");
  input->limit = 200;
  const float room = RectOf(text->node()).Size().x;
  auto seen = [&] {
    std::string letters;
    for (auto& letter : text->Block().Characters()) {
      const float x = letter.at.x + letter.moved.x;
      if (!letter.visible) continue;
      letters += text->Text()[size_t(letter.source)];
      EXPECT_TRUE(x > -2 && x < room) << letters;
    }
    return letters;
  };
  Touches::Select(field);
  player.Type("Good morning");
  EXPECT_EQ(seen(), "Good morning|");
  const float size = text->Block().UsedSize();
  player.Type(" to all of you, who else is stuck on that level with the green bottles?");
  EXPECT_EQ(text->Block().UsedSize(), size);
  EXPECT_TRUE(seen().ends_with("green bottles?|")) << seen();
  EXPECT_FALSE(seen().starts_with("Good"));
  player.Picture("input_long");
  for (int i = 0; i < 100; ++i) Touches::FeedKey(Key::Left);
  player.Play(0.1);
  EXPECT_TRUE(seen().starts_with("|Good morning to")) << seen();
  Touches::Select(nullptr);
  player.Play(0.1);
  EXPECT_TRUE(seen().starts_with("Good morning to")) << seen();
}

TEST_F(SmallTest, OnlyOneBubbleOfAGroupIsShown) {
  auto desc = std::make_shared<DescBubbleViewParam>();
  desc->Desc = "Collect ten of these for the chest.";
  auto items = std::make_shared<ItemBubbleViewParam>();
  items->ItemDatas = {{1, 100}, {11, 1}, {102, 1}};
  desc->Toggle = items->Toggle = true;
  desc->ToggleGroup = items->ToggleGroup = "chests";
  auto text = Bubble<DescBubbleView>("Prefabs/UI/Common/SpeechBubble", desc, {0, 300});
  auto things = Bubble<ItemBubbleView>("Prefabs/UI/Common/ItemBubble", items, {0, -200});
  text->CheckShow();
  Step(0.03);
  EXPECT_LT(text->SceneObject()->Scale().x, 0.9f) << "the bubble grows while it opens";
  player.Play(0.25);
  player.Picture("bubble-text");
  things->CheckShow();
  player.Play(0.2);
  player.Picture("bubble-items");
  EXPECT_FALSE(text->SceneObject()->Active());
  EXPECT_TRUE(things->SceneObject()->Active());
  things->ResetItems({{3, 5}});
  player.Play(0.2);
  EXPECT_NEAR(things->SceneObject()->Rectangle()->Size().x, 196 + 48, 1);
  player.Play(3);
  EXPECT_FALSE(things->SceneObject()->Active());
}

TEST_F(SmallTest, BubblesStayOnTheScreen) {
  auto items = std::make_shared<ItemBubbleViewParam>();
  const float edge = UIRoot::Instance().RootWidth() / 2;
  for (size_t count : {3, 8})
    for (float x : {-edge + 100, 0.f, edge - 100}) {
      items->ItemDatas.resize(count, {102, 1});
      auto bubble = Bubble<ItemBubbleView>("Prefabs/UI/Common/ItemBubble", items, {x, 0});
      auto node = bubble->SceneObject();
      auto tail = node->Find("Tail");
      for (int time = 0; time < 2; ++time) {
        bubble->CheckShow();
        player.Play(0.4);
        const float half = node->Rectangle()->Size().x / 2;
        EXPECT_LE(std::abs(node->ToWorld({}).x) + half, edge) << x;
        EXPECT_NEAR(tail->ToWorld({}).x, x, 1) << "the tail points at the bubble's target";
        bubble->Hide();
      }
    }
}

TEST_F(SmallTest, CornerBubbleStaysInPlaceIfItFits) {
  auto items = std::make_shared<ItemBubbleViewParam>();
  items->ItemDatas = {{1, 100}, {11, 1}};
  const float edge = UIRoot::Instance().RootWidth() / 2;
  for (float corner : {0.f, 1.f}) {
    auto bubble = Bubble<ItemBubbleView>("Prefabs/UI/Common/ItemBubble", items, {});
    const float x = corner > 0 ? edge - 40 : 40 - edge;
    RectOf(bubble->SceneObject()).SetPivot({corner, 0});
    RectOf(bubble->SceneObject()).SetAnchoredPosition({x, 0});
    bubble->CheckShow();
    player.Play(0.4);
    EXPECT_NEAR(bubble->SceneObject()->ToWorld({}).x, x, 1);
  }
}

TEST_F(SmallTest, BubbleClosesWhenItsTargetMoves) {
  auto items = std::make_shared<ItemBubbleViewParam>();
  items->ItemDatas = {{1, 100}};
  auto bubble = Bubble<ItemBubbleView>("Prefabs/UI/Common/ItemBubble", items, {});
  auto shown = [&] { return bubble->SceneObject()->Active(); };
  auto one = Node::Make("One", stage->SceneObject()), other = Node::Make("Other", stage->SceneObject());
  other->SetPosition({200, -300, 0});
  bubble->ShowAbove(one, 50);
  player.Play(0.1);
  EXPECT_TRUE(shown());
  bubble->ShowAbove(other, 50);
  player.Play(0.1);
  EXPECT_TRUE(shown());
  bubble->ShowAbove(other, 50);
  EXPECT_FALSE(shown()) << "a second tap closes the bubble";
  bubble->ShowAbove(other, 50);
  other->SetPosition({200, -200, 0});  // its list was scrolled
  player.Play(0.1);
  EXPECT_FALSE(shown());
}

TEST_F(SmallTest, NumbersCountUpToTheirValue) {
  auto node = Node::Make("Number", stage->SceneObject());
  auto label = node->Add<Label>();
  label->SetText("100");
  auto number = stage->AddChildView<ScrollNumberView>(node);
  number->ToValue(2000000001);
  player.Play(0.2);
  EXPECT_NE(label->Text(), "100");
  player.Play(0.5);
  EXPECT_EQ(label->Text(), "2000000001");
}

TEST_F(SmallTest, ALongPressFiresOnce) {
  auto node = Node::Make("Held", stage->SceneObject());
  RectOf(node).SetSize({300, 300});
  auto button = node->Add<TMButton>();
  button->onLongPress.Add(Count());
  Touches::Feed({0, TouchPhase::Began, ScreenSize() / 2});
  player.Play(0.9);
  EXPECT_EQ(heard, 0);
  player.Play(1.6);
  EXPECT_EQ(heard, 1);
  Touches::Feed({0, TouchPhase::Ended, ScreenSize() / 2});
  player.Play(0.1);
}

TEST_F(SmallTest, FlyingEffectsFollowAMovingTarget) {
  auto from = Node::Make("From", stage->SceneObject()), to = Node::Make("To", stage->SceneObject());
  auto thing = Node::Make("Thing", stage->SceneObject());
  for (auto node : {from, to, thing}) RectOf(node);
  to->SetWorldPosition({300, 0, 0});
  float seconds = FlyEffectManager::Instance().Fly(
      {.from = from, .to = to, .object = thing, .count = 3, .destroys = false}, Count());
  EXPECT_NEAR(seconds, 0.95f, 1e-4f);
  player.Play(0.3);
  to->SetWorldPosition({300, 500, 0});
  player.Play(0.45);
  EXPECT_EQ(heard, 0);
  player.Play(0.1);
  EXPECT_EQ(heard, 1);
  EXPECT_NEAR(stage->SceneObject()->Child(stage->SceneObject()->ChildCount() - 1)->WorldPosition().y, 500, 0.1f);
}

TEST_F(SmallTest, FlyingObjectsLandInTurnAndAreReportedOnce) {
  auto root = stage->SceneObject();
  auto to = Node::Make("To", root), thing = Node::Make("Thing", root), effect = Node::Make("Effect", root);
  for (auto node : {to, thing, effect}) RectOf(node);
  std::vector<int32_t> landed;
  const TransformFly::Landed tell{&*stage, [&](int32_t index) { landed.push_back(index); }};
  auto data = TransformFly::FlyData::defaultOne;
  EXPECT_NEAR(TransformFly::FlyToTargetTransform({100, 0}, to, thing, effect, root, data, tell), 0.8f, 1e-4f);
  auto second = root->Child(root->ChildCount() - 2);
  EXPECT_EQ(second->ChildCount(), 1u) << "each object has its own effect";
  to->SetWorldPosition({0, 400, 0});
  player.Play(0.45);
  EXPECT_TRUE(landed.empty());
  player.Play(0.1);
  EXPECT_EQ(landed, (std::vector<int32_t>{0}));
  EXPECT_GT(second->WorldPosition().y, 250) << "the object follows its target";
  Destroy(second);
  player.Play(0.2);
  EXPECT_EQ(landed, (std::vector<int32_t>{0, 1, 2})) << "destroyed objects are reported, too";

  landed.clear();
  data.duration = 0.2f;
  EXPECT_EQ(TransformFly::FlyToTargetPosByOne({}, {0, 300}, thing, nullptr, data, tell, 0.3f), 0.2f);
  player.Play(0.3);
  EXPECT_FALSE(thing);
  EXPECT_TRUE(landed.empty());
  player.Play(0.3);
  EXPECT_EQ(landed, (std::vector<int32_t>{0}));
  data.objCount = 0;
  EXPECT_EQ(TransformFly::FlyToTargetPos({}, {0, 300}, effect, nullptr, root, data, tell), 0.2f);
}
TEST_F(SmallTest, FlightPathCurvesToTheChosenSide) {
  using Side = TransformFly::ControlType;
  const Vec2 from{0, 0}, to{0, 1000};
  EXPECT_GT(TransformFly::getControlType(from, to, Side::Left).x, 50);
  EXPECT_LT(TransformFly::getControlType(from, to, Side::Right).x, -50);
  EXPECT_EQ(TransformFly::getControlType(from, {20, 20}, Side::Left), (Vec2{20, -20}))
      << "a short flight has a smaller curve";
  for (int i = 0; i < 20; ++i) {
    const Vec2 any = TransformFly::getControlType(from, {600, 1200}, Side::Custom);
    EXPECT_TRUE(any.x >= 300 && any.x <= 600 && any.y >= -600 && any.y <= -400) << any.x << " " << any.y;
  }
}

TEST_F(SmallTest, FloatingNoticesDontOverlap) {
  FlyNoticeView::Open("Loading more levels");
  player.Play(0.1);
  FlyNoticeView::Open("No connection");
  player.Play(0.6);
  player.Picture("fly-notices");
  auto height = [&](const char* word) { return player.Find(word)->WorldPosition().y; };
  EXPECT_GT(height("Loading more levels"), height("No connection") + 100) << "the notices don't overlap";
  EXPECT_TRUE(player.Sees("Loading more levels"));
  EXPECT_TRUE(player.Waits([&] { return !player.Sees("Loading more levels"); }, 1.3));
  EXPECT_TRUE(player.Sees("No connection"));
}

TEST_F(SmallTest, ScreensAreBlockedWhileAnyGuardIsHeld) {
  auto blocked = [] { return bool(UIViewSystem::Instance()->Get<NormalLayerBlock>()); };
  Guard first = NormalLayerBlock::Hold();
  {
    Guard second = NormalLayerBlock::Hold();
    first.Release();
    EXPECT_TRUE(blocked());
  }
  EXPECT_FALSE(blocked());
}
TEST_F(SmallTest, BlockedTapCountsOnceTheScreenIsFree) {
  auto button = Instantiate("Prefabs/UI/Common/Button", stage->SceneObject());
  button->Get<Button>()->Clicked.Add(Count());
  for (double waits : {0.5, 5.0, 7.0}) {
    heard = 0;
    Guard blocked = NormalLayerBlock::Hold();
    player.Play(0.1);
    player.TapAt(player.PixelsOf(*button));
    player.Play(waits);
    EXPECT_EQ(heard, 0);
    blocked.Release();
    player.Play(0.4);
    EXPECT_EQ(heard, waits < 6 ? 1 : 0) << "after " << waits << " s";
  }
}
TEST_F(SmallTest, BlockedTapIsDroppedAfterAnotherTap) {
  auto button = Instantiate("Prefabs/UI/Common/Button", stage->SceneObject());
  button->Get<Button>()->Clicked.Add(Count());
  Guard blocked = NormalLayerBlock::Hold();
  player.Play(0.1);
  player.TapAt(player.PixelsOf(*button));
  OpenNotice({.text = "Look here"});  // it opens over both
  player.Play(1);
  player.Tap("OKButton");
  player.Play(1);
  blocked.Release();
  player.Play(0.3);
  EXPECT_EQ(heard, 0);
}

TEST_F(SmallTest, AmountsShownTogetherDontOverlap) {
  auto& fly = FlySystem::Instance();
  for (float x : {-500.f, 0.f, 400.f}) {
    auto thing = Node::Make("Thing", stage->SceneObject());
    RectOf(thing).SetAnchoredPosition({x, 100});
    EXPECT_EQ(fly.PlacesAt(thing, 1).front(), fly.PlaceOf(thing));
    for (auto [count, room] : {std::pair{3, 150.f}, {8, 100.f}}) {  // a pack may hold as many
      float last = -700;
      for (Vec2 place : fly.PlacesAt(thing, size_t(count))) {
        const float at = fly.Root()->ToLocal(Vec3(place)).x;
        EXPECT_GT(at, last + room);
        EXPECT_LE(std::abs(at), 501);
        last = at;
      }
    }
  }
}

TEST_F(SmallTest, TipGrowsWithItsText) {
  auto& fly = FlySystem::Instance();
  float before = 0;
  for (const char* words :
       {"Not enough coins!", "You need a few more hammers. Win levels to find some, or look into the shop!"}) {
    fly.ShowTip(words);
    player.Play(0.1);
    auto text = player.Find(words);
    ASSERT_TRUE(text);
    const float height = text->Parent()->Rectangle()->Size().y;
    EXPECT_GT(height, text->Get<Label>()->Block().Size().y + 40);
    EXPECT_GT(height, before + 50);
    before = height;
    player.Play(2);
  }
}

TEST_F(SmallTest, PoolsReuseRecycledObjects) {
  auto& pools = GameObjectPoolManager::Instance();
  constexpr const char* kIcon = "Prefabs/UI/Common/FlyIcon";
  auto first = pools.SpawnGameObject(kIcon);
  first->SetParent(stage->SceneObject());
  pools.RecycleGameObject(first);
  EXPECT_FALSE(first->Active());
  pools.RecycleGameObject(first);
  EXPECT_EQ(player.TakeFaults(), 1) << "an object can't be recycled twice";
  EXPECT_EQ(pools.SpawnGameObject(kIcon), first);
  pools.PreloadGameObjectAsync(kIcon, 5, Count());
  EXPECT_TRUE(player.Waits([&] { return heard == 1; }));
  EXPECT_EQ(pools.GetGameObjectPool(kIcon).Unused(), 5u);
  EXPECT_FALSE(pools.SpawnGameObject("Prefabs/Nowhere"));
  pools.ClearObjectPool(kIcon);
}

TEST_F(SmallTest, HelpStaysLongEnoughToBeRead) {
  HelpPopup::Show(HelpPopup::kAddress.path, Count());
  player.Play(1);
  player.Tap("Step1");
  player.Play(1);
  EXPECT_EQ(heard, 0) << "a tap right after opening doesn't close the help";
  player.Tap("Step1");
  EXPECT_TRUE(player.Waits([&] { return heard == 1; }));
  EXPECT_FALSE(UIViewSystem::Instance()->Get<HelpPopup>());

  HelpPopup::Show(HelpPopup::kAddress.path, Count());
  player.Play(2);
  Platform::Get().BackPressed();
  EXPECT_TRUE(player.Waits([&] { return heard == 2; })) << "the back key closes the help like a tap";
}

TEST_F(SmallTest, RewardSlotIsClaimedOnlyWhenReady) {
  auto node = Instantiate("Prefabs/UI/Common/RewardSlot", stage->SceneObject());
  auto slot = stage->AddChildView<RewardSlot>(node);
  RewardSlotParam param;
  param.items = {{1, 500}, {11, 1}};
  param.claim = Count();
  slot->Refresh(param);
  player.Play(0.1);
  player.Tap("Box");
  player.Play(0.5);
  EXPECT_EQ(heard, 0);
  EXPECT_TRUE(player.Sees("Bubble")) << "a bubble shows what the slot will grant";
  player.Picture("reward-slot");
  param.state = RewardState::Ready;
  slot->Refresh(param);
  player.Play(4);
  player.Tap("Box");
  EXPECT_TRUE(player.Waits([&] { return heard == 1; }));
}

TEST_F(SmallTest, RewardSlotShowsTheCoinsThatReplaceALook) {
  auto slot = stage->AddChildView<RewardSlot>(Instantiate("Prefabs/UI/Common/RewardSlot", stage->SceneObject()));
  RewardSlotParam param;
  param.items = {{1107, 1}, {11, 1}};  // a frame for a limited time
  slot->Refresh(param);
  player.Play(0.1);
  player.Tap("Box");
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("500"));
}

TEST_F(SmallTest, CountdownsEndOnce) {
  auto node = Instantiate("Prefabs/UI/Common/Countdown", stage->SceneObject());
  node->Get<Countdown>()->Until(int64_t(ServerTime::Get().NowMs()) + 2000, Count());
  player.Play(1);
  EXPECT_EQ(heard, 0);
  EXPECT_FALSE(player.Text("Time").empty());
  player.Play(3);
  EXPECT_EQ(heard, 1);
}

TEST(Haptics, VibrateByTypeUnlessThePlayerDisabledThem) {
  Player player;
  static std::vector<std::vector<HapticsManager::Pulse>> felt;
  HapticsManager::play = [](std::span<const HapticsManager::Pulse> pulses) {
    felt.emplace_back(pulses.begin(), pulses.end());
  };
  ShakeManager::Instance().ShakeMedium();
  ShakeManager::Instance().Shake(10);
  HapticsManager::Haptics(HapticTypes::Success);
  HapticsManager::Haptics(HapticTypes::None);
  HapticsManager::Haptics(HapticTypes(99));
  ASSERT_EQ(felt.size(), 4u);
  EXPECT_EQ(felt[0][0].strength, 120);
  EXPECT_EQ(felt[1][0].milliseconds, 10);
  EXPECT_EQ(felt[2].size(), 3u);
  EXPECT_EQ(felt[3][0].milliseconds, 200) << "an unknown type has the default vibration";
  GetStorage<StorageGlobal>().shakeClose = true;
  ShakeManager::Instance().Shake(10);
  ShakeManager::Instance().ShakeLight();
  EXPECT_EQ(felt.size(), 4u);
}

TEST(SceneRoots, DivideTheWorldIntoCellsOfFiveUnits) {
  using Cell = SceneRoot::Cell;
  EXPECT_EQ(SceneRoot::convertPosToGridCoord({0, 0}), (Cell{14, 14}));
  EXPECT_EQ(SceneRoot::convertPosToGridCoord({12, -3}), (Cell{17, 14}));
  EXPECT_EQ(SceneRoot::convertPosToGridCoord({100, 100}), (Cell{29, 29}));
  EXPECT_TRUE(SceneRoot::gridShowTest(18, 12, {14, 14}));
  EXPECT_FALSE(SceneRoot::gridShowTest(18, 11, {14, 14}));
}

}  // namespace
