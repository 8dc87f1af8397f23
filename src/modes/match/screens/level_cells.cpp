#include "modes/match/screens/level_cells.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "core/item_types.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "modes/match/level/match.h"
#include "modes/match/level_lists.h"
#include "progress/super_light_model.h"

using namespace engine;

void ShowLevelCells(Ref<Node> cells, const std::vector<TMatchRewardItemData>& items) {
  constexpr int32_t kInRow = 4;
  constexpr float kGap = 14;
  auto model = cells->Find("Cell");
  for (size_t i = cells->ChildCount(); i-- > 0;)
    if (cells->Child(i) != model.get()) Destroy(cells->Child(i));
  const int32_t count = int32_t(items.size()), rows = (count + kInRow - 1) / kInRow;
  if (!count) return;
  const Vec2 step = model->Rectangle()->Size() + Vec2{kGap, kGap}, room = cells->Rectangle()->Size(),
             middle = cells->Rectangle()->Area().Center();
  const float scale =
      std::min({1.f, room.y / (step.y * float(rows)), room.x / (step.x * float(std::min(count, kInRow)))});
  for (int32_t i = 0; i < count; ++i) {
    auto& item = items[size_t(i)];
    auto cell = Copy(model, cells);
    const int32_t row = i / kInRow, inRow = std::min(kInRow, count - row * kInRow);
    cell->SetPosition({middle.x + scale * step.x * (float(i % kInRow) - float(inRow - 1) / 2),
                       middle.y + scale * step.y * (float(rows - 1) / 2 - float(row)), 0});
    cell->Find<Image>("Icon")->SetSprite(item.atlasName + "/" + item.iconName);
    cell->Find<Label>("NumberText")->SetText(item.isShowNum ? std::to_string(item.num) : "");
    cell->SetScale(0);
    cell->SetActive(true);
    ScaleTo(cell, scale, 0.22f).SetEase(Ease::OutBack).SetDelay(0.2f + 0.06f * float(i)).SetUnscaled();
  }
}

std::vector<TMatchRewardItemData> CellsOf(const std::vector<ItemData>& items) {
  std::vector<TMatchRewardItemData> cells;
  for (auto& item : items)
    if (auto row = GameConfigManager::Instance()->GetItem(item.id)) {
      const bool strong = ItemType(row->ItemType) == ItemType::Clock || ItemType(row->ItemType) == ItemType::Lighting ||
                          ItemType(row->ItemType) == ItemType::Frozen;
      cells.push_back({row->Atlas, row->Icon, true, item.cnt * (strong ? std::max(row->EffectValue1, 1) : 1)});
    }
  return cells;
}

std::vector<TMatchRewardItemData> CellsOf(const GlodenHatter& gifts) {
  std::vector<TMatchRewardItemData> cells;
  for (size_t i = 0; i < gifts.RewardID.size() && i < gifts.RewardCnt.size(); ++i)
    if (auto item = GameConfigManager::Instance()->GetItem(gifts.RewardID[i])) {
      const bool super =
          ItemType(item->ItemType) == ItemType::Lighting && SuperLightModel::Instance()->HaveSuperLight();
      cells.push_back({item->Atlas, super ? "superlight" : item->Icon, true, gifts.RewardCnt[i]});
    }
  return cells;
}

std::vector<TMatchRewardItemData> CellsOfLevel(bool won) {
  auto match = Match::Current();
  const auto type = match ? match->Data()->playType : TMatchPlayType::Normal;
  std::vector<TMatchRewardItemData> cells;
  if (type != TMatchPlayType::SpecialLevel) {
    if (match) cells = match->GetGathered().Cells();
    if (type == TMatchPlayType::Normal) return FindLevelGains(won, {}, cells);
    for (auto& tickets : FindLevelGains(won, "HappyFood")) cells.push_back(tickets);
    return cells;
  }
  for (auto& row : GameSystemConfigManager::Instance()->SpecialLevelList())
    for (size_t i = 0; row.Id == match->Data()->level && i < row.RewardID.size() && i < row.RewardCnt.size(); ++i)
      if (auto item = GameConfigManager::Instance()->GetItem(row.RewardID[i]))
        cells.push_back({item->Atlas, item->Icon, true, row.RewardCnt[i]});
  return cells;
}

// A lost level brings no star and, unless lives are unlimited, costs a life.
static TMatchRewardItemData Star(bool won) { return {"UIIconAllAtlas", "star", false, won ? 0 : 1}; }
static TMatchRewardItemData Life(bool won) {
  auto match = Match::Current();
  return {"UIIconAllAtlas", "heart", true, !won && match && match->CostLife() ? 1 : 0};
}
static const bool stars = RegisterLevelGain("Stars", &Star), life = RegisterLevelGain("Life", &Life);
