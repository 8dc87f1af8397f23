/*
 * Fetches files by address, from memory if possible, otherwise from the server, to which a copy on
 * the disk is offered for revalidation. GetFileBytesWithUrl answers at once or adds the callback
 * to the key's download; DownloadFile sends the request, and OnEnd fills the caches and calls
 * those who wait. An entry stays in downloads_ from the first request until OnEnd.
 */
#include "core/file_cache/network_file_io_manager.h"

#include "core/debug_util.h"
#include "engine/data/cipher.h"
#include "engine/net/http_client.h"
#include "engine/platform/platform.h"

using namespace engine;

void NetworkFileIOManager::InitImmediately() {
  disk_ = DiskCache(Platform::Get().dataFolder + "/HttpCache");
  disk_.Prune(maxCacheDays, maxCacheSize);
}
std::string NetworkFileIOManager::Url2Key(std::string_view url) { return url.empty() ? "" : Md5(url); }

FileBytes NetworkFileIOManager::GetFileBytesWithUrl(const std::string& url, Response response) {
  if (url.empty()) return DebugUtil::LogWarning("GetFileBytesWithUrl url is null or empty"), nullptr;
  const std::string key = Url2Key(url);
  if (auto bytes = FileMemoryCacheManager::Instance().GetDataFromMemoryCache(key)) {
    response(true, bytes, 0);
    return bytes;
  }
  auto [download, fresh] = downloads_.try_emplace(key);
  if (response) download->second.waiting.push_back(std::move(response));
  if (fresh) {
    download->second.url = url;
    DownloadFile(key);
  }
  return nullptr;
}
bool NetworkFileIOManager::IsImageDownloaded(const std::string& url) {
  // Looks only in memory, so a file that is merely on the disk gives false; the lookup also counts
  // as a use.
  return !url.empty() && FileMemoryCacheManager::Instance().GetDataFromMemoryCache(Url2Key(url));
}
void NetworkFileIOManager::RemoveGetFileBytesResponse(const std::string& url) {
  // Keep the entry itself, because the fragments and OnEnd still look it up.
  if (auto known = downloads_.find(Url2Key(url)); known != downloads_.end()) known->second.waiting.clear();
}

void NetworkFileIOManager::DownloadFile(const std::string& key) {
  auto& download = downloads_[key];
  HttpRequest request{.address = download.url, .seconds = double(timeout), .fragment = size_t(streamFragmentSize)};
  if (disk_.Read(key, download.kept)) request.headers.emplace_back("If-None-Match", download.kept.mark);
  request.onFragment = {this, [this, key](std::string part) { downloads_[key].body += part; }};
  request.onEnd = {this, [this, key](const HttpResponse& answer) { OnEnd(key, answer); }};
  SendHttp(std::move(request));
}
void NetworkFileIOManager::OnEnd(const std::string& key, const HttpResponse& answer) {
  // Remove it first, because a callback may request the same file again.
  Download download = std::move(downloads_[key]);
  downloads_.erase(key);
  // 304 means that the kept disk copy is still current; the server sends no body then, so the kept
  // one is used.
  const bool unchanged = answer.status == 304;
  auto bytes = std::make_shared<const std::string>(std::move(unchanged ? download.kept.body : download.body));
  if (answer.end == HttpEnd::Finished)
    DebugUtil::Log("download finished : {0} , isSuccess : {1} , StatusCode : {2}", download.url, answer.Good(),
                   answer.status);
  else
    DebugUtil::LogError("download unfinished : {0}", download.url);
  // Don't cache the body of an error response.
  if (answer.Good()) {
    FileMemoryCacheManager::Instance().AddDataToMemoryCache(key, bytes);
    // An unchanged file isn't rewritten and keeps its old date, so Prune counts its age from the
    // last real download.
    if (!unchanged) disk_.Write(key, {std::string(answer.Header("ETag")), *bytes});
  }
  // Callers see 200 for a revalidated file and 0 if the transfer didn't finish.
  const int32_t status = unchanged ? 200 : answer.end == HttpEnd::Finished ? answer.status : 0;
  for (auto& tell : download.waiting) Guarded(tell.Where(), [&] { tell(answer.Good(), bytes, status); });
}
