#pragma once
#include "config/hub/config_module.h"
#include "config/rows/hub_levels.h"
#include "config/rows/hub_mini_games.h"
#include "config/rows/hub_offers.h"
#include "config/rows/hub_screw.h"
#include "config/rows/hub_shop.h"

// All modules of the hub, each with the lowest versions for iOS and Android that it takes and its tables.

class AdConfigManager : public ConfigModule<AdConfigManager, 47, 45, Ad::Mapping, Ad::AdReward, Ad::AdInterstitial,
                                            Ad::AdBanner, Ad::ScrewLuckySpinAd, Ad::ScrewBonusAd> {};
class IAPConfigManager : public ConfigModule<IAPConfigManager, 39, 37, IAP::Mapping, IAP::Store, IAP::RemoveAd,
                                             IAP::AvatarGift, IAP::Piggybank, IAP::Sign, IAP::SignWheel> {};
class ReviveGiftPackConfigManager
    : public ConfigModule<ReviveGiftPackConfigManager, 1, 1, ReviveGiftPack::Mapping, ReviveGiftPack::Revive> {};
class TMatchLevelConfigManager : public ConfigModule<TMatchLevelConfigManager, 2, 3, TMatchLevel::Mapping> {};
class ScrewGameIAPConfigManager
    : public ConfigModule<ScrewGameIAPConfigManager, 1, 1, ScrewGameIAP::Mapping, PopUp, PopupMapping, ScrewStore,
                          TMPopUp, TMPopUpMapping, ScrewBreakIce, ScrewRemoveAd> {};
class ASMRConfigManager : public ConfigModule<ASMRConfigManager, 1, 1, ASMR::Mapping, ASMR::Group, ASMR::FreeCount> {};

namespace RechargeGiftPack {
class RechargeGiftPackConfigManager : public ConfigModule<RechargeGiftPackConfigManager, 1, 1, Mapping, Group> {};
}  // namespace RechargeGiftPack

namespace GoldenPass {
class GoldenPassConfigManager : public ConfigModule<GoldenPassConfigManager, 1, 1, Mapping, GoldenPassGroup> {};
}  // namespace GoldenPass

namespace GoldenPass2 {
class GoldenPass2ConfigManager : public ConfigModule<GoldenPass2ConfigManager, 1, 1, Mapping, GoldenPass2Group> {};
}  // namespace GoldenPass2

namespace GoldenPass3 {
class GoldenPass3ConfigManager : public ConfigModule<GoldenPass3ConfigManager, 1, 1, Mapping, GoldenPass3Group> {};
}  // namespace GoldenPass3

namespace GoldenPass4 {
class GoldenPass4ConfigManager : public ConfigModule<GoldenPass4ConfigManager, 1, 1, Mapping, GoldenPass4Group> {};
}  // namespace GoldenPass4

class IceBreakingPackConfigManager
    : public ConfigModule<IceBreakingPackConfigManager, 1, 1, IceBreakingPack::Mapping, IceBreakingPack::Group> {};

namespace EndlessGiftPack {
class EndlessGiftPackConfigManager : public ConfigModule<EndlessGiftPackConfigManager, 1, 1, Mapping, PackGroup> {};
}  // namespace EndlessGiftPack

class ShibaInuGiftPackConfigManager
    : public ConfigModule<ShibaInuGiftPackConfigManager, 1, 1, ShibaInuGiftPack::Mapping, ShibaInuGiftPack::PackGroup> {
};

namespace TripleGiftPack {
class TripleGiftPackConfigManager : public ConfigModule<TripleGiftPackConfigManager, 1, 1, Mapping, Group> {};
}  // namespace TripleGiftPack

namespace HappyFood {
class HappyFoodConfigManager : public ConfigModule<HappyFoodConfigManager, 27, 25, Mapping, HappyFoodGroup> {};
}  // namespace HappyFood

namespace ConfigHub {
class PVPConfigManager : public ConfigModule<PVPConfigManager, 1, 1, ::PVP::Mapping, ::PVP::Group> {};
class OneLineConfigManager
    : public ConfigModule<OneLineConfigManager, 1, 1, ::OneLine::Mapping, ::OneLine::Group, ::OneLine::FreeCount> {};
class FindFriendConfigManager : public ConfigModule<FindFriendConfigManager, 1, 1, ::FindFriend::Mapping,
                                                    ::FindFriend::Group, ::FindFriend::FreeCount> {};
class PipeConfigManager
    : public ConfigModule<PipeConfigManager, 37, 35, ::Pipe::Mapping, ::Pipe::Group, ::Pipe::FreeCount> {};
class DynamicConfigManager : public ConfigModule<DynamicConfigManager, 1, 1, ::Dynamic::Mapping, ::Dynamic::Group> {};
class DecorationGiftPackConfigManager
    : public ConfigModule<DecorationGiftPackConfigManager, 37, 35, ::DecorationGiftPack::Mapping,
                          ::DecorationGiftPack::PackGroup> {};
}  // namespace ConfigHub

class CustomizedGiftPackConfigManager : public ConfigModule<CustomizedGiftPackConfigManager, 37, 35,
                                                            CustomizedGiftPack::Mapping, CustomizedGiftPack::Group> {};

