#pragma once
#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <string>

#include "core/manager.h"
#include "core/sub_system.h"
#include "engine/object/callback.h"

namespace engine {
struct HttpResponse;
struct Sprite;
class Texture;
}  // namespace engine

// Fetches files of any address, a few at a time.
class CustomDownloadSubsystem : public GlobalSystem<CustomDownloadSubsystem>, public IUpdatable {
 public:
  static constexpr int32_t MaxDownloadCount = 4;
  using Response = engine::Callback<void(bool, const engine::HttpResponse*)>;  // none: there was no good answer

  void Download(std::string fileUrl, Response callback);
  void CancelAllDownloading();  // those that wait; their callers hear of a failure
  int32_t CurrentDownloadCount() const { return currentDownloadCount_; }
  void Update(float) override;

 private:
  struct DownloadInfo {
    std::string fileUrl;
    Response callback;
  };
  std::deque<DownloadInfo> pendingDownloads_;
  int32_t currentDownloadCount_ = 0;
};

// Pictures by their address. What was fetched in this run is kept on the device.
class OnlineImgManager : public engine::Object, public Singleton<OnlineImgManager> {
 public:
  using TextureResponse = engine::Callback<void(bool, std::shared_ptr<engine::Texture>)>;
  using SpriteResponse = engine::Callback<void(bool, std::shared_ptr<const engine::Sprite>)>;
  void LoadImage(const std::string& url, TextureResponse callback, bool forceUpdateCache = false);
  void LoadImage(const std::string& url, SpriteResponse callback, bool forceUpdateCache = false);
  void DownloadImage(const std::string& url, engine::Callback<void(bool)> callback);

 private:
  std::shared_ptr<engine::Texture> LoadLocal(const std::string& url) const;
  std::map<std::string, std::string> onlineImgs_;  // address -> file
};

// Players' pictures by their Facebook id, each fetched once in a run.
class FacebookPicMgr : public Manager<FacebookPicMgr> {
 public:
  // The id and its picture; none: there is no such player, or no answer.
  using Response = engine::Callback<void(const std::string&, std::shared_ptr<engine::Texture>)>;
  void GetFacebookPic(const std::string& fbId, Response callback);

 private:
  std::map<std::string, std::shared_ptr<engine::Texture>> facebookPicCache_;
};
