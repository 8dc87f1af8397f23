#include "engine/draw/batch.h"

#include <algorithm>
#include <map>

#include "engine/data/text.h"
#include "engine/draw/material.h"
#include "engine/draw/texture.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"

namespace engine {
namespace {

constexpr size_t kMostCorners = 65000;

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

constexpr std::string_view kFragmentShader = R"(#version 300 es
precision highp float;
in vec2 t;
in vec4 c;
in vec2 e;
flat in ivec2 k;
uniform sampler2D picture0, picture1, letters;
uniform float least;
out vec4 o;
void main() {
  if (k.y == 2) {
    o = c * clamp((texture(letters, t).r - 0.50196) * e.x + e.y + 0.5, 0.0, 1.0);
    return;
  }
  vec4 p = k.x == 0 ? texture(picture0, t) : k.x == 1 ? texture(picture1, t) : vec4(1.0);
  o = p * c.a * vec4(c.rgb / max(c.a, 0.0001), 1.0);
  o.rgb = mix(o.rgb, vec3(dot(o.rgb, vec3(0.30, 0.55, 0.15))), e.x);
  o.rgb += (o.a - o.rgb) * e.y;
  if (o.a < least) discard;
  if (k.y == 1) o.a = 0.0;
})";

struct Shader {
  std::string values, body;
  std::unique_ptr<ShaderProgram> program;
};
auto& Shaders() {
  static auto* shaders = new std::map<std::string, Shader, std::less<>>;
  return *shaders;
}

}  // namespace

void AddShader(std::string_view name, std::string_view values, std::string_view body) {
  Shaders()[std::string(name)] = {std::string(values), std::string(body), nullptr};
}

void Painter::Quad(const DrawState& state, const Vertex (&corners)[4]) {
  constexpr uint16_t kIndices[] = {0, 1, 2, 2, 3, 0};
  Triangles(state, corners, kIndices);
}

Batch::Batch() : plain_(std::make_unique<ShaderProgram>(kVertexShader, kFragmentShader)) {
  glGenVertexArrays(1, &array_);
  glGenBuffers(2, buffers_);
  glBindVertexArray(array_);
  glBindBuffer(GL_ARRAY_BUFFER, buffers_[0]);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers_[1]);
  SetVertexParts(sizeof(Corner), {{3, GL_FLOAT, offsetof(Corner, vertex.at)},
                                  {2, GL_FLOAT, offsetof(Corner, vertex.uv)},
                                  {4, GL_UNSIGNED_BYTE, offsetof(Corner, vertex.color), true},
                                  {2, GL_FLOAT, offsetof(Corner, vertex.extra)},
                                  {2, GL_UNSIGNED_BYTE, offsetof(Corner, slot)}});
  glBindVertexArray(0);
}
Batch::~Batch() {
  glDeleteVertexArrays(1, &array_);
  glDeleteBuffers(2, buffers_);
}

void Batch::Begin(const Mat4& view_projection, Vec2 at, Vec2 size) {
  view_projection_ = view_projection;
  viewport_at_ = at;
  viewport_size_ = size;
}
Vec2 Batch::ToPixels(Vec3 world) const {
  Vec3 p = view_projection_.Point(world);
  return viewport_at_ + (p.xy() + Vec2{1, 1}) * 0.5f * viewport_size_;
}

void Batch::Triangles(const DrawState& state, std::span<const Vertex> v, std::span<const uint16_t> i) {
  Put(state, v, i, Draw);
}
void Batch::Mask(const DrawState& state, std::span<const Vertex> v, std::span<const uint16_t> i, bool raise) {
  Put(state, v, i, raise ? Raise : Lower);
}

bool Batch::FindSlot(const DrawState& state, uint8_t& slot) {
  if (state.ink == Ink::Text) {
    slot = kPictures;
    if (slots_[slot] && slots_[slot] != state.texture) return false;
    slots_[slot] = state.texture;
    return true;
  }
  if (!state.texture) return slot = 255, true;
  for (slot = 0; slot < kPictures; ++slot) {
    if (slots_[slot] == state.texture) return true;
    if (!slots_[slot]) return slots_[slot] = state.texture, true;
  }
  return false;
}

