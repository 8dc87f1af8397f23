// Plays a level by touch, with pictures.
#include <cstdio>
#include <cstdlib>
#include "config/t_match_config_manager.h"
#include "core/composition.h"
#include "core/game.h"
#include "economy/match_param.h"
#include "engine/object/loop.h"
#include "modes/match/level/match.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"
using namespace engine;
// Takes the level, the value for GAME_PICTURES and the largest number of taps.
int main(int, char** argv) {
  int level = std::atoi(argv[1]); std::string out = argv[2]; int taps = std::atoi(argv[3]);
  setenv("GAME_PICTURES", out.c_str(), 1);
  Player player({.save = [&] { GetStorage<StorageTMatch>().mainLevel = level; }});
  // The level and a copy of its layout must both be in param before ChangeState receives it.
  auto param = std::make_shared<FsmParamTMatch>(); param->level = level;
  auto row = TMatchConfigManager::Instance()->GetLevel(level); param->layoutCfg = *TMatchConfigManager::Instance()->GetLayout(level, row->LayoutId);
  Main::Game()->Fsm().ChangeState(FsmStateType::TripleMatch, param);
  // The number rises over the whole run, so names sort by time: 00_fall to 05_fall, then 06_tap.
  int n = 0; auto shot = [&](const char* what) { char name[64]; std::snprintf(name, 64, "%02d_%s", n++, what); player.Picture(name); };
  player.Waits([] { return Match::Current() && Match::Current()->Playing(); });
  for (int i = 0; i < 6; ++i) { player.Play(0.2); shot("fall"); }
  player.Play(1);
  auto match = Match::Current();
  for (int i = 0; i < taps && match && !match->Settled(); ++i) {
    Ref<Toy> pick; Vec2 at;
    // Considers only target toys in the pile whose goal still has some left.
    for (auto& toy : match->GetBoard().Toys()) { if (!toy->InPile() || !toy->target) continue; auto left = false; for (auto& g : match->Goals()) left |= g.toy->Id == toy->Id() && g.left > 0; if (!left) continue;
      // A toy counts as visible only if a touch at its projected centre finds that same toy, not
      // one covering it. A later find replaces an earlier one, but a toy whose kind is already in
      // the bar ends the search.
      Vec3 p = match->GetBoard().GetTray().GetCamera()->WorldToScreen(toy->node()->WorldPosition()); if (match->GetBoard().At(p.xy()) == toy) { pick = toy; at = p.xy(); if (match->GetBoard().GetBar().CountOf(toy->Id())) break; } }
    if (!pick) { std::printf("nothing seen\n"); break; }
    player.TapAt(at); player.Play(0.1); shot("tap"); player.Play(0.2);
  }
  // Follows the ending for 14 times 0.15, or 2.1 seconds.
  for (int i = 0; i < 14 && match; ++i) { player.Play(0.15); shot("end"); }
  // Prints -1 for settled if there was no match.
  std::printf("level %d settled %d main %d time %.1f\n", level, match ? match->Settled() : -1, int(GetStorage<StorageTMatch>().mainLevel), match ? match->Data()->LastTimes : 0);
  std::fflush(stdout); std::_Exit(0);
}
