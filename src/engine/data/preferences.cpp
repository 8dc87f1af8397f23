#include "engine/data/preferences.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <mutex>
#include <stdexcept>
#include <thread>

#include "engine/object/log.h"

namespace engine {
namespace {
enum Sql { kSet, kGet, kDelete, kDeleteAll, kBegin, kCommit, kRollback, kSqlCount };
constexpr std::array<const char*, kSqlCount> kSql{
    "INSERT INTO preference(key, value) VALUES(?1, ?2) ON CONFLICT(key) DO UPDATE SET value = ?2",
    "SELECT value FROM preference WHERE key = ?1",
    "DELETE FROM preference WHERE key = ?1",
    "DELETE FROM preference",
    "BEGIN IMMEDIATE",
    "COMMIT",
    "ROLLBACK"};
constexpr off_t kLongLog = 8 << 20;
struct Refused : std::runtime_error {
  using runtime_error::runtime_error;
};
}  // namespace

struct Preferences::Store {
  std::string path;
  sqlite3* db = nullptr;
  std::array<sqlite3_stmt*, kSqlCount> statements{};
  int depth = 0;  // of Together
  // Commits leave the data with the system; this thread has it written to the disk.
  std::thread syncing;
  std::mutex lock;
  std::condition_variable wake;
  bool dirty = false, ending = false;
  std::mutex folding;  // two at once would keep each other from it

