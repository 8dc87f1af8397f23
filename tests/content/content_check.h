#pragma once
#include <gtest/gtest.h>

#include <set>
#include <string>

#include "assets/resources.h"
#include "config/game_config_manager.h"
#include "config/locale_config_manager.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "tests/built_content.h"

// Goes through the game's own content and records everything that doesn't fit together, with its table and row.
class ContentCheck : public testing::Test {
 protected:
  void SetUp() override {
    UseBuiltContent();
    LocaleConfigManager::Instance().InitConfigs();
    Faults().clear();
    sink_ = engine::SetLogSink([](std::string_view text, bool fault) {
      if (fault) Faults().insert(std::string(text));
    });
  }
  void TearDown() override {
    engine::SetLogSink(sink_);
    std::string all;
    for (auto& fault : Faults()) all += "  " + fault + "\n";
    EXPECT_TRUE(Faults().empty()) << all;
  }

  // Names the row to which the next checks belong.
  template <class Id>
  void At(const char* table, Id id) {
    at_ = engine::Format("{0} {1}: ", table, id);
  }
  void Expect(bool right, std::string_view fault) {
    if (!right) Faults().insert(at_ + std::string(fault));
  }
  void Text(std::string_view key, bool needed = true) {
    if (key.empty())
      Expect(!needed, "has no text");
    else
      Expect(LocaleConfigManager::Instance().GetLocalString(key, "en") != key, "no text " + std::string(key));
  }
  void Picture(const std::string& atlas, const std::string& name) {
    Expect(bool(GetSpriteVariant(atlas, name, true)), "no picture " + atlas + "/" + name);
  }
  void Item(int32_t id) { Expect(bool(config.GetItem(id)), engine::Format("no item {0}", id)); }
  // Checks items that a player gets, and how many of each. Items that last for a time must come singly, because many
  // screens show only their time.
  void Items(const std::vector<int32_t>& ids, const std::vector<int32_t>& counts, bool needed = true) {
    Expect(ids.size() == counts.size(), "needs as many items as counts");
    Expect(!needed || !ids.empty(), "has no items");
    for (size_t i = 0; i < std::min(ids.size(), counts.size()); ++i) {
      Item(ids[i]);
      auto item = config.GetItem(ids[i]);
      Expect(counts[i] > 0 && (!item || !item->Infinity || counts[i] == 1),
             engine::Format("{0} of item {1}", counts[i], ids[i]));
    }
  }
  // Checks items of which one is drawn by chance.
  void Pool(const std::vector<int32_t>& ids, const std::vector<int32_t>& counts, const std::vector<int32_t>& weights,
            bool needed = false) {
    Items(ids, counts, needed);
    Weights(ids.size(), weights);
  }
  void Weights(size_t count, const std::vector<int32_t>& weights) {
    int64_t sum = 0;
    for (int32_t w : weights) sum += w;
    Expect(weights.size() == count && (!count || sum > 0), "needs a weight for each item");
  }
  void InShop(int32_t id) { Expect(bool(config.GetShopCfgById(id)), engine::Format("no shop row {0}", id)); }
  void InShop(const std::vector<int32_t>& ids) {
    for (int32_t id : ids) InShop(id);
  }
  template <class Rows, class Column>
  void Unique(const char* table, const Rows& rows, Column column) {
    std::set<std::decay_t<decltype(rows[0].*column)>> seen;
    for (auto& row : rows) {
      At(table, row.*column);
      Expect(seen.insert(row.*column).second, "exists twice");
    }
    at_ = std::string(table) + ": ";
    Expect(!rows.empty(), "has no rows");
  }

  GameConfigManager config;

 private:
  static std::set<std::string>& Faults() {
    static std::set<std::string> faults;
    return faults;
  }
  std::string at_;
  engine::LogSink sink_ = nullptr;
};
