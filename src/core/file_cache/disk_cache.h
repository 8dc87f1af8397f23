#pragma once
#include <cstdint>
#include <string>

// Keeps responses of servers on the disk between runs. Before a file is used again, the server is asked whether it is
// still current.
class DiskCache {
 public:
  struct Entry {
    std::string mark;  // the ETag, by which the server recognises this version
    std::string body;
  };
  explicit DiskCache(std::string folder) : folder_(std::move(folder)) {}
  bool Read(const std::string& key, Entry& entry) const;
  void Write(const std::string& key, const Entry& entry) const;
  // Deletes files older than this number of days, then the oldest ones until the rest fits into `bytes`.
  void Prune(int days, uint64_t bytes) const;

 private:
  std::string folder_;
};
