#include "manifest.h"

#include <filesystem>
#include <set>
#include <stdexcept>

#include "assets/asset_config.h"
#include "assets/version_info.h"
#include "core/settings/atlas_config.h"
#include "engine/data/cipher.h"
#include "engine/data/document.h"
#include "engine/data/text.h"
#include "engine/files/files.h"

namespace fs = std::filesystem;
using namespace engine;

namespace {

constexpr const char* kContainer = "2022.1.0";  // bundle format; with a new first number, devices delete their bundles

template <class T>
std::string Json(const T& record) {
  JsonWriter out;
  WriteFields(&record, FieldsOf<T>(), out);
  return std::string(out.Text());
}
bool IsActivity(const std::string& name) { return name.starts_with("activities/"); }
// Returns the name under which an event's bundle is published: its path, a short mark, and the digest of its contents.
// The device reads the folder from this name.
std::string PublishedName(const std::string& file, const std::string& digest) {
  return Replace(file.substr(0, file.size() - 3), "/", "_") + "_" + digest.substr(0, 8) + "_" + digest + ".ab";
}

// Encrypts settings with the cipher of built-in texts, because external services trust anybody who knows their keys.
std::string Seal(const Sources& sources, const std::string& json) {
  Document cipher;
  for (auto& file : sources.settings)
    if (file.Name() == "TextCipher") Document::Parse(ReadWhole(file.path), cipher);
  std::string sealed;
  if (!Encipher(json, cipher["Key"].Text(), "", CipherMode::Ecb, sealed))
    throw std::runtime_error("Settings/TextCipher: the key has the wrong length");
  return ToBase64(sealed);
}

void WriteSettings(const Sources& sources, const std::string& target) {
  AtlasConfigController atlases;
  for (auto& [name, bundle] : sources.bundles)
    if (bundle.IsAtlas()) atlases.AddAtlasFolder(bundle.folder);
  for (auto& file : sources.settings) {
    if (file.Name() == "AssetConfigController") continue;  // written later, with the groups of the bundles
    std::string json = ReadWhole(file.path);
    if (JsonReader in(json); !in.Error().empty()) throw std::runtime_error(file.address + ": " + in.Error());
    WriteIfChanged(target + "/Settings/" + file.Name(), file.Name() == "PluginsConfig" ? Seal(sources, json) : json);
  }
  WriteIfChanged(target + "/Settings/AtlasConfigController", Json(atlases));
}

// Returns the group in which a folder is downloaded. The screens and pictures of a feature form one group, wherever
// they are. Nothing needs all atlases, so each of them is a group of its own.
std::string GroupOf(std::string_view folder) {
  auto steps = Split(folder, '/');
  if (steps[0] == "SpriteAtlas" && steps.size() > 1) return Format("{0}/{1}", steps[0], steps[1]);
  bool shared = steps[0] == "Prefabs" || steps[0] == "Textures";
  return std::string(steps[shared && steps.size() > 1 ? 1 : 0]);
}

// Gives a file a second name: as a hard link if the disk supports that, else as a copy.
void Link(const std::string& from, const std::string& to) {
  std::error_code error;
  fs::create_directories(fs::path(to).parent_path(), error);
  if (fs::equivalent(from, to, error)) return;
  fs::remove(to, error);
  fs::create_hard_link(from, to, error);
  if (error) fs::copy_file(from, to, fs::copy_options::overwrite_existing, error);
  if (error) throw std::runtime_error("cannot write " + to);
}

// One way to deliver the bundles, with the manifest that says which of them come with the app.
class Release {
 public:
  Release(AssetConfigController config, std::string target) : config_(std::move(config)), target_(std::move(target)) {
    manifest_.Version = config_.RootVersion;
    manifest_.EngineVersion = kContainer;
  }

