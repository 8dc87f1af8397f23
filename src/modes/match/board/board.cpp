#include "modes/match/board/board.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/item_types.h"
#include "engine/data/text.h"
#include "engine/draw/particles.h"
#include "engine/motion/tween.h"
#include "engine/object/log.h"
#include "engine/physics/physics.h"
#include "engine/scene/layers.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/pools/game_object_pool_manager.h"

using namespace engine;

GAME_COMPONENT(Board);

namespace {
constexpr float kMeetSeconds = 0.2f, kLookSeconds = 3, kEffectSeconds = 2, kSpacing = 0.825f, kWaveSeconds = 0.55f;
constexpr int32_t kTopLayer = 999;
// The effect with which a toy releases its booster.
const char* EndOf(int32_t booster) {
  auto row = GameConfigManager::Instance()->GetItem(booster);
  switch (row ? ItemType(row->ItemType) : ItemType::None) {
    case ItemType::Lighting:
      return "Particle/Prefabs/VFX_Light01Clear";
    case ItemType::SuperLight_GoldHat:
      return "Particle/Prefabs/VFX_SuperLight01Clear";
    case ItemType::Clock:
      return "Particle/Prefabs/VFX_TimeClear";
    default:
      return "Particle/Prefabs/VFX_SpecialClear";
  }
}
// An offset towards the camera, where nothing hides a flying toy.
Vec3 TowardEye(float units) { return Vec3{0, 0.9397f, -0.342f} * units; }
}  // namespace

Ref<Board> Board::Make(const BoardPlace& place, uint64_t seed) {
  auto stage = Node::Make("Stage")->Add<Stage>();
  stage->Build(place.unit * 2 * 6.8f, {place});
  auto board = Make(place, seed, stage, true);
  stage->node()->SetParent(board->node());
  return board;
}
Ref<Board> Board::Make(const BoardPlace& place, uint64_t seed, Ref<Stage> stage, bool fingers) {
  auto node = Node::Make("Board");
  auto board = node->Add<Board>();
  board->chance_.Seed(seed);
  board->bar_.SetSlots(size_t(std::min(place.slots, 7)));
  board->tray_ = node->Add<Tray>();
  board->tray_->Build(place, stage);
  if (!fingers) return board;
  board->touch_ = node->Add<PileTouch>();
  board->touch_->find = {board.get(), &Board::At};
  board->touch_->take = {board.get(), [board = board.get()](Ref<Toy> toy) { board->Take({toy}); }};
  return board;
}

// --- the pile

