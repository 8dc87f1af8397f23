#include "engine/scene/template.h"

#include <algorithm>
#include <map>
#include <pugixml.hpp>

#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"

namespace engine {
namespace {

constexpr int kDeepest = 40;  // parts within parts; more is a circle
constexpr std::string_view kFolder = "Prefabs/UI/";

using Attributes = std::vector<std::pair<std::string, std::string>>;

const std::string* FindIn(const Attributes& attributes, std::string_view name) {
  for (auto& [key, value] : attributes)
    if (key == name) return &value;
  return nullptr;
}
void SetIn(Attributes& attributes, std::string_view name, std::string value) {
  for (auto& [key, old] : attributes)
    if (key == name) return void(old = std::move(value));
  attributes.emplace_back(name, std::move(value));
}

// An element with all its parts put in.
struct Element {
  std::string kind;
  Attributes attributes;
  std::vector<Element> children;
  std::string where;  // file and line, for the log

  std::string_view Name() const {
    auto* name = FindIn(attributes, "name");
    return name ? std::string_view(*name) : std::string_view(kind);
  }
  Element* Find(std::string_view path) {
    if (path.empty()) return this;
    auto end = path.find('/');
    for (auto& child : children)
      if (child.Name() == path.substr(0, end)) return child.Find(end == path.npos ? "" : path.substr(end + 1));
    return nullptr;
  }
  Element* Slot() {  // where the children of whoever uses the part go
    if (FindIn(attributes, "slot")) return this;
    for (auto& child : children)
      if (Element* slot = child.Slot()) return slot;
    return nullptr;
  }
};

// Attributes that say where a node is, not what is on it. A part's user sets them on the part's root.
constexpr std::string_view kNodeAttributes[] = {"name", "anchor", "at",     "size",  "pivot",  "scale",
                                                "turn", "angles", "active", "layer", "stretch"};
bool IsNodeAttribute(std::string_view name) {
  return std::find(std::begin(kNodeAttributes), std::end(kNodeAttributes), name) != std::end(kNodeAttributes);
}

struct Source {
  std::string text;
  pugi::xml_document document;
  bool Parse(std::string_view address) {
    auto result = document.load_buffer(text.data(), text.size());
    if (!result) LogFault(Format("{0}:{1}: {2}", address, Line(result.offset), result.description()));
    return result;
  }
  int64_t Line(ptrdiff_t offset) const {
    return 1 + std::count(text.begin(), text.begin() + std::clamp<ptrdiff_t>(offset, 0, ptrdiff_t(text.size())), '\n');
  }
};
const Source* FindPart(std::string_view part) {
  static std::map<std::string, std::unique_ptr<Source>, std::less<>> parts;
  auto at = parts.find(part);
  if (at != parts.end()) return at->second.get();
  auto source = std::make_unique<Source>();
  bool found = ReadAssetBytes("template", std::string(kFolder).append(part), source->text) ||
               ReadAssetBytes("template", part, source->text);
  if (!found || !source->Parse(part)) source = nullptr;
  return parts.emplace(part, std::move(source)).first->second.get();
}

class Expander {
 public:
  Element Expand(const Source& source, std::string_view address, pugi::xml_node xml, const Attributes& given) {
    Element element;
    element.kind = xml.name();
    element.where = Format("{0}:{1}", address, source.Line(xml.offset_debug()));
    for (auto a : xml.attributes()) element.attributes.emplace_back(a.name(), Fill(a.value(), given));
    std::string part;
    if (element.kind == "Use") {
      if (auto* name = FindIn(element.attributes, "part")) part = *name;
    } else if (!IsPlain(element.kind)) {
      part = "Common/" + element.kind;  // <Popup> is the part Common/Popup
    }
    if (part.empty()) {
      for (auto child : xml.children())
        if (child.type() == pugi::node_element) element.children.push_back(Expand(source, address, child, given));
      return element;
    }
    return UsePart(source, address, xml, given, std::move(element), part);
  }
  static bool IsPlain(std::string_view kind);

