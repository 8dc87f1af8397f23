#include <gtest/gtest.h>

#include "engine/data/document.h"
#include "engine/data/fields.h"
#include "engine/data/numbers.h"
#include "engine/data/random.h"
#include "engine/data/text.h"

using namespace engine;

namespace {

TEST(Format, FormatsValuesByTheirPlaceholders) {
  EXPECT_EQ(Format("{0}d{1:d2}h", 3, 7), "3d07h");
  struct {
    const char* format;
    FormatValue value;
    const char* text;
  } cases[] = {
      {"{0:N0}", 1234567, "1,234,567"},
      {"{0:N0}", -999, "-999"},
      {"{0:F1}", 2.25, "2.3"},
      {"{0:F2}", 2.675, "2.68"},
      {"{0:F1}", 0.35f, "0.4"},
      {"{0:F1}", 3, "3.0"},
      {"{0:d3}", -5, "-005"},
      {"{0:N2}", int64_t(9007199254740993), "9,007,199,254,740,993.00"},
      {"{0:F1}", 9.96, "10.0"},
      {"{0:F1}", -0.04, "0.0"},
      {"{0:N1}", 1234567.89, "1,234,567.9"},
      {"{0:#0.00}", 0.99, "0.99"},
      {"{0:#0.0}", -1.25, "-1.3"},
      {"{0:C2}", 1234.5, "$1,234.50"},
      {"{0:x2}", 10, "0a"},
      {"{0:X}", 255, "FF"},
      {"{0:00}", 7, "07"},
      {"{0:0.##}", 1.5, "1.5"},
      {"{0:#,##0}", 12345, "12,345"},
      {"{0}", true, "True"},
      {"{0}", 0.1f, "0.1"},
      {"{{0}}", 1, "{0}"},
      {"{1}", 1, "{1}"},
      {"{x}%s{0}", "a{0}b", "{x}%sa{0}b"},
      {"{0}", uint64_t(18446744073709551615u), "18446744073709551615"},
  };
  for (auto& c : cases) EXPECT_EQ(Format(c.format, {c.value}), c.text) << c.format;
}

TEST(Text, MeasuresAndCutsInUtf16Units) {
  std::string text = "a\xF0\x9F\x98\x80\xC3\xA9";
  EXPECT_EQ(Utf16Length(text), 4u);
  EXPECT_EQ(CutUtf16(text, 2), "a");
  EXPECT_EQ(CutUtf16(text, 3), text.substr(0, 5));
  EXPECT_EQ(MendUtf8("a\xED\xA0\xBD z\xFF"), "a\xEF\xBF\xBD z\xEF\xBF\xBD");
  EXPECT_EQ(Trim("\xE3\x80\x80 a b\t\n"), "a b");
}

TEST(Text, RefusesPathsThatLeaveTheFolder) {
  for (auto good : {"a", "a/b.ab", "prefabs/ui/..x"}) EXPECT_TRUE(SafeRelativePath(good)) << good;
  for (auto bad : {"", "/a", "a/", "a//b", "../a", "a/./b", "a/..", "a\\b", "a\nb"})
    EXPECT_FALSE(SafeRelativePath(bad)) << bad;
}

TEST(Numbers, HandleOverflowAndDivisionByZero) {
  EXPECT_EQ(Div(7, 0), 0);
  EXPECT_EQ(Div(INT32_MIN, -1), INT32_MIN);
  EXPECT_EQ(Mod(INT32_MIN, -1), 0);
  EXPECT_EQ(ToInteger<int32_t>(NAN), 0);
  EXPECT_EQ(ToInteger<int32_t>(1e20), INT32_MAX);
  EXPECT_EQ(ToInteger<int64_t>(-2.9), -2);
}

TEST(Random, StaysInRangeAndRepeatsForTheSameSeed) {
  Random a(42), b(42);
  bool low = false, high = false;
  for (int i = 0; i < 1000; ++i) {
    int v = a.Range(-2, 3);
    EXPECT_EQ(v, b.Range(-2, 3));
    EXPECT_GE(v, -2);
    EXPECT_LT(v, 3);
    low |= v == -2;
    high |= v == 2;
  }
  EXPECT_TRUE(low && high);
  EXPECT_EQ(a.Range(5, 5), 5);
  EXPECT_EQ(Random(1).Range(INT32_MIN, INT32_MAX), Random(1).Range(INT32_MIN, INT32_MAX));
  // Levels are built from seeds, so these numbers must never change.
  Random fixed(7);
  EXPECT_EQ(fixed.Next(), 1273465047u);
}

struct Shop {
  int32_t Id = 0;
  std::string Price = "free";
  std::vector<int32_t> ItemId;
  uint64_t Until = 0;
  float Part = 0.5f;
};

TEST(Fields, ReadJsonRowsIntoFieldsOfTheSameName) {
  JsonReader in(
      "\xEF\xBB\xBF[{\"id\":\"7\",\"ID\":3,\"Id\":1,\"Price\":null,\"What\":{\"Id\":[9]},\"ItemId\":[1,2],"
      "\"Until\":18446744073709551615,\"Part\":0.1},{\"Price\":\"a\\uD83D\"}]");
  auto rows = ReadRows<Shop>(in);
  ASSERT_EQ(rows.size(), 2u);
  EXPECT_EQ(rows[0].Id, 1);
  EXPECT_EQ(rows[0].Price, "free");
  EXPECT_EQ(rows[0].ItemId, (std::vector<int32_t>{1, 2}));
  EXPECT_EQ(rows[0].Until, UINT64_MAX);
  EXPECT_EQ(rows[1].Price, "a\xEF\xBF\xBD");
  JsonWriter out;
  WriteFields(&rows[0], FieldsOf<Shop>(), out);
  EXPECT_EQ(out.Text(), R"({"Id":1,"Price":"free","ItemId":[1,2],"Until":18446744073709551615,"Part":0.1})");
}

TEST(Document, WritesJsonExactlyAsItWasRead) {
  std::string text = R"({"b":1.50,"a":[null,true,{"x":"y"}],"n":"12"})";
  Document d;
  ASSERT_TRUE(Document::Parse(text, d));
  EXPECT_EQ(d.ToJson(), text);
  EXPECT_EQ(d["n"].Integer(), 12);
  EXPECT_EQ(d["a"].At(2)["x"].Text(), "y");
  EXPECT_TRUE(d["no"]["such"].At(4).IsNull());
  EXPECT_FALSE(Document::Parse("{\"a\":", d));
  EXPECT_EQ(d["n"].Integer(), 12);
  EXPECT_TRUE(Document::Parse(std::string(100000, '[') + std::string(100000, ']'), d));
}

}  // namespace
