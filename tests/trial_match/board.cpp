// Shows a level's toys on the board and plays with them.
#include <cstdio>
#include <cstdlib>
#include "config/t_match_config_manager.h"
#include "engine/draw/renderer.h"
#include "engine/object/loop.h"
#include "engine/physics/physics.h"
#include "engine/ui/touch.h"
#include "modes/match/board/board.h"
#include "tests/play/player.h"
#include "ui/ui_root.h"
using namespace engine;
// Needs two arguments, the level's number and the value for GAME_PICTURES, and doesn't check that
// they are there.
int main(int, char** argv) {
  int level = std::atoi(argv[1]); std::string out = argv[2];
  // Set before the Player is made, so it holds for the whole run.
  setenv("GAME_PICTURES", out.c_str(), 1);
  Player player;
  auto& ui = UIRoot::Instance();
  BoardPlace place({ui.RootWidth(), ui.RootHeight()}, 210, 220, 7);
  auto board = Board::Make(place, 5);
  auto row = TMatchConfigManager::Instance()->GetLevel(level); auto layout = TMatchConfigManager::Instance()->GetLayout(level, row->LayoutId);
  std::printf("canvas %.0f %.0f unit %.1f side %.2f front %.2f back %.2f row %.2f\n", ui.RootWidth(), ui.RootHeight(), place.unit, place.side, place.front, place.back, place.row);
  // The id and count lists run in parallel: ids 3 and 8 with counts 3 and 6 add nine toys.
  for (size_t i = 0; i < layout->TargetItemId.size(); ++i) for (int k = 0; k < layout->TargetItemCnt[i]; ++k) board->Add(layout->TargetItemId[i]);
  for (size_t i = 0; i < layout->NormalItemId.size(); ++i) for (int k = 0; k < layout->NormalItemCnt[i]; ++k) board->Add(layout->NormalItemId[i]);
  std::printf("%zu toys\n", board->Toys().size());
  board->Settle().Forget(); player.Play(0.5);
  // This picture must come before Release, which lets the toys fall.
  player.Picture("0_hang"); board->Release();
  // Eight pictures, 0.2 seconds apart, cover the first 1.6 seconds of the fall.
  for (int i = 1; i <= 8; ++i) { player.Play(0.2); player.Picture("1_fall" + std::to_string(i)); }
  player.Play(1);
  player.Picture("2_rests");
  // _Exit runs no destructors and may drop buffered output, hence the flush.
  std::fflush(stdout); std::_Exit(0);
}
