#include "assets/online_images.h"

#include <algorithm>

#include "assets/file_paths.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/settings/configuration_controller.h"
#include "engine/data/cipher.h"
#include "engine/draw/picture.h"
#include "engine/draw/texture.h"
#include "engine/files/files.h"
#include "engine/net/http_client.h"
#include "engine/object/log.h"

using namespace engine;

GAME_SYSTEM(CustomDownloadSubsystem);

namespace {

std::shared_ptr<Texture> Decode(std::string_view file) {
  Picture picture;
  return ReadPicture(file, picture) ? Texture::Make(picture.width, picture.height, picture.pixels) : nullptr;
}
bool Good(const HttpResponse& answer, std::string_view address) {
  if (answer.end != HttpEnd::Finished)
    DebugUtil::LogError("Response null. Server unreachable? Try again later. {0}", address);
  else if (answer.status < 200 || answer.status >= 300)
    DebugUtil::LogError("Unexpected response from server: {0}, StatusCode = {1}", address, answer.status);
  else
    return true;
  return false;
}

}  // namespace

// --- files

void CustomDownloadSubsystem::Download(std::string fileUrl, Response callback) {
  pendingDownloads_.emplace_back(std::move(fileUrl), std::move(callback));
}
void CustomDownloadSubsystem::CancelAllDownloading() {
  for (auto& waiting : std::exchange(pendingDownloads_, {}))
    Guarded(waiting.callback.Where(), [&] { waiting.callback(false, nullptr); });
}
void CustomDownloadSubsystem::Update(float) {
  if (currentDownloadCount_ >= MaxDownloadCount || pendingDownloads_.empty()) return;
  auto [address, callback] = std::move(pendingDownloads_.front());
  pendingDownloads_.pop_front();
  if (address.empty()) {
    DebugUtil::LogError("a picture was requested without an address");
    return callback(false, nullptr);
  }
  ++currentDownloadCount_;
  SendHttp({.address = address,
            .connectSeconds = 5,
            .seconds = 10,
            .onEnd = {this, [this, address, callback](const HttpResponse& answer) {
                        --currentDownloadCount_;
                        bool good = Good(answer, address);
                        callback(good, good ? &answer : nullptr);
                      }}});
}

// --- pictures by address

std::shared_ptr<Texture> OnlineImgManager::LoadLocal(const std::string& url) const {
  auto known = onlineImgs_.find(url);
  std::string bytes;
  return known != onlineImgs_.end() && ReadFile(known->second, bytes) == FileResult::Done ? Decode(bytes) : nullptr;
}
void OnlineImgManager::LoadImage(const std::string& url, TextureResponse callback, bool forceUpdateCache) {
  if (auto here = forceUpdateCache ? nullptr : LoadLocal(url)) return callback(true, here);
  DownloadImage(url, {this, [this, url, callback](bool good) {
                        auto texture = good ? LoadLocal(url) : nullptr;
                        callback(bool(texture), texture);
                      }});
}
void OnlineImgManager::LoadImage(const std::string& url, SpriteResponse callback, bool forceUpdateCache) {
  LoadImage(url,
            TextureResponse{this,
                            [callback](bool good, std::shared_ptr<Texture> texture) {
                              if (!good) return callback(false, nullptr);
                              auto sprite = std::make_shared<Sprite>(*MakeSprite(std::move(texture)));
                              sprite->pivot = {0, 0};
                              callback(true, std::move(sprite));
                            }},
            forceUpdateCache);
}
void OnlineImgManager::DownloadImage(const std::string& url, Callback<void(bool)> callback) {
  auto downloads = CustomDownloadSubsystem::Instance();
  if (!downloads) return callback(false);
  downloads->Download(url, {this, [this, url, callback](bool good, const HttpResponse* answer) {
                              if (!good) return callback(false);
                              // Name the file by a digest, because two addresses may have the same ending, and an
                              // address isn't a valid file name.
                              std::string file = FilePathTools::platformDownloadPath() + "/room_img/" + Md5(url);
                              if (ReplaceFile(file, answer->body) != FileResult::Done) return callback(false);
                              onlineImgs_[url] = file;
                              DebugUtil::Log("file saved, url = {0}, file = {1}", url, file);
                              callback(true);
                            }});
}

// --- players' pictures

void FacebookPicMgr::GetFacebookPic(const std::string& fbId, Response callback) {
  auto known = facebookPicCache_.find(fbId);
  if (known != facebookPicCache_.end()) return callback(fbId, known->second);
  bool number = std::all_of(fbId.begin(), fbId.end(), [](char c) { return c >= '0' && c <= '9'; });
  if (fbId.empty() || fbId == "0" || !number) return callback(fbId, nullptr);
  std::string address = Format("{0}/{1}/picture?width=84&height=84&type=normal",
                               ConfigurationController::Instance().Facebook_Graph_URL, fbId);
  SendHttp({.address = address,
            .connectSeconds = 5,
            .seconds = 20,
            .onEnd = {this, [this, fbId, callback](const HttpResponse& answer) {
                        auto texture = Good(answer, "a player's picture") ? Decode(answer.body) : nullptr;
                        if (texture) facebookPicCache_[fbId] = texture;
                        callback(fbId, texture);
                      }}});
}
