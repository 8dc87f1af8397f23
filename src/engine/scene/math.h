#pragma once
#include <cmath>
#include <cstdint>

namespace engine {

// x right, y up, z away from the viewer. Angles are degrees unless a name says radians.

inline constexpr float kDegrees = 57.29577951308232f;  // degrees in one radian

struct Vec2 {
  float x = 0, y = 0;
  constexpr Vec2() = default;
  constexpr Vec2(float x, float y) : x(x), y(y) {}
  constexpr Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
  constexpr Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
  constexpr Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
  constexpr Vec2 operator*(float s) const { return {x * s, y * s}; }
  constexpr Vec2 operator/(float s) const { return {x / s, y / s}; }
  constexpr Vec2 operator-() const { return {-x, -y}; }
  constexpr Vec2& operator+=(Vec2 o) { return *this = *this + o; }
  constexpr Vec2& operator-=(Vec2 o) { return *this = *this - o; }
  constexpr Vec2& operator*=(float s) { return *this = *this * s; }
  constexpr bool operator==(const Vec2&) const = default;
  float Length() const { return std::sqrt(x * x + y * y); }
};

struct Vec3 {
  float x = 0, y = 0, z = 0;
  constexpr Vec3() = default;
  constexpr Vec3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
  constexpr explicit Vec3(Vec2 v, float z = 0) : x(v.x), y(v.y), z(z) {}
  constexpr Vec2 xy() const { return {x, y}; }
  constexpr Vec3 operator+(Vec3 o) const { return {x + o.x, y + o.y, z + o.z}; }
  constexpr Vec3 operator-(Vec3 o) const { return {x - o.x, y - o.y, z - o.z}; }
  constexpr Vec3 operator*(Vec3 o) const { return {x * o.x, y * o.y, z * o.z}; }
  constexpr Vec3 operator*(float s) const { return {x * s, y * s, z * s}; }
  constexpr Vec3 operator/(float s) const { return {x / s, y / s, z / s}; }
  constexpr Vec3 operator-() const { return {-x, -y, -z}; }
  constexpr Vec3& operator+=(Vec3 o) { return *this = *this + o; }
  constexpr Vec3& operator-=(Vec3 o) { return *this = *this - o; }
  constexpr Vec3& operator*=(float s) { return *this = *this * s; }
  constexpr bool operator==(const Vec3&) const = default;
  float Length() const { return std::sqrt(x * x + y * y + z * z); }
};
constexpr float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
constexpr float Dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vec3 Cross(Vec3 a, Vec3 b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
// Returns the zero vector for lengths up to 0.00001.
Vec3 Normalized(Vec3 v);
constexpr float Lerp(float a, float b, float t) { return a + (b - a) * t; }
template <class V>
constexpr V Lerp(V a, V b, float t) {
  return a + (b - a) * t;
}

// Returns a point on a smooth curve from b (t = 0) to c (t = 1), which comes from a and continues to d.
Vec3 CatmullRom(Vec3 a, Vec3 b, Vec3 c, Vec3 d, float t);

struct Quat {
  float x = 0, y = 0, z = 0, w = 1;
  constexpr Quat() = default;
  constexpr Quat(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}
  // Turns about z, then x, then y.
  static Quat Euler(Vec3 degrees);
  static Quat AngleAxis(float degrees, Vec3 axis);
  // Returns the rotation that makes z point along forward, or the identity if forward is the zero vector.
  static Quat Look(Vec3 forward, Vec3 up = {0, 1, 0});
  Vec3 ToEuler() const;  // each in [0, 360)
  constexpr Quat Inverse() const { return {-x, -y, -z, w}; }
  constexpr bool operator==(const Quat&) const = default;
};
Quat operator*(Quat a, Quat b);  // b first, then a
Vec3 operator*(Quat q, Vec3 v);
Quat Lerp(Quat a, Quat b, float t);  // the shortest way around

// Column-major, as OpenGL expects it.
struct Mat4 {
  float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
  static Mat4 Placement(Vec3 at, Quat rotation, Vec3 scale);
  static Mat4 Orthographic(float left, float right, float bottom, float top, float nearest, float farthest);
  static Mat4 Perspective(float verticalDegrees, float aspect, float nearest, float farthest);
  Mat4 Inverse() const;          // gives 0 for an axis that is scaled to 0, instead of dividing by 0
  Vec3 Point(Vec3 v) const;      // includes the division by w
  Vec3 Direction(Vec3 v) const;  // without the translation
  Vec3 Place() const { return {m[12], m[13], m[14]}; }
};
Mat4 operator*(const Mat4& a, const Mat4& b);

struct Rect {
  float x = 0, y = 0, width = 0, height = 0;  // x, y: the lower left corner
  constexpr Rect() = default;
  constexpr Rect(float x, float y, float width, float height) : x(x), y(y), width(width), height(height) {}
  constexpr float Right() const { return x + width; }
  constexpr float Top() const { return y + height; }
  constexpr Vec2 Size() const { return {width, height}; }
  constexpr Vec2 Center() const { return {x + width / 2, y + height / 2}; }
  constexpr bool Contains(Vec2 p) const { return p.x >= x && p.y >= y && p.x < Right() && p.y < Top(); }
  constexpr bool operator==(const Rect&) const = default;
};

struct Bounds {
  Vec3 center, extents;  // extents: half the size
  constexpr Vec3 Min() const { return center - extents; }
  constexpr Vec3 Max() const { return center + extents; }
};

// Alpha is straight, not premultiplied.
struct Color {
  float r = 1, g = 1, b = 1, a = 1;
  constexpr Color() = default;
  constexpr Color(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}
  static constexpr Color Hex(uint32_t rgb, float alpha = 1) {
    return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, alpha};
  }
  constexpr Color operator+(Color o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
  constexpr Color operator-(Color o) const { return {r - o.r, g - o.g, b - o.b, a - o.a}; }
  constexpr Color operator*(float s) const { return {r * s, g * s, b * s, a * s}; }
  constexpr Color operator*(Color o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
  constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
  constexpr bool operator==(const Color&) const = default;
};
uint32_t PackColor(Color color);  // RGBA from the lowest byte

}  // namespace engine
