#include "engine/files/files.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

using namespace engine;

TEST(Files, ReplacesAppendsListsAndDeletesFiles) {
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

// A game that was killed may be started again immediately.
TEST(Files, AFolderIsLockedUntilItsProcessHasEnded) {
  const std::string folder = std::filesystem::temp_directory_path() / ("locked" + std::to_string(getpid()));
  MakeFolder(folder);
  int ends[2];
  ASSERT_EQ(pipe(ends), 0);
  const pid_t other = fork();
  if (!other) {
    const char got = LockFolder(folder);
    if (write(ends[1], &got, 1) == 1) pause();
    _exit(0);
  }
  char got = 0;
  EXPECT_EQ(read(ends[0], &got, 1), 1);
  EXPECT_TRUE(got);
  EXPECT_FALSE(LockFolder(folder));
  kill(other, SIGKILL);
  waitpid(other, nullptr, 0);
  EXPECT_TRUE(LockFolder(folder));
  EXPECT_TRUE(LockFolder("/dev/null")) << "a folder that can't be written needs no lock";
  for (int end : ends) close(end);
  DeleteFolder(folder);
}
