#include "engine/draw/mesh_drawer.h"

#include <algorithm>

#include "engine/draw/mesh_backing.h"
#include "engine/draw/solid.h"

namespace engine {
namespace {

constexpr int kShadowSize = 1024;
constexpr float kScreenWidth = 1080;  // outlines are measured on such a screen

#define INSTANCE_INPUTS                                                                                   \
  "#version 300 es\nprecision highp float;\n"                                                             \
  "layout(location=0) in vec3 at; layout(location=1) in vec3 normal; layout(location=2) in float tone;\n" \
  "layout(location=3) in vec4 row0; layout(location=4) in vec4 row1; layout(location=5) in vec4 row2;\n"  \
  "layout(location=6) in vec4 look; layout(location=7) in vec4 mark;\n"

constexpr std::string_view kBodyVertex = INSTANCE_INPUTS R"(
uniform mat4 view, sun;
uniform vec2 pixel;
uniform vec3 eye;
uniform float outlining;
out vec3 n;
out vec3 w;
out vec4 lit;
flat out float hue;
flat out vec4 l;
flat out vec4 m;
void main() {
  vec4 p = vec4(at, 1.0);
  w = vec3(dot(row0, p), dot(row1, p), dot(row2, p));
  n = normalize(vec3(dot(row0.xyz, normal), dot(row1.xyz, normal), dot(row2.xyz, normal)) + 1e-9);
  hue = floor(tone + 0.01);
  l = look;
  m = mark;
  gl_Position = view * vec4(w, 1.0);
  lit = sun * vec4(w + n * 0.06, 1.0);
  if (outlining > 0.0) {
    float width = look.x * (tone - hue > 0.25 ? 0.4 : 1.0) * (look.y > 0.5 ? 2.4 : 1.0);
    vec2 out_of = (view * vec4(n, 0.0)).xy;
    gl_Position.xy += normalize(out_of / pixel + 1e-6) * pixel * width * gl_Position.w;
    // Set back, so that lines lie around a thing and not over its own folds.
    vec4 back = view * vec4(w - normalize(eye - w) * 0.09 * length(row0.xyz), 1.0);
    gl_Position.z = back.z / back.w * gl_Position.w;
  }
})";

constexpr std::string_view kBodyFragment = R"(#version 300 es
precision highp float;
precision highp sampler2DShadow;
in vec3 n;
in vec3 w;
in vec4 lit;
flat in float hue;
flat in vec4 l;
flat in vec4 m;
uniform sampler2D palette;
uniform sampler2DShadow shade;
uniform vec3 eye, light;
uniform float outlining, shadows, ground;
out vec4 o;
float Lit() {
  vec3 q = lit.xyz / lit.w * 0.5 + 0.5;
  if (shadows < 0.5 || any(lessThan(q.xy, vec2(0.002))) || any(greaterThan(q.xy, vec2(0.998)))) return 1.0;
  float s = 0.0;
  for (int i = 0; i < 4; ++i)
    s += texture(shade, vec3(q.xy + (vec2(float(i & 1), float(i >> 1)) - 0.5) * 0.0016, q.z - 0.0012));
  return s * 0.25;
}
void main() {
  float row = (hue + 0.5) / 16.0;
  vec3 c;
  if (outlining > 0.0) {
    c = l.y > 0.5 ? m.rgb : texture(palette, vec2(0.02, row)).rgb;
  } else {
    vec3 N = normalize(n), E = normalize(eye - w), H = normalize(light + E);
    float s = Lit(), facing = dot(N, light) * 0.5 + 0.5;
    float deep = clamp((w.y - ground) * 0.22 + 0.55, 0.0, 1.0);
    float t = 0.27 + 0.53 * smoothstep(0.15, 1.0, facing) * mix(0.30, 1.0, s);
    t = mix(t * 0.80, t, deep);
    c = texture(palette, vec2(t, row)).rgb;
    c += vec3(smoothstep(0.35, 0.8, pow(max(dot(N, H), 0.0), 48.0)) * 0.55 * s);
    float edge = pow(1.0 - max(dot(N, E), 0.0), 3.0);
    c = mix(c, texture(palette, vec2(0.97, row)).rgb, edge * 0.45 * max(N.y, 0.0) * s);
  }
  c = mix(c, vec3(dot(c, vec3(0.30, 0.55, 0.15))), l.z);
  o = vec4(mix(c, vec3(1.0), l.w), 1.0);
})";

constexpr std::string_view kShadowVertex = INSTANCE_INPUTS R"(
uniform mat4 view;
void main() {
  vec4 p = vec4(at, 1.0);
  gl_Position = view * vec4(dot(row0, p), dot(row1, p), dot(row2, p), 1.0);
})";
constexpr std::string_view kShadowFragment =
    "#version 300 es\nprecision mediump float; out vec4 o; void main() { o = vec4(1.0); }";

