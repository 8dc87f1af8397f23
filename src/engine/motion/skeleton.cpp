#include "engine/motion/skeleton.h"

#include <algorithm>
#include <cmath>

#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/xml_settings.h"

namespace engine {

GAME_COMPONENT(SkeletonGraphic);
GAME_COMPONENT(SkeletonRenderer);

namespace {

constexpr float kLongestStep = 1000;
constexpr int kMostRounds = 16;  // one step raises the events of at most this many rounds of an animation

template <class List>
int IndexOf(const List& list, std::string_view name) {
  for (size_t i = 0; i < list.size(); ++i)
    if (list[i].name == name) return int(i);
  return -1;
}
Mat4 Place(Vec2 at, float turn, Vec2 scale) {
  return Mat4::Placement(Vec3(at), Quat::AngleAxis(turn, {0, 0, 1}), Vec3(scale, 1));
}

}  // namespace

const SkeletonData::Animation* SkeletonData::Find(std::string_view name) const {
  int at = IndexOf(animations, name);
  return at < 0 ? nullptr : &animations[size_t(at)];
}
bool ParseSetting(std::string_view text, std::shared_ptr<SkeletonData>& data) {
  data = LoadAsset<SkeletonData>(text);
  return bool(data);
}

namespace {

// Reads bones, slots, skins and animations in this order, because each refers to earlier ones by name. Unknown names
// are logged.
class SkeletonReader {
 public:
  SkeletonReader(SkeletonData& data, std::string_view address) : data_(data), address_(address) {}
  void Read(pugi::xml_node root) {
    for (auto bone : root.children("Bone")) ReadBone(bone);
    if (data_.bones.empty()) data_.bones.push_back({"root", -1, {}, {1, 1}, 0});
    for (auto slot : root.children("Slot")) ReadSlot(slot);
    for (auto skin : root.children("Skin")) ReadSkin(skin);
    for (auto animation : root.children("Animation")) ReadAnimation(animation);
  }

 private:
  template <class List>
  int Find(const List& list, const char* what, pugi::xml_attribute name) const {
    int at = IndexOf(list, name.value());
    if (at < 0) Log(Format("{0}: no {1} {2}", address_, what, name.value()));
    return at;
  }
  void ReadBone(pugi::xml_node xml) {
    SkeletonData::Bone bone;
    bone.name = xml.attribute("name").value();
    if (auto parent = xml.attribute("parent")) bone.parent = Find(data_.bones, "bone", parent);
    ReadAttribute(xml, "at", bone.at);
    ReadAttribute(xml, "scale", bone.scale);
    ReadAttribute(xml, "turn", bone.turn);
    data_.bones.push_back(std::move(bone));
  }
  void ReadSlot(pugi::xml_node xml) {
    SkeletonData::Slot slot;
    slot.name = xml.attribute("name").value();
    slot.picture = xml.attribute("picture").value();
    slot.bone = std::max(Find(data_.bones, "bone", xml.attribute("bone")), 0);
    ReadAttribute(xml, "color", slot.color);
    data_.slots.push_back(std::move(slot));
  }
  void ReadSkin(pugi::xml_node xml) {
    SkeletonData::Skin skin{xml.attribute("name").value(), {}};
    for (auto p : xml.children("Picture")) {
      int slot = Find(data_.slots, "slot", p.attribute("slot"));
      if (slot < 0) continue;
      SkeletonData::Picture picture{slot, p.attribute("name").value(), LoadSprite(p.attribute("sprite").value()), {}};
      ReadAttribute(p, "at", picture.at);
      ReadAttribute(p, "scale", picture.scale);
      ReadAttribute(p, "turn", picture.turn);
      skin.pictures.push_back(std::move(picture));
    }
    data_.skins.push_back(std::move(skin));
  }
  void ReadAnimation(pugi::xml_node xml) {
    SkeletonData::Animation animation;
    animation.name = xml.attribute("name").value();
    float end = 0;
    auto curve = [&](pugi::xml_node track, const char* name, Curve& to) {
      auto keys = track.attribute(name);
      if (keys && !Curve::Parse(keys.value(), to))
        Log(Format("{0}: the {1} of {2} cannot be read", address_, name, animation.name));
      end = std::max(end, to.End());
    };
    for (auto b : xml.children("Bone")) {
      SkeletonData::BoneTrack track{Find(data_.bones, "bone", b.attribute("name")), {}, {}, {}};
      if (track.bone < 0) continue;
      curve(b, "at", track.at);
      curve(b, "turn", track.turn);
      curve(b, "scale", track.scale);
      animation.bones.push_back(std::move(track));
    }
    for (auto s : xml.children("Slot")) {
      SkeletonData::SlotTrack track{Find(data_.slots, "slot", s.attribute("name")), {}, {}};
      if (track.slot < 0) continue;
      curve(s, "color", track.color);
      for (auto change : Split(s.attribute("picture").value(), ',', false)) {
        auto words = Split(change, ' ', false);
        float time = 0;
        if (!words.empty() && ParseNumber(words[0], time))
          track.pictures.emplace_back(time, words.size() > 1 ? std::string(words[1]) : "");
      }
      animation.slots.push_back(std::move(track));
    }
    for (auto e : xml.children("Event"))
      animation.events.emplace_back(ReadNumber(e, "at"), e.attribute("name").value());
    animation.length = std::max(ReadNumber(xml, "length", end), 0.f);
    data_.animations.push_back(std::move(animation));
  }

