#include "core/reserved/utils.h"

#include <unicode/uchar.h>

#include <cstdlib>

#include "core/time/time_utils.h"
#include "core/time/units.h"
#include "engine/data/random.h"
#include "engine/motion/animator.h"
#include "engine/net/http_client.h"
#include "engine/object/completion.h"
#include "engine/platform/platform.h"

using namespace engine;

namespace {

template <class F>
std::string Filter(std::string_view text, F keeps) {
  std::string kept;
  while (!text.empty())
    if (char32_t c = NextCharacter(text); keeps(c)) AppendCharacter(kept, c);
  return kept;
}

}  // namespace

namespace Utils {

int64_t Countdown(int64_t seconds) { return seconds - TotalSeconds(); }
int64_t GetDayBySeconds(int64_t seconds) { return seconds / kDaySeconds; }
int64_t GetDayInterval(int64_t a, int64_t b) { return std::abs(GetDayBySeconds(a) - GetDayBySeconds(b)); }
bool IsSameDay(int64_t a, int64_t b) { return GetDayInterval(a, b) == 0; }
std::string GetDateString() { return TimeUtils::FormatTime(TimeUtils::LocalNow(), "MM/dd/yyyy HH:mm:ss"); }

std::string FormatNumber(FormatValue number) { return Format("{0:N0}", number); }
std::string FormatMoney(double amount) { return Format("{0:C2}", amount); }
std::string FormatSize(double bytes) {
  if (bytes <= 0) return "0K";
  if (bytes < 102.4) return "0.1K";
  return bytes < 1048576 ? Format("{0:F1}K", bytes / 1024) : Format("{0:F1}M", bytes / 1048576);
}
std::string GetLevelDisplay(int32_t level) { return std::to_string(level % 100); }

std::string Validate(std::string_view text) {
  return Filter(text, [](char32_t c) { return c < 0x10000 && !(U_MASK(u_charType(UChar32(c))) & U_GC_C_MASK); });
}
std::string RemoveEmoji(std::string_view text) {
  return Filter(text, [](char32_t c) { return c < 0x10000 || !u_hasBinaryProperty(UChar32(c), UCHAR_EMOJI); });
}

size_t RandomByWeight(const std::vector<int32_t>& weights, size_t otherwise) {
  int64_t all = 0;
  for (int32_t weight : weights) all += weight;
  int64_t drawn = int64_t(Chance().Fraction() * double(all));
  for (size_t i = 0; i < weights.size(); ++i)
    if ((drawn -= weights[i]) < 0) return i;
  return otherwise;
}
std::vector<int32_t> GetRandomList(int32_t first, int32_t last) {
  std::vector<int32_t> list;
  for (int64_t i = first; i <= last; ++i) list.push_back(int32_t(i));
  Chance().Shuffle(list);
  return list;
}

void JumpToAnimation(Ref<Animator> animator, std::string_view state, float part) {
  if (animator) animator->Play(state, part);
}
Task<std::string> WWWLoadText(std::string address) {
  Completion<std::string> body;
  SendHttp({.address = address, .onEnd = {&Platform::Get(), [body](const HttpResponse& answer) {
                                            body.Set(answer.Good() ? answer.body : "");
                                          }}});
  co_return co_await body;
}

}  // namespace Utils
