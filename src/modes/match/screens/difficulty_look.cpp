#include "modes/match/screens/difficulty_look.h"

#include "config/t_match_config_manager.h"
#include "core/game.h"
#include "core/services/island_service.h"
#include "engine/scene/template.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "modes/match/level/match.h"
#include "modes/match/level/progress.h"

using namespace engine;

constexpr int32_t kSecondIsland = 112;

static void Dress(Ref<Node> window, int32_t difficulty) {
  auto match = Match::Current();
  if (auto root = window->Find("Root"); root && IslandSeasons::Get().IsOpen(kSecondIsland))
    if (auto island = Instantiate("Prefabs/UI/UITMatchMain/IslandBack", root)) island->SetFirst();
  const char* own = match ? match->Kind().hue : nullptr;
  if (!own && difficulty < 2) return;
  const std::string hue = own ? own : difficulty == 2 ? "purple" : "red";
  if (auto frame = window->Find("Root/Frame")) frame->Get<Image>()->SetSprite("Common01Atlas/panel_" + hue);
  if (auto ribbon = window->Find("Root/Ribbon")) ribbon->Get<Image>()->SetSprite("Common01Atlas/ribbon_" + hue);
  if (auto title = window->Find("Root/TitleText")) title->Get<Label>()->SetStyle("title", hue);
}
void DressForNextLevel(Ref<Node> window) {
  if (Main::Game() && Main::Game()->IsInRovivUzide()) return;  // screw levels show their difficulty themselves
  Dress(window, TMatchConfigManager::Instance()->GetDifficulty(Progress::MainLevel()));
}
void DressForLevel(Ref<Node> window) {
  auto match = Match::Current();
  match ? Dress(window, match->Data()->layoutCfg.DifficultyMark) : DressForNextLevel(window);
}
