#include <gtest/gtest.h>
#include <signal.h>
#include <sqlite3.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>

#include "engine/data/cipher.h"
#include "engine/data/gzip.h"
#include "engine/data/preferences.h"

using namespace engine;

namespace {

TEST(Cipher, MatchesKnownResults) {
  EXPECT_EQ(Md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(Sha1("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
  EXPECT_EQ(ToBase64(Rc4("Plaintext", "Key")), ToBase64("\xBB\xF3\x16\xE8\xD9\x40\xAF\x0A\xD3"));
  std::string out;
  for (auto [plain, text] :
       {std::pair{"", ""}, {"a", "YQ=="}, {"ab", "YWI="}, {"abc", "YWJj"}, {"\xFF\xFE\xFD?>", "//79Pz4="}}) {
    EXPECT_EQ(ToBase64(plain), text);
    EXPECT_TRUE(FromBase64(text, out));
    EXPECT_EQ(out, plain);
  }
  EXPECT_TRUE(FromBase64("YWJj\r\nYWJjYWI= \n", out));
  EXPECT_EQ(out, "abcabcab");
  for (auto bad : {"YQ=", "Y", "Y?==", "=YQ="}) EXPECT_FALSE(FromBase64(bad, out)) << bad;
  std::string key(32, 'k'), vector(16, 'v');
  for (auto mode : {CipherMode::Cbc, CipherMode::Ecb, CipherMode::Cfb})
    for (std::string plain : {std::string(), std::string("sixteen letters."), std::string(1000, 'x')}) {
      std::string sealed;
      ASSERT_TRUE(Encipher(plain, key, vector, mode, sealed));
      ASSERT_TRUE(Decipher(sealed, key, vector, mode, out));
      EXPECT_EQ(out, plain);
    }
  EXPECT_FALSE(Encipher("x", "short", vector, CipherMode::Cbc, out));
  EXPECT_FALSE(Decipher("not sealed at all", key, vector, CipherMode::Cbc, out));
}

TEST(Gzip, RefusesBombsAndBrokenData) {
  std::string plain(100000, 'a'), packed = Gzip(plain), out;
  ASSERT_TRUE(Gunzip(packed, plain.size(), out));
  EXPECT_EQ(out, plain);
  EXPECT_FALSE(Gunzip(packed, plain.size() - 1, out));
  EXPECT_FALSE(Gunzip(packed.substr(0, packed.size() / 2), 1 << 20, out));
  EXPECT_FALSE(Gunzip("hello", 100, out));
}

struct PreferencesTest : testing::Test {
  std::filesystem::path folder = std::filesystem::temp_directory_path() / ("preferences" + std::to_string(getpid()));
  std::string file = folder / "store";
  PreferencesTest() { std::filesystem::create_directories(folder); }
  ~PreferencesTest() override { std::filesystem::remove_all(folder); }
};

TEST_F(PreferencesTest, KeepsWhatWasSetWhenTheProcessIsKilled) {
  pid_t child = fork();
  if (child == 0) {
    Preferences p(file);
    p.SetInt("ad/global", 7);
    p.SetText("name", std::string("a\0b", 3));
    p.InTransaction([&] {
      p.SetInt("x", 1);
      p.SetInt("y", 2);
    });
    try {
      p.InTransaction([&] {
        p.SetInt("x", 100);
        throw 1;
      });
    } catch (int) {
    }
    kill(getpid(), SIGKILL);
  }
  waitpid(child, nullptr, 0);
  Preferences p(file);
  EXPECT_EQ(p.GetInt("ad/global"), 7);
  EXPECT_EQ(p.GetText("name"), std::string("a\0b", 3));
  EXPECT_EQ(p.GetInt("x"), 1);
  EXPECT_EQ(p.GetInt("y"), 2);
  EXPECT_EQ(p.GetInt("z", 5), 5);
  p.Delete("x");
  EXPECT_FALSE(p.Has("x"));
  p.DeleteAll();
  EXPECT_FALSE(p.Has("y"));
}

// LimitDisk makes a full disk: no file can grow beyond that size. It can't be undone, so InChild runs such tests in a
// process of their own.
void LimitDisk(rlim_t bytes) {
  signal(SIGXFSZ, SIG_IGN);
  rlimit limit{bytes, RLIM_INFINITY};
  setrlimit(RLIMIT_FSIZE, &limit);
}
template <class F>
int InChild(F run) {
  pid_t child = fork();
  if (child == 0) _exit(run());
  int status = 0;
  waitpid(child, &status, 0);
  return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

TEST_F(PreferencesTest, KeepsOldValuesOnAFullDiskAndRetries) {
  Preferences(file).SetText("save", "old");
  int step = InChild([&] {
    LimitDisk(0);
    if (Preferences(file).GetText("save") != "old") return 1;
    LimitDisk(100000);
    Preferences p(file);
    auto save = [&] {
      return p.InTransaction([&] {
        p.SetInt("version", 2);
        p.SetText("save", std::string(200000, 'x'));
      });
    };
    if (save() || p.SetInt("payment", 7) || p.Busy()) return 2;
    if (p.GetInt("version") != 2 || p.GetInt("payment") != 7) return 3;
    Preferences killed(file);  // what the next run would find
    if (killed.GetText("save") != "old" || killed.Has("version") || killed.Has("payment")) return 4;
    LimitDisk(RLIM_INFINITY);
    if (!p.SetInt("next", 1)) return 5;
    _exit(0);
  });
  EXPECT_EQ(step, 0);
  Preferences p(file);
  EXPECT_EQ(p.GetText("save").size(), 200000u);
  EXPECT_EQ(p.GetInt("version"), 2);
  EXPECT_EQ(p.GetInt("payment"), 7);
}

TEST_F(PreferencesTest, KeepsSavingOnANearlyFullDisk) {
  EXPECT_EQ(InChild([&] {
              LimitDisk(2400000);
              Preferences p(file);
              for (int i = 0; i < 60; ++i)  // a save may fail while the store is folding its log
                if (!p.SetText("save", std::string(200000, char('a' + i % 26))) && !p.Busy()) return 1;
              return 0;
            }),
            0);
  EXPECT_EQ(Preferences(file).GetText("save"), std::string(200000, 'a' + 59 % 26));
}

TEST_F(PreferencesTest, WritesPendingValuesOnceTheDiskHasRoom) {
  EXPECT_EQ(InChild([&] {
              LimitDisk(0);
              Preferences p(file);
              if (p.SetInt("coins", 5) || p.GetInt("coins") != 5) return 1;
              LimitDisk(RLIM_INFINITY);
              return 0;
            }),
            0);
  EXPECT_EQ(Preferences(file).GetInt("coins"), 5);
}

TEST_F(PreferencesTest, RetriesLaterWithoutBlockingWhenTheFileIsLocked) {
  Preferences p(file);
  p.SetInt("x", 1);
  sqlite3* other = nullptr;
  ASSERT_EQ(sqlite3_open(file.c_str(), &other), SQLITE_OK);
  sqlite3_exec(other, "BEGIN IMMEDIATE", nullptr, nullptr, nullptr);
  const auto before = std::chrono::steady_clock::now();
  EXPECT_FALSE(p.SetInt("x", 2));
  EXPECT_LT(std::chrono::steady_clock::now() - before, std::chrono::milliseconds(500));
  EXPECT_TRUE(p.Busy());
  sqlite3_exec(other, "COMMIT", nullptr, nullptr, nullptr);
  sqlite3_close(other);
  EXPECT_TRUE(p.SetInt("y", 3));
  EXPECT_EQ(Preferences(file).GetInt("x"), 2);
}

TEST_F(PreferencesTest, NeverOverwritesAFileThatCouldNotBeRead) {
  Preferences(file).SetText("save", "old");
  sqlite3* other = nullptr;
  ASSERT_EQ(sqlite3_open(file.c_str(), &other), SQLITE_OK);
  sqlite3_exec(other, "PRAGMA locking_mode = EXCLUSIVE; BEGIN EXCLUSIVE", nullptr, nullptr, nullptr);
  EXPECT_FALSE(Preferences::Open(file)) << "opening a locked file fails instead of starting with an empty one";
  auto& p = Preferences::Get();
  EXPECT_FALSE(p.SetText("save", "new"));
  sqlite3_exec(other, "COMMIT", nullptr, nullptr, nullptr);
  sqlite3_close(other);
  usleep(1100000);  // it tries again once a second
  p.SetInt("x", 1);
  EXPECT_TRUE(Preferences::Open(file));
  EXPECT_EQ(Preferences::Get().GetText("save"), "old");
  std::filesystem::create_directory_symlink(folder / "away", folder / "away");
  EXPECT_FALSE(Preferences::Open(folder / "away/store")) << "an unreachable file isn't treated as missing";
  Preferences::Open("");
}

TEST_F(PreferencesTest, MergesALongLogIntoTheFile) {
  Preferences p(file);
  for (int i = 0; i < 12; ++i) p.SetText("save", std::string(1 << 20, char('a' + i)));
  p.Flush();
  p.SetInt("after", 1);
  // The store's own thread may have begun to fold it first, and may not be done yet.
  auto logSize = [&] { return std::filesystem::file_size(file + "-wal"); };
  for (int i = 0; i < 1000 && logSize() > 1u << 20; ++i) usleep(10000);
  EXPECT_LE(logSize(), 1u << 20);
  EXPECT_EQ(p.GetText("save")[0], 'l');
  EXPECT_EQ(Preferences(file).GetText("save")[0], 'l');
}

TEST_F(PreferencesTest, PutsAnUnreadableFileAside) {
  std::ofstream(file) << std::string(5000, '?');
  Preferences p(file);
  p.SetFloat("volume", 0.5);
  EXPECT_EQ(p.GetFloat("volume"), 0.5);
  EXPECT_TRUE(std::filesystem::exists(file + ".damaged"));
}

}  // namespace
