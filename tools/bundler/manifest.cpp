#include "manifest.h"

#include <filesystem>
#include <set>
#include <stdexcept>

#include "assets/asset_config.h"
#include "assets/version_info.h"
#include "core/settings/atlas_config.h"
#include "engine/data/cipher.h"
#include "engine/data/text.h"
#include "engine/files/files.h"

namespace fs = std::filesystem;
using namespace engine;

namespace {

constexpr const char* kContainer = "2021.1.0";  // of the bundles; a new first number empties the devices' folders

std::string Read(const std::string& path) {
  std::string bytes;
  if (ReadFile(path, bytes) != FileResult::Done) throw std::runtime_error("cannot read " + path);
  return bytes;
}
template <class T>
std::string Json(const T& record) {
  JsonWriter out;
  WriteFields(&record, FieldsOf<T>(), out);
  return std::string(out.Text());
}
void WriteIfChanged(const std::string& path, const std::string& text) {
  std::string known;
  if (ReadFile(path, known) != FileResult::Done || known != text) ReplaceFile(path, text);
}

// A bundle's files and the folder that each stands for.
std::vector<std::pair<std::string, std::string>> FilesOf(const std::string& name, const SourceBundle& bundle) {
  if (!bundle.IsAtlas()) return {{name, bundle.folder}};
  std::string folder = name.substr(0, name.size() - 3);
  return {{folder + "/hd.ab", bundle.folder + "/Hd"}, {folder + "/sd.ab", bundle.folder + "/Sd"}};
}
bool IsActivity(const std::string& name) { return name.starts_with("activities/"); }

void WriteSettings(const Sources& sources, const std::string& target, AssetConfigController& config) {
  AtlasConfigController atlases;
  for (auto& [name, bundle] : sources.bundles) {
    if (!bundle.IsAtlas()) continue;
    std::string atlas = bundle.folder.substr(bundle.folder.rfind('/') + 1);
    atlases.AtlasPathNodeList.push_back(
        {atlas, Format("{0}/Hd/{1}", bundle.folder, atlas), Format("{0}/Sd/{1}", bundle.folder, atlas)});
  }
  for (auto& file : sources.settings) {
    std::string json = Read(file.path);
    JsonReader in(json);
    if (file.Name() == "AssetConfigController")
      ReadFields(&config, FieldsOf<AssetConfigController>(), in);
    else
      in.Skip(), WriteIfChanged(target + "/Settings/" + file.Name(), json);
    if (!in.Error().empty()) throw std::runtime_error(file.address + ": " + in.Error());
  }
  WriteIfChanged(target + "/Settings/AtlasConfigController", Json(atlases));
}

// The same file under another name, without a copy where the disk can do that.
void Link(const std::string& from, const std::string& to) {
  std::error_code error;
  fs::create_directories(fs::path(to).parent_path(), error);
  if (fs::equivalent(from, to, error)) return;
  fs::remove(to, error);
  fs::create_hard_link(from, to, error);
  if (error) fs::copy_file(from, to, fs::copy_options::overwrite_existing, error);
  if (error) throw std::runtime_error("cannot write " + to);
}

}  // namespace

void WriteManifest(const Sources& sources, const std::string& target) {
  AssetConfigController config;
  WriteSettings(sources, target, config);

  ::Asset::VersionInfo manifest;
  manifest.Version = config.RootVersion;
  manifest.EngineVersion = kContainer;
  std::set<std::string> wanted;
  std::string every, packed = target + "/assetpack/", server = target + "/server/android/";
  for (auto& [name, bundle] : sources.bundles) {
    for (auto& [file, folder] : FilesOf(name, bundle)) {
      wanted.insert(file);
      std::string digest = Md5(Read(packed + file));
      if (IsActivity(name)) {  // found by the event's own address, not by the manifest
        config.ActivityResPaths.push_back(folder);
        Link(packed + file, Format("{0}activities/{1}", server, file));
        continue;
      }
      AssetBundleInfo entry;
      entry.AssetBundleName = file;
      entry.HashString = entry.Md5 = digest;
      every += file + digest + "packaged";
      std::string group = folder.substr(0, folder.find('/'));
      if (!manifest.ResGroups.contains(group)) {
        manifest.Add(group, std::make_shared<VersionItemInfo>());
        manifest.GetVersionItemInfo(group)->Version = "1";
        config.Groups.push_back({group, "1", int32_t(config.Groups.size()), {}, false});
      }
      manifest.GetVersionItemInfo(group)->Add(file, entry);
      for (auto& known : config.Groups)
        if (known.GroupName == group) known.Paths.push_back({folder, true, false, "", "", ""});
      Link(packed + file, Format("{0}{1}/{2}", server, manifest.Version, file));
    }
  }
  manifest.UniqueID = Md5(every);
  for (const std::string& folder : {packed, server + manifest.Version + "/"})
    for (auto& file : ListFiles(folder, true))
      if (!wanted.contains(file)) DeleteFile(folder + file);

  std::string text = manifest.ToJson() + "\n";
  WriteIfChanged(server + "Version." + config.VersionCode + ".txt", text);
  WriteIfChanged(target + "/Settings/AssetConfigController", Json(config));
  ReplaceFile(target + "/versionfile/Version", text);  // last, and each time: the build goes by its date
}
