#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Hub modules of offers and events.

namespace RechargeGiftPack {
// config_rechargegiftpack / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t RechargeGroup = 0;
};

// config_rechargegiftpack / group
struct Group {
  int32_t Id = 0;
  int32_t RechargeGroup = 0;
  bool IsOpen = false;
  int32_t OpenLevel = 0;
  std::vector<int32_t> Gifts;          // four RechargeGiftPackBase rows, in this order
  std::vector<int32_t> FinalRewardId;  // after the fourth
  std::vector<int32_t> FinalRewardCnt;
};
}  // namespace RechargeGiftPack

namespace GoldenPass {
// config_goldenpass / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t Group = 0;
};
}  // namespace GoldenPass

// config_goldenpass / goldenpassgroup: serves all twelve passes.
struct GoldenPassGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t BaseId = 0;  // of GoldenPassBase and its copies
};

namespace GoldenPass2 {
// config_goldenpass2 / mapping: unused.
struct Mapping : ::GoldenPass::Mapping {};
}  // namespace GoldenPass2

// config_goldenpass2 / goldenpass2group: unused.
struct GoldenPass2Group : GoldenPassGroup {};

namespace GoldenPass3 {
// config_goldenpass3 / mapping: unused.
struct Mapping : ::GoldenPass::Mapping {};
}  // namespace GoldenPass3

// config_goldenpass3 / goldenpass3group: unused.
struct GoldenPass3Group : GoldenPassGroup {};

namespace GoldenPass4 {
// config_goldenpass4 / mapping: unused.
struct Mapping : ::GoldenPass::Mapping {};
}  // namespace GoldenPass4

// config_goldenpass4 / goldenpass4group: unused.
struct GoldenPass4Group : GoldenPassGroup {};

namespace IceBreakingPack {
// config_icebreakingpack / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t PackGroup = 0;
};

// config_icebreakingpack / group: unused.
struct Group {
  int32_t Id = 0;
  int32_t PackGroup = 0;
  bool IsOpen = false;
  int32_t OpenLevel = 0;
  bool PaidShow = false;
  int32_t MaxRegisterTime = 0;
  int32_t MinWinTimes = 0;
  std::vector<int32_t> PackChain;
  int32_t PopCd = 0;
};
}  // namespace IceBreakingPack

namespace EndlessGiftPack {
// config_endlessgiftpack / mapping: the first row counts.
struct Mapping : ::GoldenPass::Mapping {};

// config_endlessgiftpack / packgroup: serves all four copies.
struct PackGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t GroupId = 0;  // of the reward rows
};
}  // namespace EndlessGiftPack

namespace ShibaInuGiftPack {
// config_shibainugiftpack / mapping: the first row counts.
struct Mapping : ::GoldenPass::Mapping {};

// config_shibainugiftpack / packgroup
struct PackGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t GroupId = 0;  // Id of ShibaInuGiftPack
};
}  // namespace ShibaInuGiftPack

namespace TripleGiftPack {
// config_triplegiftpack / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t TripleGroup = 0;
};

// config_triplegiftpack / group
struct Group {
  int32_t Id = 0;
  int32_t TripleGroup = 0;
  int32_t OpenLevel = 0;
  std::vector<int32_t> Gifts;  // three bottles, then all in one
};
}  // namespace TripleGiftPack

namespace HappyFood {
// config_happyfood / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t HappyFoodGroup = 0;
};
}  // namespace HappyFood

// config_happyfood / happyfoodgroup
struct HappyFoodGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t GiftPackId = 0;
};

namespace DecorationGiftPack {
// config_decorationgiftpack / mapping: the first row counts.
struct Mapping : ::GoldenPass::Mapping {};

// config_decorationgiftpack / packgroup
struct PackGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t GroupId = 0;  // of PayReward
};
}  // namespace DecorationGiftPack

namespace CustomizedGiftPack {
// config_customizedgiftpack / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t GiftPackGroup = 0;
};

// config_customizedgiftpack / group
struct Group {
  int32_t Id = 0;
  int32_t GiftPackGroup = 0;
  int32_t GroupId = 0;  // of the CustomizedGiftPack rows
};
}  // namespace CustomizedGiftPack

namespace DigTreasure {
// config_digtreasure / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t GiftGroup = 0;  // Id of DigTreasure.Group
};

// config_digtreasure / group
struct Group {
  int32_t Id = 0;
  int32_t ShopId = 0;
};
}  // namespace DigTreasure

namespace SmashEgg {
// config_smashegg / mapping: the first row counts.
struct Mapping : ::GoldenPass::Mapping {};
}  // namespace SmashEgg

namespace SmashEgg2 {
// config_smashegg2 / mapping: the first row counts.
struct Mapping : ::SmashEgg::Mapping {};
}  // namespace SmashEgg2

namespace GuildLifeGiftPack {
// config_guildlifegiftpack / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t GuildLifeGroup = 0;
};

// config_guildlifegiftpack / guildlifegroup
struct GuildLifeGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t GuildLiftGroupId = 0;  // GroupId of GuildLifeGiftPackShop
};
}  // namespace GuildLifeGiftPack

namespace CrazyBoxGift {
// config_crazyboxgift / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t CrazyBoxGiftGroup = 0;  // GroupId of CrazyBoxGiftShop
};
}  // namespace CrazyBoxGift

namespace LuckyPack {
// config_luckypack / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t LuckyGroup = 0;
};

// config_luckypack / group
struct Group {
  int32_t Id = 0;
  int32_t LuckyPackGroup = 0;
  int32_t GroupId = 0;  // of the base rows of both copies
};
}  // namespace LuckyPack

namespace RechargeRebate {
// config_rechargerebate / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t Group = 0;  // of the grades
  bool Enable = false;
};
}  // namespace RechargeRebate

namespace SelectablePack {
// config_selectablepack / mapping: the first row counts.
struct Mapping : ::GoldenPass::Mapping {};

// config_selectablepack / packgroup
struct PackGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t GroupId = 0;  // of SelectablePackReward
};
}  // namespace SelectablePack

namespace IslandDecorationPack {
// config_islanddecorationpack / mapping: the first row counts.
struct Mapping : ::GoldenPass::Mapping {};

// config_islanddecorationpack / packgroup
struct PackGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t GroupId = 0;  // of both island packs
};
}  // namespace IslandDecorationPack

namespace SlotGiftPack {
// config_slotgiftpack / mapping: the first row counts.
struct Mapping : ::GoldenPass::Mapping {};

// config_slotgiftpack / packgroup: without a row the offer is closed.
struct PackGroup {
  int32_t Id = 0;
  int32_t Group = 0;
};
}  // namespace SlotGiftPack
