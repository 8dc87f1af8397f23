#pragma once
#include <cstdint>
#include <memory>
#include "engine/draw/texture.h"

namespace engine {

class Font;
struct DistanceField;

// The letters of all texts as distances to their edges, on a few large sheets. Background threads draw a letter as soon
// as a text with it is laid out. If it is still missing when the text is painted, the frame waits for it, up to a
// limit; letters that take longer appear some frames later. When all sheets are full, the one that hasn't been used for
// the longest time is cleared and filled again.
class GlyphSheet {
 public:
  static constexpr int kEm = 64, kSpread = 12;  // pixels: the letters' size, and how far distances reach
  static constexpr int kSize = 2048, kSheets = 4;

  struct Glyph {
    const Font* font = nullptr;
    uint32_t id = 0;
    int8_t sheet = kMissing;
    bool asked = false;
    Rect uv;
    float x = 0, y = 0, width = 0, height = 0;  // in pixels; x, y: from the pen to the lower left corner
  };
  static constexpr int8_t kMissing = -1, kEmpty = -2;  // kEmpty: there is nothing to draw, as for a blank

  static Glyph* Find(const Font& font, uint32_t id);  // the pointer stays valid forever
  // Returns true if the letter can be painted now. May wait for it, see BeginFrame().
  static bool Ready(Glyph& glyph) {
    if (glyph.sheet < 0) return glyph.sheet == kMissing && Fetch(glyph);
    lastUsed_[glyph.sheet] = frame_;
    return true;
  }
  static const std::shared_ptr<Texture>& Picture();

  // Called by the renderer before each frame. `patience`: how many seconds it may wait for letters.
  static void BeginFrame(double patience);

 private:
  static bool Fetch(Glyph& glyph);
  static void TakeDrawn(const Glyph* wanted, double end);
  static void Put(Glyph& glyph, const DistanceField& field);
  static bool MakeRoom(int width, int height);
  static uint32_t frame_, lastUsed_[kSheets];
};

}  // namespace engine
