#include <algorithm>
#include <functional>
#include <map>

#include "config/feature_config_managers.h"
#include "config/game_system_config_manager.h"
#include "config/mini_game_config_managers.h"
#include "config/t_match_config_manager.h"
#include "tests/content/content_check.h"

using namespace engine;

namespace {
struct TableContent : ContentCheck {
  template <class Pack>
  void RevivePacks(const char* table, const std::vector<Pack>& packs) {
    int32_t saved = 0;
    for (auto& r : packs) {
      At(table, r.Id);
      Items(r.ItemIds, r.ItemNums);
      auto sold = config.GetShopCfgById(r.ShopId);
      Expect(sold && sold->ItemId == r.ItemIds && sold->ItemCnt == r.ItemNums, "shows other items than it sells");
      Expect(r.Discount % 100 >= saved, "costs more than the previous pack, but saves less");  // 100 means none
      saved = r.Discount % 100;
    }
  }
  // Checks the groups and steps of scripted scenes.
  template <class Group, class Step>
  void Touches(const char* table, const std::vector<Group>& groups, const std::vector<Step>& steps) {
    Unique(table, steps, &Step::Id);
    for (auto& group : groups) {
      At(table, group.Id);
      for (int32_t id : group.StepIds) Expect(std::ranges::count(steps, id, &Step::Id), Format("no step {0}", id));
    }
    for (auto& step : steps) {
      At(table, step.Id);
      Expect(step.Sound.size() == step.SoundDelay.size(), "needs a delay for each sound");
      Expect(!step.Vib_time_type && step.Vib_Player_with_Delay.empty() && step.HandTipAnim.empty(),
             "fills a column that scenes don't read");
    }
  }
  static constexpr int32_t kBought = 6;  // one of the ways to get a portrait
};

TEST_F(TableContent, ItemTableIsValid) {
  Unique("item", config.ItemList(), &Game::Item::ItemId);
  TMatchConfigManager levels;
  for (auto& item : config.ItemList()) {
    At("item", item.ItemId);
    Text(item.Name);
    Text(item.Desc);
    Picture(item.Atlas, item.Icon);
    Expect(!item.Infinity || (item.InfiniityTime > 0 && !item.ResourceId), "has no duration");
    if (item.MatchItemId)
      Expect(levels.GetItem(item.MatchItemId) && levels.GetItem(item.MatchItemId)->BoosterId == item.ItemId,
             "isn't the booster of its item in levels");
  }
  // Features use these items by id.
  for (auto [id, type] : std::initializer_list<std::pair<int, int>>{{1, 1},
                                                                    {2, 2},
                                                                    {3, 3},
                                                                    {10, 10},
                                                                    {22, 8},
                                                                    {23, 9},
                                                                    {39, 23},
                                                                    {200, 14},
                                                                    {222, 14},
                                                                    {610, 36},
                                                                    {611, 37},
                                                                    {612, 38},
                                                                    {1001, 17},
                                                                    {1101, 18},
                                                                    {1204, 32},
                                                                    {2001, 39},
                                                                    {2002, 40},
                                                                    {2003, 41},
                                                                    {10001, 24}}) {
    At("item", id);
    Expect(config.GetItem(id) && config.GetItem(id)->ItemType == type, Format("is not of kind {0}", type));
  }
  config.InitBoost();
  for (int32_t id : {config.InnerBoostMagnetItemId, config.InnerBoostBroomItemId, config.InnerBoostWindmillItemId,
                     config.InnerBoostFrozenItemId, config.OuterBoostLightingItemId, config.OuterBoostClockItemId,
                     config.OuterBoostInfinityLightingItemId, config.OuterBoostInfinityClockItemId})
    EXPECT_NE(id, 0);
}

TEST_F(TableContent, ShopTableIsValid) {
  Unique("shop", config.ShopList(), &Shop::Id);
  Unique("shop", config.ShopList(), &Shop::Product_id_google2);
  for (auto& row : config.ShopList()) {
    At("shop", row.Id);
    double price = 0;
    Expect(ParseNumber(row.Price, price) && price > 0 && row.Price[row.Price.size() - 3] == '.',
           "has no price like 4.99");
    Expect(row.PurchaseType >= 0 && row.PurchaseType <= 2, "has an unknown purchase type");
    Text(row.Name);
    Text(row.Desc, false);
    Picture(row.Atlas, row.Icon);
    Items(row.ItemId, row.ItemCnt, false);
    InShop(row.BundleList);
    Expect((row.Id > 1000000) == (row.ShopType > 1000 || (row.Id > 1000000 && row.ShopType >= 30)),
           "is in the wrong shop");
  }
  // Features sell these rows by id: coins, packs that remove the ads, welcome and event packs.
  for (auto [id, type] : std::initializer_list<std::pair<int, int>>{{1, 1},
                                                                    {6, 1},
                                                                    {100, 3},
                                                                    {101, 3},
                                                                    {1000, 8},
                                                                    {1002, 2},
                                                                    {4801, 25},
                                                                    {4802, 25},
                                                                    {1000100, 1003},
                                                                    {1000101, 1003},
                                                                    {1004001, 10011},
                                                                    {1010000, 1001}}) {
    At("shop", id);
    Expect(config.GetShopCfgById(id) && config.GetShopCfgById(id)->ShopType == type,
           Format("is not of the kind {0}", type));
  }
}

TEST_F(TableContent, LobbyTablesAreValid) {
  for (auto& r : config.GlobalRewardList()) At("globalreward", r.RewardType), Items(r.RewardID, r.RewardCnt);
  for (const char* type : {"FBBind", "APPLEBind", "FBLikeUs", "BeginReward", "TeamPassGift"})
    EXPECT_TRUE(config.GetGlobalReward(type)) << type;
  std::set<std::string> guides;
  std::set<std::pair<int32_t, std::string>> moments;
  for (auto& r : config.GuideList()) {
    At("guide", r.GuideId);
    Text(r.TextGuide);
    Expect(r.PreGuideId.empty() || guides.contains(r.PreGuideId), "follows a lesson that comes later");
    Expect(r.TriggerPosition != 2 || guides.contains(r.TriggerParam), "is triggered by an unknown lesson");
    // A lesson that waits for a control with a wrong name never shows, and the level waits with it.
    Expect(r.TargetParams.empty() ? r.TargetTypes.size() <= 1 : r.TargetParams.size() == r.TargetTypes.size(),
           "needs as many targets as parameters");
    for (auto& name : r.TargetParams) Expect(!name.empty(), "points at a control without a name");
    Expect(moments.emplace(r.TriggerPosition, r.TriggerParam).second,
           "is triggered at the same moment as another lesson");
    guides.insert(r.GuideId);
  }
  TMatchConfigManager levels;
  auto& match = levels.GlobalConfig();
  for (auto [id, level] : std::initializer_list<std::pair<const char*, int32_t>>{
           {"GUIDE_111", match.MatchLevelBoosterUnlock1},
           {"GUIDE_112", match.MatchLevelBoosterUnlock2},
           {"GUIDE_113", match.MatchLevelBoosterUnlock3},
           {"GUIDE_114", match.MatchLevelBoosterUnlock4},
           {"GUIDE_115", match.MatchLevelBoosterLightningUnlock},
           {"GUIDE_121", match.MatchLevelGoldenHatterUnlock - 2},
           {"GUIDE_122", match.MatchLevelGoldenHatterUnlock - 1},
           {"GUIDE_123", config.GlobalConfig().WeeklyChallengeUnlcok},
           {"GUIDE_205", config.GlobalConfig().LittlegameUnlock}}) {
    At("guide", id);
    auto& rows = config.GuideList();
    auto row = std::ranges::find(rows, id, &Guide::GuideId);
    Expect(row != rows.end() && row->TriggerParam == std::to_string(level),
           "is triggered at another level than the feature that it shows");
  }
  for (auto& r : config.AvatarList()) At("avatar", r.Item_id), Item(r.Item_id), Text(r.Lock_desc, false);
  for (auto& r : config.AvatarFrameList()) At("avatarframe", r.Item_id), Item(r.Item_id), Text(r.Lock_desc, false);
  for (auto& r : config.BadgeList()) At("badge", r.Item_id), Item(r.Item_id), Text(r.Lock_desc);
  EXPECT_GE(config.GetRobotCanUseAvatars().size(), 8u);
  for (auto& r : config.AvatarGiftRewardList()) {
    At("avatargiftreward", r.Id);
    InShop(r.ShopId);
    Items({r.RewardId}, {r.RewardCnt});
    Expect(r.RewardCnt == 1, "needs a count of 1, because the offer's text says so");
    for (int32_t id : r.AvatarIds) {
      Item(id);
      int32_t unlock = std::max(config.GetAvatarUnLockType(id), config.GetAvatarFrameUnLockType(id));
      Expect(unlock == kBought, Format("{0} has another unlock type than a purchase", id));
    }
  }
  // Over its levels, each group's offer has to include all portraits that can only be bought.
  for (auto& offer : config.AvatarGiftRewardList()) {
    if (offer.RewardLevel != 1) continue;
    At("avatargiftreward of shop row", offer.ShopId);
    std::set<int32_t> sold;
    int32_t level = 0;
    for (auto& r : config.AvatarGiftRewardList())
      if (r.ShopId == offer.ShopId) {
        Expect(r.RewardLevel == ++level, "skips a level");
        sold.insert(r.AvatarIds.begin(), r.AvatarIds.end());
      }
    for (auto& head : config.AvatarList())
      Expect(head.Unlock_type != kBought || sold.contains(head.Item_id), Format("never offers {0}", head.Item_id));
  }
  for (auto& r : config.DailyBonusList()) {
    At("dailybonus", r.Times);
    Items(r.RewardID, r.RewardCnt);
    Pool(r.RandomRewardID1, r.RandomRewardCnt1, r.RandomRewardPro1, r.Times % 7 == 0);
    Pool(r.RandomRewardID2, r.RandomRewardCnt2, r.RandomRewardPro2);
  }
  for (auto& r : config.PaySignList()) {
    At("paysign", r.UserGroup);
    Pool(r.RandomRewardID1, r.RandomRewardCnt1, r.RandomRewardPro1, true);
    Pool(r.RandomRewardID2, r.RandomRewardCnt2, r.RandomRewardPro2, true);
  }
  auto chest = [&](const char* table, auto& rows, auto need) {
    for (auto& r : rows) {
      At(table, r.*need);
      Expect(r.*need > 0, "has no threshold");
      Pool(r.RandomRewardID1, r.RandomRewardCnt1, r.RandomRewardPro1, true);
      Pool(r.RandomRewardID2, r.RandomRewardCnt2, r.RandomRewardPro2, true);
      Pool(r.RandomRewardID3, r.RandomRewardCnt3, r.RandomRewardPro3, true);
      Pool(r.RandomRewardID4, r.RandomRewardCnt4, r.RandomRewardPro4, true);
      for (int32_t id : r.RandomRewardID4)
        Expect(id == 10001 || id == 10002, "needs cards for the album as its fourth reward");
    }
    EXPECT_FALSE(rows.empty()) << table;
  };
  chest("levelchest", config.LevelChestList(), &LevelChest::Level);
  chest("starchest", config.StarChestList(), &StarChest::Star);
  for (auto& r : config.StoryList()) {
    At("story", r.Id);
    Text(r.En);
    Expect(bool(config.GetStoryRoleCfg(r.Role_id)), "has no speaker");
    Expect(r.Next_id <= 0 || config.GetStoryCfg(r.Next_id), "names a next line that is missing");
  }
  EXPECT_GE(config.PushNotificationList().size(), 4u);
  for (auto& r : config.PushNotificationList()) At("pushnotification", r.Id), Text(r.Text);
  RevivePacks("revivegiftpack", config.ReviveGiftPackList());
  for (auto& r : config.CustomizedGiftPackList()) {
    At("customizedgiftpack", r.Id);
    InShop(r.ShopIds);
    Items(r.FreeRewardIds, r.FreeRewardCnts, false);
    Text(r.Desc);
  }
  for (auto& r : config.IslandDecorationGiftPackList()) At("islanddecorationgiftpack", r.Id), InShop(r.ShopIds);
  for (auto& r : config.IslandDecorationGiftPack2List()) At("islanddecorationgiftpack2", r.Id), InShop(r.ShopIds);
  for (auto& r : config.GlodenHatterList()) At("glodenhatter", r.Id), Items(r.RewardID, r.RewardCnt);
}

// Weeks follow each other without a gap, and each has a ladder.
TEST_F(TableContent, WeeklyChallengesHaveNoGapsAndHaveRewards) {
  ScrewGameConfigManager screws;
  auto weeks = [&](const char* table, auto& rows, auto& ladder) {
    for (size_t i = 0; i < rows.size(); ++i) {
      At(table, rows[i].Week);
      Expect(rows[i].Week == int(i) + 1 && rows[i].EndTimeSec - rows[i].StarTimeSec == 604'800'000,
             "isn't a whole week");
      Expect(!i || rows[i].StarTimeSec == rows[i - 1].EndTimeSec, "leaves a gap");
      Expect(std::any_of(ladder.begin(), ladder.end(), [&](auto& r) { return r.RewardGroup == rows[i].RewardGroup; }),
             "has no rewards");
    }
    for (auto& r : ladder) {
      At(table, r.Id);
      Items({r.RewardId}, {r.RewardCnt});
      Expect(r.CollectNum > 0, "has no threshold");
      bool last = &r == &ladder.back() || (&r)[1].RewardGroup != r.RewardGroup;
      Expect((r.RewardHugeShow == 1) == last, "marks another prize than the last one as the main prize");
    }
    EXPECT_GE(rows.size(), 52u);
  };
  weeks("weeklychallenge", config.WeeklyChallengeList(), config.WeeklyChallengeRewardList());
  weeks("screwweeklychallenge", screws.ScrewWeeklyChallengeList(), screws.ScrewWeeklyChallengeRewardList());
  for (auto& r : config.WeeklyChallengeList()) {
    At("weeklychallenge", r.Week);
    auto item = config.GetItem(r.CollectItemId);
    Expect(item && item->MatchItemId, "nothing to collect in levels");
    Expect(!r.CollectItemRandomCnt.empty() && !r.CollectItemRandomCntBuff.empty(), "has no item counts");
  }
}

TEST_F(TableContent, GameSystemTablesAreValid) {
  GameSystemConfigManager systems;
  TMatchActivityConfigManager events;
  TMatchConfigManager levels;
  auto& global = systems.GlobalConfig();
  At("global", "GameSystem");
  InShop(global.ReliveCoinShopId);
  InShop(global.RelivePackShopId);
  Expect(global.LayerDropLevelRange.size() == 2 && global.LayerDropShuffleRange.size() == 2 &&
             global.LayerDropWinRateAdjust.size() == 5,
         "lists too short");
  // Levels are harder if more of the toys to find lie deep in the heap.
  Expect(global.LayerDropShuffle1 < global.LayerDropShuffle2 && global.LayerDropShuffle2 < global.LayerDropShuffle3,
         "buries toys less deep in harder levels");
  Expect(std::ranges::is_sorted(global.LayerDropWinRateAdjust, std::greater()),
         "makes levels harder for players who lose");
  EXPECT_GE(systems.NameLibraryList().size(), 100u);
  Unique("namelibrary", systems.NameLibraryList(), &NameLibrary::Name);
  for (auto& r : systems.NewbeTaskList()) At("newbetask", r.Id), Items(r.RewardIds, r.RewardCnts);
  EXPECT_EQ(systems.NewbeTaskList().size(), 3u) << "the screen for new players shows three tasks";
  for (auto& r : systems.SpecialLevelList()) {
    At("speciallevel", r.Id);
    Items(r.RewardID, r.RewardCnt);
    Expect(bool(events.GetLayout(r.LayoutID)), "has no layout");
    auto has = [&](auto& rules) {
      return std::any_of(rules.begin(), rules.end(), [&](auto& rule) { return rule.Id == r.GamePlayID; });
    };
    Expect(r.GamePlayType == 1 ? has(systems.ComboList()) : has(systems.UnknownElementList()), "has no rule");
  }
  for (auto& r : systems.ComboList()) {
    At("combo", r.Id);
    Items(r.RewardId, r.RewardCnt);
    Expect(r.Cnt.size() == r.Cd.size() && r.Cnt.size() == r.RewardId.size() && !r.Cnt.empty(),
           "needs lists of equal length");
    for (size_t i = 0; i < r.Cnt.size(); ++i) {
      auto reward = config.GetItem(r.RewardId[i]);
      const auto type = reward ? ItemType(reward->ItemType) : ItemType::None;
      const bool strikes = type == ItemType::Lighting || type == ItemType::SuperLight;
      Expect(!strikes || reward->EffectValue1 * 3 < r.Cnt[std::min(i + 1, r.Cnt.size() - 1)],
             "clears enough toys for the next reward, so that the level clears itself");
    }
  }
  for (auto& r : systems.UnknownElementList())
    At("unknownelement", r.Id), Expect(bool(levels.GetItem(r.ItemId)), "names an item that is missing in levels");
  for (auto& r : systems.MailSubscriptionList()) At("mailsubscription", r.Id), Items(r.RewardId, r.RewardCnt);
  for (auto& r : systems.BeginnerRebateList()) At("beginnerrebate", r.Id), Weights(r.RewardCoin.size(), r.RewardWeight);
  for (auto& r : systems.BackRewardList())
    At("backreward", r.Id), Items(r.RewardId1, r.RewardCnt1), Items(r.RewardId2, r.RewardCnt2),
        Items(r.RewardId3, r.RewardCnt3);
  for (auto& r : systems.BackRewardOnceList())
    At("backrewardonce", r.Id), Items(r.RewardId1, r.RewardCnt1), Items(r.RewardId2, r.RewardCnt2),
        Items(r.RewardId3, r.RewardCnt3);
  for (auto& r : systems.SignInRewardsList()) {
    At("signinrewards", r.Id);
    Items(r.RewardIds, r.RewardCnt);
    Items(r.BonusRewardIds, r.BonusRewardCnt);
    InShop(r.ShopIds);
    Expect(r.ShopIds.size() == 2 && !r.Bonus.empty(), "needs two shop rows and a bonus");
    for (auto& odds : systems.FreeWheelProbList())
      Weights(r.RewardIds.size(), odds.Weight), Weights(r.BonusRewardIds.size(), odds.Bounsweight);
    for (auto& odds : systems.PayWheelProbList())
      Weights(r.RewardIds.size(), odds.Weight), Weights(r.BonusRewardIds.size(), odds.Bounsweight);
  }
  for (auto& r : systems.LeaderBoardSeasonRewardsList()) {
    At("leaderboardseasonrewards", r.SeasonKey);
    uint64_t end = 0;
    Expect(r.Rank.size() >= 2 && r.Rank.size() == r.BadgeId.size() + 1, "needs a badge for each range of ranks");
    Expect(ParseNumber(r.EndTimestamp, end) && end > 1'000'000'000'000, "has no end time in milliseconds");
    for (int32_t id : r.BadgeId) Item(id);
    // Seasons are quarters of the year, named after their first month. The last month may follow.
    int32_t year = 0, month = 0;
    auto key = Split(r.SeasonKey, '_');
    Expect(key.size() >= 2 && ParseNumber(key[0], year) && year > 2000 && ParseNumber(key[1], month) && month % 3 == 1,
           "isn't named after the first month of a quarter");
  }
  for (auto& r : systems.TMIceBreakList()) At("tmicebreak", r.Id), InShop(r.ShopId);
}

TEST_F(TableContent, TaskTablesAreValid) {
  GameTaskConfigManager tasks;
  DailyTaskConfigManager daily;
  CrazyBoxConfigManager boxes;
  Unique("task", tasks.TaskList(), &GameTask::Task::Id);
  for (auto& r : tasks.TaskList()) {
    At("task", r.Id);
    Expect(r.Category >= 1 && r.Category <= 15, "has an unknown category");
    bool ofOneKind = r.Type == 103 || r.Type == 202 || r.Type == 302;  // a difficulty, a toy, a booster
    Expect(!ofOneKind || r.Param.size() == 2, "doesn't name the kind that counts");
    auto type = tasks.GetTypeConfig(r.Type);
    Expect(bool(type), "has an unknown type");
    if (type) Text(type->Loc);
  }
  auto task = [&](int32_t id) {
    Expect(std::any_of(tasks.TaskList().begin(), tasks.TaskList().end(), [&](auto& t) { return t.Id == id; }),
           Format("no task {0}", id));
  };
  for (auto& r : daily.NewbieList()) At("newbie", r.Id), task(r.TaskId);
  for (auto& r : daily.NormalList()) At("normal", r.Id), task(r.TaskId);
  for (auto& r : daily.HonorList()) {
    At("honor", r.Id);
    task(r.TaskId);
    auto& rewards = daily.HonorRewardList();
    Expect(std::any_of(rewards.begin(), rewards.end(), [&](auto& w) { return w.Difficulty == r.Difficulty; }),
           "has no reward");
  }
  // Every day's slots can be filled: each takes a task of its tier and kind that no other slot has.
  auto& base = daily.BaseList().at(0);
  for (auto& day : daily.DifficultyDrawList()) {
    At("difficultydraw", day.Id);
    Expect(int(day.Difficulty.size()) == base.NormalCount + 1, "needs a tier for each slot");
    for (int slot = 2; slot <= base.NormalCount + 1; ++slot) {
      int choices = 0;
      for (auto& limit : daily.TargetLimitList())
        if (limit.Id == slot)
          for (auto& r : daily.NormalList())
            choices += r.Difficulty == day.Difficulty.at(size_t(slot - 1)) &&
                       std::find(limit.Limit.begin(), limit.Limit.end(), r.Target) != limit.Limit.end();
      Expect(choices >= base.NormalCount - (slot == 4 ? 0 : 1), Format("slot {0} can run out of tasks", slot));
    }
  }
  for (auto& r : daily.HonorRewardList()) At("honorreward", r.Id), Items(r.RwdId, r.RwdNum);
  for (auto& r : daily.NewbieNormalRewardList()) At("newbienormalreward", r.Id), Items(r.RwdId, r.RwdNum);
  std::map<int32_t, int> boxesOfRound;
  for (auto& r : daily.WeeklyRewardList())
    At("weeklyreward", r.Id), Items(r.RwdId, r.RwdNum), Expect(++boxesOfRound[r.Round] == r.Idx, "is out of order");
  for (auto& [round, count] : boxesOfRound) EXPECT_EQ(count, 3) << "the bar has room for three boxes";
  for (auto& r : boxes.TaskPoolList()) {
    At("taskpool", r.Id);
    Weights(r.TaskIds.size(), r.TaskWeight);
    for (int32_t id : r.TaskIds) task(id);
  }
  for (auto& r : boxes.RewardList()) At("reward", r.Id), Items(r.RewardId, r.RewardCnt);
  for (auto& r : boxes.RoundList()) {
    At("round", r.Id);
    Weights(r.RewardIds.size(), r.Weight);
    Expect(std::any_of(boxes.TaskPoolList().begin(), boxes.TaskPoolList().end(),
                       [&](auto& p) { return p.Id == r.TaskPool; }),
           "has no tasks");
    for (int32_t id : r.RewardIds)
      Expect(std::any_of(boxes.RewardList().begin(), boxes.RewardList().end(), [&](auto& w) { return w.Id == id; }),
             Format("no reward {0}", id));
  }
}

TEST_F(TableContent, OfferTablesAreValid) {
  ComGameSystemConfigManager packs;
  PushGiftPackConfigManager push;
  Config::DecorationGiftPackConfigManager home;
  UserSegmentationConfigManager segments;
  for (auto& r : packs.StartGiftPackList()) {
    At("startgiftpack", r.Id);
    InShop(r.TMShopIds);
    InShop(r.ScrewShopIds);
    Expect(!r.TMShopIds.empty() && r.CDs.size() == r.TMShopIds.size(), "needs a pause for each shop row");
  }
  for (auto& r : packs.BeginnerGiftPackList()) {
    At("beginnergiftpack", r.Id);
    InShop(r.TMShopIds);
    InShop(r.ScrewShopIds);
    Expect(r.CDs.size() == r.OpenTimes.size() && r.OpenTimes.size() == r.TMShopIds.size(),
           "needs a pause and a count for each step");
  }
  EXPECT_FALSE(push.BaseList().empty());
  for (auto& r : push.GradeList()) {
    At("grade", r.Id);
    Text(r.PriceTag);
    auto offer = config.GetRewardsByShopId(r.ShopId), usual = config.GetRewardsByShopId(r.RawShopId);
    Expect(!offer.empty() && !usual.empty() && offer[0].cnt > usual[0].cnt, "doesn't give more than the usual pack");
    Expect(r.Type == 2 || offer.size() == 1, "contains items that its screen doesn't show");
  }
  for (auto& r : home.PayRewardList()) At("payreward", r.GroupId), InShop(r.ShopId), Items(r.RewardId, r.RewardCnt);
  for (auto& r : home.DecorationPoolList()) At("decorationpool", r.Id), Picture(r.Atlas, r.Icon);
  for (size_t i = 0; i < home.TurnList().size(); ++i) EXPECT_EQ(home.TurnList()[i].TurnId, int(i) + 1);

  // The last rule is for players whom no other rule fits, and every segment has its row.
  ASSERT_FALSE(segments.BaseList().empty());
  EXPECT_TRUE(segments.BasicRulesList().back().RuleExpression.empty());
  for (auto& basic : segments.BasicRulesList()) {
    At("basicrules", basic.SegmentationId);
    bool lastFitsAll = false;
    for (auto& rule : segments.BehavioralRulesList())
      if (rule.SegmentationId / basic.SegmentationId == 1) lastFitsAll = rule.RuleExpression.empty();
    Expect(lastFitsAll, "leaves some players without a segment");
  }
  for (auto& rule : segments.BehavioralRulesList()) {
    At("behavioralrules", rule.SegmentationId);
    auto& rows = segments.MappingList();
    auto row = std::find_if(rows.begin(), rows.end(), [&](auto& r) { return r.UserGroup == rule.SegmentationId; });
    Expect(row != rows.end(), "has no groups");
    if (row == rows.end()) continue;
    Expect(std::any_of(packs.StartGiftPackList().begin(), packs.StartGiftPackList().end(),
                       [&](auto& p) { return p.GroupId == row->StartGiftPack; }),
           "no start gift pack");
    Expect(std::any_of(packs.BeginnerGiftPackList().begin(), packs.BeginnerGiftPackList().end(),
                       [&](auto& p) { return p.GroupId == row->BeginnerGiftPack; }),
           "no beginner gift pack");
  }
}

TEST_F(TableContent, CardTablesAreValid) {
  CollectCardConfigManager cards;
  Unique("card", cards.CardList(), &Card::Id);
  for (size_t i = 0; i < cards.GroupList().size(); ++i) {
    auto& r = cards.GroupList()[i];
    At("group", r.Id);
    Expect(r.Id == int(i) + 1, "is out of order");
    Text(r.GroupName);
    Items(r.RewardId, r.RewardCnt);
    Expect(!cards.GetAllCardByGroup(r.Id).empty(), "has no cards");
  }
  for (auto& r : cards.CardList())
    At("card", r.Id), Text(r.CardName), Expect(bool(cards.GetGroupById(r.GroupId)), "is in no group");
  int weights = 0;
  for (auto& r : cards.DropList()) weights += r.Weight;
  EXPECT_EQ(weights, 100);
  ASSERT_FALSE(cards.DropList().empty());
  EXPECT_EQ(cards.DropList()[0].CardType, 1)
      << "the first row must be gold, because it is skipped soon after a gold card";
}

TEST_F(TableContent, ScrewGameTablesAreValid) {
  ScrewGameConfigManager screws;
  EXPECT_FALSE(screws.ScrewLevelsList().empty());
  EXPECT_FALSE(screws.ScrewLoopLevelsList().empty());
  for (size_t i = 0; i < screws.ScrewLevelsList().size(); ++i) {
    auto& r = screws.ScrewLevelsList()[i];
    At("screwlevels", r.Id);
    Expect(r.Id == int(i) + 1 && r.LevelId, "is out of order or has no level");
    Expect(!r.IsTimeLevel || r.TimeLimit > 0, "has no time limit");
  }
  Unique("screwfeatureunlockinfo", screws.ScrewFeatureUnlockInfoList(), &ScrewFeatureUnlockInfo::FeatureType);
  for (auto& r : screws.ScrewFeatureUnlockInfoList()) {
    At("screwfeatureunlockinfo", r.Id);
    for (int32_t level : {r.UnlockLevel, r.UnlockLevelTB}) {
      bool main = level >= 1 && level <= int(screws.ScrewLevelsList().size());
      Expect(main, "unlocks only after the last new level");
      Expect(!main || screws.ScrewLevelsList()[size_t(level - 1)].Difficulty != 1, "unlocks in a hard level");
    }
  }
  for (auto& r : screws.ScrewLevelChestList()) {
    At("screwlevelchest", r.Level);
    Pool(r.RandomRewardID, r.RandomRewardCnt, r.RandomRewardPro, true);
    Expect(r.RandomRewardID.size() == 8, "needs eight fields for its wheel");
    Expect(!std::ranges::count(r.RandomRewardCnt, 100) || std::ranges::max(r.RandomRewardCnt) == 100,
           "has a higher count than 100, which the wheel marks as the main prize");
  }
  RevivePacks("screwrevivegiftpack", screws.ScrewReviveGiftPackList());
  for (auto& r : screws.ScrewIceBreakList()) At("screwicebreak", r.Id), InShop(r.ShopId);
}

// Chapters and levels are numbered in order. Short stories have no choices, and other chapters no levels that play by
// themselves.
void Stories(Config::PlotConfigManager& plot) {
  const auto& chapters = plot.ChapterList();
  for (size_t i = 0; i < chapters.size(); ++i) EXPECT_EQ(chapters[i].Id, int32_t(i) + 1);
  for (size_t i = 0; i < plot.LevelList().size(); ++i) {
    auto& level = plot.LevelList()[i];
    SCOPED_TRACE(Format("level {0}", level.Id));
    EXPECT_EQ(level.Id, int32_t(i) + 1);
    const auto chapter = std::ranges::find(chapters, level.MiniGameId, &Plot::Chapter::Id);
    ASSERT_NE(chapter, chapters.end());
    EXPECT_NE(level.LevelType, chapter->Type == 1 ? 2 : 3);
    const auto& scenes = plot.AsmrLevelConfigList();
    const auto& choices = plot.SelectionList();
    if (level.LevelType == 1) EXPECT_TRUE(std::ranges::count(scenes, level.SubLevelId, &Plot::AsmrLevelConfig::Id));
    if (level.LevelType == 2) EXPECT_TRUE(std::ranges::count(choices, level.SubLevelId, &Plot::Selection::Id));
  }
  for (auto& choice : plot.SelectionList()) {
    EXPECT_EQ(choice.SelectIcons.size(), choice.SelectResult.size());
    EXPECT_EQ(std::ranges::count(choice.SelectResult, 1), 1) << choice.Id;
  }
}

TEST_F(TableContent, ScriptedSceneTablesAreValid) {
  FLGConfigManager touch;
  Config::PlotConfigManager plot;
  Touches("FLG step", touch.GroupList(), touch.StepNewList());
  Touches("Plot step", plot.AsmrGroupConfigList(), plot.AsmrStepConfigList());
  // Players who choose one of the two as their first game start it immediately.
  EXPECT_EQ(touch.GetLevel(1)->UnlockLevelID, 1);
  EXPECT_EQ(plot.LevelList().at(0).UnlockLevelID, 1);
  Stories(plot);
  for (auto& part : plot.LevelList()) At("Plot level", part.Id), Items({part.RewardId}, {part.RewardCount});
  for (auto& story : plot.ChapterList())
    At("Plot chapter", story.Id), Items({story.ChapterRewardId}, {story.ChapterRewardCnt});
  constexpr int32_t kAnimate = 4;
  auto action = [&](int32_t id) { return std::ranges::find(touch.ActionList(), id, &FLG::Action::Id); };
  for (auto& line : touch.CustomerTimeLineList()) {
    At("timeline", line.Id);
    Expect(line.ExcuteStartTime.size() == line.ExcuteActionId.size(), "needs a time for each action");
    const bool waits = std::ranges::count(line.NeedWatingActionFinished, 1) > 0;
    for (size_t i = 0; i < line.ExcuteActionId.size(); ++i) {
      auto a = action(line.ExcuteActionId[i]);
      Expect(a != touch.ActionList().end(), "has no such action");
      if (a == touch.ActionList().end()) continue;
      bool awaited = i < line.NeedWatingActionFinished.size() && line.NeedWatingActionFinished[i];
      Expect(!waits || awaited == bool(a->FinishedTrigger),
             "waits for an action that doesn't report its end, or doesn't wait for one that does");
      Expect(!awaited || a->Type != kAnimate || !std::ranges::count(a->Parameters, 1),
             "waits for an animation that repeats");
    }
  }
}

TEST_F(TableContent, MiniGameTablesAreValid) {
  std::set<int32_t> avatars;
  auto levels = [&](const char* table, auto& rows) {
    Unique(table, rows, &std::decay_t<decltype(rows[0])>::Id);
    for (auto& r : rows) {
      At(table, r.Id);
      Items(r.LevelRewards, r.LevelRewardsAmount);
      Expect(
          !r.UnlockPreLevel || std::any_of(rows.begin(), rows.end(), [&](auto& o) { return o.Id == r.UnlockPreLevel; }),
          "needs a previous level that is missing");
      for (int32_t id : r.UnlockAvatar) {
        Item(id);
        Expect(avatars.insert(id).second, Format("avatar {0} is also granted by another level", id));
      }
    }
    // Players who choose a game as their first one start its level 1 immediately, whatever their main level is.
    At(table, 1);
    auto first = std::ranges::find(rows, 1, &std::decay_t<decltype(rows[0])>::Id);
    Expect(first != rows.end() && first->LevelType == 1 && first->UnlockLevel == 1 && !first->UnlockPreLevel,
           "is locked for players who chose the game as their first one");
  };
  Config::OneLineConfigManager oneLine;
  Config::PipeConfigManager pipe;
  Config::LineDianDianConfigManager dots;
  Config::FindFriendConfigManager friends;
  Config::MakeUpConfigManager makeUp;
  Config::MiniCookingConfigManager cooking;
  levels("OneLine", oneLine.LevelList());
  levels("Pipe", pipe.LevelList());
  levels("LineDianDian", dots.LevelList());
  levels("FindFriend", friends.LevelList());
  EXPECT_EQ(friends.GetLevel(1)->ResourceId, 2) << "the lesson takes place in scene 2";
  levels("MakeUp", makeUp.LevelList());
  levels("MiniCooking", cooking.LevelList());
  for (auto& r : makeUp.LevelList()) At("MakeUp", r.Id), Expect(bool(makeUp.GetGameCfg(r.Id)), "has no game");
  for (auto& game : makeUp.GameList())
    for (int32_t id : game.GroupIds) {
      At("MakeUp group", id);
      auto group = makeUp.GetGroup(id);
      Expect(bool(group), "is missing");
      if (!group) continue;
      for (int32_t step : group->StepIds) Expect(bool(makeUp.GetStep(step)), Format("no step {0}", step));
      Expect(!group->UnlockGroupId || std::ranges::count(game.GroupIds, group->UnlockGroupId),
             "needs a group that isn't in its game");
    }
  At("MakeUp group", 101);  // the lesson points at this one
  Expect(makeUp.GetLevelIdByGroup(101) == 1 && makeUp.IsFirstGroupInLevel(101) &&
             makeUp.GetGroup(101)->UnlockLevel == 1 && !makeUp.GetGroup(101)->UnlockGroupId,
         "isn't the first group of an unlocked first level");
  for (auto& r : makeUp.TalkList()) At("talk", r.Id), Text(r.Desc);
  for (auto& r : cooking.LevelList())
    At("MiniCooking", r.Id), Expect(bool(cooking.GetLevelConfig(r.ResourceId)), "has no kitchen");
  for (auto& r : cooking.LevelConfigList()) {
    At("kitchen", r.Id);
    Text(r.Name);
    for (auto* ids : {&r.DefaultDevices, &r.UpgradeDevices, &r.TaskDevices})
      for (int32_t id : *ids) Expect(cooking.GetDevice(id) && id / 100 == r.Id, Format("no device {0}", id));
    auto task = [&](auto& what, auto& devices, auto& deviceLevels) {
      Expect(what.size() == 2 && what[1] > 0 && devices.size() == deviceLevels.size(), "needs lists of equal length");
      Expect(
          std::ranges::any_of(cooking.TaskList(),
                              [&](auto& t) { return t.Id == what.at(0) && (t.Type == "order" || t.Type == "cash"); }),
          "no such task");
      Expect(devices.empty() || devices.size() == 2 || devices.size() == 3,
             "needs no devices, or two or three, to fit the screen");
      for (size_t i = 0; i < devices.size(); ++i) {
        auto device = cooking.GetDevice(devices[i]);
        Expect(devices[i] % 100 != 0, "asks for a device that makes items");
        Expect(device && deviceLevels.at(i) <= device->MaxLevel && std::ranges::count(r.UpgradeDevices, devices[i]),
               Format("device {0} can't reach the level of the task", devices[i]));
      }
    };
    task(r.Task, r.TaskDevices, r.TaskDeviceLevels);
    task(r.LoopTask, r.LoopTaskdevices, r.LoopTaskdeviceLevels);
  }
  for (auto& r : cooking.DeviceUpgradeList()) {
    At("device", r.Id);
    Text(r.Name);
    bool makesItems = r.Id % 100 == 0;
    auto& gains = makesItems ? r.TimeAdd : r.PriceAdd;
    Expect(int(r.UnlockPrice.size()) == r.MaxLevel && int(gains.size()) == r.MaxLevel,
           "needs a price and a gain for each level");
    Expect(std::ranges::all_of(gains, [](int32_t gain) { return gain > 0; }) &&
               (makesItems ? std::ranges::is_sorted(gains, std::greater()) : std::ranges::is_sorted(gains)),
           "has an upgrade that makes it worse");
  }
  LittleGameCommonConfigManager common;
  EXPECT_TRUE(common.GetRuleCfg(0));
  EXPECT_TRUE(common.GetRuleCfg(99));
  for (int game = 1; game <= 8; ++game) EXPECT_NE(common.GetOrderByGameType(game), 0) << game;
}
}  // namespace
