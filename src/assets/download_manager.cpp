#include "assets/download_manager.h"

#include <optional>

#include "assets/file_paths.h"
#include "assets/reading_thread.h"
#include "assets/resources_manager.h"
#include "core/debug_util.h"
#include "core/device/sdk_events.h"
#include "core/services/analytics_service.h"
#include "core/services/version_service.h"
#include "core/subjects.h"
#include "engine/data/cipher.h"
#include "engine/data/text.h"

using namespace engine;
using Bi = BiUtil::CommonGameEventType;

namespace {

constexpr size_t kFragment = 10240;  // bytes
constexpr int32_t kConnectSeconds = 5, kSizeSeconds = 10;
constexpr int32_t kSilentAttempts = 4;  // in a row; then all waiting downloads fail as unreachable

void TellHead(Bi step, const DownloadInfo& info, int32_t size = 0) {
  BiUtil::SendCommonGameEvent(step, info.fileName, size, info.retry);
}
void Raise(const DownloadInfo& info, const char* stage) {
  EventManager::Instance().Trigger(SDKEvents::DownloadFileEvent{info.fileName, stage, info.downloadedSize, ""});
}

// Runs `work` on the thread that writes files, and returns its result on the main thread. If `work` throws, the result
// is `answer`.
template <class T, class F>
Completion<T> Aside(T answer, F work) {
  Completion<T> done;
  auto kept = std::make_shared<T>(std::move(answer));
  RunOnWriteThread([kept, work = std::move(work)]() mutable { *kept = work(); }, [kept, done] { done.Set(*kept); });
  return done;
}

// The file to which one attempt writes. Use it only on the thread that writes files.
struct TempFile {
  std::string path;
  FileResult state = FileResult::Done;   // after a failure nothing more is written, because there would be a gap
  std::optional<Md5Stream> digest = {};  // of the whole file, so that it needn't be read again

  void Append(const std::vector<std::string>& pieces) {
    if (state != FileResult::Done) return;
    std::string bytes;
    if (!digest && ReadFile(path, bytes) == FileResult::Done) digest.emplace().Add(bytes);  // data of earlier attempts
    if (!digest) digest.emplace();
    bytes = Join(pieces, "");
    digest->Add(bytes);
    state = AppendFile(path, bytes);
  }
};

struct Checked {
  FileResult state = FileResult::Failed;
  std::string md5;
  bool same = false;
};
Checked CheckAndSettle(TempFile& file, const std::string& md5, const std::string& target) {
  if (file.state != FileResult::Done) return {file.state, "", false};
  Checked checked{FileResult::Done, file.digest ? file.digest->Finish() : "", false};
  checked.same = file.digest && Trim(checked.md5) == Trim(md5);
  if (checked.same)
    checked.state = RenameDurably(file.path, target);
  else
    DeleteFile(file.path);
  return checked;
}

std::string AddressOf(const std::string& path) {
  std::string server = FilePathTools::ResourceServer();
  return server.empty() ? "" : server + "/" + path;
}

}  // namespace

struct DownloadManager::DownloadingTask {
  Info info;
  HttpCall request;  // the current one
  bool aborted = false;
  bool answered = false;  // the server has responded in any way
  bool brought = false;   // received data that the next attempt can continue
  std::shared_ptr<TempFile> file;
  std::vector<std::string> pieces;  // received since the last frame
  bool whole = false;               // the server sends the whole file, although only a part was requested
  bool failed = false;              // writing to the disk failed
};

BundleName BundleName::Of(std::string_view file) {
  const std::string whole = FilePathTools::NormalizePath(std::string(file));
  auto fields = Split(std::string_view(whole).substr(0, whole.size() - std::min<size_t>(whole.size(), 3)), '_');
  if (fields.size() < 3) return {};
  BundleName name{"", std::string(fields.end()[-2]), std::string(fields.back())};
  fields.resize(fields.size() - 2);
  name.path = Join({fields.begin(), fields.end()}, "/") + ".ab";
  return name;
}

