#pragma once
#include "modes/match/board/board.h"

class Match;

// What tutorials change in a level: where its toys lie, which can be touched, and when a step is done.
namespace Lessons {
bool Arrange(Match& match);  // once the toys are there; true: they lie still
// What a finger there takes. While a step shows, that is the toy that it points at: only its surroundings can be
// touched.
engine::Ref<Toy> Find(Board& board, engine::Vec2 at);
void Uncover(Board& board);  // whatever the present step points at
void OnTaken(const Match& match, const Toy& toy);
engine::Task<> OnMatched(engine::Ref<Match> match, int32_t toy);
engine::Task<> FillBar(engine::Ref<Match> match);  // before the broom is explained
}  // namespace Lessons
