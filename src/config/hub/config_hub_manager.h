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

struct ConfigHubUpdatedEvent {};  // over the EventManager: an answer of the server has been taken

// The settings that the server gives each player by group. Every feature has a module here. It starts from what the
// device has kept, or from the copy that came with the game, and follows the server's answers.
class ConfigHubManager : public engine::Object {
 public:
  static ConfigHubManager& Instance();

  void Register(ConfigManagerBase& module);
  void Unregister(ConfigManagerBase& module);
  bool IsRegistered(const ConfigManagerBase& module) const;
  ConfigManagerBase* getModule(std::string_view id) const;  // none: not registered

  void Init();  // once all modules are registered
  void LoadConfig(std::string_view id);
  void CheckRemoteConfig();
  void OnLoginSuccess();

  // Each module's group, as the analytics send it.
  std::vector<std::pair<std::string, std::string>> GetStatusInfo() const;
  int32_t GetGroupIdSpecified(std::string_view id);  // the group that the server named last; -1: it never did
  std::optional<MetaData> GetMetaDataCached(std::string_view id);
  bool CacheExist(std::string_view id, int32_t group);

  bool AutoSync = false;  // every login asks the server again

  // --- for developers: modules go by their place in the order of registration, and each answers what to show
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
  // All groups of a module that were ever received.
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
  std::set<std::string, std::less<>> strangers_;            // asked without having joined: told once each
  std::vector<std::unique_ptr<CacheModule>> cacheModules_;  // those read or written in this run
};
