#include "engine/scene/math.h"

#include <algorithm>

namespace engine {

Vec3 Normalized(Vec3 v) {
  float length = v.Length();
  return length > 0.00001f ? v / length : Vec3();
}

Vec3 CatmullRom(Vec3 a, Vec3 b, Vec3 c, Vec3 d, float t) {
  return (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) * 0.5f;
}

Quat Quat::AngleAxis(float degrees, Vec3 axis) {
  axis = Normalized(axis);
  float half = degrees / kDegrees / 2;
  float s = std::sin(half);
  return {axis.x * s, axis.y * s, axis.z * s, std::cos(half)};
}
Quat Quat::Euler(Vec3 d) { return AngleAxis(d.y, {0, 1, 0}) * AngleAxis(d.x, {1, 0, 0}) * AngleAxis(d.z, {0, 0, 1}); }
Quat Quat::Look(Vec3 forward, Vec3 up) {
  forward = Normalized(forward);
  if (forward == Vec3()) return {};
  Vec3 right = Normalized(Cross(up, forward));
  if (right == Vec3()) right = Normalized(Cross({0, 0, forward.y > 0 ? -1.f : 1.f}, forward));
  up = Cross(forward, right);
  // The columns of the rotation are right, up, forward.
  float trace = right.x + up.y + forward.z;
  if (trace > 0) {
    float s = std::sqrt(trace + 1) * 2;
    return {(up.z - forward.y) / s, (forward.x - right.z) / s, (right.y - up.x) / s, s / 4};
  }
  if (right.x > up.y && right.x > forward.z) {
    float s = std::sqrt(1 + right.x - up.y - forward.z) * 2;
    return {s / 4, (up.x + right.y) / s, (forward.x + right.z) / s, (up.z - forward.y) / s};
  }
  if (up.y > forward.z) {
    float s = std::sqrt(1 + up.y - right.x - forward.z) * 2;
    return {(up.x + right.y) / s, s / 4, (forward.y + up.z) / s, (forward.x - right.z) / s};
  }
  float s = std::sqrt(1 + forward.z - right.x - up.y) * 2;
  return {(forward.x + right.z) / s, (forward.y + up.z) / s, s / 4, (right.y - up.x) / s};
}
Vec3 Quat::ToEuler() const {
  float sinX = std::clamp(2 * (w * x - y * z), -1.f, 1.f);
  Vec3 e;
  e.x = std::asin(sinX) * kDegrees;
  if (std::abs(sinX) > 0.99999f) {  // straight up or down: y takes the whole turn, z stays 0
    e.y = 2 * std::atan2(y, w) * kDegrees;
  } else {
    e.y = std::atan2(2 * (w * y + x * z), 1 - 2 * (x * x + y * y)) * kDegrees;
    e.z = std::atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z)) * kDegrees;
  }
  for (float* a : {&e.x, &e.y, &e.z}) {
    if (std::abs(*a) < 1e-4f) *a = 0;
    *a = std::fmod(*a + 720, 360.f);
  }
  return e;
}
Quat operator*(Quat a, Quat b) {
  return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
          a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}
Vec3 operator*(Quat q, Vec3 v) {
  Vec3 u{q.x, q.y, q.z};
  Vec3 t = Cross(u, v) * 2;
  return v + t * q.w + Cross(u, t);
}
Quat Lerp(Quat a, Quat b, float t) {
  float dot = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
  if (dot < 0) b = {-b.x, -b.y, -b.z, -b.w}, dot = -dot;
  float from = 1 - t, to = t;
  if (dot < 0.9995f) {
    float angle = std::acos(dot), s = std::sin(angle);
    from = std::sin(from * angle) / s;
    to = std::sin(to * angle) / s;
  }
  Quat q{a.x * from + b.x * to, a.y * from + b.y * to, a.z * from + b.z * to, a.w * from + b.w * to};
  float length = std::sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);
  return {q.x / length, q.y / length, q.z / length, q.w / length};
}

