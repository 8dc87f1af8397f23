/*
 * Keeps files in a list ordered by use, with a map from key to list position. Adding evicts from
 * the front and reading moves to the back; list, map and byte count must change together.
 */
#include "core/file_cache/file_memory_cache_manager.h"

void FileMemoryCacheManager::Drop(std::list<Entry>::iterator entry) {
  size_ -= int32_t(entry->data->size());
  // The key belongs to the list entry, so the map goes first.
  places_.erase(entry->key);
  entries_.erase(entry);
}

void FileMemoryCacheManager::AddDataToMemoryCache(const std::string& key, FileBytes data) {
  if (key.empty() || !data || data->size() >= size_t(maxSingleFileMemoryCacheSize)) return;
  if (auto known = places_.find(key); known != places_.end()) Drop(known->second);
  while (!entries_.empty() && size_ + int64_t(data->size()) > maxMemoryCacheSize) Drop(entries_.begin());
  size_ += int32_t(data->size());
  entries_.push_back({key, std::move(data)});
  places_[key] = std::prev(entries_.end());
}
FileBytes FileMemoryCacheManager::GetDataFromMemoryCache(const std::string& key) {
  auto known = places_.find(key);
  if (known == places_.end()) return nullptr;
  // Splicing moves the node without invalidating the iterator that the map holds.
  entries_.splice(entries_.end(), entries_, known->second);
  return known->second->data;
}
void FileMemoryCacheManager::ClearMemoryCache() {
  entries_.clear();
  places_.clear();
  size_ = 0;
}
