#pragma once
#include <memory>
#include <string>
#include <string_view>

namespace engine {

// Something that content brings: a texture, an atlas, a template, a clip. Whoever shows it shares it.
class Asset {
 public:
  virtual ~Asset();
  const std::string& Address() const { return address_; }

 private:
  friend std::shared_ptr<Asset> detail_LoadAsset(std::string_view, std::string_view,
                                                 std::shared_ptr<Asset> (*)(std::string, std::string_view));
  std::string address_;
};

std::shared_ptr<Asset> detail_LoadAsset(std::string_view kind, std::string_view address,
                                        std::shared_ptr<Asset> (*decode)(std::string bytes, std::string_view address));

// The asset of this address, without regard to case; none, with a line in the log, when there is none or when it is
// damaged. It is read once and shared as long as somebody holds it. What follows a '#' is for the decoder alone.
// A class of assets has   static constexpr const char* kKind;   its kind's name in the bundles, and
//                         static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
template <class T>
std::shared_ptr<T> LoadAsset(std::string_view address) {
  return std::static_pointer_cast<T>(detail_LoadAsset(T::kKind, address, &T::Decode));
}

// Where the bytes come from: bundles, or a folder in tests. Answers false when there is no such asset.
using ReadAsset = bool (*)(std::string_view kind, std::string_view address, std::string& bytes);
void SetAssetReader(ReadAsset read);
bool ReadAssetBytes(std::string_view kind, std::string_view address, std::string& bytes);

}  // namespace engine