Ref<Toy> Board::Add(int32_t id, int32_t layer) {
  auto toy = Toy::Make(TMatchConfigManager::Instance()->GetItem(id), node());
  if (!toy) return nullptr;
  toys_.push_back(toy);
  toy->node()->SetPosition(DropPlace(*toy, layer));
  toy->node()->SetAngles({chance_.Range(0.f, 360.f), chance_.Range(0.f, 360.f), chance_.Range(0.f, 360.f)});
  toy->GetBody()->UseGravity(!gravitySuspended_);
  if (toy->effect) toy->effect->SetScale(tray_->Place().shown / tray_->Place().unit / toy->node()->Scale().x);
  toy->node()->SetActive(true);
  return toy;
}
Vec3 Board::DropPlace(const Toy& toy, int32_t layer) {
  if (layer == 0) layer = toy.Row().Layer;
  const auto [low, high] = tray_->Drop();
  const float step = (high.y - low.y) / 7;
  auto between = [&](float from, float to, float edge = 0) {
    float y = low.y + step * chance_.Range(from, to);
    return Vec3{chance_.Range(low.x + edge, high.x - edge), y, chance_.Range(low.z + edge, high.z - edge)};
  };
  switch (layer) {
    case 1:
      return between(0, 1);
    case 2:
      return between(1, 3);
    case 3:
      return between(0, 4);
    case 4: {  // on top of what lies there
      Vec3 at = between(0, 0, 1);
      float top = low.y;
      for (Vec2 side : {Vec2{-0.1f, -0.1f}, Vec2{0.1f, -0.1f}, Vec2{0.1f, 0.1f}, Vec2{-0.1f, 0.1f}, Vec2{}})
        if (auto hit =
                PhysicsWorld::Main().Ray({at.x + side.x, high.y, at.z + side.y}, {0, -1, 0}, 100, LayerBit(kToyLayer)))
          top = std::max(top, hit.body->node()->WorldPosition().y);
      if (top > low.y) return {at.x, std::min(high.y, top + 0.5f), at.z};
      return between(6, 7);
    }
    case kTopLayer:
      return between(6, 7);
    default:
      return between(0, 0);
  }
}
Ref<Toy> Board::At(Vec2 screen) {
  Vec3 from, way;
  tray_->GetCamera()->ScreenRay(screen, from, way);
  auto hit = PhysicsWorld::Main().Ray(from, way, 100, LayerBit(kToyLayer));
  auto toy = hit ? ToyOf(hit.body->node()) : nullptr;
  return std::ranges::find(toys_, toy) == toys_.end() ? nullptr : toy;  // it may belong to another board
}
int32_t Board::CountInPile(int32_t id) const {
  return int32_t(
      std::ranges::count_if(toys_, [&](auto& toy) { return toy->hides == id || (toy->InPile() && toy->Id() == id); }));
}
void Board::SuspendGravity() {
  gravitySuspended_ = true;
  for (auto& toy : toys_) toy->GetBody()->UseGravity(false);
}
Task<> Board::Settle() {
  SuspendGravity();
  PhysicsWorld::ManualStep manual(&PhysicsWorld::Main());
  for (int frame = 0; frame < 10; ++frame) {
    for (int i = 0; i < 10; ++i) PhysicsWorld::Main().StepBy(0.016f);
    co_await NextFrame();
  }
  for (auto& toy : toys_) toy->GetBody()->Sleep();
}
Task<> Board::Fall() {
  constexpr int kFrames = 15, kSteps = 30;
  PhysicsWorld::ManualStep manual(&PhysicsWorld::Main());
  for (int frame = 0; frame < kFrames; ++frame) {
    for (int i = 0; i < kSteps; ++i) PhysicsWorld::Main().StepBy(1 / 60.f);
    co_await NextFrame();
  }
  KeepInside();
  for (auto& toy : toys_) toy->GetBody()->Sleep();
}
void Board::Release() {
  gravitySuspended_ = false;
  for (auto& toy : toys_)
    if (toy->InPile()) toy->GetBody()->UseGravity(true);
}
void Board::FitFarWall(bool banner) {
  float volume = 0;
  for (auto& toy : toys_) volume += toy->Volume();
  const auto [low, high] = tray_->Bounds();
  const float area = (high.x - low.x) * (high.z - low.z);
  Log(Format("Operate envTop envStandardVolume : {0}; totalVolume : {1}; radio : {2}", area, volume, volume / area));
  const float fill = std::clamp((volume / area - 2.8f) / 0.7f, 0.f, 1.f);
  tray_->Lean(16 + fill * (banner ? 5 : 3));
}
void Board::ShuffleAll(int32_t weakest, int32_t strongest) {
  for (auto& toy : toys_)
    if (toy->InPile() && !toy->Flies()) toy->Shuffle(chance_, weakest, strongest);
}
void Board::Uncover(Ref<Toy> toy) {
  constexpr float kWide = 2, kClear = 1.2f;
  const Vec3 at = toy->node()->WorldPosition(), way = TowardEye(1);
  float nearer = 0;
  for (auto& other : toys_) {
    const Vec3 apart = other->node()->WorldPosition() - at;
    const float before = Dot(apart, way);
    if (other != toy && before > 0 && (apart - way * before).Length() < kWide)
      nearer = std::max(nearer, before + kClear);
  }
  toy->ShowFaceUp(at + way * nearer);
}
void Board::PopAll() {
  const auto [low, high] = tray_->Bounds();
  for (auto& toy : toys_) {
    const float far = (toy->node()->WorldPosition().z - low.z) / (high.z - low.z);
    if (toy->InPile()) toy->Pop(std::max(far, 0.f) * kWaveSeconds + chance_.Range(0.f, 0.12f)).Detach();
  }
}
void Board::Discard(Ref<Toy> toy) {
  if (!toy) return;
  const int32_t hides = toy->hides;
  const bool fromBar = toy->state == Toy::State::Triple;
  const Vec3 at = toy->node()->WorldPosition();
  std::erase(toys_, toy);
  std::erase(row_, toy);
  Destroy(toy->node());
  toy->node()->SetActive(false);
  auto found = hides ? Add(hides) : nullptr;
  if (!found) return;
  found->node()->SetPosition(at);
  if (!fromBar) return;
  AudioSysManager::Instance()->PlaySound("UI_Item_Show");
  found->Throw(PlaceInPile(), chance_);
}
Vec3 Board::PlaceInPile() {
  const auto [low, high] = tray_->Drop();
  return {chance_.Range(low.x, high.x), 2.5f, chance_.Range(low.z, Lerp(low.z, high.z, 0.6f))};
}
void Board::KeepInside() {
  const auto box = tray_->Bounds();
  for (auto& toy : toys_) {
    if (!toy->InPile() || toy->Flies() || box.Contains(toy->node()->WorldPosition())) continue;
    Log("Item Position not in SceneBound, force reset to SceneBound.");
    toy->node()->SetPosition(DropPlace(*toy, kTopLayer));
    toy->GetBody()->SetVelocity({});
  }
}

