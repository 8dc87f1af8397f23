#include "config/hub/config_hub_manager.h"

#include <algorithm>

#include "config/hub/config_hub_util.h"
#include "config/hub/config_manager_base.h"
#include "config/hub/segmentation_service.h"
#include "core/subjects.h"
#include "core/text/rijndael_manager.h"
#include "engine/data/cipher.h"
#include "engine/data/document.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/object/log.h"

using engine::Document;
using engine::Format;
using engine::Preferences;
using namespace ConfigHubUtil;

namespace {
int32_t VersionOf(const MetaData& meta) { return GetCurrentVersion(meta.VersionIOS, meta.VersionAndroid); }
int32_t LowestOf(const ConfigManagerBase& module) {
  return GetCurrentVersion(module.VersionMinIOS(), module.VersionMinAndroid());
}
}  // namespace

std::string MetaData::ToString() const {
  return Format("(ios<{0}> android<{1}> group<{2}>)", {VersionIOS, VersionAndroid, GroupId});
}

ConfigHubManager& ConfigHubManager::Instance() {
  static auto* instance = new ConfigHubManager;
  return *instance;
}

ConfigManagerBase* ConfigHubManager::getModule(std::string_view id) const {
  auto module = std::ranges::find(modules_, id, &ConfigManagerBase::Guid);
  return module == modules_.end() ? nullptr : *module;
}
bool ConfigHubManager::IsRegistered(const ConfigManagerBase& module) const { return getModule(module.Guid()); }
void ConfigHubManager::Register(ConfigManagerBase& module) {
  if (IsRegistered(module)) return E("register " + module.Guid() + " to config hub repeated.");
  modules_.push_back(&module);
}
void ConfigHubManager::Unregister(ConfigManagerBase& module) {
  if (!IsRegistered(module)) return E("unregister " + module.Guid() + " from config hub cannot be found.");
  std::erase_if(modules_, [&](auto* m) { return m->Guid() == module.Guid(); });
}

void ConfigHubManager::Init() {
  for (auto* module : modules_) loadConfig(*module, true);
  getRemoteConfig(true);
}
void ConfigHubManager::LoadConfig(std::string_view id) {
  if (auto* module = getModule(id)) return loadConfig(*module, true);
  if (unregistered_.emplace(id).second)
    engine::LogFault(Format("the config module {0} was requested, but hasn't joined the hub", {id}));
}
void ConfigHubManager::CheckRemoteConfig() { getRemoteConfig(false); }
void ConfigHubManager::OnLoginSuccess() {
  if (AutoSync) getRemoteConfig(true);
}

void ConfigHubManager::loadConfig(ConfigManagerBase& module, bool log) {
  auto* group = cacheGet(module, module.GetCacheGroupId(log), log);
  if (group)
    module.InitConfig(group->meta, group->json);
  else
    module.InitConfig({}, "");
}

// If `all` is true, asks for the settings of every module, for whatever group the server has assigned to the player.
// Otherwise asks only for pinned groups whose settings the device lacks.
void ConfigHubManager::getRemoteConfig(bool all) {
  SegmentationService::OnAnswer onAnswer{this, [this, all](bool fine, const std::vector<SegmentationGroup>& answer) {
                                           if (fine) onRemoteResponse(answer, all);
                                         }};
  if (all) {
    std::vector<std::string> ids;
    for (auto* module : modules_) ids.push_back(module->Guid());
    return Segmentation::Get().Request(ids, onAnswer);
  }
  std::vector<std::pair<std::string, int32_t>> lacking;
  for (auto* module : modules_) {
    int32_t pinned = module->GetCacheGroupId(false);
    if (pinned >= 0 && !CacheExist(module->Guid(), pinned)) lacking.emplace_back(module->Guid(), pinned);
  }
  if (!lacking.empty()) Segmentation::Get().Request(lacking, onAnswer);
}

void ConfigHubManager::onRemoteResponse(const std::vector<SegmentationGroup>& answer, bool isRemoteSpecify) {
  std::vector<ConfigManagerBase*> changed;
  Preferences::Get().InTransaction([&] {
    for (auto& group : answer) {
      if (!group.hasVersion) continue;
      auto* module = getModule(group.id);
      if (!module) {
        E("the " + group.id + " is unregister when initial from server.");
        continue;
      }
      MetaData meta{group.versionIOS, group.versionAndroid, group.group};
      if (cacheUpdate(*module, meta, group.json, isRemoteSpecify)) changed.push_back(module);
    }
  });
  for (auto* module : changed) loadConfig(*module, false);
  EventManager::Instance().Trigger(ConfigHubUpdatedEvent{});
  if (isRemoteSpecify) getRemoteConfig(false);
}

