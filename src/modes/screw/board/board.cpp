#include "modes/screw/board/board.h"

#include <algorithm>
#include <cmath>

#include "engine/platform/platform.h"
#include "engine/scene/layers.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/pools/game_object_pool_manager.h"
#include "ui/shake_manager.h"
#include "ui/sound_player.h"

using namespace engine;

GAME_COMPONENT(ScrewBoard);

namespace {
constexpr float kHalfHeight = 14, kDistance = 20;
constexpr float kTrayHalf = 5.7f, kTrayWidest = 7.3f, kTrayLow = -10.3f, kTrayTop = 5.6f, kTrayFrame = 0.3f;
constexpr float kRowAt = 9.35f, kAreaAt = 7.05f, kTop = 10.45f, kBelowTray = 4.7f;  // kBelowTray: for the boosters
constexpr float kReach = 0.9f;  // radius that a thumb covers: heads are half as large, and uncovered ones further apart
constexpr float kFullWait = 0.5f;
constexpr float kHard = 3, kBetweenHits = 0.08f;  // speed of a hit that is heard, and seconds between two

Ref<ScrewBoard> open;  // the one that takes touches; only one is played at a time
Node* TouchedBoard(Vec2) { return open && !open->asleep ? open->node() : nullptr; }
}  // namespace

Ref<ScrewBoard> ScrewBoard::Make(std::shared_ptr<const ScrewPlan> plan) {
  auto board = Node::Make("Screw Board")->Add<ScrewBoard>();
  board->Build(std::move(plan));
  return board;
}
void ScrewBoard::Build(std::shared_ptr<const ScrewPlan> plan) {
  plan_ = std::move(plan);
  camera_ = Node::Make("Main Camera", node())->Add<Camera>();
  camera_->layers = int32_t(LayerBit(kPanelLayer));
  back_ = Show(node(), "Back", "", ScrewOrder::kTray - 1);
  if (auto texture = LoadAsset<Texture>("Textures/Workshop")) back_->sprite = MakeSprite(texture);
  tray_ = Show(node(), "Tray", "ScrewAtlas/tray", ScrewOrder::kTray, {0, (kTrayLow + kTrayTop) / 2});
  Fit();

  bodies_ = New<ScrewBodies>(plan_, node());
  rules_ = New<ScrewRules>(plan_, bodies_);
  for (size_t i = 0; i < plan_->panels.size(); ++i)
    bodies_->Panel(int32_t(i))->Add<ScrewPanel>()->Build(plan_->panels[i]);
  for (auto& screw : plan_->screws) {
    auto head = Node::Make("Screw", node());
    head->SetPosition(Vec3(screw.at));
    heads_.push_back(head->Add<ScrewHead>());
    heads_.back()->Build(screw);
  }
  std::vector<Ref<Node>> heads;
  for (auto& head : heads_) heads.push_back(head->node());
  for (auto& held : rules_->Blockers()) {
    auto& screw = plan_->screws[size_t(held.screw)];
    auto holder = Node::Make("Holder", node());
    holder->SetPosition(Vec3(screw.at));
    holders_.push_back(holder->Add<ScrewHolder>());
    holders_.back()->Build(held, screw, heads, bodies_);
  }
  rules_->Changed.Add({this, [this](const HeldScrew& held) {
                         holders_[size_t(&held - rules_->Blockers().data())]->Show(held);
                         if (const char* sound = SoundOf(held)) PlayUISound(sound);  // once for several of a kind
                       }});
  row_ = Node::Make("TasksView", node())->Add<BoxRow>();
  row_->node()->SetPosition({0, kRowAt, 0});
  row_->Build(plan_->boxes, HalfWidth());
  rules_->Filled.Add({row_.get(), [row = row_.get()](int32_t box) {
                        PlayUISound("sfx_close_cover");
                        row->Close(box);
                      }});
  area_ = Node::Make("SlotArea", node())->Add<SlotArea>();
  area_->node()->SetPosition({0, kAreaAt, 0});
  area_->Build(rules_->Slots());

  bodies_->Rested.Add({this, [this](int32_t) { rules_->PanelsRest(); }});
  bodies_->Gone.Add({this, [this](int32_t) { rules_->PanelsRest(); }});
  bodies_->Struck.Add({this, [this](int32_t, float speed) {
                         if (speed < kHard || quietFor_ < kBetweenHits) return;
                         quietFor_ = 0;
                         AudioSysManager::Instance()->PlaySound("sfx_panel_hit", std::min(1.f, speed / 16));
                       }});
}

