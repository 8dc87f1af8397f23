#include "config/feature_config_managers.h"
#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "config/locale_config_manager.h"
#include "config/mini_game_config_managers.h"
#include "config/t_match_config_manager.h"
#include "tests/bench.h"
#include "tests/built_content.h"

namespace {
template <class Manager, class... Lists>
void ReadAll(Lists... lists) {
  Manager manager;
  (UseResult((manager.*lists)().size()), ...);
}

// Reads the tables that the launch and the first screens need, without any cache.
void ReadTables(int times) {
  UseBuiltContent();
  while (times--) {
    using G = GameConfigManager;
    ReadAll<G>(&G::ItemList, &G::ShopList, &G::GuideList, &G::AvatarList, &G::AvatarFrameList, &G::DailyBonusList,
               &G::LevelChestList, &G::StarChestList, &G::WeeklyChallengeList, &G::WeeklyChallengeRewardList,
               &G::StoryList, &G::CustomizedGiftPackList, &G::PaySignList, &G::GlobalRewardList);
    using S = GameSystemConfigManager;
    ReadAll<S>(&S::ABTestList, &S::ButtonOrderList, &S::NameLibraryList, &S::SpecialLevelList, &S::SignInRewardsList);
    using M = TMatchConfigManager;
    ReadAll<M>(&M::LevelList, &M::LayoutList, &M::ItemList, &M::LayoutDesignList, &M::ReviveList);
    using C = ScrewGameConfigManager;
    ReadAll<C>(&C::ScrewLevelsList, &C::ScrewLoopLevelsList, &C::ScrewWeeklyChallengeList);
    using T = GameTaskConfigManager;
    ReadAll<T>(&T::TaskList, &T::TaskTypeList);
    using D = CollectCardConfigManager;
    ReadAll<D>(&D::CardList, &D::GroupList);
    ReadAll<Config::OneLineConfigManager>(&Config::OneLineConfigManager::LevelList);
    LocaleConfigManager texts;
    texts.InitConfigs();
    UseResult(texts.GetLocalString("UI_button_ok", "en"));
  }
}
BENCH(tables_read_all, .ours = ReadTables, .mostMs = 150, .times = 3);

void Find(int times) {
  UseBuiltContent();
  static GameConfigManager config;
  for (int i = 0; i < times; ++i) UseResult(config.GetItem(i % 64));
}
BENCH(tables_find_item, .ours = Find, .mostMs = 0.0001, .times = 100000);
void FindLayout(int times) {
  UseBuiltContent();
  static TMatchConfigManager config;
  for (int i = 0; i < times; ++i) UseResult(config.GetLayout(1, 1010 + i % 600));
}
BENCH(tables_find_layout, .ours = FindLayout, .mostMs = 0.0001, .times = 100000);
}  // namespace