 private:
  Element UsePart(const Source& source, std::string_view address, pugi::xml_node xml, const Attributes& given,
                  Element use, const std::string& part) {
    const Source* inner = depth_ < kDeepest ? FindPart(part) : nullptr;
    if (!inner) {
      Log(Format("{0}: no part {1}", use.where, part));
      use.kind = "Node";
      std::erase_if(use.attributes, [](auto& a) { return !IsNodeAttribute(a.first); });
      return use;
    }
    ++depth_;
    Element made = Expand(*inner, part, inner->document.document_element(), use.attributes);
    --depth_;
    for (auto& [name, value] : use.attributes)
      if (IsNodeAttribute(name) || name.find('.') != name.npos || name == "add") SetIn(made.attributes, name, value);
    if (!FindIn(made.attributes, "name"))
      SetIn(made.attributes, "name", use.kind == "Use" ? part.substr(part.rfind('/') + 1) : use.kind);
    for (auto child : xml.children()) {
      if (child.type() != pugi::node_element) continue;
      Element inside = Expand(source, address, child, given);
      if (inside.kind != "At") {
        Element* slot = made.Slot();
        (slot ? slot : &made)->children.push_back(std::move(inside));
        continue;
      }
      auto* path = FindIn(inside.attributes, "path");
      Element* target = path ? made.Find(*path) : nullptr;
      if (!target) {
        Log(Format("{0}: {1} has no {2}", inside.where, part, path ? *path : std::string("path")));
        continue;
      }
      for (auto& [name, value] : inside.attributes)
        if (name != "path") SetIn(target->attributes, name, value);
      for (auto& more : inside.children) target->children.push_back(std::move(more));
    }
    return made;
  }
  // "{hue:green}" is what the part's user gives as hue, or green.
  static std::string Fill(std::string_view text, const Attributes& given) {
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
      size_t end =
          text[i] == '{' && i + 1 < text.size() && std::isalpha(uint8_t(text[i + 1])) ? text.find('}', i) : text.npos;
      if (end == text.npos) {
        out += text[i];
        continue;
      }
      std::string_view name = text.substr(i + 1, end - i - 1), otherwise;
      if (auto colon = name.find(':'); colon != name.npos)
        otherwise = name.substr(colon + 1), name = name.substr(0, colon);
      auto* value = FindIn(given, name);
      out += value ? std::string_view(*value) : otherwise;
      i = end;
    }
    return out;
  }
  int depth_ = 0;
};

// What an element's name puts on its node.
struct ElementKind {
  std::string_view name;
  const ComponentKind* component;
  std::string_view setting = "", value = "";  // one that comes with it
};
const std::vector<ElementKind>& ElementKinds() {
  static const std::vector<ElementKind> kinds{
      {"Node", nullptr},
      {"Screen", nullptr},
      {"Thing", nullptr},  // of the world: has a place, no rectangle
      {"At", nullptr},
      {"Image", &kComponentKind<Image>},
      {"RawImage", &kComponentKind<RawImage>},
      {"Label", &kComponentKind<Label>},
      {"Field", &kComponentKind<TouchField>},
      {"Row", &kComponentKind<Flow>},
      {"Column", &kComponentKind<Flow>, "column", "true"},
      {"Grid", &kComponentKind<Grid>},
  };
  return kinds;
}
const ElementKind* FindElementKind(std::string_view name) {
  for (auto& kind : ElementKinds())
    if (kind.name == name) return &kind;
  return nullptr;
}
bool Expander::IsPlain(std::string_view kind) { return FindElementKind(kind); }

const Field* FindSetting(const ComponentKind& kind, std::string_view name) {
  for (auto& field : *kind.settings()) {
    std::string_view own = field.name;
    if (own.ends_with('_')) own.remove_suffix(1);
    if (own == name) return &field;
  }
  return nullptr;
}

}  // namespace

struct Template::Recipe {
  struct Copied {
    size_t offset;
    void (*copy)(void*, const void*);
  };
  struct Reference {
    size_t offset;
    const SettingCodec* codec;
    std::string path, where;
  };
  struct Part {
    const ComponentKind* kind;
    Own<Component> model;  // with its settings read; none when it has none
    std::vector<Copied> copied;
    std::vector<Reference> references;
    bool enabled = true;
  };
  struct Item {
    std::string name;
    int parent = -1, layer = -1;
    bool active = true, flat = true;
    Vec2 anchor_min{0.5f, 0.5f}, anchor_max{0.5f, 0.5f}, pivot{0.5f, 0.5f}, at, size{100, 100};
    Vec3 position, scale{1, 1, 1};
    Quat rotation;
    std::vector<Part> parts;
  };
  std::vector<Item> items;
  bool has_references = false;

