#include <algorithm>
#include <cstdlib>

#include "engine/files/files.h"
#include "engine/sound/sound.h"
#include "tests/content/content_check.h"

using namespace engine;

namespace {

struct SoundContent : ContentCheck {
  // Returns the index of the first sample above a strength.
  static size_t Heard(const std::vector<int16_t>& samples, int strength) {
    return size_t(std::ranges::find_if(samples, [&](int v) { return std::abs(v) > strength; }) - samples.begin());
  }
  // Calls `look` for each recording in a folder.
  template <class Look>
  void Each(const std::string& folder, Look look) {
    auto files = ListFiles("content/" + folder);
    EXPECT_FALSE(files.empty());
    for (auto& file : files) {
      std::string name = file.substr(0, file.rfind('.'));
      At("sound", name);
      auto clip = LoadResource<SoundClip>(folder + "/" + name);
      Expect(bool(clip), "can't be played");
      if (clip) look(clip->Samples());
    }
  }
};

TEST_F(SoundContent, SoundsAreAudibleAndDontClipOrClick) {
  Each("Audio/Sound", [&](auto& samples) {
    Expect(Heard(samples, 3000) < samples.size(), "is too quiet");
    Expect(Heard(samples, 32000) == samples.size(), "is too loud for a device");
    const bool repeats = std::abs(samples.back() - samples[1]) < 300;  // a few sounds are repeated as long as needed
    Expect(std::abs(samples.back()) < 500 || repeats, "ends with a click");
  });
}

TEST_F(SoundContent, TapSoundsStartWithinFiveMilliseconds) {
  for (auto name : {"sfx_ui_common_clickbutton", "yx_common_tap", "Yx_Level_item"}) {
    auto clip = LoadResource<SoundClip>(std::string("Audio/Sound/") + name);
    ASSERT_TRUE(clip) << name;
    auto& samples = clip->Samples();
    EXPECT_LT(double(Heard(samples, 2000)) / double(samples.size()) * clip->Length(), 0.005) << name;
  }
}

TEST_F(SoundContent, MusicRepeatsWithoutAClick) {
  Each("Audio/BGM", [&](auto& samples) {
    for (size_t side : {0u, 1u}) {
      int step = 200;  // the largest from one sample to the next in the last hundredth of a second
      for (size_t i = samples.size() - std::min<size_t>(samples.size(), 900) + side; i + 2 < samples.size(); i += 2)
        step = std::max(step, std::abs(samples[i + 2] - samples[i]));
      Expect(std::abs(samples[side] - samples[samples.size() - 2 + side]) < step * 3 / 2, "clicks when it repeats");
    }
  });
}

}  // namespace
