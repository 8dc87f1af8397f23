/*
 * Gathers everything once, in the constructor, so the lists don't follow later changes to the
 * tree. With a null root they all stay empty, and the two First methods return null.
 */
#pragma once
#include <vector>
#include "core/reserved/transform_util.h"
#include "engine/draw/mesh.h"
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"

// The components on a node and below it, by type, each in the order of the tree.
struct ComponentCollector {
  explicit ComponentCollector(engine::Ref<engine::Node> root) {
    if (!root) return;
    // Goes in before the visit, so that Transforms[0] is the root.
    Transforms.push_back(root);
    GameObjectVisitor::VisitChildren(root, [this](engine::Ref<engine::Node> node) { Transforms.push_back(node); });
    root->CollectBelow(Renderers);
    root->CollectBelow(BoxColliders);
    root->CollectBelow(ParticleSystems);
    root->CollectBelow(MeshFilters);
  }
  engine::Ref<engine::Drawable> FirstRenderer() const { return Renderers.empty() ? nullptr : Renderers[0]; }
  engine::Ref<engine::MeshRenderer> FirstMeshFilter() const { return MeshFilters.empty() ? nullptr : MeshFilters[0]; }

  std::vector<engine::Ref<engine::Node>> Transforms;
  std::vector<engine::Ref<engine::Drawable>> Renderers;
  // The element type is engine::Shape, so nothing here narrows the list to boxes.
  std::vector<engine::Ref<engine::Shape>> BoxColliders;
  std::vector<engine::Ref<engine::Particles>> ParticleSystems;
  std::vector<engine::Ref<engine::MeshRenderer>> MeshFilters;
};