constexpr std::string_view kFloorVertex = R"(#version 300 es
precision highp float;
layout(location=0) in vec2 at;
uniform mat4 view, sun;
uniform vec3 center;
uniform vec2 size;
out vec4 lit;
void main() {
  vec3 w = vec3(center.x + at.x * size.x, center.y, center.z + at.y * size.x);
  lit = sun * vec4(w, 1.0);
  gl_Position = view * vec4(w, 1.0);
})";
// The floor only darkens what lies under it.
constexpr std::string_view kFloorFragment = R"(#version 300 es
precision highp float;
precision highp sampler2DShadow;
in vec4 lit;
uniform sampler2DShadow shade;
out vec4 o;
void main() {
  vec3 q = lit.xyz / lit.w * 0.5 + 0.5;
  float s = 0.0;
  for (int i = 0; i < 9; ++i)
    s += texture(shade, vec3(q.xy + (vec2(float(i % 3), float(i / 3)) - 1.0) * 0.0018, q.z - 0.0012));
  o = vec4(mix(vec3(0.66, 0.52, 0.60), vec3(1.0), s / 9.0), 1.0);
})";

// Looks along the light.
Mat4 SunView(const MeshLight& light) {
  Vec3 toward = Normalized(light.toward);
  Mat4 view = Mat4::Placement(light.center + toward * 25, Quat::Look(-toward, light.up), {1, 1, 1}).Inverse();
  return Mat4::Orthographic(-light.reach, light.reach, -light.reach, light.reach, 1, 50) * view;
}

}  // namespace

MeshDrawer::MeshDrawer()
    : body_(std::make_unique<ShaderProgram>(kBodyVertex, kBodyFragment)),
      shadow_(std::make_unique<ShaderProgram>(kShadowVertex, kShadowFragment)),
      floor_(std::make_unique<ShaderProgram>(kFloorVertex, kFloorFragment)) {
  palette_ = Texture::Make(kHueSteps, kHueRows, PalettePixels());
  palette_->Smooth(false);
  glGenBuffers(1, &instances_);

  glGenTextures(1, &shadow_picture_);
  glBindTexture(GL_TEXTURE_2D, shadow_picture_);
  glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, kShadowSize, kShadowSize);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
  for (GLenum side : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, side, GL_LINEAR);
  for (GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
  glGenFramebuffers(1, &shadow_target_);
  glBindFramebuffer(GL_FRAMEBUFFER, shadow_target_);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadow_picture_, 0);
  glBindFramebuffer(GL_FRAMEBUFFER, 0);

  constexpr float kCorners[] = {-1, -1, 1, -1, -1, 1, 1, 1};
  glGenVertexArrays(1, &floor_array_);
  glGenBuffers(1, &floor_corners_);
  glBindVertexArray(floor_array_);
  glBindBuffer(GL_ARRAY_BUFFER, floor_corners_);
  glBufferData(GL_ARRAY_BUFFER, sizeof kCorners, kCorners, GL_STATIC_DRAW);
  SetVertexParts(8, {{2, GL_FLOAT, 0}});
  glBindVertexArray(0);
}
MeshDrawer::~MeshDrawer() {
  glDeleteBuffers(1, &instances_);
  glDeleteBuffers(1, &floor_corners_);
  glDeleteVertexArrays(1, &floor_array_);
  glDeleteTextures(1, &shadow_picture_);
  glDeleteFramebuffers(1, &shadow_target_);
}

void MeshDrawer::Gather(MeshPass& pass) {
  auto& all = pass.instances_;
  std::sort(all.begin(), all.end(),
            [](auto& a, auto& b) { return a.mesh != b.mesh ? a.mesh < b.mesh : a.casts_shadow > b.casts_shadow; });
  gpu_.clear();
  groups_.clear();
  for (auto& i : all) {
    if (groups_.empty() || groups_.back().mesh != i.mesh) groups_.push_back({i.mesh, gpu_.size(), 0, 0});
    ++groups_.back().count;
    groups_.back().casting += i.casts_shadow;
    auto& to = gpu_.emplace_back();
    for (size_t r = 0; r < 3; ++r)
      for (size_t c = 0; c < 4; ++c) to.rows[r * 4 + c] = i.place.m[c * 4 + r];
    to.look[0] = i.look.outline, to.look[1] = i.look.marked, to.look[2] = i.look.grey, to.look[3] = i.look.flash;
    to.mark[0] = i.look.outline_color.r, to.mark[1] = i.look.outline_color.g, to.mark[2] = i.look.outline_color.b;
  }
  glBindBuffer(GL_ARRAY_BUFFER, instances_);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(gpu_.size() * sizeof(GpuInstance)), gpu_.data(), GL_STREAM_DRAW);
}