ConfigHubManager::CacheGroup* ConfigHubManager::CacheModule::Find(int32_t group) {
  auto found = std::ranges::find_if(groups, [&](auto& g) { return g.meta.GroupId == group; });
  return found == groups.end() ? nullptr : &*found;
}

bool ConfigHubManager::cacheUpdate(ConfigManagerBase& module, const MetaData& meta, const std::string& json,
                                   bool isRemoteSpecify) {
  if (json.empty() || VersionOf(meta) < LowestOf(module)) return false;
  auto* known = cacheGet(module, meta.GroupId, false);
  if (known && VersionOf(meta) < VersionOf(known->meta)) return false;

  if (!module.CanRead(json)) {  // it would replace good settings
    E("the server's settings for " + module.Guid() + " can't be read.");
    return false;
  }

  auto* entry = cacheModuleGet(module.Guid());
  if (!entry) entry = cacheModules_.emplace_back(new CacheModule{module.Guid(), 0, {}}).get();
  if (auto* group = entry->Find(meta.GroupId))
    *group = {meta, json};
  else
    entry->groups.push_back({meta, json});
  if (isRemoteSpecify) entry->groupIdSpecified = meta.GroupId;

  Document groups = Document::NewObject();
  for (auto& group : entry->groups) {
    Document versions, one;
    versions.Set("VersionIOS", group.meta.VersionIOS);
    versions.Set("VersionAndroid", group.meta.VersionAndroid);
    versions.Set("GroupId", group.meta.GroupId);
    one.Set("MetaData", std::move(versions));
    one.Set("JsonData", group.json);
    groups.Set(std::to_string(group.meta.GroupId), std::move(one));
  }
  Document text;
  text.Set("Guid", entry->id);
  text.Set("GroupIdSpecified", entry->groupIdSpecified);
  text.Set("Groups", std::move(groups));
  if (auto sealed = RijndaelManager::Instance().EncryptStringToBytes(text.ToJson()))
    Preferences::Get().SetText(GetCacheModuleKey(entry->id), engine::ToBase64(*sealed));
  L(Format("save cacheL1:[{0}] - groupIdSpecified:{1}, group:{2}",
           {entry->id, entry->groupIdSpecified, meta.ToString()}));
  return true;
}

const ConfigHubManager::CacheGroup* ConfigHubManager::cacheGet(const ConfigManagerBase& module, int32_t group,
                                                               bool log) {
  auto* entry = cacheModuleGet(module.Guid());
  auto* found = entry ? entry->Find(group < 0 ? entry->groupIdSpecified : group) : nullptr;
  if (!found) return nullptr;
  if (VersionOf(found->meta) < LowestOf(module)) {
    cacheModuleClear(module.Guid(),
                     Format("version out of date.(v{0} < v{1})", {VersionOf(found->meta), LowestOf(module)}));
    return nullptr;
  }
  if (log) L(Format("load cacheL1:[{0}] - {1}", {module.Guid(), found->meta.ToString()}));
  return found;
}

ConfigHubManager::CacheModule* ConfigHubManager::cacheModuleGet(std::string_view id) {
  for (auto& entry : cacheModules_)
    if (entry->id == id) return entry.get();
  std::string sealed;
  if (!engine::FromBase64(Preferences::Get().GetText(GetCacheModuleKey(id)), sealed)) return nullptr;
  auto json = RijndaelManager::Instance().DecryptStringFromBytes(sealed);
  Document text;
  if (!json || !Document::Parse(std::move(*json), text) || text["Groups"].GetKind() != Document::Kind::Object)
    return nullptr;  // the next answer of the server replaces it
  auto entry = std::make_unique<CacheModule>();
  entry->id = id;
  entry->groupIdSpecified = int32_t(text["GroupIdSpecified"].Integer());
  for (auto& [name, group] : text["Groups"].Members()) {
    auto& versions = group["MetaData"];
    entry->groups.push_back({{int32_t(versions["VersionIOS"].Integer()), int32_t(versions["VersionAndroid"].Integer()),
                              int32_t(versions["GroupId"].Integer())},
                             group["JsonData"].Text()});
  }
  return cacheModules_.emplace_back(std::move(entry)).get();
}
bool ConfigHubManager::cacheModuleExist(std::string_view id) const {
  return std::ranges::any_of(cacheModules_, [&](auto& entry) { return entry->id == id; }) ||
         Preferences::Get().Has(GetCacheModuleKey(id));
}
void ConfigHubManager::cacheModuleClear(std::string_view id, std::string_view reason) {
  std::erase_if(cacheModules_, [&](auto& entry) { return entry->id == id; });
  Preferences::Get().Delete(GetCacheModuleKey(id));
  L(Format("remove cacheL1:[{0}] - {1}", {id, reason}));
}

