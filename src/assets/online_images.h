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

// Downloads files from any address, a few at a time.
class CustomDownloadSubsystem : public GlobalSystem<CustomDownloadSubsystem>, public IUpdatable {
 public:
  static constexpr int32_t MaxDownloadCount = 4;
  using Response = engine::Callback<void(bool, const engine::HttpResponse*)>;  // null if there was no valid response

  void Download(std::string fileUrl, Response callback);
  void CancelAllDownloading();  // only those that wait; their callbacks get a failure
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

// Loads pictures by their address. Those downloaded since the game's start are cached on the device.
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

// Loads players' pictures by their Facebook id, and caches them until the game ends.
class FacebookPicMgr : public Manager<FacebookPicMgr> {
 public:
  // Gets the id and its picture, or null if there is no such player or no response.
  using Response = engine::Callback<void(const std::string&, std::shared_ptr<engine::Texture>)>;
  void GetFacebookPic(const std::string& fbId, Response callback);

 private:
  std::map<std::string, std::shared_ptr<engine::Texture>> facebookPicCache_;
};
