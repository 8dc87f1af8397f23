// The part of ResourcesManager that finds pictures by the names of their atlas and their own.
#include "assets/file_paths.h"
#include "assets/resources.h"
#include "core/settings/atlas_config.h"
#include "engine/data/text.h"
#include "engine/draw/texture.h"
#include "engine/object/log.h"

using namespace engine;

namespace {

// Returns the file name of the bundle for the folder of ".../Name".
std::string BundleOf(std::string_view path) { return LowerAscii(FilePathTools::GetDirectoryName(path)) + ".ab"; }
// Paths are compared exactly, case included. This is a template so that const methods can search
// the list, too.
template <class Dict>
auto FindIn(Dict& atlases, std::string_view path) {
  return std::find_if(atlases.begin(), atlases.end(), [&](auto& known) { return known.first == path; });
}

}  // namespace

// The order of the prefixes is the order of the search. With the prefix "SpriteAtlas/", the atlas
// "Icons" becomes "SpriteAtlas/Icons", or "SpriteAtlas/Icons.SD" while useSdAtlas_ is set.
std::vector<std::string> ResourcesManager::AtlasCandidates(std::string_view atlas) const {
  std::vector<std::string> candidates;
  for (auto& prefix : atlasPrefixList_)
    candidates.push_back(Format("{0}{1}{2}", prefix, atlas, useSdAtlas_ ? ".SD" : ""));
  return candidates;
}
std::shared_ptr<SpriteAtlas> ResourcesManager::LoadSpriteAtlas(std::string_view atlas) {
  for (auto& path : AtlasCandidates(atlas)) {
    if (auto known = FindIn(loadedAtlasDict_, path); known != loadedAtlasDict_.end()) return known->second;
    if (auto loaded = LoadResource<SpriteAtlas>(path)) return loadedAtlasDict_.emplace_back(path, loaded).second;
  }
  Log(std::string("没有从现有的 atlas list 里找到图集:").append(atlas));
  return nullptr;
}
void ResourcesManager::LoadSpriteAtlasAsync(std::string_view atlas, Callback<void(std::shared_ptr<SpriteAtlas>)> done) {
  struct Search {
    std::vector<std::string> paths;
    Callback<void(std::shared_ptr<SpriteAtlas>)> done;
  };
  // Tries one prefix after the other, so that `done` is called only once.
  struct Step {
    static void Try(ResourcesManager& manager, std::shared_ptr<Search> search, size_t index) {
      // No candidate is left, or there was none at all: the caller still gets its one call, with
      // null.
      if (index == search->paths.size()) return search->done(nullptr);
      const std::string& path = search->paths[index];
      auto known = FindIn(manager.loadedAtlasDict_, path);
      if (known != manager.loadedAtlasDict_.end()) return search->done(known->second);
      manager.LoadResourceAsync<SpriteAtlas>(path,
                                             {&manager, [&manager, search, index](std::shared_ptr<SpriteAtlas> loaded) {
                                                // A failed load moves on to the next prefix. The
                                                // next load starts only from here, so an earlier
                                                // prefix keeps its priority even if a later one
                                                // would load faster.
                                                if (!loaded) return Try(manager, search, index + 1);
                                                manager.loadedAtlasDict_.emplace_back(search->paths[index], loaded);
                                                search->done(loaded);
                                              }});
    }
  };
  // The candidates are fixed at the start, so a call of UseSDAtlas during the search doesn't
  // change which paths are tried.
  Step::Try(*this, std::make_shared<Search>(Search{AtlasCandidates(atlas), std::move(done)}), 0);
}
std::shared_ptr<const Sprite> ResourcesManager::GetSprite(std::string_view atlas, std::string_view sprite) {
  if (auto found = LoadSpriteAtlas(atlas)) return found->Find(sprite);
  Log(Format("sprite load error:{0}:{1}", atlas, sprite));
  return nullptr;
}
// Drops only the reference in loadedAtlasDict_. The object cache isn't touched, so the atlas may
// live on there.
void ResourcesManager::UnloadSpriteAtlas(std::string_view atlas) {
  for (auto& path : AtlasCandidates(atlas))
    std::erase_if(loadedAtlasDict_, [&](auto& known) { return known.first == path; });
}
void ResourcesManager::UnloadSpriteAtlasImmediate(std::string_view atlas) {
  // ReleaseAtlas is called only for paths that were in the list, so an atlas that is cached
  // without being listed stays as it is.
  for (auto& path : AtlasCandidates(atlas))
    if (std::erase_if(loadedAtlasDict_, [&](auto& known) { return known.first == path; })) ReleaseAtlas(path, true);
}

