#pragma once
#include <vector>
#include "core/enums/mini_games.h"
#include "minigames/common/stroke.h"

namespace Pipe {

inline constexpr float kUnit = 400;  // of the board, in the length that its rules count in
inline constexpr float kStep = 0.02f * kUnit, kWidth = 0.1f * kUnit;
inline constexpr float kReach = 52;  // from a connector's middle a finger is on it, at least

// A board of pipe pieces: the player joins their openings with lines, until water reaches every end. Knows no pictures,
// so whoever makes levels plays on it, too.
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
    int32_t from = -1, to = -1;            // -1: it began beside them all, and joins nothing
    std::optional<engine::Vec2> crossing;  // where it first met another one
  };
  enum class Move { None, Refused, Joined, Failed, Won };

  PipeGame(std::vector<Connector> connectors, engine::Rect area) : connectors_(std::move(connectors)), area_(area) {
    Reset();
  }

  // --- the finger
  bool Press(engine::Vec2 at);   // false: nothing begins there
  Move DragTo(engine::Vec2 at);  // Failed and Won end the board until it is reset
  Move Lift();                   // joins what the line's rim touches already
  void Reset();

  const std::vector<Connector>& Connectors() const { return connectors_; }
  const std::vector<Line>& Lines() const { return lines_; }
  const Line* Drawn() const { return drawn_ ? &*drawn_ : nullptr; }
  bool Over() const { return over_; }
  bool IsFree(int32_t connector) const { return joined_[size_t(connector)] < 0; }
  int32_t At(engine::Vec2 place, float rim = 0) const;  // the connector there, or so near; -1: none
  engine::Vec2 FailPos() const;

  // --- the rules
  void Connect(int32_t a, int32_t b);
  bool IsAllConnect() const;  // every end has water
  bool HasChance() const;     // or could still get it
  // How far each connector is from the water, in pieces and lines; -1: it stays dry.
  std::vector<int32_t> Flow() const;

 private:
  bool FindChance(int32_t connector, std::vector<bool>& seen, bool freeStart) const;
  std::vector<int32_t> Neighbours(int32_t connector) const;
  std::vector<Connector> connectors_;
  engine::Rect area_;
  std::vector<int32_t> joined_;  // the other end of each one's line
  std::vector<Line> lines_;
  std::optional<Line> drawn_;
  bool over_ = false;
};

}  // namespace Pipe
