#include "config/hub/all_modules.h"
#include "config/hub/config_hub_manager.h"
#include "config/hub/modules.h"
#include "config/player_level_groups.h"
#include "engine/files/files.h"
#include "storage/common.h"
#include "storage/root.h"
#include "storage/storage_manager.h"
#include "tests/content/content_check.h"

using namespace engine;

namespace {
struct HubContent : ContentCheck {
  void SetUp() override {
    ContentCheck::SetUp();
    StorageManager::Instance().Init(NewRoots());
    JoinHub();
  }
  template <class... Model>
  void HaveRows() {
    ((At("model", engine::detail::Described<Model>()), Expect(bool(Model::Instance().Group()), "has no row")), ...);
  }
};

TEST_F(HubContent, EveryModuleHasBuiltInSettings) {
  auto files = ListFiles("content/Configs/UserGroup");
  EXPECT_GE(files.size(), 45u);
  for (auto& file : files) {
    At("module", file);
    auto module = ConfigHubManager::Instance().getModule("config_" + file.substr(0, file.find('.')));
    if (!module) continue;  // a module that is no longer used
    module->InitConfig({}, "");
    Expect(module->IsLoaded, "lacks a table");
  }
  HaveRows<ASMRConfig::Model, RechargeGiftPackConfig::Model, GoldenPassConfig::Model, EndlessGiftPackConfig::Model,
           ShibaInuGiftPackConfig::Model, TripleGiftPackConfig::Model, HappyFoodConfig::Model,
           PVPUserGroupConfig::Model, OneLineConfig::Model, FindFriendConfig::Model, PipeConfig::Model,
           DynamicConfig::Model, DecorationGiftPackConfig::Model, CustomizedGiftPackConfig::Model,
           DigTreasureConfig::Model, MakeUpConfig::Model, GuildLifeConfig::Model, MiniCookingConfig::Model,
           LuckyPackConfig::Model, SelectablePackConfig::Model, IslandDecorationPackConfig::Model,
           SlotGiftPackConfig::Model, PlotConfig::Model, ScrewTripleGiftPackConfig::Model,
           ScrewGoldenPassConfig::Model>();
}

TEST_F(HubContent, SettingsReferToExistingRows) {
  for (const char* id : {"config_iap", "config_ad", "config_screwgameiap", "config_revivegiftpack"})
    ConfigHubManager::Instance().getModule(id)->InitConfig({}, "");
  auto& shop = IAPConfigManager::Instance();
  for (auto& r : shop.GetConfig<IAP::Store>()) At("store", r.Id), InShop(r.ShopId);
  for (auto& r : shop.GetConfig<IAP::RemoveAd>())
    At("removead", r.Id), InShop(r.ShopIds), Expect(r.ShopIds.size() == 2, "needs two packs");
  for (auto& r : shop.GetConfig<IAP::Sign>()) At("sign", r.Id), InShop(r.ShopId1), InShop(r.ShopId2);
  for (auto& r : shop.GetConfig<IAP::AvatarGift>()) At("avatargift", r.Id), InShop(r.ShopId);
  // The next offer depends on what the player has bought, and must be in the shop, too.
  auto& screws = ScrewGameIAPConfigManager::Instance().GetConfig<ScrewStore>();
  auto sold = [&](int32_t id) { return std::ranges::count(screws, id, &ScrewStore::ShopId) > 0; };
  auto& next = ScrewGameIAPConfigManager::Instance().GetConfig<PopupMapping>();
  for (auto& r : screws) {
    At("screwstore", r.Id);
    InShop(r.ShopId);
    auto row = config.GetShopCfgById(r.ShopId);
    bool leadsOn = std::ranges::any_of(next, [&](auto& n) { return n.Key1 == r.ShopId && n.Key2 == r.ShopId; });
    Expect(leadsOn || !row || row->ShopType == 1003, "has no next offer");
  }
  for (auto& r : next)
    At("popupmapping", r.Key1), Expect(sold(r.Value1) && sold(r.Value2), "offers a pack that isn't sold");
  for (auto& r : ScrewGameIAPConfigManager::Instance().GetConfig<PopUp>()) {
    At("popup", r.Id);
    for (auto* offer : {&r.NoPay1, &r.NoPay2, &r.Pay1, &r.Pay2}) {
      int32_t id = 0;
      Expect(ParseNumber(Split(*offer, ',').back(), id), "names no shop row");
      Expect(sold(id), Format("{0} isn't sold", id));
    }
  }
  // If a row names levels of both games, both must be reached, but many players play only one of the games.
  auto places = [&](const char* table, auto& rows) {
    for (auto& r : rows)
      At(table, r.Id),
          Expect((r.PlaceId > 1000 ? r.UnlockLevel : r.ScrewUnlockLevel) == 0, "has an unlock level of the other game");
  };
  places("adreward", AdConfigManager::Instance().GetConfig<Ad::AdReward>());
  places("adinterstitial", AdConfigManager::Instance().GetConfig<Ad::AdInterstitial>());
  places("adbanner", AdConfigManager::Instance().GetConfig<Ad::AdBanner>());
  for (auto& r : AdConfigManager::Instance().GetConfig<Ad::AdReward>())
    At("adreward", r.Id), Items(r.RewardId, r.RewardCnt);
  for (auto& r : AdConfigManager::Instance().GetConfig<Ad::ScrewLuckySpinAd>()) {
    At("screwluckyspinad", r.Id);
    Pool(r.RewardId1, r.RewardCnt1, r.RewardPro1, true);
    Pool(r.RewardId2, r.RewardCnt2, r.RewardPro2, true);
    Expect(r.RewardId1.size() == 8 && r.RewardId2.size() == 8, "needs eight fields for its wheel");
  }
  for (auto& r : AdConfigManager::Instance().GetConfig<Ad::ScrewBonusAd>()) {
    At("screwbonusad", r.Id);
    Items(r.RewardId, r.RewardCnt);
    Expect(r.AdNum.size() == r.RewardId.size() && std::is_sorted(r.AdNum.begin(), r.AdNum.end()),
           "needs a reward for each count, in ascending order");
  }
  for (auto& r : ReviveGiftPackConfigManager::Instance().GetConfig<ReviveGiftPack::Revive>())
    for (auto* gifts : {&r.Gift1, &r.Gift2, &r.Gift3}) {
      At("revive", r.Id);
      Expect(!gifts->empty(), "has a price level without packs");
      for (int32_t id : *gifts) {
        auto& packs = config.ReviveGiftPackList();
        Expect(std::any_of(packs.begin(), packs.end(), [&](auto& p) { return p.Id == id; }), Format("no pack {0}", id));
      }
    }
}

TEST_F(HubContent, LevelTablesDependOnThePlayersTestGroup) {
  auto& groups = GetStorage<StorageCommon>().abtests;
  groups.Clear();
  PlayerLevelGroups player;
  EXPECT_EQ(LevelGroups::Get().TableFolder(), "");
  EXPECT_EQ(LevelGroups::Get().LevelUserGroup(), 100);
  groups.Set("ab_match_test3", "3");
  EXPECT_EQ(LevelGroups::Get().TableFolder(), "TMatchConfigTest3");
  groups.Set("ab_match_test3", "0");
  EXPECT_EQ(LevelGroups::Get().TableFolder(), "TMatchConfigTest3") << "the folder doesn't change during a run";
}
}  // namespace