float ScrewBoard::HalfWidth() const { return camera_->half_height * camera_->TargetSize().x / camera_->TargetSize().y; }
// Fits the board to the window, which may change its size in the middle of a level.
void ScrewBoard::Fit() {
  if (std::exchange(seen_, camera_->TargetSize()) == camera_->TargetSize()) return;
  // All is drawn smaller if a notch and the bar at the lower edge leave less height, or a tall window less width.
  const Rect safe = Platform::Get().safeArea;
  const float lost = 2 * kHalfHeight * (1 - safe.height);
  const float further = std::max((kTop - kTrayLow) / (kTop - kTrayLow - lost),
                                 (kTrayHalf + kTrayFrame) / kHalfHeight * seen_.y / seen_.x);
  const float middle = kTrayLow + (kHalfHeight * (1 - 2 * safe.y) - kBelowTray) * further;
  camera_->half_height = kHalfHeight * further;
  camera_->node()->SetPosition({0, middle, -kDistance});
  back_->node()->SetPosition({0, middle, 0});
  if (auto& picture = *back_->sprite)
    back_->units = std::max(2 * camera_->half_height / picture->size.y, 2 * HalfWidth() / picture->size.x);
  // The tray reaches from edge to edge, unless the screen is wider than a phone's.
  const float trayHalf = std::clamp(HalfWidth() - 2 * kTrayFrame, kTrayHalf, kTrayWidest);
  tray_->size = Vec2{trayHalf + kTrayFrame, (kTrayTop - kTrayLow) / 2 + kTrayFrame} * (2 / kScrewUnits);
  if (row_) row_->Fit(HalfWidth());
}

// --- touches

void ScrewBoard::OnEnabled() {
  open = this;
  Touches::AddSceneCaster(&TouchedBoard);
}
void ScrewBoard::OnDisabled() { Touches::RemoveSceneCaster(&TouchedBoard); }

Vec2 ScrewBoard::OnScreen(int32_t screw) const {
  return camera_->WorldToScreen(heads_[size_t(screw)]->node()->WorldPosition()).xy();
}
// Returns the nearest screw that isn't covered, because a finger is larger than a screw's head.
int32_t ScrewBoard::ScrewAt(Vec2 at) const {
  int32_t nearest = -1;
  float reach = kReach;
  for (size_t i = 0; i < heads_.size(); ++i) {
    const float distance = (plan_->screws[i].at - at).Length();
    if (distance >= reach || rules_->Taken(int32_t(i)) || bodies_->Covered(int32_t(i))) continue;
    nearest = int32_t(i);
    reach = distance;
  }
  return nearest;
}
void ScrewBoard::OnPress(const Touch& touch) {
  if (rules_->State() == ScrewGameState::InUseBooster) return Struck(touch.at);
  const int32_t screw = ScrewAt(camera_->ScreenToWorld(Vec3(touch.at, kDistance)).xy());
  if (screw < 0) return;
  if (!rules_->MayTake(screw)) return Refuse(screw);
  Taken(screw);  // before Tap, so that the tap that wins is recorded, too
  Tap(screw);
}
bool ScrewBoard::Tap(int32_t screw) {
  auto* rope = rules_->Blocker(screw, ScrewBlocker::ConnectBlocker);
  auto moves = rules_->Take(screw);
  if (moves.empty()) return false;
  AudioSysManager::Instance()->PlaySound("sfx_collect_screw");
  if (rope && !rope->over) AudioSysManager::Instance()->PlaySound("sfx_obstacle_rope_1");
  Play(moves);
  return true;
}
void ScrewBoard::Refuse(int32_t screw) {
  if (rules_->State() != ScrewGameState::InProgress) return;
  heads_[size_t(screw)]->Hop();
  for (auto& holder : holders_)
    if (holder->Screw() == screw) holder->ShowTies();
  if (rules_->HeldBy(screw, ScrewBlocker::ConnectBlocker))
    AudioSysManager::Instance()->PlaySound("sfx_obstacle_rope_2");
}

// --- what flies

