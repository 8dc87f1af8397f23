#pragma once
#include <map>
#include <string>
#include <string_view>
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

// Asks the server after each login in which groups the player is. They stand in the save, what each test brings along
// in the preferences.
class ABTestManager : public engine::Object {
 public:
  static ABTestManager& Instance();
  void Init();
  std::string GetConfig(std::string_view test) const;  // empty: it brings nothing
};

// Whether those who pay are offered the next step up when coins are missing.
class ABShopModel : public GlobalSystem<ABShopModel>, public IInitable {
 public:
  void Init() override;
  void Release() override {}
  bool UseNewRule();

 private:
  void OnLogin();
  ABContainer<> container_{"ab_shop_test1"};
  bool known_ = false;
};
