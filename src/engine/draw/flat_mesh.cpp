#include "engine/draw/flat_mesh.h"

#include "engine/draw/renderer.h"
#include "engine/draw/shader.h"

namespace engine {
namespace {

constexpr std::string_view kVertex = R"(#version 300 es
precision highp float;
layout(location=0) in vec2 at;
layout(location=1) in float layer;
layout(location=2) in vec4 color;
uniform mat4 view;
uniform float layers;
out vec4 c;
void main() {
  c = vec4(color.rgb * color.a, color.a);
  gl_Position = view * vec4(at, 0.0, 1.0);
  gl_Position.z = (1.0 - 2.0 * layer / (layers + 1.0)) * gl_Position.w;
})";
constexpr std::string_view kFragment = R"(#version 300 es
precision highp float;
in vec4 c;
out vec4 o;
void main() { o = c; })";

}  // namespace

FlatMesh::~FlatMesh() { Free(); }
void FlatMesh::Free() const {
  if (!array_ || !Renderer::IsOpen()) return;
  glDeleteVertexArrays(1, &array_);
  glDeleteBuffers(2, buffers_);
  array_ = 0;
}

void FlatMesh::Clear() {
  static uint64_t versions = 0;
  version_ = ++versions;
  Free();
  corners_.clear();
  solid_.clear();
  clear_.clear();
  layers_ = 0;
}
uint32_t FlatMesh::Corner(Vec2 at, Color color) {
  corners_.push_back({at, float(layers_), PackColor(color)});
  return uint32_t(corners_.size() - 1);
}
void FlatMesh::Triangle(uint32_t a, uint32_t b, uint32_t c, bool solid) {
  for (uint32_t corner : {a, b, c}) (solid ? solid_ : clear_).push_back(corner);
}

// Uploads the triangles. The topmost opaque ones are drawn first, because their depth keeps everything below them from
// being painted.
void FlatMesh::Send() const {
  std::vector<uint32_t> order;
  order.reserve(solid_.size() + clear_.size());
  for (size_t i = solid_.size(); i >= 3; i -= 3) order.insert(order.end(), &solid_[i - 3], &solid_[i - 3] + 3);
  order.insert(order.end(), clear_.begin(), clear_.end());
  glGenVertexArrays(1, &array_);
  glGenBuffers(2, buffers_);
  glBindVertexArray(array_);
  glBindBuffer(GL_ARRAY_BUFFER, buffers_[0]);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers_[1]);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(corners_.size() * sizeof(Place)), corners_.data(), GL_STATIC_DRAW);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(order.size() * sizeof(uint32_t)), order.data(), GL_STATIC_DRAW);
  SetVertexParts(sizeof(Place), {{2, GL_FLOAT, offsetof(Place, at)},
                                 {1, GL_FLOAT, offsetof(Place, layer)},
                                 {4, GL_UNSIGNED_BYTE, offsetof(Place, color), true}});
}

std::unique_ptr<ShaderProgram> FlatMesh::MakeProgram() { return std::make_unique<ShaderProgram>(kVertex, kFragment); }
void FlatMesh::Draw(const ShaderProgram& program, const Mat4& view) const {
  if (corners_.empty()) return;
  if (!array_) Send();
  program.Use();
  glUniformMatrix4fv(program["view"], 1, false, view.m);
  glUniform1f(program["layers"], float(layers_));
  glBindVertexArray(array_);
  glEnable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glDisable(GL_BLEND);
  glDrawElements(GL_TRIANGLES, GLsizei(solid_.size()), GL_UNSIGNED_INT, nullptr);
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glDepthMask(false);
  glDrawElements(GL_TRIANGLES, GLsizei(clear_.size()), GL_UNSIGNED_INT,
                 reinterpret_cast<const void*>(solid_.size() * sizeof(uint32_t)));
  glDepthMask(true);
  glDisable(GL_DEPTH_TEST);
  glBindVertexArray(0);
}

}  // namespace engine
