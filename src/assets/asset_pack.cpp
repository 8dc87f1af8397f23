#include "assets/asset_pack.h"

#include <unordered_map>

#include "engine/files/bundle.h"
#include "engine/scene/asset.h"

using namespace engine;

namespace {
std::string& Folder() {
  static std::string folder;
  return folder;
}
auto& Open() {
  static std::unordered_map<std::string, std::shared_ptr<Bundle>> open;
  return open;
}
bool Read(std::string_view kind, std::string_view address, std::string& bytes) {
  std::string path(address);
  auto slash = path.rfind('/');
  if (kind == "atlas" && slash == path.npos) {  // an atlas by its name alone
    path = "spriteatlas/" + path + "/hd/" + path;
    slash = path.rfind('/');
  }
  if (slash == path.npos) return false;
  std::string bundle = path.substr(0, slash) + ".ab";
  auto at = Open().find(bundle);
  if (at == Open().end()) at = Open().emplace(bundle, Bundle::Open(Folder() + "/" + bundle)).first;
  return at->second && at->second->Read(path.substr(slash + 1), kind, bytes);
}
}  // namespace

void UseAssetPack(const std::string& folder) {
  Folder() = folder;
  Open().clear();
  SetAssetReader(&Read);
}
