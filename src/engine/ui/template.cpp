/*
 * Turns template XML into a recipe and builds trees of nodes from it as often as asked. Decode
 * lets ReadTemplateText expand the parts, then flattens the elements into a list in which parents
 * come before their children. Template::Instantiate walks that list once, making nodes and
 * components and copying settings from model components, and resolves references when the whole
 * tree exists. The free Instantiate finds or loads the template for an address and keeps it in a
 * static map, which ForgetTemplates empties.
 */
#include "engine/scene/template.h"

#include <algorithm>
#include <map>

#include "engine/data/text.h"
#include "engine/draw/mesh.h"
#include "engine/draw/texture_use.h"
#include "engine/object/log.h"
#include "engine/ui/canvas.h"
#include "engine/ui/template_text.h"

namespace engine {

struct Template::Recipe {
  struct Copied {
    size_t offset;
    void (*copy)(void*, const void*);
  };
  // A setting that refers to something in the tree has its own target in each instance, so its
  // path is kept and parsed anew every time. The place is stored as finished text for the fault
  // message.
  struct Reference {
    size_t offset;
    const SettingCodec* codec;
    std::string path, where;
  };
  struct Part {
    const ComponentKind* kind;
    Own<Component> model;  // holds the settings to copy; null if there are none
    std::vector<Copied> copied;
    std::vector<Reference> references;
    bool enabled = true;

    // A setting that is given twice is listed once: the model already holds the later value.
    void Copy(const Field& field, const SettingCodec& codec) {
      if (std::none_of(copied.begin(), copied.end(), [&](auto& c) { return c.offset == field.offset; }))
        copied.push_back({field.offset, codec.copy});
    }
  };
  struct Item {
    std::string name;
    // A parent of -1 marks the root, and a layer below 0 leaves the node's layer as Node::Make set
    // it.
    int32_t parent = -1, layer = -1;
    uint32_t children = 0;
    bool active = true, flat = true;
    Vec2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f}, at, size{100, 100};
    Vec3 position, scale{1, 1, 1};
    Quat rotation;
    std::vector<Part> parts;
  };
  std::vector<Item> items;

  void Add(const TemplateElement& element, int parent);

 private:
  void ReadPlace(const TemplateElement& element, Item& item) const;
  static void ReadAnchor(const TemplateElement& element, std::string_view anchor, Item& item);
  static void ReadSettings(const TemplateElement& element, Item& item);
  static void ReadAlpha(const TemplateElement& element, const TemplateAttribute& alpha, Item& item);
  static Part& PartFor(Item& item, const ComponentKind& kind);
  static bool SetOn(Part& part, std::string_view setting, const TemplateAttribute& attribute);
};

namespace {

// Attributes that aren't settings of a component.
constexpr std::string_view kNodeAttributes[] = {"name", "anchor", "at",     "size",  "pivot", "scale",
                                                "turn", "angles", "active", "layer", "add",   "slot"};
bool IsNodeAttribute(std::string_view name) {
  return std::find(std::begin(kNodeAttributes), std::end(kNodeAttributes), name) != std::end(kNodeAttributes);
}

}  // namespace

// Keeps one part per component kind in an item. The returned reference points into item.parts, so
// it is valid only until another part is added.
Template::Recipe::Part& Template::Recipe::PartFor(Item& item, const ComponentKind& kind) {
  for (auto& part : item.parts)
    if (part.kind == &kind) return part;
  return item.parts.emplace_back(Part{&kind, nullptr, {}, {}});
}

