#include "engine/files/files.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

using namespace engine;

TEST(Files, ReplaceAppendListAndEmpty) {
  std::string folder = std::filesystem::temp_directory_path() / ("files" + std::to_string(getpid()));
  std::string text;
  EXPECT_EQ(ReadFile(folder + "/a", text), FileResult::Missing);
  EXPECT_EQ(ReplaceFile(folder + "/deep/b", "one"), FileResult::Done);
  EXPECT_EQ(ReplaceFile(folder + "/deep/b", "two"), FileResult::Done);
  EXPECT_EQ(AppendFile(folder + "/a", "x"), FileResult::Done);
  EXPECT_EQ(AppendFile(folder + "/a", "y"), FileResult::Done);
  EXPECT_EQ(ReadFile(folder + "/a", text), FileResult::Done);
  EXPECT_EQ(text, "xy");
  EXPECT_EQ(ListFiles(folder), (std::vector<std::string>{"a"}));
  EXPECT_EQ(ListFiles(folder, true), (std::vector<std::string>{"a", "deep/b"}));
  EXPECT_EQ(AppendFile("/dev/full", "x"), FileResult::DiskFull);
  EXPECT_EQ(EmptyFolder(folder), FileResult::Done);
  EXPECT_TRUE(std::filesystem::is_directory(folder));
  EXPECT_TRUE(ListFiles(folder, true).empty());
  EXPECT_EQ(DeleteFolder(folder), FileResult::Done);
}
