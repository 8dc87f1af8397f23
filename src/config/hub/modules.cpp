#include "config/hub/modules.h"

#include <algorithm>
#include <stdexcept>

#include "config/hub/all_modules.h"
#include "config/hub/config_module_read.h"

namespace {
std::vector<HubModuleMaker>& Makers() {
  static std::vector<HubModuleMaker> makers;
  return makers;
}
template <class... ModuleOrModel>
void JoinInOrder() {
  (ModuleOrModel::Instance().Init(), ...);
}
}  // namespace

bool AddHubModules(std::initializer_list<HubModuleMaker> makers) {
  Makers().insert(Makers().end(), makers);
  return true;
}
ConfigManagerBase& FindHubModule(const void* key) {
  auto found = std::ranges::find(Makers(), key, &HubModuleMaker::key);
  if (found == Makers().end()) throw std::logic_error("the hub has no such module");
  return *found->make();
}

void JoinHub() {
  JoinInOrder<
      AdConfigManager, IAPConfigManager, ReviveGiftPackConfigManager, TMatchLevelConfigManager,
      ScrewGameIAPConfigManager, ASMRConfigManager, ASMRConfig::Model, RechargeGiftPack::RechargeGiftPackConfigManager,
      RechargeGiftPackConfig::Model, GoldenPass::GoldenPassConfigManager, GoldenPassConfig::Model,
      GoldenPass2::GoldenPass2ConfigManager, GoldenPass2Config::Model, GoldenPass3::GoldenPass3ConfigManager,
      GoldenPass3Config::Model, GoldenPass4::GoldenPass4ConfigManager, GoldenPass4Config::Model,
      IceBreakingPackConfigManager, IceBreakingPackConfig::Model, EndlessGiftPack::EndlessGiftPackConfigManager,
      EndlessGiftPackConfig::Model, ShibaInuGiftPackConfigManager, ShibaInuGiftPackConfig::Model,
      TripleGiftPack::TripleGiftPackConfigManager, TripleGiftPackConfig::Model, HappyFood::HappyFoodConfigManager,
      HappyFoodConfig::Model, ConfigHub::PVPConfigManager, PVPUserGroupConfig::Model, ConfigHub::OneLineConfigManager,
      OneLineConfig::Model, ConfigHub::FindFriendConfigManager, FindFriendConfig::Model, ConfigHub::PipeConfigManager,
      PipeConfig::Model, ConfigHub::DynamicConfigManager, DynamicConfig::Model,
      ConfigHub::DecorationGiftPackConfigManager, DecorationGiftPackConfig::Model, CustomizedGiftPackConfigManager,
      CustomizedGiftPackConfig::Model, DigTreasure::DigTreasureConfigManager, DigTreasureConfig::Model,
      SmashEgg::SmashEggConfigManager, SmashEggConfig::Model, SmashEgg2::SmashEgg2ConfigManager, SmashEgg2Config::Model,
      ConfigHub::LineDianDianConfigManager, LineDianDianConfigHub::Model, ConfigHub::MakeUpConfigManager,
      MakeUpConfig::Model, GuildLifeGiftPack::GuildLifeGiftPackConfigManager, GuildLifeConfig::Model,
      CrazyBoxGift::CrazyBoxGiftConfigManager, CrazyBoxGiftConfig::Model, ConfigHub::MiniCookingConfigManager,
      MiniCookingConfig::Model, LuckyPack::LuckyPackConfigManager, LuckyPackConfig::Model,
      RechargeRebate::RechargeRebateConfigManager, RechargeRebateConfig::Model,
      SelectablePack::SelectablePackConfigManager, SelectablePackConfig::Model, IslandDecorationPackConfigManager,
      IslandDecorationPackConfig::Model, SlotGiftPack::SlotGiftPackConfigManager, SlotGiftPackConfig::Model,
      ConfigHub::PlotConfigManager, PlotConfig::Model, ScrewEndlessGiftPackConfigManager,
      ScrewEndlessGiftPackConfig::Model, ScrewTripleGiftPack::ScrewTripleGiftPackConfigManager,
      ScrewTripleGiftPackConfig::Model, ScrewOnePlusOneGiftPack::ScrewOnePlusOneGiftPackConfigManager,
      ScrewCoinGiftPack::ScrewCoinGiftPackConfigManager, ScrewLiveGiftPack::ScrewLiveGiftPackConfigManager,
      ScrewReviveGiftPackConfigManager, ScrewGoldenPass::ScrewGoldenPassConfigManager, ScrewGoldenPassConfig::Model,
      ScrewOpenConfigManager, ScrewOpenConfig::Model>();
}
