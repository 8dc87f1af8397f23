#include "engine/data/preferences.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <charconv>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <map>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>
#include <variant>

#include "engine/data/numbers.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"

namespace engine {
namespace {
using Steady = std::chrono::steady_clock;

enum Sql { kSet, kGet, kDelete, kDeleteAll, kBegin, kCommit, kRollback, kSqlCount };
constexpr std::array<const char*, kSqlCount> kSql{
    "INSERT INTO preference(key, value) VALUES(?1, ?2) ON CONFLICT(key) DO UPDATE SET value = ?2",
    "SELECT value FROM preference WHERE key = ?1",
    "DELETE FROM preference WHERE key = ?1",
    "DELETE FROM preference",
    "BEGIN IMMEDIATE",
    "COMMIT",
    "ROLLBACK"};
constexpr off_t kLongLog = 1 << 20;
constexpr int kPatienceMs = 10;  // how long to wait for other writers; a frame can't wait longer
constexpr auto kBetweenTries = std::chrono::seconds(1);

using Value = std::variant<std::monostate, int64_t, double, std::string>;  // monostate: deleted

template <class N>
N ToNumber(const std::string& text) {
  N number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}
int64_t ToInt(const Value& value) {
  if (auto* number = std::get_if<double>(&value)) return ToInteger<int64_t>(*number);
  if (auto* text = std::get_if<std::string>(&value)) return ToNumber<int64_t>(*text);
  return std::get<int64_t>(value);
}
double ToFloat(const Value& value) {
  if (auto* number = std::get_if<int64_t>(&value)) return double(*number);
  if (auto* text = std::get_if<std::string>(&value)) return ToNumber<double>(*text);
  return std::get<double>(value);
}
std::string ToText(Value value) {
  if (auto* text = std::get_if<std::string>(&value)) return std::move(*text);
  char digits[32];
  auto write = [&](auto number) { return std::string(digits, std::to_chars(digits, std::end(digits), number).ptr); };
  return std::holds_alternative<double>(value) ? write(std::get<double>(value)) : write(std::get<int64_t>(value));
}

// Changes that aren't in the file yet.
struct Changes {
  bool all = false;  // deletes everything in the file first
  std::map<std::string, Value, std::less<>> values;

  bool Any() const { return all || !values.empty(); }
  const Value* Find(std::string_view key) const {
    static const Value deleted;
    auto at = values.find(key);
    return at != values.end() ? &at->second : all ? &deleted : nullptr;
  }
  void Clear() {
    all = true;
    values.clear();
  }
  void Add(Changes later) {
    if (later.all) Clear();
    for (auto& [key, value] : later.values) values.insert_or_assign(key, std::move(value));
  }
};
}  // namespace

struct Preferences::Store {
  std::string path;
  sqlite3* db = nullptr;  // null: in memory only, or the file can't be opened yet
  std::array<sqlite3_stmt*, kSqlCount> statements{};
  Changes waiting, inside;             // inside: made by the current InTransaction()
  int depth = 0;                       // of nested calls of InTransaction()
  bool busy = false, refused = false;  // busy: another writer used the file; refused: the error is in the log already
  bool unread = false;                 // the file couldn't be read at the start, so it must not be overwritten
  Steady::time_point nextTry;
  // Commits only hand the data to the operating system. This thread flushes it to the disk.
  std::thread syncing;
  std::mutex lock;
  std::condition_variable wake;
  bool dirty = false, ending = false;
  std::mutex folding;  // held while SQLite's log is merged into the store: two threads would block each other

