#include "engine/draw/drawable.h"

#include <algorithm>

namespace engine {

GAME_COMPONENT(SortingGroup);

namespace {
std::vector<Drawable*>& Shown() {
  static auto* shown = new std::vector<Drawable*>;
  return *shown;
}
}  // namespace

const std::vector<Drawable*>& Drawable::All() { return Shown(); }
void Drawable::OnEnabled() {
  static uint32_t enabledCount = 0;
  enableOrder_ = ++enabledCount;
  Shown().push_back(this);
  Drawable::OnParentChanged();
}
void Drawable::OnDisabled() {
  // Search from the end, because what was enabled last is mostly disabled first.
  auto at = std::find(Shown().rbegin(), Shown().rend(), this);
  if (at != Shown().rend()) Shown().erase(at.base() - 1);
}

void Drawable::OnParentChanged() {
  canvas_ = nullptr;
  group_ = nullptr;
  for (Node* at = node(); at; at = at->Parent())
    for (auto& c : at->Components()) {
      auto* drawable = dynamic_cast<Drawable*>(c.get());
      if (!drawable || drawable == this) continue;
      if (!canvas_ && at != node() && drawable->IsCanvas()) canvas_ = drawable;
      if (drawable->Running() && &drawable->Kind() == &kComponentKind<SortingGroup>)
        group_ = static_cast<SortingGroup*>(drawable);
    }
}

void SortingGroup::OnEnabled() {
  Drawable::OnEnabled();
  TellMembers();
}
void SortingGroup::OnDisabled() {
  Drawable::OnDisabled();
  TellMembers();
}
void SortingGroup::TellMembers() {
  std::vector<Ref<Drawable>> members;
  node()->CollectBelow(members, false);
  for (auto& member : members)
    if (member.get() != this && member->Running()) member->OnParentChanged();
}

}  // namespace engine
