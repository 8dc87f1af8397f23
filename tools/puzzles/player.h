#pragma once
#include <functional>
#include <vector>
#include "engine/data/random.h"
#include "minigames/linediandian/dots_game.h"
#include "minigames/oneline/one_line_game.h"
#include "minigames/pipe/pipe_game.h"

// Plays puzzles as a careful player does: with a finger, by the game's own rules. Levels are made and proven with it.

// The cheapest way over a board, in steps of 20 units; empty: there is none. Cost: of a place; below 0 nothing passes.
std::vector<engine::Vec2> FindWay(engine::Rect area, engine::Vec2 from, engine::Vec2 to,
                                  const std::function<float(engine::Vec2)>& cost);

bool WinPipes(Pipe::PipeGame& game, engine::Rect area, engine::Random& chance, int tries = 60);
float LuckOfPipes(const Pipe::PipeGame& game, engine::Random& chance);  // of who joins whatever is free

// Pairs joined one after the other, each by its shortest free way over a lattice. Tries: orders of the pairs.
bool WinDots(LineDianDian::DotsGame& game, engine::Random& chance, int tries = 3000);
float LuckOfDots(const LineDianDian::DotsGame& game, engine::Random& chance);
engine::Vec2 DotCell(int column, int row);  // of that lattice
inline constexpr int kColumns = 9, kRows = 11;

// Traces the solution that the figure tells, so many pixels a frame.
bool TraceFigure(const OneLine::Figure& figure, float pixels);
bool TraceAtAllSpeeds(const OneLine::Figure& figure);
// One solution, as a list of lines from this point on; empty: it got stuck.
std::vector<int32_t> SolveStroke(const std::vector<OneLine::EdgeConfig>& edges, int32_t start, engine::Random& chance);
// How many games are won by a hand that draws any solution: its speed changes, it strays beside the line and cuts
// corners.
float HandsOnFigure(const OneLine::Figure& figure, engine::Random& chance, int games);
float LuckOfFigure(const OneLine::Figure& figure, engine::Random& chance);
