#include "launch/asset_check_manager.h"

#include "assets/file_paths.h"
#include "assets/version_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/game.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "engine/object/completion.h"
#include "engine/object/loop.h"
#include "ui/lobby_view.h"
#include "ui/notices/small_notices.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr double kPatience = 5, kEndless = 1e9;  // seconds

std::string Sizes(const std::vector<DownloadManager::Info>& infos) {
  constexpr double kMega = 1 << 20;
  double here = 0, all = 0;
  for (auto& info : infos) {
    if (info->downloadSize <= 0) return "";  // not known yet
    here += info->downloadedSize;
    all += info->downloadSize;
  }
  return all > 0 ? Format("{0:N1}M/{1:N1}M", here / kMega, all / kMega) : "";
}
bool InLobby() {
  for (auto& view : UIViewSystem::Instance()->OpenViews())
    if (dynamic_cast<IUILobbyView*>(view.get())) return true;
  return false;
}

}  // namespace

AssetCheckManager& AssetCheckManager::instance() {
  static auto* instance = new AssetCheckManager;
  return *instance;
}
AssetCheckManager::AssetCheckManager() {
  EventDispatcher::Instance().AddEventListener(DownloadFileError::kName, this, &AssetCheckManager::OnDownloadError);
}

Task<bool> AssetCheckManager::DownloadFiles(DownloadManager::Files files, Progress onProgress) {
  const bool all = co_await Fetch(std::move(files), onProgress, kEndless);
  if (!all) OnDownloadError();
  co_return all;
}
// Gives up when nothing has arrived for `patience` seconds. The rest is then downloaded during the game.
Task<bool> AssetCheckManager::Fetch(DownloadManager::Files files, Progress onProgress, double patience) {
  auto batch = New<DownloadBatch>();
  batch->Start(files);
  for (auto& info : batch->Infos())
    BiUtil::SendGameEvent(BiUtil::GameEventDownloadStart, info->fileName, info->downloadSize);
  double until = Time().realNow + patience;
  for (float before = 0; batch->Left();) {
    const float progress = batch->Progress();
    if (progress > before) until = Time().realNow + patience;
    if (Time().realNow > until && progress < 1) co_return false;
    before = progress;
    onProgress(progress, Sizes(batch->Infos()));
    co_await NextFrame();
  }
  onProgress(1, "");
  co_return !batch->Failed();
}

Task<bool> AssetCheckManager::LoadList() {
  constexpr double kLongest = 3;
  Completion<bool> loaded;
  VersionManager::Instance().LoadVersionFile({this, [loaded](bool good) { loaded.Set(good); }});
  const double until = Time().realNow + kLongest;
  co_await Until{[&] { return loaded.IsSet() || Time().realNow > until; }};
  co_return loaded.IsSet() && co_await loaded;
}
Task<DownloadStatus> AssetCheckManager::DownloadLevelRequiredResAsync(Progress onProgress) {
  auto& versions = VersionManager::Instance();
  if (!co_await LoadList()) co_return DownloadStatus{};
  auto files = versions.GetUpdateFilesDict(homeNeeds ? homeNeeds() : std::vector<AssetGroup>());
  if (files.empty()) co_return DownloadStatus{};
  const bool required = homeIsBare && homeIsBare();
  if (!required && !FilePathTools::HasRoom()) co_return DownloadStatus{};
  const bool all = co_await Fetch(std::move(files), onProgress, required ? kEndless : kPatience);
  if (!all) versions.EndProtect();  // the next check asks the server again
  if (!all && required) OnDownloadError();
  co_return DownloadStatus{all || required, all};
}

// The button of the error window leads home again. So the window is only shown while the game loads or the player
// returns home, otherwise the button would end whatever the player is playing.
void AssetCheckManager::OnDownloadError() {
  auto game = Main::Game();
  const bool comesHome = game && (game->IsIn(FsmStateType::Launch) || (game->IsInDecoration() && !InLobby()));
  if (!comesHome) return;
  DownloadManager::Instance().AbortAllDownloadTask();
  UIViewSystem::Instance()->Open<NetworkErrorView>();
}
