#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct ComponentKind;

// What a template's XML says, with all its parts put in. Only the template reader needs this.
struct TemplateSource;

struct TemplatePlace {  // where something stands, for the log
  const TemplateSource* source = nullptr;
  ptrdiff_t offset = 0;
  std::string Text() const;  // "Prefabs/UI/Popup/Pause:12"
};

struct TemplateAttribute {
  std::string name, value;
  TemplatePlace place;
  mutable bool taken = false;  // by a part that asks for it
};
using TemplateAttributes = std::vector<TemplateAttribute>;

struct TemplateElement {
  std::string kind;
  TemplateAttributes attributes;
  std::vector<TemplateElement> children;
  TemplatePlace place;

  const TemplateAttribute* Find(std::string_view name) const;
  void Set(TemplateAttribute attribute);  // in place of the one of that name
  std::string_view Name() const;
  TemplateElement* Child(std::string_view path);  // "A/B"; none when there is none
};

// What an element's name puts on its node.
struct ElementKind {
  std::string_view name;
  const ComponentKind* component = nullptr;
  std::string_view setting = "", value = "";  // one that comes with it
};
const ElementKind* FindElementKind(std::string_view name);

// A template's text with what its places refer to. None, with a fault in the log, when it isn't XML.
struct TemplateText {
  std::shared_ptr<const TemplateSource> source;
  TemplateElement root;
};
bool ReadTemplateText(std::string xml, std::string_view address, TemplateText& to);
void ForgetTemplateParts();

void LogTemplateFault(const TemplatePlace& place, std::string_view text);

}  // namespace engine
