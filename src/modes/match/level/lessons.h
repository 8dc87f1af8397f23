#pragma once
#include "modes/match/board/board.h"

class Match;

// What tutorials change in a level: where its toys lie, which can be touched, and when a step is done.
namespace Lessons {
bool Arrange(Match& match);  // call it when the toys are there; true: it has laid them out
// The toy that a touch takes. While a lesson shows, that is the toy that it points at, because only its surroundings
// can be touched.
engine::Ref<Toy> Find(Board& board, engine::Vec2 at);
void Uncover(Board& board);  // the toy that the current lesson points at
void OnTaken(const Toy& toy);
engine::Task<> OnMatched(engine::Ref<Match> match, int32_t toy);
engine::Task<> FillBar(engine::Ref<Match> match);  // before the broom is explained
}  // namespace Lessons
