#include "core/scene/game_object_factory.h"

#include "engine/scene/template.h"

using namespace engine;

namespace GameObjectFactory {

Ref<Node> GetDefaultRoot() {
  static Ref<Node> root;
  if (!root) {
    root = Node::Make("GameObjectFactoryRoot");
    root->SetSurvivesScenes(true);
  }
  return root;
}
Ref<Node> Create(std::string name) { return Node::Make(std::move(name), GetDefaultRoot()); }
Ref<Node> Clone(Ref<Node> templateGo, Ref<Node> parObj) {
  if (!templateGo) return nullptr;
  auto copy = Copy(templateGo);
  if (parObj) copy->SetParent(parObj, Keep::World);
  return copy;
}

}  // namespace GameObjectFactory
