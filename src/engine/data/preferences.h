#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

// Small values by free text as keys, kept in one file. What was set survives a killed process once the call answers
// true, and a power cut after a second. False: the disk refused it, or somebody else writes just now; it is kept in
// memory and tried again by itself. A damaged file is put aside and a fresh one started; one that only can't be read at
// the start is never written over by that run, which lives in memory alone.
class Preferences {
 public:
  explicit Preferences(std::string path);  // empty: kept in memory only, and that is fine
  ~Preferences();
  static Preferences& Get();  // the game's own
  // False: what lies there can't be read now. Who played on would begin anew, and lose it all with the run.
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

  // All that is set inside reaches the disk together or not at all; none of it is kept when it throws.
  bool Together(const std::function<void()>& set);
  bool Busy() const;  // what was refused last only met somebody else who wrote: the next frame may do
  // To the disk itself; anybody who sets anything can rely on it happening within a second without this.
  void Flush();

 private:
  struct Store;
  std::unique_ptr<Store> store_;
};

}  // namespace engine
