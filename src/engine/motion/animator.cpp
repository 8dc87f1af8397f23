#include "engine/motion/animator.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/xml_settings.h"
#include "engine/ui/canvas.h"

namespace engine {

GAME_COMPONENT(Animator);
Event<Animator&, std::string_view, std::string_view> Animator::AnyCalled;

namespace {

constexpr int kMostLayers = 16;
constexpr float kLongestTime = 1e6f;  // seconds since the start of a clip, over all its rounds
constexpr int kMostRounds = 16;       // one step raises the events of at most this many rounds of a clip

using Value = Curve::Value;

// What a track changes: a value of a node, by a pair of functions, or a component's setting, by its codec.
struct Target {
  Ref<Node> node;
  Ref<Component> component;
  const SettingCodec* codec = nullptr;
  void* setting = nullptr;
  void (*set)(Node&, const Value&) = nullptr;
  Value (*get)(const Node&) = nullptr;

  void Set(const Value& v) const {
    if (codec && component)
      codec->set(setting, v.data());
    else if (set && node)
      set(*node, v);
  }
  Value Get() const {
    Value v{};
    if (codec && component)
      codec->get(setting, v.data());
    else if (get && node)
      v = get(*node);
    return v;
  }
};

struct NodeValue {
  std::string_view name;
  void (*set)(Node&, const Value&);
  Value (*get)(const Node&);
};
Value From(Vec3 v) { return {v.x, v.y, v.z, 0}; }
constexpr NodeValue kNodeValues[] = {
    {"position", [](Node& n, const Value& v) { n.SetPosition({v[0], v[1], v[2]}); },
     [](const Node& n) { return From(n.Position()); }},
    {"at",
     [](Node& n, const Value& v) {
       if (n.Rectangle())
         n.Rectangle()->SetAnchoredPosition({v[0], v[1]});
       else
         n.SetPosition({v[0], v[1], v[2]});
     },
     [](const Node& n) { return n.Rectangle() ? From(Vec3(n.Rectangle()->AnchoredPosition())) : From(n.Position()); }},
    {"scale", [](Node& n, const Value& v) { n.SetScale({v[0], v[1], v[2]}); },
     [](const Node& n) { return From(n.Scale()); }},
    {"turn", [](Node& n, const Value& v) { n.SetAngles({0, 0, v[0]}); },
     [](const Node& n) { return Value{n.Angles().z}; }},
    {"angles", [](Node& n, const Value& v) { n.SetAngles({v[0], v[1], v[2]}); },
     [](const Node& n) { return From(n.Angles()); }},
    {"active", [](Node& n, const Value& v) { n.SetActive(v[0] >= 0.5f); },
     [](const Node& n) { return Value{float(n.ActiveSelf())}; }},
    {"size",
     [](Node& n, const Value& v) {
       if (n.Rectangle()) n.Rectangle()->SetSizeDelta({v[0], v[1]});
     },
     [](const Node& n) { return n.Rectangle() ? From(Vec3(n.Rectangle()->SizeDelta())) : Value{}; }},
};

Target Bind(Node& root, const ClipTrack& track) {
  Target target;
  target.node = root.Find(track.path);
  if (!target.node) return target;
  for (auto& known : kNodeValues)
    if (known.name == track.value) return target.set = known.set, target.get = known.get, target;
  std::string_view name = track.value, of;
  if (auto dot = name.find('.'); dot != name.npos) of = name.substr(0, dot), name = name.substr(dot + 1);
  if (name == "fill") name = "part";
  if (name == "alpha" && of.empty()) target.node->GetOrAdd<CanvasGroup>();
  for (auto& c : target.node->Components()) {
    if (!of.empty() && c->Kind().name != of) continue;
    const Field* field = FindSetting(c->Kind(), name);
    auto* codec = field ? static_cast<const SettingCodec*>(field->codec) : nullptr;
    if (!codec || !codec->set) continue;
    target.component = c;
    target.codec = codec;
    target.setting = SettingIn(*c, field->offset);
    return target;
  }
  Log(Format("a clip finds no {0} at {1}", track.value, track.path));
  return target;
}

std::vector<Ref<Animator>>& Playing() {
  static auto* playing = [] {
    AtStage(Stage::Clips, "animators", [] {
      auto all = Playing();  // a copy, because events may enable and disable animators
      for (auto& animator : all)
        if (animator && animator->Running())
          Guarded("an animator", [&] { animator->Advance(animator->unscaled ? Time().realDelta : Time().delta); });
    });
    return new std::vector<Ref<Animator>>;
  }();
  return *playing;
}

}  // namespace

struct Animator::Layer {
  int state = -1;
  float time = 0;  // seconds since the start of the clip, over all its rounds
  std::vector<Target> targets;
  std::vector<Value> faded;  // the values when the fade began
  float fade = 0, fading = 0;
  bool told = true;   // the events of the first moment have been raised
  bool over = false;  // the end has been applied, so the clip no longer changes the nodes
};

Animator::Animator() = default;
Animator::~Animator() = default;

int AnimatorData::FindState(std::string_view name) const {
  for (size_t i = 0; i < states.size(); ++i)
    if (states[i].name == name) return int(i);
  return -1;
}
const Clip* AnimatorData::FindClip(std::string_view name) const {
  for (auto& clip : clips)
    if (clip.name == name) return &clip;
  return nullptr;
}
bool ParseSetting(std::string_view text, std::shared_ptr<AnimatorData>& data) {
  data = LoadAsset<AnimatorData>(text);
  return bool(data);
}

std::shared_ptr<Asset> AnimatorData::Decode(std::string xml, std::string_view address) {
  pugi::xml_document document;
  if (!document.load_buffer(xml.data(), xml.size())) return nullptr;
  auto data = std::make_shared<AnimatorData>();
  auto root = document.document_element();
  for (auto c : root.children("Clip")) {
    Clip& clip = data->clips.emplace_back();
    clip.name = c.attribute("name").value();
    clip.loop = c.attribute("loop").as_bool();
    for (auto t : c.children("Track")) {
      ClipTrack track{t.attribute("path").value(), t.attribute("value").value(), {}};
      if (!Curve::Parse(t.attribute("keys").value(), track.curve)) {
        Log(Format("{0}: the keys of {1} {2} cannot be read", address, clip.name, track.value));
        continue;
      }
      clip.length = std::max(clip.length, track.curve.End());
      clip.tracks.push_back(std::move(track));
    }
    for (auto e : c.children("Event"))
      clip.events.push_back({ReadNumber(e, "at"), e.attribute("call").value(), e.attribute("text").value()});
    clip.length = std::max(ReadNumber(c, "length", clip.length), 0.f);
  }
  for (auto s : root.children("State")) {
    State state{s.attribute("name").value(), -1, 0, ReadNumber(s, "speed", 1), s.attribute("next").value()};
    ReadAttribute(s, "layer", state.layer);
    if (state.layer < 0 || state.layer >= kMostLayers) {
      Log(Format("{0}: {1} has a layer {2}", address, state.name, state.layer));
      state.layer = 0;
    }
    std::string_view clip = s.attribute("clip").as_string(state.name.c_str());
    for (size_t i = 0; i < data->clips.size(); ++i)
      if (data->clips[i].name == clip) state.clip = int(i);
    data->layers = std::max(data->layers, state.layer + 1);
    data->states.push_back(std::move(state));
  }
  for (size_t i = 0; i < data->clips.size(); ++i)
    if (data->FindState(data->clips[i].name) < 0) data->states.push_back({data->clips[i].name, int(i), 0, 1, ""});
  for (auto w : root.children("When"))
    data->transitions.push_back({w.attribute("trigger").value(), w.attribute("bool").value(),
                                 w.attribute("from").value(), w.attribute("to").value(),
                                 w.attribute("is").as_bool(true), ReadNumber(w, "fade")});
  return data;
}

void Animator::OnEnabled() {
  Playing().push_back(this);
  if (!*data) return;
  // Start from the beginning each time the node is shown.
  layers_.clear();
  layers_.resize(size_t((*data)->layers));
  std::vector<bool> entered(layers_.size());
  for (size_t i = 0; i < (*data)->states.size(); ++i) {
    auto layer = size_t((*data)->states[i].layer);
    if (!entered[layer]) Enter(int(i), 0, 0);
    entered[layer] = true;
  }
}
void Animator::OnDisabled() {
  std::erase_if(Playing(), [this](auto& a) { return a.get() == this; });
}

bool Animator::Has(std::string_view state) const { return *data && (*data)->FindState(state) >= 0; }
bool Animator::Play(std::string_view state, float part) {
  int found = *data ? (*data)->FindState(state) : -1;
  if (found < 0) return false;
  Enter(found, part, 0);
  return true;
}
void Animator::CrossFade(std::string_view state, float seconds) {
  if (int found = *data ? (*data)->FindState(state) : -1; found >= 0) Enter(found, 0, seconds);
}

void Animator::Enter(int index, float part, float fade) {
  auto& state = (*data)->states[size_t(index)];
  if (layers_.size() < size_t((*data)->layers)) layers_.resize(size_t((*data)->layers));
  Layer& layer = layers_[size_t(state.layer)];
  layer.state = index;
  layer.targets.clear();
  layer.faded.clear();
  layer.fade = layer.fading = 0;
  layer.time = 0;
  layer.told = layer.over = false;
  if (state.clip < 0) return;
  const Clip& clip = (*data)->clips[size_t(state.clip)];
  layer.time = part * clip.length;
  for (auto& track : clip.tracks) layer.targets.push_back(Bind(*node(), track));
  if (fade > 0) {
    layer.fade = fade;
    for (auto& target : layer.targets) layer.faded.push_back(target.Get());
  }
}

void Animator::Trigger(std::string_view name) { Take(name); }
void Animator::SetFlag(std::string_view name, bool on) {
  auto known = std::find_if(flags_.begin(), flags_.end(), [&](auto& f) { return f.first == name; });
  if (known == flags_.end())
    flags_.emplace_back(name, on);
  else
    known->second = on;
  Take("");
}
void Animator::Take(std::string_view trigger) {
  if (!*data) return;
  auto source = *data;
  for (auto& transition : source->transitions) {
    bool wanted = trigger.empty() ? transition.trigger.empty() : transition.trigger == trigger;
    if (!transition.flag.empty()) {
      auto flag = std::find_if(flags_.begin(), flags_.end(), [&](auto& f) { return f.first == transition.flag; });
      wanted &= (flag != flags_.end() && flag->second) == transition.is;
    }
    int to = source->FindState(transition.to);
    if (!wanted || to < 0) continue;
    auto now = Current(source->states[size_t(to)].layer);
    if (now == transition.to || (!transition.from.empty() && transition.from != now)) continue;
    return Enter(to, 0, transition.fade);
  }
}

void Animator::TellEvents(const Clip& clip, float from, float to) {
  Ref<Animator> self = this;
  for (auto& e : clip.events) {
    if (e.at < from || e.at >= to) continue;
    Called(e.call, e.text);
    if (!self) return;
    AnyCalled(*this, e.call, e.text);
    if (!self) return;
  }
}

void Animator::Apply(Layer& layer) {
  auto& state = (*data)->states[size_t(layer.state)];
  if (state.clip < 0) return;
  const Clip& clip = (*data)->clips[size_t(state.clip)];
  float time = clip.loop && clip.length > 0 ? std::fmod(layer.time, clip.length) : std::min(layer.time, clip.length);
  float part = layer.fade > 0 ? std::min(layer.fading / layer.fade, 1.f) : 1;
  for (size_t i = 0; i < clip.tracks.size() && i < layer.targets.size(); ++i) {
    const ClipTrack& track = clip.tracks[i];
    Value value = track.curve.At(time);
    if (track.value == "scale" && track.curve.Count() < 3)  // one number scales all axes, two only x and y
      value = track.curve.Count() == 1 ? Value{value[0], value[0], value[0]} : Value{value[0], value[1], 1};
    if (part < 1)
      for (size_t k = 0; k < value.size(); ++k) value[k] = Lerp(layer.faded[i][k], value[k], part);
    layer.targets[i].Set(value);
  }
}

void Animator::Advance(float seconds) {
  auto source = *data;  // a listener may replace the data
  Ref<Animator> self = this;
  for (size_t layer = 0; source && self && layer < layers_.size(); ++layer) AdvanceLayer(*source, layer, seconds);
}
void Animator::AdvanceLayer(const AnimatorData& source, size_t index, float seconds) {
  Layer& layer = layers_[index];
  const int played = layer.state;
  if (played < 0 || source.states[size_t(played)].clip < 0) return;
  auto& state = source.states[size_t(played)];
  const Clip& clip = source.clips[size_t(state.clip)];
  const float before = layer.time, step = seconds * speed_ * state.speed;
  const float now = std::clamp(before + step, 0.f, kLongestTime);
  const bool first = !std::exchange(layer.told, true);
  layer.time = now;
  layer.fading += seconds;
  const bool over = !clip.loop && now >= clip.length && layer.fading >= layer.fade;
  if (!over || !layer.over) Apply(layer);
  layer.over = over;

  // A listener may play another state on this layer, or destroy the animator.
  auto goesOn = [&, self = Ref<Animator>(this)] {
    return self && index < layers_.size() && layers_[index].state == played;
  };
  if (!clip.events.empty() && (step > 0 || first)) {
    const float from = first ? before : std::nextafter(before, INFINITY), to = std::nextafter(now, INFINITY);
    if (clip.loop && clip.length > 0) {
      const float round = std::floor(before / clip.length);
      for (int i = 0; i < kMostRounds && goesOn(); ++i) {
        const float start = (round + float(i)) * clip.length;
        if (start >= to) break;
        TellEvents(clip, from - start, std::min(to - start, clip.length));
      }
    } else {
      TellEvents(clip, from, to);
    }
  }
  if (goesOn() && !clip.loop && now >= clip.length && !state.next.empty() && seconds > 0) Play(state.next);
}

std::string_view Animator::Current(int layer) const {
  if (!*data || size_t(layer) >= layers_.size() || layers_[size_t(layer)].state < 0) return {};
  return (*data)->states[size_t(layers_[size_t(layer)].state)].name;
}
const Clip* Animator::CurrentClip(int layer) const { return ClipOf(Current(layer)); }
float Animator::Part(int layer) const {
  const Clip* clip = CurrentClip(layer);
  return clip && clip->length > 0 ? layers_[size_t(layer)].time / clip->length : 1;
}
bool Animator::Finished(int layer) const {
  const Clip* clip = CurrentClip(layer);
  return !clip || (!clip->loop && layers_[size_t(layer)].time >= clip->length);
}
const Clip* Animator::ClipOf(std::string_view state) const {
  int found = *data ? (*data)->FindState(state) : -1;
  int clip = found < 0 ? -1 : (*data)->states[size_t(found)].clip;
  return clip < 0 ? nullptr : &(*data)->clips[size_t(clip)];
}
float Animator::ClipLength(std::string_view state, float otherwise) const {
  const Clip* clip = ClipOf(state);
  return clip ? clip->length : otherwise;
}

}  // namespace engine
