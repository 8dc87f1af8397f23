/*
 * Builds the device paths and server address for bundles, finds files or folders by regular
 * expression, and hashes file contents. Bundle lookups go through one process-wide folder override
 * and fall back to the download folder while it is empty. Disk searches and searches of given
 * lists share the same pattern matching, but only the disk search sorts its results.
 */
#include "assets/file_paths.h"

// Must come before the include: it maps the generic pcre2 names to the 8-bit functions that fit
// std::string.
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <memory>

#include "core/settings/configuration_controller.h"
#include "engine/data/cipher.h"
#include "engine/data/text.h"
#include "engine/files/files.h"
#include "engine/object/log.h"
#include "engine/platform/platform.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

std::string& BundleFolder() {
  static std::string folder;
  return folder;
}

class Pattern {
 public:
  explicit Pattern(std::string_view text) {
    int error = 0;
    size_t at = 0;
    // The explicit length means the view needs no terminating zero. A pattern that doesn't compile
    // leaves `code_` null, so it matches nothing and searches come back empty.
    code_ = pcre2_compile(reinterpret_cast<PCRE2_SPTR>(text.data()), text.size(), PCRE2_CASELESS | PCRE2_UTF, &error,
                          &at, nullptr);
    if (!code_) Log(Format("'{0}' is no pattern", text));
  }
  // The object owns `code_`; a copy would free it twice.
  Pattern(const Pattern&) = delete;
  ~Pattern() { pcre2_code_free(code_); }
  bool Matches(std::string_view text) const {
    if (!code_) return false;
    std::unique_ptr<pcre2_match_data, void (*)(pcre2_match_data*)> found(
        pcre2_match_data_create_from_pattern(code_, nullptr), pcre2_match_data_free);
    // Negative results cover both "no match" and errors such as invalid UTF-8. The search isn't
    // anchored: "icon" matches "icons.ab", so use ^ and $ for a full match.
    return pcre2_match(code_, reinterpret_cast<PCRE2_SPTR>(text.data()), text.size(), 0, 0, found.get(), nullptr) >= 0;
  }

 private:
  pcre2_code* code_;
};

template <class Kind>
std::vector<std::string> List(const std::string& folder, std::string_view pattern, bool below, bool whole, Kind kind) {
  Pattern wanted(pattern);
  std::vector<std::string> found;
  std::error_code error;
  for (fs::recursive_directory_iterator at(folder, error), end; !error && at != end; at.increment(error)) {
    std::string path = at->path().generic_string();
    // Must run before the increment, which would otherwise descend into this folder.
    if (!below) at.disable_recursion_pending();
    if (kind(*at) && wanted.Matches(whole ? std::string_view(path) : FilePathTools::GetFileName(path)))
      found.push_back(std::move(path));
  }
  // A failed step also ends the loop, so an error drops the paths found so far instead of
  // returning a partial list.
  if (error)
    return Log(Format("Get files failed from : {0}\n{1}", folder, error.message())), std::vector<std::string>();
  // Directory iteration has no defined order; sorting makes the result repeatable.
  std::sort(found.begin(), found.end());
  return found;
}
std::vector<std::string> Select(const std::vector<std::string>& entries, std::string_view pattern, bool whole) {
  Pattern wanted(pattern);
  std::vector<std::string> found;
  for (auto& entry : entries) {
    std::string path = FilePathTools::NormalizePath(entry);
    // Cuts trailing slashes so a folder entry still has a name: "a/shop/" is matched as "shop".
    // The returned path keeps its slash.
    std::string_view name = std::string_view(path).substr(0, path.find_last_not_of('/') + 1);
    if (wanted.Matches(whole ? std::string_view(path) : FilePathTools::GetFileName(name))) found.push_back(path);
  }
  return found;
}
bool IsFolder(const fs::directory_entry& entry) { return entry.is_directory(); }
bool IsFile(const fs::directory_entry& entry) { return entry.is_regular_file(); }

}  // namespace

