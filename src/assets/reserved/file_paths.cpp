#include "assets/reserved/file_paths.h"

#include <filesystem>

#include "assets/asset_config.h"
#include "assets/file_paths.h"
#include "engine/data/cipher.h"
#include "engine/data/text.h"
#include "engine/files/files.h"
#include "engine/object/log.h"
#include "engine/platform/platform.h"

using namespace engine;
namespace fs = std::filesystem;

namespace FilePathTools {

std::string platformDownloadUrl() { return "file:///" + platformDownloadPath(); }
std::string packagedBundleUrl() { return packagedBundlePath(); }
std::string AssetBundleLoadPath() {
  return AssetConfigController::Instance().UseAssetBundle ? platformDownloadUrl() : Platform::Get().contentFolder;
}

std::string NormalizeDirectory(std::string_view path) {
  std::string normal = NormalizePath(path);
  if (!normal.empty() && !normal.ends_with('/')) normal += '/';
  return normal;
}
std::string_view GetDirectoryPath(std::string_view path) { return path.substr(0, path.rfind('/') + 1); }
std::string ReplaceFirst(std::string_view text, std::string_view what, std::string_view by) {
  std::string changed(text);
  if (auto at = text.find(what); at != text.npos) changed.replace(at, what.size(), by);
  return changed;
}

std::string GetRelativePath(std::string_view full) {
  return ReplaceFirst(NormalizePath(full), Platform::Get().contentFolder, "Assets");
}

void CreateFolder(const std::string& folder) { MakeFolder(folder); }
void CreateFolderByFilePath(const std::string& path) {
  if (auto folder = GetDirectoryName(path); !folder.empty()) MakeFolder(std::string(folder));
}
bool CopyFile(const std::string& from, const std::string& to) {
  CreateFolderByFilePath(to);
  std::error_code error;
  return fs::copy_file(from, to, fs::copy_options::overwrite_existing, error) && !error;
}
bool CopyDirectory(const std::string& from, const std::string& to) {
  std::error_code error;
  fs::create_directories(to, error);
  fs::copy(from, to, fs::copy_options::recursive | fs::copy_options::overwrite_existing, error);
  return !error;
}
bool DeleteDirectory(const std::string& folder, bool recursive) {
  std::error_code error;
  if (!fs::exists(folder, error)) return true;
  recursive ? fs::remove_all(folder, error) : fs::remove(folder, error);
  if (error) Log(Format("Delete directory failed : {0}\n{1}", folder, error.message()));
  return !error;
}

std::vector<std::string> GetFiles(const std::string& folder) { return GetFiles(folder, "(?<!\\.meta)$", true); }

}  // namespace FilePathTools

namespace AssetUtils {

std::string CreateMD5(std::string_view bytes) {
  std::string hex = Md5(bytes), digest;
  for (size_t i = 0; i < hex.size(); i += 2) digest += char(std::stoi(hex.substr(i, 2), nullptr, 16));
  return digest;
}
std::string FormatMD5(std::string_view bytes) {
  std::string hex;
  for (char byte : bytes) hex += Format("{0:x2}", int32_t(uint8_t(byte)));
  return hex;
}

}  // namespace AssetUtils
