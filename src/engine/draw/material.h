#pragma once
#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>
#include "engine/scene/math.h"

namespace engine {

// A shader for pictures, with values that code may change. Everything that shows a material shares its values; use
// Copy() for separate ones.
class Material {
 public:
  explicit Material(std::string shader) : shader_(std::move(shader)) {}
  const std::string& Shader() const { return shader_; }
  void Set(std::string_view name, float x, float y = 0, float z = 0, float w = 0);
  void Set(std::string_view name, Color color) { Set(name, color.r, color.g, color.b, color.a); }
  std::array<float, 4> Get(std::string_view name) const;  // zeros if it was never set
  std::shared_ptr<Material> Copy() const { return std::make_shared<Material>(*this); }

 private:
  std::string shader_;
  struct Value {
    std::string name;
    std::array<float, 4> value;
  };
  std::vector<Value> values_;
};

// Reads the name of the shader and its values, as in "panel _BreakScale=1". All templates with the same text share one
// material.
bool ParseSetting(std::string_view text, std::shared_ptr<Material>& material);

// Adds a shader. `body` is the body of this function in GLSL ES 3.0, which returns a premultiplied colour:
//   vec4 shade(vec4 picture, vec2 uv, vec2 extra, vec2 world)
// Each name in `values` is a uniform vec4, and `time` is in seconds. Always returns true, so that the initialiser of a
// static variable can call it.
bool AddShader(std::string_view name, std::string_view values, std::string_view body);

}  // namespace engine
