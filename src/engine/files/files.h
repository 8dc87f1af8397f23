#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class FileResult : uint8_t { Done, Missing, DiskFull, Failed };

FileResult ReadFile(const std::string& path, std::string& bytes);
// Writes a new file beside the old one and renames it, so that readers see either the old or the new one, even after a
// power cut. Creates missing folders.
FileResult ReplaceFile(const std::string& path, std::string_view bytes);
FileResult AppendFile(const std::string& path, std::string_view bytes);
FileResult RenameFile(const std::string& from, const std::string& to);
// Renames a file that was written by AppendFile and replaces `to`. The file is complete even after a power cut.
FileResult RenameDurably(const std::string& from, const std::string& to);
FileResult DeleteFile(const std::string& path);
FileResult DeleteFolder(const std::string& path);
FileResult EmptyFolder(const std::string& path);  // the folder itself stays
FileResult MakeFolder(const std::string& path);   // also creates missing folders above it
// Locks the folder for this process until it ends or crashes. Returns false if another process has locked it.
bool LockFolder(const std::string& path);
bool FileExists(const std::string& path);
int64_t FileSize(const std::string& path);  // -1: there is none
// Returns the sorted names of the folder's files, relative to it. `below` includes those of all folders below it.
std::vector<std::string> ListFiles(const std::string& folder, bool below = false);

}  // namespace engine
