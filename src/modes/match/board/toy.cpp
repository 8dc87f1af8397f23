#include "modes/match/board/toy.h"

#include <algorithm>
#include <cmath>

#include "config/t_match_config_manager.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/draw/mesh.h"
#include "engine/motion/tween.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/physics/physics.h"
#include "engine/scene/layers.h"
#include "engine/scene/template.h"
#include "ui/shake_manager.h"

using namespace engine;

namespace {
constexpr float kSize = 0.75f;          // scale of a toy whose row gives none
constexpr float kInBar = 0.5f * kSize;  // a toy of this scale fills its slot
constexpr float kMass = 2;
constexpr float kMarked = 1.1f, kMarkSeconds = 0.08f;
constexpr float kTurnSeconds = 0.1f, kShiftSeconds = 0.1f;
constexpr float kBob = 0.2f;                  // how deep a toy nods in the bar, once in two seconds
constexpr float kArc = 0.75f, kFree = 0.45f;  // seconds of a throw, and of its first part, without collisions

// Reads three numbers, such as "0.8,0.8,0.8".
Vec3 ReadVec3(std::string_view text, Vec3 otherwise) {
  auto parts = Split(text, ',', true);
  float numbers[3];
  if (parts.size() < 3) return otherwise;
  for (size_t i = 0; i < 3; ++i)
    if (!ParseNumber(parts[i], numbers[i])) return otherwise;
  return {numbers[0], numbers[1], numbers[2]};
}
const Quat& CameraTurn() {
  static const Quat turn = Quat::Euler({70, 0, 0});
  return turn;
}
}  // namespace

GAME_COMPONENT(Toy);

Ref<Toy> Toy::Make(RowRef<TMatch::Item> row, Ref<Node> parent) {
  if (!row) return nullptr;
  auto mesh = LoadAsset<Mesh>("TMatch/Item/Prefabs/" + row->PrefabName);
  if (!mesh) {
    LogFault("can not find : " + row->PrefabName + " asset.");
    return nullptr;
  }
  auto node = Node::Make(Format("{0}_{1}", row->Id, row->PrefabName), parent);
  node->SetActive(false);
  node->SetLayer(kToyLayer);
  auto toy = node->Add<Toy>();
  toy->row_ = row;
  toy->scale_ = ReadVec3(row->ScalingRatio, {1, 1, 1}) * kSize;
  toy->lies_ = CameraTurn() * Quat::Euler(ReadVec3(row->LayRot, {}));
  node->SetScale(toy->scale_);
  toy->look_ = node->Add<MeshRenderer>();
  toy->look_->SetMesh(mesh);
  node->Add<Shape>()->mesh = mesh;
  toy->body_ = node->Add<Body>();
  toy->body_->mass = kMass;
  if (!row->EffectName.empty()) toy->effect = Instantiate("Particle/Prefabs/" + row->EffectName, node);
  if (toy->effect) toy->effect->SetLayer(kToyLayer, true);
  return toy;
}

Color Toy::Hue() const {
  using ItemColor = TMatchConfigManager::ItemColor;
  static constexpr std::pair<ItemColor, const char*> kHues[] = {
      {ItemColor::Red, "red"},       {ItemColor::Purple, "purple"}, {ItemColor::White, "cream"},
      {ItemColor::Orange, "orange"}, {ItemColor::Green, "green"},   {ItemColor::Brown, "brown"},
      {ItemColor::Blue, "blue"},     {ItemColor::Black, "purple"},  {ItemColor::Pink, "pink"}};
  Color hue;
  ParseSetting("gold.base", hue);
  for (auto& [color, name] : kHues)
    if (color == CommonUtils::GetItemColor(*row_)) ParseSetting(std::string(name) + ".base", hue);
  return hue;
}
const Mesh* Toy::Look() const { return look_->GetMesh().get(); }
float Toy::Volume() const {
  Vec3 half = look_->GetMesh()->bounds.extents * scale_;
  return 8 * half.x * half.y * half.z;
}

