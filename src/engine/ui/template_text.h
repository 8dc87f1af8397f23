#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct ComponentKind;

// Reads the XML of a template and fills in all parts that it uses. Only template.cpp needs this header.

struct TemplateSource;  // the XML of one template or part, as it was written

struct TemplatePlace {  // a position in the XML, for the log
  const TemplateSource* source = nullptr;
  ptrdiff_t offset = 0;
  std::string Text() const;  // "Prefabs/UI/Popup/Pause:12"
};

struct TemplateAttribute {
  std::string name, value;
  TemplatePlace place;
  mutable bool taken = false;  // a part has used it as a parameter
};
using TemplateAttributes = std::vector<TemplateAttribute>;

struct TemplateElement {
  std::string kind;
  TemplateAttributes attributes;
  std::vector<TemplateElement> children;
  TemplatePlace place;

  const TemplateAttribute* Find(std::string_view name) const;
  void Set(TemplateAttribute attribute);  // replaces the one of the same name, or extends "add"
  std::string_view Name() const;
  TemplateElement* Child(std::string_view path);  // "A/B"; null if there is no such child
};

// Which component the name of an element adds to its node.
struct ElementKind {
  std::string_view name;
  const ComponentKind* component = nullptr;
  std::string_view setting = "", value = "";  // a setting that comes with the name
};
const ElementKind* FindElementKind(std::string_view name);

// The root element, and the text to which its places refer. ReadTemplateText returns false, with a fault in the log, if
// the text isn't XML.
struct TemplateText {
  std::shared_ptr<const TemplateSource> source;
  TemplateElement root;
};
bool ReadTemplateText(std::string xml, std::string_view address, TemplateText& to);
void ForgetTemplateParts();

void LogTemplateFault(const TemplatePlace& place, std::string_view text);

}  // namespace engine