namespace FilePathTools {

std::string downLoadPath() { return Platform::Get().dataFolder + "/DownLoad/"; }
std::string platformDownloadPath() { return downLoadPath() + targetName; }
std::string packagedBundlePath() { return Platform::Get().contentFolder + "/assetpack"; }
std::string AssetBundleDownloadPath(std::string_view server) { return std::string(server) + targetName; }
std::string OnlySafe(std::string address) {
  if (!ConfigurationController::Instance().Released() || address.starts_with("https://")) return address;
  LogFault("resources can only be downloaded by https");
  return "";
}
std::string ResourceServer() {
  return OnlySafe(AssetBundleDownloadPath(ConfigurationController::Instance().ResServerURL()));
}

void UseBundleFolder(std::string folder) { BundleFolder() = std::move(folder); }
std::string GetBundleLoadPath(std::string_view path) {
  // The conditional yields a temporary string, so appending doesn't change the stored override.
  return (BundleFolder().empty() ? platformDownloadPath() : BundleFolder()).append("/").append(path);
}
bool IsFileExists(std::string_view path) { return FileExists(GetBundleLoadPath(path)); }
bool HasRoom() {
  constexpr int64_t kLeast = 50'000'000;
  const int64_t free = Platform::Get().FreeBytes();
  // A negative count passes as enough room; otherwise 50,000,000 bytes is the lowest that passes.
  return free < 0 || free >= kLeast;
}

std::string NormalizePath(std::string_view path) {
  std::string normal(path);
  std::replace(normal.begin(), normal.end(), '\\', '/');
  return normal;
}
std::string_view GetDirectoryName(std::string_view path) {
  auto slash = path.rfind('/');
  return slash == path.npos ? "" : path.substr(0, slash);
}
// Without a slash, npos + 1 wraps to 0 and the whole path is returned. A path ending in "/" gives
// an empty name.
std::string_view GetFileName(std::string_view path) { return path.substr(path.rfind('/') + 1); }
// Expects a bare name: for "v1.2/icons" the last dot is in the folder, giving ".2/icons".
std::string_view GetFileExtension(std::string_view name) {
  auto dot = name.rfind('.');
  return dot == name.npos ? "" : name.substr(dot);
}
std::string GetAssetEditorPath(std::string_view path) { return std::string("Assets/Export/").append(path); }
std::vector<std::string> GetFiles(const std::string& folder, std::string_view pattern, bool below) {
  return List(folder, pattern, below, false, IsFile);
}
std::vector<std::string> GetDirectories(const std::string& folder, std::string_view pattern, bool below) {
  return List(folder, pattern, below, false, IsFolder);
}
std::vector<std::string> GetDirectoriesEx(const std::string& folder, std::string_view pattern, bool below) {
  // The matched path includes `folder` itself, so a pattern that fits the prefix selects every
  // subfolder.
  return List(folder, pattern, below, true, IsFolder);
}
std::vector<std::string> SelectEntries(const std::vector<std::string>& entries, std::string_view pattern) {
  return Select(entries, pattern, false);
}
std::vector<std::string> SelectEntriesEx(const std::vector<std::string>& entries, std::string_view pattern) {
  return Select(entries, pattern, true);
}

}  // namespace FilePathTools

namespace AssetUtils {

std::string BuildFileMd5(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) return "";
  Md5Stream digest;
  std::string piece(1 << 16, '\0');
  // The last short read sets the fail state but still delivers bytes, so the loop tests gcount:
  // 100,000 bytes arrive as 65,536, then 34,464, then 0.
  while (file.read(piece.data(), std::streamsize(piece.size())), file.gcount() > 0)
    digest.Add(std::string_view(piece.data(), size_t(file.gcount())));
  // Reaching the end doesn't set bad(), so this catches only real read errors and avoids returning
  // the hash of a partial file.
  if (file.bad()) return Log("cannot read " + path), "";
  return digest.Finish();
}
void Empty(const std::string& folder) { EmptyFolder(folder); }

}  // namespace AssetUtils