  // Damaged: the file can be read but isn't a valid store. No: it can't be opened now, for example because the disk is
  // full or busy, but it may be fine.
  enum class Opened { Yes, No, Damaged };
  Opened Open() {
    int result = sqlite3_open(path.c_str(), &db);
    auto step = [&](auto call) {
      if (result == SQLITE_OK) result = call();
    };
    sqlite3_busy_timeout(db, 2000);
    // Keep the files of SQLite's log when the game ends. They would have to be created again at the next start, which
    // fails if the disk is full by then.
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
    sqlite3_busy_timeout(db, kPatienceMs);
    if (result == SQLITE_OK) return Opened::Yes;
    LogFault(std::string("preferences: ") + sqlite3_errmsg(db));
    Close();
    return result == SQLITE_CORRUPT || result == SQLITE_NOTADB ? Opened::Damaged : Opened::No;
  }
  // Reads the whole file into memory, in case it can be read but not written. If even that fails, this run must not
  // overwrite anything in it.
  void ReadOnly() {
    sqlite3* file = nullptr;
    sqlite3_stmt* rows = nullptr;
    waiting.all = true;
    int result = sqlite3_open_v2(path.c_str(), &file, SQLITE_OPEN_READWRITE, nullptr);
    if (result == SQLITE_OK) {
      sqlite3_exec(file, "PRAGMA locking_mode = EXCLUSIVE", nullptr, nullptr, nullptr);
      result = sqlite3_prepare_v2(file, "SELECT value, key FROM preference", -1, &rows, nullptr);
      while (rows && (result = sqlite3_step(rows)) == SQLITE_ROW) waiting.values[TextOf(rows, 1)] = ValueOf(rows);
      sqlite3_finalize(rows);
    }
    sqlite3_close(file);
    const bool missing = access(path.c_str(), F_OK) != 0 && errno == ENOENT;  // after other errors it may still exist
    unread = result != SQLITE_DONE && result != SQLITE_ERROR && !missing;     // SQLITE_ERROR: it has no table yet
  }
  void Close() {
    for (auto*& s : statements) sqlite3_finalize(s), s = nullptr;
    sqlite3_close(db);
    db = nullptr;
  }
  void PutAside() {
    for (const char* end : {"", "-wal", "-shm"}) std::rename((path + end).c_str(), (path + ".damaged" + end).c_str());
  }
  void StartSyncing() {
    dirty = true;  // the last run may have left a long SQLite log
    syncing = std::thread([this] { SyncLoop(); });
  }

  static std::string TextOf(sqlite3_stmt* row, int column) {
    auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(row, column));
    return {bytes ? bytes : "", size_t(sqlite3_column_bytes(row, column))};
  }
  static Value ValueOf(sqlite3_stmt* row) {
    switch (sqlite3_column_type(row, 0)) {
      case SQLITE_INTEGER:
        return int64_t(sqlite3_column_int64(row, 0));
      case SQLITE_FLOAT:
        return sqlite3_column_double(row, 0);
      default:
        return TextOf(row, 0);
    }
  }
  // SQLite makes no copy of the text: Run clears the bindings before its caller frees it.
  static void BindText(sqlite3_stmt* s, int at, std::string_view text) {
    sqlite3_bind_text(s, at, text.data() ? text.data() : "", int(text.size()), SQLITE_STATIC);
  }
  template <class Read>
  bool Run(Sql sql, std::string_view key, const Value& value, Read read) {
    sqlite3_stmt* s = statements[sql];
    if (!s) return false;
    if (sql == kSet || sql == kGet || sql == kDelete) BindText(s, 1, key);
    if (auto* text = std::get_if<std::string>(&value)) BindText(s, 2, *text);
    if (auto* number = std::get_if<int64_t>(&value)) sqlite3_bind_int64(s, 2, *number);
    if (auto* number = std::get_if<double>(&value)) sqlite3_bind_double(s, 2, *number);
    int result = sqlite3_step(s);
    if (result == SQLITE_ROW) read(s);
    sqlite3_reset(s);
    sqlite3_clear_bindings(s);
    busy = result == SQLITE_BUSY || result == SQLITE_LOCKED;
    if (result == SQLITE_ROW || result == SQLITE_DONE) return true;
    if (!busy && !std::exchange(refused, true)) LogFault(std::string("preferences: ") + sqlite3_errmsg(db));
    return false;
  }
  bool Run(Sql sql, std::string_view key = {}, const Value& value = {}) {
    return Run(sql, key, value, [](auto*) {});
  }