namespace DigTreasure {
class DigTreasureConfigManager : public ConfigModule<DigTreasureConfigManager, 37, 35, Mapping, Group> {};
}  // namespace DigTreasure

namespace SmashEgg {
class SmashEggConfigManager : public ConfigModule<SmashEggConfigManager, 38, 36, Mapping> {};
}  // namespace SmashEgg

namespace SmashEgg2 {
class SmashEgg2ConfigManager : public ConfigModule<SmashEgg2ConfigManager, 48, 46, Mapping> {};
}  // namespace SmashEgg2

namespace ConfigHub {
class LineDianDianConfigManager : public ConfigModule<LineDianDianConfigManager, 38, 36, ::LineDianDian::Mapping,
                                                      ::LineDianDian::Group, ::LineDianDian::FreeCount> {};
class MakeUpConfigManager : public ConfigModule<MakeUpConfigManager, 43, 41, ::MakeUp::Mapping,
                                                ::ConfigHub::MakeUp::Group, ::MakeUp::FreeCount> {};
}  // namespace ConfigHub

namespace GuildLifeGiftPack {
class GuildLifeGiftPackConfigManager
    : public ConfigModule<GuildLifeGiftPackConfigManager, 43, 41, Mapping, GuildLifeGroup> {};
}  // namespace GuildLifeGiftPack

namespace CrazyBoxGift {
class CrazyBoxGiftConfigManager : public ConfigModule<CrazyBoxGiftConfigManager, 45, 43, Mapping> {};
}  // namespace CrazyBoxGift

namespace ConfigHub {
class MiniCookingConfigManager : public ConfigModule<MiniCookingConfigManager, 47, 45, ::MiniCooking::Mapping,
                                                     ::MiniCooking::Group, ::MiniCooking::FreeCount> {};
}  // namespace ConfigHub

namespace LuckyPack {
class LuckyPackConfigManager : public ConfigModule<LuckyPackConfigManager, 52, 50, Mapping, Group> {};
}  // namespace LuckyPack

namespace RechargeRebate {
class RechargeRebateConfigManager : public ConfigModule<RechargeRebateConfigManager, 56, 55, Mapping> {};
}  // namespace RechargeRebate

namespace SelectablePack {
class SelectablePackConfigManager : public ConfigModule<SelectablePackConfigManager, 1, 1, Mapping, PackGroup> {};
}  // namespace SelectablePack

class IslandDecorationPackConfigManager
    : public ConfigModule<IslandDecorationPackConfigManager, 1, 1, IslandDecorationPack::Mapping,
                          IslandDecorationPack::PackGroup> {};

namespace SlotGiftPack {
class SlotGiftPackConfigManager : public ConfigModule<SlotGiftPackConfigManager, 1, 1, Mapping, PackGroup> {};
}  // namespace SlotGiftPack

namespace ConfigHub {
class PlotConfigManager : public ConfigModule<PlotConfigManager, 60, 60, ::Plot::Mapping, ::Plot::Group> {};
}  // namespace ConfigHub

class ScrewEndlessGiftPackConfigManager
    : public ConfigModule<ScrewEndlessGiftPackConfigManager, 1, 1, ScrewEndlessGiftPack::Mapping,
                          ScrewEndlessGiftPack::PackGroup> {};

namespace ScrewTripleGiftPack {
class ScrewTripleGiftPackConfigManager
    : public ConfigModule<ScrewTripleGiftPackConfigManager, 1, 1, Mapping, TripleGiftGroup> {};
}  // namespace ScrewTripleGiftPack

namespace ScrewOnePlusOneGiftPack {
class ScrewOnePlusOneGiftPackConfigManager
    : public ConfigModule<ScrewOnePlusOneGiftPackConfigManager, 1, 1, Mapping, PackGroup> {};
}  // namespace ScrewOnePlusOneGiftPack

namespace ScrewCoinGiftPack {
class ScrewCoinGiftPackConfigManager
    : public ConfigModule<ScrewCoinGiftPackConfigManager, 1, 1, Mapping, CoinGiftGroup> {};
}  // namespace ScrewCoinGiftPack

namespace ScrewLiveGiftPack {
class ScrewLiveGiftPackConfigManager
    : public ConfigModule<ScrewLiveGiftPackConfigManager, 1, 1, Mapping, LiveGiftGroup> {};
}  // namespace ScrewLiveGiftPack

class ScrewReviveGiftPackConfigManager
    : public ConfigModule<ScrewReviveGiftPackConfigManager, 1, 1, ScrewReviveGiftPack::Mapping, ScrewRevive> {};

namespace ScrewGoldenPass {
class ScrewGoldenPassConfigManager
    : public ConfigModule<ScrewGoldenPassConfigManager, 1, 1, Mapping, ScrewGoldenPassGroup> {};
}  // namespace ScrewGoldenPass

class ScrewOpenConfigManager : public ConfigModule<ScrewOpenConfigManager, 1, 1, ScrewOpen::Mapping, ScrewOpen::Group> {
};
class MakeoverConfigManager
    : public ConfigModule<MakeoverConfigManager, 1, 1, Makeover::Mapping, Makeover::Level, Makeover::Group> {};

// All but the makeover module, which nobody reads, join the hub, each followed by its model. Once, at the launch.
void JoinHub();
