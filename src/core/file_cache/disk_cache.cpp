/*
 * Stores each response as one file whose first line is the mark and whose rest is the body, and
 * prunes the folder by age and size.
 */
#include "core/file_cache/disk_cache.h"

#include <algorithm>
#include <filesystem>
#include <vector>

#include "engine/files/files.h"

using namespace engine;

bool DiskCache::Read(const std::string& key, Entry& entry) const {
  std::string bytes;
  if (ReadFile(folder_ + "/" + key, bytes) != FileResult::Done) return false;
  auto line = bytes.find('\n');
  if (line == bytes.npos) return false;
  entry = {bytes.substr(0, line), bytes.substr(line + 1)};
  return true;
}
void DiskCache::Write(const std::string& key, const Entry& entry) const {
  // A line break in the mark would make Read split the file too early.
  if (!entry.mark.empty() && entry.mark.find('\n') == entry.mark.npos)
    ReplaceFile(folder_ + "/" + key, entry.mark + "\n" + entry.body);
}

void DiskCache::Prune(int days, uint64_t bytes) const {
  namespace fs = std::filesystem;
  struct File {
    fs::file_time_type written;
    uint64_t size;
    fs::path path;
  };
  std::vector<File> files;
  std::error_code failure;
  for (auto& file : fs::directory_iterator(folder_, failure))
    files.push_back({file.last_write_time(failure), file.file_size(failure), file.path()});
  std::sort(files.begin(), files.end(), [](auto& a, auto& b) { return a.written > b.written; });
  const auto oldest = fs::file_time_type::clock::now() - std::chrono::hours(24 * days);
  uint64_t kept = 0;
  // Newest first, and a file over the limit still counts: with a limit of 100, sizes 60, 50 and 10
  // add up to 60, 110 and 120, so the last two go.
  for (auto& file : files)
    if (file.written < oldest || (kept += file.size) > bytes) fs::remove(file.path, failure);
}
