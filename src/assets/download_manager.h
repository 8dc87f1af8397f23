#pragma once
#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/enums/activity.h"
#include "core/manager.h"
#include "engine/data/ordered_map.h"
#include "engine/files/files.h"
#include "engine/net/http_client.h"
#include "engine/object/callback.h"
#include "engine/object/completion.h"
#include "engine/object/task.h"

enum class DownloadResult : int32_t {
  Unknown = -1,  // not ended yet
  Success,       // checked and in its place
  Failed,        // unusable response, or the disk failed
  TimeOut,
  ServerUnreachable,
  Md5Error,
  ForceAbort,
};

// The parts of a live event's bundle name: "shop_icons_<tag>_<md5>.ab" belongs to "shop/icons.ab". All are empty if the
// file isn't named like this.
struct BundleName {
  std::string path, tag, md5;
  static BundleName Of(std::string_view file);
};

// One requested file. Its state can be read at any time.
struct DownloadInfo {
  using Complete = engine::Callback<void(DownloadInfo&)>;
  using Progress = engine::Callback<void(int32_t, int32_t)>;  // received bytes, total bytes

  std::string fileName;  // below the download folder
  std::string fileMd5;
  std::string url;
  std::string savePath;
  std::string tempPath;  // partial file; the next attempt continues it, even after a restart
  float timeout = 20;    // seconds for one attempt
  int32_t downloadSize = 0;
  int32_t downloadedSize = 0;
  Complete onComplete;  // called once, but never during the call that requests or aborts the file
  Progress onProgressChange;
  int32_t retry = 3;  // attempts left after this one; interrupted ones with new data don't count
  float currProgress = 0;
  bool isFinished = false;
  DownloadResult result = DownloadResult::Unknown;
};

// Downloads files from the resource server into the download folder, a few at a time, in the order of the requests. A
// file is only moved to its final place when it is complete and has the right MD5. Writing and checking happen on
// another thread.
class DownloadManager : public Manager<DownloadManager> {
 public:
  using Info = std::shared_ptr<DownloadInfo>;
  using Files = engine::OrderedMap<std::string, std::string>;  // name -> MD5

  // Downloads a bundle of the remote manifest.
  Info DownloadInSeconds(const std::string& file, std::string md5, DownloadInfo::Complete done = nullptr);
  // Downloads a bundle from the server's folder for activities or bundles, by its BundleName.
  Info DownloadInSeconds(const std::string& folder, const std::string& fileWithMd5, ActivityResType type,
                         DownloadInfo::Complete done = nullptr);
  // Downloads any file from a folder of the server.
  Info DownloadInSeconds(const std::string& folder, const std::string& file, std::string md5,
                         DownloadInfo::Complete done, DownloadInfo::Progress progress);
  void SetMaxDownloadsCount(int32_t count);

  // The callbacks of an aborted file get ForceAbort in a later frame.
  void AbortDownloadTask(const std::string& file);  // only if it is running; a waiting one stays queued
  void AbortDownloadTask(const Info& info);         // the same, but only if it is running for this request
  void AbortAllDownloadTask();                      // including waiting ones
  void StopAllDownloadTask() { AbortAllDownloadTask(); }

  struct CopyFailure {
    std::string bundle;
    engine::FileResult why;
  };
  // Copies "<name>.ab" for each name from one folder to another, on another thread. With `clear`, the target folder is
  // emptied first. Calls `done` once, in a later frame, with the files that couldn't be copied.
  void CopyBundleToDownloadFolder(std::string from, std::string to, std::vector<std::string> names,
                                  engine::Callback<void(std::vector<CopyFailure>)> done, bool clear = false);
  // Returns the files that are missing on the device or differ. It reads all of them, which takes a while if there are
  // many.
  static Files FiterUpdateFiles(const Files& files);

  void OnFrame(float) override;

 private:
  struct DownloadingTask;
  using Running = std::shared_ptr<DownloadingTask>;
  static Info Make(const std::string& file, std::string md5, std::string url, DownloadInfo::Complete done);
  Info Queue(Info info);
  engine::Task<> StartTask(Running task);
  engine::Task<> HttpDownload(Running task);  // one attempt: requests the size, then the missing part
  engine::Task<> BreakPointDownload(Running task);
  engine::Task<> TakeFile(Running task);  // checks the received file and moves it to its final place
  engine::Completion<engine::HttpResponse> Send(Running task, engine::HttpRequest request);
  engine::Task<> ReadHttpStream(Running task);  // writes the received data to the disk
  void AbortDownloadTask(DownloadingTask& task);
  void WriteFailed(DownloadingTask& task, engine::FileResult why);
  engine::Task<> FinishAborted(std::deque<Info> waiting);
  void FinishAll(std::deque<Info> waiting, DownloadResult result);
  void FinishDownloadTask(Info info);
  engine::Task<> Copy(std::string from, std::string to, std::vector<std::string> names,
                      engine::Callback<void(std::vector<CopyFailure>)> done, bool clear);

  int32_t maxDownloads_ = 4;
  int32_t silent_ = 0;  // consecutive attempts without any response
  std::deque<Info> pendingDownloads_;
  std::map<std::string, Running> downloadingTasks_;  // by file name
};
