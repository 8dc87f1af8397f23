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

// How assets of one class are decoded.
struct ResourceKind {
  const char* name;
  engine::DecodeAsset decode;
  bool anywhere;  // may be decoded on any thread
};
template <class T>
constexpr ResourceKind kResourceKind{T::kKind, &T::Decode, engine::kDecodesAnywhere<T>};

// Loads all assets of the game's content. An asset is named by the path of its folder and its own name. Its folder is a
// bundle, which is opened when needed and closed some time later. Loading never throws: if an asset is missing or
// damaged, it returns null and logs that.
class ResourcesManager : public Manager<ResourcesManager> {
 public:
  // deepPath: the part of the path below the bundle's folder.
  template <class T>
  std::shared_ptr<T> LoadResource(std::string_view path, bool cache = true, std::string_view deepPath = {}) {
    return std::static_pointer_cast<T>(Load(kResourceKind<T>, path, cache, deepPath));
  }
  // Calls `done` exactly once, immediately if the asset is already loaded. Reads files on another thread.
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
  void TryClearCache();  // removes old entries and unused atlases
  void RemoveCacheByPath(std::string_view path);
  // Removes an asset from the cache and releases its bundle. `free`: the next load reads it again, even if it is still
  // in use.
  void ReleaseRes(std::string_view path, bool free = false);
  void ReleaseAtlas(std::string_view path, bool free = false) { ReleaseRes(path, free); }
  void Clear();
  void UnLoadAllCache();  // when memory is low: frees everything that isn't in use
  // Call this after a bundle's file was replaced, so that the next load opens the new one.
  void BundleReplaced(const std::string& bundle);

  // Bundles
  using Opened = std::function<void(std::shared_ptr<engine::Bundle>)>;
  OnMemoryAssetBundleManager& AssetBundleCache() { return bundles_; }
  // Opens a bundle and those that it depends on. Adds the names of all that had to be opened to `opened`.
  std::shared_ptr<engine::Bundle> LoadBundle(const std::string& bundle, std::vector<std::string>& opened,
                                             int depth = 0);
  // Releases each of these bundles once, after the cache duration.
  engine::Task<> UnloadAssetbundle(std::vector<std::string> bundles);
  // `opened` gets null if the manifest doesn't know the bundle, or if its file is missing or damaged.
  void LoadAssetBundleAsync(std::string_view path, Opened opened);

  // Atlases by name, searched in the folders given by AddAtlasPrefix
  void AddAtlasPrefix(std::string prefix) { atlasPrefixList_.push_back(std::move(prefix)); }
  std::shared_ptr<engine::SpriteAtlas> LoadSpriteAtlas(std::string_view atlas);
  void LoadSpriteAtlasAsync(std::string_view atlas, engine::Callback<void(std::shared_ptr<engine::SpriteAtlas>)> done);
  std::shared_ptr<const engine::Sprite> GetSprite(std::string_view atlas, std::string_view sprite);
  void UnloadSpriteAtlas(std::string_view atlas);
  void UnloadSpriteAtlasImmediate(std::string_view atlas);

  // Atlases in two resolutions: uses the wanted one as soon as its bundle is on the device, until then the other one
  void UseSDAtlas(bool sd) { useSdAtlas_ = sd; }
  bool IsSdVariant() const { return useSdAtlas_; }
  // Returns the bundle of an atlas that is used instead of this one, or an empty text if this one is used.
  std::string ShownInPlaceOf(std::string_view bundle) const;
  std::string GetExistingSpriteAtlasPath(std::string_view atlas) const;  // empty: unknown atlas
  std::string GetNormalSpriteAtlasPath(std::string_view atlas) const;    // its bundle in the wanted resolution
  std::shared_ptr<engine::SpriteAtlas> LoadSpriteAtlasVariant(std::string_view atlas);
  std::shared_ptr<const engine::Sprite> GetSpriteVariant(std::string_view atlas, std::string_view sprite,
                                                         bool quiet = false);
  void UnloadSpriteAtlasByName(std::string_view atlas);
  void UnloadSpriteAtlasImmediateVariant(std::string_view atlas);
  void UnloadSpriteAtlasImmediateExist(std::string_view atlas) { UnloadSpriteAtlasImmediateVariant(atlas); }
  std::vector<std::string> GetAllCachedAtlasName() const;

  // Loose files, for tests: while AssetConfigController::UseAssetBundle is false, assets are read from single files in
  // the place of their bundles. The game itself always sets it to true. Each type of asset has its own file extensions,
  // which are tried in order. Only the first registration of a type counts.
  void RegisterTypeSuffix(std::string_view kind, std::vector<std::string> suffixes);
  void AddSuffix(std::string_view kind, std::string_view name, std::vector<std::string>& candidates) const;
  static std::string GetDirectoryName(std::string_view path);

  void OnAttached() override;
  void ServeEngine();  // makes the engine load its assets, such as screens and sounds, through this class

 private:
  struct CacheObject {
    const char* kind;
    std::shared_ptr<engine::Asset> obj;
    double time;
  };
  using Loaded = std::function<void(std::shared_ptr<engine::Asset>)>;

  std::shared_ptr<engine::Asset> Load(const ResourceKind& kind, std::string_view path, bool cache,
                                      std::string_view deepPath);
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
  std::string deepBundle_;  // set while loading with a deep path

  std::unordered_map<std::string, std::vector<Opened>> opening_;  // callbacks waiting for bundles under way
  // How often each bundle's file has been replaced. A read that began before a replacement has read the old file.
  std::unordered_map<std::string, int> replaced_;

  bool useSdAtlas_ = false;
  std::vector<std::string> atlasPrefixList_{"SpriteAtlas/"};
  std::vector<std::pair<std::string, std::shared_ptr<engine::SpriteAtlas>>> loadedAtlasDict_;
};