// --- requesting files

DownloadManager::Info DownloadManager::Make(const std::string& file, std::string md5, std::string url,
                                            DownloadInfo::Complete done) {
  auto info = std::make_shared<DownloadInfo>();
  info->fileName = file;
  info->fileMd5 = std::move(md5);
  info->url = std::move(url);
  info->savePath = FilePathTools::platformDownloadPath() + "/" + file;
  info->tempPath = info->savePath + ".temp";
  info->onComplete = std::move(done);
  return info;
}
DownloadManager::Info DownloadManager::Queue(Info info) {
  pendingDownloads_.push_back(info);
  return info;
}
DownloadManager::Info DownloadManager::DownloadInSeconds(const std::string& file, std::string md5,
                                                         DownloadInfo::Complete done) {
  std::string name = FilePathTools::NormalizePath(file);
  std::string url = Versions::Get().GetRemoteAssetBundleUrl(name);
  return Queue(Make(name, std::move(md5), std::move(url), std::move(done)));
}
DownloadManager::Info DownloadManager::DownloadInSeconds(const std::string& folder, const std::string& file,
                                                         std::string md5, DownloadInfo::Complete done,
                                                         DownloadInfo::Progress progress) {
  std::string name = FilePathTools::NormalizePath(file);
  auto info = Make(name, std::move(md5), AddressOf(folder + "/" + name), std::move(done));
  info->onProgressChange = std::move(progress);
  return Queue(std::move(info));
}
DownloadManager::Info DownloadManager::DownloadInSeconds(const std::string& folder, const std::string& fileWithMd5,
                                                         ActivityResType type, DownloadInfo::Complete done) {
  const std::string whole = FilePathTools::NormalizePath(fileWithMd5);
  std::string url;
  if (type == ActivityResType::Activity || type == ActivityResType::Bundle)
    url = AddressOf((type == ActivityResType::Activity ? "activities/" : "bundles/") + folder + "/" + whole);
  else
    DebugUtil::LogError("DownloadInfo Error:{0}", "Non");
  auto name = BundleName::Of(whole);
  return Queue(Make(name.path, std::move(name.md5), std::move(url), std::move(done)));
}
void DownloadManager::SetMaxDownloadsCount(int32_t count) {
  maxDownloads_ = count;
  DebugUtil::Log("Set Max Downloads Count:{0}", count);
}

// --- running the downloads

void DownloadManager::OnFrame(float) {
  for (auto& [name, task] : downloadingTasks_)
    if (!task->pieces.empty()) ReadHttpStream(task).Detach();

  std::vector<Running> starting;
  for (auto at = pendingDownloads_.begin();
       at != pendingDownloads_.end() && int32_t(downloadingTasks_.size()) < maxDownloads_;) {
    auto task = std::make_shared<DownloadingTask>();
    task->info = *at;
    if (!downloadingTasks_.emplace((*at)->fileName, task).second) {  // waits for the result of the same file
      ++at;
      continue;
    }
    at = pendingDownloads_.erase(at);
    starting.push_back(std::move(task));
  }
  for (auto& task : starting) StartTask(task).Detach();
}

Task<> DownloadManager::StartTask(Running task) {
  Info info = task->info;
  bool hopeless = info->url.empty() || !SafeRelativePath(info->fileName);
  info->result = DownloadResult::Unknown;
  if (hopeless) {
    DebugUtil::LogError("cannot download '{0}'", info->fileName);
  } else {
    try {
      co_await HttpDownload(task);
    } catch (...) {
      LogCurrentException("a download");
    }
  }
  if (info->result == DownloadResult::Unknown) info->result = DownloadResult::Failed;
  if (task->aborted && info->result != DownloadResult::Success) info->result = DownloadResult::ForceAbort;
  if (auto known = downloadingTasks_.find(info->fileName); known != downloadingTasks_.end() && known->second == task)
    downloadingTasks_.erase(known);
  const bool last = info->retry < 1, lost = info->result == DownloadResult::ServerUnreachable;
  if (task->answered) silent_ = 0;
  if (info->result == DownloadResult::Success || task->aborted || hopeless) co_return FinishDownloadTask(info);
  if (lost && !task->answered && (++silent_ >= kSilentAttempts || last)) {
    silent_ = 0;
    pendingDownloads_.push_front(info);
    co_return FinishAll(std::exchange(pendingDownloads_, {}), DownloadResult::ServerUnreachable);
  }
  const bool free = lost && task->brought && !task->whole;
  if (last && !free) co_return FinishDownloadTask(info);
  if (!free) --info->retry;
  pendingDownloads_.push_back(info);
}