  void Add(const Element& element, int parent);
  void ReadPlace(const Element& element, Item& item);
  void ReadSettings(const Element& element, Item& item, const ElementKind* kind);
  Part& PartFor(Item& item, const ComponentKind& kind);
  bool SetOn(Part& part, std::string_view setting, const std::string& value, const std::string& where);
};

Template::Recipe::Part& Template::Recipe::PartFor(Item& item, const ComponentKind& kind) {
  for (auto& part : item.parts)
    if (part.kind == &kind) return part;
  return item.parts.emplace_back(Part{&kind, nullptr, {}, {}});
}

bool Template::Recipe::SetOn(Part& part, std::string_view setting, const std::string& value, const std::string& where) {
  if (setting == "enabled") return part.enabled = value != "false", true;
  const Field* field = FindSetting(*part.kind, setting);
  if (!field) return false;
  auto* codec = static_cast<const SettingCodec*>(field->codec);
  if (codec->refers) {
    std::erase_if(part.references, [&](auto& r) { return r.offset == field->offset; });
    part.references.push_back({field->offset, codec, value, where});
    return has_references = true;
  }
  if (!part.model) part.model = part.kind->make();
  if (!codec->parse(reinterpret_cast<char*>(part.model.get()) + field->offset, value, nullptr))
    Log(Format("{0}: '{1}' is no value for {2}.{3}", where, value, part.kind->name, setting));
  if (std::none_of(part.copied.begin(), part.copied.end(), [&](auto& c) { return c.offset == field->offset; }))
    part.copied.push_back({field->offset, codec->copy});
  return true;
}

void Template::Recipe::ReadPlace(const Element& element, Item& item) {
  auto get = [&](std::string_view name, auto& to) {
    auto* text = FindIn(element.attributes, name);
    if (text && !ParseSetting(*text, to)) Log(Format("{0}: '{1}' is no value for {2}", element.where, *text, name));
    return text != nullptr;
  };
  item.name = element.Name();
  get("active", item.active);
  get("layer", item.layer);
  float turn = 0;
  Vec3 angles;
  get("angles", angles);
  if (get("turn", turn)) angles.z = turn;
  if (angles != Vec3()) item.rotation = Quat::Euler(angles);
  get("scale", item.scale);
  item.flat = element.kind != "Thing";
  if (!item.flat) return void(get("at", item.position));
  std::string anchor = element.kind == "Screen" ? "fill" : "";
  if (auto* text = FindIn(element.attributes, "anchor")) anchor = *text;
  if (anchor == "fill") item.anchor_min = {0, 0}, item.anchor_max = {1, 1}, item.size = {};
  if (anchor != "fill")
    for (auto word : Split(anchor, ' ', false)) {
      auto both = [&](float Vec2::* axis, float value) {
        item.anchor_min.*axis = item.anchor_max.*axis = item.pivot.*axis = value;
      };
      if (word == "left")
        both(&Vec2::x, 0);
      else if (word == "right")
        both(&Vec2::x, 1);
      else if (word == "bottom")
        both(&Vec2::y, 0);
      else if (word == "top")
        both(&Vec2::y, 1);
      else if (word == "wide")
        item.anchor_min.x = 0, item.anchor_max.x = 1, item.pivot.x = 0.5f, item.size.x = 0;
      else if (word == "tall")
        item.anchor_min.y = 0, item.anchor_max.y = 1, item.pivot.y = 0.5f, item.size.y = 0;
      else if (word != "middle")
        Log(Format("{0}: no anchor is called {1}", element.where, word));
    }
  get("at", item.at);
  get("size", item.size);
  get("pivot", item.pivot);
}

