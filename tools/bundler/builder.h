#pragma once
#include <string>
#include <vector>

#include "picture.h"
#include "sources.h"

// Makes the bundles of which a file, or the way of making them, has changed since the last time.
class Builder {
 public:
  // What is made of a picture or sound is kept in the workshop, so that its bundle's other changes cost nothing.
  Builder(const Sources& sources, const std::string& palette, std::string target);
  // Answers how many were made. What is wrong goes to the faults.
  int Build(std::vector<std::string>& faults);

 private:
  struct Piece;  // a picture in one resolution, or a sound
  std::string Signature(const SourceBundle& bundle) const;
  void AddPieces(const SourceBundle& bundle, std::vector<Piece>& pieces) const;
  void MakePiece(Piece& piece) const;
  std::string Make(const SourceFile& file) const;
  std::string MakeAtlas(const SourceBundle& bundle, float density) const;
  enum Kind { Drawing, Solid, Scenery, Icon, Sounding };
  Picture Draw(const std::string& name, const std::string& source, float density, Kind kind) const;
  static std::vector<std::pair<std::string, std::string>> InAtlas(const SourceFile& file, Kind& kind);
  std::string Sound(const std::string& recipe) const;
  void Write(const std::string& name, const SourceBundle& bundle) const;
  std::string Kept(const std::string& kind, const std::string& from) const;

  const Sources& sources_;
  std::string generation_, target_;
  std::string secret_;  // of enciphered bundles
};
