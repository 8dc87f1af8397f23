#pragma once
#include <map>
#include <string>
#include <string_view>
#include "config/rows/game.h"
#include "core/sub_system.h"
#include "engine/object/object.h"

// One test: what each of its groups gets. The player's group is looked up once and then stays for the run, so that
// nothing changes under his eyes.
template <class T = std::string>
class ABContainer {
 public:
  explicit ABContainer(std::string key) : key_(std::move(key)) {}
  void Register(const std::string& group, T config) { configs_.emplace(group, std::move(config)); }  // the first counts
  const std::string& GetABGroup();                                                                   // "-1": in none
  T GetConfig() {  // nothing, when his group has none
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

// Asks the server after each attempt to log in, in which groups the player is. They stand in the save, what each test
// brings along in the preferences.
class ABTestManager : public engine::Object {
 public:
  static ABTestManager& Instance();
  void Init();
  std::string GetConfig(std::string_view test) const;  // empty: it brings nothing
};

// What the tables give each group of a test. The player's group is known once the login is over.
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

// How boosters look. No group sees another picture today, so nobody asks for its name yet.
class ABBoostTestModel : public GlobalSystem<ABBoostTestModel>, public ABModel {
 public:
  ABBoostTestModel();
  static bool ShowNewLighting() { return true; }  // the lightning and whatever stands for it
  static const std::string& GetBoostSpriteName(const Game::Item& row) { return row.Icon; }
};

// Whether those who pay are offered the next step up when coins are missing.
class ABShopModel : public GlobalSystem<ABShopModel>, public ABModel {
 public:
  ABShopModel() : ABModel("ab_shop_test1") {}
  bool UseNewRule() { return Config() == "1"; }
};
