#pragma once
#include <array>
#include <map>
#include <memory>
#include <string>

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

 private:
  using Variants = std::array<std::unique_ptr<ShaderProgram>, (kPictures + 1) * 4>;
  std::map<std::string, Variants, std::less<>> programs_;
};

}  // namespace engine
