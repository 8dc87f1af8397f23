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

// Shows the player where things go: rewards fly as icons to where they are counted, amounts pop up, short words appear.
// Nothing is granted here. All places are of the world; every action is called exactly once, whatever happens.
class FlySystem : public Manager<FlySystem> {
 public:
  using Action = engine::Callback<void()>;

  engine::Ref<engine::Node> Root();  // the parent of all that flies, above every screen

  // The amount pops up, and at most ten icons fly. The counters hear when the first one lands, the caller when the last
  // has. From an exact place they start there, else scattered about it.
  void FlyItem(int32_t itemId, int32_t itemNum, engine::Vec2 srcPos, engine::Vec2 destPos, Action action = nullptr,
               bool playCoinAudio = true, bool fixedPos = false);
  // From a thing on the screen to the item's usual target.
  void FlyItem(int32_t itemId, int32_t itemNum, engine::Ref<engine::Node> from, Action action = nullptr);
  // Several at once. Each calls the action.
  void FlyItems(const std::vector<ItemData>& items, engine::Ref<engine::Node> from, const Action& action = nullptr);
  // Places side by side about a thing, for amounts to be read that pop up together.
  std::vector<engine::Vec2> PlacesAt(engine::Ref<engine::Node> thing, size_t count);
  // The amount counts up from the old one to the new one first.
  void FlyItem_NumScroll(int32_t itemId, int32_t oldNum, int32_t newNum, engine::Vec2 srcPos, engine::Vec2 destPos,
                         Action action = nullptr, bool playCoinAudio = true);
  // One icon with its amount rises from its place and fades. A picture of one's own shows without a number.
  void FlyItem_Flutter(int32_t itemId, int32_t itemNum, engine::Vec2 srcPos, Action action = nullptr,
                       std::shared_ptr<const engine::Sprite> iconSprite = nullptr, float scale = 1);

  // How one thing flies.
  struct Flight {
    engine::Vec2 from, to;
    float time = 0.8f, delay = 0, scale = 0.8f;
    bool trail = true;
    bool fixedPos = false;  // exactly from there
  };
  void FlyObject(engine::Ref<engine::Node> object, const Flight& flight, Action action = nullptr);  // it is destroyed
  void FlyObject_Flutter(engine::Ref<engine::Node> object, const Flight& flight, Action action = nullptr);  // so is it
  void NormalFly(engine::Ref<engine::Node> object, const Flight& flight, Action action = nullptr);  // it stays there

  // Places are in the root's own space here.
  engine::Ref<engine::Node> PlayNumEffect(engine::Vec3 localPosition, int32_t num);
  engine::Ref<engine::Node> PlayNumScrollEffect(engine::Vec3 localPosition, int32_t oldNum, int32_t newNum);
  void PlayHintStarsEffect(engine::Vec2 position);
  void ShowClockFlyEffect(engine::Vec2 srcPos, engine::Vec2 destPos);

  // The usual target of an item; none while neither its own nor a common one is on the screen.
  engine::Ref<engine::Node> GetTargetTransform(int32_t itemId);
  engine::Ref<engine::Node> GetShopTargetTransform(int32_t itemId);
  engine::Ref<engine::Node> GetGuildTargetTransform(int32_t itemId);
  // The middle of a target; without one, a place beyond the upper edge, so that rewards always go somewhere.
  engine::Vec2 PlaceOf(engine::Ref<engine::Node> target);

  // A short word in the middle of the screen. While one shows, others are dropped.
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

// The picture of an item. Groups of players may see another one for a booster: whoever decides that sets the function.
std::shared_ptr<const engine::Sprite> ItemSprite(const Game::Item& row);
extern std::string (*BoostSpriteName)(const Game::Item& row);
