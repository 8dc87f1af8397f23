#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "assets/open_bundles.h"
#include "core/manager.h"
#include "engine/object/callback.h"
#include "engine/object/task.h"
#include "engine/scene/asset.h"

namespace engine {
class SpriteAtlas;
struct Sprite;
}  // namespace engine

struct AssetBundleInfo;

// How assets of one class are made of their bytes.
struct ResourceKind {
  const char* name;
  engine::DecodeAsset decode;
  bool anywhere;  // on any thread
};
template <class T>
constexpr ResourceKind kResourceKind{T::kKind, &T::Decode, engine::kDecodesAnywhere<T>};

// The one road to what content brings. An asset is named by the path of its folder and its own name; its folder is a
// bundle, which is opened when it is needed and closed a while later. Loads never throw: what is missing or damaged is
// none, with a line in the log.
class ResourcesManager : public Manager<ResourcesManager> {
 public:
  // The deep path is the part of the path below the bundle's folder.
  template <class T>
  std::shared_ptr<T> LoadResource(std::string_view path, bool cache = true, std::string_view deep_path = {}) {
    return std::static_pointer_cast<T>(Load(kResourceKind<T>, path, cache, deep_path));
  }
  // Tells exactly once; at once when the asset is there already. Reading goes on beside the game.
  template <class T>
  void LoadResourceAsync(std::string_view path, engine::Callback<void(std::shared_ptr<T>)> done, bool cache = true) {
    LoadAsync(
        kResourceKind<T>, path,
        [done = std::move(done)](std::shared_ptr<engine::Asset> asset) {
          done(std::static_pointer_cast<T>(std::move(asset)));
        },
        cache);
  }

  // Caches
  void SetBundleCacheDuration(int seconds) { bundleCacheDuration_ = seconds; }
  void SetObjectCacheDuration(int seconds) { objectCacheDuration_ = seconds; }
  void SetAlwaysCache(bool always) { alwaysCache_ = always; }
  void AddCache(std::string_view path, const ResourceKind& kind, std::shared_ptr<engine::Asset> asset);
  void TryClearCache();  // forgets what is too old
  void RemoveCacheByPath(std::string_view path);
  // Forgets an asset and lets go of its bundle. Free: the next load reads it anew even if somebody holds it.
  void ReleaseRes(std::string_view path, bool free = false);
  void ReleaseAtlas(std::string_view path, bool free = false) { ReleaseRes(path, free); }
  void Clear();
  void UnLoadAllCache();  // when memory is short: all that nobody holds
  // The file of a bundle was replaced: the next load opens the new one.
  void BundleReplaced(const std::string& bundle);

  // Bundles
  using Opened = std::function<void(std::shared_ptr<engine::Bundle>)>;
  OnMemoryAssetBundleManager& AssetBundleCache() { return bundles_; }
  // Opens a bundle after those that it needs, and adds the names of all that had to be opened.
  std::shared_ptr<engine::Bundle> LoadBundle(const std::string& bundle, std::vector<std::string>& opened,
                                             int depth = 0);
  // Releases each bundle once after a while.
  engine::Task<> UnloadAssetbundle(std::vector<std::string> bundles);
  // None: the manifest doesn't know the bundle, or its file is missing or damaged.
  void LoadAssetBundleAsync(std::string_view path, Opened opened);

  // Atlases by name, in the folders of the prefixes
  void AddAtlasPrefix(std::string prefix) { atlasPrefixList_.push_back(std::move(prefix)); }
  std::shared_ptr<engine::SpriteAtlas> LoadSpriteAtlas(std::string_view atlas);
  void LoadSpriteAtlasAsync(std::string_view atlas, engine::Callback<void(std::shared_ptr<engine::SpriteAtlas>)> done);
  std::shared_ptr<const engine::Sprite> GetSprite(std::string_view atlas, std::string_view sprite);
  void UnloadSpriteAtlas(std::string_view atlas);
  void UnloadSpriteAtlasImmediate(std::string_view atlas);

