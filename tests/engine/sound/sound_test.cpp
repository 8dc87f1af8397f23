#include "engine/sound/sound.h"

#include <gtest/gtest.h>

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

TEST(Sound, DamagedFilesAreRejected) {
  EXPECT_FALSE(SoundClip::Decode("RIFFnonsense", "Audio/Bell"));
  EXPECT_FALSE(SoundClip::Decode("", "Audio/Bell"));
}

}  // namespace