Completion<HttpResponse> DownloadManager::Send(Running task, HttpRequest request) {
  Completion<HttpResponse> ended;
  request.address = task->info->url;
  request.onEnd = {this, [ended](const HttpResponse& response) { ended.Set(response); }};
  task->request = SendHttp(std::move(request));
  return ended;
}

Task<> DownloadManager::HttpDownload(Running task) {
  DownloadInfo& info = *task->info;
  task->file = std::make_shared<TempFile>(info.tempPath);
  // Ask on the thread that writes files, because the previous attempt may still have data to write.
  auto size = Aside(int64_t(0), [path = info.tempPath] { return FileSize(path); });

  DebugUtil::Log("Start Download:{0}", info.fileName);
  TellHead(Bi::HeadFileStart, info);
  HttpRequest request;
  request.method = "HEAD";
  request.connectSeconds = kConnectSeconds;
  request.seconds = kSizeSeconds;
  HttpResponse head = co_await Send(task, std::move(request));
  task->answered = head.end == HttpEnd::Finished;
  if (head.end == HttpEnd::Aborted) TellHead(Bi::HeadFileAbort, info);
  if (head.end == HttpEnd::ConnectTimedOut || head.end == HttpEnd::TimedOut) TellHead(Bi::HeadFileTimeout, info);
  if (head.end == HttpEnd::Error || (head.end == HttpEnd::Finished && (head.status < 200 || head.status >= 400)))
    TellHead(Bi::HeadFileFailure, info);
  if (head.end != HttpEnd::Finished) {
    DebugUtil::Log("Download failed due to network for :{0}", info.fileName);
    info.result = DownloadResult::ServerUnreachable;
    co_return;
  }
  if (head.status != 200 && head.status != 206) {
    DebugUtil::LogError("statecode = {0}.Response is not ok! for: {1}", head.status, info.url);
    co_return;
  }
  // Servers that send a file in chunks don't provide its length.
  const auto length = head.Header("Content-Length");
  info.downloadSize = 0;
  if (!length.empty() && (!ParseNumber(length, info.downloadSize) || info.downloadSize < 0)) {
    DebugUtil::LogError("An error occured during download '{0}' due to {1}", info.fileName, "its size");
    co_return;
  }
  DebugUtil::Log("Will download {0} bytes for  '{1}'", info.downloadSize, info.fileName);
  TellHead(Bi::HeadFileSuccess, info, info.downloadSize);
  info.downloadedSize = int32_t(std::clamp<int64_t>(co_await size, 0, INT32_MAX));
  if (!task->aborted) co_await BreakPointDownload(task);
}