  // Damaged is only what can be read and is no sound store: a full or busy disk says nothing about what lies there.
  enum class Opened { Yes, No, Damaged };
  Opened Open() {
    int result = sqlite3_open(path.empty() ? ":memory:" : path.c_str(), &db);
    auto step = [&](auto call) {
      if (result == SQLITE_OK) result = call();
    };
    sqlite3_busy_timeout(db, 2000);
    // The files beside the store stay when the game ends, so that a disk full by then can't keep it from opening.
    int stay = 1;
    sqlite3_file_control(db, nullptr, SQLITE_FCNTL_PERSIST_WAL, &stay);
    step([&] {
      return sqlite3_exec(db,
                          "PRAGMA page_size = 16384; PRAGMA journal_mode = WAL; PRAGMA synchronous = OFF; PRAGMA "
                          "wal_autocheckpoint = 0;"
                          "CREATE TABLE IF NOT EXISTS preference(key TEXT PRIMARY KEY, value) WITHOUT ROWID;",
                          nullptr, nullptr, nullptr);
    });
    step([&] {
      bool sound = false;
      int checked = sqlite3_exec(
          db, "PRAGMA quick_check(1)",
          [](void* to, int, char** values, char**) {
            *static_cast<bool*>(to) = values[0] && std::string_view(values[0]) == "ok";
            return 0;
          },
          &sound, nullptr);
      return checked == SQLITE_OK && !sound ? SQLITE_CORRUPT : checked;
    });
    for (size_t i = 0; i < kSqlCount; ++i)
      step([&] { return sqlite3_prepare_v2(db, kSql[i], -1, &statements[i], nullptr); });
    if (result == SQLITE_OK) return Opened::Yes;
    LogFault(std::string("preferences: ") + sqlite3_errmsg(db));
    Close();
    return result == SQLITE_CORRUPT || result == SQLITE_NOTADB ? Opened::Damaged : Opened::No;
  }
  // Goes on in memory with a copy of what the file holds.
  void OpenCopy() {
    sqlite3* file = nullptr;
    int result = sqlite3_open_v2(path.c_str(), &file, SQLITE_OPEN_READWRITE, nullptr);
    if (result == SQLITE_OK) sqlite3_exec(file, "PRAGMA locking_mode = EXCLUSIVE", nullptr, nullptr, nullptr);
    path.clear();
    Open();
    if (auto* copy = result == SQLITE_OK ? sqlite3_backup_init(db, "main", file, "main") : nullptr) {
      sqlite3_backup_step(copy, -1);
      sqlite3_backup_finish(copy);
    }
    sqlite3_close(file);
  }
  void Close() {
    for (auto*& s : statements) sqlite3_finalize(s), s = nullptr;
    sqlite3_close(db);
    db = nullptr;
  }
  void PutAside() {
    for (const char* end : {"", "-wal", "-shm"}) std::rename((path + end).c_str(), (path + ".damaged" + end).c_str());
  }
  // Runs a statement; answers the row's value through read.
  template <class Bind, class Read>
  int Run(Sql sql, Bind bind, Read read) {
    sqlite3_stmt* s = statements[sql];
    if (!s) return SQLITE_ERROR;
    bind(s);
    int result = sqlite3_step(s);
    if (result == SQLITE_ROW) read(s);
    sqlite3_reset(s);
    sqlite3_clear_bindings(s);
    if (result != SQLITE_ROW && result != SQLITE_DONE) LogFault(std::string("preferences: ") + sqlite3_errmsg(db));
    return result;
  }
  template <class Bind>
  void Change(Sql sql, Bind bind) {
    int result = Run(sql, bind, [](auto*) {});
    if (result != SQLITE_DONE && depth) throw Refused("the preferences could not be written");
    MarkDirty();
  }
  void MarkDirty() {
    if (path.empty()) return;
    std::lock_guard hold(lock);
    dirty = true;
    wake.notify_one();
  }
  // Run lets go of the text before the caller does.
  static void BindText(sqlite3_stmt* s, int at, std::string_view text) {
    sqlite3_bind_text(s, at, text.data() ? text.data() : "", int(text.size()), SQLITE_STATIC);
  }
  // Never holds up who writes meanwhile: the log alone makes it safe, and is folded into the store when it has grown.
  void Sync() {
    std::lock_guard alone(folding);
    std::string log = path + "-wal";
    int file = open(log.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return;
    fdatasync(file);
    bool grown = lseek(file, 0, SEEK_END) > kLongLog;
    close(file);
    if (!grown) return;
    sqlite3* own = nullptr;
    int stay = 1;
    if (sqlite3_open(path.c_str(), &own) == SQLITE_OK) {
      sqlite3_file_control(own, nullptr, SQLITE_FCNTL_PERSIST_WAL, &stay);
      sqlite3_exec(own,
                   "PRAGMA synchronous = FULL; PRAGMA busy_timeout = 5000;"
                   "PRAGMA wal_checkpoint(PASSIVE); PRAGMA wal_checkpoint(TRUNCATE);",
                   nullptr, nullptr, nullptr);
    }
    sqlite3_close(own);
  }
  void SyncLoop() {
    std::unique_lock hold(lock);
    while (true) {
      wake.wait(hold, [&] { return dirty || ending; });
      if (!ending) wake.wait_for(hold, std::chrono::milliseconds(500), [&] { return ending; });
      bool work = dirty;
      dirty = false;
      hold.unlock();
      if (work) Sync();
      hold.lock();
      if (ending && !dirty) return;
    }
  }
};

Preferences::Preferences(std::string path) : store_(std::make_unique<Store>()) {
  store_->path = std::move(path);
  auto opened = store_->Open();
  if (opened == Store::Opened::Damaged) {
    LogFault("unreadable preferences are put aside, and fresh ones started");
    store_->PutAside();
    opened = store_->Open();
  }
  if (opened != Store::Opened::Yes) {
    LogFault("no preferences can be written: they last as long as this run");
    store_->OpenCopy();
  }
  if (!store_->path.empty()) store_->syncing = std::thread([s = store_.get()] { s->SyncLoop(); });
}
Preferences::~Preferences() {
  if (store_->syncing.joinable()) {
    {
      std::lock_guard hold(store_->lock);
      store_->ending = true;
      store_->wake.notify_one();
    }
    store_->syncing.join();
  }
  // Closing folds the log into the store, which must have reached the disk before the log counts as done.
  sqlite3_exec(store_->db, "PRAGMA synchronous = FULL", nullptr, nullptr, nullptr);
  store_->Close();
}

namespace {
std::unique_ptr<Preferences>& Own() {
  static std::unique_ptr<Preferences> own;
  return own;
}
}  // namespace
Preferences& Preferences::Get() {
  if (!Own()) Open("");
  return *Own();
}
void Preferences::Open(std::string path) {
  Own().reset();
  Own() = std::make_unique<Preferences>(std::move(path));
}

void Preferences::SetInt(std::string_view key, int64_t value) {
  store_->Change(kSet, [&](auto* s) { Store::BindText(s, 1, key), sqlite3_bind_int64(s, 2, value); });
}
void Preferences::SetFloat(std::string_view key, double value) {
  store_->Change(kSet, [&](auto* s) { Store::BindText(s, 1, key), sqlite3_bind_double(s, 2, value); });
}
void Preferences::SetText(std::string_view key, std::string_view value) {
  store_->Change(kSet, [&](auto* s) { Store::BindText(s, 1, key), Store::BindText(s, 2, value); });
}
int64_t Preferences::GetInt(std::string_view key, int64_t otherwise) const {
  store_->Run(
      kGet, [&](auto* s) { Store::BindText(s, 1, key); }, [&](auto* s) { otherwise = sqlite3_column_int64(s, 0); });
  return otherwise;
}
double Preferences::GetFloat(std::string_view key, double otherwise) const {
  store_->Run(
      kGet, [&](auto* s) { Store::BindText(s, 1, key); }, [&](auto* s) { otherwise = sqlite3_column_double(s, 0); });
  return otherwise;
}
std::string Preferences::GetText(std::string_view key, std::string_view otherwise) const {
  std::string text(otherwise);
  store_->Run(
      kGet, [&](auto* s) { Store::BindText(s, 1, key); },
      [&](auto* s) {
        auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(s, 0));
        text.assign(bytes ? bytes : "", size_t(sqlite3_column_bytes(s, 0)));
      });
  return text;
}
bool Preferences::Has(std::string_view key) const {
  return store_->Run(kGet, [&](auto* s) { Store::BindText(s, 1, key); }, [](auto*) {}) == SQLITE_ROW;
}
void Preferences::Delete(std::string_view key) {
  store_->Change(kDelete, [&](auto* s) { Store::BindText(s, 1, key); });
}
void Preferences::DeleteAll() {
  store_->Change(kDeleteAll, [](auto*) {});
}

bool Preferences::Together(const std::function<void()>& set) {
  auto run = [&](Sql sql) { return store_->Run(sql, [](auto*) {}, [](auto*) {}) == SQLITE_DONE; };
  auto undo = [&] {
    if (!sqlite3_get_autocommit(store_->db)) run(kRollback);  // some errors have undone it already
  };
  if (store_->depth) return set(), true;
  if (!run(kBegin)) return false;
  ++store_->depth;
  try {
    set();
  } catch (const Refused&) {
    --store_->depth;
    undo();
    return false;
  } catch (...) {
    --store_->depth;
    undo();
    throw;
  }
  --store_->depth;
  if (!run(kCommit)) return undo(), false;
  store_->MarkDirty();
  return true;
}
void Preferences::Flush() {
  if (!store_->path.empty()) store_->Sync();
}

}  // namespace engine
