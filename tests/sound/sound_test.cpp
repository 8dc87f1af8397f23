/*
 * Plays parts of the game into the recording sound device and compares their loudness with a
 * shared target and with each other. The level tests load their music before play begins and keep
 * it in the fixture, because a tune that is still being unpacked would make the recording too
 * quiet. A Stretch starts where it is declared, and its loudness figures mean something only after
 * End. The last two tests leave the levels aside and play a computed tone through a SoundSource.
 */
#include <cmath>
#include <numbers>

#include "engine/data/bytes.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/sound/sound.h"
#include "minigames/cooking/cooking.h"
#include "minigames/hub/little_game_manager.h"
#include "tests/modes/match/match_player.h"
#include "tests/modes/screw/screw_player.h"
#include "tests/sound/heard.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

namespace {

// How loud a part of the game was, in LUFS: on the whole, and in its loudest 0.4 seconds.
struct Stretch {
  double from = Heard::Now();
  float loudness = 0, loudest = 0;
  // Can be called while other stretches are still open, since each one only remembers its own
  // start. A peak of 1 or more fails the test, but the test goes on.
  void End(const char* name) {
    loudness = Heard::Loudness(from), loudest = Heard::Loudest(from);
    const float peak = Heard::Peak(from);
    printf("%-8s %5.1f s: %.1f LUFS, at most %.1f, peak %.2f\n", name, Heard::Now() - from, loudness, loudest, peak);
    EXPECT_LT(peak, 1) << name << " crackles";
  }
};
// In LUFS: a part passes between -19.5 and -16.5.
constexpr float kWanted = -18, kAbout = 1.5f;

struct SoundTest : testing::Test {
  // Music is unpacked on another thread, in real time. Tunes that are held here begin immediately.
  std::vector<std::shared_ptr<SoundClip>> music;
  // The clips stay in the vector until the fixture is destroyed, so call this before the part that
  // plays them.
  void Unpack(std::initializer_list<const char*> tunes) {
    for (auto* name : tunes) music.push_back(AudioSysManager::Instance()->LoadAudio(AudioType::MUSIC, name));
  }
};

TEST_F(SoundTest, SoundsGetLouderFromTapToMatchToWin) {
  MatchPlayer player(12);
  Unpack({"Level_bgm_01", "Home_bgm_03"});
  Stretch all;
  player.Start();
  // These three seconds, with the sounds of the start, count for "all" but not for "music".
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
  // Effects are judged by their loudest 0.4 seconds, because a short tap would vanish in the
  // average of its stretch. With music at -25, the tap has to come above -22.
  EXPECT_LT(music.loudness + 3, tap.loudest);
  EXPECT_LT(tap.loudest + 1, toys.loudest);
  EXPECT_LT(toys.loudest + 1, won.loudest);
  EXPECT_NEAR(all.loudness, kWanted, kAbout);

  AudioSysManager::Instance()->StopAllMusic();
  // Gives effects that have already begun four seconds to fade, so that the next second has to be
  // silent.
  player.Play(4);
  Stretch after;
  player.Play(1);
  after.End("after");
  EXPECT_LT(after.loudest, -60) << "a sound is still playing";
}

TEST_F(SoundTest, LosingIsQuieterThanMatching) {
  MatchPlayer player(12);
  Unpack({"Level_bgm_01", "Home_bgm_03"});
  auto match = player.Start();
  Stretch toys;
  for (int i = 0; i < 5; ++i) player.TapToy([](auto&) { return true; }), player.Play(0.8);
  toys.End("toys");
  // Leaves half a second on the clock: with 90 left, the argument is 0.5 - 90 = -89.5.
  match->Rules().AddTime(0.5f - match->Data()->LastTimes);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Out of time!"); }));
  player.Play(1.5);
  player.Tap("Root/CloseButton");
  player.Play(0.8);
  // Begins before the tap that brings up the last window, so that a sound played as it opens is
  // included.
  Stretch lost;
  player.Tap("Root/CloseButton");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Not this time"); }));
  player.Play(3);
  lost.End("lost");
  EXPECT_LT(lost.loudest + 2, toys.loudest);
}

TEST_F(SoundTest, ScrewLevelsAreAsLoudAsToyLevels) {
  ScrewPlayer player(12);
  Unpack({"Level_bgm_01", "Home_bgm_03"});
  player.Start();
  Stretch screws;
  player.Win(0.8);
  screws.End("screws");
  EXPECT_NEAR(screws.loudness, kWanted, kAbout);
}

// There is always a guest: a tap, three machines and a sale each second.
TEST_F(SoundTest, BusyKitchenIsAsLoudAsLevels) {
  Player player({.save = &FinishLessons});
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
  // Sixty rounds of 0.35 s record about 21 s, enough to even out single sales.
  for (int i = 0; i < 60; ++i) player.Tap("M0"), player.Play(0.35);
  busy.End("kitchen");
  EXPECT_NEAR(busy.loudness, kWanted, kAbout);
}

TEST_F(SoundTest, SoundsAtANodeAreHeardFromTheMainCamera) {
  auto bell = Node::Make("Bell"), eye = Node::Make("Main Camera");
  eye->Add<Camera>();
  // Both are far from the origin, so a listener left at the origin would be 5000 away from the
  // bell.
  for (auto& node : {bell, eye}) node->SetPosition({5000, 0, 0});
  auto source = bell->Add<SoundSource>();
  std::vector<int16_t> tone(8000);
  // A quarter of pi per sample makes a wave of 8 samples, which is 1000 Hz at a rate of 8000. The
  // clip lasts one second, longer than the half second played below.
  for (size_t i = 0; i < tone.size(); ++i) tone[i] = int16_t(10000 * std::sin(double(i) * 0.25 * std::numbers::pi));
  source->SetClip(SoundClip::Make(1, 8000, tone));
  source->SetBlend(1);
  const double from = Heard::Now();
  source->Play();
  for (int i = 0; i < 10; ++i) Step(0.05);
  EXPECT_GT(Heard::Peak(from), 0.1f);
  DestroyNow(bell);
  DestroyNow(eye);
}

// Long recordings are unpacked while they play.
TEST_F(SoundTest, LongLoopHasNoGapsAfterASlowFrame) {
  constexpr uint32_t kRate = 8000, kSamples = kRate * 16, kBytes = kSamples * 2;
  ByteWriter wave;
  // Writes a four-letter mark and then the numbers after it. The 36 added to the RIFF length
  // covers "WAVE" (4), the format block (8 + 16) and the head of the data block (8).
  auto put = [&](const char* mark, auto... numbers) { wave.PutRaw({mark, 4}), (wave.Put(numbers), ...); };
  put("RIFF", kBytes + 36), put("WAVE");
  put("fmt ", 16u, uint16_t(1), uint16_t(1), kRate, kRate * 2, uint16_t(2), uint16_t(16)), put("data", kBytes);
  for (uint32_t i = 0; i < kSamples; ++i) wave.Put(int16_t(10000 * std::sin(double(i) * 0.25 * std::numbers::pi)));
  auto clip = std::static_pointer_cast<SoundClip>(SoundClip::Decode(wave.Bytes(), "tone"));
  ASSERT_TRUE(clip);
  EXPECT_NEAR(clip->Length(), 16, 0.01f);
  auto node = Node::Make("Tone");
  auto source = node->Add<SoundSource>();
  source->SetClip(clip);
  source->SetLoop(true);
  source->Play(3);
  for (int i = 0; i < 40; ++i) Step(0.05);  // until the speakers' limiter has got used to the tone
  const double from = Heard::Now();
  // Asks for 699 * 0.05 + 3 = 37.95 s, more than twice the clip's 16 s, so the seam of the loop is
  // passed as well as the slow frame.
  for (int i = 0; i < 700; ++i) Step(i == 300 ? 3 : 0.05);
  const float peak = Heard::Peak(from);
  EXPECT_GT(peak, 0.1f);
  // Ten milliseconds hold ten whole waves of the tone, so a window that stays under half the peak
  // can only be a gap.
  for (double at = from; at + 0.01 < Heard::Now(); at += 0.01)
    ASSERT_GT(Heard::Peak(at, at + 0.01), peak / 2) << "after " << at - from << " s";
  source->Stop();
  // A short wait, so that the end of the tone isn't measured as part of the silence.
  Step(0.2);
  const double stopped = Heard::Now();
  Step(0.5);
  EXPECT_LT(Heard::Loudness(stopped), -60);
  DestroyNow(node);
}

}  // namespace
