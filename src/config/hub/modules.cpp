#include "config/hub/modules.h"

#include <algorithm>
#include <stdexcept>

#include "config/hub/config_module_read.h"

namespace {
std::vector<HubModuleMaker>& Makers() {
  static std::vector<HubModuleMaker> makers;
  return makers;
}
template <class... Module>
void JoinInOrder() {
  (Module::Instance().Init(), ...);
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
      ScrewGameIAPConfigManager, ASMRConfigManager, RechargeGiftPack::RechargeGiftPackConfigManager,
      GoldenPass::GoldenPassConfigManager, GoldenPass2::GoldenPass2ConfigManager, GoldenPass3::GoldenPass3ConfigManager,
      GoldenPass4::GoldenPass4ConfigManager, IceBreakingPackConfigManager,
      EndlessGiftPack::EndlessGiftPackConfigManager, ShibaInuGiftPackConfigManager,
      TripleGiftPack::TripleGiftPackConfigManager, HappyFood::HappyFoodConfigManager, ConfigHub::PVPConfigManager,
      ConfigHub::OneLineConfigManager, ConfigHub::FindFriendConfigManager, ConfigHub::PipeConfigManager,
      ConfigHub::DynamicConfigManager, ConfigHub::DecorationGiftPackConfigManager, CustomizedGiftPackConfigManager,
      DigTreasure::DigTreasureConfigManager, SmashEgg::SmashEggConfigManager, SmashEgg2::SmashEgg2ConfigManager,
      ConfigHub::LineDianDianConfigManager, ConfigHub::MakeUpConfigManager,
      GuildLifeGiftPack::GuildLifeGiftPackConfigManager, CrazyBoxGift::CrazyBoxGiftConfigManager,
      ConfigHub::MiniCookingConfigManager, LuckyPack::LuckyPackConfigManager,
      RechargeRebate::RechargeRebateConfigManager, SelectablePack::SelectablePackConfigManager,
      IslandDecorationPackConfigManager, SlotGiftPack::SlotGiftPackConfigManager, ConfigHub::PlotConfigManager,
      ScrewEndlessGiftPackConfigManager, ScrewTripleGiftPack::ScrewTripleGiftPackConfigManager,
      ScrewOnePlusOneGiftPack::ScrewOnePlusOneGiftPackConfigManager, ScrewCoinGiftPack::ScrewCoinGiftPackConfigManager,
      ScrewLiveGiftPack::ScrewLiveGiftPackConfigManager, ScrewReviveGiftPackConfigManager,
      ScrewGoldenPass::ScrewGoldenPassConfigManager, ScrewOpenConfigManager>();
}