void Template::Recipe::ReadSettings(const Element& element, Item& item, const ElementKind* kind) {
  if (kind && kind->component) {
    Part& own = PartFor(item, *kind->component);
    if (!kind->setting.empty()) SetOn(own, kind->setting, std::string(kind->value), element.where);
  }
  if (auto* names = FindIn(element.attributes, "add"))
    for (auto name : Split(*names, ' ', false)) {
      if (auto* component = FindComponentKind(name))
        PartFor(item, *component);
      else
        Log(Format("{0}: no component is called {1}", element.where, name));
    }
  for (auto& [name, value] : element.attributes) {
    if (IsNodeAttribute(name)) continue;
    if (name == "add" || name == "slot" || name == "part" || name == "path") continue;
    if (auto dot = name.find('.'); dot != name.npos) {
      auto* component = FindComponentKind(std::string_view(name).substr(0, dot));
      if (!component || !SetOn(PartFor(item, *component), std::string_view(name).substr(dot + 1), value, element.where))
        Log(Format("{0}: nothing has a setting {1}", element.where, name));
      continue;
    }
    std::string_view setting = name == "tint" ? "color" : std::string_view(name);
    bool known = false;
    for (size_t i = 0; i < item.parts.size() && !known; ++i)
      known = SetOn(item.parts[i], setting, value, element.where);
    if (!known && name == "alpha")
      known = SetOn(PartFor(item, kComponentKind<CanvasGroup>), "alpha", value, element.where);
    if (!known) Log(Format("{0}: {1} has no attribute {2}", element.where, element.kind, name));
  }
}

void Template::Recipe::Add(const Element& element, int parent) {
  const ElementKind* kind = FindElementKind(element.kind);
  Item item;
  item.parent = parent;
  ReadPlace(element, item);
  ReadSettings(element, item, kind);
  auto self = int(items.size());
  items.push_back(std::move(item));
  for (auto& child : element.children) Add(child, self);
}

Template::~Template() = default;

std::shared_ptr<Asset> Template::Decode(std::string xml, std::string_view address) {
  Source source;
  source.text = std::move(xml);
  if (!source.Parse(address)) return nullptr;
  auto made = std::make_shared<Template>();
  made->recipe_ = std::make_unique<Recipe>();
  Element root = Expander().Expand(source, address, source.document.document_element(), {});
  SetIn(root.attributes, "name", std::string(address.substr(address.rfind('/') + 1)) + "(Clone)");
  made->recipe_->Add(root, -1);
  return made;
}

Ref<Node> Template::Instantiate(Ref<Node> parent) const {
  if (!recipe_) return nullptr;
  const Recipe& recipe = *recipe_;
  std::vector<Node*> nodes;
  nodes.reserve(recipe.items.size());
  std::vector<std::pair<Component*, const Recipe::Reference*>> references;
  for (auto& item : recipe.items) {
    bool root = item.parent < 0;
    Node* node = Node::Make(item.name, root ? parent : Ref<Node>(nodes[size_t(item.parent)])).get();
    nodes.push_back(node);
    // The root sleeps until the whole tree stands: hooks then find everything in place.
    if (root || !item.active) node->SetActive(false);
    if (item.layer >= 0) node->SetLayer(item.layer);
    if (item.flat) {
      auto* rect = static_cast<UIRect*>(node->Add(kComponentKind<UIRect>));
      rect->Set(item.anchor_min, item.anchor_max, item.pivot, item.at, item.size);
    } else {
      node->SetPosition(item.position);
    }
    if (item.rotation != Quat()) node->SetRotation(item.rotation);
    if (item.scale != Vec3{1, 1, 1}) node->SetScale(item.scale);
    for (auto& part : item.parts) {
      Component* component = node->Add(*part.kind);
      auto* to = reinterpret_cast<char*>(component);
      auto* from = reinterpret_cast<const char*>(part.model.get());
      for (auto& c : part.copied) c.copy(to + c.offset, from + c.offset);
      if (!part.enabled) component->SetEnabled(false);
      for (auto& r : part.references) references.emplace_back(component, &r);
    }
  }
  for (auto& [component, r] : references)
    if (!r->codec->parse(reinterpret_cast<char*>(component) + r->offset, r->path, component->node()))
      Log(Format("{0}: nothing found at {1}", r->where, r->path));
  if (recipe.items[0].active) nodes[0]->SetActive(true);
  return nodes[0];
}

Ref<Node> Instantiate(std::string_view address, Ref<Node> parent) {
  // What was shown once is likely to be shown again: templates stay until memory is short.
  static std::map<std::string, std::shared_ptr<Template>, std::less<>> kept;
  auto at = kept.find(address);
  if (at == kept.end()) {
    auto found = LoadAsset<Template>(address);
    if (!found) return nullptr;
    at = kept.emplace(address, std::move(found)).first;
  }
  return at->second->Instantiate(parent);
}

}  // namespace engine
