#pragma once
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "config/hub/meta_data.h"
#include "engine/object/object.h"

class ConfigManagerBase;
struct SegmentationGroup;

struct ConfigHubUpdatedEvent {};  // sent through the EventManager when the server's answer has been applied

// Settings that the server assigns to players by group, with one module for each feature. A module starts with the
// settings that the device has cached or, if there are none, with the built-in copy. The server's answers then update
// it.
class ConfigHubManager : public engine::Object {
 public:
  static ConfigHubManager& Instance();

  void Register(ConfigManagerBase& module);
  void Unregister(ConfigManagerBase& module);
  bool IsRegistered(const ConfigManagerBase& module) const;
  ConfigManagerBase* getModule(std::string_view id) const;  // null if not registered

  void Init();  // called once all modules are registered
  void LoadConfig(std::string_view id);
  void CheckRemoteConfig();
  void OnLoginSuccess();

  // Returns the group of each module, for analytics.
  std::vector<std::pair<std::string, std::string>> GetStatusInfo() const;
  int32_t GetGroupIdSpecified(std::string_view id);  // the group that the server assigned last; -1: none yet
  std::optional<MetaData> GetMetaDataCached(std::string_view id);
  bool CacheExist(std::string_view id, int32_t group);

  bool AutoSync = false;  // true: ask the server again after every login

  // --- for developers: modules are numbered in the order of registration, and each function returns a text to show
  std::string DebugCacheGetRemote();
  std::string DebugGroupList() const;
  std::string DebugCacheL1List(bool cacheStatus);
  std::string DebugCacheL1Get(int32_t index);
  std::string DebugCacheL1ClearAll();
  std::string DebugCacheL1Clear(int32_t index);
  std::string DebugCacheL2Get(int32_t index);
  std::string DebugCacheL2Clear(int32_t index);

 private:
  struct CacheGroup {
    MetaData meta;
    std::string json;
  };
  // The settings of a module that the device has cached, for one or more groups.
  struct CacheModule {
    std::string id;
    int32_t groupIdSpecified = 0;
    std::vector<CacheGroup> groups;
    CacheGroup* Find(int32_t group);
  };

  void loadConfig(ConfigManagerBase& module, bool log);
  void getRemoteConfig(bool all);
  void onRemoteResponse(const std::vector<SegmentationGroup>& answer, bool isRemoteSpecify);
  bool cacheUpdate(ConfigManagerBase& module, const MetaData& meta, const std::string& json, bool isRemoteSpecify);
  const CacheGroup* cacheGet(const ConfigManagerBase& module, int32_t group, bool log);
  CacheModule* cacheModuleGet(std::string_view id);
  bool cacheModuleExist(std::string_view id) const;
  void cacheModuleClear(std::string_view id, std::string_view reason);

  std::vector<ConfigManagerBase*> modules_;
  std::set<std::string, std::less<>> unregistered_;         // requested but not registered; each is logged once
  std::vector<std::unique_ptr<CacheModule>> cacheModules_;  // only those read or written in this run
};
