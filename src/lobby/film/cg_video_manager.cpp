#include "lobby/film/cg_video_manager.h"

#include "core/global_defines.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "lobby/film/cg_subtitles.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/leave_game.h"
#include "ui/ui_root.h"

using namespace engine;

namespace {

constexpr float kSkipsAfter = 3;  // seconds

void Darken(bool dark) { UIRoot::Instance().worldRoot->Find("BlackMask")->SetActive(dark); }

const bool ends = (CookingDataUtils::StopVideo =
                       [] {
                         if (CGVideoManager::Exists()) CGVideoManager::Instance().StopVideo();
                       },
                   CookingDataUtils::ShowsVideo =
                       [] { return CGVideoManager::Exists() && CGVideoManager::Instance().IsVideoPlaying(); },
                   true);

}  // namespace

Task<> CGVideoManager::TryStartCG(Callback<void()> started) {
  auto& kept = CookingDataUtils::Instance();
  const std::string may = kept.GetStorageExtensionData(GlobalExtensionDataKey::CanShowCG);
  if (!may.empty() && may != "true") co_return;
  kept.SetStorageExtensionData(GlobalExtensionDataKey::CanShowCG, "false");
  if (!PreloadVideo(UIRoot::Instance().mRoot)) co_return;
  Darken(true);
  started_ = std::move(started);
  AudioSysManager::Instance()->StopAllMusic();
  over_ = {};
  auto over = over_;
  player_->Play();
  video_->GetBelow<CGSubtitleDisplayer>()->Begin().Detach();
  co_await over;
}

bool CGVideoManager::PreloadVideo(Ref<Node> parent) {
  video_ = Instantiate("CG/UICGVideo", parent);
  if (!video_) return false;
  // Hidden until the first picture of the film is ready.
  screen_ = video_->Find("RawImage_Video");
  screen_->SetActive(false);
  auto skip = video_->Find<Button>("SkipButton");
  skip->Clicked.Add({this, &CGVideoManager::StopVideo});
  skip->node()->SetActive(false);
  CallLater(kSkipsAfter, {skip.get(), [node = skip->node()] { node->SetActive(true); }});
  player_ = video_->Get<VideoPlayer>();
  player_->SetTarget(screen_);
  player_->PrepareCompleted.Add({this, &CGVideoManager::VideoPrepareCompleted});
  player_->Started.Add({this, &CGVideoManager::VideoStarted});
  player_->LoopPointReached.Add({this, &CGVideoManager::StopVideo});
  player_->ErrorReceived.Add({this, &CGVideoManager::VideoErrorReceived});
  player_->Prepare();
  return true;
}
void CGVideoManager::VideoPrepareCompleted() { ShowFirstPicture().Detach(); }
Task<> CGVideoManager::ShowFirstPicture() {
  auto screen = screen_;
  while (screen && player_ && player_->Frame() < 1) co_await NextFrame();
  if (screen) screen->SetActive(true);
}
void CGVideoManager::VideoStarted() {
  if (auto started = std::exchange(started_, nullptr)) started();
}
void CGVideoManager::VideoErrorReceived(std::string_view message) {
  LogFault(std::string(message));
  StopVideo();
}

void CGVideoManager::StopVideo() {
  if (player_) player_->Stop();
  if (video_) Destroy(video_);
  video_ = nullptr;
  Darken(false);
  over_.Set(true);
}
