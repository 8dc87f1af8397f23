#pragma once
#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>
#include "engine/scene/math.h"

namespace engine {

// A way of drawing pictures other than plainly, with values that code and clips may change. Those who show one share
// it; who wants values of its own takes a copy.
class Material {
 public:
  explicit Material(std::string shader) : shader_(std::move(shader)) {}
  const std::string& Shader() const { return shader_; }
  void Set(std::string_view name, float x, float y = 0, float z = 0, float w = 0);
  void Set(std::string_view name, Color color) { Set(name, color.r, color.g, color.b, color.a); }
  std::array<float, 4> Get(std::string_view name) const;  // zeros when nobody set it
  std::shared_ptr<Material> Copy() const { return std::make_shared<Material>(*this); }

 private:
  std::string shader_;
  struct Value {
    std::string name;
    std::array<float, 4> value;
  };
  std::vector<Value> values_;
};

// The one that all share who name it in a template: the shader's name, and values as in "panel _BreakScale=1".
bool ParseSetting(std::string_view text, std::shared_ptr<Material>& material);

// Adds a shader: the body of   vec4 shade(vec4 picture, vec2 uv, vec2 extra, vec2 world)   in GLSL ES 3.0, which
// answers a premultiplied colour. Each value's name is a uniform vec4; "time" is there, in seconds. Always true, for
// statics that do it once.
bool AddShader(std::string_view name, std::string_view values, std::string_view body);

}  // namespace engine