// False if the kind has no such setting, so that the caller can try the next part. An ordinary
// setting with an unreadable value is logged here and still counts as found, so the caller doesn't
// report it a second time.
bool Template::Recipe::SetOn(Part& part, std::string_view setting, const TemplateAttribute& attribute) {
  if (setting == "enabled") return ParseSetting(attribute.value, part.enabled);
  const Field* field = FindSetting(*part.kind, setting);
  if (!field) return false;
  auto& codec = *static_cast<const SettingCodec*>(field->codec);
  if (codec.refers) {
    // The last path given for a setting wins. Parsing waits for Instantiate, because only then is
    // there a node from which to look up the path.
    std::erase_if(part.references, [&](auto& r) { return r.offset == field->offset; });
    part.references.push_back({field->offset, &codec, attribute.value, attribute.place.Text()});
    return true;
  }
  if (!part.model) part.model = part.kind->make();
  if (!codec.parse(SettingIn(*part.model, field->offset), attribute.value, nullptr))
    LogTemplateFault(attribute.place,
                     Format("'{0}' is no value for {1}.{2}", attribute.value, part.kind->name, setting));
  part.Copy(*field, codec);
  return true;
}

// Words apply in order, so a later one overrides an earlier one on the same axis. "left top" puts
// both anchors and the pivot at (0, 1); "wide bottom" makes x run from 0 to 1 with size.x 0 and
// pins y at 0.
void Template::Recipe::ReadAnchor(const TemplateElement& element, std::string_view anchor, Item& item) {
  auto hold = [&](float Vec2::* axis, float value) {
    item.anchorMin.*axis = item.anchorMax.*axis = item.pivot.*axis = value;
  };
  auto stretch = [&](float Vec2::* axis) {
    item.anchorMin.*axis = 0;
    item.anchorMax.*axis = 1;
    item.pivot.*axis = 0.5f;
    item.size.*axis = 0;
  };
  for (auto word : Split(anchor, ' ', false)) {
    if (word == "left" || word == "right")
      hold(&Vec2::x, word == "right");
    else if (word == "bottom" || word == "top")
      hold(&Vec2::y, word == "top");
    else if (word == "wide" || word == "tall")
      stretch(word == "wide" ? &Vec2::x : &Vec2::y);
    else if (word == "fill")
      stretch(&Vec2::x), stretch(&Vec2::y);
    else if (word != "middle")
      LogTemplateFault(element.place, Format("no anchor is called '{0}'", word));
  }
}

void Template::Recipe::ReadPlace(const TemplateElement& element, Item& item) const {
  auto get = [&](std::string_view name, auto& to) {
    auto* found = element.Find(name);
    if (found && !ParseSetting(found->value, to))
      LogTemplateFault(found->place, Format("'{0}' is no value for {1}", found->value, name));
    return found != nullptr;
  };
  item.name = element.Name();
  get("active", item.active);
  get("layer", item.layer);
  // Turn is read after angles and replaces only z: angles of 10, 20, 30 with a turn of 90 give 10,
  // 20, 90.
  Vec3 angles;
  get("angles", angles);
  get("turn", angles.z);
  if (angles != Vec3()) item.rotation = Quat::Euler(angles);
  get("scale", item.scale);
  // A Node takes after its parent: below an item without a rectangle it has none either. The
  // parent's flat is settled by then, because Add reads parents first.
  bool inWorld = item.parent >= 0 && !items[size_t(item.parent)].flat;
  item.flat = element.kind != "Thing" && !(element.kind == "Node" && inWorld);
  if (!item.flat) return void(get("at", item.position));
  auto* anchor = element.Find("anchor");
  // The anchor comes first because it also sets pivot and size; explicit attributes read after it
  // then override those.
  ReadAnchor(element, anchor ? std::string_view(anchor->value) : element.kind == "Screen" ? "fill" : "", item);
  get("at", item.at);
  get("size", item.size);
  get("pivot", item.pivot);
}

