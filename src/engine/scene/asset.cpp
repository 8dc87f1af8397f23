#include "engine/scene/asset.h"

#include <unordered_map>

#include "engine/data/text.h"
#include "engine/object/log.h"

namespace engine {
namespace {
ReadAsset reader = nullptr;
auto& Known() {
  static auto* known = new std::unordered_map<std::string, std::weak_ptr<Asset>>;
  return *known;
}
}  // namespace

Asset::~Asset() = default;
void SetAssetReader(ReadAsset read) { reader = read; }
bool ReadAssetBytes(std::string_view kind, std::string_view address, std::string& bytes) {
  return reader && reader(kind, LowerAscii(address), bytes);
}

std::shared_ptr<Asset> detail_LoadAsset(std::string_view kind, std::string_view address,
                                        std::shared_ptr<Asset> (*decode)(std::string, std::string_view)) {
  std::string key = std::string(kind).append(":").append(LowerAscii(address));
  auto& known = Known()[key];
  if (auto asset = known.lock()) return asset;
  std::string bytes;
  std::string_view path = std::string_view(key).substr(kind.size() + 1);
  if (!reader || !reader(kind, path.substr(0, path.find('#')), bytes)) {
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

}  // namespace engine
