#pragma once
#include <vector>
#include "core/enums/mini_games.h"
#include "minigames/common/stroke.h"

namespace Pipe {

inline constexpr float kUnit = 400;  // in board units; the next sizes are fractions of it
inline constexpr float kStep = 0.02f * kUnit, kWidth = 0.1f * kUnit;
inline constexpr float kReach = 52;  // least reach of a connector: a finger that is closer to its middle is on it

// The rules of a board with pipe pieces: the player joins their openings by lines until water reaches every end. Uses
// no graphics, so that the tool that makes levels can play it, too.
class PipeGame {
 public:
  struct Connector {
    engine::Vec2 center;
    ConnectorType type = ConnectorType::Normal;
    int32_t piece = 0;
    float reach = kReach;
  };
  struct Line {
    Stroke stroke;
    int32_t from = -1, to = -1;  // connectors; from -1: began beside them and joins nothing; to -1: not joined yet
    std::optional<engine::Vec2> crossing;  // where it first met another line
  };
  enum class Move { None, Refused, Joined, Failed, Won };

  PipeGame(std::vector<Connector> connectors, engine::Rect area) : connectors_(std::move(connectors)), area_(area) {
    Reset();
  }

  // --- the finger
  bool Press(engine::Vec2 at);   // false: no line can begin there
  Move DragTo(engine::Vec2 at);  // Failed and Won end the board until it is reset
  Move Lift();                   // also joins a connector that the edge of the line touches
  void Reset();

  const std::vector<Connector>& Connectors() const { return connectors_; }
  const std::vector<Line>& Lines() const { return lines_; }
  const Line* Drawn() const { return drawn_ ? &*drawn_ : nullptr; }
  bool Over() const { return over_; }
  bool IsFree(int32_t connector) const { return joined_[size_t(connector)] < 0; }
  int32_t ConnectorAt(engine::Vec2 place, float rim = 0) const;  // the connector there or within `rim` of it; -1: none
  engine::Vec2 FailPos() const;

  // --- the rules
  void Connect(int32_t a, int32_t b);
  bool IsAllConnect() const;  // every end has water
  bool HasChance() const;     // every end has water, or can still get it
  // Returns how far each connector is from the water, counted in pieces and lines; -1: no water reaches it.
  std::vector<int32_t> Flow() const;

 private:
  bool FindChance(int32_t connector, std::vector<bool>& seen, bool freeStart) const;
  std::vector<int32_t> Neighbours(int32_t connector) const;
  std::vector<Connector> connectors_;
  engine::Rect area_;
  std::vector<int32_t> joined_;  // for each connector, the one at the other end of its line; -1: none
  std::vector<Line> lines_;
  std::optional<Line> drawn_;
  bool over_ = false;
};

}  // namespace Pipe
