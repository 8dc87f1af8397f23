#include "modes/match/screens/sought_toys.h"

#include "assets/resources.h"
#include "config/t_match_config_manager.h"
#include "engine/ui/graphic.h"

using namespace engine;

void ShowSought(Ref<Node> toys, const std::vector<int32_t>& sought) {
  auto place = toys->Find("Sky/Inside");
  for (size_t i = 0; auto toy = place->Find("Toy" + std::to_string(i + 1)); ++i) {
    auto row = i < sought.size() ? TMatchConfigManager::Instance()->GetItem(sought[i]) : nullptr;
    toy->SetActive(bool(row));
    if (row) toy->Get<Image>()->SetSprite(LoadPicture("TMatch/TMatchItemIcon/" + row->PrefabName));
  }
}
