#pragma once
#include <map>
#include "config/hub/group_model.h"
#include "config/hub/modules.h"

struct StorageActivityScrewEndlessGiftPack;

// What features ask for the player's row of their module: TripleGiftPackConfig::Model::Instance().Group()

namespace ASMRConfig {
class Model : public FreeCountModel<Model, ASMRConfigManager, ASMR::Mapping, ASMR::Group, ASMR::FreeCount> {};
}  // namespace ASMRConfig
namespace RechargeGiftPackConfig {
class Model : public GroupModel<Model, RechargeGiftPack::RechargeGiftPackConfigManager, RechargeGiftPack::Mapping,
                                &RechargeGiftPack::Mapping::RechargeGroup, RechargeGiftPack::Group,
                                &RechargeGiftPack::Group::RechargeGroup> {};
}  // namespace RechargeGiftPackConfig
namespace GoldenPassConfig {
class Model : public GroupModel<Model, GoldenPass::GoldenPassConfigManager, GoldenPass::Mapping,
                                &GoldenPass::Mapping::Group, GoldenPassGroup, &GoldenPassGroup::Group> {};
}  // namespace GoldenPassConfig
namespace GoldenPass2Config {
class Model : public GroupModel<Model, GoldenPass2::GoldenPass2ConfigManager, GoldenPass2::Mapping,
                                &GoldenPass2::Mapping::Group, GoldenPass2Group, &GoldenPass2Group::Group> {};
}  // namespace GoldenPass2Config
namespace GoldenPass3Config {
class Model : public GroupModel<Model, GoldenPass3::GoldenPass3ConfigManager, GoldenPass3::Mapping,
                                &GoldenPass3::Mapping::Group, GoldenPass3Group, &GoldenPass3Group::Group> {};
}  // namespace GoldenPass3Config
namespace GoldenPass4Config {
class Model : public GroupModel<Model, GoldenPass4::GoldenPass4ConfigManager, GoldenPass4::Mapping,
                                &GoldenPass4::Mapping::Group, GoldenPass4Group, &GoldenPass4Group::Group> {};
}  // namespace GoldenPass4Config
namespace IceBreakingPackConfig {
class Model : public GroupModel<Model, IceBreakingPackConfigManager, IceBreakingPack::Mapping,
                                &IceBreakingPack::Mapping::PackGroup, IceBreakingPack::Group,
                                &IceBreakingPack::Group::PackGroup> {};
}  // namespace IceBreakingPackConfig
namespace EndlessGiftPackConfig {
class Model : public GroupModel<Model, EndlessGiftPack::EndlessGiftPackConfigManager, EndlessGiftPack::Mapping,
                                &EndlessGiftPack::Mapping::Group, EndlessGiftPack::PackGroup,
                                &EndlessGiftPack::PackGroup::Group> {};
}  // namespace EndlessGiftPackConfig
namespace ShibaInuGiftPackConfig {
class Model : public GroupModel<Model, ShibaInuGiftPackConfigManager, ShibaInuGiftPack::Mapping,
                                &ShibaInuGiftPack::Mapping::Group, ShibaInuGiftPack::PackGroup,
                                &ShibaInuGiftPack::PackGroup::Group> {};
}  // namespace ShibaInuGiftPackConfig
namespace TripleGiftPackConfig {
class Model : public GroupModel<Model, TripleGiftPack::TripleGiftPackConfigManager, TripleGiftPack::Mapping,
                                &TripleGiftPack::Mapping::TripleGroup, TripleGiftPack::Group,
                                &TripleGiftPack::Group::TripleGroup> {};
}  // namespace TripleGiftPackConfig
namespace HappyFoodConfig {
class Model : public GroupModel<Model, HappyFood::HappyFoodConfigManager, HappyFood::Mapping,
                                &HappyFood::Mapping::HappyFoodGroup, HappyFoodGroup, &HappyFoodGroup::Group> {};
}  // namespace HappyFoodConfig
namespace PVPUserGroupConfig {
class Model : public GroupModel<Model, ConfigHub::PVPConfigManager, PVP::Mapping, &PVP::Mapping::ShowGroup, PVP::Group,
                                &PVP::Group::ShowGroup> {};
}  // namespace PVPUserGroupConfig
namespace OneLineConfig {
class Model : public FreeCountModel<Model, ConfigHub::OneLineConfigManager, OneLine::Mapping, OneLine::Group,
                                    OneLine::FreeCount> {};
}  // namespace OneLineConfig
namespace FindFriendConfig {
class Model : public FreeCountModel<Model, ConfigHub::FindFriendConfigManager, FindFriend::Mapping, FindFriend::Group,
                                    FindFriend::FreeCount> {};
}  // namespace FindFriendConfig
namespace PipeConfig {
class Model : public FreeCountModel<Model, ConfigHub::PipeConfigManager, Pipe::Mapping, Pipe::Group, Pipe::FreeCount> {
};
}  // namespace PipeConfig
namespace DynamicConfig {
class Model : public GroupModel<Model, ConfigHub::DynamicConfigManager, Dynamic::Mapping,
                                &Dynamic::Mapping::DynamicGroup, Dynamic::Group, &Dynamic::Group::DynamicGroup> {};
}  // namespace DynamicConfig
namespace DecorationGiftPackConfig {
class Model : public GroupModel<Model, ConfigHub::DecorationGiftPackConfigManager, DecorationGiftPack::Mapping,
                                &DecorationGiftPack::Mapping::Group, DecorationGiftPack::PackGroup,
                                &DecorationGiftPack::PackGroup::Group> {};
}  // namespace DecorationGiftPackConfig
namespace CustomizedGiftPackConfig {
class Model : public GroupModel<Model, CustomizedGiftPackConfigManager, CustomizedGiftPack::Mapping,
                                &CustomizedGiftPack::Mapping::GiftPackGroup, CustomizedGiftPack::Group,
                                &CustomizedGiftPack::Group::GiftPackGroup> {};
}  // namespace CustomizedGiftPackConfig
namespace DigTreasureConfig {
class Model : public GroupModel<Model, DigTreasure::DigTreasureConfigManager, DigTreasure::Mapping,
                                &DigTreasure::Mapping::GiftGroup, DigTreasure::Group, &DigTreasure::Group::Id> {};
}  // namespace DigTreasureConfig
namespace LineDianDianConfigHub {
class Model : public FreeCountModel<Model, ConfigHub::LineDianDianConfigManager, LineDianDian::Mapping,
                                    LineDianDian::Group, LineDianDian::FreeCount> {};
}  // namespace LineDianDianConfigHub
namespace MakeUpConfig {
class Model : public FreeCountModel<Model, ConfigHub::MakeUpConfigManager, MakeUp::Mapping, ConfigHub::MakeUp::Group,
                                    MakeUp::FreeCount> {};
}  // namespace MakeUpConfig
namespace GuildLifeConfig {
class Model : public GroupModel<Model, GuildLifeGiftPack::GuildLifeGiftPackConfigManager, GuildLifeGiftPack::Mapping,
                                &GuildLifeGiftPack::Mapping::GuildLifeGroup, GuildLifeGiftPack::GuildLifeGroup,
                                &GuildLifeGiftPack::GuildLifeGroup::Group> {};
}  // namespace GuildLifeConfig
namespace MiniCookingConfig {
class Model : public FreeCountModel<Model, ConfigHub::MiniCookingConfigManager, MiniCooking::Mapping,
                                    MiniCooking::Group, MiniCooking::FreeCount> {};
}  // namespace MiniCookingConfig
namespace LuckyPackConfig {
class Model : public GroupModel<Model, LuckyPack::LuckyPackConfigManager, LuckyPack::Mapping,
                                &LuckyPack::Mapping::LuckyGroup, LuckyPack::Group, &LuckyPack::Group::LuckyPackGroup> {
};
}  // namespace LuckyPackConfig
namespace SelectablePackConfig {
class Model
    : public GroupModel<Model, SelectablePack::SelectablePackConfigManager, SelectablePack::Mapping,
                        &SelectablePack::Mapping::Group, SelectablePack::PackGroup, &SelectablePack::PackGroup::Group> {
};
}  // namespace SelectablePackConfig
namespace IslandDecorationPackConfig {
class Model : public GroupModel<Model, IslandDecorationPackConfigManager, IslandDecorationPack::Mapping,
                                &IslandDecorationPack::Mapping::Group, IslandDecorationPack::PackGroup,
                                &IslandDecorationPack::PackGroup::Group> {};
}  // namespace IslandDecorationPackConfig
namespace SlotGiftPackConfig {
class Model
    : public GroupModel<Model, SlotGiftPack::SlotGiftPackConfigManager, SlotGiftPack::Mapping,
                        &SlotGiftPack::Mapping::Group, SlotGiftPack::PackGroup, &SlotGiftPack::PackGroup::Group> {};
}  // namespace SlotGiftPackConfig
namespace PlotConfig {
class Model : public GroupModel<Model, ConfigHub::PlotConfigManager, Plot::Mapping, &Plot::Mapping::LevelGroup,
                                Plot::Group, &Plot::Group::LevelGroup> {};
}  // namespace PlotConfig
namespace ScrewTripleGiftPackConfig {
class Model
    : public GroupModel<Model, ScrewTripleGiftPack::ScrewTripleGiftPackConfigManager, ScrewTripleGiftPack::Mapping,
                        &ScrewTripleGiftPack::Mapping::TripleGroup, TripleGiftGroup, &TripleGiftGroup::TripleGroup> {};
}  // namespace ScrewTripleGiftPackConfig
namespace ScrewGoldenPassConfig {
class Model : public GroupModel<Model, ScrewGoldenPass::ScrewGoldenPassConfigManager, ScrewGoldenPass::Mapping,
                                &ScrewGoldenPass::Mapping::Group, ScrewGoldenPassGroup, &ScrewGoldenPassGroup::Group> {
};
}  // namespace ScrewGoldenPassConfig

