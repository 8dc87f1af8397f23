#pragma once
#include <memory>
#include "engine/scene/asset.h"
#include "engine/scene/node.h"

namespace engine {

// A tree of nodes described in XML: an element is a node, its name says what the node is, attributes set its rectangle
// and components. Read once, then made many times. content/Prefabs/Sample/Everything.xml shows all that can be written;
// engine/ui/ reads it, since it has to know what screens are made of.
class Template : public Asset {
 public:
  static constexpr const char* kKind = "template";
  static std::shared_ptr<Asset> Decode(std::string xml, std::string_view address);
  ~Template() override;

  // Makes the tree under a parent, in this call. The node is named "X(Clone)".
  Ref<Node> Instantiate(Ref<Node> parent) const;

 private:
  struct Recipe;
  std::unique_ptr<Recipe> recipe_;
};

// None, with a line in the log, when there is no such template. The address of a solid thing makes one that has weight.
Ref<Node> Instantiate(std::string_view address, Ref<Node> parent);
// Another one like this node, with all below it, as it is now. What code hung on it (listeners, callbacks) isn't
// copied. Without a parent it becomes the last sibling.
Ref<Node> Copy(Ref<Node> node, Ref<Node> parent = nullptr);
// Templates stay in memory once they were used. This lets go of them: when memory is short or the content has changed.
void ForgetTemplates();

}  // namespace engine