std::vector<std::pair<std::string, std::string>> ConfigHubManager::GetStatusInfo() const {
  std::vector<std::pair<std::string, std::string>> groups;
  for (auto* module : modules_)
    if (module->MetaData) groups.emplace_back(module->Guid(), std::to_string(module->MetaData->GroupId));
  return groups;
}
int32_t ConfigHubManager::GetGroupIdSpecified(std::string_view id) {
  auto* entry = cacheModuleGet(id);
  return entry ? entry->groupIdSpecified : -1;
}
std::optional<MetaData> ConfigHubManager::GetMetaDataCached(std::string_view id) {
  auto* entry = getModule(id) ? cacheModuleGet(id) : nullptr;
  auto* group = entry ? entry->Find(entry->groupIdSpecified) : nullptr;
  return group ? std::optional(group->meta) : std::nullopt;
}
bool ConfigHubManager::CacheExist(std::string_view id, int32_t group) {
  auto* entry = cacheModuleGet(id);
  return entry && entry->Find(group);
}

// --- for developers

std::string ConfigHubManager::DebugCacheGetRemote() {
  getRemoteConfig(true);
  return "ok";
}
std::string ConfigHubManager::DebugGroupList() const {
  std::string text = "Modules:\n";
  for (size_t i = 0; i < modules_.size(); ++i) {
    auto& meta = modules_[i]->MetaData;
    text += Format("{0} - [{1}]:{2}\n", {i, modules_[i]->Guid(), meta ? meta->ToString() : ""});
  }
  return text;
}
std::string ConfigHubManager::DebugCacheL1List(bool cacheStatus) {
  std::string text = "Modules:\n";
  for (size_t i = 0; i < modules_.size(); ++i) {
    auto& id = modules_[i]->Guid();
    text +=
        Format(cacheStatus ? "{0} - [{1}]:{2}\n" : "{0} - [{1}]\n", {i, id, cacheModuleExist(id) ? "cached" : "null"});
  }
  return text;
}
std::string ConfigHubManager::DebugCacheL1Get(int32_t index) {
  if (size_t(index) >= modules_.size()) return DebugCacheL1List(true);
  auto& id = modules_[size_t(index)]->Guid();
  auto* entry = cacheModuleGet(id);
  if (!entry) return "[" + id + "] - null";
  std::string text = "[" + id + "]\n";
  for (auto& group : entry->groups) text += group.meta.ToString() + " json:\n" + group.json + "\n";
  L(text);
  return DebugString(text);
}
std::string ConfigHubManager::DebugCacheL1ClearAll() {
  for (auto* module : modules_) cacheModuleClear(module->Guid(), "debug clear all");
  return "L1 all cleared";
}
std::string ConfigHubManager::DebugCacheL1Clear(int32_t index) {
  if (size_t(index) >= modules_.size()) return DebugCacheL1ClearAll();
  auto& id = modules_[size_t(index)]->Guid();
  cacheModuleClear(id, "debug clear " + std::to_string(index));
  return "[" + id + "] cleared!";
}
std::string ConfigHubManager::DebugCacheL2Get(int32_t index) {
  return size_t(index) < modules_.size() ? modules_[size_t(index)]->getCacheString() : DebugCacheL1List(false);
}
std::string ConfigHubManager::DebugCacheL2Clear(int32_t index) {
  if (size_t(index) < modules_.size()) return modules_[size_t(index)]->DebugCacheClear();
  std::string text;
  for (auto* module : modules_) text += module->DebugCacheClear() + "\n";
  return text;
}
