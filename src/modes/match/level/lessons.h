#pragma once
#include "modes/match/board/toy.h"

class Match;

// What tutorials change in a level: where its toys lie, which may be touched, and when a step is done.
namespace Lessons {
bool Arrange(Match& match);           // once the toys are there; true: they lie still
bool MayTouch(engine::Ref<Toy> toy);  // while a step shows, only what it points at
void OnTaken(const Match& match, const Toy& toy);
engine::Task<> OnMatched(engine::Ref<Match> match, int32_t toy);
engine::Task<> FillBar(engine::Ref<Match> match);  // before the broom is explained
}  // namespace Lessons
