#include "decoration/map/area_pictures.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "assets/helpers/rewards.h"
#include "assets/resources_manager.h"
#include "core/settings/atlas_config.h"
#include "decoration/rules/town.h"
#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/draw/texture.h"
#include "engine/scene/asset.h"

using namespace engine;

namespace {

constexpr int kNarrow = 1024, kWide = 2048, kGap = 3;

struct Sheet {
  std::set<std::string> names;
  std::map<std::string, std::shared_ptr<const Sprite>> sprites;
};
auto& Sheets() {
  static auto* sheets = new std::map<int32_t, Sheet>;
  return *sheets;
}

// All that the map shows of it: what stands there, and the shape of what is still to come.
std::set<std::string> Shown(const DecoArea& area) {
  std::set<std::string> names;
  area.EachNode([&](DecoNode& node) {
    auto item = node.CurrentItem();
    if (!item && !node.Items().empty()) item = node.Items().front();
    if (item) names.insert(item->Config().buildingIcon);
  });
  return names;
}

// So many pixels of one picture, put at a place of another.
struct Copied {
  Sprite sprite;
  int x, y, width, height;  // in the atlas
  int to_x = 0, to_y = 0;
};
int Pack(std::vector<Copied>& pictures, int width) {
  StableSort(pictures, [](auto& a, auto& b) { return a.height > b.height; });
  int x = kGap, y = kGap, row = 0;
  for (auto& p : pictures) {
    if (x + p.width + kGap > width) x = kGap, y += row + kGap, row = 0;
    p.to_x = x, p.to_y = y;
    x += p.width + kGap;
    row = std::max(row, p.height);
  }
  return y + row + kGap;
}

}  // namespace

std::shared_ptr<const Sprite> DecoPicture(const DecoItem& item) {
  auto& icon = item.Config().buildingIcon;
  if (icon.empty()) return nullptr;
  const int32_t area = item.Node().Area().Id();
  if (auto sheet = Sheets().find(area); sheet != Sheets().end())
    if (auto own = sheet->second.sprites.find(icon); own != sheet->second.sprites.end()) return own->second;
  // Looks of events come in atlases of their own.
  const std::string atlas = Format("Deco{0}Atlas", item.GetActivityName());
  if (AtlasConfigController::Instance().GetAtlasPath(atlas)) return CommonUtils::GetSprite(atlas, icon, true);
  if (auto drawn = CommonUtils::LoadDecoItemIconSprite(area, icon)) return drawn;
  return CommonUtils::GetSprite("DecoCommonAtlas", std::string("house_") + icon.back(), true);
}

bool GatherPictures(const DecoArea& area) {
  auto names = Shown(area);
  Sheet& sheet = Sheets()[area.Id()];
  const std::string atlas = Format("Deco{0}Atlas", area.Id());
  auto& resources = ResourcesManager::Instance();
  const bool known = std::ranges::includes(sheet.names, names);
  std::string path = known ? "" : resources.GetExistingSpriteAtlasPath(atlas), bytes;
  AtlasFile file;
  if (path.empty() || !ReadAssetBytes("atlas", path, bytes) || !AtlasFile::Read(bytes, file)) {
    resources.UnloadSpriteAtlasByName(atlas);
    return false;
  }
  std::vector<Copied> pictures;
  for (auto& sprite : file.sprites) {
    const Rect& uv = sprite.uv;
    auto pixels = [](float part, int of) { return int(part * float(of) + 0.5f); };
    if (names.contains(sprite.name))
      pictures.push_back({sprite, pixels(uv.x, file.width), pixels(uv.y, file.height), pixels(uv.width, file.width),
                          pixels(uv.height, file.height)});
  }
  if (pictures.empty()) return false;
  const bool wide = std::ranges::any_of(pictures, [](auto& p) { return p.width + 2 * kGap > kNarrow; });
  const int width = wide ? kWide : kNarrow, height = Pack(pictures, width);
  std::vector<uint32_t> pixels(size_t(width * height));
  for (auto& p : pictures)
    for (int line = 0; line < p.height; ++line)
      std::copy_n(&file.pixels[size_t((p.y + line) * file.width + p.x)], p.width,
                  &pixels[size_t((p.to_y + line) * width + p.to_x)]);
  auto texture = Texture::Make(width, height, std::move(pixels));
  sheet = {names, {}};
  for (auto& p : pictures) {
    auto copy = std::make_shared<Sprite>(p.sprite);
    copy->texture = texture;
    copy->uv = {float(p.to_x) / float(width), float(p.to_y) / float(height), float(p.width) / float(width),
                float(p.height) / float(height)};
    sheet.sprites[p.sprite.name] = copy;
  }
  resources.UnloadSpriteAtlasByName(atlas);
  return true;
}
void ForgetPictures() { Sheets().clear(); }
