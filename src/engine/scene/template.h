#pragma once
#include <memory>
#include "engine/scene/asset.h"
#include "engine/scene/node.h"

namespace engine {

// A tree of nodes described in XML: each element is a node, its name says which kind, and its attributes set the
// rectangle and the components. Parsed once, instantiated many times. content/Prefabs/Sample/Everything.xml shows all
// that can be written. The code is in engine/ui/, since it has to know what screens are made of.
class Template : public Asset {
 public:
  static constexpr const char* kKind = "template";
  static std::shared_ptr<Asset> Decode(std::string xml, std::string_view address);
  ~Template() override;

  // Creates the tree below the parent and returns its root, which is called "X(Clone)" for a template X.
  Ref<Node> Instantiate(Ref<Node> parent) const;

 private:
  struct Recipe;
  std::unique_ptr<Recipe> recipe_;
};

// Creates an instance of the template at this address. Returns null, with a line in the log, if there is none. The
// address of a solid (engine/draw/solid.h) creates a node that shows it and has a physics body.
Ref<Node> Instantiate(std::string_view address, Ref<Node> parent);
// Copies a node with everything below it, as it is now. What code has attached (listeners, callbacks) isn't copied.
// Without a parent, the copy becomes the last sibling of the node.
Ref<Node> Copy(Ref<Node> node, Ref<Node> parent = nullptr);
// Templates stay in memory after their use, as long as textures leave enough room. This releases all of them, for
// example because memory is short or the content has changed.
void ForgetTemplates();

}  // namespace engine
