#pragma once
#include "assets/download_manager.h"
#include "core/services/analytics_service.h"
#include "game_folders.h"

// Downloads files from a real server, and records how each download has ended.
class Downloads : public GameFolders, protected AnalyticsService {
 protected:
  ~Downloads() override { EndGame(); }
  static DownloadManager& manager() { return DownloadManager::Instance(); }

  // Puts a file on the server, into the folder "new". Returns its MD5.
  std::string Put(const std::string& name, const std::string& bytes) {
    Write("server/android/new/" + name, bytes);
    return engine::Md5(bytes);
  }
  static std::string Here(const std::string& name) { return FilePathTools::platformDownloadPath() + "/" + name; }
  std::string Have(const std::string& name) const { return Read("device/DownLoad/android/" + name); }
  DownloadManager::Info Ask(const std::string& name, const std::string& md5,
                            DownloadInfo::Progress progress = nullptr) {
    auto hear = [this](DownloadInfo& info) { ended_.push_back(&info); };
    return asked_.emplace_back(manager().DownloadInSeconds("new", name, md5, {this, hear}, std::move(progress)));
  }
  // Waits until this many downloads have ended, and then a little longer, in case one of them ends twice.
  bool Ended(size_t count) {
    bool came = RunUntil([&] { return ended_.size() >= count; });
    Play(1);
    return came && ended_.size() == count;
  }
  // Returns the positions in the file at which the attempts began.
  std::vector<std::string> Begins() const {
    std::vector<std::string> begins;
    for (auto& [step, data] : steps_)
      if (step == 14) begins.push_back(data.at(1));
    return begins;
  }
  void SendCommonGameEvent(BiUtil::CommonGameEventType type, const std::vector<std::string>& data) override {
    auto step = int32_t(type);
    steps_.emplace_back(step, data);
    if (onStep_) onStep_(step);
  }

  GameServer& server_ = StartServer();
  std::vector<DownloadManager::Info> asked_;
  std::vector<DownloadInfo*> ended_;
  std::vector<std::pair<int32_t, std::vector<std::string>>> steps_;
  std::function<void(int32_t)> onStep_;
  Service<AnalyticsService> analytics_{this};
};

inline std::string Noise(size_t size, uint32_t seed = 1) {
  std::string bytes(size, '\0');
  for (char& c : bytes) c = char((seed = seed * 1664525 + 1013904223) >> 24);
  return bytes;
}
