#include "modes/screw/board/holder.h"

#include <algorithm>
#include <cmath>

#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/scene/layers.h"
#include "modes/screw/board/head.h"
#include "modes/screw/rules/bodies.h"

using namespace engine;

GAME_COMPONENT(ScrewHolder);

namespace {
constexpr int32_t kAbove = 10, kAboveAll = 15000;  // drawn above the heads of the layer; ropes lie over all panels
constexpr Vec3 kBeside{0.3f, -0.3f, 0};            // so that the screw's colour can be seen
// Places in the picture of a bomb: the burning end of its fuse, its number, and the shape of its screw.
constexpr Vec2 kFuse = Vec2{34, 39} * kScrewUnits, kNumber = Vec2{24, -25} * kScrewUnits, kShape{-0.04f, -0.04f};
constexpr float kFaint = 0.6f, kTiesShow = 1.2f;  // opacity of chains, which lie over the panels; seconds of ShowTies
constexpr size_t kMostTies = 3;
constexpr float kGone = 0.25f;
constexpr float kKeyWaits = 0.14f, kKeyFlies = 1, kKeyPower = -3;

// One row for each ScrewBlocker; the first is NONE. Without a picture, only lines are drawn.
struct Look {
  const char* picture;  // {0}: its screw's hue, {1}: how many others hold it
  float size;
  const char* sound;
};
constexpr Look kLooks[] = {{},
                           {nullptr, 1, nullptr},
                           {"ScrewAtlas/ice-3", 1, "sfx_obstacle_ice"},
                           {"ScrewAtlas/shutter-closed", 1, "sfx_obstacle_switch"},
                           {"ScrewAtlas/bomb_{0}", 1, nullptr},
                           {"UIIconAllAtlas/lock", 0.46f, "sfx_obstacle_lock"},
                           {"ScrewAtlas/tie-{1}", 1, "sfx_obstacle_chain"}};
}  // namespace

const char* SoundOf(const HeldScrew& held) {
  if (held.kind == ScrewBlocker::BombBlocker) return held.count <= 0 && !held.over ? "sfx_obstacle_bomb" : nullptr;
  if (held.kind == ScrewBlocker::ShutterBlocker && held.over) return nullptr;  // it leaves with its screw
  return kLooks[size_t(held.kind)].sound;
}

