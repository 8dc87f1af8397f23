#include "engine/files/files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>

namespace engine {
namespace fs = std::filesystem;
namespace {

FileResult FromErrno(int error) {
  if (error == ENOSPC || error == EDQUOT) return FileResult::DiskFull;
  return error == ENOENT ? FileResult::Missing : FileResult::Failed;
}
FileResult From(const std::error_code& error) {
  return error ? FromErrno(error.category() == std::system_category() || error.category() == std::generic_category()
                               ? error.value()
                               : EIO)
               : FileResult::Done;
}

struct Handle {
  int fd;
  ~Handle() {
    if (fd >= 0) close(fd);
  }
};

FileResult WriteAll(int fd, std::string_view bytes) {
  while (!bytes.empty()) {
    ssize_t wrote = write(fd, bytes.data(), bytes.size());
    if (wrote < 0 && errno == EINTR) continue;
    if (wrote <= 0) return wrote < 0 ? FromErrno(errno) : FileResult::DiskFull;
    bytes.remove_prefix(size_t(wrote));
  }
  return FileResult::Done;
}

FileResult FoldersFor(const std::string& path) {
  auto folder = fs::path(path).parent_path();
  return folder.empty() ? FileResult::Done : MakeFolder(folder);
}

}  // namespace

FileResult ReadFile(const std::string& path, std::string& bytes) {
  Handle file{open(path.c_str(), O_RDONLY | O_CLOEXEC)};
  if (file.fd < 0) return FromErrno(errno);
  struct stat info;
  if (fstat(file.fd, &info) != 0 || !S_ISREG(info.st_mode)) return FileResult::Failed;
  std::string all(size_t(info.st_size), '\0');
  size_t have = 0;
  while (have < all.size()) {
    ssize_t got = read(file.fd, all.data() + have, all.size() - have);
    if (got < 0 && errno == EINTR) continue;
    if (got < 0) return FromErrno(errno);
    if (got == 0) break;
    have += size_t(got);
  }
  all.resize(have);
  bytes = std::move(all);
  return FileResult::Done;
}

FileResult ReplaceFile(const std::string& path, std::string_view bytes) {
  if (auto made = FoldersFor(path); made != FileResult::Done) return made;
  std::string beside = path + ".new";
  FileResult result;
  {
    Handle file{open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644)};
    if (file.fd < 0) return FromErrno(errno);
    result = WriteAll(file.fd, bytes);
    if (result == FileResult::Done && fsync(file.fd) != 0) result = FromErrno(errno);
  }
  if (result == FileResult::Done) result = RenameFile(beside, path);
  if (result != FileResult::Done) unlink(beside.c_str());
  return result;
}
FileResult AppendFile(const std::string& path, std::string_view bytes) {
  if (auto made = FoldersFor(path); made != FileResult::Done) return made;
  Handle file{open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644)};
  return file.fd < 0 ? FromErrno(errno) : WriteAll(file.fd, bytes);
}
FileResult RenameFile(const std::string& from, const std::string& to) {
  return std::rename(from.c_str(), to.c_str()) == 0 ? FileResult::Done : FromErrno(errno);
}
FileResult RenameDurably(const std::string& from, const std::string& to) {
  {
    Handle file{open(from.c_str(), O_RDONLY | O_CLOEXEC)};
    if (file.fd < 0 || fsync(file.fd) != 0) return FromErrno(errno);
  }
  return RenameFile(from, to);
}
FileResult DeleteFile(const std::string& path) {
  return unlink(path.c_str()) == 0 ? FileResult::Done : FromErrno(errno);
}
FileResult DeleteFolder(const std::string& path) {
  std::error_code error;
  fs::remove_all(path, error);
  return From(error);
}
FileResult EmptyFolder(const std::string& path) {
  std::error_code error;
  std::vector<fs::path> inside;
  for (fs::directory_iterator at(path, error), end; !error && at != end; at.increment(error))
    inside.push_back(at->path());
  for (auto& p : inside)
    if (!error) fs::remove_all(p, error);
  return From(error);
}
FileResult MakeFolder(const std::string& path) {
  std::error_code error;
  fs::create_directories(path, error);
  return From(error);
}
bool LockFolder(const std::string& path) {
  const int file = open((path + "/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
  if (file < 0 || flock(file, LOCK_EX | LOCK_NB) == 0) return true;  // the open file keeps the lock
  const bool taken = errno == EWOULDBLOCK;                           // other errors: this disk doesn't support locks
  close(file);
  return !taken;
}
bool FileExists(const std::string& path) {
  std::error_code error;
  return fs::is_regular_file(path, error);
}
int64_t FileSize(const std::string& path) {
  std::error_code error;
  auto size = fs::file_size(path, error);
  return error ? -1 : int64_t(size);
}
std::vector<std::string> ListFiles(const std::string& folder, bool below) {
  std::vector<std::string> names;
  std::error_code error;
  for (fs::recursive_directory_iterator at(folder, fs::directory_options::skip_permission_denied, error), end;
       !error && at != end; at.increment(error)) {
    if (at->is_regular_file(error)) names.push_back(at->path().lexically_relative(folder).generic_string());
    if (!below) at.disable_recursion_pending();
  }
  std::sort(names.begin(), names.end());
  return names;
}

}  // namespace engine
