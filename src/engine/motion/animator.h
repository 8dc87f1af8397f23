#pragma once
#include <memory>
#include <string>
#include <vector>
#include "engine/motion/curve.h"
#include "engine/object/event.h"
#include "engine/scene/asset.h"
#include "engine/scene/node.h"

namespace engine {

struct ClipTrack {
  std::string path;   // the path of a node, from the animator's node
  std::string value;  // at, position, scale, turn, angles, size, active, alpha, fill, or a setting: color, Image.grey
  Curve curve;
};
struct ClipEvent {
  float at = 0;
  std::string call, text;
};
struct Clip {
  std::string name;
  float length = 0;
  bool loop = false;
  std::vector<ClipTrack> tracks;
  std::vector<ClipEvent> events;
};

// Clips, the states that play them, and the transitions between states:
//   <Animator>
//     <Clip name="PopupAppear" length="0.3">
//       <Track path="Root" value="scale" keys="0 0.7, 0.2 1.05 out-quad, 0.3 1"/>
//       <Event at="0.2" call="InEnd"/>
//     </Clip>
//     <State name="Idle" clip="Breathe" speed="1" layer="0" next="Idle"/>
//     <When trigger="open" from="Idle" to="PopupAppear" fade="0.1"/>     or  bool="on" is="true"
//   </Animator>
// A clip without a state of its name gets one. When the animator is enabled, the first state of each layer plays.
class AnimatorData : public Asset {
 public:
  static constexpr const char* kKind = "animator";
  static std::shared_ptr<Asset> Decode(std::string xml, std::string_view address);

  struct State {
    std::string name;
    int clip = -1, layer = 0;
    float speed = 1;
    std::string next;
  };
  struct Transition {
    std::string trigger, flag, from, to;
    bool is = true;
    float fade = 0;
  };
  std::vector<Clip> clips;
  std::vector<State> states;
  std::vector<Transition> transitions;
  int layers = 1;
  int FindState(std::string_view name) const;  // -1: none
  const Clip* FindClip(std::string_view name) const;
};
bool ParseSetting(std::string_view text, std::shared_ptr<AnimatorData>& data);

// Plays clips on the nodes below its own.
class Animator : public Component {
 public:
  Animator();
  ~Animator() override;
  Setting<std::shared_ptr<AnimatorData>> data;
  Setting<bool> unscaled{false};  // plays in real time, which runs on while game time stands still

  bool Has(std::string_view state) const;
  bool Play(std::string_view state, float part = 0);  // part: where to start, 0 to 1; false: no such state
  void CrossFade(std::string_view state, float seconds);
  void Trigger(std::string_view name);
  void SetFlag(std::string_view name, bool on);
  void SetSpeed(float speed) { speed_ = speed; }
  void Advance(float seconds);  // plays on at once, in addition to each frame; 0 applies the current moment

  std::string_view Current(int layer = 0) const;  // the name of the current state; empty: none
  const Clip* CurrentClip(int layer = 0) const;
  float Part(int layer = 0) const;  // how much of the clip has played; above 1 in later rounds or after its end
  bool Finished(int layer = 0) const;
  const Clip* ClipOf(std::string_view state) const;  // null: no such state, or it has no clip
  float ClipLength(std::string_view state, float otherwise = 1) const;

  Event<std::string_view, std::string_view> Called;  // raised by a clip's event, with its `call` and `text`
  static Event<Animator&, std::string_view, std::string_view> AnyCalled;

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  struct Layer;
  void Enter(int state, float part, float fade);
  void Take(std::string_view trigger);
  void AdvanceLayer(const AnimatorData& source, size_t layer, float seconds);
  void Apply(Layer& layer);
  void TellEvents(const Clip& clip, float from, float to);
  std::vector<Layer> layers_;
  std::vector<std::pair<std::string, bool>> flags_;
  float speed_ = 1;
};

}  // namespace engine
