#include <gtest/gtest.h>

#include <array>
#include <set>

#include "decoration/actors/town_life.h"
#include "decoration/manager.h"
#include "decoration/map/deco_map.h"
#include "engine/motion/skeleton.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"
#include "tests/play/player.h"
#include "ui/quality_mgr.h"

using namespace engine;

namespace {

TEST(TownWays, HaveTheSameCurveInBothDirections) {
  PathPoint from, to;
  to.position = {4, 0};
  const Vec2 low{1, -2}, high{4, 3};
  struct Case {
    std::optional<Vec2> cp1, cp2;
    Vec2 quarter;
  } cases[]{
      {{}, {}, {1, 0}},
      {low, {}, {0.625f, -0.75f}},
      {{}, low, {0.625f, -0.75f}},
      {low, high, {1.046875f, -0.421875f}},
  };
  for (auto& [cp1, cp2, quarter] : cases) {
    const PathSegment way{&from, &to, cp1, cp2};
    for (auto [part, reverse] : {std::pair(0.25f, false), {0.75f, true}}) {
      EXPECT_NEAR(way.At(part, reverse).x, quarter.x, 1e-5);
      EXPECT_NEAR(way.At(part, reverse).y, quarter.y, 1e-5);
    }
    EXPECT_EQ(way.At(0, true), to.position);
  }
}

TEST(TownWays, PasserByCountsAndPausesDependOnTheStage) {
  TableNpcPoint row;
  row.changeStage = {0, 10};
  row.wanderCount = "[5-5],[11-11]";
  row.wanderCD1 = "[7-7],[1000000000-1000000000]";  // the second one is too long to be kept inside the string itself
  const PathPoint place{&row};
  EXPECT_EQ(place.SpawnCount(3), 5);
  EXPECT_EQ(place.SpawnCount(11), 11);
  EXPECT_EQ(place.WanderPause(0, 3), 7);
  EXPECT_EQ(place.WanderPause(0, 11), 1000000000);
}

// Past the corner of the square, where two ways meet.
TEST(TownWays, ABikeTakesBendsSmoothlyAtAnEvenSpeed) {
  Player player;
  auto map = DecoMap::Make(*DecoManager::Instance()->CurrentWorld());
  Ref<DecoBike> bike;
  const Vec2 start{-7.75f, -0.1f};
  ASSERT_TRUE(player.Waits(
      [&] {
        for (auto& one : map->Town().node()->Children())
          if (auto found = one->Get<DecoBike>(); found && (found->Position() - start).Length() < 1) bike = found;
        return bool(bike);
      },
      60));
  constexpr double kFrame = 1 / 30.0;
  Vec2 at = bike->Position(), before;
  float least = 1e9f, most = 0, turn = 1;
  for (int i = 0; i < 60 * 30 && bike && at.x < 7; ++i) {
    Step(kFrame);
    const Vec2 step = bike->Position() - at;
    at = bike->Position();
    if (std::abs(at.x) > 0.1f) least = std::min(least, step.Length());  // where they meet, a frame ends early
    most = std::max(most, step.Length());
    if (i > 0) turn = std::min(turn, Dot(step, before) / (step.Length() * before.Length()));
    before = step;
  }
  EXPECT_GE(at.x, 7) << "the bike gets round the corner";
  EXPECT_GT(least, most * 0.9f);
  EXPECT_GT(turn, 0.98f) << "the bike makes no sharp turn";
}

// Each picture has its painted parts on top.
TEST(TownWays, PassersByAndVehiclesHaveVaryingColours) {
  Player player;
  QualityMgr::Level = QualityMgr::QualityLevel::VeryHigh;
  auto map = DecoMap::Make(*DecoManager::Instance()->CurrentWorld());
  using Rgb = std::array<float, 3>;
  const std::map<std::string, size_t> parts{{"car", 1}, {"bike", 2}, {"woman", 3}, {"man", 2}};
  std::map<std::string, std::set<Rgb>> colours;
  std::vector<Ref<Node>> known;
  Rgb hair{};
  for (int i = 0; i < 400; ++i) {
    player.Play(1);
    for (auto& one : map->Town().node()->Children()) {
      auto kind = parts.find(one->Name());
      if (kind == parts.end() || std::ranges::find(known, Ref<Node>(one)) != known.end()) continue;
      known.push_back(one);
      std::vector<Ref<SpriteRenderer>> layers;
      one->CollectBelow(layers);
      ASSERT_EQ(layers.size(), kind->second + 1) << kind->first;
      for (size_t k = 1; k < layers.size(); ++k) {
        const Color color = layers[k]->color;
        const Rgb rgb{color.r, color.g, color.b};
        colours[kind->first].insert(rgb);
        if (k != 2 || !kind->first.ends_with("man")) continue;
        EXPECT_NE(rgb, hair) << "two people in a row have the same hair colour";
        hair = rgb;
      }
    }
  }
  for (auto& [who, count] : parts) EXPECT_GT(colours[who].size(), count) << who;
}

// Authors can use templates instead of still pictures.
TEST(TownWays, WalkersAndSceneryCanBeAnimated) {
  Player player({.tables = {{"Configs/Decoration/npc", R"([{"id":1,"prefabName":"Walker","walk":"LeftDown_Walk",
                                                            "walk_B":"RightUp_Walk","idle":"LeftDown_Idle"}])"},
                            {"Configs/Decoration/worlditemconfig1",
                             R"([{"itemId":"Fire","x":1,"y":2},{"itemId":"Off","decoType":2}])"}}});
  QualityMgr::Level = QualityMgr::QualityLevel::VeryHigh;
  const char* address = "Prefabs/Decoration/Walker";
  const auto figure =
      KeepAsset(Template::kKind, address,
                Template::Decode(R"(<Thing add="SkeletonRenderer" data="Prefabs/Sample/Walker"/>)", address));
  auto map = DecoMap::Make(*DecoManager::Instance()->CurrentWorld());
  EXPECT_TRUE(map->node()->Find("Surface/Scenery/Fire(Clone)"));
  EXPECT_TRUE(player.Waits(
      [&] {
        auto toy = map->Town().node()->GetBelow<SkeletonRenderer>();
        return toy && toy->pose.Current().ends_with("_Walk");
      },
      20));
}

// Their pauses don't pass while the player is elsewhere.
TEST(TownWays, NoCrowdOfPassersByWaitsForThePlayer) {
  Player player;
  auto map = DecoMap::Make(*DecoManager::Instance()->CurrentWorld());
  const auto count = [&] {
    std::vector<Ref<WanderNpc>> all;
    map->node()->CollectBelow(all);
    return all.size();
  };
  player.Play(3);
  EXPECT_EQ(count(), 1u);
  map->node()->SetActive(false);
  player.Play(200);
  map->node()->SetActive(true);
  player.Play(3);
  EXPECT_EQ(count(), 1u);
}

}  // namespace
