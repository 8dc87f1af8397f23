/*
 * Runs screw levels as pure simulation: the bodies tell the rules when panels have come to rest or
 * are gone, and the rules decide what each tap does. Moves aren't animated, so Fly reports each
 * one as landed at once. Wins replays a given order, while PlayCarelessly picks screws at random
 * and Measure sums up many such games. After the start, time passes only in Wait, so panels don't
 * fall between taps without it.
 */
#include "game.h"

#include <algorithm>
#include <cmath>

using namespace engine;

Game::Game(const ScrewPlan& level)
    : plan(std::make_shared<ScrewPlan>(level)),
      board(Node::Make("Board")),
      bodies(New<ScrewBodies>(plan, board)),
      rules(New<ScrewRules>(plan, bodies)) {
  auto rest = [this](int32_t) { rules->PanelsRest(); };
  bodies->Rested.Add({rules.get(), rest});
  bodies->Gone.Add({rules.get(), rest});
  bodies->StepBy(0.4f);
}
// The rules were made with the bodies, so they go first, and FreeRetired comes after both have
// been let go.
Game::~Game() {
  DestroyNow(board);
  rules = nullptr;
  bodies = nullptr;
  FreeRetired();
}
void Game::Wait(float time) {
  bodies->StepBy(time);
  seconds += time;
}
void Game::Take(int32_t screw) { Fly(rules->Take(screw)); }
// Also true in a running game that has room, so it means something only after play has stopped.
bool Game::IsStuck() const {
  return !Won() && rules->FreeInArea() > 0 && rules->Reason() != LevelFailReason::BombFailed;
}
bool Game::GoOn() {
  const auto reason = rules->Reason();
  const bool opens = reason == LevelFailReason::IceFailed || reason == LevelFailReason::ShutterFailed;
  if (Won() || (IsStuck() && !opens)) return false;
  if (rules->FreeInArea() == 0)
    for (int32_t i = 0; i < 2; ++i) rules->AddSlot();
  Fly(rules->Continue());
  return true;
}
// `moves` is a queue that grows while it is worked through, hence the index: an insert may move
// its memory. A new row is started only after the last move has landed, and the moves it causes
// join the queue.
void Game::Fly(std::vector<ScrewMove> moves) {
  fullest = std::max(fullest, rules->InArea());
  for (size_t i = 0; i < moves.size(); ++i) {
    auto next = rules->Landed(moves[i].screw);
    moves.insert(moves.end(), next.begin(), next.end());
    if (i + 1 < moves.size() || !rules->StartRow()) continue;
    rules->SendBoxes();
    next = rules->RowMoved();
    moves.insert(moves.end(), next.begin(), next.end());
  }
}

bool Wins(const ScrewPlan& plan, const std::vector<int32_t>& order, float pause, Numbers& numbers) {
  Game game(plan);
  for (int32_t screw : order) {
    // Waits at most 16 * 0.25 = 4 seconds, then taps anyway.
    for (int waits = 0; !game.rules->Taken(screw) && game.bodies->Covered(screw) && waits < 16; ++waits)
      game.Wait(0.25f);
    game.Take(screw);
    game.Wait(pause);
  }
  numbers.fullest = std::max(numbers.fullest, game.fullest);
  numbers.seconds = game.seconds;
  return game.Won();
}
// The calm run comes last because Wins overwrites `seconds`, while it keeps the highest `fullest`.
bool Proves(const ScrewPlan& plan, const std::vector<int32_t>& order, Numbers& numbers) {
  return Wins(plan, order, 0.25f, numbers) && Wins(plan, order, 2, numbers) && Wins(plan, order, kCalm, numbers);
}

Careless PlayCarelessly(const ScrewPlan& plan, Random& chance, bool pays) {
  Game game(plan);
  Careless player;
  // `waits` is never set back, so 40 rounds without a free screw end a game, even if they are
  // spread over it.
  for (int waits = 0; (!game.Ended() || (pays && game.GoOn())) && waits < 40;) {
    std::vector<int32_t> free, fits;
    for (int32_t i = 0; i < int32_t(plan.screws.size()); ++i)
      if (game.rules->MayTake(i)) (game.rules->Fits(i) ? fits : free).push_back(i);
    auto& from = fits.empty() ? free : fits;
    if (from.empty()) {
      ++waits;
    } else {
      player.order.push_back(from[size_t(chance.Range(0, int32_t(from.size())))]);
      game.Take(player.order.back());
    }
    game.Wait(0.5f);
  }
  player.won = game.Won();
  player.stuck = game.IsStuck();
  player.got = float(game.rules->TakenCount()) / float(plan.screws.size());
  return player;
}
void Measure(const ScrewPlan& plan, Random& chance, float aim, Numbers& numbers) {
  constexpr int kFirst = 12;
  constexpr float kFar = 0.3f;
  int won = 0, lost = 0, played = 0;
  float lostAt = 0;
  while (played < kGames) {
    auto player = PlayCarelessly(plan, chance);
    ++played;
    player.won ? ++won : ++lost;
    numbers.stuck += player.stuck;
    if (!player.won) lostAt += player.got;
    // With an aim of 0.9, 7 wins in 12 games are 0.58 and stop it here; 8 are 0.67, and it goes
    // on.
    if (played == kFirst && std::abs(float(won) / kFirst - aim) > kFar) break;
  }
  // A rope, a lock or a chain may still end the game later, and more room doesn't help against that. So players who pay
  // to go on are tried as well.
  for (int i = 0; i < kGames; ++i) numbers.stuck += PlayCarelessly(plan, chance, true).stuck;
  numbers.ease = float(won) / float(played);
  numbers.lostAt = lost ? lostAt / float(lost) : 1;
}
