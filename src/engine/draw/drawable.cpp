#include "engine/draw/drawable.h"

#include <algorithm>

namespace engine {
namespace {
std::vector<Drawable*>& Shown() {
  static auto* shown = new std::vector<Drawable*>;
  return *shown;
}
}  // namespace

const std::vector<Drawable*>& Drawable::All() { return Shown(); }
void Drawable::OnEnabled() {
  Shown().push_back(this);
  Drawable::OnParentChanged();
}
void Drawable::OnDisabled() { std::erase(Shown(), this); }
void Drawable::OnParentChanged() {
  canvas_ = nullptr;
  for (Node* at = node()->Parent(); at && !canvas_; at = at->Parent())
    for (auto& c : at->Components())
      if (auto* drawable = dynamic_cast<Drawable*>(c.get()); drawable && drawable->IsCanvas()) canvas_ = drawable;
}

}  // namespace engine