// --- the bar

bool Board::Take(std::vector<Ref<Toy>> toys) {
  std::erase_if(toys, [](auto& toy) { return !toy || !toy->InPile(); });
  if (toys.empty()) return false;
  if (toys.size() == 1 && toys[0]->Row().BoosterId == kClockThing) {  // a clock works where it lies
    Taken(toys[0]);
    toys[0]->Leave(toys[0]->node()->WorldPosition(), TowardEye(2));
    Open(toys[0]).Detach();
    return true;
  }
  if (!bar_.HasRoom(toys.size())) {
    for (auto& toy : toys) toy->Refuse();
    return false;
  }
  for (auto& toy : toys) {
    auto taken = toy->Row().BoosterId ? Bar::Taken() : bar_.Take(toy);
    auto behind = std::find(row_.begin(), row_.end(), taken.behind);
    row_.insert(taken.behind && behind != row_.end() ? behind + 1 : row_.end(), toy);
    if (!taken.matched.empty()) meets_.push_back(taken.matched);
    toy->Leave(SlotOf(toy), TowardEye(6), std::min(tray_->Place().spacing / kSpacing, 1.f));
  }
  Arrange();
  for (auto& toy : toys) Taken(toy);  // only now, because a listener may use a booster that takes more toys
  return true;
}
int32_t Board::IndexOf(Ref<Toy> toy) const {
  auto at = std::find(row_.begin(), row_.end(), toy);
  return at == row_.end() ? 0 : int32_t(at - row_.begin());
}
Vec3 Board::SlotOf(Ref<Toy> toy) const {
  auto at = std::find(row_.begin(), row_.end(), toy) - row_.begin();
  return tray_->Place().Slot(std::min(int32_t(at), int32_t(bar_.Slots()) - 1));
}
void Board::Arrange() {
  for (auto& toy : row_) toy->Aim(SlotOf(toy));
}
void Board::EmptyBar() {
  const auto toys = bar_.Toys();
  for (auto& toy : toys) {
    bar_.Remove(toy);
    std::erase(row_, toy);
    toy->Throw(PlaceInPile(), chance_);
  }
  Arrange();
  for (auto& toy : toys) Returned(toy);
  Changed(int32_t(bar_.Toys().size()));
}
void Board::OnFrame(float delta) {
  for (auto& toy : std::vector(row_))
    if (toy->Advance(delta)) OnLanded(toy);
  for (auto& toy : toys_)
    if (toy->effect) toy->effect->SetWorldRotation(tray_->GetCamera()->node()->WorldRotation());
  if ((looked_ += delta) < kLookSeconds) return;
  looked_ = 0;
  KeepInside();
}
void Board::LookInside(float after) { looked_ = kLookSeconds - after; }
static bool Lands(const Ref<Toy>& toy) { return toy->state == Toy::State::Collectore; }
bool Board::HasLanded() const { return std::ranges::all_of(bar_.Toys(), &Lands); }
void Board::OnLanded(Ref<Toy> toy) {
  if (toy->Row().BoosterId) Open(toy).Detach();
  for (size_t i = 0; i < meets_.size();) {
    if (!std::ranges::all_of(meets_[i], &Lands)) {
      ++i;
      continue;
    }
    Meet(std::move(meets_[i])).Detach();
    meets_.erase(meets_.begin() + long(i));
  }
  if (bar_.Full() && HasLanded()) Full();
  Changed(int32_t(bar_.Toys().size()));
}
Task<> Board::Meet(std::vector<Ref<Toy>> three) {
  AudioSysManager::Instance()->PlaySound("Yx_Matche");
  const int32_t id = three[0]->Id();
  const Vec3 middle = three[1]->node()->WorldPosition() + TowardEye(1);
  const Color hue = three[1]->Hue();
  for (auto& toy : three) {
    toy->state = Toy::State::Triple;
    std::erase(row_, toy);
    toy->node()->SetPosition(toy->node()->Position() + TowardEye(1));  // above the others, which close the gap
    if (toy != three[1]) MoveWorldTo(toy->node(), middle, kMeetSeconds).SetEase(Ease::InBack);
  }
  Arrange();
  co_await Seconds(kMeetSeconds);
  ShowEffect("Particle/Prefabs/VFX_Mix", middle, &hue);
  Matched(id);
  Discard(three[0]);
  Discard(three[2]);
  co_await Vanish(three[1]);
}
Task<> Board::Vanish(Ref<Toy> toy) {
  auto node = Ref<Node>(toy->node());
  co_await ScaleTo(node, node->Scale() * 2, 0.15f).SetEase(Ease::OutQuad);
  co_await ScaleTo(node, 0.01f, 0.1f).SetEase(Ease::InQuad);
  Discard(toy);
}
Task<> Board::Open(Ref<Toy> toy) {
  AudioSysManager::Instance()->PlaySound("Yx_Matche");
  toy->state = Toy::State::Triple;
  const Color hue = toy->Hue();
  ShowEffect(EndOf(toy->Row().BoosterId), toy->node()->WorldPosition(), &hue);
  Opened(toy);
  std::erase(row_, toy);
  Arrange();
  co_await Vanish(toy);
}

Ref<Node> Board::ShowEffect(std::string_view address, Vec3 at, const Color* hue) {
  auto& pool = GameObjectPoolManager::Instance();
  auto effect = pool.SpawnGameObject(address);
  if (!effect) return nullptr;
  effect->SetParent(node());
  effect->SetLayer(kToyLayer, true);
  effect->SetWorldRotation(tray_->GetCamera()->node()->WorldRotation());
  effect->SetScale(tray_->Place().shown / tray_->Place().unit);
  effect->SetWorldPosition(at + TowardEye(1));
  std::vector<Ref<Particles>> all;
  effect->CollectBelow(all);
  for (auto& particles : all)
    if (hue && *particles->mixes) particles->other = *hue;
  pool.RecycleLater(effect, kEffectSeconds);
  return effect;
}
