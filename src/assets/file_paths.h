#pragma once
#include <string>
#include <string_view>
#include <vector>

// Where downloadable files lie on this device, and small services for paths. "/" is the only separator.
namespace FilePathTools {

constexpr const char* targetName = "android";  // the platform's folder, here and on the resource server

std::string downLoadPath();          // ends with "/"
std::string platformDownloadPath();  // every bundle, the local manifest and unfinished downloads
std::string packagedBundlePath();    // the bundles that came with the app
std::string AssetBundleDownloadPath(std::string_view server);  // the server's base address, ended by "/"
// Players get their files from nobody but the server itself: on an open line anybody could put in his own. Empty:
// refused.
std::string OnlySafe(std::string address);
std::string ResourceServer();  // its folder for this platform; empty: refused

// Tests, tools and the first screens read bundles from another folder. Empty: from the download folder again.
void UseBundleFolder(std::string folder);

std::string GetBundleLoadPath(std::string_view path);
bool IsFileExists(std::string_view path);  // below the folder of the bundles
// For files that nobody waits for: the last of the device's room is the save's.
bool HasRoom();

std::string NormalizePath(std::string_view path);  // "\" becomes "/"
std::string_view GetDirectoryName(std::string_view path);
std::string_view GetFileName(std::string_view path);
std::string_view GetFileExtension(std::string_view name);  // with its dot
std::string GetAssetEditorPath(std::string_view path);

// Paths of files or folders whose last part matches the pattern, a regular expression without regard to case.
std::vector<std::string> GetFiles(const std::string& folder, std::string_view pattern, bool below = false);
std::vector<std::string> GetDirectories(const std::string& folder, std::string_view pattern, bool below = false);
// Folders whose whole path matches.
std::vector<std::string> GetDirectoriesEx(const std::string& folder, std::string_view pattern, bool below = false);
// The same choice among paths that are known.
std::vector<std::string> SelectEntries(const std::vector<std::string>& entries, std::string_view pattern);
std::vector<std::string> SelectEntriesEx(const std::vector<std::string>& entries, std::string_view pattern);

}  // namespace FilePathTools

namespace AssetUtils {
std::string BuildFileMd5(const std::string& path);  // lower-case hexadecimal; empty: no such file
void Empty(const std::string& folder);              // the folder itself stays
}  // namespace AssetUtils
