#include "engine/draw/picture.h"

#include <gtest/gtest.h>

#include "engine/data/random.h"

using namespace engine;

namespace {

Picture Sample() {
  Picture picture{40, 30, {}};
  for (uint32_t i = 0; i < 1200; ++i) picture.pixels.push_back(0xFF000000 | (i % 40 * 6) | (i / 40 * 8) << 8);
  return picture;
}

TEST(Pictures, CanBeReadBackFromPngAndJpeg) {
  Picture picture = Sample(), read;
  picture.pixels[5] = 0x80400020;  // half transparent
  ASSERT_TRUE(ReadPicture(WritePng(picture), read));
  EXPECT_EQ(read.width, 40);
  EXPECT_EQ(read.pixels, picture.pixels);
  ASSERT_TRUE(ReadPicture(WriteJpeg(picture), read));
  EXPECT_NEAR(int(read.pixels[1199] & 255), 39 * 6, 12);
  EXPECT_EQ(WritePng({}), "");
}

TEST(Pictures, DamagedFilesDontCrashTheReader) {
  Random chance(5);
  Picture read;
  for (const std::string& whole : {WritePng(Sample()), WriteJpeg(Sample())}) {
    EXPECT_FALSE(ReadPicture(whole.substr(0, whole.size() * 3 / 4), read));
    for (int round = 0; round < 1500; ++round) {
      std::string file = whole.substr(0, size_t(chance.Range(1, int32_t(whole.size()) + 1)));
      for (int i = 0; i < 6; ++i) file[size_t(chance.Range(0, int32_t(file.size())))] = char(chance.Next());
      if (ReadPicture(file, read)) {
        EXPECT_EQ(read.pixels.size(), size_t(read.width) * size_t(read.height));
      }
    }
  }
  EXPECT_FALSE(ReadPicture("", read));
}

}  // namespace
