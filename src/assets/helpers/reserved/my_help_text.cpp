/*
 * Small conversions for texts, files and times; the file helpers pass failures on as a FileResult
 * or log them where shown.
 */
#include "assets/helpers/reserved/my_help_text.h"

#include "core/debug_util.h"
#include "core/time/units.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"

using namespace engine;

namespace myHelp {

std::string SplitString(std::string_view x, std::string_view, int32_t z) {
  auto parts = Split(x, '_');
  // "a_b_c" with z = 1 gives "b". A negative z turns into a huge size_t, so it gives an empty text
  // like any index past the end.
  return size_t(z) < parts.size() ? std::string(parts[size_t(z)]) : "";
}

FileResult DelectDir(const std::string& srcPath) {
  auto result = EmptyFolder(srcPath);
  if (result != FileResult::Done) DebugUtil::LogError("{0} could not be emptied", srcPath);
  return result;
}
FileResult CreateFile(const std::string& path, std::string_view filename, std::string_view info) {
  std::string file = path + "/" + LowerAscii(filename);
  DebugUtil::Log("Version path={0}", file);
  return ReplaceFile(file, std::string(info) + "\n");
}
std::string ReadTxt(const std::string& filePath) {
  std::string text;
  ReadFile(filePath, text);
  // This also removes the line end that CreateFile appends.
  std::erase_if(text, [](char c) { return c == '\r' || c == '\n'; });
  return text;
}

int64_t UnixTimeToDateTime(double unixTimeStamp) {
  return int64_t(unixTimeStamp) + Platform::Get().ZoneOffsetMinutes(0) * kMinuteMs;
}
std::string TimeSpanToString(int64_t ms) {
  // 86'700'000 ms are 1445 minutes and give "24:05"; hours don't wrap at 24, and seconds are cut
  // off.
  int64_t minutes = ms / kMinuteMs;
  return Format("{0:d2}:{1:d2}", minutes / 60, minutes % 60);
}

}  // namespace myHelp