  SkeletonData& data_;
  const std::string_view address_;
};

}  // namespace

std::shared_ptr<Asset> SkeletonData::Decode(std::string xml, std::string_view address) {
  pugi::xml_document document;
  if (!document.load_buffer(xml.data(), xml.size())) return nullptr;
  auto data = std::make_shared<SkeletonData>();
  SkeletonReader(*data, address).Read(document.document_element());
  return data;
}

void SkeletonPose::SetData(std::shared_ptr<SkeletonData> data) {
  data_ = std::move(data);
  tracks_.clear();
  pictures_.clear();
  bones_.resize(data_ ? data_->bones.size() : 0);
  slots_.assign(data_ ? data_->slots.size() : 0, {});
  SetUpPose();
  if (data_ && !data_->skins.empty()) SetSkins({data_->skins[0].name});
  Advance(0);
}
void SkeletonPose::SetUpPose() {
  for (size_t i = 0; i < bones_.size(); ++i) {
    auto& bone = data_->bones[i];
    bones_[i] = {bone.at, bone.scale, bone.turn, bones_[i].whole};
  }
  for (size_t i = 0; i < slots_.size(); ++i) {
    slots_[i].picture = data_->slots[i].picture;
    slots_[i].color = data_->slots[i].color;
  }
}
void SkeletonPose::SetSkins(const std::vector<std::string>& names) {
  pictures_.clear();
  for (auto& name : names) {
    int skin = data_ ? IndexOf(data_->skins, name) : -1;
    if (skin < 0) {
      Log(Format("no skin is called {0}", name));
      continue;
    }
    for (auto& picture : data_->skins[size_t(skin)].pictures) {
      auto known = std::find_if(pictures_.begin(), pictures_.end(),
                                [&](auto* p) { return p->slot == picture.slot && p->name == picture.name; });
      if (known == pictures_.end())
        pictures_.push_back(&picture);
      else
        *known = &picture;
    }
  }
}

void SkeletonPose::Play(int track, std::string_view name, bool loop) {
  if (tracks_.size() <= size_t(track)) tracks_.resize(size_t(track) + 1);
  tracks_[size_t(track)].queue.clear();
  Queue(track, name, loop);
}
void SkeletonPose::Queue(int track, std::string_view name, bool loop, float delay) {
  auto* animation = data_ ? data_->Find(name) : nullptr;
  if (!animation) {
    Log(Format("no animation is called {0}", name));
    return Completed(track, name);
  }
  if (tracks_.size() <= size_t(track)) tracks_.resize(size_t(track) + 1);
  tracks_[size_t(track)].queue.push_back({animation, loop, 0, delay});
}
void SkeletonPose::Stop(int track) {
  if (size_t(track) < tracks_.size()) tracks_[size_t(track)].queue.clear();
}
std::string_view SkeletonPose::Current(int track) const {
  if (size_t(track) >= tracks_.size() || tracks_[size_t(track)].queue.empty()) return {};
  return tracks_[size_t(track)].queue[0].animation->name;
}
bool SkeletonPose::Loops(int track) const { return !Current(track).empty() && tracks_[size_t(track)].queue[0].loop; }
float SkeletonPose::TrackTime(int track) const {
  return Current(track).empty() ? 0 : tracks_[size_t(track)].queue[0].time;
}
void SkeletonPose::SetTrackTime(int track, float seconds) {
  if (!Current(track).empty()) tracks_[size_t(track)].queue[0].time = seconds;
}
float SkeletonPose::Duration(std::string_view name) const {
  auto* animation = data_ ? data_->Find(name) : nullptr;
  return animation ? animation->length : 0;
}

void SkeletonPose::Apply(const Playing& playing) {
  auto& animation = *playing.animation;
  float time = playing.loop && animation.length > 0 ? std::fmod(playing.time, animation.length)
                                                    : std::min(playing.time, animation.length);
  for (auto& track : animation.bones) {
    auto& setup = data_->bones[size_t(track.bone)];
    BoneState& bone = bones_[size_t(track.bone)];
    if (track.at.Count()) {
      auto v = track.at.At(time);
      bone.at = setup.at + Vec2{v[0], v[1]};
    }
    if (track.turn.Count()) bone.turn = setup.turn + track.turn.At(time)[0];
    if (track.scale.Count()) {
      auto v = track.scale.At(time);
      bone.scale = setup.scale * Vec2{v[0], track.scale.Count() == 1 ? v[0] : v[1]};
    }
  }
  for (auto& track : animation.slots) {
    SlotState& slot = slots_[size_t(track.slot)];
    for (auto& [at, picture] : track.pictures)
      if (at <= time) slot.picture = picture;
    if (track.color.Count()) {
      auto v = track.color.At(time);
      slot.color = {v[0], v[1], v[2], v[3]};
    }
  }
}

void SkeletonPose::Advance(float seconds) {
  if (!data_) return;
  auto keep = data_;  // listeners may play another animation or replace the data
  seconds = std::clamp(seconds * speed, -kLongestStep, kLongestStep);
  for (size_t t = 0; t < tracks_.size(); ++t) {
    if (tracks_[t].queue.empty()) continue;
    Playing before = tracks_[t].queue[0];
    Playing& now = tracks_[t].queue[0];
    now.time += seconds;
    Apply(now);
    float length = now.animation->length, from = before.time, to = now.time;
    const bool loops = before.loop && length > 0;
    const float round = loops ? std::floor(from / length) : 0, last = loops ? std::floor(to / length) : 0;
    bool ended =
        before.loop ? (loops ? last > round : seconds > 0) : from < length + (length == 0 ? 1e-6f : 0) && to >= length;
    for (auto& [at, name] : before.animation->events)
      for (int i = 0; i < kMostRounds && round + float(i) <= last; ++i)
        if (float when = at + (round + float(i)) * length; when >= from && when < to) Happened(name);
    // If a listener has started something else, the ended animation isn't reported.
    if (ended && data_ == keep && TrackTime(int(t)) == to) Completed(int(t), before.animation->name);
    if (data_ != keep || t >= tracks_.size()) return;
    auto& queue = tracks_[t].queue;
    if (queue.size() > 1 && queue[0].animation == before.animation && queue[0].time >= length + queue[1].delay &&
        (ended || !before.loop))
      queue.erase(queue.begin());
  }
  for (size_t i = 0; i < bones_.size(); ++i) {
    BoneState& bone = bones_[i];
    Mat4 own = Place(bone.at, bone.turn, bone.scale);
    int parent = data_->bones[i].parent;
    bone.whole = parent < 0 ? own : bones_[size_t(parent)].whole * own;
  }
}

Mat4 SkeletonPose::BoneAt(std::string_view name) const {
  int bone = data_ ? IndexOf(data_->bones, name) : -1;
  return bone < 0 ? Mat4() : bones_[size_t(bone)].whole;
}

void SkeletonPose::Paint(Painter& painter, DrawState state, const Mat4& place, Color tint) const {
  for (size_t i = 0; i < slots_.size(); ++i) {
    const SlotState& slot = slots_[i];
    auto at = std::find_if(pictures_.begin(), pictures_.end(),
                           [&](auto* p) { return p->slot == int(i) && p->name == slot.picture; });
    if (slot.picture.empty() || at == pictures_.end() || !(*at)->sprite) continue;
    const SkeletonData::Picture& picture = **at;
    const Sprite& s = *picture.sprite;
    Mat4 whole = place * bones_[size_t(data_->slots[i].bone)].whole * Place(picture.at, picture.turn, picture.scale);
    Vec2 low = Vec2{s.drawn.x, s.drawn.y} - s.size * s.pivot, high = low + s.drawn.Size();
    uint32_t color = PackColor(slot.color * tint);
    state.texture = s.texture.get();
    painter.Quad(state, {{whole.Point({low.x, low.y}), {s.uv.x, s.uv.y}, color, {}},
                         {whole.Point({low.x, high.y}), {s.uv.x, s.uv.Top()}, color, {}},
                         {whole.Point({high.x, high.y}), {s.uv.Right(), s.uv.Top()}, color, {}},
                         {whole.Point({high.x, low.y}), {s.uv.Right(), s.uv.y}, color, {}}});
  }
}

void SkeletonPose::Begin(std::shared_ptr<SkeletonData> data, std::string_view animation) {
  if (!Current().empty()) return;  // code has chosen an animation before the node was first active
  SetData(std::move(data));
  if (!animation.empty()) Play(0, animation, true);
  Advance(0);
}

void SkeletonGraphic::OnCreated() { pose.Begin(data, *play); }
void SkeletonGraphic::OnFrame(float delta) { pose.Advance(unscaled ? Time().realDelta : delta); }
void SkeletonGraphic::Paint(Painter& painter, DrawState state, Color tint) const {
  if (!node()->Rectangle()) return;
  Rect area = node()->Rectangle()->Area();
  Mat4 feet = Mat4::Placement({area.Center().x, area.y, 0}, {}, {1, 1, 1});
  pose.Paint(painter, state, node()->World() * feet, *color * tint);
}
void SkeletonRenderer::OnCreated() { pose.Begin(data, *play); }
void SkeletonRenderer::Paint(Painter& painter) {
  pose.Paint(painter, {}, node()->World() * Mat4::Placement({}, {}, {units, units, units}), color);
}

}  // namespace engine
