#include "core/utils.h"

#include <charconv>

#include "core/settings/settings.h"
#include "core/text/rijndael_manager.h"
#include "core/time/time_utils.h"
#include "core/time/units.h"
#include "engine/data/cipher.h"
#include "engine/data/document.h"
#include "engine/data/numbers.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"

using namespace engine;

namespace {

struct PlayerIdSettings {
  uint64_t DisplayOffset = 0;
};
uint64_t IdOffset() { return SettingsOf<PlayerIdSettings>("PlayerId").DisplayOffset; }

// Replaces the placeholder of one unit. Returns true if the text contains it.
bool FillUnit(std::string& text, char unit, int64_t amount) {
  const std::string one{'%', unit}, two = one + unit;
  const bool padded = text.find(two) != text.npos;
  if (!padded && text.find(one) == text.npos) return false;
  text = Replace(text, padded ? two : one, padded ? Format("{0:d2}", amount) : std::to_string(amount));
  return true;
}

void WriteIndented(std::string& to, const Document& value, const std::string& indent) {
  const bool list = value.GetKind() == Document::Kind::List;
  if (value.Size() == 0) {
    to += value.ToJson();
    return;
  }
  const std::string deeper = indent + "    ";
  to += list ? '[' : '{';
  for (size_t i = 0; i < value.Size(); ++i) {
    to += (i ? ",\n" : "\n") + deeper;
    if (!list) to += Document(value.Members()[i].first).ToJson() + ": ";
    WriteIndented(to, list ? value.Items()[i] : value.Members()[i].second, deeper);
  }
  to += "\n" + indent + (list ? ']' : '}');
}

}  // namespace

namespace Utils {

bool SaveToLocal(std::string_view key, std::string_view data) {
  auto sealed = RijndaelManager::Instance().EncryptStringToBytes(data);
  return sealed && Preferences::Get().SetText(key, ToBase64(*sealed));
}
std::string ReadFromLocal(std::string_view key, std::string_view otherwise) {
  if (!Preferences::Get().Has(key)) return std::string(otherwise);
  std::string sealed;
  if (FromBase64(Preferences::Get().GetText(key), sealed))
    if (auto text = RijndaelManager::Instance().DecryptStringFromBytes(sealed)) return *text;
  LogFault("the preference " + std::string(key) + " is damaged");
  return std::string(otherwise);
}

std::string PlayerIdToString(uint64_t id) {
  char digits[16];
  return {digits, std::to_chars(digits, digits + sizeof digits, id + IdOffset(), 16).ptr};
}
bool StringToPlayerId(std::string_view shown, uint64_t& id) {
  auto end = shown.data() + shown.size();
  uint64_t number = 0;
  auto read = std::from_chars(shown.data(), end, number, 16);
  if (read.ec != std::errc() || read.ptr != end) return false;
  id = number - IdOffset();
  return true;
}

int64_t TotalSeconds() { return int64_t(RoundHalfEven(double(Platform::Get().NowMs()) / 1000)); }
int64_t GetTimeStampSeconds() { return Platform::Get().NowMs() / 1000; }
int64_t GetTomorrowTimestamp() { return (GetTimeStampSeconds() / kDaySeconds + 1) * kDaySeconds; }
std::string GetTimeStampDateString(double milliseconds, std::string_view pattern) {
  return TimeUtils::FormatTime(TimeUtils::ToLocal(int64_t(milliseconds)), pattern);
}
std::string GetTimeString(std::string_view format, int32_t seconds) {
  std::string text(format);
  int64_t hours = seconds / 3600, minutes = seconds / 60, rest = seconds, milliseconds = int64_t(seconds) * 1000;
  if (FillUnit(text, 'd', seconds / kDaySeconds)) hours %= 24;
  if (FillUnit(text, 'h', hours)) minutes %= 60;
  text = Replace(text, "%ms", "\1");  // protects %ms from being read as minutes
  if (FillUnit(text, 'm', minutes)) rest %= 60;
  if (FillUnit(text, 's', rest)) milliseconds %= 1000;
  return Replace(text, "\1", std::to_string(milliseconds));
}

std::string GetMD5Hash(std::string_view text) {
  std::string ascii;
  while (!text.empty()) {
    char32_t c = NextCharacter(text);
    ascii.append(c < 0x10000 ? 1 : 2, c < 128 ? char(c) : '?');
  }
  return UpperAscii(Md5(ascii));
}
Query ParseQueryString(std::string_view text) {
  Query query;
  for (auto part : Split(text.substr(text.find('?') + 1), '&')) {
    auto pieces = Split(part, '=');
    query.emplace_back(pieces[0], pieces.size() == 2 ? pieces[1] : "");
  }
  return query;
}
std::string GetQueryValue(const Query& query, std::string_view name) {
  for (auto& [known, value] : query)
    if (EqualNoCase(known, name)) return value;
  return "";
}
std::string ConvertJsonString(std::string_view json) {
  Document value;
  if (!Document::Parse(std::string(json), value) || value.IsNull()) return std::string(json);
  std::string text;
  WriteIndented(text, value, "");
  return text;
}

void GetADIDByPlatformAsync(Callback<void(std::string, bool)> callback) {
  Post([callback] {
    auto& id = Platform::Get().advertisingId;
    callback(id, !id.empty());
  });
}

}  // namespace Utils
