#pragma once
#include <cstdint>
#include <string_view>
#include <vector>
#include "engine/draw/glyph_sheet.h"
#include "engine/draw/tagged_text.h"

namespace engine {

// A text as letters of its fonts, in words that may go to different lines. Measures are pixels at GlyphSheet::kEm.
class ShapedText {
 public:
  struct Letter {
    GlyphSheet::Glyph* glyph;  // none for a picture
    float x, y;                // from the pen on the base line
    float advance, size;       // size: a factor
    uint32_t source;           // its first byte
    uint32_t dress;
  };
  struct Piece {  // letters that are read in one direction, from left to right
    uint32_t first, end;
    float width;
    uint8_t level;  // odd: read from the right
  };
  struct Word {
    uint32_t first, end;          // pieces
    float width = 0, blanks = 0;  // with the blanks at its end, and of them alone
    float hyphen = 0;             // its width; it is the piece after those of the word, and shown where a line ends
    bool ends_line = false;
  };

  void Shape(const TaggedText& text, std::string_view language, float spacing, float longest = 0);  // longer words part
  const std::vector<Letter>& Letters() const { return letters_; }
  const std::vector<Piece>& Pieces() const { return pieces_; }
  const std::vector<Word>& Words() const { return words_; }
  bool BothWays() const { return !levels_.empty(); }  // some of it is read from the right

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
  size_t dress_ = 0;             // at the place that is being shaped
  std::vector<uint8_t> levels_;  // one a byte; none: all is read from the left
  std::vector<Letter> letters_;
  std::vector<Piece> pieces_;
  std::vector<Word> words_;
};

}  // namespace engine
