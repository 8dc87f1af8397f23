#pragma once
#include <functional>
#include <vector>
#include "engine/data/random.h"
#include "minigames/linediandian/dots_game.h"
#include "minigames/oneline/one_line_game.h"
#include "minigames/pipe/pipe_game.h"

// Plays puzzles like a careful player: with a finger, and by the game's own rules. Used to make levels, and to prove
// that they can be won.

// Returns the cheapest path over a board, in steps of 20 units, or nothing if there is none. `cost` returns the cost of
// a place; below 0 it is blocked.
std::vector<engine::Vec2> FindWay(engine::Rect area, engine::Vec2 from, engine::Vec2 to,
                                  const std::function<float(engine::Vec2)>& cost);

bool WinPipes(Pipe::PipeGame& game, engine::Rect area, engine::Random& chance, int tries = 60);
float LuckOfPipes(const Pipe::PipeGame& game, engine::Random& chance);  // share of random games that are won

// Joins the pairs one after the other, each by a shortest free path over a grid. `tries` is how many orders of the
// pairs it tries.
bool WinDots(LineDianDian::DotsGame& game, engine::Random& chance, int tries = 3000);
float LuckOfDots(const LineDianDian::DotsGame& game, engine::Random& chance);
engine::Vec2 DotCell(int column, int row);  // the position of a cell of that grid
inline constexpr int kColumns = 9, kRows = 11;

// Traces the solution that is stored in the figure, by this many pixels in each frame.
bool TraceFigure(const OneLine::Figure& figure, float pixels);
bool TraceAtAllSpeeds(const OneLine::Figure& figure);
// Returns a random solution that starts at this point, as a list of lines. Empty if it got stuck.
std::vector<int32_t> SolveStroke(const std::vector<OneLine::EdgeConfig>& edges, int32_t start, engine::Random& chance);
// Returns the share of games that are won by an unsteady hand that draws any solution: its speed changes, it strays
// from the line and cuts corners.
float HandsOnFigure(const OneLine::Figure& figure, engine::Random& chance, int games);
float LuckOfFigure(const OneLine::Figure& figure, engine::Random& chance);
