#pragma once
#include <GLES3/gl3.h>

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// If the source of a program is faulty, the constructor logs that.
class ShaderProgram {
 public:
  ShaderProgram(std::string_view vertex, std::string_view fragment);
  ~ShaderProgram();
  ShaderProgram(const ShaderProgram&) = delete;
  void Use() const { glUseProgram(program_); }
  GLint operator[](const char* uniform) const;  // -1: no such uniform; setting it does nothing

 private:
  GLuint program_ = 0;
  mutable std::vector<std::pair<std::string, GLint>> uniforms_;
};

// The layout of a vertex array: one part for each attribute, in their order.
struct VertexPart {
  int count;
  GLenum type;
  size_t offset;
  bool normalized = false;
};
void SetVertexParts(size_t stride, std::initializer_list<VertexPart> parts);

}  // namespace engine
