// Checks that pictures that are compressed into blocks look like the originals.
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "draw_fixture.h"
#include "tools/bundler/blocks.h"

using namespace engine;

namespace {

constexpr int kSide = 64;

uint32_t Pixel(float r, float g, float b, float alpha = 1) {
  uint32_t pixel = 0;
  const float parts[] = {r * alpha, g * alpha, b * alpha, alpha};
  for (int i = 0; i < 4; ++i) pixel |= uint32_t(std::lround(std::clamp(parts[i], 0.f, 1.f) * 255)) << 8 * i;
  return pixel;
}

struct BlocksTest : DrawFixture {
  // Returns the sprite as the screen shows it, in full size or smaller.
  std::vector<uint32_t> Drawn(AtlasFile file, std::string_view name, float scale = 1) {
    camera->background = Color{0, 0.5f, 1};
    auto found = std::ranges::find(file.sprites, name, &Sprite::name);
    if (found == file.sprites.end()) return {};
    auto sprite = std::make_shared<Sprite>(*found);
    sprite->texture = Texture::Make(file);
    auto shown = Put({}, 0, scale);
    shown->sprite = sprite;
    Step(0.01);
    auto pixels = Renderer::ReadPixels().pixels;
    DestroyNow(shown->node());
    return pixels;
  }
  static AtlasFile Sheet(auto&& colour, int width = kSide) {
    AtlasFile file{width, kSide, {}, {}, {}};
    for (int y = 0; y < kSide; ++y)
      for (int x = 0; x < width; ++x) file.pixels.push_back(colour(float(x), float(y)));
    Add(file, "all", 0, width);
    return file;
  }
  static void Add(AtlasFile& file, const char* name, int x, int width) {
    Sprite& sprite = file.sprites.emplace_back();
    sprite.name = name;
    sprite.size = Vec2{float(width), kSide} * 10;
    sprite.drawn = {0, 0, sprite.size.x, sprite.size.y};
    sprite.uv = {float(x) / float(file.width), 0, float(width) / float(file.width), 1};
  }
};

TEST_F(BlocksTest, CompressedPicturesLookLikeTheOriginals) {
  const struct {
    const char* name;
    uint32_t (*colour)(float x, float y);
    double most;  // of 255, on average
  } kinds[] = {
      {"flat", [](float, float) { return Pixel(0.93f, 0.31f, 0.6f); }, 1.5},
      {"clear", [](float, float) { return 0u; }, 0.01},
      {"sky", [](float x, float y) { return Pixel(0.3f + x / 200, 0.5f + y / 200, 0.9f); }, 2},
      {"two colours", [](float x, float y) { return x + y < 70 ? Pixel(1, 0.1f, 0.1f) : Pixel(0.1f, 0.3f, 1); }, 4},
      {"outline", [](float x, float) { return std::fmod(x, 16.f) < 3 ? Pixel(0.3f, 0.1f, 0) : Pixel(1, 0.9f, 0.7f); },
       4},
      {"shade", [](float x, float y) { return Pixel(1, 0.8f, 0.2f, std::hypot(x - 31, y - 31) / 45); }, 3},
  };
  for (auto& [name, colour, most] : kinds) {
    AtlasFile plain = Sheet(colour), packed = plain;
    PackPixels(packed);
    EXPECT_TRUE(packed.pixels.empty());
    AtlasFile read;
    ASSERT_TRUE(AtlasFile::Read(packed.Write(), read));
    for (float scale : {1.f, 0.5f, 0.25f}) {
      auto expected = Drawn(plain, "all", scale), seen = Drawn(read, "all", scale);
      ASSERT_EQ(seen.size(), expected.size());
      double apart = 0;
      for (size_t i = 0; i < seen.size(); ++i)
        for (int shift : {0, 8, 16}) apart += std::abs(int(seen[i] >> shift & 255) - int(expected[i] >> shift & 255));
      EXPECT_LT(apart / (3 * kSide * kSide * scale * scale), most) << name << " at " << scale;
    }
  }
}

TEST_F(BlocksTest, SpritesLookTheSameInAReducedAtlas) {
  AtlasFile plain = Sheet(
      [](float x, float y) {
        const float wide = std::fmod(x, 80.f);
        return wide < 8 || wide >= 72 ? 0 : Pixel(x / 320, y / 64, std::sin(x / 9) / 2 + 0.5f);
      },
      320);
  const char* names[] = {"a", "b", "c", "d"};
  for (int i = 0; i < 4; ++i) Add(plain, names[i], 80 * i + 8, 64);
  AtlasFile packed = plain;
  PackPixels(packed);
  for (auto* file : {&plain, &packed}) {
    AtlasFile only = file->Only({"b", "d", "none"});
    EXPECT_EQ(only.sprites.size(), 2u);
    EXPECT_LT(only.width * only.height, plain.width * plain.height);
    for (auto* name : {"b", "d"})
      for (float scale : {1.f, 0.5f}) EXPECT_EQ(Drawn(only, name, scale), Drawn(*file, name, scale)) << name;
  }
  EXPECT_TRUE(plain.Only({}).sprites.empty());
}

TEST_F(BlocksTest, OnlySpritesWithDamagedCoordinatesAreDropped) {
  AtlasFile plain = Sheet([](float, float) { return ~0u; }, 320);
  Add(plain, "good", 80, 64);
  const float broken[] = {-1, 1.5f, 3e38f, -3e38f, std::nanf("")};
  for (float part : broken)
    for (auto at : {&Rect::x, &Rect::y, &Rect::width, &Rect::height}) {
      Add(plain, "broken", 80, 64);
      plain.sprites.back().uv.*at = part;
    }
  AtlasFile packed = plain;
  PackPixels(packed);
  for (auto* file : {&plain, &packed}) EXPECT_EQ(file->Only({"good", "broken"}).sprites.size(), 1u);
}

}  // namespace
