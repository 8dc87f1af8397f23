#pragma once
#include "engine/scene/node.h"

// Things that belong to no scene: they lie below one root, which stays when the scene changes.
namespace GameObjectFactory {

engine::Ref<engine::Node> GetDefaultRoot();
engine::Ref<engine::Node> Create(std::string name);
inline void Destroy(engine::Ref<engine::Node> node) { engine::Destroy(node); }
// Keeps the template's place in the world. Without a parent the copy becomes its sibling.
engine::Ref<engine::Node> Clone(engine::Ref<engine::Node> templateGo, engine::Ref<engine::Node> parObj = nullptr);

}  // namespace GameObjectFactory
