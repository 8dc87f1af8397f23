#pragma once
#include <cstdint>
#include <list>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include "core/manager.h"

using FileBytes = std::shared_ptr<const std::string>;

// Files that were fetched, within a bound: what nobody has used for longest goes first.
class FileMemoryCacheManager : public Manager<FileMemoryCacheManager> {
 public:
  int32_t maxMemoryCacheSize = 50 << 20;           // bytes, all together
  int32_t maxSingleFileMemoryCacheSize = 5 << 20;  // those as big as this aren't kept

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
  std::list<Entry> entries_;  // the last used at the end
  std::unordered_map<std::string, std::list<Entry>::iterator> places_;
  int32_t size_ = 0;
};
