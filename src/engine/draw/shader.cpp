#include "engine/draw/shader.h"

#include "engine/object/log.h"

namespace engine {

ShaderProgram::ShaderProgram(std::string_view vertex, std::string_view fragment) {
  program_ = glCreateProgram();
  auto add = [this](GLenum kind, std::string_view source) {
    GLuint shader = glCreateShader(kind);
    const char* text = source.data();
    auto length = GLint(source.size());
    glShaderSource(shader, 1, &text, &length);
    glCompileShader(shader);
    GLint fine = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &fine);
    if (!fine) {
      char log[2000] = {};
      glGetShaderInfoLog(shader, sizeof log, nullptr, log);
      LogFault(std::string("a shader is broken: ") + log);
    }
    glAttachShader(program_, shader);
    glDeleteShader(shader);
  };
  add(GL_VERTEX_SHADER, vertex);
  add(GL_FRAGMENT_SHADER, fragment);
  glLinkProgram(program_);
}
ShaderProgram::~ShaderProgram() { glDeleteProgram(program_); }
GLint ShaderProgram::operator[](const char* uniform) const {
  for (auto& [name, at] : uniforms_)
    if (name == uniform) return at;
  return uniforms_.emplace_back(uniform, glGetUniformLocation(program_, uniform)).second;
}

void SetVertexParts(size_t stride, std::initializer_list<VertexPart> parts) {
  GLuint index = 0;
  for (auto& part : parts) {
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, part.count, part.type, part.normalized, GLsizei(stride),
                          reinterpret_cast<const void*>(part.offset));
    ++index;
  }
}

}  // namespace engine
