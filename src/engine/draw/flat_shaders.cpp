#include "engine/draw/flat_shaders.h"

#include <cmath>

#include "engine/data/text.h"
#include "engine/draw/material.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"

namespace engine {
namespace {

constexpr std::string_view kVertexShader = R"(#version 300 es
precision highp float;
layout(location=0) in vec3 at;
layout(location=1) in vec2 uv;
layout(location=2) in vec4 color;
layout(location=3) in vec2 extra;
layout(location=4) in vec2 kind;
uniform mat4 view;
out vec2 t;
out vec4 c;
out vec2 e;
out vec2 w;
flat out ivec2 k;
void main() {
  t = uv;
  c = vec4(color.rgb * color.a, color.a);
  e = extra;
  w = at.xy;
  k = ivec2(kind + 0.5);
  gl_Position = view * vec4(at, 1.0);
})";

constexpr std::string_view kInputs = R"(#version 300 es
precision highp float;
precision highp sampler2DArray;
in vec2 t;
in vec4 c;
in vec2 e;
in vec2 w;
flat in ivec2 k;
uniform float time, least;
out vec4 o;
)";

// The whole part of u is the number of the sheet of letters.
constexpr std::string_view kLetters = R"(
  if (k.y == 2) {
    float distance = texture(letters, vec3(fract(t.x), t.y, floor(t.x))).r - 0.50196;
    return c * clamp(distance * e.x + e.y + 0.5, 0.0, 1.0);
  })";

constexpr std::string_view kPlain = R"(
  if (k.y == 2) return picture;
  // Full colours become as light as steel, so that a button of any hue looks like the one of steel; grey stays as it is.
  if (extra.x > 0.0) {
    float most = max(picture.r, max(picture.g, picture.b)), full = most - min(picture.r, min(picture.g, picture.b));
    float light = dot(picture.rgb, vec3(0.30, 0.55, 0.15));
    light *= 1.0 + full / max(most, 0.001) * clamp(2.0 * (0.9 - light), 0.0, 0.6);
    picture.rgb = mix(picture.rgb, min(light * vec3(0.935, 0.99, 1.07), picture.a), extra.x);
  }
  picture.rgb += (picture.a - picture.rgb) * extra.y;
  return picture;
)";

struct Source {
  std::vector<std::string> values;
  std::string body;
};
auto& Sources() {
  static auto* sources = new std::map<std::string, Source, std::less<>>{{"", {{}, std::string(kPlain)}}};
  return *sources;
}

std::unique_ptr<ShaderProgram> Make(const Source& source, FlatUse use) {
  std::string text(kInputs);
  for (auto& name : source.values) text += Format("uniform vec4 {0};\n", name);
  for (int i = 0; i < use.pictures; ++i) text += Format("uniform sampler2D picture{0};\n", i);
  if (use.letters) text += "uniform sampler2DArray letters;\n";
  text += "vec4 Picture() {";
  if (use.letters) text += kLetters;
  for (int i = 0; i < use.pictures; ++i) text += Format("\n  if (k.x == {0}) return c * texture(picture{0}, t);", i);
  text += "\n  return c;\n}\nvec4 shade(vec4 picture, vec2 uv, vec2 extra, vec2 world) {" + source.body;
  text += "}\nvoid main() {\n  o = shade(Picture(), t, e, w);\n";
  // A mask leaves out the shadow around a picture, but not its smooth edge.
  if (use.masks) text += "  if (o.a < least) discard;\n  o.a = (o.a - 0.42) * 2.0;\n";
  text += "  if (k.y == 1) o.a = 0.0;\n}";

  auto program = std::make_unique<ShaderProgram>(kVertexShader, text);
  program->Use();
  for (int i = 0; i < use.pictures; ++i) glUniform1i((*program)[Format("picture{0}", i).c_str()], i);
  glUniform1i((*program)["letters"], FlatShaders::kPictures);
  return program;
}

}  // namespace

bool AddShader(std::string_view name, std::string_view values, std::string_view body) {
  Source& source = Sources()[std::string(name)];
  source.values.clear();
  for (auto value : Split(values, ' ', false)) source.values.emplace_back(value);
  source.body = body;
  return true;
}

void FlatShaders::Read(const Material& material, std::vector<float>& values) {
  auto source = Sources().find(material.Shader());
  if (source == Sources().end()) return;
  for (auto& name : source->second.values) {
    const auto value = material.Get(name);
    values.insert(values.end(), value.begin(), value.end());
  }
  if (source->second.body.find("time") != std::string::npos) values.push_back(float(std::fmod(Time().now, 3600)));
}

void FlatShaders::PrepareNext() {
  if (prepared_ >= (kPictures + 1) * 4) return;
  Use(nullptr, {.pictures = prepared_ / 4, .letters = (prepared_ & 2) != 0, .masks = (prepared_ & 1) != 0});
  ++prepared_;
}

const ShaderProgram& FlatShaders::Use(const Material* material, FlatUse use) {
  std::string_view name = material ? std::string_view(material->Shader()) : "";
  auto known = programs_.find(name);
  if (known == programs_.end()) {
    if (!Sources().contains(name)) {
      LogFault(Format("no shader {0}", name));
      AddShader(name, "", kPlain);
    }
    known = programs_.emplace(std::string(name), Variants()).first;
  }
  auto& program = known->second[size_t(use.pictures * 4 + use.letters * 2 + use.masks)];
  const Source& source = Sources().find(name)->second;
  if (!program) program = Make(source, use);
  program->Use();
  if (material) {
    glUniform1f((*program)["time"], float(std::fmod(Time().now, 3600)));
    // Also set the values that this material doesn't have. Otherwise the program would keep those of another material.
    for (auto& value : source.values) glUniform4fv((*program)[value.c_str()], 1, material->Get(value).data());
  }
  return *program;
}

}  // namespace engine
