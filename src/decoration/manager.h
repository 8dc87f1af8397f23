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

// What a purchase brought about. All of it is stored and granted already.
struct Built {
  int32_t node = 0, item = 0;
  int32_t stage = 0, area = 0, nextArea = 0;  // finished by it, and opened; 0: none
  std::vector<ItemData> rewards;              // of the area
  Underway gifts;                             // the same, until the player has seen them
};

// The home world: what the player has built, and the one place where he builds.
class DecoManager : public GlobalSystem<DecoManager>, public IInitable {
 public:
  void Init() override;
  void Release() override;

  // Pays and builds. None: it is closed or built, the look has its own price, or there are too few stars.
  std::optional<Built> Build(int32_t node, int32_t item);
  // The same for a point that a video pays for. It is built though the screen has gone meanwhile.
  engine::Task<std::optional<Built>> BuildForVideo(int32_t node, int32_t item);
  // A look with a price of its own, also one for island coins; it then stands there. False: it can't be bought.
  bool BuyItem(int32_t item);
  // Another look, of those that need no buying.
  bool ChangeItem(int32_t node, int32_t item);

  engine::Ref<DecoWorld> CurrentWorld();
  engine::Ref<DecoWorld> FindWorld(int32_t world);
  engine::Ref<DecoArea> FindArea(int32_t area);
  engine::Ref<DecoNode> FindNode(int32_t node);
  engine::Ref<DecoItem> GetItem(int32_t item);
  // How much of it is built, of what stars pay for: 0 to 1.
  float GetAreaDecorationRate(int32_t area, int32_t* count = nullptr);
  int32_t GetCurrentWorldId();
  // Behind clouds, and opens it when it was closed. Nothing for one that there isn't.
  engine::Task<> SwitchWorld(int32_t world);
  void LoadWorlds();  // anew, from the present save

  // Flies there and opens the point's panel, with a look chosen when one is named.
  // False: it isn't open yet, and the player was told.
  bool Select(int32_t node, int32_t item = 0, bool atOnce = false);
  // Of the look that stands there; the point tells nothing that the look doesn't know.
  void BuildingPlayAnimation(int32_t point, int32_t item, std::string_view animation);
  void RewardAreaTheme(int32_t theme, int32_t stage);
  struct ThemePlace {
    int32_t stage = 1, area = 0;  // its last stage, and the area that wears it; no area: there is no such look
  };
  ThemePlace PlaceOfTheme(int32_t theme);
  bool OwnsTheme(int32_t theme);
  static constexpr ItemData kThemeAsCoins{kCoinItem, 2000};  // for who owns it already
  // Shows a look of a theme area for as long as it is held.
  engine::Guard PreviewAreaStage(int32_t theme, int32_t stage);
  engine::Guard PreviewItemList(const std::vector<int32_t>& items, float cameraScale);

  // Islands. Only one shows at a time.
  void RequestUnlockIslandAreasConfig();
  std::vector<int32_t> GetUnlockIslandAreas();
  void ShowIslandAreaByID(int32_t area);
  engine::Task<> FocusIslandArea(int32_t area);

  engine::Ref<DecoMap> Map() const;  // none while there is no home on the screen

  engine::Event<int32_t> NodeChanged, AreaChanged;  // by number

 private:
  void Clear();
  using Looks = std::vector<std::pair<int32_t, int32_t>>;  // by point; below 0: nothing stands there
  engine::Guard Preview(Looks looks, engine::Vec2 at, float cameraScale);
  void CountBuilt();
  engine::Task<> AskForIslands();
  std::optional<Built> Build(int32_t node, int32_t item, bool watched);
  void Place(DecoNode& node, int32_t item, Built& built);
  std::vector<engine::Own<DecoWorld>> worlds_;
};
