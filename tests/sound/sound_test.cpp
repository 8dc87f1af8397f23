#include "minigames/cooking/cooking.h"
#include "minigames/hub/little_game_manager.h"
#include "tests/modes/match/match_player.h"
#include "tests/modes/screw/screw_player.h"
#include "tests/sound/heard.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

namespace {

// A stretch of play as it was heard: in LUFS, of all of it and of its loudest 0.4 seconds.
struct Stretch {
  double from = Heard::Now();
  float loudness = 0, loudest = 0;
  void End(const char* name) {
    loudness = Heard::Loudness(from), loudest = Heard::Loudest(from);
    const float peak = Heard::Peak(from);
    printf("%-8s %5.1f s: %.1f LUFS, at most %.1f, peak %.2f\n", name, Heard::Now() - from, loudness, loudest, peak);
    EXPECT_LT(peak, 1) << name << " crackles";
  }
};
constexpr float kWanted = -18, kAbout = 1.5f;

struct SoundTest : testing::Test {
  // Music is unpacked beside the game, in real time. What somebody holds already begins at once.
  std::vector<std::shared_ptr<SoundClip>> music;
  void Unpack(std::initializer_list<const char*> tunes) {
    for (auto* name : tunes) music.push_back(AudioSysManager::Instance()->LoadAudio(AudioType::MUSIC, name));
  }
};

TEST_F(SoundTest, TapsAreQuieterThanMatchesAndThoseThanAWin) {
  MatchPlayer player(12);
  Unpack({"Level_bgm_01", "Home_bgm_03"});
  Stretch all;
  player.Start();
  player.Play(3);
  Stretch music;
  player.Play(10);
  music.End("music");
  Stretch tap;
  ASSERT_TRUE(player.TapToy([](auto&) { return true; }));
  player.Play(0.8);
  tap.End("tap");
  Stretch toys;
  player.Win(0.8);
  toys.End("toys");
  Stretch won;
  player.Play(4);
  won.End("won");
  all.End("all");
  EXPECT_LT(music.loudness + 3, tap.loudest);
  EXPECT_LT(tap.loudest + 1, toys.loudest);
  EXPECT_LT(toys.loudest + 1, won.loudest);
  EXPECT_NEAR(all.loudness, kWanted, kAbout);

  AudioSysManager::Instance()->StopAllMusic();
  player.Play(4);
  Stretch after;
  player.Play(1);
  after.End("after");
  EXPECT_LT(after.loudest, -60) << "something runs on";
}

TEST_F(SoundTest, ALossIsGentle) {
  MatchPlayer player(12);
  Unpack({"Level_bgm_01", "Home_bgm_03"});
  auto match = player.Start();
  Stretch toys;
  for (int i = 0; i < 5; ++i) player.TapToy([](auto&) { return true; }), player.Play(0.8);
  toys.End("toys");
  match->Rules().AddTime(0.5f - match->Data()->LastTimes);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Out of time!"); }));
  player.Play(1.5);
  player.Tap("Root/CloseButton");
  player.Play(0.8);
  Stretch lost;
  player.Tap("Root/CloseButton");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Not this time"); }));
  player.Play(3);
  lost.End("lost");
  EXPECT_LT(lost.loudest + 2, toys.loudest);
}

TEST_F(SoundTest, ScrewsAreAsLoudAsToys) {
  ScrewPlayer player(12);
  Unpack({"Level_bgm_01", "Home_bgm_03"});
  player.Start();
  Stretch screws;
  player.Win(0.8);
  screws.End("screws");
  EXPECT_NEAR(screws.loudness, kWanted, kAbout);
}

// Its guests never wait: a tap, three machines and a sale each second.
TEST_F(SoundTest, ABusyKitchen) {
  Player player({.save = [] {
    for (auto& lesson : GameConfigManager::Instance()->GuideList())
      GetStorage<StorageGlobal>().guide.guideFinished.Set(lesson.GuideId, lesson.GuideId);
  }});
  AddStates(Main::Game()->Fsm());
  LittleGameManager::Instance()->SetFirstGameType(ELittleGameType::MiniCooking);
  Unpack({"YX_cooking_bgm"});
  auto& game = ModelOf(MiniCooking::kGame);
  MiniCooking::Kitchen kitchen(*game.Find(1));
  kitchen.Enter();
  kitchen.AddMoney(100000);
  for (int32_t device : {100, 101, 102, 103})
    while (kitchen.Buy(*Config::MiniCookingConfigManager::Instance()->GetDevice(device))) {
    }
  game.EnterLevel(1, LevelEntry::Play);
  player.Play(3);
  Stretch busy;
  for (int i = 0; i < 60; ++i) player.Tap("M0"), player.Play(0.35);
  busy.End("kitchen");
  EXPECT_NEAR(busy.loudness, kWanted, kAbout);
}

}  // namespace