  // Atlases in two resolutions: the high one as soon as its bundle is on the device
  void UseSDAtlas(bool sd) { useSdAtlas_ = sd; }
  bool IsSdVariant() const { return useSdAtlas_; }
  std::string GetExistingSpriteAtlasPath(std::string_view atlas) const;  // empty: no atlas is called so
  std::string GetNormalSpriteAtlasPath(std::string_view atlas) const;    // its bundle
  std::shared_ptr<engine::SpriteAtlas> LoadSpriteAtlasVariant(std::string_view atlas);
  std::shared_ptr<const engine::Sprite> GetSpriteVariant(std::string_view atlas, std::string_view sprite,
                                                         bool quiet = false);
  void UnloadSpriteAtlasByName(std::string_view atlas);
  void UnloadSpriteAtlasImmediateVariant(std::string_view atlas);
  void UnloadSpriteAtlasImmediateExist(std::string_view atlas) { UnloadSpriteAtlasImmediateVariant(atlas); }
  std::vector<std::string> GetAllCachedAtlasName() const;

  // Loose files, for developers: with the settings' UseAssetBundle off, assets are read from files that lie where their
  // bundles would. A kind of assets has its own endings, tried in order; the first to register a kind wins.
  void RegisterTypeSuffix(std::string_view kind, std::vector<std::string> suffixes);
  void AddSuffix(std::string_view kind, std::string_view name, std::vector<std::string>& candidates) const;
  static std::string GetDirectoryName(std::string_view path);

  void OnAttached() override;
  void ServeEngine();  // screens, sounds and the rest of the engine read their assets here

 private:
  struct CacheObject {
    const char* kind;
    std::shared_ptr<engine::Asset> obj;
    double time;
  };
  using Loaded = std::function<void(std::shared_ptr<engine::Asset>)>;

  std::shared_ptr<engine::Asset> Load(const ResourceKind& kind, std::string_view path, bool cache,
                                      std::string_view deep_path);
  void LoadAsync(const ResourceKind& kind, std::string_view path, Loaded done, bool cache);
  void LoadFromAssetBundle(const ResourceKind& kind, std::shared_ptr<engine::Bundle> bundle, const std::string& key,
                           Loaded done, bool cache);
  std::shared_ptr<engine::Asset> Cached(const std::string& key, const ResourceKind& kind) const;
  bool Read(std::string_view kind, std::string_view key, std::string& bytes);
  static bool ReadForEngine(std::string_view kind, std::string_view address, std::string& bytes);
  static std::string CompleteForEngine(std::string_view kind, std::string_view address);

  void OpenAside(const std::string& bundle, const AssetBundleInfo& entry);
  void BundleOpened(const std::string& bundle, const AssetBundleInfo& entry, std::shared_ptr<engine::Bundle> opened);
  std::vector<std::string> AtlasCandidates(std::string_view atlas) const;

  std::vector<std::pair<std::string, std::vector<std::string>>> typeSuffixArray_;
  int bundleCacheDuration_ = 20;
  int objectCacheDuration_ = 120;
  bool alwaysCache_ = false;
  std::unordered_map<std::string, std::vector<CacheObject>> dicCacheObject_;
  OnMemoryAssetBundleManager bundles_;
  std::string deep_bundle_;  // while a load names a deep path

  std::unordered_map<std::string, std::vector<Opened>> opening_;  // who waits for the bundles under way
  // How often the file of each bundle was. What was being read meanwhile is of the old one.
  std::unordered_map<std::string, int> replaced_;

  bool useSdAtlas_ = false;
  std::vector<std::string> atlasPrefixList_{"SpriteAtlas/"};
  std::vector<std::pair<std::string, std::shared_ptr<engine::SpriteAtlas>>> loadedAtlasDict_;
};
