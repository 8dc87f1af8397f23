/*
 * Checks how sounds and music start, fade, replace each other and obey the settings. The tests
 * start clips through the two audio managers, let game time pass with player.Play, and then look
 * at the channels by id or at the sources on the manager's node. Silent clips made by the fixture
 * serve where only timing matters, and named assets where loading or loudness does. Music
 * requested by name is loaded on another thread, so the test of that also has to let real time
 * pass.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <span>
#include <thread>

#include "engine/object/loop.h"
#include "tests/play/player.h"
#include "ui/audio/audio_manager.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

namespace {

// The managers are shared by all tests, while the Player is new for each one. The destructor
// therefore has to undo whatever a test did to them.
struct AudioTest : testing::Test {
  Player player;
  AudioManager& manager = AudioManager::Instance();
  AudioSysManager& audio = *AudioSysManager::Instance();
  // Makes silence with 8000 samples a second, so 0.5 seconds gives 4000 zeros. Each call returns a
  // new clip, which lets Loudness recognise a source by its clip.
  std::shared_ptr<SoundClip> Clip(float seconds) {
    return SoundClip::Make(1, 8000, std::vector<int16_t>(size_t(seconds * 8000)));
  }
  // Returns the volume of a channel's source.
  float Loudness(int32_t id) {
    // The channel is found by id, but its source is a component on the manager's node, so the two
    // are matched by their clip. Returns -1 when the channel has ended or no source has its clip.
    auto* channel = manager.GetAudio(id);
    for (auto& component : manager.node()->Components())
      if (auto* source = dynamic_cast<SoundSource*>(component.get()); source && channel)
        if (source->Clip() == channel->clip()) return source->Volume();
    return -1;
  }
  ~AudioTest() override {
    audio.SetMusicClose(false);
    audio.SetSoundClose(false);
    // Even this short fade needs game time to finish, so the Play after it lets the channels go
    // before the next test.
    manager.StopAll(0.01f);
    player.Play(0.2);
  }
};

TEST_F(AudioTest, SoundsEndByThemselvesUnlessTheyAreLooped) {
  int32_t id = manager.PlaySound(Clip(0.5f), {.volume = 0.8f});
  EXPECT_FLOAT_EQ(Loudness(id), 0.8f);
  player.Play(0.3);
  EXPECT_TRUE(manager.GetAudio(id));
  // Now 0.7 seconds have passed, more than the clip's 0.5.
  player.Play(0.4);
  EXPECT_FALSE(manager.GetAudio(id));
  int32_t humming = audio.PlaySound("Yx_Reward", true);
  player.Play(20);
  EXPECT_TRUE(manager.GetAudio(humming));
  audio.StopSoundById(humming);
  player.Play(0.1);
  EXPECT_FALSE(manager.GetAudio(humming));
  EXPECT_EQ(audio.PlaySound("no such sound"), -1);
}

TEST_F(AudioTest, TapSoundsStartImmediatelyAndAreQuieterThanSuccess) {
  auto loudest = [](std::span<const int16_t> samples) {
    int most = 0;
    // The samples are widened to int first, so the absolute value of -32768 doesn't overflow.
    for (int v : samples) most = std::max(most, std::abs(v));
    return most;
  };
  int joy = loudest(audio.LoadAudio(AudioType::SOUND, "Yx_Success_3")->Samples());
  EXPECT_LT(joy, 32000);
  for (const char* name : {"sfx_ui_common_clickbutton", "yx_common_tap", "Yx_Botton_tip", "sfx_collect_screw"}) {
    auto clip = audio.LoadAudio(AudioType::SOUND, name);
    ASSERT_TRUE(clip) << name;
    std::span<const int16_t> samples = clip->Samples();
    // Counts the samples in the first 5 milliseconds by their share of the clip's length, so the
    // sample rate isn't needed. A clip of one second with 8000 samples gives 40.
    size_t early = size_t(0.005f / clip->Length() * float(samples.size()));
    // The start must be louder than a quarter of the clip's peak: with a peak of 8000, some early
    // sample has to exceed 2000. Silence at the beginning would make a tap feel late.
    EXPECT_GT(loudest(samples.first(early)), loudest(samples) / 4) << name;
    EXPECT_LT(loudest(samples), joy) << name;
  }
}

TEST_F(AudioTest, MusicFadesIntoTheNextTune) {
  int32_t first = manager.PlayMusic(Clip(60)), second = 0;
  player.Play(1.1);
  EXPECT_FLOAT_EQ(Loudness(first), 1);
  second = manager.PlayMusic(Clip(60));
  // Halfway through a fade of about one second, both tunes are near half volume. After 0.7 seconds
  // more the old channel is gone.
  player.Play(0.5);
  EXPECT_NEAR(Loudness(first), 0.5f, 0.1f);
  EXPECT_NEAR(Loudness(second), 0.5f, 0.1f);
  player.Play(0.7);
  EXPECT_FALSE(manager.GetAudio(first));
  EXPECT_FLOAT_EQ(Loudness(second), 1);
}

TEST_F(AudioTest, LoopedMusicResumesAtItsLastPosition) {
  auto at = [&](int32_t id) {
    auto* channel = manager.GetAudio(id);
    for (auto& component : manager.node()->Components())
      if (auto* source = dynamic_cast<SoundSource*>(component.get()); source && channel)
        if (source->Clip() == channel->clip()) return source->Position();
    return -1.f;
  };
  // Registers a new silent clip under an asset name, so that the same tune can be unloaded and
  // later come back as a different object.
  auto tune = [this](const char* name) {
    return std::static_pointer_cast<SoundClip>(KeepAsset(SoundClip::kKind, name, Clip(60)));
  };
  // The clip isn't kept in a variable here, unlike level below, so that the test doesn't hold it
  // in memory itself.
  manager.PlayMusic(tune("Audio/home"), {.loop = true});
  player.Play(20);
  auto level = tune("Audio/level");
  manager.PlayMusic(level, {.loop = true});
  player.Play(10);
  // If the first clip were still loaded, the next check wouldn't show that the position outlives
  // it.
  ASSERT_FALSE(FindLoadedAsset(SoundClip::kKind, "Audio/home"));
  EXPECT_NEAR(at(manager.PlayMusic(tune("Audio/home"), {.loop = true})), 20, 0.2f)
      << "the position is kept even if the tune is loaded again";
  player.Play(2);
  EXPECT_NEAR(at(manager.PlayMusic(level)), 0, 0.2f) << "music that isn't looped starts at its beginning";
}

TEST_F(AudioTest, EventTuneReplacesTheMusicWhileItIsHeld) {
  // True if each playing source has the named clip and music is playing at all. An empty name asks
  // for silence: the clip is then null, so a source that still plays one makes the result false.
  auto plays = [&](std::string_view name) {
    player.Play(1.2);  // until the fades are over
    auto clip = name.empty() ? nullptr : audio.LoadAudio(AudioType::MUSIC, name);
    for (auto& component : manager.node()->Components())
      if (auto* source = dynamic_cast<SoundSource*>(component.get()); source && source->Playing())
        if (source->Clip() != clip) return false;
    return manager.AnyMusicPlaying() == !name.empty();
  };
  // Keeps these tunes in memory, because others begin only when they have been unpacked.
  std::vector<std::shared_ptr<SoundClip>> unpacked;
  for (auto* name : {"Home_bgm_03", "Level_bgm_01", "Level_bgm_02"})
    unpacked.push_back(audio.LoadAudio(AudioType::MUSIC, name));
  audio.PlayMusic("Home_bgm_03");
  // Two holders of the same tune, as when one window opens before another has closed.
  Guard popup = audio.OverrideMusic("Level_bgm_01"), next = audio.OverrideMusic("Level_bgm_01");
  EXPECT_TRUE(plays("Level_bgm_01"));
  popup.Release();
  EXPECT_TRUE(plays("Level_bgm_01")) << "the next window still holds the tune";
  // Music requested during an override isn't heard yet, but it is what plays once the last guard
  // is released.
  audio.PlayMusic("Level_bgm_02");
  EXPECT_TRUE(plays("Level_bgm_01"));
  next.Release();
  EXPECT_TRUE(plays("Level_bgm_02"));
  audio.StopAllMusic();
  {
    Guard alone = audio.OverrideMusic("Level_bgm_01");
  }
  EXPECT_TRUE(plays(""));
}

TEST_F(AudioTest, MusicLoadsInTheBackgroundAndLastRequestWins) {
  // Repeats until the condition holds, at most 500 times. That allows about 5 seconds of real time
  // for loading and 20 seconds of game time for fades.
  auto comes = [&](const std::function<bool()>& until) {
    for (int i = 0; i < 500 && !until(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(10));  // the other thread's time is real
      player.Play(0.04);
    }
    return until();
  };
  auto plays = [&](const char* name) {
    return manager.GetAudio(audio.LoadAudio(AudioType::MUSIC, name)) && manager.AnyMusicPlaying();
  };
  manager.StopAllMusic(0.01f);
  player.Play(0.2);
  audio.PlayMusic("Level_bgm_02");
  // Both tunes are requested before any game time passes, and the first is given up again at once.
  // Its loading may still finish, but it must not start to play.
  Guard closed = audio.OverrideMusic("YX_partner_bgm"), open = audio.OverrideMusic("YX_fruitwinstreak_bgm");
  EXPECT_FALSE(manager.AnyMusicPlaying()) << "the game doesn't wait for the music";
  closed.Release();
  EXPECT_TRUE(comes([&] { return manager.AnyMusicPlaying(); }));
  EXPECT_TRUE(comes([&] { return plays("YX_fruitwinstreak_bgm"); }));
  EXPECT_FALSE(manager.GetAudio(audio.LoadAudio(AudioType::MUSIC, "YX_partner_bgm")))
      << "the window of this tune was closed";
  open.Release();
  EXPECT_TRUE(comes([&] { return plays("Level_bgm_02"); }));

  // Only looks the asset up. LoadAudio would load the tune and so spoil a check that it was freed.
  auto unpacked = [](const char* name) {
    return FindLoadedAsset(SoundClip::kKind, std::string("Audio/BGM/").append(name)) != nullptr;
  };
  player.Play(1.2);  // until the fades are over
  EXPECT_FALSE(unpacked("YX_fruitwinstreak_bgm")) << "closing the window frees the tune";
  // Playing Home_bgm_03 again at the end shows that Level_bgm_01 stays loaded when it isn't the
  // current tune, while the older Level_bgm_02 is freed.
  for (auto* name : {"Home_bgm_03", "Level_bgm_01", "Home_bgm_03"}) {
    audio.PlayMusic(name);
    EXPECT_TRUE(comes([&] { return plays(name); }));
  }
  player.Play(1.2);
  EXPECT_TRUE(unpacked("Level_bgm_01")) << "the level's music stays loaded for the next level";
  EXPECT_FALSE(unpacked("Level_bgm_02"));
}

TEST_F(AudioTest, SoundAndMusicSettingsAreRespected) {
  int32_t humming = manager.PlaySound(Clip(60), {.loop = true});
  audio.SetSoundClose(true);
  EXPECT_EQ(manager.PlaySound(Clip(1)), -1);
  audio.SetMusicClose(true);
  // Music started while the setting is off still gets a channel, but a paused one, so it can go on
  // when the setting is turned on. A sound in the same situation gets -1 and no channel.
  int32_t music = manager.PlayMusic(Clip(60), {.persist = true});
  player.Play(0.5);
  EXPECT_FALSE(manager.GetAudio(humming));
  ASSERT_TRUE(manager.GetAudio(music)) << "the music is paused instead of stopped";
  EXPECT_TRUE(manager.GetAudio(music)->paused());
  audio.ResumeAllMusic();  // after an advertisement
  EXPECT_TRUE(manager.GetAudio(music)->paused());
  audio.SetMusicClose(false);
  EXPECT_TRUE(manager.AnyMusicPlaying());
  // The music was started with persist, so loading a scene must not end it.
  manager.OnSceneLoaded();
  EXPECT_TRUE(manager.GetAudio(music));
}

}  // namespace
