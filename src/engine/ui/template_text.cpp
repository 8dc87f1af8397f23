/*
 * Reads template XML into a tree of elements in which each use of a part is replaced by that
 * part's own content. ReadTemplateText parses the text and hands its root to an Expander, which
 * goes down the tree, fills in parameters, loads parts through FindPart and merges attributes,
 * changes and children into them. Parsed parts stay in a static map until ForgetTemplateParts, and
 * elements point back to their sources for fault messages.
 */
#include "engine/ui/template_text.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <pugixml.hpp>

#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/scene/asset.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"

namespace engine {

struct TemplateSource {
  std::string address, text;
  pugi::xml_document document;

  bool Parse() {
    // load_buffer parses a copy, so text stays as it was read and TemplatePlace::Text can count
    // its lines.
    auto result = document.load_buffer(text.data(), text.size());
    if (!result) LogTemplateFault({this, result.offset}, result.description());
    return result;
  }
};

std::string TemplatePlace::Text() const {
  if (!source) return "a template";
  auto& text = source->text;
  auto end = text.begin() + std::clamp<ptrdiff_t>(offset, 0, ptrdiff_t(text.size()));
  return Format("{0}:{1}", source->address, 1 + std::count(text.begin(), end, '\n'));
}
void LogTemplateFault(const TemplatePlace& place, std::string_view text) {
  LogFault(place.Text().append(": ").append(text));
}

const TemplateAttribute* TemplateElement::Find(std::string_view name) const {
  for (auto& a : attributes)
    if (a.name == name) return &a;
  return nullptr;
}
void TemplateElement::Set(TemplateAttribute attribute) {
  for (auto& a : attributes)
    if (a.name == attribute.name) {
      // Adds to the components that are already there.
      if (a.name == "add") attribute.value = a.value + " " + attribute.value;
      return void(a = std::move(attribute));
    }
  attributes.push_back(std::move(attribute));
}
std::string_view TemplateElement::Name() const {
  auto* name = Find("name");
  return name ? std::string_view(name->value) : std::string_view(kind);
}
// Goes one name down per call; an empty path is the element itself. Only the first child with a
// matching name is searched, so a later one of the same name can't be reached.
TemplateElement* TemplateElement::Child(std::string_view path) {
  if (path.empty()) return this;
  auto end = path.find('/');
  for (auto& child : children)
    if (child.Name() == path.substr(0, end)) return child.Child(end == path.npos ? "" : path.substr(end + 1));
  return nullptr;
}

const ElementKind* FindElementKind(std::string_view name) {
  static const std::vector<ElementKind> kinds{
      {"Node"},
      {"Screen"},  // fills its parent
      {"Thing"},   // in the 3D world: has a position, but no rectangle
      {"At"},      // changes an element of a part; creates no node
      {"Image", &kComponentKind<Image>},
      {"RawImage", &kComponentKind<RawImage>},
      {"Label", &kComponentKind<Label>},
      {"Field", &kComponentKind<TouchField>},
      {"Row", &kComponentKind<Flow>},
      {"Column", &kComponentKind<Flow>, "column", "true"},
      {"Grid", &kComponentKind<Grid>},
  };
  for (auto& kind : kinds)
    if (kind.name == name) return &kind;
  return nullptr;
}

namespace {

constexpr int kDeepest = 40;  // parts within parts; if there are more, a part contains itself
constexpr std::string_view kFolder = "Prefabs/UI/";

auto& Parts() {
  static auto* parts = new std::map<std::string, std::shared_ptr<TemplateSource>, std::less<>>;
  return *parts;
}
// Looks in kFolder first, then takes the name as a full address. A part that is missing or can't
// be parsed is kept as null, so it is not read again until the map is cleared.
const TemplateSource* FindPart(std::string_view part) {
  auto at = Parts().find(part);
  if (at != Parts().end()) return at->second.get();
  auto source = std::make_shared<TemplateSource>();
  source->address = std::string(kFolder).append(part);
  bool found = ReadAssetBytes("template", source->address, source->text);
  if (!found) {
    source->address = part;
    found = ReadAssetBytes("template", part, source->text);
  }
  if (!found || !source->Parse()) source = nullptr;
  return Parts().emplace(part, std::move(source)).first->second.get();
}

// Fills in a part's parameters: "{hue:green}" becomes the hue that is given where the part is used, or green.
std::string Fill(std::string_view text, const TemplateAttributes& given) {
  std::string out;
  for (size_t i = 0; i < text.size(); ++i) {
    // Only a brace followed by a letter and closed later opens a parameter; other braces, such as
    // in "{0}", are copied as they stand.
    bool opens = text[i] == '{' && i + 1 < text.size() && std::isalpha(uint8_t(text[i + 1]));
    size_t end = opens ? text.find('}', i) : text.npos;
    if (end == text.npos) {
      out += text[i];
      continue;
    }
    std::string_view name = text.substr(i + 1, end - i - 1), otherwise;
    if (auto colon = name.find(':'); colon != name.npos)
      otherwise = name.substr(colon + 1), name = name.substr(0, colon);
    auto at = std::find_if(given.begin(), given.end(), [&](auto& a) { return a.name == name; });
    // Tells UsePart that the part has consumed this attribute, so it isn't passed on to the root
    // node.
    if (at != given.end()) at->taken = true;
    // With hue given as red, "icon_{hue:green}" gives "icon_red", and without a hue "icon_green".
    // If there is no fallback either, the parameter becomes empty text.
    out += at != given.end() ? std::string_view(at->value) : otherwise;
    i = end;
  }
  return out;
}

bool HasSlot(const TemplateElement& element) {
  return element.Find("slot") || std::any_of(element.children.begin(), element.children.end(), HasSlot);
}
void RemoveSlots(TemplateElement& element) {
  std::erase_if(element.attributes, [](auto& a) { return a.name == "slot"; });
  for (auto& child : element.children) RemoveSlots(child);
}
// Returns the element of a part that receives the children given where the part is used.
TemplateElement& SlotOf(TemplateElement& element) {
  // The first element with a slot in depth-first order wins; a part without one takes the children
  // at its root.
  if (element.Find("slot")) return element;
  for (auto& child : element.children)
    if (HasSlot(child)) return SlotOf(child);
  return element;
}

class Expander {
 public:
  // The parameters in `given` come from the use of the part that `source` holds. For the outermost
  // text they are empty, so each parameter there takes its fallback. Values are filled in before a
  // part is used, so the part receives finished attributes.
  TemplateElement Expand(const TemplateSource& source, pugi::xml_node xml, const TemplateAttributes& given) {
    TemplateElement element;
    element.kind = xml.name();
    element.place = {&source, xml.offset_debug()};
    for (auto a : xml.attributes())
      if (element.Find(a.name()))
        LogTemplateFault(element.place, Format("{0} is given twice", a.name()));
      else
        element.attributes.push_back({a.name(), Fill(a.value(), given), element.place});
    std::string part;
    if (element.kind == "Use") {
      auto* named = element.Find("part");
      part = named ? named->value : "";
    } else if (!FindElementKind(element.kind)) {
      part = "Common/" + element.kind;  // <Popup> is the part Common/Popup
    }
    if (!part.empty() || element.kind == "Use") {
      // At a depth of 40 a part counts as missing, which ends the recursion of a part that
      // contains itself.
      const TemplateSource* inner = depth_ < kDeepest ? FindPart(part) : nullptr;
      if (inner) return UsePart(source, xml, given, std::move(element), part, *inner);
      ReplaceUnknown(element, part);
    }
    for (auto child : xml.children())
      if (child.type() == pugi::node_element) element.children.push_back(Expand(source, child, given));
    std::erase_if(element.children, [&](auto& child) {
      if (child.kind != "At") return false;
      LogTemplateFault(child.place, "At is allowed only directly in the use of a part");
      return true;
    });
    return element;
  }

