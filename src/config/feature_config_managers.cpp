/*
 * Registers the feature managers that are global systems and holds the lookups that need more than
 * a match on one column: cards filtered by the player's level, and the highest gift pack grade.
 */
#include "config/feature_config_managers.h"

#include <algorithm>

#include "core/composition.h"
#include "core/services/currency_service.h"

GAME_SYSTEM(FLGConfigManager);
GAME_SYSTEM(CollectCardConfigManager);
GAME_SYSTEM(ScrewGameConfigManager);
GAME_SYSTEM(GameTaskConfigManager);
GAME_SYSTEM(ComGameSystemConfigManager);
GAME_SYSTEM(PushGiftPackConfigManager);
GAME_SYSTEM(UserSegmentationConfigManager);
namespace Config {
// The class is declared inside namespace Config, so it has to be registered there too.
GAME_SYSTEM(DecorationGiftPackConfigManager);
}  // namespace Config

// Reaching exactly UnlockLevel is enough. If the position yields no group, the card counts as
// locked.
bool CollectCardConfigManager::CardUnlock(const Card& card) {
  auto group = group_.At(size_t(card.GroupId - 1));  // GroupId is the position in the table, counted from 1
  return group && Currency::Get().MainLevel() >= group->UnlockLevel;
}
std::vector<RowRef<Card>> CollectCardConfigManager::GetAllCardByType(int cardType,
                                                                     const std::vector<RowRef<Card>>& exceptList) {
  return card_.AllIf([&](const Card& card) {
    return card.CardType == cardType && CardUnlock(card) &&
           std::find(exceptList.begin(), exceptList.end(), RowRef<Card>(&card)) == exceptList.end();
  });
}

RowRef<PushGiftPack::Grade> PushGiftPackConfigManager::GetMaxGrade() {
  auto& grades = GradeList();
  auto top = std::max_element(grades.begin(), grades.end(), [](auto& a, auto& b) { return a.GradeNum < b.GradeNum; });
  // On an empty table max_element returns end, which must not be dereferenced, so the caller gets
  // null.
  return top == grades.end() ? nullptr : &*top;
}