// The element's own component comes first, then those from add, then the attributes. An attribute
// without a dot goes to the first part that knows it, so the own component has precedence over
// added ones.
void Template::Recipe::ReadSettings(const TemplateElement& element, Item& item) {
  const ElementKind* kind = FindElementKind(element.kind);
  if (kind && kind->component) {
    Part& own = PartFor(item, *kind->component);
    if (!kind->setting.empty()) SetOn(own, kind->setting, {"", std::string(kind->value), element.place});
  }
  if (auto* names = element.Find("add"))
    for (auto name : Split(names->value, ' ', false)) {
      auto* component = FindComponentKind(name);
      if (component && component->make)
        PartFor(item, *component);
      else
        LogTemplateFault(names->place, Format("no component is called '{0}'", name));
    }
  for (auto& a : element.attributes) {
    if (IsNodeAttribute(a.name)) continue;
    if (auto dot = a.name.find('.'); dot != a.name.npos) {  // "Image.grey": adds the component if it is missing
      std::string_view name = a.name;
      auto* component = FindComponentKind(name.substr(0, dot));
      if (!component || !component->make || !SetOn(PartFor(item, *component), name.substr(dot + 1), a))
        LogTemplateFault(a.place, Format("nothing has a setting '{0}'", name));
      continue;
    }
    std::string_view setting = a.name == "tint" ? "color" : std::string_view(a.name);
    bool known = false;
    for (size_t i = 0; i < item.parts.size() && !known; ++i) known = SetOn(item.parts[i], setting, a);
    if (!known && a.name != "alpha") LogTemplateFault(a.place, Format("{0} has no '{1}'", element.kind, a.name));
  }
  // Runs after the loop so that a colour given as tint or color is already in the model when its
  // alpha is multiplied.
  if (auto* alpha = element.Find("alpha")) ReadAlpha(element, *alpha, item);
}

// Fades a node with a CanvasGroup or, if it has no children, with its own colour, which costs nothing.
void Template::Recipe::ReadAlpha(const TemplateElement& element, const TemplateAttribute& alpha, Item& item) {
  for (auto& part : item.parts) {
    if (FindSetting(*part.kind, "alpha")) return;  // already read as a setting of this component
    if (!part.kind->graphic || !element.children.empty()) continue;
    float value = 1;
    // An unreadable value ends the loop and goes on to SetOn below, which logs what it can't
    // parse.
    if (!ParseSetting(alpha.value, value)) break;
    if (!part.model) part.model = part.kind->make();
    auto& graphic = static_cast<Graphic&>(*part.model);
    // Multiplies rather than replaces: a colour with alpha 0.8 and an alpha attribute of 0.5 give
    // 0.4.
    graphic.SetAlpha(graphic.Alpha() * value);
    const Field* color = FindSetting(*part.kind, "color");
    return part.Copy(*color, *static_cast<const SettingCodec*>(color->codec));
  }
  SetOn(PartFor(item, kComponentKind<CanvasGroup>), "alpha", alpha);
}

// Appends depth first: a root with children A and C, and B inside A, becomes root 0, A 1 with
// parent 0, B 2 with parent 1, C 3 with parent 0. The recursion can move the items, so item must
// not be used once it has begun.
void Template::Recipe::Add(const TemplateElement& element, int parent) {
  auto self = int(items.size());
  Item& item = items.emplace_back();
  item.parent = parent;
  item.children = uint32_t(element.children.size());
  ReadPlace(element, item);
  ReadSettings(element, item);
  for (auto& child : element.children) Add(child, self);
}

// Defined here because destroying recipe_ needs the complete Recipe.
Template::~Template() = default;

// Null means that the XML couldn't be parsed; faults in elements or attributes are logged and the
// template is made all the same.
std::shared_ptr<Asset> Template::Decode(std::string xml, std::string_view address) {
  TemplateText text;
  if (!ReadTemplateText(std::move(xml), address, text)) return nullptr;
  auto made = std::make_shared<Template>();
  made->recipe_ = std::make_unique<Recipe>();
  std::string name(address.substr(address.rfind('/') + 1));
  text.root.Set({"name", name + "(Clone)", text.root.place});
  made->recipe_->Add(text.root, -1);
  return made;
}

