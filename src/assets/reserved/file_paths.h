#pragma once
#include <string>
#include <string_view>
#include <vector>

// Additions to assets/file_paths.h.
namespace FilePathTools {

std::string platformDownloadUrl();
std::string packagedBundleUrl();
std::string AssetBundleLoadPath();

std::string NormalizeDirectory(std::string_view path);  // ends with "/", unless it is empty
std::string_view GetDirectoryPath(std::string_view path);
std::string ReplaceFirst(std::string_view text, std::string_view what, std::string_view by);

std::string GetRelativePath(std::string_view full);  // "Assets/..." for files that came with the app

void CreateFolder(const std::string& folder);
void CreateFolderByFilePath(const std::string& path);
inline void CreateDirectory(const std::string& path) { CreateFolderByFilePath(path); }
bool CopyFile(const std::string& from, const std::string& to);
bool CopyDirectory(const std::string& from, const std::string& to);
bool DeleteDirectory(const std::string& folder, bool recursive = false);

std::vector<std::string> GetFiles(const std::string& folder);  // all files below it except ".meta"

}  // namespace FilePathTools

namespace AssetUtils {
std::string CreateMD5(std::string_view bytes);  // 16 bytes
std::string FormatMD5(std::string_view bytes);  // two hexadecimal digits per byte
}  // namespace AssetUtils
