#include "config/hub/config_manager_base.h"

#include <algorithm>
#include <stdexcept>

#include "config/hub/config_hub_manager.h"
#include "config/hub/config_hub_util.h"
#include "engine/data/document.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "engine/scene/asset.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

using engine::Format;
using namespace ConfigHubUtil;

namespace {
constexpr std::string_view kClassEnd = "ConfigManager";

std::string ReadBuiltInCopy(const std::string& address) {
  std::string text;
  if (!engine::ReadAssetBytes("text", address, text) || text.empty()) E("Load " + address + " error!");
  return text;
}
}  // namespace

ConfigManagerBase::ConfigManagerBase(std::string_view className, int32_t versionMinIOS, int32_t versionMinAndroid,
                                     std::vector<HubTableBase*> tables)
    : versionMinIOS_(versionMinIOS), versionMinAndroid_(versionMinAndroid), tables_(std::move(tables)) {
  if (className.ends_with(kClassEnd)) className.remove_suffix(kClassEnd.size());
  std::string name = engine::LowerAscii(className);
  id_ = "config_" + name;
  address_ = "Configs/UserGroup/" + name;
}

void ConfigManagerBase::Init() {
  auto& hub = ConfigHubManager::Instance();
  if (!hub.IsRegistered(*this)) hub.Register(*this);
  checkCache();
}
void ConfigManagerBase::Release() {
  auto& hub = ConfigHubManager::Instance();
  if (hub.IsRegistered(*this)) hub.Unregister(*this);
}

void ConfigManagerBase::InitConfig(const std::optional<::MetaData>& meta, const std::string& json) {
  auto taken = meta;
  IsRemote = true;
  if (!meta || !TryParseJsonData(json, nullptr)) {
    auto pinned = getCache(true);
    taken = pinned ? ::MetaData{pinned->versionIOS, pinned->versionAndroid, pinned->userGroup} : GetMetaDataDefault();
    std::string text = ReadBuiltInCopy(address_);
    if (text.empty() || !TryParseJsonData(text, &taken->GroupId)) return;
    IsRemote = false;
  }
  MetaData = taken;
  IsLoaded = true;
  L("InitConfig:" + getModuleString(*MetaData, GetCacheGroupId(false), ""));
}

// Replaces either all tables or none, because rows of two versions would contradict each other.
bool ConfigManagerBase::TryParseJsonData(const std::string& json, const int32_t* onlyGroup) {
  // Skip settings that are in use already: every login brings the same ones again, and each copy would stay in memory
  // for the whole run.
  const size_t text = std::hash<std::string>()(onlyGroup ? json + std::to_string(*onlyGroup) : json);
  if (text == rowsHash_) return true;
  if (!ReadTables(json, onlyGroup)) return false;
  for (auto* table : tables_) table->Keep();
  rowsHash_ = text;
  return true;
}
bool ConfigManagerBase::ReadTables(const std::string& json, const int32_t* onlyGroup) {
  engine::JsonReader in(json);
  std::string_view key;
  size_t read = 0;
  if (json.empty()) return false;
  in.BeginObject();
  while (in.NextMember(key)) {
    auto table = std::ranges::find_if(tables_, [&](auto* t) { return engine::EqualNoCase(t->name_, key); });
    if (table == tables_.end()) {
      in.Skip();
      continue;
    }
    (*table)->Read(in, onlyGroup);
    ++read;
  }
  if (!in.Error().empty()) E("Error when parse json:" + in.Error());
  return in.Error().empty() && read == tables_.size();
}

void ConfigManagerBase::Prepare(CacheOperate op, int64_t durationMs) {
  if (!IsLoaded) ConfigHubManager::Instance().LoadConfig(id_);
  processCache(op, durationMs);
}

// Unpins a group that neither the device nor the built-in rules know, because it would leave the player without
// settings.
void ConfigManagerBase::checkCache() {
  auto pinned = getCache(false);
  if (!pinned || ConfigHubManager::Instance().CacheExist(id_, pinned->userGroup) || HasGroup(pinned->userGroup)) return;
  clearCache(Format("the group({0}) is not available, remove it.", {*pinned->userGroup}));
}

bool ConfigManagerBase::HasGroup(int32_t group) {
  engine::Document copy;
  if (builtInGroups_.empty() && engine::Document::Parse(ReadBuiltInCopy(address_), copy))
    for (auto& rule : copy["rules"].Items()) builtInGroups_.push_back(int32_t(rule["GroupId"].Integer()));
  return std::ranges::count(builtInGroups_, group) > 0;
}