Ref<Node> Template::Instantiate(Ref<Node> parent) const {
  if (!recipe_) return nullptr;
  std::vector<Node*> nodes;
  nodes.reserve(recipe_->items.size());
  std::vector<std::pair<Component*, const Recipe::Reference*>> references;
  for (auto& item : recipe_->items) {
    bool root = item.parent < 0;
    Node* node = Node::Make(item.name, root ? parent : Ref<Node>(nodes[size_t(item.parent)])).get();
    nodes.push_back(node);
    // The root stays inactive until all nodes exist, so that hooks find everything in place.
    if (root || !item.active) node->SetActive(false);
    if (item.layer >= 0) node->SetLayer(item.layer);
    if (item.flat) {
      auto* rect = static_cast<UIRect*>(node->Add(kComponentKind<UIRect>));
      rect->Set(item.anchorMin, item.anchorMax, item.pivot, item.at, item.size);
    } else {
      node->SetPosition(item.position);
    }
    if (item.rotation != Quat()) node->SetRotation(item.rotation);
    if (item.scale != Vec3{1, 1, 1}) node->SetScale(item.scale);
    for (auto& part : item.parts) {
      Component* component = node->Add(*part.kind);
      // Only settings recorded in the recipe are copied; the others keep the new component's
      // defaults.
      for (auto& c : part.copied) c.copy(SettingIn(*component, c.offset), SettingIn(*part.model, c.offset));
      if (!part.enabled) component->SetEnabled(false);
      for (auto& r : part.references) references.emplace_back(component, &r);
    }
  }
  // A path can lead to a node later in the list, so references wait until the tree is complete,
  // yet are set before the root becomes active. A path that finds nothing is logged and the rest
  // goes on.
  for (auto& [component, r] : references)
    if (!r->codec->parse(SettingIn(*component, r->offset), r->path, component->node()))
      LogFault(Format("{0}: nothing found at '{1}'", r->where, r->path));
  Ref<Node> made = nodes[0];
  if (recipe_->items[0].active) made->SetActive(true);
  return made;
}

namespace {
// What was shown once is likely to be shown again, so templates are kept. But they hold the atlases of their pictures:
// when textures use plenty of memory, each new template displaces the least recently used ones.
struct KeptTemplate {
  std::shared_ptr<Template> made;
  uint64_t used = 0;
};
auto& Kept() {
  static auto* kept = new std::map<std::string, KeptTemplate, std::less<>>;
  return *kept;
}
// Removes the templates with the lowest use number, at most four per call, and stops once memory
// use has dropped or 12 are left: with 14 kept, two can go at most.
void ForgetOldest() {
  constexpr size_t kFew = 12, kAtOnce = 4;  // several, because a texture is freed only with its last template
  for (size_t i = 0; i < kAtOnce && Textures().bytes > TextureUse::kPlenty && Kept().size() > kFew; ++i)
    Kept().erase(std::ranges::min_element(Kept(), {}, [](auto& kept) { return kept.second.used; }));
}
bool IsSolid(std::string_view address) {
  std::string bytes;
  return ReadAssetBytes(Mesh::kKind, address, bytes);
}
std::shared_ptr<Template> SolidTemplate(std::string_view address) {
  return std::static_pointer_cast<Template>(
      Template::Decode(Format(R"(<Thing add="MeshRenderer Shape Body" mesh="{0}"/>)", address), address));
}
}  // namespace

Ref<Node> Instantiate(std::string_view address, Ref<Node> parent) {
  static uint64_t uses = 0;
  auto at = Kept().find(address);
  if (at == Kept().end()) {
    auto found = IsSolid(address) ? SolidTemplate(address) : LoadAsset<Template>(address);
    if (!found) return nullptr;
    // Makes room before the new template is added; with use number 0 it would be the first to go.
    ForgetOldest();
    at = Kept().emplace(address, KeptTemplate{std::move(found)}).first;
  }
  at->second.used = ++uses;
  auto made = at->second.made;  // keeps it alive: a hook of the new nodes may call ForgetTemplates()
  return made->Instantiate(parent);
}
// The parts go as well, because templates decoded later would otherwise be built from the old part
// texts.
void ForgetTemplates() {
  Kept().clear();
  ForgetTemplateParts();
}

}  // namespace engine