Task<> DownloadManager::BreakPointDownload(Running task) {
  DownloadInfo& info = *task->info;
  HttpRequest request;
  request.rangeFrom = info.downloadedSize;
  request.connectSeconds = kConnectSeconds;
  request.seconds = info.timeout;
  if (info.downloadSize) request.rangeTo = request.mostBytes = info.downloadSize;
  request.fragment = kFragment;
  request.onFragment = {this, [task](std::string piece) {
                          int status = task->request.Status();
                          if (status < 200 || status >= 300) return;
                          if (status != 206 && !task->whole) {
                            task->whole = true;
                            task->info->downloadedSize = 0;
                            RunOnWriteThread([file = task->file] { DeleteFile(file->path); }, [] {});
                          }
                          task->brought = true;
                          task->pieces.push_back(std::move(piece));
                        }};
  BiUtil::SendCommonGameEvent(Bi::DownloadFileStart, info.fileName, info.downloadedSize);
  HttpResponse response = co_await Send(task, std::move(request));
  ReadHttpStream(task).Detach();

  if (response.end != HttpEnd::Finished) {
    if (task->failed) co_return;
    DebugUtil::LogError("Response null. Server unreachable? Try again later. {0}", info.fileName);
    BiUtil::SendCommonGameEvent(Bi::DownloadFileFailure, info.fileName, "0", "rep=null");
    info.result = DownloadResult::ServerUnreachable;
    co_return;
  }
  if (response.status < 200 || response.status >= 300) {
    DebugUtil::LogError("Unexpected response from server: {0}, StatusCode = {1}", info.url, response.status);
    if (response.status == 416) DeleteFile(info.tempPath);  // the file was complete, or it has changed on the server
    BiUtil::SendCommonGameEvent(Bi::DownloadFileFailure, info.fileName, info.downloadedSize, response.status);
    co_return;
  }
  co_await TakeFile(task);
}

Task<> DownloadManager::TakeFile(Running task) {
  DownloadInfo& info = *task->info;
  Checked checked = co_await Aside(Checked(), [file = task->file, md5 = info.fileMd5, target = info.savePath] {
    return CheckAndSettle(*file, md5, target);
  });
  if (task->failed) co_return;
  if (checked.state != FileResult::Done) co_return WriteFailed(*task, checked.state);
  DebugUtil::Log("Download finished : {0}", info.savePath);
  if (checked.same) {
    DebugUtil::Log("md5 check success, move temp to final :{0}", info.fileName);
    info.result = DownloadResult::Success;
    info.currProgress = 1;
    if (ResourcesManager::Exists()) ResourcesManager::Instance().BundleReplaced(info.fileName);
  } else {
    DebugUtil::LogError("md5 error, retry download:{0} =>{1} ## {2}", info.tempPath, checked.md5, info.fileMd5);
    info.result = DownloadResult::Md5Error;
    info.currProgress = 0;
  }
  Raise(info, "finish");
  BiUtil::SendCommonGameEvent(Bi::DownloadFileSuccess, info.fileName, info.downloadedSize);
}

Task<> DownloadManager::ReadHttpStream(Running task) {
  auto pieces = std::exchange(task->pieces, {});
  if (pieces.empty()) co_return;
  size_t size = 0;
  for (auto& piece : pieces) size += piece.size();
  FileResult wrote = co_await Aside(FileResult::Failed, [file = task->file, pieces = std::move(pieces)] {
    file->Append(pieces);
    return file->state;
  });
  if (task->failed) co_return;
  if (wrote != FileResult::Done) co_return WriteFailed(*task, wrote);
  DownloadInfo& info = *task->info;
  info.downloadedSize += int32_t(size);
  // If the total size is unknown, the progress grows ever more slowly, so that the player still sees that something
  // arrives.
  const float here = float(info.downloadedSize);
  info.currProgress = here / (info.downloadSize > 0 ? float(info.downloadSize) : here + (1 << 20));
  Guarded(info.onProgressChange.Where(), [&] { info.onProgressChange(info.downloadedSize, info.downloadSize); });
}

void DownloadManager::WriteFailed(DownloadingTask& task, FileResult why) {
  DownloadInfo& info = *task.info;
  const char* stage = why == FileResult::DiskFull ? "DiskFullException" : "IOException";
  task.failed = true;
  info.result = DownloadResult::Failed;
  Raise(info, stage);
  BiUtil::SendCommonGameEvent(Bi::DownloadFileFailure, info.fileName, info.downloadedSize, stage);
  DebugUtil::LogError("An error occured while downloading {0} due to {1}.Cancelling!", info.tempPath, stage);
  task.request.Abort();
}

