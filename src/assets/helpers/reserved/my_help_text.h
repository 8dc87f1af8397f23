#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>
#include "assets/helpers/reserved/text_checks.h"
#include "engine/data/fields.h"
#include "engine/files/files.h"

// Texts, files and times.
namespace myHelp {

std::string SplitString(std::string_view x, std::string_view y, int32_t z);  // part z of x, split at "_"; y is ignored
inline int32_t StrToInt(std::string_view str) { return CommonUtils::StringToInt(str); }

engine::FileResult DelectDir(const std::string& srcPath);  // empties the folder
// Writes a single line. The file's name is converted to lower case.
engine::FileResult CreateFile(const std::string& path, std::string_view filename, std::string_view info);
std::string ReadTxt(const std::string& filePath);  // all its lines joined together
template <class T>
void SetJsonStrToObj(std::string_view str, T& obj) {  // members that are missing in the text keep their values
  engine::JsonReader in{std::string(str)};
  if (!str.empty()) engine::ReadFields(&obj, engine::FieldsOf<T>(), in);
}

int64_t UnixTimeToDateTime(double unixTimeStamp);  // local time in ms, with the time zone's offset of 1970
std::string TimeSpanToString(int64_t ms);          // "24:05", hours and minutes
inline std::string TimeSpanToString1(int64_t ms) { return TimeSpanToString(ms); }

template <class T>
std::vector<T> ClearRepetition(const std::vector<T>& list) {  // removes duplicates; the first of each stays
  std::vector<T> once;
  for (auto& item : list)
    if (std::find(once.begin(), once.end(), item) == once.end()) once.push_back(item);
  return once;
}

}  // namespace myHelp
