#pragma once
#include <string_view>

// The shader programs of solid things, for MeshDrawer only.
namespace engine {

#define INSTANCE_INPUTS                                                                                   \
  "#version 300 es\nprecision highp float;\n"                                                             \
  "layout(location=0) in vec3 at; layout(location=1) in vec3 normal; layout(location=2) in float tone;\n" \
  "layout(location=3) in vec4 row0; layout(location=4) in vec4 row1; layout(location=5) in vec4 row2;\n"  \
  "layout(location=6) in vec4 look; layout(location=7) in vec4 mark; layout(location=8) in vec4 tint;\n"

inline constexpr std::string_view kBodyVertex = INSTANCE_INPUTS R"(
uniform mat4 view, sun;
uniform vec2 pixel;
uniform vec3 eye;
uniform float outlining;
out vec3 n;
out vec3 w;
out vec3 bulge;
out vec4 lit;
flat out float hue;
flat out vec4 l;
flat out vec4 m;
flat out vec4 a;
flat out float line;
void main() {
  // Below 0: a corner of the outline, which is drawn with its thing.
  line = max(outlining, tone < 0.0 ? 1.0 : 0.0);
  float own = tone < 0.0 ? -1.0 - tone : tone;
  vec4 p = vec4(at, 1.0);
  w = vec3(dot(row0, p), dot(row1, p), dot(row2, p));
  n = normalize(vec3(dot(row0.xyz, normal), dot(row1.xyz, normal), dot(row2.xyz, normal)) + 1e-9);
  // For highlights, all sides count as round: a highlight on a flat side would whiten all of it.
  bulge = n + (w - vec3(row0.w, row1.w, row2.w)) / length(row0.xyz) * 0.7;
  hue = floor(own + 0.01);
  l = look;
  m = mark;
  a = tint;
  gl_Position = view * vec4(w, 1.0);
  lit = sun * vec4(w + n * 0.06, 1.0);
  if (line > 0.0) {
    float width = line > 1.5 ? look.x * 2.6 : look.x * (own - hue > 0.25 ? 0.4 : 1.0);
    vec2 out_of = (view * vec4(n, 0.0)).xy;
    gl_Position.xy += normalize(out_of / pixel + 1e-6) * pixel * width * gl_Position.w;
    // Set back, so that lines lie around a thing and not over its own folds.
    vec4 back = view * vec4(w - normalize(eye - w) * 0.07 * length(row0.xyz), 1.0);
    gl_Position.z = back.z / back.w * gl_Position.w;
  }
})";

inline constexpr std::string_view kBodyFragment = R"(#version 300 es
precision highp float;
precision highp sampler2DShadow;
in vec3 n;
in vec3 w;
in vec3 bulge;
in vec4 lit;
flat in float hue;
flat in vec4 l;
flat in vec4 m;
flat in vec4 a;
flat in float line;
uniform sampler2D palette;
uniform sampler2DShadow shade;
uniform vec3 eye, light;
uniform float shadows, ground;
out vec4 o;
float Lit() {
  vec3 q = lit.xyz / lit.w * 0.5 + 0.5;
  if (shadows < 0.5 || any(lessThan(q.xy, vec2(0.002))) || any(greaterThan(q.xy, vec2(0.998)))) return 1.0;
  float s = 0.0;
  for (int i = 0; i < 4; ++i)
    s += texture(shade, vec3(q.xy + (vec2(float(i & 1), float(i >> 1)) - 0.5) * 0.0015, q.z - 0.0012));
  return s * 0.25;
}
void main() {
  float row = (hue + 0.5) / 16.0;
  vec3 c;
  if (line > 0.0) {
    c = line > 1.5 ? m.rgb : texture(palette, vec2(0.02, row)).rgb;
  } else {
    vec3 N = normalize(n), E = normalize(eye - w), H = normalize(light + E);
    float s = Lit(), facing = dot(N, light) * 0.5 + 0.5;
    float deep = clamp((w.y - ground) * 0.22 + 0.55, 0.0, 1.0);
    float t = 0.27 + 0.53 * smoothstep(0.15, 1.0, facing) * mix(0.30, 1.0, s);
    t = mix(t * 0.80, t, deep);
    c = texture(palette, vec2(t, row)).rgb;
    c += vec3(smoothstep(0.35, 0.8, pow(max(dot(normalize(bulge), H), 0.0), 48.0)) * 0.55 * s);
    float edge = pow(clamp(1.0 - dot(N, E), 0.0, 1.0), 3.0);  // pow() is undefined below 0
    c = mix(c, texture(palette, vec2(0.97, row)).rgb, edge * 0.45 * max(N.y, 0.0) * s);
  }
  c = mix(vec3(dot(c, vec3(0.30, 0.55, 0.15))), c, l.y);
  c = ((c - 0.5) * l.z + 0.5) * a.rgb;
  o = vec4(mix(c, vec3(1.0), l.w), 1.0);
})";

inline constexpr std::string_view kShadowVertex = INSTANCE_INPUTS R"(
uniform mat4 view;
void main() {
  vec4 p = vec4(at, 1.0);
  gl_Position = view * vec4(dot(row0, p), dot(row1, p), dot(row2, p), 1.0);
})";
inline constexpr std::string_view kShadowFragment =
    "#version 300 es\nprecision mediump float; out vec4 o; void main() { o = vec4(1.0); }";

inline constexpr std::string_view kFloorVertex = R"(#version 300 es
precision highp float;
layout(location=0) in vec2 at;
uniform mat4 view, sun;
uniform vec3 center;
uniform vec2 size;
out vec4 lit;
void main() {
  vec3 w = vec3(center.x + at.x * size.x, center.y, center.z + at.y * size.y);
  lit = sun * vec4(w, 1.0);
  gl_Position = view * vec4(w, 1.0);
})";
// The floor only darkens what lies under it.
inline constexpr std::string_view kFloorFragment = R"(#version 300 es
precision highp float;
precision highp sampler2DShadow;
in vec4 lit;
uniform sampler2DShadow shade;
out vec4 o;
void main() {
  vec3 q = lit.xyz / lit.w * 0.5 + 0.5;
  float s = 0.0;
  for (int i = 0; i < 16; ++i)
    s += texture(shade, vec3(q.xy + (vec2(float(i & 3), float(i >> 2)) - 1.5) * 0.0014, q.z - 0.0012));
  o = vec4(mix(vec3(0.66, 0.52, 0.60), vec3(1.0), s / 16.0), 1.0);
})";

#undef INSTANCE_INPUTS

}  // namespace engine
