#pragma once
#include <memory>
#include <string>
#include <string_view>

namespace engine {

class Asset;
using DecodeAsset = std::shared_ptr<Asset> (*)(std::string bytes, std::string_view address);

// Something that content brings: a texture, an atlas, a template, a clip. Whoever shows it shares it.
class Asset {
 public:
  virtual ~Asset();
  const std::string& Address() const { return address_; }

 private:
  friend std::shared_ptr<Asset> LoadAsset(std::string_view, std::string_view, DecodeAsset);
  friend std::shared_ptr<Asset> KeepAsset(std::string_view, std::string_view, std::shared_ptr<Asset>);
  std::string address_;
};

// The asset of this address, without regard to case; none, with a line in the log, when there is none or when it is
// damaged. It is read once and shared as long as somebody holds it. What follows a '#' is for the decoder alone.
// A class of assets has   static constexpr const char* kKind;   its kind's name in the bundles, and
//                         static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
std::shared_ptr<Asset> LoadAsset(std::string_view kind, std::string_view address, DecodeAsset decode);
template <class T>
std::shared_ptr<T> LoadAsset(std::string_view address) {
  return std::static_pointer_cast<T>(LoadAsset(T::kKind, address, &T::Decode));
}

// Where the bytes come from: bundles, or a folder in tests. Answers false when there is no such asset.
using ReadAsset = bool (*)(std::string_view kind, std::string_view address, std::string& bytes);
// What a short address, in lower case, stands for: "common01atlas" for the atlas in the right resolution.
using CompleteAddress = std::string (*)(std::string_view kind, std::string_view address);
struct AssetReader {
  ReadAsset read = nullptr;
  CompleteAddress complete = nullptr;
};
AssetReader SetAssetReader(ReadAsset read, CompleteAddress complete = nullptr);  // answers the one before
bool ReadAssetBytes(std::string_view kind, std::string_view address, std::string& bytes);

// For those who read on other threads: what is loaded and held by somebody, and a way in for what was decoded there.
// When the same asset came in meanwhile, that one is answered.
std::shared_ptr<Asset> FindLoadedAsset(std::string_view kind, std::string_view address);
std::shared_ptr<Asset> KeepAsset(std::string_view kind, std::string_view address, std::shared_ptr<Asset> asset);
// The next load of what lies in this folder reads anew. Whoever holds an asset keeps it.
void ForgetAssets(std::string_view folder);
void ForgetAsset(std::string_view address);  // of any kind

// A text or any other bytes, for whoever asks for them to read.
class TextAsset : public Asset {
 public:
  static constexpr const char* kKind = "text";
  static constexpr bool kDecodesAnywhere = true;
  static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
  const std::string& Text() const { return text_; }

 private:
  std::string text_;
};

// Kinds that may be decoded on any thread say so:   static constexpr bool kDecodesAnywhere = true;
template <class T>
constexpr bool kDecodesAnywhere = requires { T::kDecodesAnywhere; };

}  // namespace engine
