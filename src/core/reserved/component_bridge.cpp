#include "core/reserved/component_bridge.h"

using namespace engine;

// The first bridge handles all bridges of the node. The node is deactivated meanwhile, so that all added components
// wake together.
void ComponentBridge::OnCreated() {
  if (inited_) return;
  Ref<Node> own = node();
  own->SetActive(false);
  std::vector<Ref<ComponentBridge>> bridges;
  for (auto& component : own->Components())
    if (auto* bridge = dynamic_cast<ComponentBridge*>(component.get())) bridges.push_back(bridge);
  for (auto& bridge : bridges) {
    bridge->inited_ = true;
    if (auto target = bridge->AddTargetComponent()) target->SetEnabled(bridge->Enabled());
    own->Remove(bridge);
  }
  own->SetActive(true);
}
