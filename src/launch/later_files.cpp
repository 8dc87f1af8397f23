#include "launch/later_files.h"

#include <algorithm>

#include "assets/asset_config.h"
#include "assets/download_batch.h"
#include "assets/file_paths.h"
#include "assets/resources_manager.h"
#include "assets/version_manager.h"
#include "core/join_lobby.h"
#include "core/manager.h"
#include "engine/data/text.h"
#include "engine/object/guard.h"
#include "engine/object/task.h"
#include "engine/platform/platform.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

namespace {
bool IsLater(const BundleState& part) {
  if (part.InInitialPacket) return false;
  const std::string bundle = LowerAscii(part.Path) + ".ab";
  return ResourcesManager::Instance().ShownInPlaceOf(bundle).empty() && !FilePathTools::IsFileExists(bundle);
}
}  // namespace

bool ComesLater(std::string_view bundle) {
  for (auto& group : AssetConfigController::Instance().Groups)
    for (auto& part : group.Paths)
      if (EqualNoCase(part.Path + ".ab", bundle)) return IsLater(part);
  return false;
}

namespace {

class LaterFiles : public Manager<LaterFiles> {
 public:
  // Files that fail are tried again at the next return home. A file that the server doesn't have doesn't hold up the
  // others.
  Task<> Fetch() {
    if (fetching_ || Platform::Get().reach == Reach::None) co_return;
    fetching_ = true;
    Guard over([self = Ref<LaterFiles>(this)] {
      if (self) self->fetching_ = false;
    });
    for (auto& [name, md5] : Missing()) {
      if (!FilePathTools::HasRoom()) co_return;
      // By now, the home world may have downloaded it, or a login may have brought a newer list.
      if (FilePathTools::IsFileExists(name)) continue;
      auto* newest = VersionManager::Instance().GetRemoteVersion()->Find(name);
      DownloadManager::Files one;
      one.emplace(name, newest ? newest->Md5 : md5);
      auto batch = New<DownloadBatch>();
      batch->Start(one);
      while (batch->Left()) co_await NextFrame();
      const auto result = batch->Infos().front()->result;
      if (result == DownloadResult::ServerUnreachable || result == DownloadResult::ForceAbort) co_return;
      if (result == DownloadResult::Success && name.starts_with("audio/"))
        AudioSysManager::Instance()->ResumeAllMusic();  // the game may have tried to play it before it was there
    }
  }

 private:
  static DownloadManager::Files Missing() {
    DownloadManager::Files files;
    auto& versions = VersionManager::Instance();
    if (!versions.GetRemoteVersion()) return files;
    for (auto& group : AssetConfigController::Instance().Groups)
      if (std::ranges::any_of(group.Paths, &IsLater))
        for (auto& file : versions.GetUpdateFilesDict(group.GroupName))
          if (ComesLater(file.first)) files.insert(file);
    return files;
  }
  bool fetching_ = false;
};

const bool joined = JoinLobby({.name = "LaterFiles", .onReturnHome = [](const FsmParamDecoration&) {
                                 LaterFiles::Instance().Fetch().Detach();
                                 return false;
                               }});

}  // namespace
