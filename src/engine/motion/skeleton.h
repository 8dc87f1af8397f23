#pragma once
#include <memory>
#include <string>
#include <vector>
#include "engine/draw/drawable.h"
#include "engine/motion/curve.h"
#include "engine/object/event.h"
#include "engine/ui/graphic.h"

namespace engine {

// A figure whose pictures are attached to bones:
//   <Skeleton>
//     <Bone name="hip" at="0 100" turn="0" scale="1"/>  <Bone name="neck" parent="hip" at="0 80"/>
//     <Slot name="head" bone="neck" picture="head"/>                       drawn in this order
//     <Skin name="default"><Picture slot="head" name="head" sprite="Atlas/head" at="0 20"/></Skin>
//     <Animation name="nod" length="1">
//       <Bone name="neck" turn="0 0, 0.5 12 in-out-sine, 1 0"/>              on top of the bone's own at, turn, scale
//       <Slot name="eye" picture="0 open, 0.9 closed" color="0 1 1 1 1"/>
//       <Event at="0.5" name="blink"/>
//     </Animation>
//   </Skeleton>
class SkeletonData : public Asset {
 public:
  static constexpr const char* kKind = "skeleton";
  static std::shared_ptr<Asset> Decode(std::string xml, std::string_view address);

  struct Bone {
    std::string name;
    int parent = -1;
    Vec2 at, scale{1, 1};
    float turn = 0;
  };
  struct Slot {
    std::string name, picture;
    int bone = 0;
    Color color;
  };
  struct Picture {
    int slot;
    std::string name;
    std::shared_ptr<const Sprite> sprite;
    Vec2 at, scale{1, 1};
    float turn = 0;
  };
  struct Skin {
    std::string name;
    std::vector<Picture> pictures;
  };
  struct BoneTrack {
    int bone;
    Curve at, turn, scale;
  };
  struct SlotTrack {
    int slot;
    std::vector<std::pair<float, std::string>> pictures;
    Curve color;
  };
  struct Animation {
    std::string name;
    float length = 0;
    std::vector<BoneTrack> bones;
    std::vector<SlotTrack> slots;
    std::vector<std::pair<float, std::string>> events;
  };
  std::vector<Bone> bones;  // parents first
  std::vector<Slot> slots;
  std::vector<Skin> skins;
  std::vector<Animation> animations;
  const Animation* Find(std::string_view animation) const;
};
bool ParseSetting(std::string_view text, std::shared_ptr<SkeletonData>& data);

// The state of a figure: its skins, the animations on its tracks, and the resulting places of its bones. Later tracks
// override earlier ones.
class SkeletonPose {
 public:
  void SetData(std::shared_ptr<SkeletonData> data);  // shows the first skin in the setup pose
  // Sets the data and loops an animation (empty: none). Does nothing if an animation is playing already.
  void Begin(std::shared_ptr<SkeletonData> data, std::string_view animation);
  const std::shared_ptr<SkeletonData>& Data() const { return data_; }

  // An unknown animation is logged and completes immediately.
  void Play(int track, std::string_view animation, bool loop);
  void Queue(int track, std::string_view animation, bool loop, float delay = 0);  // plays it after the current one
  void Stop(int track);
  std::string_view Current(int track = 0) const;
  bool Loops(int track = 0) const;  // whether the current animation repeats
  float TrackTime(int track = 0) const;
  void SetTrackTime(int track, float seconds);
  float Duration(std::string_view animation) const;      // 0: no such animation
  void SetSkins(const std::vector<std::string>& names);  // combined: later ones replace pictures of earlier ones
  void SetUpPose();                                      // resets all bones and slots to the setup pose
  void Advance(float seconds);                           // 0 only applies the current moment at once
  float speed = 1;

  Event<int, std::string_view> Completed;  // an animation has ended, or a round of a looping one: its track and name
  Event<std::string_view> Happened;        // the name of an event in an animation

  void Paint(Painter& painter, DrawState state, const Mat4& place, Color tint) const;
  Mat4 BoneAt(std::string_view bone) const;  // in the figure's space

 private:
  struct Playing {
    const SkeletonData::Animation* animation;
    bool loop;
    float time, delay;
  };
  struct Track {
    std::vector<Playing> queue;  // the first one plays
  };
  struct BoneState {
    Vec2 at, scale;
    float turn;
    Mat4 whole;
  };
  struct SlotState {
    std::string picture;
    Color color;
  };
  void Apply(const Playing& playing);
  std::shared_ptr<SkeletonData> data_;
  std::vector<Track> tracks_;
  std::vector<BoneState> bones_;
  std::vector<SlotState> slots_;
  std::vector<const SkeletonData::Picture*> pictures_;  // of all current skins
};

// Shows a figure on a screen. Its origin is the middle of the rectangle's lower edge.
class SkeletonGraphic : public Graphic {
 public:
  Setting<std::shared_ptr<SkeletonData>> data;
  Setting<std::string> play;  // the animation that loops from the start
  Setting<bool> unscaled{false};
  SkeletonPose pose;
  void OnCreated() override;
  void OnFrame(float delta) override;
  void Paint(Painter& painter, DrawState state, Color tint) const override;
};
// Shows a figure in a scene. Its origin is the node.
class SkeletonRenderer : public Drawable {
 public:
  Setting<std::shared_ptr<SkeletonData>> data;
  Setting<std::string> play;
  Setting<Color> color;
  Setting<float> units{0.01f};  // size of a unit of the figure in the world
  SkeletonPose pose;
  void OnCreated() override;
  void OnFrame(float delta) override { pose.Advance(delta); }
  void Paint(Painter& painter) override;
};

}  // namespace engine
