#pragma once
#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/draw/shader.h"

namespace engine {

class Material;

// What a draw call of flat things needs of its program. Those that need little get a smaller, faster one.
struct FlatUse {
  int pictures = 0;      // in the first so many units
  bool letters = false;  // in the unit behind the last picture's
  bool masks = false;    // leaves out what is clear
};

// The programs for all flat things: plain ones, and those of materials.
class FlatShaders {
 public:
  static constexpr int kPictures = 4;
  const ShaderProgram& Use(const Material* material, FlatUse use);
  // Makes one more of the plain programs, which screens need sooner or later. Whoever has a moment to spare calls it.
  void PrepareNext();
  // Adds what a material's program will be given: as long as that stays the same, so does its picture.
  static void Read(const Material& material, std::vector<float>& values);

 private:
  using Variants = std::array<std::unique_ptr<ShaderProgram>, (kPictures + 1) * 4>;
  std::map<std::string, Variants, std::less<>> programs_;
  int prepared_ = 0;
};

}  // namespace engine
