#pragma once
#include <map>
#include "engine/object/task.h"
#include "engine/scene/node.h"
#include "ui/bound.h"

class DecoArea;
class DecoMap;
class DecoNode;

// Keeps a thing of the screen over a place of the map.
class FollowTargetBase : public engine::Component {
 public:
  engine::Vec2 place;  // on the map
  void OnAfterFrame(float) override;

 protected:
  // The lobby's buttons lie over what stands at the screen's sides.
  void StayBetweenColumns(float column);
};

// The name of an area that isn't open yet. It never lies under the lobby's buttons and counters.
class AreaSign : public FollowTargetBase {
 public:
  void OnAfterFrame(float delta) override;
};

// Invites to build at a point. A tap opens its panel.
class BubbleButtonController : public FollowTargetBase, public Binds {
 public:
  void OnAfterFrame(float delta) override;
  void BindNode(engine::Ref<DecoNode> node);
  engine::Ref<DecoNode> GetNode() const { return node_; }

 private:
  engine::Task<> OnBtnSelectNode();
  engine::Ref<DecoNode> node_;
};

// Stands where the town ends once all of it is built. A tap tells that more is to come.
class ComingSoonTipComponent : public FollowTargetBase {
 public:
  void OnCreated() override;
};

// What floats over the map: bubbles, names of areas that aren't open yet, downloads, the arrow of a long press.
class MapOverlays : public engine::Component {
 public:
  static engine::Ref<MapOverlays> Make();  // behind all screens

  void ShowBubbles(DecoMap& map, bool show);
  bool BubblesShown() const { return bubbles_shown_; }
  void ShowSigns(DecoMap& map);
  void ShowDownload(DecoMap& map, const DecoArea& area, bool show);
  void ShowArrow(engine::Vec2 pixels);
  void HideArrow();

 private:
  template <class T>
  engine::Ref<T> Make(const char* address, engine::Vec2 place);
  bool bubbles_shown_ = false;
  std::map<int32_t, engine::Ref<engine::Node>> bubbles_, signs_, downloads_;
  engine::Ref<engine::Node> arrow_, soon_;
};
