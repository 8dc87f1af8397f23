#include "ui/fly/fly_system.h"

#include <algorithm>
#include <vector>

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "engine/data/random.h"
#include "engine/draw/particles.h"
#include "engine/object/log.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "ui/effects/triple_line_fly_effect.h"
#include "ui/fly/fly_targets.h"
#include "ui/pools/game_object_pool_manager.h"
#include "ui/rewards/item_kinds.h"
#include "ui/sound_player.h"
#include "ui/ui_root.h"

using namespace engine;

namespace {

constexpr int32_t kRootOrder = 15000;  // above all views of the layers below Loading
constexpr int32_t kMostIcons = 10;
constexpr float kFlyTime = 0.8f, kBetween = 0.15f, kGrow = 0.3f, kIconScale = 0.8f;
constexpr Vec2 kScatter{50, 20};
constexpr float kNumBelow = 20, kNumScale = 0.65f, kNumTime = 2, kNumCount = 0.5f;
constexpr float kRise = 200, kRiseTime = 1;
constexpr float kTipTime = 1.9f;

constexpr const char* kFlyItem = "Prefabs/UI/UIFly/FlyItem";
constexpr const char* kNum = "Prefabs/UI/UIFly/FlyNum";
constexpr const char* kTip = "Prefabs/UI/UIFly/FlyTip";
constexpr const char* kHintStars = "Particle/Prefabs/VFX_Hint_Stars_001";
constexpr const char* kTrail = "Particle/Prefabs/VFX_Trail_0";
constexpr const char* kClock = "Prefabs/UI/UITMatchMain/UITimeAdd";

// The sounds when icons of an item type start to fly, and when each of them lands.
struct FlySound {
  ItemType type;
  const char *start, *land;
};
constexpr const char* kLand = "Yx_fly_coin";
constexpr FlySound kSounds[] = {
    {ItemType::Coin, "Yx_Reward_fly", kLand},
    {ItemType::PersistToken, "Yx_Activity_xmas_6", kLand},
    {ItemType::MonopolyDice, "", "Yx_Activity_TD_5"},
};
constexpr FlySound kOthers{ItemType::None, "", kLand};
void Play(ItemType type, const char* FlySound::* which) {
  constexpr float kSoft = 0.6f;  // many land in a row
  auto own = std::ranges::find(kSounds, type, &FlySound::type);
  const char* name = (own == std::end(kSounds) ? kOthers : *own).*which;
  if (*name) PlayUISound(name, name == kLand ? kSoft : 1);
}

GameObjectPoolManager& Pools() { return GameObjectPoolManager::Instance(); }
RowRef<Game::Item> RowOf(int32_t itemId) {
  auto row = GameConfigManager::Instance()->GetItem(itemId);
  if (!row) LogFault("there is no item " + std::to_string(itemId) + " to fly");
  return row;
}
// Makes the counters at the upper edge of the screen jump.
void TellLanded(ItemType type) {
  if (type != ItemType::Coin && type != ItemType::Energy && type != ItemType::Star && type != ItemType::EnergyInfinity)
    return;
  CurrencyFlyAniEnd landed;
  landed.itemType = type;
  EventDispatcher::Instance().DispatchEvent(landed);
}
void PutUnder(Ref<Node> parent, Ref<Node> object) {
  object->SetParent(parent);
  object->SetPosition({});
  object->SetRotation({});
  object->SetScale(1);
}

// Icons that are flying, and the amounts that are shown with them.
struct Flying {
  ItemType type;
  Ref<Node> icon;
  bool amount = false;
};
std::vector<Flying>& AllFlying() {
  static std::vector<Flying> flying;
  return flying;
}
}  // namespace

void DropFlights(ItemType type) {
  auto& all = AllFlying();
  const auto dropped =
      std::partition(all.begin(), all.end(), [type](auto& one) { return type != ItemType::None && one.type != type; });
  const std::vector<Flying> icons(dropped, all.end());
  all.erase(dropped, all.end());
  for (auto& one : icons)
    if (one.icon) one.amount ? one.icon->SetActive(false) : KillTweens(one.icon);
}

bool ItemsFly() {
  return std::ranges::any_of(AllFlying(), [](auto& one) { return !one.amount && one.icon; });
}

std::string (*BoostSpriteName)(const Game::Item& row) = nullptr;
std::shared_ptr<const Sprite> ItemSprite(const Game::Item& row) {
  return CommonUtils::GetSprite(row.Atlas, BoostSpriteName ? BoostSpriteName(row) : row.Icon);
}

