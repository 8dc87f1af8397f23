#pragma once
#include <memory>
#include <string_view>
#include <vector>
#include "core/item_data.h"
#include "core/manager.h"
#include "engine/motion/tween.h"

namespace Game {
struct Item;
}
namespace engine {
struct Sprite;
}

// Shows the player where items go: rewards fly as icons to their counters, amounts pop up, short messages appear. These
// are only animations; nothing is granted here. Positions are in world space. Every action is called exactly once,
// whatever happens.
class FlySystem : public Manager<FlySystem> {
 public:
  using Action = engine::Callback<void()>;

  engine::Ref<engine::Node> Root();  // the parent of all flying objects, above the windows

  // Shows the amount and lets up to ten icons fly. The counters change when the first icon has landed; the action is
  // called when the last one has. The icons start scattered around srcPos or, with fixedPos, exactly there.
  void FlyItem(int32_t itemId, int32_t itemNum, engine::Vec2 srcPos, engine::Vec2 destPos, Action action = nullptr,
               bool playCoinAudio = true, bool fixedPos = false);
  // Flies from a node on the screen to the item's usual target.
  void FlyItem(int32_t itemId, int32_t itemNum, engine::Ref<engine::Node> from, Action action = nullptr);
  // Flies several items at once. The action is called once for each of them.
  void FlyItems(const std::vector<ItemData>& items, engine::Ref<engine::Node> from, const Action& action = nullptr);
  // Returns positions side by side around a node, so that amounts that pop up together can all be read.
  std::vector<engine::Vec2> PlacesAt(engine::Ref<engine::Node> thing, size_t count);
  // Like FlyItem, but the amount first counts up from the old number to the new one.
  void FlyItem_NumScroll(int32_t itemId, int32_t oldNum, int32_t newNum, engine::Vec2 srcPos, engine::Vec2 destPos,
                         Action action = nullptr, bool playCoinAudio = true);
  // One icon with its amount rises from srcPos and fades. If iconSprite is given, it replaces the icon, and no number
  // is shown.
  void FlyItem_Flutter(int32_t itemId, int32_t itemNum, engine::Vec2 srcPos, Action action = nullptr,
                       std::shared_ptr<const engine::Sprite> iconSprite = nullptr, float scale = 1);

  // How a single object flies.
  struct Flight {
    engine::Vec2 from, to;
    float time = 0.8f, delay = 0, scale = 0.8f;
    bool trail = true;
    bool fixedPos = false;  // starts exactly at `from`, not scattered around it
  };
  // The first two return the object to its pool, or destroy it, when it has arrived. NormalFly leaves it at its target.
  void FlyObject(engine::Ref<engine::Node> object, const Flight& flight, Action action = nullptr);
  void FlyObject_Flutter(engine::Ref<engine::Node> object, const Flight& flight, Action action = nullptr);
  void NormalFly(engine::Ref<engine::Node> object, const Flight& flight, Action action = nullptr);

  // A localPosition is in the space of Root().
  engine::Ref<engine::Node> PlayNumEffect(engine::Vec3 localPosition, int32_t num);
  engine::Ref<engine::Node> PlayNumScrollEffect(engine::Vec3 localPosition, int32_t oldNum, int32_t newNum);
  void PlayHintStarsEffect(engine::Vec2 position);
  void ShowClockFlyEffect(engine::Vec2 srcPos, engine::Vec2 destPos);

  // Returns the usual target of an item, or null if neither its own nor a common one is on the screen.
  engine::Ref<engine::Node> GetTargetTransform(int32_t itemId);
  engine::Ref<engine::Node> GetShopTargetTransform(int32_t itemId);
  engine::Ref<engine::Node> GetGuildTargetTransform(int32_t itemId);
  // Returns the centre of a target. If it is null, returns a place above the upper edge of the screen, so that rewards
  // always have somewhere to fly.
  engine::Vec2 PlaceOf(engine::Ref<engine::Node> target);

  // Shows a short message in the middle of the screen. Others are dropped while it shows.
  void ShowTip(std::string_view desc);

 private:
  struct ItemFlight;
  void FlyIcons(int32_t itemId, int32_t count, engine::Vec2 from, engine::Vec2 to, float delay, bool fixedPos,
                Action action);
  void OnIconLanded(std::shared_ptr<ItemFlight> flight, int32_t index);
  engine::Ref<engine::Node> MakeIcon(const Game::Item& row);
  engine::Ref<engine::Node> ShowNum(engine::Vec3 localPosition);
  engine::Ref<engine::Node> AddTrail(engine::Ref<engine::Node> object, bool wanted);
  static void Land(engine::Ref<engine::Node> object, engine::Ref<engine::Node> trail, const Action& action);
  engine::Tween Curve(engine::Ref<engine::Node> object, engine::Vec2 from, engine::Vec2 to, float time);
  engine::Ref<engine::Node> root_;
  bool canShowTip_ = true;
};

// Returns the picture of an item. BoostSpriteName can replace the table's picture, for tests of the boosters' pictures.
// Nothing sets it at present.
std::shared_ptr<const engine::Sprite> ItemSprite(const Game::Item& row);
extern std::string (*BoostSpriteName)(const Game::Item& row);
