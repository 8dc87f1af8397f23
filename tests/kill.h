#pragma once
#include <fstream>
#include <iterator>
#include <string>

// What a killed process leaves behind of its save: the files as they are at one moment, though the game goes on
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
