#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>
#include "assets/asset_group.h"
#include "core/enums/decoration.h"
#include "core/manager.h"
#include "engine/object/event.h"
#include "engine/object/task.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/bound.h"

// The bundles with the home world's pictures.
namespace AssetCheckDecoration {
std::vector<AssetGroup> GetResRequired(int32_t area);
bool IsMissing(int32_t area);  // this device has no pictures of it
std::vector<AssetGroup> GetActivityResRequired(const std::vector<std::string>& activities);  // looks of events
}  // namespace AssetCheckDecoration

// Downloads looks from events when the player wants to see them.
class ActivityDecoDownloadManager : public Manager<ActivityDecoDownloadManager> {
 public:
  static std::set<std::string> GetAllActivityName();  // events that have looks of their own
  bool IsDownloadedActivityDecoRes(const std::string& activity);
  // Returns true if the files are there afterwards. If they are already being downloaded, waits for that download.
  engine::Task<bool> DownloadActivityDecoRes(std::string activity);

 private:
  enum class DownloadState : int32_t { Downloading, Success, Failure };
  std::map<std::string, DownloadState> states_;
};

// Downloads the missing pictures of an area. Shows a button, then a progress bar.
class UIAreaLoadingComponent : public engine::Component, public Binds {
 public:
  void SetData(int32_t area) { area_ = area; }
  engine::Event<> Came;  // the pictures were downloaded
  void OnCreated() override { BindTo(node()); }

 private:
  engine::Task<> OnDownload();
  void OnProgress(float part, const std::string& sizes);
  void ShowBar(bool show);
  int32_t area_ = 0;
  Bound<engine::Button> download_{this, "DownloadButton", &UIAreaLoadingComponent::OnDownload};
  Bound<engine::Slider> bar_{this, "ProgressSlider"};
  Bound<engine::Label> percent_{this, "ProgressSlider/Text"};
};