void ScrewHolder::Build(const HeldScrew& held, const ScrewPlanScrew& screw, const std::vector<Ref<Node>>& heads,
                        Ref<ScrewBodies> bodies) {
  kind_ = held.kind;
  screw_ = held.screw;
  bodies_ = bodies;
  head_ = heads[size_t(held.screw)];
  const int32_t order = screw.layer * ScrewOrder::kLayer + kAbove;
  const Look& look = kLooks[size_t(kind_)];
  if (look.picture) {
    picture_ =
        ::Show(node(), "Picture",
               Format(look.picture, HueOf(screw.color), std::clamp<size_t>(held.others.size(), 1, kMostTies)), order);
    picture_->node()->SetScale(look.size);
    if (look.size < 1) picture_->node()->SetPosition(kBeside);
  }
  if (kind_ == ScrewBlocker::LockBlocker) {
    key_ = ::Show(heads[size_t(held.others[0])], "Key", "UIIconAllAtlas/key", kAboveAll, {0.34f, 0.34f});
    key_->node()->SetScale(0.4f);
  } else if (kind_ == ScrewBlocker::BombBlocker) {
    auto text = Node::Make("Count", node());
    text->SetLayer(kPanelLayer);
    text->SetPosition(Vec3(kNumber));
    count_ = text->Add<TextRenderer>();
    count_->font = std::string("count");
    count_->hue = std::string(HueOf(screw.color));
    count_->units = kScrewUnits * 0.86f;
    count_->order = order + 1;
    ::Show(picture_->node(), "Shape", Format("ScrewAtlas/{0}_{1}", PictureOf(screw.shape), HueOf(screw.color)), order,
           kShape);
    spark_ = ::Show(node(), "Sparks", "Common01Atlas/spark", order + 1, kFuse);
    spark_->color = Color::Hex(0xFFC31F);
  }
  // Each rope is drawn once, from one of its ends.
  for (int32_t other : held.others) {
    const bool rope = kind_ == ScrewBlocker::ConnectBlocker;
    if (kind_ == ScrewBlocker::LockBlocker || (rope && other < held.screw)) continue;
    auto tie = Node::Make(rope ? "Rope" : "Chain", node())->Add<Rope>();
    if (rope) {
      tie->AddLine(kAboveAll, 0.3f, Color::Hex(0x7A4325));
      tie->AddLine(kAboveAll + 1, 0.2f, Color::Hex(0xE0A467));
    } else {
      auto line = tie->AddLine(kAboveAll, 0.26f, Color::Hex(0xFFFFFF, kFaint));
      line->link = LoadShownSprite("ScrewAtlas/chain-link");
      line->link_distance = 0.31f;
      chains_.push_back(line);
    }
    // A rope follows its screws, also when they hop.
    auto end = [rope](Ref<Node> head) { return rope ? head->Find("ScrewBody") : head; };
    tie->Tie(end(head_), end(heads[size_t(other)]), rope);
    lines_.push_back({other, heads[size_t(other)], tie});
  }
  Show(held);
}
void ScrewHolder::Show(const HeldScrew& held) {
  if (kind_ == ScrewBlocker::IceBlocker && held.count > 0)
    picture_->sprite = LoadShownSprite(Format("ScrewAtlas/ice-{0}", held.count));
  if (kind_ == ScrewBlocker::ShutterBlocker)
    picture_->sprite = LoadShownSprite(held.count ? "ScrewAtlas/shutter-closed" : "ScrewAtlas/shutter-open");
  if (kind_ == ScrewBlocker::TieBlocker && !held.others.empty())
    picture_->sprite = LoadShownSprite(Format("ScrewAtlas/tie-{0}", std::min(held.others.size(), kMostTies)));
  if (count_) {
    count_->SetText(std::to_string(held.count));
    if (held.count <= 1) count_->color = Color::Hex(0xFF8F7C);
  }
  for (auto& line : lines_)
    if (line.rope && (held.over || std::find(held.others.begin(), held.others.end(), line.screw) == held.others.end()))
      line.rope->LetGo();
  const bool bang = kind_ == ScrewBlocker::BombBlocker && held.count <= 0 && !held.over;
  if (picture_ && !held.over) {
    const float size = kLooks[size_t(kind_)].size;
    CompleteTweens(picture_->node());
    picture_->node()->SetScale(size * (bang ? 2.6f : 1.25f));
    ScaleTo(picture_->node(), size, bang ? 0.5f : 0.2f).SetEase(Ease::OutBack);
  }
  if (!held.over) return;
  if (count_) count_->node()->SetActive(false), spark_->node()->SetActive(false);
  if (!key_) return Open();
  // The key flies to its lock, which is open already.
  key_->node()->SetParent(node(), Keep::World);
  JumpTo(key_->node(), picture_->node()->Position(), kKeyPower, 1, kKeyFlies)
      .SetDelay(kKeyWaits)
      .OnUpdate({this, &ScrewHolder::TurnKey})
      .OnComplete({this, &ScrewHolder::Open});
}
// The key flies with its bit in front.
void ScrewHolder::TurnKey() {
  const Vec3 way = picture_->node()->Position() - key_->node()->Position();
  if (way.Length() > 1e-3f) key_->node()->SetAngles({0, 0, std::atan2(way.x, -way.y) * kDegrees});
}
void ScrewHolder::ShowTies() { tiesShown_ = kTiesShow; }
void ScrewHolder::Open() {
  if (key_) Destroy(key_->node());
  if (picture_) ScaleTo(picture_->node(), 0.01f, kGone).SetEase(Ease::InBack);
}
void ScrewHolder::OnFrame(float delta) {
  if (spark_ && bodies_) {  // a bomb only counts while its screw isn't covered
    time_ += delta;
    spark_->node()->SetScale(bodies_->Covered(screw_) ? 0 : 0.35f + 0.12f * std::sin(time_ * 21));
  }
  if (tiesShown_ > 0) {
    tiesShown_ = std::max(tiesShown_ - delta, 0.f);
    for (auto& chain : chains_)
      if (chain) chain->color = Color::Hex(0xFFFFFF, std::min(1.f, kFaint + 2 * tiesShown_));
  }
  if (kind_ != ScrewBlocker::ConnectBlocker || !head_) return;
  // A rope flies with its screws and falls when both have landed.
  auto landed = [this](Ref<Node> head) {
    return head && head->Parent() != node()->Parent() && !head->Get<ScrewHead>()->Flying();
  };
  for (auto& line : lines_)
    if (line.rope && line.rope->Tied() && landed(head_) && landed(line.end)) line.rope->LetGo();
}
