#pragma once
#include "engine/scene/node.h"

// Creates nodes that don't belong to a scene. They are below one common root, which survives changes of scene.
namespace GameObjectFactory {

engine::Ref<engine::Node> GetDefaultRoot();
engine::Ref<engine::Node> Create(std::string name);
inline void Destroy(engine::Ref<engine::Node> node) { engine::Destroy(node); }
// Copies a node; the copy keeps its position in the world. Without a parent, it becomes a sibling of the original.
engine::Ref<engine::Node> Clone(engine::Ref<engine::Node> templateGo, engine::Ref<engine::Node> parObj = nullptr);

}  // namespace GameObjectFactory
