#pragma once
#include <optional>
#include "core/item_data.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"
#include "decoration/rules/town.h"
#include "engine/object/event.h"
#include "engine/object/guard.h"
#include "engine/object/task.h"
#include "engine/scene/math.h"
#include "items/underway.h"

class DecoMap;

// The results of building something. All of them are already stored and granted.
struct Built {
  int32_t node = 0, item = 0;
  int32_t stage = 0, area = 0, nextArea = 0;  // the finished stage and area, and the area that was unlocked; 0: none
  std::vector<ItemData> rewards;              // for finishing the area
  Underway gifts;                             // keeps the rewards out of the counters until the player has seen them
};

// Why the player comes to a building point: to look at it or change it, or to build there for the first time. Then its
// row may leave out the way back. AtOnce builds the first look without asking, if there are enough stars.
enum class Visit : uint8_t { Look, Build, AtOnce };

// The home world: what the player has built. All building is done here.
class DecoManager : public GlobalSystem<DecoManager>, public IInitable {
 public:
  void Init() override;
  void Release() override;

  // Pays and builds. Returns nullopt if the point is locked, already built or paid for by a video, if the look is sold
  // separately, or if the player has too few stars.
  std::optional<Built> Build(int32_t node, int32_t item);
  // The same for a point that is paid for by watching a video. It is built even if the screen has been closed by then.
  engine::Task<std::optional<Built>> BuildForVideo(int32_t node, int32_t item);
  // Finishes an area and grants its gift. Returns false if something is left to build there, or if the area was
  // finished before.
  bool FinishArea(DecoArea& area, Built& built);
  // Buys a look that is sold separately, for stars or island coins, and puts it on the map. Returns false if it can't
  // be bought.
  bool BuyItem(int32_t item);
  // Changes to another look that the player doesn't have to buy first.
  bool ChangeItem(int32_t node, int32_t item);

  engine::Ref<DecoWorld> CurrentWorld();
  engine::Ref<DecoWorld> FindWorld(int32_t world);
  engine::Ref<DecoArea> FindArea(int32_t area);
  engine::Ref<DecoNode> FindNode(int32_t node);
  engine::Ref<DecoItem> GetItem(int32_t item);
  // Returns how much of the area is built, from 0 to 1. Points that are paid for by videos don't count.
  float GetAreaDecorationRate(int32_t area, int32_t* count = nullptr);
  int32_t GetCurrentWorldId();
  // Changes to another world behind clouds, and unlocks it if necessary. Does nothing if there is no such world.
  engine::Task<> SwitchWorld(int32_t world);
  void LoadWorlds();  // loads them again from the current save

  // Moves to a point and opens its panel, with `item` selected if it is given. Returns false if that isn't possible. If
  // the area isn't unlocked yet, tells the player so.
  bool Select(int32_t node, int32_t item = 0, Visit visit = Visit::Look);
  // Plays an animation of a look if that is on the map now. `point` is ignored, because the item determines it.
  void BuildingPlayAnimation(int32_t point, int32_t item, std::string_view animation);
  void RewardAreaTheme(int32_t theme, int32_t stage);
  struct ThemePlace {
    int32_t stage = 1, area = 0;  // the last stage, and the area that can have it; area 0: there is no such theme
  };
  ThemePlace PlaceOfTheme(int32_t theme);
  bool OwnsTheme(int32_t theme);
  static constexpr ItemData kThemeAsCoins{kCoinItem, 2000};  // for players who already own the theme
  // Show looks on the map while the guard is held.
  engine::Guard PreviewAreaStage(int32_t theme, int32_t stage);
  // The camera shows this area if one of the items is there, or else the middle between all items.
  engine::Guard PreviewItemList(const std::vector<int32_t>& items, int32_t area = 0);

  // Islands. Only one shows at a time.
  void RequestUnlockIslandAreasConfig();
  std::vector<int32_t> GetUnlockIslandAreas();
  int32_t HomeIsland();  // the one at home: the player's choice or, while its event runs, the second one
  void ShowIslandAreaByID(int32_t area);
  engine::Task<> FocusIslandArea(int32_t area);

  engine::Ref<DecoMap> Map() const;  // null while the home world doesn't exist

  engine::Event<int32_t> NodeChanged, AreaChanged;  // by ID
  engine::Event<int32_t> ThemeChanged;              // the area's ID

 private:
  void Clear();
  using Looks = std::vector<std::pair<int32_t, int32_t>>;  // (point, item); item below 0: an empty point
  engine::Guard Preview(Looks looks, engine::Vec2 at, float cameraScale);
  void CountBuilt();
  engine::Task<> AskForIslands();
  std::optional<Built> Build(int32_t node, int32_t item, bool watched);
  void Place(DecoNode& node, int32_t item, Built& built);
  std::vector<engine::Own<DecoWorld>> worlds_;
};
