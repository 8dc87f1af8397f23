#include "storage/record.h"

#include <stdexcept>

#include "core/debug_util.h"
#include "engine/data/text.h"

namespace storage_detail {

void ThrowNoKey(std::string_view key) { throw std::out_of_range("the save has no entry " + std::string(key)); }
void ThrowKeyTaken(std::string_view key) {
  throw std::invalid_argument("the save already has an entry " + std::string(key));
}
void CheckRange(size_t index, size_t count, size_t size) {
  if (index > size || count > size - index)
    throw std::out_of_range("item " + std::to_string(index) + " of a saved list of " + std::to_string(size));
}

std::string KeyText(const std::string& key) { return key; }
std::string KeyText(int32_t key) { return std::to_string(key); }
std::string KeyText(uint64_t key) { return std::to_string(key); }
bool KeyFrom(std::string_view text, std::string& key) { return key = text, true; }
bool KeyFrom(std::string_view text, int32_t& key) { return engine::ParseNumber(text, key); }
bool KeyFrom(std::string_view text, uint64_t& key) { return engine::ParseNumber(text, key); }

}  // namespace storage_detail

void StorageContainer::WarnOfDeletion() {
  DebugUtil::LogWarning(
      "You are deleting some of the contents of the storage, please double check if you really want to do this");
}
void StorageContainer::WarnOfChangedStructure() {
  DebugUtil::LogWarning(
      "You are changing some structures of the storage, please double check if you really want to do this");
}