std::string ResourcesManager::ShownInPlaceOf(std::string_view bundle) const {
  // The decision rests on the name alone, not on what is on the device. While HD is wanted,
  // "ui/icons/sd.ab" ends in `other`: its 14 characters lose 6, and "ui/icons" plus "/hd.ab" is
  // returned. "ui/icons/hd.ab" gives an empty text. With useSdAtlas_ the two endings swap roles.
  std::string_view shown = "/hd.ab", other = "/sd.ab";
  if (useSdAtlas_) std::swap(shown, other);
  if (!bundle.ends_with(other)) return "";
  return std::string(bundle.substr(0, bundle.size() - other.size())).append(shown);
}
std::string ResourcesManager::GetExistingSpriteAtlasPath(std::string_view atlas) const {
  auto* node = AtlasConfigController::Instance().GetAtlasPath(atlas);
  if (!node) return Log(std::string("SpriteAtlas Path Error:").append(atlas)), "";
  // Check the loaded atlases first: screens call this for every picture they show, and the disk is slow.
  auto here = [this](const std::string& path) {
    return FindIn(loadedAtlasDict_, path) != loadedAtlasDict_.end() || FilePathTools::IsFileExists(BundleOf(path));
  };
  // The wanted resolution wins if it is here, else the other one if that is here. If neither is,
  // both modes answer with the SD path.
  if (useSdAtlas_) return here(node->SdPath) || !here(node->HdPath) ? node->SdPath : node->HdPath;
  return here(node->HdPath) ? node->HdPath : node->SdPath;
}
// Returns a bundle's file name, not an asset path, and doesn't check whether the file exists.
std::string ResourcesManager::GetNormalSpriteAtlasPath(std::string_view atlas) const {
  auto* node = AtlasConfigController::Instance().GetAtlasPath(atlas);
  return node ? BundleOf(useSdAtlas_ ? node->SdPath : node->HdPath) : "";
}
std::shared_ptr<SpriteAtlas> ResourcesManager::LoadSpriteAtlasVariant(std::string_view atlas) {
  std::string path = GetExistingSpriteAtlasPath(atlas);
  if (path.empty()) return Log(std::string("没有从现有的 AtlasConfigController 里找到图集: ").append(atlas)), nullptr;
  // The path is chosen anew in each call, so once the wanted resolution arrives, it is looked up
  // and loaded under its own path, beside an entry for the other one.
  if (auto known = FindIn(loadedAtlasDict_, path); known != loadedAtlasDict_.end()) return known->second;
  if (auto loaded = LoadResource<SpriteAtlas>(path)) return loadedAtlasDict_.emplace_back(path, loaded).second;
  Log("没有从现有的 atlas list 里找到图集:" + path);
  return nullptr;
}
std::shared_ptr<const Sprite> ResourcesManager::GetSpriteVariant(std::string_view atlas, std::string_view sprite,
                                                                 bool quiet) {
  auto found = LoadSpriteAtlasVariant(atlas);
  auto picture = found ? found->Find(sprite) : nullptr;
  // `quiet` silences only this message; LoadSpriteAtlasVariant still logs an atlas that it can't
  // find.
  if (!picture && !quiet)
    Log(found ? Format("sprite load error, atlas : {0}, sprite name : {1}", atlas, sprite)
              : Format("sprite load error:{0}:{1}", atlas, sprite));
  return picture;
}
void ResourcesManager::UnloadSpriteAtlasByName(std::string_view atlas) {
  std::string path = GetExistingSpriteAtlasPath(atlas);
  std::erase_if(loadedAtlasDict_, [&](auto& known) { return known.first == path; });
}
void ResourcesManager::UnloadSpriteAtlasImmediateVariant(std::string_view atlas) {
  // The path is worked out before erasing, because GetExistingSpriteAtlasPath itself consults
  // loadedAtlasDict_.
  std::string path = GetExistingSpriteAtlasPath(atlas);
  if (std::erase_if(loadedAtlasDict_, [&](auto& known) { return known.first == path; })) ReleaseAtlas(path, true);
}
std::vector<std::string> ResourcesManager::GetAllCachedAtlasName() const {
  std::vector<std::string> names;
  for (auto& [path, atlas] : loadedAtlasDict_) names.emplace_back(FilePathTools::GetFileName(path));
  return names;
}

void PrepareAtlas(std::string_view atlas) {
  const std::string path = ResourcesManager::Instance().GetExistingSpriteAtlasPath(atlas);
  // With the empty callback, nothing is added to loadedAtlasDict_ here; that happens when
  // LoadSpriteAtlasVariant asks for the atlas.
  if (!path.empty()) LoadResourceAsync<SpriteAtlas>(path, {});
}
std::shared_ptr<const Sprite> LoadPicture(std::string_view path, bool cache) {
  auto texture = LoadResource<Texture>(path, cache);
  return texture ? MakeSprite(std::move(texture)) : nullptr;
}

// Templates name an atlas only by its name, as the game's code does. Loads the atlas here, so that it stays in memory
// for the next screen, too.
std::string ResourcesManager::CompleteForEngine(std::string_view kind, std::string_view address) {
  if (kind == SpriteAtlas::kKind)
    for (auto& node : AtlasConfigController::Instance().AtlasPathNodeList)
      if (EqualNoCase(node.AtlasName, address)) {
        Instance().LoadSpriteAtlasVariant(node.AtlasName);
        return LowerAscii(Instance().GetExistingSpriteAtlasPath(node.AtlasName));
      }
  // Addresses of other kinds, and atlas addresses that match no configured name, pass through
  // unchanged.
  return std::string(address);
}
