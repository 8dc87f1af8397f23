#pragma once
#include <cstdint>
#include <list>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include "core/manager.h"

using FileBytes = std::shared_ptr<const std::string>;

// Downloaded files in memory. When the cache is full, the least recently used files are dropped.
class FileMemoryCacheManager : public Manager<FileMemoryCacheManager> {
 public:
  int32_t maxMemoryCacheSize = 50 << 20;           // bytes, for all files together
  int32_t maxSingleFileMemoryCacheSize = 5 << 20;  // bytes; files of this size or more aren't cached

  void AddDataToMemoryCache(const std::string& key, FileBytes data);
  FileBytes GetDataFromMemoryCache(const std::string& key);  // counts as a use
  void ClearMemoryCache();
  int32_t CurrentMemoryCacheSize() const { return size_; }

 private:
  struct Entry {
    std::string key;
    FileBytes data;
  };
  void Drop(std::list<Entry>::iterator entry);
  std::list<Entry> entries_;  // the most recently used one is last
  std::unordered_map<std::string, std::list<Entry>::iterator> places_;
  int32_t size_ = 0;
};
