#pragma once
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A file of assets: an ordinary zip file. An entry is named by the asset's name and kind, "popup.template", in lower
// case; the file's comment holds the bundle's own name.
class Bundle {
 public:
  static std::shared_ptr<Bundle> Open(const std::string& path);  // none when it is missing or damaged
  static std::shared_ptr<Bundle> OpenMemory(std::string bytes);
  ~Bundle();
  const std::string& Name() const { return name_; }
  bool Read(std::string_view name, std::string_view kind, std::string& bytes) const;  // false: no such asset
  struct Entry {
    std::string name, kind;
  };
  const std::vector<Entry>& Entries() const { return entries_; }

 private:
  static std::shared_ptr<Bundle> Take(void* zip);
  void* zip_ = nullptr;
  mutable std::mutex mutex_;           // one reads at a time, on whatever thread
  std::unique_ptr<std::string> kept_;  // the bytes of one opened from memory
  std::string name_;
  std::vector<Entry> entries_;
};

// The password of enciphered bundles, for those that are opened or written from now on. Plain ones open all the same.
// Empty: new ones are plain.
void SetBundleSecret(std::string secret);

struct BundleItem {
  std::string name, kind, bytes;
};
// Equal items give equal files, byte by byte, unless they are enciphered. False: it could not be written.
bool WriteBundle(const std::string& path, std::string_view bundle_name, std::vector<BundleItem> items);

}  // namespace engine
