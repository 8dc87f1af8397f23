#include <gtest/gtest.h>

#include <filesystem>

#include "core/reserved/ciphers.h"
#include "core/reserved/string_utils.h"
#include "core/reserved/time_texts.h"
#include "core/reserved/utils.h"
#include "core/settings/atlas_config.h"
#include "core/settings/check.h"
#include "core/settings/reserved/debug_config.h"
#include "core/settings/reserved/packaging_settings.h"
#include "core/text/mask_word.h"
#include "core/text/string_utils.h"
#include "core/time/time_utils.h"
#include "core/utils.h"
#include "engine/data/preferences.h"
#include "engine/files/files.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "tests/built_content.h"
#include "tests/scripted_platform.h"

using namespace engine;

namespace {

// The build's settings, with their keys.
struct Settings : testing::Environment {
  void SetUp() override { Platform::Get().contentFolder = BuiltContent(); }
};
[[maybe_unused]] auto* settings = testing::AddGlobalTestEnvironment(new Settings);

struct Quiet {
  LogSink before = SetLogSink([](std::string_view, bool) {});
  ~Quiet() { SetLogSink(before); }
};
struct Device {
  ScriptedPlatform* scripted = new ScriptedPlatform;
  Device() {
    scripted->contentFolder = Platform::Get().contentFolder;
    scripted->zoneMinutes = 120;
    Platform::Use(Own<Platform>(scripted));
  }
  ~Device() {
    auto plain = New<Platform>();
    plain->contentFolder = scripted->contentFolder;
    Platform::Use(std::move(plain));
  }
};

TEST(TimeTexts, ShowTheTwoLargestUnits) {
  struct {
    int32_t seconds;
    const char *whole, *brief;
  } cases[] = {{0, "0m00s", "0m"},     {61, "1m01s", "1m"},      {3599, "59m59s", "59m"},
               {3600, "1h00m", "1h"},  {86399, "23h59m", "23h"}, {86400, "1d00h", "1d"},
               {90061, "1d01h", "1d"}, {-61, "-1m-01s", "-1m"},  {-3661, "-1h-01m", "-1h"}};
  for (auto& c : cases) {
    EXPECT_EQ(TimeUtils::GetTimeString(c.seconds, false), c.whole);
    EXPECT_EQ(TimeUtils::GetTimeString(c.seconds), c.brief);
  }
  EXPECT_EQ(TimeSpanExtensions::GetTimeStringByHourMinSec(360000), "100:00:00");
  EXPECT_EQ(TimeSpanExtensions::GetTimeStringByHourMinSec(-5), "00:00:00");
  EXPECT_EQ(TimeSpanExtensions::GetTimeStringBy_DHMS(90061), "1D:01:01:01");
  EXPECT_EQ(TimeSpanExtensions::GetDateTimeString(90061), "1970/1/2 01:01:01");
}

TEST(TimeTexts, UseTheDevicesTimeZoneForLocalDates) {
  Device device;
  EXPECT_EQ(TimeUtils::GetDateByTimeStamp(1767225600000), "2026-01-01  02:00:00");
  EXPECT_EQ(Utils::GetTimeStampDateString(951782399999, "yyyy-MM-dd HH:mm:ss.fff"), "2000-02-29 01:59:59.999");
  const TimeUtils::DateTime leap = TimeUtils::GetUTCDateTime(951782399999), old = TimeUtils::GetUTCDateTime(-1);
  EXPECT_EQ(leap.day, 28);
  EXPECT_EQ(leap.weekDay, 1);
  EXPECT_EQ(leap.hour, 23);
  EXPECT_EQ(old.year, 1969);
  EXPECT_EQ(old.weekDay, 3);
  EXPECT_EQ(old.millisecond, 999);
  EXPECT_EQ(Utils::GetTomorrowTimestamp() % 86400, 0);
  EXPECT_TRUE(Utils::IsSameDay(86400, 172799));
  EXPECT_FALSE(Utils::IsSameDay(86399, 86400));
}

TEST(TimeTexts, LargestRequestedUnitIncludesLargerOnes) {
  EXPECT_EQ(Utils::GetTimeString("%mm:%ss", 59), "00:59");
  EXPECT_EQ(Utils::GetTimeString("%mm:%ss", 3725), "62:05");
  EXPECT_EQ(Utils::GetTimeString("%dd %hh", 90000), "01 01");
  EXPECT_EQ(Utils::GetTimeString("%d", 864000), "10");
  EXPECT_EQ(Utils::GetTimeString("%h:%mm:%ss", 36000), "10:00:00");
  EXPECT_EQ(Utils::GetTimeString("%s.%ms", 2), "2.0");
}

TEST(Numbers, AreParsedFromCommonFormats) {
  using namespace StringExtension;
  EXPECT_EQ(ToInt(" -42 "), -42);
  EXPECT_EQ(ToInt("42-"), -42);
  EXPECT_EQ(ToInt("1,000"), 1000);
  EXPECT_EQ(ToInt("3.0"), 3);
  EXPECT_EQ(ToInt("-2147483648"), INT32_MIN);
  for (auto wrong : {"", "3.5", "abc", "99999999999", "-", "1 2", "-2147483649"}) EXPECT_EQ(ToInt(wrong), 0) << wrong;
  EXPECT_EQ(ToULong("-1"), 0u);
  EXPECT_EQ(ToULong("18446744073709551615"), UINT64_MAX);
  EXPECT_EQ(ToSbyte("-128"), -128);
  EXPECT_EQ(ToByte("256"), 0);
  EXPECT_EQ(ToFloat("1,5"), 0);
  EXPECT_EQ(ToFloat("1.5e3"), 1500);
  EXPECT_EQ(ToDouble("($1,200.50)"), -1200.5);
  EXPECT_TRUE(ToBool(" True "));
  Color color;
  EXPECT_TRUE(HexToColor("FF000080", color));
  EXPECT_EQ(color, Color(1, 0, 0, 128 / 255.f));
  EXPECT_FALSE(HexToColor("FF00", color));
}

TEST(TableTexts, UseDefaultsForInvalidValues) {
  Quiet quiet;
  using namespace StringUtils;
  EXPECT_EQ(ParseToIntList("1,,3"), (std::vector<int32_t>{1, 0, 3}));
  EXPECT_TRUE(ParseToIntList("").empty());
  EXPECT_EQ(StringToVector3("10,20,30"), Vec3(1, 2, 3));
  EXPECT_EQ(StringToVector3("10,20"), Vec3());
  Vec3 at;
  Quat turn;
  float fov = 0;
  EXPECT_TRUE(ParsePosAndRot("broken;0,0,0;40", at, turn, fov));
  EXPECT_EQ(at, Vec3());
  EXPECT_FALSE(ParsePosAndRot("10,20,30;0,0,0;wide", at, turn, fov));
  EXPECT_EQ(at, Vec3(1, 1, 1));
  EXPECT_EQ(fov, 55);
  EXPECT_EQ(StringToColor("FF8000"), Color(1, 128 / 255.f, 0));
  EXPECT_EQ(StringToColor("pink"), Color());
  EXPECT_EQ(UPPER_UNDERLINE_2_UpperCamelCase("TMATCH_GAME__WIN"), "TmatchGameWin");
}

TEST(Utils, ConvertPlayerIdsToTextAndBack) {
  Device device;
  for (uint64_t id : {uint64_t(0), uint64_t(1234567890123), UINT64_MAX}) {
    uint64_t read = 1;
    EXPECT_TRUE(Utils::StringToPlayerId(Utils::PlayerIdToString(id), read));
    EXPECT_EQ(read, id);
  }
  uint64_t id = 5;
  EXPECT_FALSE(Utils::StringToPlayerId("nobody", id));
  EXPECT_EQ(id, 5u);
}

TEST(Utils, EncryptLocalValuesAndIgnoreDamagedOnes) {
  Quiet quiet;
  Preferences::Open("");
  EXPECT_EQ(Utils::ReadFromLocal("ad/global", "none"), "none");
  EXPECT_TRUE(Utils::SaveToLocal("ad/global", "{\"a\":1} 🎈"));
  EXPECT_EQ(Preferences::Get().GetText("ad/global").find("{"), std::string::npos);
  EXPECT_EQ(Utils::ReadFromLocal("ad/global"), "{\"a\":1} 🎈");
  EXPECT_FALSE(Utils::SaveToLocal("ad/global", ""));
  int faults = FaultCount();
  Preferences::Get().SetText("ad/global", "damaged");
  EXPECT_EQ(Utils::ReadFromLocal("ad/global", "none"), "none");
  EXPECT_EQ(FaultCount(), faults + 1);
}

TEST(Utils, FormatAndParseShortTexts) {
  EXPECT_EQ(Utils::FormatSize(0), "0K");
  EXPECT_EQ(Utils::FormatSize(100), "0.1K");
  EXPECT_EQ(Utils::FormatSize(1536), "1.5K");
  EXPECT_EQ(Utils::FormatSize(1048576), "1.0M");
  EXPECT_EQ(Utils::FormatNumber(-1234567), "-1,234,567");
  EXPECT_EQ(Utils::FormatNumber(1234.6), "1,235");
  EXPECT_EQ(Utils::GetLevelDisplay(1203), "3");
  EXPECT_EQ(Utils::ArrayToString(std::vector<std::string>{"", "a", ""}), ",a,");
  EXPECT_EQ(Utils::Validate("a\tb\u200b😀c"), "abc");
  EXPECT_EQ(Utils::GetMD5Hash("é"), Utils::GetMD5Hash("?"));
  EXPECT_EQ(Utils::ConvertJsonString("{\"a\":[1,{}]}"), "{\n    \"a\": [\n        1,\n        {}\n    ]\n}");
  EXPECT_EQ(Utils::ConvertJsonString("{oops"), "{oops");
  auto query = Utils::ParseQueryString("game://open?a=1&b&c=2=3&A=4");
  EXPECT_EQ(query.size(), 4u);
  EXPECT_EQ(Utils::GetQueryValue(query, "A"), "1");
  EXPECT_EQ(Utils::GetQueryValue(query, "c"), "");
}

TEST(Utils, ChooseRandomItemsByWeight) {
  for (int i = 0; i < 50; ++i) {
    EXPECT_EQ(Utils::RandomByWeight({0, 0, 5}), 2u);
    EXPECT_EQ(Utils::RandomByWeight(std::map<int, int32_t>{{3, 0}, {7, 2}, {9, 0}}), 7);
  }
  EXPECT_EQ(Utils::RandomByWeight(std::vector<int32_t>{}), 0u);
  EXPECT_EQ(Utils::RandomByWeight(std::map<int, int32_t>{{3, 0}, {9, 0}}), 9);
}

TEST(Ciphers, DecryptWhatTheyEncrypted) {
  EXPECT_EQ(RC4::DecryptText("key", RC4::EncryptText("key", "schön 🎈")), "schön 🎈");
  EXPECT_EQ(Sha1::HashEx("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
  EXPECT_EQ(Sha1::Hash("abc"), "qZk+NkcGgWq6PiVxeFDCbJzQ2J0=");
  for (std::string text : {"", "short", "exactly 16 bytes", "a text that is longer than one block of the cipher"}) {
    auto sealed = AESUtils::AESEncrypt(text), again = AESUtils::AESEncrypt(text);
    ASSERT_TRUE(sealed && again);
    EXPECT_NE(*sealed, *again);
    EXPECT_EQ(AESUtils::AESDecrypt(*sealed), text);
    const size_t fill = 16 - text.size() % 16;
    if (fill > 1) (*sealed)[sealed->size() - fill] ^= 1;
    EXPECT_EQ(AESUtils::AESDecrypt(*sealed).has_value(), fill == 1) << "damaged padding is detected";
  }
  EXPECT_FALSE(AESUtils::AESDecrypt("too short"));
}

TEST(MaskWord, MasksTheLongestMatchingWord) {
  MaskWord::SetWords({"bad", "badge", "cat", "größe", "😀"});
  struct {
    const char *text, *masked;
  } cases[] = {{"Badger", "#####r"},
               {"a bad day", "a ### day"},
               {"Concatenate", "Con###enate"},
               {"badbad", "######"},
               {"", ""},
               {"ba ca", "ba ca"},
               {"Die GRÖSSE", "Die GRÖSSE"},
               {"GRÖßE", "#####"},
               {"hi 😀!", "hi ##!"}};
  for (auto& c : cases) {
    EXPECT_EQ(MaskWord::Format(c.text, '#'), c.masked);
    EXPECT_EQ(MaskWord::Check(c.text), std::string_view(c.text) == c.masked) << c.text;
  }
}

TEST(Settings, AtlasTableListsBothResolutions) {
  const std::string folder = std::filesystem::temp_directory_path() / "game_atlas_test/Export";
  for (auto file : {"Shop/Hd/Shop", "Shop/Sd/Shop", "Lobby", "Lobby.SD"})
    ReplaceFile(folder + "/" + file + ".spriteatlas", "");
  AtlasConfigController table;
  table.ParseAtlasPath(folder);
  DeleteFolder(folder);
  ASSERT_EQ(table.AtlasPathNodeList.size(), 2u);
  EXPECT_EQ(table.GetAtlasPath("UI/Shop")->HdPath, "Shop/Hd/Shop");
  EXPECT_EQ(table.GetAtlasPath("Shop")->SdPath, "Shop/Sd/Shop");
  EXPECT_EQ(table.GetAtlasPath("Lobby")->SdPath, "Lobby.SD");
  EXPECT_FALSE(table.GetAtlasPath("shop"));
}
TEST(Settings, PackagingSettingsAreReadFromTheirOwnFile) {
  Quiet quiet;
  const std::string file = std::filesystem::temp_directory_path() / "game_packaging_test.json";
  ReplaceFile(file, R"({"AndroidKeyStorePass": "secret", "DebugBuildAppBundle": true})");
  auto settings = PackagingSettings::Read(file);
  DeleteFile(file);
  EXPECT_EQ(settings.AndroidKeyStorePass, "secret");
  EXPECT_TRUE(settings.BuildAppBundle());
  EXPECT_TRUE(PackagingSettings::Read(file).iOSAutomaticSigning);
}
TEST(Settings, ErrorNamesTheInvalidSetting) {
  Device device;
  EXPECT_EQ(FindSettingsFault(), "");
  EXPECT_EQ(DebugConfigController::Instance()._maxEnergy, 5);
  const std::string folder = std::filesystem::temp_directory_path() / "game_settings_test";
  ReplaceFile(folder + "/Settings/RijndaelManager", "{\"Key\": \"too short\", \"IV\": \"sixteen letters.\"}");
  Platform::Get().contentFolder = folder;
  EXPECT_EQ(FindSettingsFault(), "Settings/RijndaelManager: Key must have 32 characters");
  ReplaceFile(folder + "/Settings/RijndaelManager", "{broken");
  EXPECT_EQ(FindSettingsFault(), "Settings/RijndaelManager is missing or can't be read");
  DeleteFolder(folder);
  device.scripted->contentFolder = BuiltContent();
}

}  // namespace