void ScrewBoard::Play(const std::vector<ScrewMove>& moves) {
  for (auto& move : moves) {
    auto slot = move.box < 0 ? area_->Slot(move.slot) : row_->Slot(move.box, move.slot);
    heads_[size_t(move.screw)]->Fly(slot, {this, [this, move] { OnLanded(move); }});
  }
  Watch();
}
void ScrewBoard::OnLanded(const ScrewMove& move) {
  if (move.box >= 0) {
    row_->HideHint(move.box, move.slot);
    row_->Hop(move.box);
  }
  Play(rules_->Landed(move.screw));
  if (rules_->StartRow())
    MoveRow().Detach();
  else if (rules_->Quiet())
    Settled();
}
Task<> ScrewBoard::MoveRow() {
  do {
    co_await Seconds(kFullWait);
    while (rules_->RowWaits()) co_await NextFrame();
    const int32_t first = rules_->Box(), gone = rules_->SendBoxes();
    co_await row_->Advance(first, gone);
    Play(rules_->RowMoved());
  } while (rules_->StartRow());
  if (rules_->Quiet()) Settled();
}
// Highlights the last free slot, so that the player doesn't overlook it.
void ScrewBoard::Watch() {
  const bool last = rules_->FreeInArea() == 1 && rules_->State() == ScrewGameState::InProgress;
  area_->Warn(last, rules_->FirstFree());
}
void ScrewBoard::AddSlot(bool shown) {
  rules_->AddSlot();
  area_->Add(shown);
  if (shown) ShowDrill(area_->Slot(area_->Count() - 1));
  Watch();
}
bool ScrewBoard::OpenSecondBox() {
  if (!rules_->CanOpenSecondBox()) return false;
  row_->OpenTwo(rules_->Box());
  Play(rules_->OpenSecondBox());
  return true;
}
void ScrewBoard::ShowDrill(Ref<Node> slot) {
  constexpr float kSeconds = 2;
  auto& pool = GameObjectPoolManager::Instance();
  auto effect = pool.SpawnGameObject("Particle/Prefabs/VFX_Screw_Electricdrill");
  if (!effect) return;
  effect->SetParent(slot);
  effect->SetLayer(kPanelLayer, true);
  effect->SetPosition({});
  effect->SetScale(kScrewUnits);
  pool.RecycleLater(effect, kSeconds);
}
int32_t ScrewBoard::PanelAt(Vec2 screen) const {
  return bodies_->PanelAt(camera_->ScreenToWorld(Vec3(screen, kDistance)).xy());
}
Task<> ScrewBoard::Shatter(int32_t panel, Vec2 screen) {
  constexpr int32_t kShards = 14;
  constexpr float kRaise = 0.54f, kStrike = 0.16f, kBroken = 0.3f, kFly = 0.7f;
  TouchLock still;
  auto struck = bodies_->Panel(panel);
  if (!struck) co_return;
  const Vec2 at = struck->WorldPosition().xy(), hit = camera_->ScreenToWorld(Vec3(screen, kDistance)).xy();
  auto hammer =
      Show(node(), "Hammer", "UIIconAllAtlas/screw-hammer", ScrewOrder::kFlying + 100, hit + Vec2{1.3f, 1.2f});
  hammer->node()->SetScale(1.7f);
  co_await RotateBy(hammer->node(), {0, 0, -35}, kRaise);
  co_await RotateBy(hammer->node(), {0, 0, 80}, kStrike).SetEase(Ease::InQuad);
  Destroy(hammer->node());
  if (!struck) co_return;
  struck->Get<ScrewPanel>()->Break(hit);
  ShakeManager::Instance().ShakeSuccess();
  co_await Seconds(kBroken);
  if (!struck) co_return;
  const Color hue = struck->Get<ScrewPanel>()->Hue();
  for (int32_t i = 0; i < kShards; ++i) {
    const float way = 6.2832f * float(i) / kShards;
    const Vec2 out{std::cos(way), std::sin(way)};
    auto shard = Show(node(), "Shard", "ScrewPanelAtlas/ScrewPanelTemplate_7", ScrewOrder::kFlying, at + out * 0.5f);
    shard->color = hue;
    shard->node()->SetScale(0.14f + 0.05f * float(i % 4));
    shard->node()->SetAngles({0, 0, 57.3f * way});
    RotateBy(shard->node(), {0, 0, i % 2 ? 300.f : -260.f}, kFly);
    ScaleTo(shard->node(), 0.02f, kFly).SetEase(Ease::InQuad);
    MoveTo(shard->node(), Vec3(at + out * (2.2f + 0.5f * float(i % 3)) + Vec2{0, -1.2f}), kFly)
        .OnComplete({this, [node = Ref<Node>(shard->node())] { Destroy(node); }});
  }
  bodies_->Break(panel);
}
void ScrewBoard::OnFrame(float delta) {
  quietFor_ += delta;
  Fit();
  bodies_->Look();
}
