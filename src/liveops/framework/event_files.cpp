#include "liveops/framework/event_files.h"

#include "assets/download_manager.h"
#include "assets/file_paths.h"
#include "core/debug_util.h"
#include "engine/data/text.h"
#include "engine/files/files.h"

using namespace engine;

namespace {

struct Place {
  std::string file, marker;
};
Place PlaceOf(std::string_view bundle) {
  const auto name = BundleName::Of(bundle);
  const std::string file = FilePathTools::platformDownloadPath() + "/" + name.path;
  return {file, file + "." + name.tag};
}
bool IsHere(const std::string& bundle) {
  const Place place = PlaceOf(bundle);
  return FileExists(place.marker) && FileExists(place.file);
}

}  // namespace

bool EventFiles::AreHere(const std::vector<std::string>& bundles) { return std::ranges::all_of(bundles, &IsHere); }

void EventFiles::Fetch(const std::string& eventId, const std::vector<std::string>& bundles) {
  for (auto& bundle : bundles) {
    if (IsHere(bundle) || !underway_.insert(bundle).second) continue;
    DownloadInfo::Complete done{this, [this, bundle](DownloadInfo& info) {
                                  underway_.erase(bundle);
                                  if (info.result == DownloadResult::ForceAbort) return;
                                  if (info.result != DownloadResult::Success)
                                    return DebugUtil::LogError("can not download : {0}", info.url);
                                  ReplaceFile(PlaceOf(bundle).marker, "");
                                  came();
                                }};
    DownloadManager::Instance().DownloadInSeconds(eventId, bundle, ActivityResType::Activity, std::move(done));
  }
}
