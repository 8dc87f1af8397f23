#pragma once
#include <cstdint>
#include <string>

// Answers of servers that are worth keeping between runs. The server is asked each time whether its file still is the
// same.
class DiskCache {
 public:
  struct Entry {
    std::string mark;  // by which the server knows this version
    std::string body;
  };
  explicit DiskCache(std::string folder) : folder_(std::move(folder)) {}
  bool Read(const std::string& key, Entry& entry) const;
  void Write(const std::string& key, const Entry& entry) const;
  // Deletes what is older, and then the oldest until the rest fits.
  void Prune(int days, uint64_t bytes) const;

 private:
  std::string folder_;
};
