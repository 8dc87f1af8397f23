#include "assets/resources_manager.h"

#include <algorithm>

#include "assets/asset_config.h"
#include "assets/file_paths.h"
#include "assets/reading_thread.h"
#include "assets/version_info.h"
#include "assets/version_manager.h"
#include "engine/data/text.h"
#include "engine/draw/texture_use.h"
#include "engine/files/bundle.h"
#include "engine/files/files.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"

using namespace engine;

namespace {

constexpr int MAX_DEPENDENCY_DEEP = 6;

std::string KeyOf(std::string_view path) { return FilePathTools::NormalizePath(LowerAscii(path)); }
std::string BundleOf(std::string_view key) { return std::string(FilePathTools::GetDirectoryName(key)).append(".ab"); }

AssetBundleInfo EntryOf(const std::string& bundle) {
  auto* entry = LocalManifest()->Find(bundle);
  return entry ? *entry : AssetBundleInfo();
}

}  // namespace

void ResourcesManager::OnAttached() {
  auto& config = AssetConfigController::Instance();
  config.UseAssetBundle = true;
  SetBundleSecret(config.EnhancedEncryptionSecret);
  typeSuffixArray_ = {
      {"texture", {".png", ".jpg"}}, {"sound", {".mp3", ".wav"}}, {"text", {".txt", ".json", ".xml", ".bytes"}}};
  for (const char* own : {"template", "atlas", "font", "animator", "skeleton", "solid"})
    RegisterTypeSuffix(own, {std::string(".").append(own)});
  ServeEngine();
}
void ResourcesManager::ServeEngine() { SetAssetReader(&ReadForEngine, &CompleteForEngine); }

// --- loose files

void ResourcesManager::RegisterTypeSuffix(std::string_view kind, std::vector<std::string> suffixes) {
  for (auto& [known, all] : typeSuffixArray_)
    if (known == kind) return;
  typeSuffixArray_.emplace_back(kind, std::move(suffixes));
}
void ResourcesManager::AddSuffix(std::string_view kind, std::string_view name,
                                 std::vector<std::string>& candidates) const {
  for (auto& [known, suffixes] : typeSuffixArray_)
    if (known == kind)
      for (auto& suffix : suffixes) candidates.push_back(std::string(name) + suffix);
}
std::string ResourcesManager::GetDirectoryName(std::string_view path) {
  return std::string(FilePathTools::GetDirectoryName(path));
}

// --- the cache of loaded assets

std::shared_ptr<engine::Asset> ResourcesManager::Cached(const std::string& key, const ResourceKind& kind) const {
  auto at = dicCacheObject_.find(key);
  if (at != dicCacheObject_.end())
    for (auto& object : at->second)
      if (std::string_view(object.kind) == kind.name) return object.obj;
  return nullptr;
}
void ResourcesManager::AddCache(std::string_view path, const ResourceKind& kind, std::shared_ptr<engine::Asset> asset) {
  auto& objects = dicCacheObject_[KeyOf(path)];
  std::erase_if(objects, [&](auto& o) { return std::string_view(o.kind) == kind.name; });
  objects.push_back({kind.name, std::move(asset), Time().now});
}
void ResourcesManager::TryClearCache() {
  double oldest = Time().now - objectCacheDuration_;
  for (auto at = dicCacheObject_.begin(); at != dicCacheObject_.end();) {
    std::erase_if(at->second, [&](auto& object) { return object.time < oldest; });
    at = at->second.empty() ? dicCacheObject_.erase(at) : std::next(at);
  }
  // Atlases are large. Free those of closed screens, because a level needs the memory.
  std::erase_if(loadedAtlasDict_, [](auto& atlas) { return atlas.second.use_count() == 1; });
}
void ResourcesManager::RemoveCacheByPath(std::string_view path) { dicCacheObject_.erase(KeyOf(path)); }
void ResourcesManager::ReleaseRes(std::string_view path, bool free) {
  std::string key = KeyOf(path);
  if (!dicCacheObject_.erase(key)) return;
  if (free) ForgetAsset(key);
  bundles_.Unload(BundleOf(key));
}
void ResourcesManager::Clear() {
  dicCacheObject_.clear();
  loadedAtlasDict_.clear();
  bundles_.Clear();
}
void ResourcesManager::UnLoadAllCache() {
  ForgetTemplates();        // templates keep their atlases in memory
  dicCacheObject_.clear();  // assets in use are found again without it
  TryClearCache();
}
void ResourcesManager::BundleReplaced(const std::string& bundle) {
  ++replaced_[bundle];
  bundles_.Unload(bundle, true);
  std::string folder = bundle.substr(0, bundle.rfind(".ab"));
  std::erase_if(dicCacheObject_, [&](auto& cached) { return cached.first.starts_with(folder + "/"); });
  std::erase_if(loadedAtlasDict_, [&](auto& atlas) { return LowerAscii(atlas.first).starts_with(folder + "/"); });
  ForgetAssets(folder);
  ForgetTemplates();  // otherwise new screens would use old parts
}

