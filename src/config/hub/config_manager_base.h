#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>
#include "config/hub/meta_data.h"
#include "engine/object/object.h"

struct StorageConfigHub;
namespace engine {
class JsonReader;
}

// What a look at a module's rows does first with the record that pins the player to one of its groups.
enum class CacheOperate : int32_t {
  None = 0,
  UseCache = 1,    // pins the current group, if none is pinned
  UpdateCache = 2  // pins the group that the server named last
};

// A table as its module reads it.
class HubTableBase {
 public:
  explicit HubTableBase(std::string_view name) : name_(name) {}
  HubTableBase(const HubTableBase&) = delete;
  virtual ~HubTableBase() = default;

 private:
  friend class ConfigManagerBase;
  // With a group, only its rows, if the table names groups.
  virtual void Read(engine::JsonReader& in, const int32_t* onlyGroup) = 0;
  virtual void Keep() = 0;  // what was read, as the module's rows from now on
  std::string_view name_;
};

// What all modules of the hub share: their settings' versions and group, and the record in the save that can pin the
// player to a group for a time.
class ConfigManagerBase {
 public:
  virtual ~ConfigManagerBase() = default;
  const std::string& Guid() const { return id_; }  // "config_triplegiftpack"
  int32_t VersionMinIOS() const { return versionMinIOS_; }
  int32_t VersionMinAndroid() const { return versionMinAndroid_; }

  void Init();  // joins the hub
  void Release();
  // Takes the settings of a group, or without them those that came with the game.
  void InitConfig(const std::optional<::MetaData>& meta, const std::string& json);
  bool CanRead(const std::string& json) { return ReadTables(json, nullptr); }  // changes no rows

  int32_t GetCacheGroupId(bool log);  // the pinned group; -1: none
  int64_t GetCacheCreateTime();
  bool IsGroupIdChanged(bool log);
  std::string getCacheString();
  std::string DebugCacheClear();

  std::optional<::MetaData> MetaData;  // of the rows; none until there are any
  bool IsRemote = false;
  bool IsLoaded = false;

 protected:
  // The id and the address of the built-in copy follow from the class's name, "TripleGiftPackConfigManager".
  ConfigManagerBase(std::string_view className, int32_t versionMinIOS, int32_t versionMinAndroid,
                    std::vector<HubTableBase*> tables);
  void Prepare(CacheOperate op, int64_t durationMs);  // before any look at the rows

 private:
  bool ReadTables(const std::string& json, const int32_t* onlyGroup);
  bool TryParseJsonData(const std::string& json, const int32_t* onlyGroup);
  void checkCache();
  bool HasGroup(int32_t group);  // the built-in rules know it
  engine::Ref<StorageConfigHub> getCache(bool log);
  std::string clearCache(std::string_view reason);
  void processCache(CacheOperate op, int64_t durationMs);
  ::MetaData GetMetaDataDefault() const { return {versionMinIOS_, versionMinAndroid_, 0}; }
  std::string getModuleString(const ::MetaData& shown, int32_t pinned, std::string_view timeLeft);

  std::string id_, address_;
  int32_t versionMinIOS_, versionMinAndroid_;
  std::vector<HubTableBase*> tables_;
  size_t kept_ = 0;  // the digest of the text that their rows come from
  std::vector<int32_t> builtInGroups_;
};
