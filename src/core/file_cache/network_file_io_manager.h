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

// Fetches small files, such as the pictures of announcements. However many ask for the same one, it comes once.
class NetworkFileIOManager : public Manager<NetworkFileIOManager> {
 public:
  // Whether it came, what came of it, and the server's status; 0 from memory and without an answer.
  using Response = engine::Callback<void(bool, FileBytes, int32_t)>;

  int32_t streamFragmentSize = 1 << 20;  // bytes
  int32_t timeout = 60;                  // seconds
  uint64_t maxCacheSize = 100 << 20;     // bytes on the disk
  int32_t maxCacheDays = 7;

  void InitImmediately() override;
  // At once, with the callback called inside, when it is here already; else none, and the callback comes later.
  FileBytes GetFileBytesWithUrl(const std::string& url, Response response = nullptr);
  bool IsImageDownloaded(const std::string& url);
  void RemoveGetFileBytesResponse(const std::string& url);  // nobody is told; the file still comes
  static std::string Url2Key(std::string_view url);

 private:
  struct Download {
    std::string url;
    DiskCache::Entry kept;  // what the last run brought
    std::string body;
    std::vector<Response> waiting;
  };
  void DownloadFile(const std::string& key);
  void OnEnd(const std::string& key, const engine::HttpResponse& answer);
  std::map<std::string, Download> downloads_;
  DiskCache disk_{""};
};
