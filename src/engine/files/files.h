#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class FileResult : uint8_t { Done, Missing, DiskFull, Failed };

// The whole file. Missing: there is none.
FileResult ReadFile(const std::string& path, std::string& bytes);
// Written beside and renamed: whoever reads sees the old file or the new one, also after a power cut. Makes the
// folders.
FileResult ReplaceFile(const std::string& path, std::string_view bytes);
FileResult AppendFile(const std::string& path, std::string_view bytes);
FileResult RenameFile(const std::string& from, const std::string& to);
// For a file that grew by AppendFile: it takes the other's place, whole also after a power cut.
FileResult SettleFile(const std::string& from, const std::string& to);
FileResult DeleteFile(const std::string& path);
FileResult DeleteFolder(const std::string& path);
FileResult EmptyFolder(const std::string& path);  // the folder itself stays
FileResult MakeFolder(const std::string& path);   // with those above it
// Keeps it for this process until that has ended, whatever ends it. False: another one has it.
bool LockFolder(const std::string& path);
bool FileExists(const std::string& path);
int64_t FileSize(const std::string& path);  // -1: there is none
// Names relative to the folder, sorted; with everything below it or only its own files.
std::vector<std::string> ListFiles(const std::string& folder, bool below = false);

}  // namespace engine
