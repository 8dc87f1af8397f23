// Compares what windows and tags promise with what the tables of the game and of its events give.
#include <algorithm>
#include <cmath>
#include <map>

#include "config/feature_config_managers.h"
#include "config/game_system_config_manager.h"
#include "config/mini_game_config_managers.h"
#include "core/item_types.h"
#include "engine/data/json.h"
#include "liveops/offers/selectable/selectable.h"
#include "tests/content/content_check.h"
#include "tests/liveops/calendar.h"

using namespace engine;

namespace {

// A table's row as its columns of numbers, in their order.
struct Column {
  std::string name;
  std::vector<int32_t> values;
};
struct Row : std::vector<Column> {
  using std::vector<Column>::operator[];
  const std::vector<int32_t>& operator[](std::string_view name) const {
    static const std::vector<int32_t> none;
    auto column = std::ranges::find(*this, name, &Column::name);
    return column == end() ? none : column->values;
  }
  int32_t Number(std::string_view name) const { return (*this)[name].empty() ? 0 : (*this)[name][0]; }
};
using Tables = std::map<std::string, std::vector<Row>>;

Tables Read(const std::string& json) {
  Tables tables;
  JsonReader in(json);
  std::string_view name;
  for (in.BeginObject(); in.NextMember(name);) {
    auto& rows = tables[std::string(name)];
    for (in.BeginArray(); in.NextItem();) {
      auto& row = rows.emplace_back();
      for (in.BeginObject(); in.NextMember(name);) {
        auto& column = row.emplace_back(std::string(name));
        if (in.Next() != JsonKind::Array) {
          in.Read(column.values.emplace_back());
          continue;
        }
        for (in.BeginArray(); in.NextItem();) in.Read(column.values.emplace_back());
      }
    }
  }
  return tables;
}
const std::map<std::string, Tables>& Events() {
  static const auto events = [] {
    std::map<std::string, Tables> all;
    for (auto& [name, tables] : CalendarTables()) all[name] = Read(tables);
    return all;
  }();
  return events;
}

struct PromiseContent : ContentCheck {
  // Returns the worth in coins, by the prices of the game. Looks are worth what players get instead if they have them
  // already.
  double Worth(const std::vector<int32_t>& ids, const std::vector<int32_t>& counts) {
    constexpr int32_t kCoin = 1, kLook = 500;
    constexpr double kHour = 3600;
    double worth = 0;
    for (size_t i = 0; i < std::min(ids.size(), counts.size()); ++i) {
      auto item = config.GetItem(ids[i]);
      if (!item) continue;
      const double hours = item->InfiniityTime / kHour;
      const double one = [&]() -> double {
        switch (ItemType(item->ItemType)) {
          case ItemType::EnergyInfinity:
            return 900 * hours;
          case ItemType::LightingInfinity:
            return 4800 * hours;
          case ItemType::ClockInfinity:
            return 3600 * hours;
          case ItemType::Avatar:
          case ItemType::AvatarFrame:
          case ItemType::Badge:
            return kLook;
          default:
            return ids[i] == kCoin ? 1 : item->Price;
        }
      }();
      worth += one * counts[i];
    }
    return worth;
  }
  double WorthOf(const Row& row) {
    for (size_t i = 0; i + 1 < row.size(); ++i)
      if (LowerAscii(row[i].name).find("rewardid") != std::string::npos) return Worth(row[i].values, row[i + 1].values);
    return 0;
  }
  static double Dollars(const Shop& row) {
    double price = 0;
    ParseNumber(row.Price, price);
    return price;
  }
  // Returns what coins cost in the shop, interpolated between two of its bags.
  double PriceOf(double coins) {
    constexpr int32_t kBags = 1;
    double less = 0, price = 0;
    for (auto& bag : config.ShopList()) {
      if (bag.ShopType != kBags) continue;
      const double more = bag.ItemCnt.at(0), dearer = Dollars(bag);
      if (coins <= more) return price + (dearer - price) * (coins - less) / (more - less);
      less = more;
      price = dearer;
    }
    return price * coins / less;
  }
  // Checks the discount on a tag. The pack may come with other things, which are worth this many coins or dollars.
  void Saves(int32_t shopId, int32_t percent, double coins = 0, double dollars = 0) {
    constexpr int32_t kNone = 100;
    auto row = config.GetShopCfgById(shopId);
    if (!row || percent % kNone == 0) return;
    const double singly = PriceOf(Worth(row->ItemId, row->ItemCnt) + coins) + dollars;
    const auto saved = std::lround(100 * (1 - Dollars(*row) / singly));
    Expect(percent <= saved, Format("{0} says -{1} % and saves {2}", shopId, percent, saved));
  }
};

TEST_F(PromiseContent, AvatarsAndBadgesComeFromTheirStatedSource) {
  std::map<std::string, std::set<int32_t>> from;
  for (auto& [event, tables] : Events())
    for (auto& [table, rows] : tables)
      for (auto& row : rows)
        for (auto& [name, ids] : row)
          if (name.find("Reward") != name.npos && LowerAscii(name).find("id") != name.npos)
            from[event.starts_with("golden_pass") ? "pass" : "event"].insert(ids.begin(), ids.end());
  for (auto& row : config.AvatarGiftRewardList()) {
    from["shop"].insert(row.AvatarIds.begin(), row.AvatarIds.end());
    from["shop"].insert(row.RewardId);
  }
  GameSystemConfigManager systems;
  for (auto& row : systems.LeaderBoardSeasonRewardsList())
    from["season"].insert(row.BadgeId.begin(), row.BadgeId.end());
  auto games = [&](auto&& levels) {
    for (auto& row : levels) from["game"].insert(row.UnlockAvatar.begin(), row.UnlockAvatar.end());
  };
  games(Config::OneLineConfigManager().LevelList());
  games(Config::PipeConfigManager().LevelList());
  games(Config::LineDianDianConfigManager().LevelList());
  games(Config::FindFriendConfigManager().LevelList());
  games(Config::MakeUpConfigManager().LevelList());
  games(Config::MiniCookingConfigManager().LevelList());
  games(FLGConfigManager().LevelList());
  auto look = [&](const char* table, int32_t id, const std::string& says) {
    const std::string place = says.substr(says.rfind('_') + 1);
    At(table, id);
    if (auto source = from.find(place); source != from.end())
      Expect(source->second.contains(id), "can't be won at its stated source: " + says);
    const bool free = place.empty() || place == "level";
    Expect(!free || !from["pass"].contains(id), "comes with a season pass, although everybody gets it");
  };
  for (auto& row : config.AvatarList()) look("avatar", row.Item_id, row.Lock_desc);
  for (auto& row : config.AvatarFrameList()) look("avatarframe", row.Item_id, row.Lock_desc);
  for (auto& row : config.BadgeList()) look("badge", row.Item_id, row.Lock_desc);
  EXPECT_EQ(from.size(), 5u);
}

TEST_F(PromiseContent, RewardsGrowWithProgress) {
  auto grows = [&](const std::string& event, const std::string& table, bool fromBest) {
    const auto& rows = Events().at(event).at(table);
    for (size_t i = 1; i < rows.size(); ++i) {
      At((event + ", " + table).c_str(), i + 1);
      const double before = WorthOf(rows[i - 1]), now = WorthOf(rows[i]);
      Expect(fromBest ? now < before : now > before, Format("is worth {0} after {1}", now, before));
    }
  };
  for (auto& [event, tables] : Events())
    if (tables.contains("rank")) grows(event, "rank", true);
  for (auto [event, table] : {std::pair("cattery", "exchange"),
                              {"casd", "exchange"},
                              {"happy_christmas_eve", "exchange"},
                              {"speed_race", "race"},
                              {"screw_seal_speed_race", "race"},
                              {"dig_treasure", "level"},
                              {"smash_egg", "stagereward"},
                              {"smash_egg_2", "stagereward"}})
    grows(event, table, false);
}

TEST_F(PromiseContent, EventTasksGrantEnoughHammersForAllEggs) {
  for (const char* event : {"smash_egg", "smash_egg_2"}) {
    auto& tables = Events().at(event);
    const auto run = FromCalendar(event);
    constexpr uint64_t kDay = 24 * 3600'000;
    int32_t hammers = 0;
    for (auto& task : tables.at("dailytask")) hammers += task.Number("HammerCount");
    hammers *= int32_t((run.end - run.start) / kDay);
    double needed = 0;  // on average
    for (auto& board : tables.at("level")) {
      double still = 1;
      for (int32_t hit : board["Probability"]) {
        needed += still;
        still *= 1 - hit / 100.;
      }
    }
    At("event", event);
    Expect(hammers >= needed, Format("grants {0} hammers, but its eggs need {1}", hammers, needed));
  }
}

TEST_F(PromiseContent, ThreeOfAKindBeatsTheUsualSpin) {
  constexpr double kSame = 2;
  for (auto& row : Events().at("slot_gift_pack").at("reward")) {
    const auto &multiples = row["Multiple"], &weights = row["MultipleProbalility"];
    double usual = 0, all = 0;
    for (size_t i = 0; i < multiples.size(); ++i) usual += multiples[i] * weights.at(i), all += weights[i];
    At("slot_gift_pack", row.Number("Id"));
    Expect(usual / all < kSame, "draws higher multiples than three of a kind brings");
  }
}

TEST_F(PromiseContent, LockedEventsOpenSoonAfterTheyAreShown) {
  constexpr int32_t kSoon = 4;
  for (auto& [event, tables] : Events()) {
    auto base = tables.find("base");
    if (base == tables.end()) continue;
    for (auto& row : base->second) {
      const int32_t shown = row.Number("PreviewLevel") + row.Number("ShowLevel");
      At("event", event);
      Expect(!shown || row.Number("OpenLevel") + row.Number("UnlockLevel") - shown <= kSoon,
             "is shown locked for too many levels");
    }
  }
}

TEST_F(PromiseContent, BestValueIsTheMostForTheMoney) {
  constexpr int32_t kPacks = 2, kBestValue = 2;  // kinds up to kPacks are bags of coins and packs
  auto value = [&](const Shop& row) { return Worth(row.ItemId, row.ItemCnt) / Dollars(row); };
  double most = 0;
  for (auto& row : config.ShopList())
    if (row.ShopType <= kPacks) most = std::max(most, value(row));
  for (auto& row : config.ShopList())
    if (row.Market == kBestValue) At("shop", row.Id), Expect(value(row) >= most, "isn't the best value");
}

TEST_F(PromiseContent, DiscountTagsDontExceedWhatPacksSave) {
  constexpr int32_t kNoAds = 100, kNoScrewAds = 1000100;
  for (auto& row : config.ShopList()) {
    At("shop", row.Id);
    const int32_t ads = row.Id == kNoAds + 1 ? kNoAds : row.Id == kNoScrewAds + 1 ? kNoScrewAds : 0;
    Saves(row.Id, row.ShowDiscount, 0, ads ? Dollars(*config.GetShopCfgById(ads)) : 0);
  }
  ScrewGameConfigManager screws;
  for (auto& row : config.ReviveGiftPackList()) At("revivegiftpack", row.Id), Saves(row.ShopId, row.Discount);
  for (auto& row : screws.ScrewReviveGiftPackList()) At("screwrevivegiftpack", row.Id), Saves(row.ShopId, row.Discount);
  for (auto& row : config.IceBreakingPackList()) At("icebreakingpack", row.Id), Saves(row.ShopId, row.Discount);
  for (auto& [event, tables] : Events())
    for (auto& [table, rows] : tables)
      for (auto& row : rows) {
        At(event.c_str(), table);
        double chosen = 0;  // at least: the cheapest item in each place
        if (event == "selectable_pack" && table == "reward") {
          const auto slots =
              double(SelectablePackController::Slots(SelectablePackController::Tier(row.Number("Rank"))));
          const auto &ids = row["ItemIds"], &counts = row["ItemNums"];
          chosen = Worth(ids, counts);
          for (size_t i = 0; i < ids.size(); ++i) chosen = std::min(chosen, slots * Worth({ids[i]}, {counts.at(i)}));
        }
        Saves(row.Number("ShopId"), row.Number("Discount"), chosen);
      }
}

}  // namespace
