#include "sources.h"

#include <algorithm>
#include <set>

#include "engine/data/text.h"
#include "engine/files/files.h"

using engine::Format;
using engine::LowerAscii;

namespace {

const std::map<std::string, const char*, std::less<>> kKinds{
    {"xml", "template"}, {"solid", "solid"}, {"clip", "animator"}, {"skeleton", "skeleton"}, {"sound", "sound"},
    {"json", "text"},    {"txt", "text"},    {"bytes", "text"},    {"font", "font"},         {"svg", "texture"}};

// Downloads of events write "/" as "_", and groups leave out the resolution that a device doesn't use by these ends.
void CheckFolder(const std::string& folder, bool atlas, std::vector<std::string>& faults) {
  std::string lower = LowerAscii(folder);
  bool activity = lower.starts_with("activities/");
  if (activity && folder.find('_') != folder.npos) faults.push_back(folder + ": folders of events cannot hold '_'");
  if (!activity && !atlas && (lower.ends_with("hd") || lower.ends_with("sd")))
    faults.push_back(folder + ": only atlases end with 'hd' or 'sd'");
}

}  // namespace

std::string SourceFile::Folder() const {
  auto slash = address.rfind('/');
  return slash == address.npos ? "" : address.substr(0, slash);
}
const char* SourceFile::Kind() const {
  auto at = kKinds.find(ending);
  return at == kKinds.end() ? nullptr : at->second;
}

Sources FindSources(const std::string& content) {
  Sources found;
  std::vector<SourceFile> files;
  std::vector<std::string> whole;
  for (auto& name : engine::ListFiles(content, true)) {
    auto dot = name.rfind('.'), slash = name.rfind('/');
    if (slash == name.npos || dot == name.npos || dot < slash) continue;  // those at the top are the build's own
    SourceFile file{content + "/" + name, name.substr(0, dot), name.substr(dot + 1)};
    if (file.ending == "md") continue;
    if (file.Folder() == "Settings")
      found.settings.push_back(file);
    else if (file.ending == "bundle")
      whole.push_back(file.Folder() + "/");
    else if (!file.Kind())
      found.faults.push_back(name + ": nobody reads files of this kind");
    else
      files.push_back(std::move(file));
  }
  std::set<std::string> seen;
  for (auto& file : files) {
    std::string folder = file.Folder();
    // SpriteAtlas/<atlas>/...: all pictures below are one atlas.
    if (folder.starts_with("SpriteAtlas/")) folder = folder.substr(0, folder.find('/', 12));
    for (auto& w : whole)
      if (file.address.starts_with(w)) folder = w.substr(0, w.size() - 1);
    auto& bundle = found.bundles[LowerAscii(folder) + ".ab"];
    if (bundle.files.empty()) CheckFolder(folder, bundle.IsAtlas(), found.faults);
    bundle.folder = folder;
    if (!seen.insert(LowerAscii(Format("{0}/{1}.{2}", folder, file.Name(), file.Kind()))).second)
      found.faults.push_back(file.address + ": this name and kind is in the bundle twice");
    bundle.files.push_back(std::move(file));
  }
  return found;
}
