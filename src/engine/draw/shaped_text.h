#pragma once
#include <cstdint>
#include <string_view>
#include <vector>
#include "engine/draw/glyph_sheet.h"
#include "engine/draw/tagged_text.h"

namespace engine {

// A text as letters of its fonts, divided into words, between which lines may end. Measures are pixels at
// GlyphSheet::kEm.
class ShapedText {
 public:
  struct Letter {
    GlyphSheet::Glyph* glyph;  // null for a picture
    float x, y;                // from the pen on the base line
    float advance, size;       // size: a factor
    uint32_t source;           // its first byte in the text
    uint32_t dress;
  };
  struct Piece {  // letters of one direction of writing, stored from left to right
    uint32_t first, end;
    float width;
    uint8_t level;  // odd: written from right to left
  };
  struct Word {
    uint32_t first, end;          // pieces
    float width = 0, blanks = 0;  // width: including the blanks at its end; blanks: these alone
    float hyphen = 0;             // width of its hyphen, which is the piece at `end` and only shown at a line's end
    bool endsLine = false;
  };

  // Words that are wider than `longest` are split; 0: no limit.
  void Shape(const TaggedText& text, std::string_view language, float spacing, float longest = 0);
  const std::vector<Letter>& Letters() const { return letters_; }
  const std::vector<Piece>& Pieces() const { return pieces_; }
  const std::vector<Word>& Words() const { return words_; }
  bool BothWays() const { return !levels_.empty(); }  // some of it is written from right to left

 private:
  void FindLevels();
  std::vector<size_t> FindBreaks() const;
  void ShapeWord(size_t from, size_t to);
  void PartWord();
  void ShapePiece(size_t from, size_t to, const Font* font);
  void AddPicture(size_t at);
  float AddHyphen(size_t at, const Font& font);
  uint8_t LevelAt(size_t byte) const { return levels_.empty() ? 0 : levels_[byte]; }

  const TaggedText* text_ = nullptr;
  std::string_view plain_, language_;
  float spacing_ = 0;
  size_t dress_ = 0;             // index of the dress at the place that is being shaped
  std::vector<uint8_t> levels_;  // one per byte; empty: all is written from left to right
  std::vector<Letter> letters_;
  std::vector<Piece> pieces_;
  std::vector<Word> words_;
};

}  // namespace engine