void Toy::Mark(bool marked) {
  if (marked_ == marked) return;
  marked_ = marked;
  look_->look.marked = marked;
  KillTweens(node());
  if (!marked) return node()->SetScale(scale_);
  ShakeManager::Instance().ShakeLight();
  ScaleTo(node(), scale_ * kMarked, kMarkSeconds).SetEase(Ease::OutBack);
}
void Toy::Refuse() { body_->Accelerate({0, 500, 0}); }
void Toy::Shuffle(Random& chance, int32_t weakest, int32_t strongest) {
  Vec3 way = Normalized({chance.Range(-0.85f, 0.85f), chance.Range(0.f, 1.f), chance.Range(-0.85f, 0.85f)});
  body_->Push(way * float(chance.Range(weakest, strongest)));
  body_->Twist(Normalized({float(chance.Range(-1, 1)), 1, float(chance.Range(-1, 1))}) * 250);
}
Task<> Toy::Pop(float after) {
  co_await Seconds(after);
  if (!InPile()) co_return;
  Mark(false);
  state = State::Exploed;
  body_->SetEnabled(false);
  auto self = Ref<Node>(node());
  MoveWorldTo(self, self->WorldPosition() + Vec3{0, 2, 0.5f}, 0.3f).SetEase(Ease::OutQuad);
  co_await ScaleTo(self, scale_ * 1.25f, 0.14f).SetEase(Ease::OutQuad);
  co_await ScaleTo(self, 0.01f, 0.16f).SetEase(Ease::InQuad);
  self->SetActive(false);
}
void Toy::Explode(Vec3 center) { body_->Explode(450, center, 1); }
void Toy::Grey() {
  look_->look.tint = {0.5f, 0.5f, 0.5f};
  ScaleTo(node(), scale_ * 0.75f, 0.2f).SetEase(Ease::InBack);
}

void Toy::ShowFaceUp(Vec3 at) {
  node()->SetWorldPosition(at);
  node()->SetWorldRotation(lies_);
  body_->kind = BodyKind::Kinematic;
}

void Toy::Leave(Vec3 slot, Vec3 towardEye, float size) {
  inBar_ = kInBar * size;
  Mark(false);
  state = State::SceneToCollectore;
  body_->SetEnabled(false);
  time_ = 0;
  // Start nearer to the camera. That looks the same, but the pile can't hide the toy on its way.
  from_ = node()->WorldPosition() + towardEye;
  turn_ = node()->WorldRotation();
  scaleFrom_ = node()->Scale();
  aim_ = slot_ = slot;
  shifts_ = 0;
}
void Toy::Aim(Vec3 slot) {
  if (slot_ == slot) return;
  slot_ = slot;
  shifts_ = kShiftSeconds;
}
bool Toy::Advance(float seconds) {
  const float before = time_;
  time_ += seconds;
  if (shifts_ > 0) {
    aim_ = Lerp(aim_, slot_, std::min(seconds / shifts_, 1.f));
    shifts_ -= seconds;
  }
  const float turned = std::min(time_ / kTurnSeconds, 1.f);
  const float nods = time_ < kFlight + kDip ? std::max(time_ - kFlight, 0.f) / kDip
                                            : (1 + std::cos((time_ - kFlight - kDip) * 3.14159265f)) / 2;
  node()->SetWorldPosition(Lerp(from_, aim_, Eased(Ease::OutQuad, std::min(time_ / kFlight, 1.f))) -
                           Vec3{0, kBob * nods, 0});
  node()->SetWorldRotation(Lerp(turn_, lies_, turned));
  node()->SetScale(Lerp(scaleFrom_, Vec3{inBar_, inBar_, inBar_}, turned));
  if (time_ < kFlight + kDip || before >= kFlight + kDip) return false;
  state = State::Collectore;
  return true;
}
void Toy::Throw(Vec3 to, Random& chance) {
  const Vec3 gravity{0, -30, 0};
  body_->kind = BodyKind::Dynamic;
  const Vec3 small = node()->Scale();
  node()->SetScale(scale_);  // the body adopts this scale when it is enabled
  body_->SetEnabled(true);
  node()->SetScale(small);
  ScaleTo(node(), scale_, 0.2f).SetEase(Ease::Linear);
  body_->SetVelocity((to - node()->WorldPosition()) / kArc - gravity * (kArc / 2));
  body_->SetTurnSpeed({chance.Range(-360.f, 360.f), chance.Range(-360.f, 360.f), chance.Range(-360.f, 360.f)});
  FallBack().Detach();
}
Task<> Toy::FallBack() {
  state = State::Scene;
  flies_ = true;
  body_->SetCollides(false);
  // Count physics steps, because on a slow phone things fall more slowly than the game's time passes.
  for (float flown = 0; flown < kFree; flown += Time().fixedDelta) co_await PhysicsStep{};
  body_->SetCollides(true);
  flies_ = false;
}
