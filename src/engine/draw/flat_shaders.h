#pragma once
#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/draw/shader.h"

namespace engine {

class Material;

// What a draw call needs from its program. Calls that need less get a smaller, faster one.
struct FlatUse {
  int pictures = 0;      // how many pictures it uses, in the first texture units
  bool letters = false;  // uses the sheets of letters, in the unit kPictures
  bool masks = false;    // draws a mask, without transparent pixels
};

// The shader programs of everything flat: the default ones and those of materials.
class FlatShaders {
 public:
  static constexpr int kPictures = 4;
  const ShaderProgram& Use(const Material* material, FlatUse use);
  // Compiles one more of the default programs, which screens need sooner or later. The renderer calls this in each
  // frame after the first one.
  void PrepareNext();
  // Adds the values that a material's program will get. As long as they stay the same, so does its picture.
  static void Read(const Material& material, std::vector<float>& values);

 private:
  using Variants = std::array<std::unique_ptr<ShaderProgram>, (kPictures + 1) * 4>;
  std::map<std::string, Variants, std::less<>> programs_;
  int prepared_ = 0;
};

}  // namespace engine
