#include <filesystem>

#include "assets/asset_pack.h"
#include "assets/file_paths.h"
#include "assets/resources.h"
#include "assets/version_info.h"
#include "engine/draw/texture.h"
#include "engine/files/files.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"
#include "tests/bench.h"
#include "tests/built_content.h"

using namespace engine;

namespace {

// The content of this build, with an extra screen of 300 nodes made of its parts.
const char* const kScreen = "prefabs/ui/bench/cells";
const std::string& Content() {
  static const std::string folder = [] {
    std::string content = BuiltContent();
    std::string cells = "<Screen>";
    for (int i = 0; i < 49; ++i) cells += "<ItemCell icon=\"coin\" text=\"x2\"/>";
    WriteBundle(content + "/assetpack/prefabs/ui/bench.ab", "prefabs/ui/bench.ab",
                {{"cells", "template", cells + "</Screen>"}});
    UseAssetPack(content + "/assetpack");
    GetSpriteVariant("Common01Atlas", "badge");
    GetSpriteVariant("UIIconAllAtlas", "coin");
    return content;
  }();
  return folder;
}
void Show() {
  auto shown = Instantiate(kScreen, nullptr);
  DestroyNow(shown);
  FreeRetired();
}
void Forget() {
  ForgetTemplates();
  ResourcesManager::Instance().AssetBundleCache().Clear();
}

BENCH(
    screen_of_300_nodes_cold,
    .ours =
        [](int times) {
          Content();
          for (int i = 0; i < times; ++i) Forget(), Show();
        },
    .mostMs = 8, .times = 20);
BENCH(
    screen_of_300_nodes_kept,
    .ours =
        [](int times) {
          Content();
          for (int i = 0; i < times; ++i) Show();
        },
    .mostMs = 0.8, .times = 200);
BENCH(
    all_bundles_opened,
    .ours =
        [](int times) {
          std::string folder = Content() + "/assetpack/";
          for (int i = 0; i < times; ++i)
            for (auto& file : ListFiles(folder, true)) UseResult(Bundle::Open(folder + file));
        },
    .mostMs = 100, .times = 3);
BENCH(
    largest_atlas_read,
    .ours =
        [](int times) {
          Content();
          std::string bytes;
          for (int i = 0; i < times; ++i) {
            ReadAssetBytes("atlas", "spriteatlas/uiiconallatlas/hd/uiiconallatlas", bytes);
            UseResult(SpriteAtlas::Decode(std::move(bytes), ""));
          }
        },
    .mostMs = 30, .times = 5);
BENCH(
    picture_by_name,
    .ours =
        [](int times) {
          Content();
          for (int i = 0; i < times; ++i) {
            UseResult(GetSpriteVariant("UIIconAllAtlas", "coin"));
            UseResult(LoadSprite("AvatarAtlas/badge_duel"));
          }
        },
    .mostMs = 0.01, .times = 10000);
BENCH(
    kept_resource,
    .ours =
        [](int times) {
          Content();
          for (int i = 0; i < times; ++i) UseResult(LoadResource<Template>("Prefabs/UI/Common/ItemCell"));
        },
    .mostMs = 0.002, .times = 10000);

}  // namespace
