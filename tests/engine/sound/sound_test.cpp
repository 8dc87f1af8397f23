#include "engine/sound/sound.h"

#include <gtest/gtest.h>

#include "engine/data/bytes.h"
#include "engine/object/loop.h"

using namespace engine;

namespace {

TEST(Sound, PlaysPausesResumesAndLoops) {
  auto node = Node::Make("Bell");
  auto source = node->Add<SoundSource>();
  EXPECT_FALSE(source->Playing());
  source->Play();  // no clip: silence
  EXPECT_FALSE(source->Playing());
  source->SetClip(SoundClip::Make(1, 8000, std::vector<int16_t>(4000)));
  source->Play();
  EXPECT_TRUE(source->Playing());
  Step(0.3);
  source->Pause();
  Step(0.3);
  EXPECT_FALSE(source->Playing());
  EXPECT_NEAR(source->Position(), 0.3f, 1e-3);
  source->Resume();
  EXPECT_TRUE(source->Playing());
  Step(0.3);
  EXPECT_FALSE(source->Playing());
  source->SetLoop(true);
  source->Play();
  for (int i = 0; i < 5; ++i) Step(0.3);
  EXPECT_TRUE(source->Playing());
  DestroyNow(node);
}

TEST(Sound, MusicMayHaveAnySampleRate) {
  constexpr uint32_t kRate = 96000, kSamples = kRate * 400;
  ByteWriter wave;
  auto put = [&](const char* mark, auto... numbers) { wave.PutRaw({mark, 4}), (wave.Put(numbers), ...); };
  put("RIFF", kSamples + 36), put("WAVE");
  put("fmt ", 16u, uint16_t(1), uint16_t(1), kRate, kRate, uint16_t(1), uint16_t(8)), put("data", kSamples);
  wave.PutRaw(std::string(kSamples, '\0'));
  auto clip = std::static_pointer_cast<SoundClip>(SoundClip::Decode(wave.Bytes(), "Audio/Tune"));
  ASSERT_TRUE(clip);
  EXPECT_EQ(clip->Length(), 400);
}

TEST(Sound, DamagedFilesAreRejected) {
  EXPECT_FALSE(SoundClip::Decode("RIFFnonsense", "Audio/Bell"));
  EXPECT_FALSE(SoundClip::Decode("", "Audio/Bell"));
}

}  // namespace
