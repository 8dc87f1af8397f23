#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

// Small values in one file, with any text as their keys. If a setter returns true, the value survives when the process
// is killed and, after a second, also a power cut. If it returns false, the disk has refused the value, or another
// writer is using the file: the value is kept in memory and written later. A damaged file is put aside, and a new one
// started. If the file merely can't be read at the start, this run never overwrites it and works in memory.
class Preferences {
 public:
  explicit Preferences(std::string path);  // empty: works in memory only, without errors
  ~Preferences();
  static Preferences& Get();  // the game's own; in memory only until Open()
  // Opens the game's own preferences. Returns false if the existing file can't be read now. The game must not start
  // then: the player would begin from scratch and lose all progress at the end of the run.
  static bool Open(std::string path);

  bool SetInt(std::string_view key, int64_t value);
  bool SetFloat(std::string_view key, double value);
  bool SetText(std::string_view key, std::string_view value);
  int64_t GetInt(std::string_view key, int64_t otherwise = 0) const;
  double GetFloat(std::string_view key, double otherwise = 0) const;
  std::string GetText(std::string_view key, std::string_view otherwise = "") const;
  bool Has(std::string_view key) const;
  bool Delete(std::string_view key);
  bool DeleteAll();

  // All changes that `set` makes reach the disk together or not at all. If `set` throws, they are dropped. Inside
  // `set`, the setters always return true.
  bool InTransaction(const std::function<void()>& set);
  // Returns true if the last access only failed because another writer was using the file. The game's own
  // preferences try again at the end of each frame.
  bool Busy() const;
  // Flushes everything to the disk now. Without this call, that happens within a second.
  void Flush();

 private:
  struct Store;
  std::unique_ptr<Store> store_;
};

}  // namespace engine
