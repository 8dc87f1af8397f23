#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

// Small values by free text as keys, kept in one file. What was set survives a killed process once the call returns,
// and a power cut after a second. An unreadable file is put aside and a fresh one started.
class Preferences {
 public:
  explicit Preferences(std::string path);  // empty: kept in memory only
  ~Preferences();
  static Preferences& Get();  // the game's own
  static void Open(std::string path);

  void SetInt(std::string_view key, int64_t value);
  void SetFloat(std::string_view key, double value);
  void SetText(std::string_view key, std::string_view value);
  int64_t GetInt(std::string_view key, int64_t otherwise = 0) const;
  double GetFloat(std::string_view key, double otherwise = 0) const;
  std::string GetText(std::string_view key, std::string_view otherwise = "") const;
  bool Has(std::string_view key) const;
  void Delete(std::string_view key);
  void DeleteAll();

  // All that is set inside stands together or not at all. False: the disk refused it, nothing has changed.
  bool Together(const std::function<void()>& set);
  // To the disk itself; anybody who sets anything can rely on it happening within a second without this.
  void Flush();

 private:
  struct Store;
  std::unique_ptr<Store> store_;
};

}  // namespace engine
