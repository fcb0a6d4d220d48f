// Vectors, rotations, colours and the few number helpers whose results every peer must reproduce.
//
// +x is right, +y up, +z forward; angles are in degrees. Everything is single precision and is compiled without fused
// operations, so the same inputs give the same bits on every machine. 2D lives in the x-y plane with z 0.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <utility>

namespace engine {

// ---------------------------------------------------------------- numbers

inline constexpr float PI = 3.14159265358979f;
inline constexpr float DEG_TO_RAD = PI / 180.0f;
inline constexpr float RAD_TO_DEG = 180.0f / PI;

// Cuts the fraction off. Out of range saturates, "not a number" gives 0: a conversion can't be undefined.
template <class Int>
constexpr Int TruncateTo(double value) {
  if (value != value) return 0;
  // The limits as doubles may round up to one past the type's largest value, so ">=".
  if (value >= static_cast<double>(std::numeric_limits<Int>::max())) return std::numeric_limits<Int>::max();
  if (value <= static_cast<double>(std::numeric_limits<Int>::min())) return std::numeric_limits<Int>::min();
  return static_cast<Int>(value);
}
constexpr int32_t ToInt(double value) { return TruncateTo<int32_t>(value); }

// Narrows a wide whole number to its type's limits; amounts are computed wide and stored through this.
template <class Int>
constexpr Int SaturateTo(int64_t value) {
  using Limits = std::numeric_limits<Int>;
  if (std::cmp_less(value, Limits::min())) return Limits::min();
  return std::cmp_greater(value, Limits::max()) ? Limits::max() : static_cast<Int>(value);
}

// To the nearest whole number, halves to the even neighbour.
double RoundHalfToEven(double value);
inline int32_t RoundToInt(double value) { return ToInt(RoundHalfToEven(value)); }
inline int32_t FloorToInt(double value) { return ToInt(std::floor(value)); }
inline int32_t CeilToInt(double value) { return ToInt(std::ceil(value)); }

constexpr float Clamp01(float value) { return value < 0 ? 0 : value > 1 ? 1 : value == value ? value : 0; }
constexpr float Lerp(float from, float to, float t) { return from + (to - from) * Clamp01(t); }
// Where value lies between from and to, 0..1; equal ends give 0.
constexpr float InverseLerp(float from, float to, float value) {
  return from == to ? 0 : Clamp01((value - from) / (to - from));
}
constexpr float MoveTowards(float from, float to, float maxStep) {
  return to - from > maxStep ? from + maxStep : from - to > maxStep ? from - maxStep : to;
}
float Repeat(float value, float length);  // value modulo length, never negative
float DeltaAngle(float from, float to);   // the shorter way round, -180..180
float LerpAngle(float from, float to, float t);
float MoveTowardsAngle(float from, float to, float maxStep);
// Eases towards a target like a critically damped spring; velocity is the caller's, kept between calls.
float SmoothDamp(float from, float to, float& velocity, float smoothTime, float maxSpeed, float deltaTime);

// ---------------------------------------------------------------- vectors

struct Vector2 {
  float x = 0, y = 0;