  // Adds a bundle to its group. The game updates whole groups when it starts, because new screens need new pictures.
  void Add(const std::string& file, const std::string& folder, const std::string& digest, bool packaged) {
    AssetBundleInfo entry;
    entry.AssetBundleName = file;
    entry.HashString = entry.Md5 = digest;
    every_ += file + digest + (packaged ? "packaged" : "");
    std::string name = GroupOf(folder);
    if (!manifest_.ResGroups.contains(name)) {
      auto group = std::make_shared<VersionItemInfo>();
      group->Version = "1";
      group->UpdateWholeGroup = true;
      manifest_.Add(name, group);
      config_.Groups.push_back({name, "1", int32_t(config_.Groups.size()), {}, true});
    }
    manifest_.GetVersionItemInfo(name)->Add(file, entry);
    for (auto& group : config_.Groups)
      if (group.GroupName == name) group.Paths.push_back({folder, packaged, false, "", "", ""});
  }
  void AddActivity(const std::string& folder) { config_.ActivityResPaths.push_back(folder); }

  std::string Manifest() {
    manifest_.UniqueID = Md5(every_);
    return manifest_.ToJson() + "\n";
  }
  void Write() {
    WriteIfChanged(target_ + "/Settings/AssetConfigController", Json(config_));
    ReplaceFile(target_ + "/versionfile/Version", Manifest());  // always written, because the build checks its date
  }

 private:
  AssetConfigController config_;
  ::Asset::VersionInfo manifest_;
  std::string target_, every_;
};

void RemoveOthers(const std::string& folder, const std::set<std::string>& wanted) {
  for (auto& file : ListFiles(folder, true))
    if (!wanted.contains(file)) DeleteFile(folder + file);
}

}  // namespace

AssetConfigController ReadAssetConfig(const Sources& sources) {
  AssetConfigController config;
  for (auto& file : sources.settings) {
    if (file.Name() != "AssetConfigController") continue;
    JsonReader in(ReadWhole(file.path));
    ReadFields(&config, FieldsOf<AssetConfigController>(), in);
    if (!in.Error().empty()) throw std::runtime_error(file.address + ": " + in.Error());
  }
  return config;
}

void WriteManifest(const Sources& sources, const std::string& target) {
  AssetConfigController config = ReadAssetConfig(sources);
  WriteSettings(sources, target);
  const std::string packed = target + "/assetpack/", server = target + "/server/android/", split = target + "/split";
  const std::string version = server + config.RootVersion + "/";
  Release whole(config, target), small(config, split);
  std::set<std::string> all, few, events;
  for (auto& [name, bundle] : sources.bundles)
    for (auto& [file, folder] : bundle.Files()) {
      all.insert(file);
      std::string digest = Md5(ReadWhole(packed + file));
      if (IsActivity(name)) {  // the server's list of events leads to it, not the manifest
        whole.AddActivity(folder), small.AddActivity(folder);
        std::string published = PublishedName(file, digest);
        events.insert(published), Link(packed + file, server + "activities/" + published);
        continue;
      }
      bool packaged = !folder.ends_with("/Hd") && !folder.starts_with("Audio/BGM") && folder != "Fonts/Names";
      whole.Add(file, folder, digest, true);
      small.Add(file, folder, digest, packaged);
      Link(packed + file, version + file);
      if (packaged) few.insert(file), Link(packed + file, split + "/assetpack/" + file);
    }
  RemoveOthers(packed, all);
  RemoveOthers(version, all);
  RemoveOthers(server + "activities/", events);
  RemoveOthers(split + "/assetpack/", few);
  for (auto& file : ListFiles(target + "/Settings"))
    if (file != "AssetConfigController") Link(target + "/Settings/" + file, split + "/Settings/" + file);
  for (auto& file : ListFiles(target + "/Configs", true))  // the texts of the launch
    Link(target + "/Configs/" + file, split + "/Configs/" + file);
  WriteIfChanged(server + "Version." + config.VersionCode + ".txt", whole.Manifest());
  small.Write();
  whole.Write();
}