void Batch::Put(const DrawState& state, std::span<const Vertex> v, std::span<const uint16_t> indices, Step step) {
  if (v.empty() || v.size() > kMostCorners) return;
  uint8_t slot = 0;
  bool same = state.clip == state_.clip && state.mask == state_.mask && state.outside == state_.outside &&
              state.material == state_.material && step == step_;
  if (!same || corners_.size() + v.size() > kMostCorners || !FindSlot(state, slot)) {
    Flush();
    FindSlot(state, slot);
  }
  state_ = state;
  step_ = step;
  auto first = uint16_t(corners_.size());
  size_t at = corners_.size();
  corners_.resize(at + v.size());
  for (auto& vertex : v) corners_[at++] = {vertex, slot, uint8_t(state.ink), {}};
  at = indices_.size();
  indices_.resize(at + indices.size());
  for (uint16_t i : indices) indices_[at++] = uint16_t(first + i);
}

const ShaderProgram& Batch::ProgramFor(const Material* material) {
  if (!material) return *plain_;
  auto at = Shaders().find(material->Shader());
  if (at == Shaders().end()) {
    LogFault(Format("no shader {0}", material->Shader()));
    AddShader(material->Shader(), "", "return picture;");
    at = Shaders().find(material->Shader());
  }
  Shader& shader = at->second;
  if (!shader.program) {
    std::string source = R"(#version 300 es
precision highp float;
in vec2 t; in vec4 c; in vec2 e; in vec2 w; flat in ivec2 k;
uniform sampler2D picture0;
uniform float time, least;
out vec4 o;
)";
    for (auto name : Split(shader.values, ' ', false)) source += Format("uniform vec4 {0};\n", name);
    source += "vec4 shade(vec4 picture, vec2 uv, vec2 extra, vec2 world) {" + shader.body + R"(}
void main() {
  vec4 p = k.x == 0 ? texture(picture0, t) : vec4(1.0);
  o = shade(p * c.a * vec4(c.rgb / max(c.a, 0.0001), 1.0), t, e, w);
  if (o.a < least) discard;
})";
    shader.program = std::make_unique<ShaderProgram>(kVertexShader, source);
  }
  return *shader.program;
}

void Batch::Flush() {
  if (corners_.empty()) {
    std::fill(std::begin(slots_), std::end(slots_), nullptr);
    return;
  }
  for (int i = 0; i <= kPictures; ++i) {
    if (!slots_[i]) continue;
    uint32_t name = slots_[i]->Upload();
    glActiveTexture(GLenum(GL_TEXTURE0 + i));
    glBindTexture(GL_TEXTURE_2D, name);
  }
  const ShaderProgram& program = ProgramFor(state_.material);
  program.Use();
  glUniformMatrix4fv(program["view"], 1, false, view_projection_.m);
  glUniform1i(program["picture0"], 0);
  glUniform1i(program["picture1"], 1);
  glUniform1i(program["letters"], 2);
  glUniform1f(program["least"], step_ == Draw ? 0.f : 0.5f);
  if (state_.material) {
    glUniform1f(program["time"], float(Time().now));
    for (auto& v : state_.material->Values()) glUniform4fv(program[v.name.c_str()], 1, v.value.data());
  }
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  if (step_ != Draw || state_.mask || state_.outside) {
    glEnable(GL_STENCIL_TEST);
    glStencilFunc(GL_EQUAL, state_.mask + (step_ == Lower), 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, step_ == Draw ? GL_KEEP : step_ == Raise ? GL_INCR : GL_DECR);
    if (step_ != Draw) glColorMask(false, false, false, false);
  }
  Rect clip = state_.clip;
  if (clip.width > 0)
    glScissor(int(clip.x), int(clip.y), int(std::ceil(clip.width)), int(std::ceil(clip.height)));
  else
    glScissor(int(viewport_at_.x), int(viewport_at_.y), int(viewport_size_.x + 0.5f), int(viewport_size_.y + 0.5f));

  glBindVertexArray(array_);
  glBindBuffer(GL_ARRAY_BUFFER, buffers_[0]);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(corners_.size() * sizeof(Corner)), corners_.data(), GL_STREAM_DRAW);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices_.size() * 2), indices_.data(), GL_STREAM_DRAW);
  glDrawElements(GL_TRIANGLES, GLsizei(indices_.size()), GL_UNSIGNED_SHORT, nullptr);
  glBindVertexArray(0);

  glColorMask(true, true, true, true);
  glDisable(GL_STENCIL_TEST);
  ++calls;
  vertices += int(corners_.size());
  corners_.clear();
  indices_.clear();
  std::fill(std::begin(slots_), std::end(slots_), nullptr);
}

}  // namespace engine
