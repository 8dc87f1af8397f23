#include <gtest/gtest.h>

#include "lobby/film/cg_subtitles.h"
#include "lobby/film/cg_video_manager.h"
#include "tests/play/player.h"
#include "ui/leave_game.h"

using namespace engine;

namespace {

TEST(Subtitles, AreParsedDespiteMalformedLines) {
  const auto blocks = CGSubtitleParser::Load(
      "1\r\n00:00:01,000 --> 00:00:03,000\r\nfirst\r\n\r\n"
      "no number\n2\n00:00:09\n00:00:04,000 --> 00:01:05.500\nsecond");
  ASSERT_EQ(blocks.size(), 2u);
  EXPECT_EQ(blocks[0].Text, "first\r\n");
  EXPECT_EQ(blocks[0].From, 1);
  EXPECT_EQ(blocks[1].Index, 2);
  EXPECT_EQ(blocks[1].Text, "second") << "the file ends without an empty line";
  EXPECT_EQ(blocks[1].To, 65.5);
  EXPECT_TRUE(CGSubtitleParser::Load("").empty());
}

TEST(Subtitles, AppearAtTheirTimes) {
  CGSubtitleParser subtitles("1\n0:0:1 --> 0:0:2\na\n\n2\n0:0:3 --> 0:0:4\nb");
  auto* blank = &CGSubtitleParser::Blank();
  EXPECT_EQ(subtitles.GetForTime(0), blank);
  EXPECT_EQ(subtitles.GetForTime(1)->Index, 1);
  EXPECT_EQ(subtitles.GetForTime(2), blank);
  EXPECT_EQ(subtitles.GetForTime(3.5)->Index, 2);
  EXPECT_EQ(subtitles.GetForTime(4), nullptr);
}

TEST(Film, PlaysOnceAndCanBeSkipped) {
  Player player;
  auto& films = CGVideoManager::Instance();
  int begun = 0;
  auto start = [&] { films.TryStartCG({&films, [&] { ++begun; }}).Detach(); };
  start();
  player.Play(1.4);
  EXPECT_EQ(begun, 1);
  EXPECT_TRUE(player.Sees("By the sea lay a little town full of toys."));
  EXPECT_FALSE(player.Sees("SkipButton")) << "the film can't be skipped immediately";
  player.Picture("film_1");
  player.Play(4);
  player.Picture("film_2");
  ASSERT_TRUE(player.Tap("SkipButton"));
  player.Play(0.1);
  EXPECT_FALSE(films.IsVideoPlaying());
  EXPECT_FALSE(player.Sees("UICGVideo(Clone)"));
  start();
  player.Play(1);
  EXPECT_FALSE(films.IsVideoPlaying());
  EXPECT_EQ(begun, 1);
}

TEST(Film, EndsByItself) {
  Player player;
  auto& films = CGVideoManager::Instance();
  films.TryStartCG().Detach();
  player.Play(7.6);
  player.Picture("film_3");
  player.Play(3);
  player.Picture("film_4");
  EXPECT_TRUE(player.Waits([&] { return !films.IsVideoPlaying(); }));
  player.Play(0.1);
  EXPECT_FALSE(player.Sees("UICGVideo(Clone)"));
}

TEST(Film, EndsWithTheSession) {
  Player player;
  auto& films = CGVideoManager::Instance();
  films.TryStartCG().Detach();
  player.Play(1);
  ASSERT_TRUE(films.IsVideoPlaying());
  CookingDataUtils::Instance().BackToLogin();
  EXPECT_FALSE(films.IsVideoPlaying());
}

}  // namespace