  std::optional<Value> Read(std::string_view key) {
    for (auto* changes : {&inside, &waiting})
      if (auto* value = changes->Find(key)) return value->index() == 0 ? std::nullopt : std::optional(*value);
    std::optional<Value> found;
    Run(kGet, key, {}, [&](auto* row) { found = ValueOf(row); });
    return found;
  }
  bool Change(std::string_view key, Value value) {
    if (depth) return inside.values.insert_or_assign(std::string(key), std::move(value)), true;
    if (db && !waiting.Any() && Run(value.index() == 0 ? kDelete : kSet, key, value)) return MarkDirty(), true;
    waiting.values.insert_or_assign(std::string(key), std::move(value));
    return WriteWaiting();
  }

  bool WriteAll() {
    bool written = Run(kBegin) && (!waiting.all || Run(kDeleteAll));
    for (auto at = waiting.values.begin(); written && at != waiting.values.end(); ++at)
      written = Run(at->second.index() == 0 ? kDelete : kSet, at->first, at->second);
    if (written && Run(kCommit)) return true;
    const bool wasBusy = busy;
    if (!sqlite3_get_autocommit(db)) Run(kRollback);  // some errors have rolled it back already
    busy = wasBusy;
    return false;
  }
  // Writes all waiting changes in one transaction. If that fails because the disk is nearly full, merging the log into
  // the store may free enough space for a second try.
  bool WriteWaiting() {
    if (path.empty() || !waiting.Any()) return true;
    if (unread) return false;
    const bool soon = Steady::now() < nextTry;
    if (!db) {
      if (soon) return false;
      nextTry = Steady::now() + kBetweenTries;
      if (Open() != Opened::Yes) return false;
      StartSyncing();
    }
    if (!WriteAll()) {
      if (busy || soon) return false;
      Sync(0);
      if (!WriteAll()) return nextTry = Steady::now() + kBetweenTries, false;
    }
    waiting = {};
    refused = false;
    MarkDirty();
    return true;
  }
  void MarkDirty() {
    std::lock_guard hold(lock);
    dirty = true;
    wake.notify_one();
  }
  // Flushes SQLite's log to the disk, which is enough to make all writes durable. If the log is longer than `most`, it
  // is also merged into the store. Other writers aren't blocked: the log is truncated only when all of it has been
  // merged. Returns false if the log still has to be truncated.
  bool Sync(off_t most) {
    std::lock_guard alone(folding);
    std::string log = path + "-wal";
    int file = open(log.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return true;
    fdatasync(file);
    bool grown = lseek(file, 0, SEEK_END) > most;
    close(file);
    if (!grown) return true;
    sqlite3* own = nullptr;
    int stay = 1, logged = 0, folded = -1;
    bool cut = false;
    if (sqlite3_open(path.c_str(), &own) == SQLITE_OK) {
      sqlite3_file_control(own, nullptr, SQLITE_FCNTL_PERSIST_WAL, &stay);
      sqlite3_exec(own, "PRAGMA synchronous = FULL", nullptr, nullptr, nullptr);
      sqlite3_wal_checkpoint_v2(own, nullptr, SQLITE_CHECKPOINT_PASSIVE, &logged, &folded);
      cut = logged == folded &&
            sqlite3_wal_checkpoint_v2(own, nullptr, SQLITE_CHECKPOINT_TRUNCATE, nullptr, nullptr) == SQLITE_OK;
    }
    sqlite3_close(own);
    return cut;
  }
  void SyncLoop() {
    std::unique_lock hold(lock);
    while (true) {
      wake.wait(hold, [&] { return dirty || ending; });
      if (!ending) wake.wait_for(hold, std::chrono::milliseconds(500), [&] { return ending; });
      bool work = dirty;
      dirty = false;
      hold.unlock();
      bool done = !work || Sync(kLongLog);
      hold.lock();
      dirty |= !done && !ending;
      if (ending && !dirty) return;
    }
  }
};

Preferences::Preferences(std::string path) : store_(std::make_unique<Store>()) {
  store_->path = std::move(path);
  if (store_->path.empty()) return;
  auto opened = store_->Open();
  if (opened == Store::Opened::Damaged) {
    LogFault("the preferences are unreadable: putting them aside and starting with new ones");
    store_->PutAside();
    opened = store_->Open();
  }
  if (opened == Store::Opened::Yes) {
    store_->StartSyncing();
    return;
  }
  store_->ReadOnly();
  if (!store_->unread) LogFault("preferences can't be saved: they are kept in memory until the disk can be written to");
  store_->nextTry = Steady::now() + kBetweenTries;
}
Preferences::~Preferences() {
  store_->nextTry = {};
  store_->WriteWaiting();
  if (store_->syncing.joinable()) {
    {
      std::lock_guard hold(store_->lock);
      store_->ending = true;
      store_->wake.notify_one();
    }
    store_->syncing.join();
    store_->WriteWaiting();  // merging the log may have blocked the first attempt
  }
  // Closing merges the log into the store. The store must reach the disk before the log is discarded.
  if (store_->db) sqlite3_exec(store_->db, "PRAGMA synchronous = FULL", nullptr, nullptr, nullptr);
  store_->Close();
}

namespace {
std::unique_ptr<Preferences>& Game() {
  static std::unique_ptr<Preferences> own;
  return own;
}
}  // namespace
Preferences& Preferences::Get() {
  if (!Game()) Open("");
  return *Game();
}
bool Preferences::Open(std::string path) {
  Game().reset();
  Game() = std::make_unique<Preferences>(std::move(path));
  [[maybe_unused]] static const bool hooked = AtStage(Stage::EndOfFrame, "the preferences", [] {
    auto& store = *Get().store_;
    if (store.busy || Steady::now() >= store.nextTry) store.WriteWaiting();
  });
  return !Game()->store_->unread;
}

bool Preferences::SetInt(std::string_view key, int64_t value) { return store_->Change(key, value); }
bool Preferences::SetFloat(std::string_view key, double value) { return store_->Change(key, value); }
bool Preferences::SetText(std::string_view key, std::string_view value) {
  return store_->Change(key, std::string(value));
}
int64_t Preferences::GetInt(std::string_view key, int64_t otherwise) const {
  auto value = store_->Read(key);
  return value ? ToInt(*value) : otherwise;
}
double Preferences::GetFloat(std::string_view key, double otherwise) const {
  auto value = store_->Read(key);
  return value ? ToFloat(*value) : otherwise;
}
std::string Preferences::GetText(std::string_view key, std::string_view otherwise) const {
  auto value = store_->Read(key);
  return value ? ToText(std::move(*value)) : std::string(otherwise);
}
bool Preferences::Has(std::string_view key) const { return bool(store_->Read(key)); }
bool Preferences::Delete(std::string_view key) { return store_->Change(key, {}); }
bool Preferences::DeleteAll() {
  if (store_->depth) return store_->inside.Clear(), true;
  store_->waiting.Clear();
  return store_->WriteWaiting();
}

bool Preferences::InTransaction(const std::function<void()>& set) {
  if (store_->depth) return set(), true;
  ++store_->depth;
  try {
    set();
  } catch (...) {
    --store_->depth;
    store_->inside = {};
    throw;
  }
  --store_->depth;
  store_->waiting.Add(std::exchange(store_->inside, {}));
  return store_->WriteWaiting();
}
bool Preferences::Busy() const { return store_->busy; }
void Preferences::Flush() {
  if (store_->db) store_->Sync(kLongLog);
}

}  // namespace engine
