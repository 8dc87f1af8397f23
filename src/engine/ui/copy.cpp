#include <utility>
#include <vector>

#include "engine/scene/template.h"
#include "engine/ui/ui_rect.h"

namespace engine {

namespace {

struct Copier {
  std::vector<std::pair<Node*, Node*>> made;  // each node with its copy
  struct Reference {
    const SettingCodec* codec;
    void* setting;
    Node* leadsTo;
  };
  std::vector<Reference> references;

  Node* Make(Node& from, Ref<Node> parent) {
    Node* to = Node::Make(from.Name(), parent).get();
    made.emplace_back(&from, to);
    to->SetActive(false);
    to->SetLayer(from.Layer());
    if (UIRect* rect = from.Rectangle())
      RectOf(to).Set(rect->AnchorMin(), rect->AnchorMax(), rect->Pivot(), rect->AnchoredPosition(), rect->SizeDelta());
    else
      to->SetPosition(from.Position());
    to->SetRotation(from.Rotation());
    to->SetScale(from.Scale());
    // Hooks of the new components may change the original's components and children. The copy itself is skipped if it
    // lies within the original.
    for (size_t i = 0; i < from.Components().size(); ++i)
      if (Component& component = *from.Components()[i]; component.Kind().make && &component != from.Rectangle())
        CopyComponent(component, *to);
    for (size_t i = 0; i < from.ChildCount(); ++i)
      if (from.Child(i) != made[0].second) Make(*from.Child(i), to);
    return to;
  }
  void CopyComponent(Component& from, Node& node) {
    Component* to = node.Add(from.Kind());
    for (auto& field : *from.Kind().settings()) {
      auto* codec = static_cast<const SettingCodec*>(field.codec);
      void *setting = SettingIn(*to, field.offset), *source = SettingIn(from, field.offset);
      if (codec->refers)
        references.push_back({codec, setting, codec->nodeOf(source)});
      else
        codec->copy(setting, source);
    }
    if (!from.Enabled()) to->SetEnabled(false);
  }
  // Makes references to nodes within the original lead to their copies.
  void Refer() {
    for (auto& reference : references) {
      Node* target = reference.leadsTo;
      for (auto& [from, to] : made)
        if (from == target) target = to;
      reference.codec->refer(reference.setting, target);
    }
  }
};

}  // namespace

Ref<Node> Copy(Ref<Node> node, Ref<Node> parent) {
  if (!node) return nullptr;
  Copier copier;
  Node* copy = copier.Make(*node, parent ? parent : Ref<Node>(node->Parent()));
  copier.Refer();
  // The nodes are activated last, so that hooks find the whole copy in place.
  for (size_t i = copier.made.size(); i-- > 0;)
    if (copier.made[i].first->ActiveSelf()) copier.made[i].second->SetActive(true);
  return copy;
}

}  // namespace engine
