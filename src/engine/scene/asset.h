#pragma once
#include <memory>
#include <string>
#include <string_view>

namespace engine {

class Asset;
using DecodeAsset = std::shared_ptr<Asset> (*)(std::string bytes, std::string_view address);

// Something that is loaded from the game's content: a texture, an atlas, a template, a clip. All its users share it.
class Asset {
 public:
  virtual ~Asset();
  const std::string& Address() const { return address_; }

 private:
  friend std::shared_ptr<Asset> LoadAsset(std::string_view, std::string_view, DecodeAsset);
  friend std::shared_ptr<Asset> KeepAsset(std::string_view, std::string_view, std::shared_ptr<Asset>);
  std::string address_;
};

// Returns the asset at this address (case-insensitive), or null, with a line in the log, if it is missing or damaged.
// An asset is read once and shared as long as somebody holds it. What follows a '#' is only for the decoder.
// A class of assets has   static constexpr const char* kKind;   the name of its kind in the bundles, and
//                         static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
std::shared_ptr<Asset> LoadAsset(std::string_view kind, std::string_view address, DecodeAsset decode);
template <class T>
std::shared_ptr<T> LoadAsset(std::string_view address) {
  return std::static_pointer_cast<T>(LoadAsset(T::kKind, address, &T::Decode));
}

// Reads the bytes of an asset from the bundles or, in tests, from elsewhere. Returns false if there is no such asset.
using ReadAsset = bool (*)(std::string_view kind, std::string_view address, std::string& bytes);
// Turns a short, lower-case address into a full one: "common01atlas" into that of the atlas in the right resolution.
using CompleteAddress = std::string (*)(std::string_view kind, std::string_view address);
struct AssetReader {
  ReadAsset read = nullptr;
  CompleteAddress complete = nullptr;
};
AssetReader SetAssetReader(ReadAsset read, CompleteAddress complete = nullptr);  // returns the previous one
bool ReadAssetBytes(std::string_view kind, std::string_view address, std::string& bytes);

// For assets that are read on other threads; call both on the main thread. FindLoadedAsset returns null unless the
// asset is in memory. KeepAsset registers a decoded asset. If it has been loaded meanwhile, that one is returned.
std::shared_ptr<Asset> FindLoadedAsset(std::string_view kind, std::string_view address);
std::shared_ptr<Asset> KeepAsset(std::string_view kind, std::string_view address, std::shared_ptr<Asset> asset);
// The next load of an asset that lies directly in this folder reads it again. Its current users keep the old one.
void ForgetAssets(std::string_view folder);
void ForgetAsset(std::string_view address);  // the same for one address, of any kind

// A text or any other bytes, which the caller has to parse.
class TextAsset : public Asset {
 public:
  static constexpr const char* kKind = "text";
  static constexpr bool kDecodesAnywhere = true;
  static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
  const std::string& Text() const { return text_; }

 private:
  std::string text_;
};

// Asset classes that may be decoded on any thread declare   static constexpr bool kDecodesAnywhere = true;
template <class T>
constexpr bool kDecodesAnywhere = requires { T::kDecodesAnywhere; };

}  // namespace engine
