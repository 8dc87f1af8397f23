#pragma once
#include <map>
#include <string>
#include <string_view>
#include "config/rows/game.h"
#include "core/sub_system.h"
#include "engine/object/object.h"

// An A/B test, with a configuration for each group. The player's group is looked up once and then kept until the game
// ends, so that nothing changes while they play.
template <class T = std::string>
class ABContainer {
 public:
  explicit ABContainer(std::string key) : key_(std::move(key)) {}
  void Register(const std::string& group, T config) { configs_.emplace(group, std::move(config)); }  // the first counts
  const std::string& GetABGroup();                                                                   // "-1": no group
  T GetConfig() {  // T() if the group has none
    auto found = configs_.find(GetABGroup());
    return found == configs_.end() ? T() : found->second;
  }

 private:
  std::string key_, group_;
  std::map<std::string, T> configs_;
};
std::string ABGroupOf(std::string_view test);
template <class T>
const std::string& ABContainer<T>::GetABGroup() {
  static const std::string kNone = "-1";
  if (group_.empty()) group_ = ABGroupOf(key_);
  return group_.empty() ? kNone : group_;
}

// Asks the server after each login attempt for the player's groups in all tests. The groups are kept in the save, the
// tests' configurations in the preferences.
class ABTestManager : public engine::Object {
 public:
  static ABTestManager& Instance();
  void Init();
  std::string GetConfig(std::string_view test) const;  // empty: the test has none
};

// A test whose configurations come from the tables. The player's group is known after the login.
class ABModel {
 public:
  explicit ABModel(std::string key) : key_(std::move(key)) {}
  void InitAbContainer();  // only the first call counts
  std::string Config() { return container_.GetConfig(); }

 private:
  std::string key_;
  ABContainer<> container_{key_};
  bool initialized_ = false;
};

// A test of the boosters' pictures. At present all groups see the same ones, so GetBoostSpriteName isn't used yet.
class ABBoostTestModel : public GlobalSystem<ABBoostTestModel>, public ABModel {
 public:
  ABBoostTestModel();
  static bool ShowNewLighting() { return true; }  // the new picture of the lightning booster
  static const std::string& GetBoostSpriteName(const Game::Item& row) { return row.Icon; }
};

// A test of whether paying players who lack coins are offered the next larger pack.
class ABShopModel : public GlobalSystem<ABShopModel>, public ABModel {
 public:
  ABShopModel() : ABModel("ab_shop_test1") {}
  bool UseNewRule() { return Config() == "1"; }
};