// --- ends

void DownloadManager::FinishDownloadTask(Info info) {
  std::vector<Info> ended{info};
  // Also finish the other requests for this file: they have it now, or would fail in the same way.
  if (info->result != DownloadResult::ForceAbort)
    std::erase_if(pendingDownloads_, [&](const Info& other) {
      bool twin = other->fileName == info->fileName && other->fileMd5 == info->fileMd5 && other->url == info->url;
      if (twin) ended.push_back(other);
      return twin;
    });
  for (auto& each : ended) {
    each->result = info->result;
    each->downloadSize = info->downloadSize;
    each->downloadedSize = info->downloadedSize;
    each->currProgress = info->currProgress;
    each->isFinished = true;
    Guarded(each->onComplete.Where(), [&] { each->onComplete(*each); });
  }
}

void DownloadManager::AbortDownloadTask(const std::string& file) {
  if (auto task = downloadingTasks_.find(file); task != downloadingTasks_.end()) AbortDownloadTask(*task->second);
}
void DownloadManager::AbortDownloadTask(const Info& info) {
  if (auto task = downloadingTasks_.find(info->fileName); task != downloadingTasks_.end() && task->second->info == info)
    AbortDownloadTask(*task->second);
}
void DownloadManager::AbortDownloadTask(DownloadingTask& task) {
  TellHead(Bi::HeadFileAbort, *task.info);
  task.aborted = true;
  task.info->isFinished = true;
  task.info->retry = 0;
  task.pieces.clear();  // the file may be requested again immediately; that continues from what is already written
  task.request.Abort();
}
void DownloadManager::AbortAllDownloadTask() {
  auto running = std::exchange(downloadingTasks_, {});
  for (auto& [name, task] : running) AbortDownloadTask(*task);
  FinishAborted(std::exchange(pendingDownloads_, {})).Detach();
}
Task<> DownloadManager::FinishAborted(std::deque<Info> waiting) {
  co_await NextFrame();
  FinishAll(std::move(waiting), DownloadResult::ForceAbort);
}
void DownloadManager::FinishAll(std::deque<Info> waiting, DownloadResult result) {
  for (auto& info : waiting) {
    info->result = result;
    FinishDownloadTask(info);
  }
}

// --- files on this device

void DownloadManager::CopyBundleToDownloadFolder(std::string from, std::string to, std::vector<std::string> names,
                                                 Callback<void(std::vector<CopyFailure>)> done, bool clear) {
  Copy(std::move(from), std::move(to), std::move(names), std::move(done), clear).Detach();
}
Task<> DownloadManager::Copy(std::string from, std::string to, std::vector<std::string> names,
                             Callback<void(std::vector<CopyFailure>)> done, bool clear) {
  auto failures = co_await Aside(std::vector<CopyFailure>(), [=] {
    std::vector<CopyFailure> failed;
    if (clear) AssetUtils::Empty(to);
    for (auto& name : names) {
      std::string file = "/" + name + ".ab", bytes, there;
      FileResult result = ReadFile(from + file, bytes);
      // Don't rewrite unchanged files: after an update most of them are unchanged, and reading is much faster than
      // writing.
      bool same = ReadFile(to + file, there) == FileResult::Done && there == bytes;
      if (result == FileResult::Done && !same) result = ReplaceFile(to + file, bytes);
      if (result != FileResult::Done) failed.push_back({name, result});
    }
    return failed;
  });
  for (auto& failure : failures) DebugUtil::LogError("{0}/{1}.ab copy error", from, failure.bundle);
  done(std::move(failures));
}

DownloadManager::Files DownloadManager::FiterUpdateFiles(const Files& files) {
  Files outdated;
  for (auto& [name, md5] : files) {
    std::string here = AssetUtils::BuildFileMd5(FilePathTools::platformDownloadPath() + "/" + name);
    if (here.empty() || Trim(here) != Trim(md5)) outdated.emplace(name, md5);
  }
  return outdated;
}
