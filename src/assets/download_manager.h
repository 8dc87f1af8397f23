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
  Failed,        // an answer or a disk that is of no use
  TimeOut,
  ServerUnreachable,
  Md5Error,
  ForceAbort,
};

// What the name of an event's bundle tells: "shop_icons_<tag>_<md5>.ab" belongs to "shop/icons.ab". Empty: it is none.
struct BundleName {
  std::string path, tag, md5;
  static BundleName Of(std::string_view file);
};

// One file that somebody asked for. It may be read at any time.
struct DownloadInfo {
  using Complete = engine::Callback<void(DownloadInfo&)>;
  using Progress = engine::Callback<void(int32_t, int32_t)>;  // bytes here, bytes of the whole file

  std::string fileName;  // below the download folder
  std::string fileMd5;
  std::string url;
  std::string savePath;
  std::string tempPath;  // what has come so far; the next attempt goes on from there, also after a restart
  float timeout = 20;    // seconds for one attempt
  int32_t downloadSize = 0;
  int32_t downloadedSize = 0;
  Complete onComplete;  // once, never inside the call that asked for the file or aborted it
  Progress onProgressChange;
  int32_t retry = 3;  // attempts left after this one; one that brought something new costs none
  float currProgress = 0;
  bool isFinished = false;
  DownloadResult result = DownloadResult::Unknown;
};

// Fetches files of the resource server into the download folder, a few at a time, in the order in which they were asked
// for. A file takes its place only whole and with the right MD5. Writing and checking go on beside the game.
class DownloadManager : public Manager<DownloadManager> {
 public:
  using Info = std::shared_ptr<DownloadInfo>;
  using Files = engine::OrderedMap<std::string, std::string>;  // name -> MD5

  // A bundle of the remote manifest.
  Info DownloadInSeconds(const std::string& file, std::string md5, DownloadInfo::Complete done = nullptr);
  // A bundle of a folder of activities or bundles, by its BundleName.
  Info DownloadInSeconds(const std::string& folder, const std::string& file_with_md5, ActivityResType type,
                         DownloadInfo::Complete done = nullptr);
  // A file in a folder of the server.
  Info DownloadInSeconds(const std::string& folder, const std::string& file, std::string md5,
                         DownloadInfo::Complete done, DownloadInfo::Progress progress);
  void SetMaxDownloadsCount(int32_t count);

  // Whoever asked for the file hears ForceAbort in a later frame.
  void AbortDownloadTask(const std::string& file);  // when it is running; one that waits stays
  void AbortDownloadTask(const Info& info);         // the same, unless the file comes for somebody else
  void AbortAllDownloadTask();                      // also all that wait
  void StopAllDownloadTask() { AbortAllDownloadTask(); }

  struct CopyFailure {
    std::string bundle;
    engine::FileResult why;
  };
  // Copies "<name>.ab" of each name from one folder to another, beside the game. Tells once, in a later frame, what
  // could not be copied.
  void CopyBundleToDownloadFolder(std::string from, std::string to, std::vector<std::string> names,
                                  engine::Callback<void(std::vector<CopyFailure>)> done, bool clear = false);
  // Those whose file is missing or another one. Reads all the files: takes its time when they are many.
  static Files FiterUpdateFiles(const Files& files);

  void OnFrame(float) override;

 private:
  struct DownloadingTask;
  using Running = std::shared_ptr<DownloadingTask>;
  static Info Make(const std::string& file, std::string md5, std::string url, DownloadInfo::Complete done);
  Info Queue(Info info);
  engine::Task<> StartTask(Running task);
  engine::Task<> HttpDownload(Running task);  // one attempt: how large it is, then the rest of it
  engine::Task<> BreakPointDownload(Running task);
  engine::Task<> TakeFile(Running task);  // checks what has come and puts it in its place
  engine::Completion<engine::HttpResponse> Send(Running task, engine::HttpRequest request);
  engine::Task<> ReadHttpStream(Running task);  // hands what came to the disk
  void AbortDownloadTask(DownloadingTask& task);
  void WriteFailed(DownloadingTask& task, engine::FileResult why);
  engine::Task<> FinishAborted(std::deque<Info> waiting);
  void FinishAll(std::deque<Info> waiting, DownloadResult result);
  void FinishDownloadTask(Info info);
  engine::Task<> Copy(std::string from, std::string to, std::vector<std::string> names,
                      engine::Callback<void(std::vector<CopyFailure>)> done, bool clear);

  int32_t maxDownloads_ = 4;
  int32_t silent_ = 0;  // attempts in a row to which nobody answered
  std::deque<Info> pendingDownloads_;
  std::map<std::string, Running> downloadingTasks_;  // by file name
};
