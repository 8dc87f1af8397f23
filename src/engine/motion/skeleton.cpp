#include "engine/motion/skeleton.h"

#include <algorithm>
#include <cmath>
#include <pugixml.hpp>

#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"

namespace engine {

GAME_COMPONENT(SkeletonGraphic);
GAME_COMPONENT(SkeletonRenderer);

namespace {

template <class List>
int IndexOf(const List& list, std::string_view name) {
  for (size_t i = 0; i < list.size(); ++i)
    if (list[i].name == name) return int(i);
  return -1;
}
template <class T>
void Read(pugi::xml_node xml, const char* name, T& value) {
  if (auto a = xml.attribute(name)) ParseSetting(a.value(), value);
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

std::shared_ptr<Asset> SkeletonData::Decode(std::string xml, std::string_view address) {
  pugi::xml_document document;
  if (!document.load_buffer(xml.data(), xml.size())) return nullptr;
  auto data = std::make_shared<SkeletonData>();
  auto root = document.document_element();
  auto wrong = [&](const char* what, std::string_view name) { Log(Format("{0}: no {1} {2}", address, what, name)); };
  for (auto b : root.children("Bone")) {
    Bone bone;
    bone.name = b.attribute("name").value();
    if (auto parent = b.attribute("parent")) {
      bone.parent = IndexOf(data->bones, parent.value());
      if (bone.parent < 0) wrong("bone", parent.value());
    }
    Read(b, "at", bone.at), Read(b, "scale", bone.scale), Read(b, "turn", bone.turn);
    data->bones.push_back(std::move(bone));
  }
  if (data->bones.empty()) data->bones.push_back({"root", -1, {}, {1, 1}, 0});
  for (auto s : root.children("Slot")) {
    Slot slot{s.attribute("name").value(),
              s.attribute("picture").value(),
              IndexOf(data->bones, s.attribute("bone").value()),
              {}};
    if (slot.bone < 0) wrong("bone", s.attribute("bone").value()), slot.bone = 0;
    Read(s, "color", slot.color);
    data->slots.push_back(std::move(slot));
  }
  for (auto s : root.children("Skin")) {
    Skin skin{s.attribute("name").value(), {}};
    for (auto p : s.children("Picture")) {
      Picture picture{IndexOf(data->slots, p.attribute("slot").value()),
                      p.attribute("name").value(),
                      LoadSprite(p.attribute("sprite").value()),
                      {}};
      if (picture.slot < 0) {
        wrong("slot", p.attribute("slot").value());
        continue;
      }
      Read(p, "at", picture.at), Read(p, "scale", picture.scale), Read(p, "turn", picture.turn);
      skin.pictures.push_back(std::move(picture));
    }
    data->skins.push_back(std::move(skin));
  }
  for (auto a : root.children("Animation")) {
    Animation animation;
    animation.name = a.attribute("name").value();
    float end = 0;
    auto curve = [&](pugi::xml_node xml, const char* name, Curve& to) {
      auto keys = xml.attribute(name);
      if (keys && !Curve::Parse(keys.value(), to))
        Log(Format("{0}: the {1} of {2} cannot be read", address, name, animation.name));
      end = std::max(end, to.End());
    };
    for (auto b : a.children("Bone")) {
      BoneTrack track{IndexOf(data->bones, b.attribute("name").value()), {}, {}, {}};
      if (track.bone < 0) {
        wrong("bone", b.attribute("name").value());
        continue;
      }
      curve(b, "at", track.at), curve(b, "turn", track.turn), curve(b, "scale", track.scale);
      animation.bones.push_back(std::move(track));
    }
    for (auto s : a.children("Slot")) {
      SlotTrack track{IndexOf(data->slots, s.attribute("name").value()), {}, {}};
      if (track.slot < 0) {
        wrong("slot", s.attribute("name").value());
        continue;
      }
      curve(s, "color", track.color);
      for (auto change : Split(s.attribute("picture").value(), ',', false)) {
        auto words = Split(change, ' ', false);
        float time = 0;
        if (!words.empty() && ParseNumber(words[0], time))
          track.pictures.emplace_back(time, words.size() > 1 ? std::string(words[1]) : "");
      }
      animation.slots.push_back(std::move(track));
    }
    for (auto e : a.children("Event"))
      animation.events.emplace_back(e.attribute("at").as_float(), e.attribute("name").value());
    animation.length = a.attribute("length").as_float(end);
    data->animations.push_back(std::move(animation));
  }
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
void SkeletonPose::SetSlotColor(std::string_view name, Color color) {
  int slot = data_ ? IndexOf(data_->slots, name) : -1;
  if (slot < 0) return;
  slots_[size_t(slot)].own = color;
  slots_[size_t(slot)].recolored = true;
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
  auto keep = data_;
  seconds *= speed;
  for (size_t t = 0; t < tracks_.size(); ++t) {
    if (tracks_[t].queue.empty()) continue;
    Playing before = tracks_[t].queue[0];
    Playing& now = tracks_[t].queue[0];
    now.time += seconds;
    Apply(now);
    float length = now.animation->length, from = before.time, to = now.time;
    int rounds = length > 0 ? int(to / length) - int(from / length) : seconds > 0;
    bool ended = before.loop ? rounds > 0 : from < length + (length == 0 ? 1e-6f : 0) && to >= length;
    // Listeners may play something else.
    for (auto& [at, name] : std::vector(before.animation->events)) {
      float shift = before.loop && length > 0 ? std::floor(from / length) * length : 0;
      for (float when = at + shift; when < to; when += length) {
        if (when >= from) Happened(name);
        if (!before.loop || length <= 0) break;
      }
    }
    if (ended) Completed(int(t), before.animation->name);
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
    uint32_t color = PackColor((slot.recolored ? slot.own : slot.color) * tint);
    state.texture = s.texture.get();
    painter.Quad(state, {{whole.Point({low.x, low.y}), {s.uv.x, s.uv.y}, color, {}},
                         {whole.Point({low.x, high.y}), {s.uv.x, s.uv.Top()}, color, {}},
                         {whole.Point({high.x, high.y}), {s.uv.Right(), s.uv.Top()}, color, {}},
                         {whole.Point({high.x, low.y}), {s.uv.Right(), s.uv.y}, color, {}}});
  }
}

void SkeletonGraphic::OnCreated() {
  pose.SetData(data);
  if (!(*play).empty()) pose.Play(0, *play, true);
  pose.Advance(0);
}
void SkeletonGraphic::OnFrame(float delta) { pose.Advance(unscaled ? Time().realDelta : delta); }
void SkeletonGraphic::Paint(Painter& painter, DrawState state, Color tint) const {
  if (!node()->Rectangle()) return;
  Rect area = node()->Rectangle()->Area();
  Mat4 feet = Mat4::Placement({area.Center().x, area.y, 0}, {}, {1, 1, 1});
  pose.Paint(painter, state, node()->World() * feet, *color * tint);
}
void SkeletonRenderer::OnCreated() {
  pose.SetData(data);
  if (!(*play).empty()) pose.Play(0, *play, true);
  pose.Advance(0);
}
void SkeletonRenderer::Paint(Painter& painter) {
  pose.Paint(painter, {}, node()->World() * Mat4::Placement({}, {}, {units, units, units}), color);
}

}  // namespace engine
