#include "ui/bound.h"

#include <string_view>

#include "engine/object/missing_reference.h"
#include "engine/ui/button.h"

using engine::Node;

namespace {

Node* FindDeep(Node* at, std::string_view name, std::string_view parent) {
  if (at->Name() == name && (parent.empty() || (at->Parent() && at->Parent()->Name() == parent))) return at;
  for (auto& child : at->Children())
    if (Node* found = FindDeep(child.get(), name, parent)) return found;
  return nullptr;
}
Node* FindTarget(Node* root, std::string_view path, std::string_view parent) {
  if (parent.empty())
    if (auto direct = root->Find(path)) return direct.get();
  return path.find('/') == path.npos ? FindDeep(root, path, parent) : nullptr;
}

}  // namespace

void Binds::BindTo(engine::Ref<Node> root) {
  for (BoundBase* b = first_; b; b = b->next_) {
    Node* found = FindTarget(root.get(), b->path_, b->parent_);
    b->Set(found);
    if (b->clicked_ && found)
      if (auto button = found->Get<engine::Button>()) button->Clicked.Add(b->clicked_);
  }
}

void BoundBase::Miss() const { throw engine::MissingReference(std::string("nothing of its kind at ") + path_); }
