#pragma once
#include <fstream>
#include <iterator>
#include <string>

// Copies a save as a killed process would leave it: all files as they are at one moment, even though the game goes on
// writing.
inline void CopyAsKilled(const std::string& save, const std::string& to) {
  auto bytes = [&](const char* file) {
    std::ifstream from(save + file, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(from), {});
  };
  std::string log, all;
  do {
    log = bytes("-wal");
    all = bytes("");
  } while (log != bytes("-wal") || all != bytes(""));
  if (!log.empty()) std::ofstream(to + "-wal", std::ios::binary) << log;
  std::ofstream(to, std::ios::binary) << all;
}
