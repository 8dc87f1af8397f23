#include "engine/scene/asset.h"

#include <unordered_map>
#include <utility>

#include "engine/data/text.h"
#include "engine/object/log.h"

namespace engine {
namespace {
AssetReader reader;
auto& Known() {
  static auto* known = new std::unordered_map<std::string, std::weak_ptr<Asset>>;
  return *known;
}
std::string KeyOf(std::string_view kind, std::string_view address) {
  std::string key = std::string(kind).append(":"), lower = LowerAscii(address);
  return key.append(reader.complete && lower.find('/') == lower.npos ? reader.complete(kind, lower) : lower);
}
}  // namespace

Asset::~Asset() = default;
AssetReader SetAssetReader(ReadAsset read, CompleteAddress complete) { return std::exchange(reader, {read, complete}); }
bool ReadAssetBytes(std::string_view kind, std::string_view address, std::string& bytes) {
  return reader.read && reader.read(kind, LowerAscii(address), bytes);
}

std::shared_ptr<Asset> LoadAsset(std::string_view kind, std::string_view address, DecodeAsset decode) {
  std::string key = KeyOf(kind, address);
  if (auto asset = Known()[key].lock()) return asset;
  std::string bytes;
  std::string_view path = std::string_view(key).substr(kind.size() + 1);
  if (!reader.read || !reader.read(kind, path.substr(0, path.find('#')), bytes)) {
    Log("no " + std::string(kind) + " at " + std::string(address));
    return nullptr;
  }
  std::shared_ptr<Asset> asset;
  Guarded("reading " + std::string(address), [&] { asset = decode(std::move(bytes), address); });
  if (!asset) {
    LogFault("damaged " + std::string(kind) + " at " + std::string(address));
    return nullptr;
  }
  asset->address_ = address;
  Known()[key] = asset;
  return asset;
}

std::shared_ptr<Asset> FindLoadedAsset(std::string_view kind, std::string_view address) {
  auto at = Known().find(KeyOf(kind, address));
  return at == Known().end() ? nullptr : at->second.lock();
}
std::shared_ptr<Asset> KeepAsset(std::string_view kind, std::string_view address, std::shared_ptr<Asset> asset) {
  auto& known = Known()[KeyOf(kind, address)];
  if (auto earlier = known.lock()) return earlier;
  asset->address_ = address;
  known = asset;
  return asset;
}
void ForgetAssets(std::string_view folder) {
  std::string start = LowerAscii(folder).append("/");
  std::erase_if(Known(), [&](auto& known) {
    std::string_view address = std::string_view(known.first).substr(known.first.find(':') + 1);
    return address.starts_with(start) && address.find('/', start.size()) == address.npos;
  });
}
void ForgetAsset(std::string_view address) {
  std::string lower = LowerAscii(address);
  std::erase_if(Known(), [&](auto& known) { return known.first.substr(known.first.find(':') + 1) == lower; });
}

std::shared_ptr<Asset> TextAsset::Decode(std::string bytes, std::string_view) {
  auto asset = std::make_shared<TextAsset>();
  asset->text_ = std::move(bytes);
  return asset;
}

}  // namespace engine
