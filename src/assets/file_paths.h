#pragma once
#include <string>
#include <string_view>
#include <vector>

// The folders of downloadable files on this device, and helpers for paths. "/" is the only separator.
namespace FilePathTools {

constexpr const char* targetName = "android";  // the platform's folder, on the device and on the resource server

std::string downLoadPath();          // ends with "/"
std::string platformDownloadPath();  // contains all bundles, the local manifest and unfinished downloads
std::string packagedBundlePath();    // the bundles that came with the app
std::string AssetBundleDownloadPath(std::string_view server);  // `server`: base address, ending with "/"
// Returns the address, or an empty text if a release build must not use it. Without https, an attacker could replace
// players' files.
std::string OnlySafe(std::string address);
std::string ResourceServer();  // address of its folder for this platform; empty: refused by OnlySafe

// For tests, tools and the first screens: reads bundles from this folder. Empty: from the download folder again.
void UseBundleFolder(std::string folder);

std::string GetBundleLoadPath(std::string_view path);
bool IsFileExists(std::string_view path);  // relative to the folder of the bundles
// Returns true if there is enough space for optional files. The last free space is reserved for the save.
bool HasRoom();

std::string NormalizePath(std::string_view path);  // "\" becomes "/"
std::string_view GetDirectoryName(std::string_view path);
std::string_view GetFileName(std::string_view path);
std::string_view GetFileExtension(std::string_view name);  // with its dot
std::string GetAssetEditorPath(std::string_view path);

// Returns the paths of files or folders whose name matches the pattern, a case-insensitive regular expression. `below`:
// also searches subfolders.
std::vector<std::string> GetFiles(const std::string& folder, std::string_view pattern, bool below = false);
std::vector<std::string> GetDirectories(const std::string& folder, std::string_view pattern, bool below = false);
// Returns the folders whose whole path matches.
std::vector<std::string> GetDirectoriesEx(const std::string& folder, std::string_view pattern, bool below = false);
// The same, but these select from a given list of paths.
std::vector<std::string> SelectEntries(const std::vector<std::string>& entries, std::string_view pattern);
std::vector<std::string> SelectEntriesEx(const std::vector<std::string>& entries, std::string_view pattern);

}  // namespace FilePathTools

namespace AssetUtils {
std::string BuildFileMd5(const std::string& path);  // lower-case hexadecimal; empty: no such file
void Empty(const std::string& folder);              // the folder itself stays
}  // namespace AssetUtils