  constexpr float& operator[](size_t i) { return i == 0 ? x : y; }
  constexpr float operator[](size_t i) const { return i == 0 ? x : y; }
  constexpr bool operator==(const Vector2&) const = default;
  constexpr Vector2 operator-() const { return {-x, -y}; }
  constexpr Vector2& operator+=(Vector2 b) { return x += b.x, y += b.y, *this; }
  constexpr Vector2& operator-=(Vector2 b) { return x -= b.x, y -= b.y, *this; }
  constexpr Vector2& operator*=(float f) { return x *= f, y *= f, *this; }
  constexpr float SqrMagnitude() const { return x * x + y * y; }
  float Magnitude() const { return std::sqrt(SqrMagnitude()); }
  Vector2 Normalized() const;
};
constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
constexpr Vector2 operator*(Vector2 a, float f) { return {a.x * f, a.y * f}; }
constexpr Vector2 operator*(float f, Vector2 a) { return a * f; }
constexpr Vector2 operator/(Vector2 a, float f) { return {a.x / f, a.y / f}; }
constexpr Vector2 Scale(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
inline float Distance(Vector2 a, Vector2 b) { return (a - b).Magnitude(); }
constexpr Vector2 Lerp(Vector2 a, Vector2 b, float t) { return a + (b - a) * Clamp01(t); }

struct Vector3 {
  float x = 0, y = 0, z = 0;

  static constexpr Vector3 Zero() { return {}; }
  static constexpr Vector3 One() { return {1, 1, 1}; }
  static constexpr Vector3 Right() { return {1, 0, 0}; }
  static constexpr Vector3 Up() { return {0, 1, 0}; }
  static constexpr Vector3 Down() { return {0, -1, 0}; }
  static constexpr Vector3 Forward() { return {0, 0, 1}; }

  constexpr Vector3() = default;
  constexpr Vector3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
  constexpr Vector3(Vector2 v) : x(v.x), y(v.y) {}  // NOLINT: 2D points stand in the plane z = 0
  constexpr Vector2 XY() const { return {x, y}; }
  constexpr Vector3 Horizontal() const { return {x, 0, z}; }

  constexpr float& operator[](size_t i) { return i == 0 ? x : i == 1 ? y : z; }
  constexpr float operator[](size_t i) const { return i == 0 ? x : i == 1 ? y : z; }
  constexpr bool operator==(const Vector3&) const = default;
  constexpr Vector3 operator-() const { return {-x, -y, -z}; }
  constexpr Vector3& operator+=(const Vector3& b) { return x += b.x, y += b.y, z += b.z, *this; }
  constexpr Vector3& operator-=(const Vector3& b) { return x -= b.x, y -= b.y, z -= b.z, *this; }
  constexpr Vector3& operator*=(float f) { return x *= f, y *= f, z *= f, *this; }
  constexpr float SqrMagnitude() const { return x * x + y * y + z * z; }
  float Magnitude() const { return std::sqrt(SqrMagnitude()); }
  Vector3 Normalized() const;  // zero stays zero
  bool IsFinite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z); }
};
constexpr Vector3 operator+(const Vector3& a, const Vector3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Vector3 operator-(const Vector3& a, const Vector3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Vector3 operator*(const Vector3& a, float f) { return {a.x * f, a.y * f, a.z * f}; }
constexpr Vector3 operator*(float f, const Vector3& a) { return a * f; }
constexpr Vector3 operator/(const Vector3& a, float f) { return {a.x / f, a.y / f, a.z / f}; }
constexpr Vector3 Scale(const Vector3& a, const Vector3& b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
constexpr float Dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vector3 Cross(const Vector3& a, const Vector3& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline float Distance(const Vector3& a, const Vector3& b) { return (a - b).Magnitude(); }
constexpr Vector3 Lerp(const Vector3& a, const Vector3& b, float t) { return a + (b - a) * Clamp01(t); }
Vector3 MoveTowards(const Vector3& from, const Vector3& to, float maxStep);
Vector3 SmoothDamp(const Vector3& from, const Vector3& to, Vector3& velocity, float smoothTime, float maxSpeed,
                   float deltaTime);
float Angle(const Vector3& a, const Vector3& b);  // 0..180; 0 when either is zero
Vector3 ProjectOnPlane(const Vector3& v, const Vector3& planeNormal);

struct Vector4 {
  float x = 0, y = 0, z = 0, w = 0;
  constexpr bool operator==(const Vector4&) const = default;
};

struct Vector2Int {
  int32_t x = 0, y = 0;
  constexpr bool operator==(const Vector2Int&) const = default;
};

struct Vector3Int {
  int32_t x = 0, y = 0, z = 0;
  constexpr bool operator==(const Vector3Int&) const = default;
};

// ---------------------------------------------------------------- rotations

// A rotation. Euler angles turn about z first, then x (pitch, positive looks down), then y (yaw, +90 turns forward into
// +x), and read back as 0..360.
struct Quaternion {
  float x = 0, y = 0, z = 0, w = 1;

  static constexpr Quaternion Identity() { return {}; }
  static Quaternion Euler(float pitch, float yaw, float roll);
  static Quaternion Euler(const Vector3& degrees) { return Euler(degrees.x, degrees.y, degrees.z); }
  static Quaternion AngleAxis(float degrees, const Vector3& axis);
  static Quaternion LookRotation(const Vector3& forward, const Vector3& up = Vector3::Up());  // zero gives identity
  static Quaternion FromToRotation(const Vector3& from, const Vector3& to);

  constexpr bool operator==(const Quaternion&) const = default;
  Vector3 EulerAngles() const;
  Quaternion Normalized() const;
  constexpr Quaternion Inverse() const { return {-x, -y, -z, w}; }  // of a unit quaternion
};
constexpr Quaternion operator*(const Quaternion& a, const Quaternion& b) {
  return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
          a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}
constexpr Vector3 operator*(const Quaternion& q, const Vector3& v) {
  const Vector3 u{q.x, q.y, q.z};
  const Vector3 t = 2 * Cross(u, v);
  return v + q.w * t + Cross(u, t);
}
constexpr float Dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
float Angle(const Quaternion& a, const Quaternion& b);
Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t);
Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float maxDegrees);

// ---------------------------------------------------------------- boxes, rays, matrices

struct Bounds {
  Vector3 center, size;

  static constexpr Bounds FromMinMax(const Vector3& min, const Vector3& max) { return {(min + max) * 0.5f, max - min}; }
  constexpr bool operator==(const Bounds&) const = default;
  constexpr Vector3 Extents() const { return size * 0.5f; }
  constexpr Vector3 Min() const { return center - Extents(); }
  constexpr Vector3 Max() const { return center + Extents(); }
  constexpr bool Contains(const Vector3& p) const {
    const Vector3 a = Min(), b = Max();
    return p.x >= a.x && p.x <= b.x && p.y >= a.y && p.y <= b.y && p.z >= a.z && p.z <= b.z;
  }
  constexpr bool Intersects(const Bounds& o) const {
    const Vector3 a = Min(), b = Max(), c = o.Min(), d = o.Max();
    return a.x <= d.x && b.x >= c.x && a.y <= d.y && b.y >= c.y && a.z <= d.z && b.z >= c.z;
  }
  Vector3 ClosestPoint(const Vector3& p) const;
  void Encapsulate(const Vector3& point);
  void Encapsulate(const Bounds& other);
};

struct Rect {
  float x = 0, y = 0, width = 0, height = 0;
  constexpr bool operator==(const Rect&) const = default;
  constexpr bool Contains(Vector2 p) const { return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height; }
};

struct Ray {
  Vector3 origin, direction;
  constexpr Vector3 GetPoint(float distance) const { return origin + direction * distance; }
};

// Column-major, as graphics libraries take it: m[column * 4 + row].
struct Matrix4x4 {
  float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

  static Matrix4x4 TRS(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
  static Matrix4x4 Perspective(float verticalFovDegrees, float aspect, float near, float far);
  static Matrix4x4 Orthographic(float halfHeight, float aspect, float near, float far);
  constexpr bool operator==(const Matrix4x4&) const = default;
  Matrix4x4 Inverse() const;                         // a matrix without inverse gives identity
  Vector3 MultiplyPoint(const Vector3& p) const;     // with the perspective division
  Vector3 MultiplyPoint3x4(const Vector3& p) const;  // without it
};
Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b);

// ---------------------------------------------------------------- colours

// Red, green, blue, alpha, each 0..1.
struct Color {
  float r = 0, g = 0, b = 0, a = 1;

  static constexpr Color White() { return {1, 1, 1, 1}; }
  static constexpr Color Black() { return {0, 0, 0, 1}; }
  static constexpr Color Clear() { return {0, 0, 0, 0}; }
  constexpr bool operator==(const Color&) const = default;
};
constexpr Color operator*(const Color& a, const Color& b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
constexpr Color Lerp(const Color& a, const Color& b, float t) {
  return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

}  // namespace engine
