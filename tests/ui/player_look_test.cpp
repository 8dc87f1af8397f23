#include <gtest/gtest.h>

#include "core/services/away_service.h"
#include "core/services/server_time_service.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"
#include "engine/ui/graphic.h"
#include "tests/play/player.h"
#include "tests/scripted_platform.h"
#include "ui/effects/shiny_effect.h"
#include "ui/fly/fly_system.h"
#include "ui/ui_root.h"
#include "ui/widgets/gold_name.h"
#include "ui/widgets/head.h"
#include "ui/widgets/rich_text_link.h"

using namespace engine;

namespace {

Ref<Label> MakeLabel(std::string name, Ref<Node> parent, Vec2 at, std::string_view style, std::string_view text) {
  auto node = Node::Make(std::move(name), parent);
  RectOf(node).Set({0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, at, {500, 80});
  auto label = node->Add<Label>();
  label->SetStyle(style);
  label->SetText(text);
  return label;
}

TEST(PlayerLook, NameIsGoldenWhileItsEffectLasts) {
  Player player;
  auto now = ServerTime::Get().NowMs();
  auto card = Node::Make("Card", UIRoot::Instance().ViewRoot());
  RectOf(card).SetSizeDelta({900, 600});
  auto back = card->Add<Image>();
  back->SetSprite("Common01Atlas/panel_orange");
  auto head = Instantiate("Prefabs/UI/Common/Head", card);
  head->SetPosition({-280, 60, 0});
  CommonUtils::UpdateAvatarShow(head, 1013, 1107, 1201);
  auto name = MakeLabel("PlayerName", card, {60, 100}, "body", "Marigold");
  auto gold = MakeLabel("PlayerName_gold", card, {60, 100}, "gold", "");
  auto alone = MakeLabel("Other", card, {60, 0}, "body", "Bramble");
  auto outlined = MakeLabel("Third", card, {60, -100}, "tag", "Clover");

  for (auto label : {name, alone, outlined}) CommonUtils::TryToAddGoldNameEffect(label, now + 60'000);
  player.Play(1.2);
  player.Picture("gold-name");
  EXPECT_FALSE(name->node()->Active());
  EXPECT_EQ(gold->Text(), "Marigold");
  EXPECT_TRUE(gold->node()->Active() && gold->node()->Get<ShinyEffect>());
  EXPECT_TRUE(alone->node()->Active() && alone->material);
  EXPECT_GT((*outlined->text_color).a, 0) << "the light can't be seen on white letters";

  CommonUtils::TryToAddGoldNameEffect(name, 0);
  EXPECT_FALSE(name->node()->Active()) << "an end time of 0 doesn't change the name";
  for (auto label : {name, alone, outlined}) CommonUtils::TryToAddGoldNameEffect(label, 0, true, true);
  EXPECT_TRUE(name->node()->Active());
  EXPECT_FALSE(gold->node()->Active());
  EXPECT_FALSE(alone->material);
  EXPECT_EQ((*outlined->text_color).a, 0);
  DestroyNow(card);
}

// Two kinds of sparks stand for effects that pictures and frames bring along.
TEST(PlayerLook, ChangingAnAvatarReplacesItsEffects) {
  constexpr const char* kTrail = "Particle/Prefabs/VFX_Trail_0";
  Player player({.tables = {{"Configs/Game/avatar",
                             R"([{"Item_id": 1001}, {"Item_id": 1002, "Fx_path": ")" + std::string(kTrail) + R"("}])"},
                            {"Configs/Game/avatarframe",
                             R"([{"Item_id": 1101, "Fx_path": ")" + std::string(kTrail) + R"("}])"}}});
  auto head = Instantiate("Prefabs/UI/Common/Head", UIRoot::Instance().ViewRoot());
  auto holder = head->Find("VFX_Icon"), point = head->Find("Frame/EffectPoint");
  auto picture = head->Find<Image>("Icon");
  for (int i = 0; i < 2; ++i) CommonUtils::UpdateAvatarShow(head, 1002, 1101, 5);
  EXPECT_EQ(holder->ChildCount(), 1u);
  EXPECT_EQ(point->ChildCount(), 1u);
  auto second = *picture->sprite;
  CommonUtils::UpdateAvatarShow(head, 77, 77, 77);  // unknown ids
  EXPECT_EQ(holder->ChildCount(), 0u);
  EXPECT_EQ(point->ChildCount(), 1u) << "unknown ids show the default frame with its effect";
  EXPECT_NE(*picture->sprite, second);
  EXPECT_FALSE(head->Find("Badge")->ActiveSelf());
}

struct Leaving : AwayService {
  int times = 0;
  void SetUrlOpening() override { ++times; }
  Service<AwayService> service{this};
};

TEST(RichTexts, OpenALinkThatIsTapped) {
  Player player;
  auto& opened = static_cast<ScriptedPlatform&>(Platform::Get()).opened;
  Leaving leaving;
  auto label = MakeLabel("Terms", UIRoot::Instance().ViewRoot(), {}, "body", "");
  label->tags = true;
  label->Restyle();
  label->SetText("Read the <a href=https://example.com/terms>terms</a>");
  label->node()->Add<RichTextLink>();
  player.Play(0.1);
  const Rect area = label->node()->Rectangle()->Area();
  auto tap = [&](size_t letter) {
    Vec2 at = label->Block().Characters()[letter].at + Vec2{area.x + 5, area.y + 8};
    Vec3 pixels = UIRoot::Instance().mUICamera->WorldToScreen(label->node()->ToWorld(Vec3(at)));
    player.TapAt(pixels.xy());
  };
  tap(2);
  EXPECT_TRUE(opened.empty());
  tap(11);
  EXPECT_EQ(opened, std::vector<std::string>{"https://example.com/terms"});
  EXPECT_EQ(leaving.times, 1);
  DestroyNow(label->node());
}

TEST(Effects, GainedTimeFliesToTheClock) {
  Player player;
  auto& fly = FlySystem::Instance();
  fly.ShowClockFlyEffect({-300, -500}, {300, 600});
  player.Play(0.45);
  player.Picture("clock-fly");
  EXPECT_TRUE(fly.Root()->FindDeep("Trail1"));
  player.Play(0.5);
  EXPECT_FALSE(fly.Root()->FindDeep("Trail1")) << "the trail returns to its pool";
}

}  // namespace
