#include <gtest/gtest.h>

#include "assets/helpers/reserved/text_checks.h"
#include "assets/helpers/text_checks.h"
#include "core/reserved/clocks.h"
#include "core/services/texts_service.h"
#include "core/time/time_text.h"
#include "engine/platform/platform.h"

using namespace CommonUtils;

namespace {

struct Letters : TextsService {
  std::string Get(std::string_view key) const override { return std::string(prefix).append(1, key.back()); }
  std::string prefix;
  Service<TextsService> service{this};
};
struct Clock : engine::Platform {
  int64_t now = 0;
  int32_t winter = 60, summer = 120;
  int64_t summerFrom = INT64_MAX;
  int64_t NowMs() const override { return now; }
  int32_t ZoneOffsetMinutes(int64_t utc) const override { return utc >= summerFrom ? summer : winter; }
};
constexpr int64_t kHour = 3'600'000, kDay = 24 * kHour;

}  // namespace

TEST(TimeText, FormatsTheRemainingTime) {
  Letters letters;
  ResetLocalTime();
  struct {
    int64_t ms;
    const char *item, *brief, *full;
  } cases[] = {{90'061'000, "1d 1h", "1d 1h", "1d1h1m"},  {88'200'000, "1d 1h", "1d 1h", "1d0h30m"},
               {88'199'000, "1d", "1d", "1d0h29m"},       {3'600'000, "1h", "1h 0m", "01:00:00"},
               {3'661'000, "1h 1m", "1h 1m", "01:01:01"}, {60'000, "1m", "1m 0s", "00:01:00"},
               {59'000, "0m 59s", "0m 59s", "00:00:59"},  {0, "0m", "0m 0s", "00:00:00"},
               {-5'000, "0m", "0m 0s", "00:00:00"}};
  for (auto& c : cases) {
    EXPECT_EQ(FormatPropItemTime(c.ms), c.item) << c.ms;
    EXPECT_EQ(FormatLongToTimeStr(c.ms, false), c.brief) << c.ms;
    EXPECT_EQ(FormatLongToTimeStr(c.ms, true), c.full) << c.ms;
  }
  struct {
    int64_t ms;
    const char* text;
  } badges[] = {{3'599'000, "59:59"}, {5'400'000, "2h"}, {9'000'000, "2h"}, {129'600'000, "2d"}, {-1, "00:00"}};
  for (auto& b : badges) EXPECT_EQ(GetUnlimiteLeftTimeString(b.ms), b.text) << b.ms;
  letters.prefix = "_";
  EXPECT_EQ(FormatPropItemTime(60'000), "1m") << "the texts of the units are cached";
  ResetLocalTime();
  EXPECT_EQ(FormatPropItemTime(60'000), "1_m");
  ResetLocalTime();
}

TEST(TimeText, TimeStampsUseTheLocalTimeZone) {
  auto made = engine::New<Clock>();
  Clock& clock = *made;
  engine::Platform::Use(std::move(made));
  clock.now = 1'000 * kDay + 23 * kHour + kHour / 2;  // half past midnight, one hour east of Greenwich
  EXPECT_EQ(GetTimeStamp(), clock.now);
  EXPECT_EQ(GetZeroTimeStamp(), 1'001 * kDay);
  EXPECT_EQ(GetLocalZeroTimeStamp(), 1'001 * kDay - kHour);
  EXPECT_EQ(GetTimeStamp(clock.now, 2), 1'003 * kDay - kHour);
  clock.summerFrom = 1'000 * kDay;
  EXPECT_EQ(GetTimeStamp(), clock.now + kHour) << "an hour ahead in summer";
  engine::Platform::Use(nullptr);
  EXPECT_EQ(GetMonthAndDay(59ull * kDay), "03-01");
  EXPECT_EQ(GetTotalDays(2 * kDay - 1), 1);
}

TEST(TextChecks, AcceptOnlyValidEmailAddresses) {
  const std::string a64(64, 'a');
  for (const std::string& good : std::vector<std::string>{"a@bc.de", "john.doe-x_1@mail.example.com", " a@bc.de ",
                                                          a64 + "@bc.de", "jörg1@exämple.com", "a@b_c.museum"})
    EXPECT_TRUE(IsEmail(good)) << good;
  for (const std::string& bad : std::vector<std::string>{
           "", "@bc.de", "a@", "a@b.de", "a@bc", "a@bc.d", "a@bc.abcdefghij", "a@bc..de", "a.@bc.de", ".a@bc.de",
           "a b@bc.de", "a@b@cd.de", "a@-bc.de", "a@bc.d3", a64 + "a@bc.de", std::string(50'000, 'a') + "!"})
    EXPECT_FALSE(IsEmail(bad)) << bad.substr(0, 80);
}

TEST(TextChecks, MeasureCutAndConvertTexts) {
  EXPECT_EQ(GetStringLength("abc你好"), 7);
  EXPECT_EQ(GetStringLength("?😀"), 4);
  EXPECT_EQ(GetSubString("ab你好cd", 0, 5), "ab你好");
  EXPECT_EQ(GetSubString("ab你好cd", 3, 2), "好");
  EXPECT_TRUE(ContainsEmoji("hi 😀"));
  EXPECT_TRUE(ContainsEmoji("☀"));
  EXPECT_FALSE(ContainsEmoji("1/ 你好 é 2/g"));
  EXPECT_TRUE(IsMatchEmoji("hi 😀", R"(\ud83d[\udc00-\ude4f])"));
  EXPECT_FALSE(IsMatchEmoji("hi 🚀", R"(\ud83d[\udc00-\ude4f])"));
  EXPECT_FALSE(IsMatchEmoji("hi", "(")) << "an invalid pattern matches nothing";
  EXPECT_EQ(StringToIntList("3, -4,x,"), (std::vector<int32_t>{3, -4, 0, 0}));
  EXPECT_EQ(StringToIntList(""), std::vector<int32_t>{0});
  EXPECT_EQ(FirstCharToUpper("english"), "English");
  for (auto [n, up] : {std::pair{4, 3}, {5, 6}, {7, 6}, {8, 9}, {-1, 0}}) EXPECT_EQ(UpToMultipleOf3(n), up);
  EXPECT_EQ(IntToStringD2(61), "61");
  EXPECT_EQ(IntToStringD2(-1), "-1");
  EXPECT_EQ(IntToStringD2(7), "07");
}
