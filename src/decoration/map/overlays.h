#pragma once
#include <map>
#include "engine/object/task.h"
#include "engine/scene/node.h"
#include "ui/bound.h"

class DecoArea;
class DecoMap;
class DecoNode;

// Keeps a node of the screen above a place on the map.
class FollowTargetBase : public engine::Component {
 public:
  engine::Vec2 place;  // on the map
  void OnAfterFrame(float) override;

 protected:
  // Keeps the node between the columns of the lobby's buttons, which would cover it.
  void StayBetweenColumns(float column);
};

// The name of an area that isn't open yet. It is never covered by the lobby's buttons and counters.
class AreaSign : public FollowTargetBase {
 public:
  void OnAfterFrame(float delta) override;
};

// Invites the player to build at a point. A tap opens its panel.
class BubbleButtonController : public FollowTargetBase, public Binds {
 public:
  void OnAfterFrame(float delta) override;
  void BindNode(engine::Ref<DecoNode> node);
  engine::Ref<DecoNode> GetNode() const { return node_; }

 private:
  void OnBtnSelectNode();
  engine::Ref<DecoNode> node_;
};

// Stands at the end of the town once all of it is built. A tap says that more is coming.
class ComingSoonTipComponent : public FollowTargetBase {
 public:
  void OnCreated() override;
};

// What floats over the map: bubbles, names of areas that aren't open yet, downloads, the arrow of a long press.
class MapOverlays : public engine::Component {
 public:
  static engine::Ref<MapOverlays> Make();  // behind all screens

  void ShowBubbles(DecoMap& map, bool show);
  bool BubblesShown() const { return bubblesShown_; }
  void ShowSigns(DecoMap& map);
  void ShowDownload(DecoMap& map, const DecoArea& area, bool show);
  void ShowArrow(engine::Vec2 pixels);
  void HideArrow();

 private:
  template <class T>
  engine::Ref<T> Make(const char* address, engine::Vec2 place);
  bool bubblesShown_ = false;
  std::map<int32_t, engine::Ref<engine::Node>> bubbles_, signs_, downloads_;
  engine::Ref<engine::Node> arrow_, soon_;
};
