#include "decoration/map/downloads.h"

#include <algorithm>

#include "assets/file_paths.h"
#include "assets/resources_manager.h"
#include "assets/version_manager.h"
#include "config/filled_text.h"
#include "core/services/texts_service.h"
#include "core/settings/atlas_config.h"
#include "decoration/tables.h"
#include "engine/data/text.h"
#include "launch/asset_check_manager.h"
#include "net/api_manager.h"
#include "ui/notices/fly_notice.h"

using namespace engine;

GAME_COMPONENT(UIAreaLoadingComponent);

namespace {

std::vector<AssetGroup> BundleOf(const std::string& atlas) {
  if (!AtlasConfigController::Instance().GetAtlasPath(atlas)) return {};
  const char* variant = ResourcesManager::Instance().IsSdVariant() ? "sd" : "hd";
  return {{"SpriteAtlas/" + atlas, Format("spriteatlas/{0}/{1}.ab", LowerAscii(atlas), variant)}};
}
UpdateFiles Missing(const std::vector<AssetGroup>& bundles) {
  return VersionManager::Instance().GetUpdateFilesDict(bundles);
}

}  // namespace

std::vector<AssetGroup> AssetCheckDecoration::GetResRequired(int32_t area) {
  return BundleOf(Format("Deco{0}Atlas", area));
}
// Small or outdated pictures are good enough until the right ones have been downloaded.
bool AssetCheckDecoration::IsMissing(int32_t area) {
  const auto bundles = GetResRequired(area);
  return !Missing(bundles).empty() && std::ranges::none_of(bundles, [](const AssetGroup& bundle) {
    const std::string folder = bundle.resPath.substr(0, bundle.resPath.rfind('/'));
    return FilePathTools::IsFileExists(folder + "/hd.ab") || FilePathTools::IsFileExists(folder + "/sd.ab");
  });
}
std::vector<AssetGroup> AssetCheckDecoration::GetActivityResRequired(const std::vector<std::string>& activities) {
  std::vector<AssetGroup> all;
  for (auto& activity : activities)
    for (auto& bundle : BundleOf(Format("Deco{0}Atlas", activity))) all.push_back(bundle);
  return all;
}

std::set<std::string> ActivityDecoDownloadManager::GetAllActivityName() {
  auto& tables = DecorationConfigManager::Instance();
  std::set<std::string> names;
  for (auto& look : tables.ActivityAreaStageConfigList()) names.insert(look.activityName);
  for (auto& item : tables.ItemConfigList())
    if (item.source == int32_t(ItemSourceType::Activity)) names.insert(item.sourceParam);
  names.erase("");
  return names;
}
bool ActivityDecoDownloadManager::IsDownloadedActivityDecoRes(const std::string& activity) {
  if (auto known = states_.find(activity); known != states_.end()) return known->second == DownloadState::Success;
  if (!Missing(AssetCheckDecoration::GetActivityResRequired({activity})).empty()) return false;
  states_[activity] = DownloadState::Success;
  return true;
}
Task<bool> ActivityDecoDownloadManager::DownloadActivityDecoRes(std::string activity) {
  if (IsDownloadedActivityDecoRes(activity)) co_return true;
  auto& state = states_.try_emplace(activity, DownloadState::Failure).first->second;
  if (state == DownloadState::Downloading) {
    co_await Until([&] { return state != DownloadState::Downloading; });
  } else {
    state = DownloadState::Downloading;
    const bool came = co_await AssetCheckManager::instance().DownloadFiles(
        Missing(AssetCheckDecoration::GetActivityResRequired({activity})));
    state = came ? DownloadState::Success : DownloadState::Failure;
  }
  co_return state == DownloadState::Success;
}

void UIAreaLoadingComponent::ShowBar(bool show) {
  bar_->node()->SetActive(show);
  download_->node()->SetActive(!show);
}
void UIAreaLoadingComponent::OnProgress(float part, const std::string&) {
  bar_->SetValue(part);
  percent_->SetText(Percent(int32_t(part * 100 + 0.5f)));
}
Task<> UIAreaLoadingComponent::OnDownload() {
  if (APIManager::Instance().HasNetwork()) {
    ShowBar(true);
    OnProgress(0, "");
    if (co_await AssetCheckManager::instance().DownloadFiles(Missing(AssetCheckDecoration::GetResRequired(area_)),
                                                             {this, &UIAreaLoadingComponent::OnProgress})) {
      Came();
      co_return;
    }
  }
  ShowBar(false);
  FlyNoticeView::Open(Texts::Get().Get("&key.UI_explain_fail"));
}