Mat4 Mat4::Placement(Vec3 at, Quat q, Vec3 scale) {
  Mat4 r;
  Vec3 x = q * Vec3{scale.x, 0, 0}, y = q * Vec3{0, scale.y, 0}, z = q * Vec3{0, 0, scale.z};
  r.m[0] = x.x, r.m[1] = x.y, r.m[2] = x.z;
  r.m[4] = y.x, r.m[5] = y.y, r.m[6] = y.z;
  r.m[8] = z.x, r.m[9] = z.y, r.m[10] = z.z;
  r.m[12] = at.x, r.m[13] = at.y, r.m[14] = at.z;
  return r;
}
Mat4 Mat4::Orthographic(float left, float right, float bottom, float top, float nearest, float farthest) {
  Mat4 r;
  r.m[0] = 2 / (right - left);
  r.m[5] = 2 / (top - bottom);
  r.m[10] = 2 / (farthest - nearest);
  r.m[12] = -(right + left) / (right - left);
  r.m[13] = -(top + bottom) / (top - bottom);
  r.m[14] = -(farthest + nearest) / (farthest - nearest);
  return r;
}
Mat4 Mat4::Perspective(float verticalDegrees, float aspect, float nearest, float farthest) {
  Mat4 r;
  float f = 1 / std::tan(verticalDegrees / kDegrees / 2);
  r.m[0] = f / aspect;
  r.m[5] = f;
  r.m[10] = (farthest + nearest) / (farthest - nearest);
  r.m[11] = 1;
  r.m[14] = -2 * farthest * nearest / (farthest - nearest);
  r.m[15] = 0;
  return r;
}
Mat4 operator*(const Mat4& a, const Mat4& b) {
  Mat4 r;
  for (int c = 0; c < 4; ++c)
    for (int i = 0; i < 4; ++i)
      r.m[c * 4 + i] = a.m[i] * b.m[c * 4] + a.m[4 + i] * b.m[c * 4 + 1] + a.m[8 + i] * b.m[c * 4 + 2] +
                       a.m[12 + i] * b.m[c * 4 + 3];
  return r;
}
Vec3 Mat4::Point(Vec3 v) const {
  float w = m[3] * v.x + m[7] * v.y + m[11] * v.z + m[15];
  Vec3 p = Direction(v) + Place();
  return w == 1 || w == 0 ? p : p / w;
}
Vec3 Mat4::Direction(Vec3 v) const {
  return {m[0] * v.x + m[4] * v.y + m[8] * v.z, m[1] * v.x + m[5] * v.y + m[9] * v.z,
          m[2] * v.x + m[6] * v.y + m[10] * v.z};
}
Mat4 Mat4::Inverse() const {
  Mat4 r;
  if (m[3] == 0 && m[7] == 0 && m[11] == 0 && m[15] == 1) {
    // An affine matrix: cross products give the rows of the inverse. An axis that is scaled to 0 stays 0.
    Vec3 x{m[0], m[1], m[2]}, y{m[4], m[5], m[6]}, z{m[8], m[9], m[10]};
    Vec3 rows[3] = {Cross(y, z), Cross(z, x), Cross(x, y)};
    float volume = Dot(x, rows[0]);
    if (std::abs(volume) > 1e-20f) {
      for (Vec3& row : rows) row = row / volume;
    } else {
      // Some axis is 0, so the others are inverted one by one.
      Vec3 axes[3] = {x, y, z};
      for (int i = 0; i < 3; ++i) {
        float square = Dot(axes[i], axes[i]);
        rows[i] = square > 1e-20f ? axes[i] / square : Vec3();
      }
    }
    for (int i = 0; i < 3; ++i) {
      r.m[i] = rows[i].x, r.m[4 + i] = rows[i].y, r.m[8 + i] = rows[i].z;
      r.m[12 + i] = -Dot(rows[i], Place());
    }
    return r;
  }
  // A projection: Gauss-Jordan elimination.
  float a[4][8];
  for (int i = 0; i < 4; ++i)
    for (int j = 0; j < 4; ++j) a[i][j] = m[j * 4 + i], a[i][4 + j] = i == j;
  for (int c = 0; c < 4; ++c) {
    int best = c;
    for (int i = c + 1; i < 4; ++i)
      if (std::abs(a[i][c]) > std::abs(a[best][c])) best = i;
    if (a[best][c] == 0) return {};
    for (int j = 0; j < 8; ++j) std::swap(a[c][j], a[best][j]);
    float pivot = a[c][c];
    for (float& v : a[c]) v /= pivot;
    for (int i = 0; i < 4; ++i) {
      if (i == c) continue;
      float f = a[i][c];
      for (int j = 0; j < 8; ++j) a[i][j] -= f * a[c][j];
    }
  }
  for (int i = 0; i < 4; ++i)
    for (int j = 0; j < 4; ++j) r.m[j * 4 + i] = a[i][4 + j];
  return r;
}

uint32_t PackColor(Color c) {
  auto part = [](float v) { return uint32_t(std::clamp(v, 0.f, 1.f) * 255 + 0.5f); };
  return part(c.r) | part(c.g) << 8 | part(c.b) << 16 | part(c.a) << 24;
}

}  // namespace engine