engine::Ref<StorageConfigHub> ConfigManagerBase::getCache(bool log) {
  auto pinned = GetStorage<StorageCommon>().configHub.Get(id_);
  if (!pinned) return nullptr;
  int32_t version = GetCurrentVersion(pinned->versionIOS, pinned->versionAndroid);
  int32_t lowest = GetCurrentVersion(versionMinIOS_, versionMinAndroid_);
  if (version < lowest) {
    clearCache(Format("version out of date, remove it.(v{0} < v{1})", {version, lowest}));
    return nullptr;
  }
  if (pinned->duration >= 1 && pinned->createTime + pinned->duration < engine::Platform::Get().NowMs()) {
    clearCache("version out of time, remove it.");
    return nullptr;
  }
  if (log) L("load cacheL2:" + getCacheString());
  return pinned;
}

std::string ConfigManagerBase::clearCache(std::string_view reason) {
  auto& pinned = GetStorage<StorageCommon>().configHub;
  if (!pinned.ContainsKey(id_)) return "the cacheL2 of " + id_ + " is not exist";
  pinned.Remove(id_);
  std::string text = Format("remove cacheL2:[{0}] - {1}", {id_, reason});
  L(text);
  return text;
}

void ConfigManagerBase::processCache(CacheOperate op, int64_t durationMs) {
  auto& hub = ConfigHubManager::Instance();
  bool pinned = bool(getCache(false));
  std::optional<::MetaData> meta;
  switch (op) {
    case CacheOperate::None:
      return;
    case CacheOperate::UseCache:
      if (durationMs == 0 || pinned) return;
      meta = MetaData;
      break;
    case CacheOperate::UpdateCache:
      if (pinned) clearCache("remove cache when update it manually.");
      if (durationMs == 0) return;
      meta = hub.GetMetaDataCached(id_);
      if (!meta) meta = GetMetaDataDefault();
      break;
    default:
      throw std::out_of_range("op");
  }
  if (!meta) return;  // never loaded, so there is no group to pin
  auto record = engine::New<StorageConfigHub>();
  record->module = id_;
  record->versionIOS = meta->VersionIOS;
  record->versionAndroid = meta->VersionAndroid;
  record->userGroup = meta->GroupId;
  record->createTime = engine::Platform::Get().NowMs();
  record->duration = durationMs;
  GetStorage<StorageCommon>().configHub.Set(id_, std::move(record));
  L("save cacheL2:" + getCacheString());
  if (op == CacheOperate::UpdateCache) hub.LoadConfig(id_);
}

int32_t ConfigManagerBase::GetCacheGroupId(bool log) {
  auto pinned = getCache(log);
  return pinned ? int32_t(pinned->userGroup) : -1;
}
int64_t ConfigManagerBase::GetCacheCreateTime() {
  auto pinned = getCache(false);
  return pinned ? int64_t(pinned->createTime) : -1;
}
bool ConfigManagerBase::IsGroupIdChanged(bool log) {
  int32_t pinned = GetCacheGroupId(false), named = ConfigHubManager::Instance().GetGroupIdSpecified(id_);
  if (pinned < 0 || named < 0) return false;
  if (log) L(Format("IsGroupIdChanged:groupIdCached({0})/groupIdRemote({1})", {pinned, named}));
  return pinned != named;
}

std::string ConfigManagerBase::getModuleString(const ::MetaData& shown, int32_t pinned, std::string_view timeLeft) {
  return Format("[{0} - version<i({1})/a({2})> group<current({3})/remote({4})/cache({5})>{6}]",
                {id_, shown.VersionIOS, shown.VersionAndroid, MetaData ? MetaData->GroupId : -1,
                 ConfigHubManager::Instance().GetGroupIdSpecified(id_), pinned, timeLeft});
}
std::string ConfigManagerBase::getCacheString() {
  auto pinned = getCache(false);
  if (!pinned) return "cache:[null]";
  int64_t left = engine::Platform::Get().NowMs() - pinned->createTime - pinned->duration;
  std::string time = pinned->duration < 0 ? "permanent" : std::to_string(left);
  return "cache:" + getModuleString({pinned->versionIOS, pinned->versionAndroid, pinned->userGroup}, pinned->userGroup,
                                    " left<" + time + ">");
}
std::string ConfigManagerBase::DebugCacheClear() { return clearCache("from debug"); }