 private:
  // An element that is no part but has the name of a component, such as <ScrollView>, becomes a node with that
  // component. Anything else becomes an empty node, so that the rest of the screen still shows.
  static void ReplaceUnknown(TemplateElement& element, const std::string& part) {
    if (!element.Find("name")) element.Set({"name", element.kind, element.place});
    if (element.kind != "Use" && FindComponentKind(element.kind)) {
      element.Set({"add", element.kind, element.place});
    } else {
      LogTemplateFault(element.place, element.kind == "Use" ? Format("there is no part '{0}'", part)
                                                            : Format("there is no element '{0}'", element.kind));
      constexpr std::string_view kKept[] = {"name", "anchor", "at", "size", "pivot", "active"};
      std::erase_if(element.attributes,
                    [&](auto& a) { return std::find(std::begin(kKept), std::end(kKept), a.name) == std::end(kKept); });
    }
    element.kind = "Node";
  }

  TemplateElement UsePart(const TemplateSource& source, pugi::xml_node xml, const TemplateAttributes& given,
                          TemplateElement use, const std::string& part, const TemplateSource& inner) {
    ++depth_;
    // The part sees only the attributes of its use as parameters, and Fill marks those it takes.
    // The loop below reads the marks, so this has to run first.
    TemplateElement made = Expand(inner, inner.document.document_element(), use.attributes);
    --depth_;
    // Attributes that the part doesn't use as a {parameter} are meant for its root node.
    for (auto& a : use.attributes)
      if ((!a.taken || a.name == "name") && a.name != "part" && a.name != "slot") made.Set(a);
    // Nameless roots are named after the part: a Use of "Common/Popup" gives Popup.
    if (!made.Find("name"))
      made.Set({"name", use.kind == "Use" ? part.substr(part.rfind('/') + 1) : use.kind, use.place});
    // These children are added only after all At changes, so a path in At can't find them, and the
    // slot is looked up in the changed part.
    std::vector<TemplateElement> inside;
    for (auto child : xml.children()) {
      if (child.type() != pugi::node_element) continue;
      if (std::string_view(child.name()) == "At")
        Change(made, part, Expand(source, child, given));
      else
        inside.push_back(Expand(source, child, given));
    }
    std::move(inside.begin(), inside.end(), std::back_inserter(SlotOf(made).children));
    // The part's slot is filled now. It stays open only if this element is itself the slot of an outer part.
    if (!use.Find("slot"))
      RemoveSlots(made);
    else if (!HasSlot(made))
      made.Set({"slot", "true", use.place});
    return made;
  }
  // <At path="Face/Icon" sprite="..."/> changes the attributes of that element of the part, and adds children to it.
  static void Change(TemplateElement& made, std::string_view part, TemplateElement change) {
    auto* path = change.Find("path");
    TemplateElement* target = path ? made.Child(path->value) : nullptr;
    if (!target)
      return LogTemplateFault(change.place,
                              path ? Format("{0} has nothing at '{1}'", part, path->value) : "At needs a path");
    // Children are appended, while attributes go through Set, so add extends the target's
    // components and other values are replaced.
    std::move(change.children.begin(), change.children.end(), std::back_inserter(target->children));
    for (auto& a : change.attributes)
      if (a.name != "path") target->Set(std::move(a));
  }
  int depth_ = 0;
};

}  // namespace

bool ReadTemplateText(std::string xml, std::string_view address, TemplateText& to) {
  auto source = std::make_shared<TemplateSource>();
  source->address = address;
  source->text = std::move(xml);
  if (!source->Parse()) return false;
  // The elements' places point to the source, so the result shares ownership of it.
  to.source = source;
  to.root = Expander().Expand(*source, source->document.document_element(), {});
  return true;
}
// Must not run while expanded elements are still in use, as their places can point to the sources
// that are dropped here.
void ForgetTemplateParts() { Parts().clear(); }

}  // namespace engine