Ref<Node> FlySystem::Root() {
  if (!root_) {
    root_ = Node::Make("FlyRoot", UIRoot::Instance().mRootCanvas->node());
    RectOf(root_).Set({0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {});
    auto canvas = root_->Add<Canvas>();
    canvas->overrides = true;
    canvas->order = kRootOrder;
    auto group = root_->Add<CanvasGroup>();
    group->touchable = false;
  }
  return root_;
}

// --- single objects

Ref<Node> FlySystem::AddTrail(Ref<Node> object, bool wanted) {
  auto trail = wanted ? Pools().SpawnGameObject(kTrail) : nullptr;
  if (trail) PutUnder(object, trail);
  return trail;
}
// Returns the object to its pool, or destroys it if it isn't from one.
void FlySystem::Land(Ref<Node> object, Ref<Node> trail, const Action& action) {
  Pools().RecycleGameObject(trail);
  if (Pools().IsSpawned(object))
    Pools().RecycleGameObject(object);
  else
    Destroy(object);
  action();
}
// Dips a little below the start first, then accelerates.
Tween FlySystem::Curve(Ref<Node> object, Vec2 from, Vec2 to, float time) {
  Vec2 dip = from + Vec2{30, -30}, way = to - dip;
  float length = way.Length();
  Vec2 ahead = length > 100 ? dip + way * (100 / length) : to;
  return MoveAlong(object, {Vec3(from), Vec3(dip), Vec3(ahead), Vec3(to)}, time, Path::Smooth, true)
      .SetEase(Ease::InQuart);
}

void FlySystem::FlyObject(Ref<Node> object, const Flight& flight, Action action) {
  if (!object) return action();
  Vec2 from = flight.from;
  if (!flight.fixedPos) {
    from.x += Chance().Range(-kScatter.x, kScatter.x);
    from.y += Chance().Range(-kScatter.y, kScatter.y);
  }
  object->SetWorldPosition(Vec3(from));
  object->SetScale(0);
  auto trail = AddTrail(object, flight.trail);
  Sequence way;
  way.Append(ScaleTo(object, flight.scale, kGrow)).Append(Curve(object, from, flight.to, flight.time));
  way.SetDelay(flight.delay).SetTarget(object).OnKill({this, [object, trail, action] { Land(object, trail, action); }});
}
void FlySystem::NormalFly(Ref<Node> object, const Flight& flight, Action action) {
  if (!object) return action();
  auto trail = AddTrail(object, flight.trail);
  Curve(object, flight.from, flight.to, flight.time).SetDelay(flight.delay).OnKill({this, [trail, action] {
                                                                                      Pools().RecycleGameObject(trail);
                                                                                      action();
                                                                                    }});
}
void FlySystem::FlyObject_Flutter(Ref<Node> object, const Flight& flight, Action action) {
  if (!object) return action();
  object->SetWorldPosition(Vec3(flight.from));
  object->SetScale(0);
  auto trail = AddTrail(object, flight.trail);
  Sequence way;
  way.Append(ScaleTo(object, flight.scale, 0.2f))
      .Append(MoveWorldTo(object, Vec3(flight.to), kRiseTime).SetEase(Ease::InQuart));
  if (auto icon = object->Find<Image>("Icon"))
    way.Insert(0.8f, Change(icon, &Graphic::Alpha, &Graphic::SetAlpha, 0, 0.39f));
  way.SetDelay(flight.delay).SetTarget(object).OnKill({this, [object, trail, action] { Land(object, trail, action); }});
}

// --- items

struct FlySystem::ItemFlight {
  int32_t count;
  ItemType type;
  Vec2 to;
  Action action;
  Underway amount;
  bool dropped = false;
};

Ref<Node> FlySystem::MakeIcon(const Game::Item& row) {
  auto icon = Pools().SpawnGameObject(kFlyItem);
  if (!icon) return nullptr;
  icon->SetParent(Root());
  if (auto image = icon->Find<Image>("Icon")) {
    const auto shown = ItemKindOf(ItemType(row.ItemType)).shownItem;
    const auto other = shown ? GameConfigManager::Instance()->GetItem(shown()) : nullptr;  // as in cells
    image->SetSprite(ItemSprite(other ? *other : row));
    image->SetAlpha(1);
  }
  if (auto tag = icon->Find("InfiniteTag")) tag->SetActive(ItemType(row.ItemType) == ItemType::EnergyInfinity);
  if (auto number = icon->Find("NumberText")) number->SetActive(false);
  return icon;
}

void FlySystem::FlyIcons(int32_t itemId, int32_t count, Vec2 from, Vec2 to, float delay, bool fixedPos, Action action) {
  auto row = RowOf(itemId);
  if (!row || count < 1) return action();
  Underway amount({{itemId, count}});
  count = std::min(count, kMostIcons);
  auto flight = std::make_shared<ItemFlight>(ItemFlight{count, ItemType(row->ItemType), to, std::move(action), amount});
  for (int32_t i = 0; i < count; ++i) {
    auto icon = MakeIcon(*row);
    AllFlying().push_back({flight->type, icon});
    FlyObject(icon,
              {.from = from,
               .to = to,
               .time = kFlyTime,
               .delay = delay + kBetween * float(i),
               .scale = kIconScale,
               .fixedPos = fixedPos},
              {this, [this, flight, i, icon] {
                 flight->dropped = std::erase_if(AllFlying(), [&](auto& one) { return one.icon == icon; }) == 0;
                 OnIconLanded(flight, i);
               }});
  }
}
void FlySystem::OnIconLanded(std::shared_ptr<ItemFlight> flight, int32_t index) {
  if (!flight->dropped) {
    PlayHintStarsEffect(flight->to);
    Play(flight->type, &FlySound::land);
  }
  if (index == 0) flight->amount = {};
  if (index == flight->count - 1) Guarded("the end of a flight", [&] { flight->action(); });
  if (flight->type != ItemType::EnergyInfinity || index == 0) TellLanded(flight->type);
}

void FlySystem::FlyItem(int32_t itemId, int32_t itemNum, Vec2 srcPos, Vec2 destPos, Action action, bool playCoinAudio,
                        bool fixedPos) {
  FlyIcons(itemId, itemNum, srcPos, destPos, 0, fixedPos, std::move(action));
  // Created after the icons, so that it is drawn in front of them.
  Vec3 local = Root()->ToLocal(Vec3(srcPos));
  auto num = PlayNumEffect(local - Vec3{0, kNumBelow, 0}, itemNum);
  if (num) num->SetScale(kNumScale);
  auto row = GameConfigManager::Instance()->GetItem(itemId);
  if (!row) return;
  if (auto text = num ? num->Find<Label>("Root/UIAdd") : nullptr)
    text->SetText(CommonUtils::AmountText(*row, {itemId, itemNum}));
  AllFlying().push_back({ItemType(row->ItemType), num, true});
  if (playCoinAudio) Play(ItemType(row->ItemType), &FlySound::start);
}
void FlySystem::FlyItem(int32_t itemId, int32_t itemNum, Ref<Node> from, Action action) {
  FlyItem(itemId, itemNum, PlaceOf(from), PlaceOf(GetTargetTransform(itemId)), std::move(action));
}
void FlySystem::FlyItems(const std::vector<ItemData>& items, Ref<Node> from, const Action& action) {
  const auto places = PlacesAt(from, items.size());
  for (size_t i = 0; i < items.size(); ++i)
    FlyItem(items[i].id, items[i].cnt, places[i], PlaceOf(GetTargetTransform(items[i].id)), action);
}
std::vector<Vec2> FlySystem::PlacesAt(Ref<Node> thing, size_t count) {
  constexpr float kApart = 180, kEdge = 450;  // kEdge: visible even on the narrowest screen
  const Vec3 middle = Root()->ToLocal(Vec3(PlaceOf(thing)));
  const float half = std::min(kApart * (float(count) - 1) / 2, kEdge), edge = std::max(kEdge, std::abs(middle.x));
  const float apart = count > 1 ? 2 * half / (float(count) - 1) : 0;
  const float first = std::clamp(middle.x, half - edge, edge - half) - half;
  std::vector<Vec2> places;
  for (size_t i = 0; i < count; ++i)
    places.push_back(Root()->ToWorld({first + apart * float(i), middle.y, middle.z}).xy());
  return places;
}
void FlySystem::FlyItem_NumScroll(int32_t itemId, int32_t oldNum, int32_t newNum, Vec2 srcPos, Vec2 destPos,
                                  Action action, bool playCoinAudio) {
  FlyIcons(itemId, newNum, srcPos, destPos, kNumCount, false, std::move(action));
  Vec3 local = Root()->ToLocal(Vec3(srcPos));
  auto num = PlayNumScrollEffect(local - Vec3{0, kNumBelow, 0}, oldNum, newNum);
  if (num) num->SetScale(kNumScale);
  auto row = GameConfigManager::Instance()->GetItem(itemId);
  if (!row) return;
  AllFlying().push_back({ItemType(row->ItemType), num, true});
  if (playCoinAudio && ItemType(row->ItemType) == ItemType::Coin) Play(ItemType::Coin, &FlySound::start);
}
void FlySystem::FlyItem_Flutter(int32_t itemId, int32_t itemNum, Vec2 srcPos, Action action,
                                std::shared_ptr<const Sprite> iconSprite, float scale) {
  auto row = RowOf(itemId);
  auto icon = row ? MakeIcon(*row) : nullptr;
  if (!icon) return action();
  if (auto number = icon->Find<Label>("NumberText")) {
    number->node()->SetActive(true);
    number->SetText(iconSprite ? "" : CommonUtils::AmountText(*row, {itemId, itemNum}));
  }
  if (iconSprite) icon->Find<Image>("Icon")->SetSprite(iconSprite);
  ItemType type = ItemType(row->ItemType);
  FlyObject_Flutter(icon, {.from = srcPos, .to = srcPos + Vec2{0, kRise}, .delay = kBetween, .scale = scale},
                    {this, [type, action, amount = iconSprite ? Underway() : Underway({{itemId, itemNum}})]() mutable {
                       amount = {};
                       Guarded("the end of a flight", [&] { action(); });
                       TellLanded(type);
                     }});
}

// --- amounts, effects and tips

Ref<Node> FlySystem::ShowNum(Vec3 localPosition) {
  auto num = Pools().SpawnGameObject(kNum);
  if (!num) return nullptr;
  // The node comes from a pool, so it may still be listed from its last use.
  std::erase_if(AllFlying(), [&](auto& one) { return one.amount && (!one.icon || one.icon == num); });
  PutUnder(Root(), num);
  num->SetPosition(localPosition);
  Pools().RecycleLater(num, kNumTime);
  return num;
}
Ref<Node> FlySystem::PlayNumEffect(Vec3 localPosition, int32_t value) {
  auto num = ShowNum(localPosition);
  if (auto text = num ? num->Find<Label>("Root/UIAdd") : nullptr) text->SetText(std::to_string(value));
  return num;
}
Ref<Node> FlySystem::PlayNumScrollEffect(Vec3 localPosition, int32_t oldNum, int32_t newNum) {
  auto num = ShowNum(localPosition);
  if (auto text = num ? num->Find<Label>("Root/UIAdd") : nullptr) {
    text->SetText(std::to_string(oldNum));
    Count(float(oldNum), float(newNum), kNumCount,
          {text.get(), [text](float value) { text->SetText(std::to_string(int32_t(std::lround(value)))); }});
  }
  return num;
}
void FlySystem::PlayHintStarsEffect(Vec2 position) {
  auto stars = Pools().SpawnGameObject(kHintStars);
  if (!stars) return;
  PutUnder(Root(), stars);
  stars->SetWorldPosition(Vec3(position));
  Pools().RecycleLater(stars, 0.5f);
}
void FlySystem::ShowClockFlyEffect(Vec2 srcPos, Vec2 destPos) {
  auto clock = Pools().SpawnGameObject(kClock);
  if (!clock) return;
  PutUnder(Root(), clock);
  auto trails = clock->Get<TripleLineFlyEffect>();
  Pools().RecycleLater(clock, trails ? trails->DoMoveAnimation(Vec3(srcPos), Vec3(destPos)) : 0, true);
}

void FlySystem::ShowTip(std::string_view desc) {
  if (!canShowTip_) return;
  auto tip = Pools().SpawnGameObject(kTip);
  if (!tip) return;
  canShowTip_ = false;
  PutUnder(Root(), tip);
  if (auto text = tip->GetBelow<Label>()) text->SetKey(desc);
  CallLater(kTipTime,
            {this,
             [this, tip] {
               Pools().RecycleGameObject(tip);
               canShowTip_ = true;
             }},
            true);
}

// --- targets

namespace {
Ref<Node> FindTarget(int32_t itemId, FlyPlaces place) {
  auto row = RowOf(itemId);
  return FindFlyTarget(row ? ItemType(row->ItemType) : ItemType::None, place);
}
}  // namespace
Ref<Node> FlySystem::GetTargetTransform(int32_t itemId) { return FindTarget(itemId, kFlyHome); }
Ref<Node> FlySystem::GetShopTargetTransform(int32_t itemId) { return FindTarget(itemId, kFlyShop); }
Ref<Node> FlySystem::GetGuildTargetTransform(int32_t itemId) { return FindTarget(itemId, kFlyGuild); }
Vec2 FlySystem::PlaceOf(Ref<Node> target) {
  if (!target) return {0, UIRoot::Instance().RootHeight() / 2 + 100};
  Vec2 middle = target->Rectangle() ? target->Rectangle()->Area().Center() : Vec2();
  return target->ToWorld(Vec3(middle)).xy();
}
