#include "decoration/map/area_pictures.h"

#include <algorithm>
#include <map>
#include <set>

#include "assets/resources_manager.h"
#include "core/settings/atlas_config.h"
#include "decoration/rules/town.h"
#include "engine/data/text.h"
#include "engine/draw/texture.h"
#include "engine/scene/asset.h"
#include "items/rewards.h"

using namespace engine;

namespace {

struct Sheet {
  std::string atlas;  // path of the source; larger pictures may be downloaded later
  std::set<std::string> names;
  std::map<std::string, std::shared_ptr<const Sprite>> sprites;
};
auto& Sheets() {
  static auto* sheets = new std::map<int32_t, Sheet>;
  return *sheets;
}

// The pictures that the map shows of an area: its buildings, and the shapes of those that aren't built yet.
std::set<std::string> Shown(const DecoArea& area) {
  std::set<std::string> names;
  area.EachNode([&](DecoNode& node) {
    auto item = node.CurrentItem();
    if (!item && !node.Items().empty()) item = node.Items().front();
    if (item) names.insert(item->Config().buildingIcon);
  });
  return names;
}

}  // namespace

std::shared_ptr<const Sprite> DecoPicture(const DecoItem& item) {
  auto& icon = item.Config().buildingIcon;
  if (icon.empty()) return nullptr;
  const int32_t area = item.Node().Area().Id();
  if (auto sheet = Sheets().find(area); sheet != Sheets().end())
    if (auto own = sheet->second.sprites.find(icon); own != sheet->second.sprites.end()) return own->second;
  // Looks from events have atlases of their own.
  const std::string atlas = Format("Deco{0}Atlas", item.GetActivityName());
  if (AtlasConfigController::Instance().GetAtlasPath(atlas)) return CommonUtils::GetSprite(atlas, icon, true);
  if (auto drawn = CommonUtils::LoadDecoItemIconSprite(area, icon)) return drawn;
  return CommonUtils::GetSprite("DecoCommonAtlas", "house_1", true);
}

std::shared_ptr<const Sprite> DecoIcon(const DecoItem& item) {
  const std::string atlas = Format("Deco{0}IconAtlas", item.Node().Area().Id());
  auto icon = AtlasConfigController::Instance().GetAtlasPath(atlas)
                  ? CommonUtils::GetSprite(atlas, item.Config().buildingIcon, true)
                  : nullptr;
  return icon ? icon : DecoPicture(item);
}
std::shared_ptr<const Sprite> AreaIcon(const std::string& name) {
  const char* atlas = "AreaIconAtlas";
  const bool exists = !name.empty() && AtlasConfigController::Instance().GetAtlasPath(atlas);
  return exists ? CommonUtils::GetSprite(atlas, name, true) : nullptr;
}
std::shared_ptr<const Sprite> DecoIcon(const DecoArea& area) {
  auto great = AreaIcon(area.Config().icon);
  area.EachNode([&](DecoNode& node) {
    auto item = node.Config().itemList.empty() ? nullptr : node.Item(node.Config().itemList.front());
    if (item && !great) great = CommonUtils::GetSprite("DecoTownAtlas", item->Config().buildingIcon, true);
  });
  return great;
}

bool GatherPictures(const DecoArea& area) {
  auto names = Shown(area);
  Sheet& sheet = Sheets()[area.Id()];
  const std::string atlas = Format("Deco{0}Atlas", area.Id());
  auto& resources = ResourcesManager::Instance();
  const std::string path = resources.GetExistingSpriteAtlasPath(atlas);
  const bool known = path == sheet.atlas && std::ranges::includes(sheet.names, names);
  std::string bytes;
  AtlasFile file;
  if (known || path.empty() || !ReadAssetBytes("atlas", path, bytes) || !AtlasFile::Read(bytes, file)) {
    resources.UnloadSpriteAtlasByName(atlas);
    return false;
  }
  file = file.Only(names);
  if (file.sprites.empty()) return false;
  auto texture = Texture::Make(file);
  sheet = {path, names, {}};
  for (Sprite& sprite : file.sprites) {
    sprite.texture = texture;
    auto name = sprite.name;
    sheet.sprites[name] = std::make_shared<Sprite>(std::move(sprite));
  }
  resources.UnloadSpriteAtlasByName(atlas);
  return true;
}
void ForgetPictures() { Sheets().clear(); }