void MeshDrawer::DrawAll(bool casting_only) {
  for (auto& group : groups_) {
    size_t count = casting_only ? group.casting : group.count;
    if (!count) continue;
    auto& backing = group.mesh->backing;
    if (!backing) {
      backing = std::make_unique<Mesh::Backing>();
      glGenVertexArrays(1, &backing->array);
      glGenBuffers(2, backing->buffers);
      glBindVertexArray(backing->array);
      glBindBuffer(GL_ARRAY_BUFFER, backing->buffers[0]);
      glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(group.mesh->corners.size() * sizeof(Mesh::Corner)),
                   group.mesh->corners.data(), GL_STATIC_DRAW);
      glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, backing->buffers[1]);
      glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(group.mesh->triangles.size() * 2), group.mesh->triangles.data(),
                   GL_STATIC_DRAW);
      SetVertexParts(sizeof(Mesh::Corner), {{3, GL_FLOAT, offsetof(Mesh::Corner, at)},
                                            {3, GL_FLOAT, offsetof(Mesh::Corner, normal)},
                                            {1, GL_FLOAT, offsetof(Mesh::Corner, hue)}});
    }
    glBindVertexArray(backing->array);
    glBindBuffer(GL_ARRAY_BUFFER, instances_);
    for (GLuint i = 0; i < 5; ++i) {
      glEnableVertexAttribArray(3 + i);
      glVertexAttribDivisor(3 + i, 1);
      glVertexAttribPointer(3 + i, 4, GL_FLOAT, false, sizeof(GpuInstance),
                            reinterpret_cast<const void*>(group.first * sizeof(GpuInstance) + i * 16));
    }
    glDrawElementsInstanced(GL_TRIANGLES, GLsizei(group.mesh->triangles.size()), GL_UNSIGNED_SHORT, nullptr,
                            GLsizei(count));
    ++calls;
  }
  glBindVertexArray(0);
}

void MeshDrawer::DrawShadows(const Mat4& sun) {
  GLint target = 0, viewport[4], scissor[4];
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &target);
  glGetIntegerv(GL_VIEWPORT, viewport);
  glGetIntegerv(GL_SCISSOR_BOX, scissor);
  glBindFramebuffer(GL_FRAMEBUFFER, shadow_target_);
  glViewport(0, 0, kShadowSize, kShadowSize);
  glScissor(0, 0, kShadowSize, kShadowSize);
  glClear(GL_DEPTH_BUFFER_BIT);
  shadow_->Use();
  glUniformMatrix4fv((*shadow_)["view"], 1, false, sun.m);
  DrawAll(true);
  glBindFramebuffer(GL_FRAMEBUFFER, GLuint(target));
  glViewport(viewport[0], viewport[1], viewport[2], viewport[3]);
  glScissor(scissor[0], scissor[1], scissor[2], scissor[3]);
}

void MeshDrawer::DrawFloor() {
  glEnable(GL_BLEND);
  glBlendFunc(GL_DST_COLOR, GL_ZERO);
  glDepthMask(false);
  glDisable(GL_CULL_FACE);
  glBindVertexArray(floor_array_);
  glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
  ++calls;
  glBindVertexArray(0);
  glDepthMask(true);
  glDisable(GL_BLEND);
}

void MeshDrawer::Draw(MeshPass& pass, const Mat4& view, Vec3 eye, Vec2 target) {
  if (pass.instances_.empty()) return;
  meshes += int(pass.instances_.size());
  Gather(pass);
  const MeshLight& light = SolidLight();
  bool shadows = light.floor > -1e8f;
  Mat4 sun = SunView(light);
  glEnable(GL_DEPTH_TEST);
  glDisable(GL_BLEND);
  glEnable(GL_CULL_FACE);
  glFrontFace(GL_CW);  // the world is left-handed
  glCullFace(GL_BACK);
  if (shadows) DrawShadows(sun);

  glActiveTexture(GL_TEXTURE0);
  palette_->Bind();
  glActiveTexture(GL_TEXTURE1);
  glBindTexture(GL_TEXTURE_2D, shadow_picture_);
  if (shadows) {
    const ShaderProgram& floor = *floor_;
    floor.Use();
    glUniformMatrix4fv(floor["view"], 1, false, view.m);
    glUniformMatrix4fv(floor["sun"], 1, false, sun.m);
    glUniform1i(floor["shade"], 1);
    glUniform3f(floor["center"], light.center.x, light.floor, light.center.z);
    glUniform2f(floor["size"], light.reach * 0.98f, 0);
    DrawFloor();
    glEnable(GL_CULL_FACE);
  }

  const ShaderProgram& body = *body_;
  body.Use();
  Vec3 toward = Normalized(light.toward);
  glUniformMatrix4fv(body["view"], 1, false, view.m);
  glUniformMatrix4fv(body["sun"], 1, false, sun.m);
  glUniform1i(body["palette"], 0);
  glUniform1i(body["shade"], 1);
  glUniform3f(body["eye"], eye.x, eye.y, eye.z);
  glUniform3f(body["light"], toward.x, toward.y, toward.z);
  float pixel = 2 / kScreenWidth;
  glUniform2f(body["pixel"], pixel, target.y > 0 ? pixel * target.x / target.y : pixel);
  glUniform1f(body["shadows"], shadows);
  glUniform1f(body["ground"], shadows ? light.floor : -1000.f);
  glUniform1f(body["outlining"], 0);
  DrawAll(false);
  glUniform1f(body["outlining"], 1);
  glCullFace(GL_FRONT);
  DrawAll(false);
  glCullFace(GL_BACK);
  glDisable(GL_CULL_FACE);
  glDisable(GL_DEPTH_TEST);
}

}  // namespace engine
