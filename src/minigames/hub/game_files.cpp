#include "minigames/hub/game_files.h"

#include "assets/version_manager.h"
#include "launch/detect_net_system.h"
#include "ui/view_system.h"

using namespace engine;

Downloader& GameFiles::Wanted() {
  if (!downloader_) downloader_ = DownloaderManager::Instance().CreateLittleGameDownloader(groups_());
  return *downloader_;
}
CommonRes::AssetState GameFiles::State() {
  if (running_) return CommonRes::AssetState::Downloading;
  // Until the game knows what else there is, the files that came with it count as complete.
  if (!VersionManager::Instance().GetRemoteVersion()) return CommonRes::AssetState::Downloaded;
  return Wanted().NeedDownload() ? CommonRes::AssetState::UnDownload : CommonRes::AssetState::Downloaded;
}
void GameFiles::Start() {
  if (State() != CommonRes::AssetState::UnDownload) return;
  part_ = 0;
  running_ = true;
  downloader_->OnDownloadProgressCallback.Add(
      {this, [this](int64_t all, int64_t here) { part_ = all > 0 ? float(double(here) / double(all)) : 0; }});
  downloader_->OnDownloadOverCallback.Add({this, &GameFiles::OnOver});
  downloader_->StartDownload();
}
void GameFiles::Cancel() {
  if (running_) downloader_->CancelDownload();
  running_ = false;
  downloader_ = nullptr;
}
void GameFiles::OnOver(bool good) {
  const bool wanted = running_;
  running_ = false;
  downloader_ = nullptr;  // so that State() checks again what is missing
  if (good || !wanted) return;
  auto notice = std::make_shared<NoticeUIData>();
  notice->DescString = "&key.UI_download_resources_error";
  notice->HasCloseButton = false;
  notice->OKButtonText = "&key.UI_BUTTON_Ok";
  UIViewSystem::Instance()->Open<NetNoticeView>(notice);
}