// --- synchronous loading

std::shared_ptr<engine::Asset> ResourcesManager::Load(const ResourceKind& kind, std::string_view path, bool cache,
                                                      std::string_view deepPath) {
  std::string key = KeyOf(path);
  if (auto known = Cached(key, kind)) return known;
  if (!alwaysCache_) TryClearCache();
  deepBundle_.clear();
  if (!deepPath.empty()) {
    auto at = key.find(KeyOf(deepPath));
    if (at == key.npos || at == 0) return Log(Format("{0} isn't below {1}", deepPath, path)), nullptr;
    deepBundle_ = key.substr(0, at - 1) + ".ab";
  }
  std::string bundle = deepBundle_.empty() ? BundleOf(key) : deepBundle_;
  auto asset = LoadAsset(kind.name, key, kind.decode);
  deepBundle_.clear();
  if (!asset && !bundles_.CheckAssetBundleExists(bundle)) Log("Asset not found at path:" + key);
  if (cache) AddCache(key, kind, asset);
  return asset;
}

bool ResourcesManager::Read(std::string_view kind, std::string_view key, std::string& bytes) {
  if (!AssetConfigController::Instance().UseAssetBundle) {
    std::vector<std::string> files;
    AddSuffix(kind, key, files);
    return SafeRelativePath(key) && std::any_of(files.begin(), files.end(), [&](auto& file) {
             return ReadFile(FilePathTools::GetBundleLoadPath(file), bytes) == FileResult::Done;
           });
  }
  std::string name = deepBundle_.empty() ? BundleOf(key) : std::exchange(deepBundle_, {});
  std::vector<std::string> opened;
  auto bundle = LoadBundle(name, opened);
  if (!opened.empty() && !alwaysCache_) UnloadAssetbundle(std::move(opened)).Detach();
  return bundle && bundle->Read(FilePathTools::GetFileName(key), kind, bytes);
}
bool ResourcesManager::ReadForEngine(std::string_view kind, std::string_view address, std::string& bytes) {
  if (Textures().bytes > TextureUse::kPlenty) {
    Instance().dicCacheObject_.clear();  // assets in use are found again without it
    Instance().TryClearCache();
  }
  return Instance().Read(kind, KeyOf(address), bytes);
}

std::shared_ptr<Bundle> ResourcesManager::LoadBundle(const std::string& name, std::vector<std::string>& opened,
                                                     int depth) {
  if (depth > MAX_DEPENDENCY_DEEP) {
    Log(Format(
        "ResourcesManager.LoadBundle, path = {0}, dependency stack reach max count({1}, check if its a bad bundle "
        "strategy or a dead code cycle!)",
        name, MAX_DEPENDENCY_DEEP));
    return nullptr;
  }
  auto bundle = bundles_.GetAssetBundle(name);
  AssetBundleInfo entry = EntryOf(name);
  if (!bundle) {
    if (SafeRelativePath(name)) bundle = Bundle::Open(FilePathTools::GetBundleLoadPath(name));
    if (!bundle) return VersionManager::DropIfDamaged(entry), nullptr;
    opened.push_back(name);
    if (entry.AssetBundleName.empty()) entry.AssetBundleName = name;
    bundles_.AddAssetBundle(bundle, entry);
  }
  for (auto& needed : entry.DependenciesBundleNames)
    if (std::find(opened.begin(), opened.end(), needed) == opened.end()) LoadBundle(needed, opened, depth + 1);
  return bundle;
}
Task<> ResourcesManager::UnloadAssetbundle(std::vector<std::string> names) {
  co_await Seconds{double(bundleCacheDuration_)};
  for (auto& name : names) bundles_.Unload(name);
}

// --- asynchronous loading

