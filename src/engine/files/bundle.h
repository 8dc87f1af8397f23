#pragma once
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A zip file of assets. Its entries are named after the name and kind of the asset, "popup.template", in lower case.
// The comment of the zip file is the name of the bundle.
class Bundle {
 public:
  static std::shared_ptr<Bundle> Open(const std::string& path);  // null if it is missing or damaged
  static std::shared_ptr<Bundle> OpenMemory(std::string bytes);
  ~Bundle();
  const std::string& Name() const { return name_; }
  bool Read(std::string_view name, std::string_view kind, std::string& bytes) const;  // false: missing or damaged
  struct Entry {
    std::string name, kind;
  };
  const std::vector<Entry>& Entries() const { return entries_; }

 private:
  static std::shared_ptr<Bundle> Take(void* zip);
  void* zip_ = nullptr;
  mutable std::mutex mutex_;           // any thread may read, but only one at a time
  std::unique_ptr<std::string> kept_;  // the bytes of a bundle that was opened from memory
  std::string name_;
  std::vector<Entry> entries_;
};

// Sets the password of encrypted bundles, for opening and writing them from now on. Unencrypted ones can still be
// opened. Empty: new bundles aren't encrypted.
void SetBundleSecret(std::string secret);

struct BundleItem {
  std::string name, kind, bytes;
};
// Returns false if the file can't be written. Equal items give identical files, unless they are encrypted.
bool WriteBundle(const std::string& path, std::string_view bundleName, std::vector<BundleItem> items);

}  // namespace engine
