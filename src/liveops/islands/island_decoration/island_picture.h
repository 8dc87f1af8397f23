#pragma once
#include "core/scene/cell_container.h"
#include "engine/object/callback.h"

class IslandEvent;

// Shows an island in a window: what is built there, and pegs for the rest. Pointers mark what can be built now. The
// template is Activities/IslandDecoration/Island.
class IslandPicture {
 public:
  IslandPicture() = default;
  explicit IslandPicture(engine::Ref<engine::Node> island);
  void Show(const IslandEvent& event, size_t open, engine::Callback<void(int32_t node, bool locked)> tapped);
  void ShowFinished(const IslandEvent& event);

 private:
  enum class Look : uint8_t { Built, Next, Later };
  struct Spot {
    int32_t node = 0;
    Look look = Look::Built;
    engine::Vec2 at;
  };
  void Show(std::vector<Spot> spots, engine::Callback<void(int32_t node, bool locked)> tapped);
  CellContainerWrapper<> spots_;
};
