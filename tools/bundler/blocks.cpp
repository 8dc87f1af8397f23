#include "blocks.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <numeric>
#include <utility>

using namespace engine;

namespace {

struct Colour {
  int r, g, b;
  bool operator==(const Colour&) const = default;
};
// 4 × 4 pixels. Their index is 4 * column + row.
using Square = std::array<Colour, 16>;

constexpr int kWorst = std::numeric_limits<int>::max();
// Tables of the ETC2 format. kSteps: what each light level adds to the colour of a half. kDistances: what the light
// levels add where a square has two independent colours.
constexpr float kSteps[8][4] = {{2, 8, -2, -8},     {5, 17, -5, -17},   {9, 29, -9, -29},     {13, 42, -13, -42},
                                {18, 60, -18, -60}, {24, 80, -24, -80}, {33, 106, -33, -106}, {47, 183, -47, -183}};
constexpr int kDistances[8] = {3, 6, 11, 16, 23, 32, 41, 64};
constexpr int kAlphaSteps[16][8] = {
    {-3, -6, -9, -15, 2, 5, 8, 14}, {-3, -7, -10, -13, 2, 6, 9, 12}, {-2, -5, -8, -13, 1, 4, 7, 12},
    {-2, -4, -6, -13, 1, 3, 5, 12}, {-3, -6, -8, -12, 2, 5, 7, 11},  {-3, -7, -9, -11, 2, 6, 8, 10},
    {-4, -7, -8, -11, 3, 6, 7, 10}, {-3, -5, -8, -11, 2, 4, 7, 10},  {-2, -6, -8, -10, 1, 5, 7, 9},
    {-2, -5, -8, -10, 1, 4, 7, 9},  {-2, -4, -8, -10, 1, 3, 7, 9},   {-2, -5, -7, -10, 1, 4, 6, 9},
    {-3, -4, -7, -10, 2, 3, 6, 9},  {-1, -2, -3, -10, 0, 1, 2, 9},   {-4, -6, -8, -9, 3, 5, 7, 8},
    {-3, -5, -7, -9, 2, 4, 6, 8}};

int Byte(int value) { return std::clamp(value, 0, 255); }
// Fewer() reduces a value to this many bits. Full() expands it again by repeating the upper bits in the lower ones.
int Fewer(int value, int bits) { return (Byte(value) * ((1 << bits) - 1) + 127) / 255; }
int Full(int value, int bits) { return value << (8 - bits) | value >> (2 * bits - 8); }
Colour Map(const Colour& c, auto&& change) { return {change(c.r), change(c.g), change(c.b)}; }
Colour Lit(const Colour& c, int by) {
  return Map(c, [by](int value) { return Byte(value + by); });
}
// Returns the squared distance of two colours, weighted because eyes see green best and blue least.
int Apart(const Colour& a, const Colour& b) {
  const int r = a.r - b.r, g = a.g - b.g, c = a.b - b.b;
  return 3 * r * r + 4 * g * g + 2 * c * c;
}

// Several colours, to be compared all at once. They are floats because every processor multiplies several of those in
// one step, and floats hold these whole numbers exactly.
template <size_t kCount>
struct Colours {
  std::array<float, kCount> r, g, b;
  int squares = 0;  // sum of the distances from black
  void Set(size_t i, const Colour& c) {
    r[i] = float(c.r), g[i] = float(c.g), b[i] = float(c.b);
    squares += Apart(c, {});
  }
};
using Lights = Colours<4>;

// Chooses the nearest of four colours for each pixel, and returns the sum of the distances.
template <size_t kCount>
int Nearest(const Colours<kCount>& pixels, const Lights& lights, std::array<int, kCount>& choices) {
  // 4 * distance + number of the colour, so that the minimum tells both. The square of the pixel itself is the same for
  // all four colours, and left out here.
  std::array<float, kCount> nearest;
  nearest.fill(1e9f);
  for (size_t k = 0; k < 4; ++k) {
    const float r = lights.r[k], g = lights.g[k], b = lights.b[k];
    const float square = 4 * (3 * r * r + 4 * g * g + 2 * b * b) + float(k), red = 24 * r, green = 32 * g,
                blue = 16 * b;
    for (size_t i = 0; i < kCount; ++i)
      nearest[i] = std::min(nearest[i], square - red * pixels.r[i] - green * pixels.g[i] - blue * pixels.b[i]);
  }
  int sum = pixels.squares;
  for (size_t i = 0; i < kCount; ++i) {
    const int both = int(nearest[i]);
    choices[i] = both & 3;
    sum += both >> 2;
  }
  return sum;
}

struct Coded {
  uint64_t bits = 0;
  int error = kWorst;
};
void Keep(Coded& best, const Coded& other) {
  if (other.error < best.error) best = other;
}

// Returns the bits that say which of four colours a pixel takes. The upper bits of all pixels are stored above the
// lower ones.
uint64_t Choice(int choice, int pixel) { return uint64_t(choice >> 1) << (16 + pixel) | uint64_t(choice & 1) << pixel; }

Lights Four(const Colour& a, const Colour& b, const Colour& c, const Colour& d) {
  Lights l;
  l.Set(0, a), l.Set(1, b), l.Set(2, c), l.Set(3, d);
  return l;
}
// Chooses the colours of all pixels. Leaves out the bits if the error isn't below `worst`, because the result is of no
// use then.
Coded Choose(const Colours<16>& square, const Lights& colours, int worst) {
  std::array<int, 16> choices;
  Coded coded{0, Nearest(square, colours, choices)};
  if (coded.error >= worst) return coded;
  for (int i = 0; i < 16; ++i) coded.bits |= Choice(choices[size_t(i)], i);
  return coded;
}

// Half a square: one colour at four light levels.
struct Half {
  Colour colour{};  // reduced to a few bits
  int table = 0, error = kWorst;
  std::array<int, 8> choices{};
};

Half Light(const Colours<8>& pixels, const Colour& colour, int bits, int table) {
  const Colour full = Map(colour, [bits](int value) { return Full(value, bits); });
  Lights lights;
  for (size_t i = 0; i < 4; ++i) {
    auto lit = [by = kSteps[table][i]](int value) { return std::clamp(float(value) + by, 0.f, 255.f); };
    lights.r[i] = lit(full.r), lights.g[i] = lit(full.g), lights.b[i] = lit(full.b);
  }
  Half half{colour, table};
  half.error = Nearest(pixels, lights, half.choices);
  return half;
}
// Finds the best colour and light levels for a half. Each attempt corrects the colour by what the levels of the last
// one add on average.
Half BestLight(const Colours<8>& pixels, int bits, const Colour* near = nullptr) {
  auto few = [&](float r, float g, float b) {
    Colour colour =
        Map({int(r + 0.5f), int(g + 0.5f), int(b + 0.5f)}, [bits](int value) { return Fewer(value, bits); });
    if (near)  // the second half stores its colour as a small difference from the first
      colour = {std::clamp(colour.r, near->r - 4, near->r + 3), std::clamp(colour.g, near->g - 4, near->g + 3),
                std::clamp(colour.b, near->b - 4, near->b + 3)};
    return Map(colour, [bits](int value) { return std::clamp(value, 0, (1 << bits) - 1); });
  };
  Half best;
  const auto mean = [](const std::array<float, 8>& values) {
    return std::accumulate(values.begin(), values.end(), 0.f) / 8;
  };
  const float r = mean(pixels.r), g = mean(pixels.g), b = mean(pixels.b);
  for (int table = 0; table < 8; ++table) {
    float left = 0;  // what the lights add on average
    Half last;
    for (int tries = 0; tries < 4; ++tries) {
      const Colour colour = few(r - left, g - left, b - left);
      if (tries > 0 && colour == last.colour) break;
      const Half half = Light(pixels, colour, bits, table);
      if (half.error < best.error) best = half;
      if (half.error >= last.error) break;
      last = half;
      left = 0;
      for (int choice : half.choices) left += kSteps[table][choice] / 8;
    }
  }
  // Then moves on to a better neighbouring colour, until none of the six is better.
  constexpr int Colour::* kParts[] = {&Colour::r, &Colour::g, &Colour::b};
  for (int i = 0, failed = 0; failed < 6; ++i, ++failed) {
    Colour colour = best.colour;
    int& part = colour.*kParts[i % 3];
    part += i % 6 < 3 ? -1 : 1;
    if (part < 0 || part >= 1 << bits) continue;
    if (near && (part < near->*kParts[i % 3] - 4 || part > near->*kParts[i % 3] + 3)) continue;
    if (Half half = Light(pixels, colour, bits, best.table); half.error < best.error) best = half, failed = -1;
  }
  return best;
}

// Returns the square coded as two halves, or `best` if that is better.
Coded TwoHalves(const Square& square, Coded best) {
  for (bool lying : {false, true}) {  // lying: one half is above the other
    Colours<8> halves[2];
    std::array<int, 8> places[2];  // indices in the square
    size_t filled[2] = {};
    for (int i = 0; i < 16; ++i) {
      const int which = lying ? i % 4 / 2 : i / 8;
      const size_t at = filled[which]++;
      halves[which].Set(at, square[size_t(i)]);
      places[which][at] = i;
    }
    auto add = [&](const Half& a, const Half& b, uint64_t colours, bool difference) {
      if (a.error + b.error >= best.error) return;
      best = {colours | uint64_t(a.table) << 37 | uint64_t(b.table) << 34 | uint64_t(difference) << 33 |
                  uint64_t(lying) << 32,
              a.error + b.error};
      for (size_t i = 0; i < 8; ++i)
        best.bits |= Choice(a.choices[i], places[0][i]) | Choice(b.choices[i], places[1][i]);
    };
    auto both = [](int one, int other, int at) { return uint64_t(one) << (at + 4) | uint64_t(other) << at; };
    if (const Half a = BestLight(halves[0], 4); a.error < best.error) {
      const Half b = BestLight(halves[1], 4);
      add(a, b, both(a.colour.r, b.colour.r, 56) | both(a.colour.g, b.colour.g, 48) | both(a.colour.b, b.colour.b, 40),
          false);
    }
    auto step = [](int one, int other, int at) { return uint64_t(one) << (at + 3) | uint64_t(other - one & 7) << at; };
    if (const Half a = BestLight(halves[0], 5); a.error < best.error) {
      const Half b = BestLight(halves[1], 5, &a.colour);
      add(a, b, step(a.colour.r, b.colour.r, 56) | step(a.colour.g, b.colour.g, 48) | step(a.colour.b, b.colour.b, 40),
          true);
    }
  }
  return best;
}

// The other modes are marked by a colour whose difference makes it overflow. `low` holds the two bits below the free
// ones of the sum, `step` those of the difference. Returns the free bits that make it overflow.
uint64_t Beyond(int low, int step, int at) {
  return low + step >= 4 ? uint64_t(7) << (at + 5) : uint64_t(1) << (at + 2);
}
// Here it must not overflow: returns the free top bit, which keeps the sum in range.
uint64_t Within(int upper, int step, int at) {
  return upper + (step & 4 ? step - 8 : step) < 0 ? uint64_t(1) << (at + 7) : 0;
}

// Two independent colours with few bits each, as at the edges of things.
using Pair = std::array<Colour, 2>;

// One colour as it is, the other one at three light levels.
Coded OneInLights(const Colours<16>& square, const Pair& few, int one, int distance, int worst) {
  const int far = kDistances[distance];
  const Colour &a = few[size_t(one)], &b = few[size_t(1 - one)];
  const Colour lit = Map(b, [](int value) { return value * 17; });
  Coded coded =
      Choose(square, Four(Map(a, [](int value) { return value * 17; }), Lit(lit, far), lit, Lit(lit, -far)), worst);
  if (coded.error >= worst) return coded;
  coded.bits |= Beyond(a.r >> 2, a.r & 3, 56) | uint64_t(a.r >> 2) << 59 | uint64_t(a.r & 3) << 56 |
                uint64_t(a.g) << 52 | uint64_t(a.b) << 48 | uint64_t(b.r) << 44 | uint64_t(b.g) << 40 |
                uint64_t(b.b) << 36 | uint64_t(distance >> 1) << 34 | uint64_t(1) << 33 | uint64_t(distance & 1) << 32;
  return coded;
}
// Both colours at two light levels. Their order stores the last bit of the distance.
Coded BothInLights(const Colours<16>& square, const Pair& few, int distance, int worst) {
  auto number = [](const Colour& c) { return c.r << 8 | c.g << 4 | c.b; };
  const bool firstLarger = number(few[0]) >= number(few[1]), odd = distance & 1;
  if (number(few[0]) == number(few[1]) && !odd) return {};
  const size_t one = firstLarger == odd ? 0 : 1;
  const int far = kDistances[distance];
  const Colour &a = few[one], &b = few[1 - one];
  const Colour lit = Map(a, [](int value) { return value * 17; }), other = Map(b, [](int value) { return value * 17; });
  Coded coded = Choose(square, Four(Lit(lit, far), Lit(lit, -far), Lit(other, far), Lit(other, -far)), worst);
  if (coded.error >= worst) return coded;
  const int low = (a.g & 1) << 1 | a.b >> 3, step = a.b >> 1 & 3;
  coded.bits |= Within(a.r, a.g >> 1, 56) | uint64_t(a.r) << 59 | uint64_t(a.g >> 1) << 56 | Beyond(low, step, 48) |
                uint64_t(a.g & 1) << 52 | uint64_t(a.b >> 3) << 51 | uint64_t(a.b & 7) << 47 | uint64_t(b.r) << 43 |
                uint64_t(b.g) << 39 | uint64_t(b.b) << 35 | uint64_t(distance >> 2) << 34 | uint64_t(1) << 33 |
                uint64_t(distance >> 1 & 1) << 32;
  return coded;
}

Coded TwoColours(const Square& square) {
  // Begins with the two pixels that differ most, and groups the others around them.
  Pair middles{square[0], square[0]};
  int farthest = 0;
  for (int i = 0; i < 16; ++i)
    for (int k = 0; k < i; ++k)
      if (int apart = Apart(square[size_t(i)], square[size_t(k)]); apart > farthest)
        farthest = apart, middles = {square[size_t(i)], square[size_t(k)]};
  for (int round = 0; round < 3; ++round) {
    Colour sums[2] = {};
    int counts[2] = {};
    for (auto& pixel : square) {
      const int which = Apart(pixel, middles[1]) < Apart(pixel, middles[0]);
      sums[which] = {sums[which].r + pixel.r, sums[which].g + pixel.g, sums[which].b + pixel.b};
      ++counts[which];
    }
    for (size_t which : {0, 1})
      if (int count = counts[which]; count > 0)
        middles[which] = Map(sums[which], [count](int value) { return (value + count / 2) / count; });
  }
  const Pair first{Map(middles[0], [](int value) { return Fewer(value, 4); }),
                   Map(middles[1], [](int value) { return Fewer(value, 4); })};
  // Then moves on to better neighbouring colours as long as there are any.
  struct Way {
    int manner = 0, distance = 0;
  };
  Colours<16> pixels;
  for (size_t i = 0; i < 16; ++i) pixels.Set(i, square[i]);
  auto code = [&](const Pair& pair, Way way, int worst) {
    return way.manner == 2 ? BothInLights(pixels, pair, way.distance, worst)
                           : OneInLights(pixels, pair, way.manner, way.distance, worst);
  };
  Coded best;
  for (int manner = 0; manner < 3; ++manner) {
    Way way{manner};
    Coded now;
    for (int distance = 0; distance < 8; ++distance)
      if (Coded coded = code(first, {manner, distance}, now.error); coded.error < now.error)
        now = coded, way.distance = distance;
    Pair pair = first;
    for (bool better = true; better;) {
      better = false;
      auto attempt = [&](const Pair& other, Way by) {
        Coded coded = code(other, by, now.error);
        if (coded.error >= now.error) return;
        now = coded, pair = other, way = by;
        better = true;
      };
      for (int by : {-1, 1}) {
        if (way.distance + by >= 0 && way.distance + by < 8) attempt(pair, {manner, way.distance + by});
        for (size_t which : {0, 1})
          for (int Colour::* part : {&Colour::r, &Colour::g, &Colour::b}) {
            Pair other = pair;
            other[which].*part = std::clamp(other[which].*part + by, 0, 15);
            if (other[which].*part != pair[which].*part) attempt(other, way);
          }
      }
    }
    Keep(best, now);
  }
  return best;
}

// A colour that changes evenly across the square, as in skies and shades.
Coded Slope(const Square& square) {
  // Finds the plane that is nearest to all pixels. It is stored as its values at the first corner and at the ends of
  // both sides.
  auto plane = [&](auto&& part, int bits, int(&corners)[3]) {
    float sum = 0, along = 0, up = 0;
    for (int i = 0; i < 16; ++i) {
      const float value = float(part(square[size_t(i)]));
      sum += value;
      along += value * (float(i / 4) - 1.5f);
      up += value * (float(i % 4) - 1.5f);
    }
    along /= 20, up /= 20;
    const float first = sum / 16 - 1.5f * (along + up);
    for (int k = 0; k < 3; ++k)
      corners[k] = Fewer(int(std::lround(first + 4 * (k == 1 ? along : k == 2 ? up : 0))), bits);
  };
  int r[3], g[3], b[3];
  plane([](const Colour& c) { return c.r; }, 6, r);
  plane([](const Colour& c) { return c.g; }, 7, g);
  plane([](const Colour& c) { return c.b; }, 6, b);
  Coded coded{0, 0};
  for (int i = 0; i < 16; ++i) {
    auto value = [i](const int(&c)[3], int bits) {
      const int first = Full(c[0], bits), along = Full(c[1], bits) - first, up = Full(c[2], bits) - first;
      return Byte((i / 4 * along + i % 4 * up + 4 * first + 2) >> 2);
    };
    coded.error += Apart(square[size_t(i)], {value(r, 6), value(g, 7), value(b, 6)});
  }
  const int low = b[0] >> 3 & 3, step = b[0] >> 1 & 3;
  coded.bits = Within(r[0] >> 2, (r[0] & 3) << 1 | g[0] >> 6, 56) | uint64_t(r[0]) << 57 | uint64_t(g[0] >> 6) << 56 |
               Within(g[0] >> 2 & 15, (g[0] & 3) << 1 | b[0] >> 5, 48) | uint64_t(g[0] & 63) << 49 |
               uint64_t(b[0] >> 5) << 48 | Beyond(low, step, 40) | uint64_t(low) << 43 | uint64_t(b[0] & 7) << 39 |
               uint64_t(r[1] >> 1) << 34 | uint64_t(1) << 33 | uint64_t(r[1] & 1) << 32 | uint64_t(g[1]) << 25 |
               uint64_t(b[1]) << 19 | uint64_t(r[2]) << 13 | uint64_t(g[2]) << 6 | uint64_t(b[2]);
  return coded;
}

Coded PackColour(const Square& square) {
  constexpr int kUnseen = 16 * 9;  // a difference of 1 in every channel of every pixel
  Coded best = Slope(square);
  if (best.error > kUnseen) best = TwoHalves(square, best);
  if (best.error > kUnseen) Keep(best, TwoColours(square));
  return best;
}

uint64_t PackAlpha(const std::array<uint8_t, 16>& alpha) {
  const auto [least, most] = std::ranges::minmax(alpha);
  if (least == most) {  // all the same: takes a table that has a step of 0, as the fifth
    uint64_t bits = uint64_t(least) << 56 | uint64_t(1) << 52 | uint64_t(13) << 48;
    for (int i = 0; i < 16; ++i) bits |= uint64_t(4) << (45 - 3 * i);
    return bits;
  }
  auto apart = [](uint8_t a, uint8_t b) { return uint8_t(std::max(a, b) - std::min(a, b)); };
  Coded best;
  for (int table = 0; table < 16; ++table) {
    auto& steps = kAlphaSteps[table];
    const int reach = steps[7] - steps[3];
    const int wanted = std::clamp((most - least + reach / 2) / reach, 1, 15);
    for (int times = std::max(wanted - 1, 1); times <= std::min(wanted + 1, 15); ++times) {
      const int middle = Byte(least - steps[3] * times + (most - least - reach * times) / 2);
      for (int base : {middle, Byte(least - steps[3] * times), Byte(most - steps[7] * times)}) {
        std::array<uint8_t, 8> levels;
        for (size_t k = 0; k < 8; ++k) levels[k] = uint8_t(Byte(base + steps[k] * times));
        std::array<uint8_t, 16> nearest;
        nearest.fill(255);
        for (uint8_t level : levels)
          for (size_t i = 0; i < 16; ++i) nearest[i] = std::min(nearest[i], apart(level, alpha[i]));
        int error = 0;
        for (int off : nearest) error += off * off;
        if (error >= best.error) continue;
        best = {uint64_t(base) << 56 | uint64_t(times) << 52 | uint64_t(table) << 48, error};
        for (size_t i = 0; i < 16; ++i) {
          uint64_t choice = 0;
          while (apart(levels[choice], alpha[i]) > nearest[i]) ++choice;
          best.bits |= choice << (45 - 3 * i);
        }
      }
    }
  }
  return best.bits;
}

Block Pack(const std::array<uint32_t, 16>& pixels) {
  Square square;
  std::array<uint8_t, 16> alpha;
  for (size_t i = 0; i < 16; ++i) {
    square[i] = {int(pixels[i] & 255), int(pixels[i] >> 8 & 255), int(pixels[i] >> 16 & 255)};
    alpha[i] = uint8_t(pixels[i] >> 24);
  }
  const uint64_t halves[] = {PackAlpha(alpha), PackColour(square).bits};
  Block block;
  for (size_t i = 0; i < 16; ++i) block[i] = uint8_t(halves[i / 8] >> (56 - i % 8 * 8));
  return block;
}

std::vector<uint32_t> Halved(const std::vector<uint32_t>& pixels, int width) {
  std::vector<uint32_t> half;
  half.reserve(pixels.size() / 4);
  for (size_t row = 0; row < pixels.size(); row += 2 * size_t(width))
    for (size_t at = row; at < row + size_t(width); at += 2) {
      const uint32_t four[] = {pixels[at], pixels[at + 1], pixels[at + size_t(width)], pixels[at + size_t(width) + 1]};
      uint32_t mean = 0;
      for (int shift : {0, 8, 16, 24}) {
        uint32_t sum = 2;
        for (uint32_t pixel : four) sum += pixel >> shift & 255;
        mean |= sum / 4 << shift;
      }
      half.push_back(mean);
    }
  return half;
}

}  // namespace

void PackPixels(AtlasFile& file) {
  int width = file.width;
  for (int size = 0; size < kSizes; ++size, width /= 2) {
    if (size > 0) file.pixels = Halved(file.pixels, width * 2);
    std::array<uint32_t, 16> last{}, now{};
    for (size_t row = 0; row < file.pixels.size(); row += 4 * size_t(width))
      for (size_t at = row; at < row + size_t(width); at += 4) {
        for (size_t i = 0; i < 16; ++i) now[i] = file.pixels[at + i % 4 * size_t(width) + i / 4];
        if (now != last || file.blocks.empty())
          file.blocks.push_back(Pack(now));
        else
          file.blocks.push_back(file.blocks.back());
        last = now;
      }
  }
  file.pixels = {};
}