// These have a number, and their rows stand elsewhere.
namespace SmashEggConfig {
class Model
    : public GroupNumber<Model, SmashEgg::SmashEggConfigManager, SmashEgg::Mapping, &SmashEgg::Mapping::Group, 1> {
 public:
  int32_t GetGroup() { return Group(); }
};
}  // namespace SmashEggConfig
namespace SmashEgg2Config {
class Model
    : public GroupNumber<Model, SmashEgg2::SmashEgg2ConfigManager, SmashEgg2::Mapping, &SmashEgg2::Mapping::Group, 1> {
 public:
  int32_t GetGroup() { return Group(); }
};
}  // namespace SmashEgg2Config
namespace CrazyBoxGiftConfig {
class Model : public GroupNumber<Model, CrazyBoxGift::CrazyBoxGiftConfigManager, CrazyBoxGift::Mapping,
                                 &CrazyBoxGift::Mapping::CrazyBoxGiftGroup, 100> {};
}  // namespace CrazyBoxGiftConfig
namespace RechargeRebateConfig {
class Model : public GroupNumber<Model, RechargeRebate::RechargeRebateConfigManager, RechargeRebate::Mapping,
                                 &RechargeRebate::Mapping::Group, 1> {
 public:
  bool Available() {  // the offer is open to the player's group
    CheckInit();
    return available_;
  }

 private:
  void LoadUserGroup() override;
  bool available_ = false;
};
}  // namespace RechargeRebateConfig

// A chain of gifts stays in the group that it started with: its record says which.
namespace ScrewEndlessGiftPackConfig {
class Model : public GroupModelBase, public Singleton<Model> {
 public:
  RowRef<ScrewEndlessGiftPack::PackGroup> Group(engine::Ref<StorageActivityScrewEndlessGiftPack> record);

 private:
  void LoadUserGroup() override;
  engine::Ref<StorageActivityScrewEndlessGiftPack> record_;
  RowRef<ScrewEndlessGiftPack::PackGroup> group_;
};
}  // namespace ScrewEndlessGiftPackConfig

namespace MakeoverConfig {
class Model : public GroupModel<Model, MakeoverConfigManager, Makeover::Mapping, &Makeover::Mapping::LevelGroup,
                                Makeover::Group, &Makeover::Group::LevelGroup> {
 public:
  const std::map<int32_t, int32_t>& Levels() {  // place on the map -> level
    CheckInit();
    return levels_;
  }

 private:
  void LoadUserGroup() override;
  std::map<int32_t, int32_t> levels_;
};
}  // namespace MakeoverConfig
