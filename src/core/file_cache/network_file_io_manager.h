#pragma once
#include <map>
#include <string>
#include <vector>
#include "core/file_cache/disk_cache.h"
#include "core/file_cache/file_memory_cache_manager.h"
#include "engine/object/callback.h"

namespace engine {
struct HttpResponse;
}

// Downloads small files, such as the pictures of announcements. Simultaneous requests for the same file share one
// download.
class NetworkFileIOManager : public Manager<NetworkFileIOManager> {
 public:
  // Called with: success, the bytes, and the server's status code, which is 0 if the file came from memory or the
  // server didn't answer.
  using Response = engine::Callback<void(bool, FileBytes, int32_t)>;

  int32_t streamFragmentSize = 1 << 20;  // bytes
  int32_t timeout = 60;                  // seconds
  uint64_t maxCacheSize = 100 << 20;     // bytes on the disk
  int32_t maxCacheDays = 7;

  void InitImmediately() override;
  // If the file is in memory, calls `response` immediately and also returns the bytes. Otherwise returns null and calls
  // `response` later, unless the url is empty.
  FileBytes GetFileBytesWithUrl(const std::string& url, Response response = nullptr);
  bool IsImageDownloaded(const std::string& url);
  void RemoveGetFileBytesResponse(const std::string& url);  // drops all callbacks for this file; the download goes on
  static std::string Url2Key(std::string_view url);

 private:
  struct Download {
    std::string url;
    DiskCache::Entry kept;  // from the disk cache
    std::string body;
    std::vector<Response> waiting;
  };
  void DownloadFile(const std::string& key);
  void OnEnd(const std::string& key, const engine::HttpResponse& answer);
  std::map<std::string, Download> downloads_;
  DiskCache disk_{""};
};
