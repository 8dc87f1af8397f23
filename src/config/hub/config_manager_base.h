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

// A record in the save can pin the player to a group of a module. This says what to do with the record before the rows
// are read.
enum class CacheOperate : int32_t {
  None = 0,
  UseCache = 1,    // pins the current group, if none is pinned
  UpdateCache = 2  // pins the group that the server assigned last
};

// A table as its module sees it, whatever the type of its rows.
class HubTableBase {
 public:
  explicit HubTableBase(std::string_view name) : name_(name) {}
  HubTableBase(const HubTableBase&) = delete;
  virtual ~HubTableBase() = default;

 private:
  friend class ConfigManagerBase;
  // If onlyGroup is set, and the table has a column for groups, keeps only the rows of that group.
  virtual void Read(engine::JsonReader& in, const int32_t* onlyGroup) = 0;
  virtual void Keep() = 0;  // makes the rows that were read the current ones
  std::string_view name_;
};

// The base of all modules of the hub: the version and group of their settings, and the record in the save that can pin
// the player to a group for a time.
class ConfigManagerBase {
 public:
  virtual ~ConfigManagerBase() = default;
  const std::string& Guid() const { return id_; }  // "config_triplegiftpack"
  int32_t VersionMinIOS() const { return versionMinIOS_; }
  int32_t VersionMinAndroid() const { return versionMinAndroid_; }

  void Init();  // registers the module with the hub
  void Release();
  // Applies the settings of a group or, if there are none or they are damaged, the built-in ones.
  void InitConfig(const std::optional<::MetaData>& meta, const std::string& json);
  bool CanRead(const std::string& json) { return ReadTables(json, nullptr); }  // changes no rows

  int32_t GetCacheGroupId(bool log);  // the pinned group; -1: none
  int64_t GetCacheCreateTime();
  bool IsGroupIdChanged(bool log);
  std::string getCacheString();
  std::string DebugCacheClear();

  std::optional<::MetaData> MetaData;  // of the current rows; nullopt until there are any
  bool IsRemote = false;
  bool IsLoaded = false;

 protected:
  // The id and the address of the built-in copy are derived from the name of the class, such as
  // "TripleGiftPackConfigManager".
  ConfigManagerBase(std::string_view className, int32_t versionMinIOS, int32_t versionMinAndroid,
                    std::vector<HubTableBase*> tables);
  void Prepare(CacheOperate op, int64_t durationMs);  // called before the rows are read

 private:
  bool ReadTables(const std::string& json, const int32_t* onlyGroup);
  bool TryParseJsonData(const std::string& json, const int32_t* onlyGroup);
  void checkCache();
  bool HasGroup(int32_t group);  // true if the built-in rules have this group
  engine::Ref<StorageConfigHub> getCache(bool log);
  std::string clearCache(std::string_view reason);
  void processCache(CacheOperate op, int64_t durationMs);
  ::MetaData GetMetaDataDefault() const { return {versionMinIOS_, versionMinAndroid_, 0}; }
  std::string getModuleString(const ::MetaData& shown, int32_t pinned, std::string_view timeLeft);

  std::string id_, address_;
  int32_t versionMinIOS_, versionMinAndroid_;
  std::vector<HubTableBase*> tables_;
  size_t rowsHash_ = 0;  // of the text that the current rows come from
  std::vector<int32_t> builtInGroups_;
};