void ResourcesManager::LoadAsync(const ResourceKind& kind, std::string_view path, Loaded done, bool cache) {
  std::string key = KeyOf(path);
  auto known = Cached(key, kind);
  if (!known && (known = FindLoadedAsset(kind.name, key)) && cache) AddCache(key, kind, known);
  if (known) return done(std::move(known));
  if (!alwaysCache_) TryClearCache();
  if (!AssetConfigController::Instance().UseAssetBundle) return done(Load(kind, path, cache, {}));
  std::string name = BundleOf(key);
  if (auto bundle = bundles_.GetAssetBundle(name))
    return LoadFromAssetBundle(kind, bundle, key, std::move(done), cache);
  LoadAssetBundleAsync(name, [this, kind, key, done = std::move(done), cache](std::shared_ptr<Bundle> bundle) {
    LoadFromAssetBundle(kind, std::move(bundle), key, done, cache);
  });
}

void ResourcesManager::LoadFromAssetBundle(const ResourceKind& kind, std::shared_ptr<Bundle> bundle,
                                           const std::string& key, Loaded done, bool cache) {
  if (!bundle) {
    Log("LoadFromAssetBundle error: null, bundle = null");
    return done(nullptr);
  }
  struct Reading {
    std::string bytes;
    bool read = false;
    std::shared_ptr<engine::Asset> asset;
  };
  auto reading = std::make_shared<Reading>();
  RunOnReadThread(
      [reading, bundle, kind, key] {
        reading->read = bundle->Read(FilePathTools::GetFileName(key), kind.name, reading->bytes);
        if (reading->read && kind.anywhere) reading->asset = kind.decode(std::move(reading->bytes), key);
      },
      [self = Ref<ResourcesManager>(this), reading, kind, key, done = std::move(done), cache,
       replaced = replaced_[BundleOf(key)]] {
        if (!self) return;
        if (replaced != self->replaced_[BundleOf(key)]) return self->LoadAsync(kind, key, done, cache);
        if (reading->read && !kind.anywhere)
          Guarded("reading " + key, [&] { reading->asset = kind.decode(std::move(reading->bytes), key); });
        if (reading->asset)
          reading->asset = KeepAsset(kind.name, key, std::move(reading->asset));
        else
          reading->read ? LogFault(Format("damaged {0} at {1}", kind.name, key))
                        : Log(Format("no {0} at {1}", kind.name, key));
        if (cache) self->AddCache(key, kind, reading->asset);
        done(reading->asset);
      });
}

// One thread opens all files in the order of the requests, so the dependencies of a bundle are open before it.
void ResourcesManager::LoadAssetBundleAsync(std::string_view path, Opened opened) {
  std::string name = KeyOf(path);
  if (auto at = opening_.find(name); at != opening_.end()) return at->second.push_back(std::move(opened));
  AssetBundleInfo entry = EntryOf(name);
  if (entry.AssetBundleName.empty()) {
    Log("### abInfo Error: ###" + name);
    return opened(nullptr);
  }
  opening_[name].push_back(std::move(opened));
  OpenAside(name, entry);
}
void ResourcesManager::OpenAside(const std::string& name, const AssetBundleInfo& entry) {
  for (auto& needed : entry.DependenciesBundleNames) {
    if (bundles_.GetAssetBundle(needed) || opening_.contains(needed)) continue;
    AssetBundleInfo inner = EntryOf(needed);
    if (inner.AssetBundleName.empty()) continue;
    opening_[needed];
    OpenAside(needed, inner);
  }
  struct Opening {
    std::shared_ptr<Bundle> bundle;
  };
  auto opening = std::make_shared<Opening>();
  std::string file =
      SafeRelativePath(entry.AssetBundleName) ? FilePathTools::GetBundleLoadPath(entry.AssetBundleName) : std::string();
  RunOnReadThread([opening, file] { opening->bundle = Bundle::Open(file); },
                  [self = Ref<ResourcesManager>(this), opening, name, entry, replaced = replaced_[name]] {
                    if (!self) return;
                    if (replaced != self->replaced_[name]) return self->OpenAside(name, entry);
                    self->BundleOpened(name, entry, std::move(opening->bundle));
                  });
}
void ResourcesManager::BundleOpened(const std::string& name, const AssetBundleInfo& entry,
                                    std::shared_ptr<Bundle> bundle) {
  // A synchronous load may have opened it in the meantime.
  if (auto open = bundles_.GetAssetBundle(entry.AssetBundleName))
    bundle = open;
  else
    bundles_.AddAssetBundle(bundle, entry);
  if (!bundle) {
    Log("### Cant load AB : " + name + " ###");
    VersionManager::DropIfDamaged(entry);
  }
  auto waiting = std::move(opening_[name]);
  opening_.erase(name);
  for (auto& opened : waiting) Guarded("a bundle's arrival", [&] { opened(bundle); });
}
