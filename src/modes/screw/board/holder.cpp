#include "modes/screw/board/holder.h"

#include <algorithm>

#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/scene/layers.h"
#include "modes/screw/rules/bodies.h"

using namespace engine;

GAME_COMPONENT(ScrewHolder);

namespace {
constexpr int32_t kAbove = 10, kAboveAll = 15000;  // heads of the layer; ropes lie over all panels
constexpr Vec3 kBeside{0.3f, -0.3f, 0};            // the screw's colour has to be seen
constexpr float kGone = 0.25f, kFlight = 0.5f;

// A row a kind, without the first. None of them: lines alone.
struct Look {
  const char* picture;
  float size;
  const char* sound;
};
constexpr Look kLooks[] = {{},
                           {nullptr, 1, nullptr},
                           {"ScrewAtlas/ice-3", 1, "sfx_obstacle_ice"},
                           {"ScrewAtlas/shutter-closed", 1, "sfx_obstacle_switch"},
                           {"UIIconAllAtlas/bomb", 0.4f, nullptr},
                           {"UIIconAllAtlas/lock", 0.34f, "sfx_obstacle_lock"},
                           {nullptr, 1, "sfx_obstacle_chain"}};
}  // namespace

const char* SoundOf(const HeldScrew& held) {
  if (held.kind == ScrewBlocker::BombBlocker) return held.count <= 0 && !held.over ? "sfx_obstacle_bomb" : nullptr;
  return kLooks[size_t(held.kind)].sound;
}

void ScrewHolder::Build(const HeldScrew& held, int32_t layer, const std::vector<Ref<Node>>& heads) {
  kind_ = held.kind;
  head_ = heads[size_t(held.screw)];
  const int32_t order = layer * ScrewOrder::kLayer + kAbove;
  const Look& look = kLooks[size_t(kind_)];
  if (look.picture) {
    picture_ = ::Show(node(), "Picture", look.picture, order);
    picture_->node()->SetScale(look.size);
    if (look.size < 1) picture_->node()->SetPosition(kBeside);
  }
  if (kind_ == ScrewBlocker::LockBlocker) {
    key_ = ::Show(heads[size_t(held.others[0])], "Key", "UIIconAllAtlas/key", kAboveAll, {0.34f, 0.34f});
    key_->node()->SetScale(0.3f);
  } else if (kind_ == ScrewBlocker::BombBlocker) {
    auto text = Node::Make("Count", node());
    text->SetLayer(kPanelLayer);
    text->SetPosition(kBeside + Vec3{-0.03f, -0.08f, 0});
    count_ = text->Add<TextRenderer>();
    count_->font = std::string("count");
    count_->units = kScrewUnits * 0.8f;
    count_->order = order + 1;
  }
  // Each rope is drawn once, from one of its ends.
  for (int32_t other : held.others) {
    const bool rope = kind_ == ScrewBlocker::ConnectBlocker;
    if (kind_ == ScrewBlocker::LockBlocker || (rope && other < held.screw)) continue;
    auto at = Node::Make(rope ? "Rope" : "Chain", node());
    at->SetLayer(kPanelLayer);
    auto line = at->Add<LineRenderer>();
    line->order = kAboveAll;
    line->width = rope ? 0.2f : 0.36f;
    if (rope) line->color = Color::Hex(0xBD7A49);
    if (!rope) line->link = LoadShownSprite("ScrewAtlas/chain-link"), line->link_distance = 0.42f;
    lines_.push_back({other, heads[size_t(other)], line});
  }
  OnFrame(0);
  Show(held);
}
void ScrewHolder::Show(const HeldScrew& held) {
  if (kind_ == ScrewBlocker::IceBlocker && held.count > 0)
    picture_->sprite = LoadShownSprite(Format("ScrewAtlas/ice-{0}", held.count));
  if (kind_ == ScrewBlocker::ShutterBlocker)
    picture_->sprite = LoadShownSprite(held.count ? "ScrewAtlas/shutter-closed" : "ScrewAtlas/shutter-open");
  if (count_) count_->SetText(std::to_string(held.count));
  for (auto& line : lines_)
    if (kind_ == ScrewBlocker::TieBlocker &&
        std::find(held.others.begin(), held.others.end(), line.screw) == held.others.end())
      line.line->node()->SetActive(false);
  if (!held.over) return;
  if (key_) Destroy(key_->node());
  if (picture_) ScaleTo(picture_->node(), 0.01f, kGone).SetEase(Ease::InBack);
  if (count_) count_->node()->SetActive(false);
}
void ScrewHolder::OnFrame(float delta) {
  if (!head_) return;
  // A rope flies with its screws and is gone when they land.
  if (kind_ == ScrewBlocker::ConnectBlocker && head_->Parent() != node()->Parent() && (flown_ += delta) > kFlight)
    lines_.clear(), DestroyChildren(node());
  for (auto& [screw, end, line] : lines_) {
    if (!end) continue;
    const Vec3 from = head_->WorldPosition(), to = end->WorldPosition();
    line->points = {from, Lerp(from, to, 0.5f) + Vec3{0, kind_ == ScrewBlocker::ConnectBlocker ? -0.25f : 0.f, 0}, to};
  }
}
