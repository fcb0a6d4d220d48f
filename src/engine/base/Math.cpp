#include "engine/base/Math.h"

namespace engine {

double RoundHalfToEven(double value) {
  // std::nearbyint obeys the thread's rounding mode, which a library may have changed.
  const double down = std::floor(value);
  const double rest = value - down;
  if (rest < 0.5) return down;
  if (rest > 0.5) return down + 1;
  return std::fmod(down, 2.0) == 0.0 ? down : down + 1;
}

float Repeat(float value, float length) {
  if (length <= 0) return 0;
  return std::clamp(value - std::floor(value / length) * length, 0.0f, length);
}

float DeltaAngle(float from, float to) {
  const float delta = Repeat(to - from, 360);
  return delta > 180 ? delta - 360 : delta;
}

float LerpAngle(float from, float to, float t) { return from + DeltaAngle(from, to) * Clamp01(t); }

float MoveTowardsAngle(float from, float to, float maxStep) {
  const float delta = DeltaAngle(from, to);
  return std::abs(delta) <= maxStep ? to : MoveTowards(from, from + delta, maxStep);
}

namespace {

float Length(float value) { return std::abs(value); }
float Length(const Vector3& value) { return value.Magnitude(); }
float Dot(float a, float b) { return a * b; }

template <class Value>
Value Damp(const Value& from, const Value& to, Value& velocity, float smoothTime, float maxSpeed, float deltaTime) {
  if (deltaTime <= 0) return from;
  smoothTime = std::max(0.0001f, smoothTime);
  const float omega = 2 / smoothTime;
  const float x = omega * deltaTime;
  const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
  Value change = from - to;
  const float length = Length(change), maxChange = maxSpeed * smoothTime;
  if (length > maxChange) change = change * (maxChange / length);
  const Value target = from - change;
  const Value temp = (velocity + omega * change) * deltaTime;
  velocity = (velocity - omega * temp) * decay;
  const Value result = target + (change + temp) * decay;
  if (Dot(to - from, result - to) <= 0) return result;
  velocity = Value{};  // no overshooting
  return to;
}

}  // namespace

float SmoothDamp(float from, float to, float& velocity, float smoothTime, float maxSpeed, float deltaTime) {
  return Damp(from, to, velocity, smoothTime, maxSpeed, deltaTime);
}

Vector3 SmoothDamp(const Vector3& from, const Vector3& to, Vector3& velocity, float smoothTime, float maxSpeed,
                   float deltaTime) {
  return Damp(from, to, velocity, smoothTime, maxSpeed, deltaTime);
}

Vector2 Vector2::Normalized() const {
  const float length = Magnitude();
  return length > 1e-5f ? *this / length : Vector2{};
}

Vector3 Vector3::Normalized() const {
  const float length = Magnitude();
  return length > 1e-5f ? *this / length : Vector3{};
}

Vector3 MoveTowards(const Vector3& from, const Vector3& to, float maxStep) {
  const Vector3 way = to - from;
  const float length = way.Magnitude();
  return length <= maxStep || length == 0 ? to : from + way / length * maxStep;
}

float Angle(const Vector3& a, const Vector3& b) {
  const float lengths = std::sqrt(a.SqrMagnitude() * b.SqrMagnitude());
  return lengths < 1e-15f ? 0 : std::acos(std::clamp(Dot(a, b) / lengths, -1.0f, 1.0f)) * RAD_TO_DEG;
}

Vector3 ProjectOnPlane(const Vector3& v, const Vector3& normal) {
  const float square = normal.SqrMagnitude();
  return square < 1e-12f ? v : v - normal * (Dot(v, normal) / square);
}

Quaternion Quaternion::Euler(float pitch, float yaw, float roll) {
  return AngleAxis(yaw, Vector3::Up()) * AngleAxis(pitch, Vector3::Right()) * AngleAxis(roll, Vector3::Forward());
}

Quaternion Quaternion::AngleAxis(float degrees, const Vector3& axis) {
  const Vector3 unit = axis.Normalized();
  if (unit == Vector3::Zero()) return {};
  const float half = degrees * DEG_TO_RAD * 0.5f, s = std::sin(half);
  return {unit.x * s, unit.y * s, unit.z * s, std::cos(half)};
}

Quaternion Quaternion::LookRotation(const Vector3& forward, const Vector3& up) {
  const Vector3 z = forward.Normalized();
  if (z == Vector3::Zero()) return {};
  Vector3 x = Cross(up, z).Normalized();
  if (x == Vector3::Zero()) x = Cross(Vector3::Up(), z).Normalized();  // up lies along forward: any other will do
  if (x == Vector3::Zero()) x = Vector3::Right();
  const Vector3 y = Cross(z, x);
  // From the rotation matrix with columns x, y, z; the largest component is taken first for precision.
  const float trace = x.x + y.y + z.z;
  Quaternion q;
  if (trace > 0) {
    const float s = std::sqrt(trace + 1) * 2;
    q = {(y.z - z.y) / s, (z.x - x.z) / s, (x.y - y.x) / s, 0.25f * s};
  } else if (x.x > y.y && x.x > z.z) {
    const float s = std::sqrt(1 + x.x - y.y - z.z) * 2;
    q = {0.25f * s, (y.x + x.y) / s, (z.x + x.z) / s, (y.z - z.y) / s};
  } else if (y.y > z.z) {
    const float s = std::sqrt(1 + y.y - x.x - z.z) * 2;
    q = {(y.x + x.y) / s, 0.25f * s, (z.y + y.z) / s, (z.x - x.z) / s};
  } else {
    const float s = std::sqrt(1 + z.z - x.x - y.y) * 2;
    q = {(z.x + x.z) / s, (z.y + y.z) / s, 0.25f * s, (x.y - y.x) / s};
  }
  return q.Normalized();
}

Quaternion Quaternion::FromToRotation(const Vector3& from, const Vector3& to) {
  const Vector3 a = from.Normalized(), b = to.Normalized();
  const float d = Dot(a, b);
  if (d < -0.99999f) {  // opposite: any axis across will do
    const Vector3 across = Cross(Vector3::Right(), a);
    return AngleAxis(180, across.SqrMagnitude() > 1e-6f ? across : Cross(Vector3::Up(), a));
  }
  const Vector3 c = Cross(a, b);
  return Quaternion{c.x, c.y, c.z, 1 + d}.Normalized();
}

Vector3 Quaternion::EulerAngles() const {
  const float sinPitch = 2 * (w * x - y * z);
  float pitch, yaw, roll;
  if (std::abs(sinPitch) > 0.99999f) {  // straight up or down: yaw and roll turn about the same axis
    pitch = std::copysign(90.0f, sinPitch);
    yaw = 2 * std::atan2(y, w) * RAD_TO_DEG;
    roll = 0;
  } else {
    pitch = std::asin(sinPitch) * RAD_TO_DEG;
    yaw = std::atan2(2 * (w * y + x * z), 1 - 2 * (x * x + y * y)) * RAD_TO_DEG;
    roll = std::atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z)) * RAD_TO_DEG;
  }
  const auto positive = [](float degrees) {
    const float r = Repeat(degrees, 360);
    return r == 360 ? 0.0f : r;
  };
  return {positive(pitch), positive(yaw), positive(roll)};
}

Quaternion Quaternion::Normalized() const {
  const float length = std::sqrt(Dot(*this, *this));
  return length > 1e-6f ? Quaternion{x / length, y / length, z / length, w / length} : Quaternion{};
}

float Angle(const Quaternion& a, const Quaternion& b) {
  const float d = std::min(std::abs(Dot(a, b)), 1.0f);
  return d > 0.999999f ? 0 : std::acos(d) * 2 * RAD_TO_DEG;
}

Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t) {
  t = Clamp01(t);
  float d = Dot(a, b);
  const float sign = d < 0 ? -1.0f : 1.0f;
  d *= sign;
  float wa = 1 - t, wb = t;
  if (d < 0.9995f) {
    const float angle = std::acos(d), s = std::sin(angle);
    wa = std::sin(wa * angle) / s;
    wb = std::sin(wb * angle) / s;
  }
  wb *= sign;
  return Quaternion{a.x * wa + b.x * wb, a.y * wa + b.y * wb, a.z * wa + b.z * wb, a.w * wa + b.w * wb}.Normalized();
}

Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float maxDegrees) {
  const float angle = Angle(from, to);
  return angle <= maxDegrees || angle == 0 ? to : Slerp(from, to, maxDegrees / angle);
}

Vector3 Bounds::ClosestPoint(const Vector3& p) const {
  const Vector3 a = Min(), b = Max();
  return {std::clamp(p.x, a.x, b.x), std::clamp(p.y, a.y, b.y), std::clamp(p.z, a.z, b.z)};
}

void Bounds::Encapsulate(const Vector3& p) {
  const Vector3 a = Min(), b = Max();
  *this = FromMinMax({std::min(a.x, p.x), std::min(a.y, p.y), std::min(a.z, p.z)},
                     {std::max(b.x, p.x), std::max(b.y, p.y), std::max(b.z, p.z)});
}

void Bounds::Encapsulate(const Bounds& other) {
  Encapsulate(other.Min());
  Encapsulate(other.Max());
}

Matrix4x4 Matrix4x4::TRS(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
  const Vector3 x = rotation * Vector3{scale.x, 0, 0}, y = rotation * Vector3{0, scale.y, 0},
                z = rotation * Vector3{0, 0, scale.z};
  return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

Matrix4x4 Matrix4x4::Perspective(float fov, float aspect, float near, float far) {
  const float f = 1 / std::tan(fov * DEG_TO_RAD * 0.5f);
  const float depth = far - near;
  // Looks along +z, so that the camera's space is the game's.
  return {{f / aspect, 0, 0, 0, 0, f, 0, 0, 0, 0, (far + near) / depth, 1, 0, 0, -2 * far * near / depth, 0}};
}

Matrix4x4 Matrix4x4::Orthographic(float halfHeight, float aspect, float near, float far) {
  return {{1 / (halfHeight * aspect), 0, 0, 0, 0, 1 / halfHeight, 0, 0, 0, 0, 2 / (far - near), 0, 0, 0,
           -(far + near) / (far - near), 1}};
}

Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b) {
  Matrix4x4 result;
  for (int column = 0; column < 4; ++column)
    for (int row = 0; row < 4; ++row) {
      float sum = 0;
      for (int k = 0; k < 4; ++k) sum += a.m[k * 4 + row] * b.m[column * 4 + k];
      result.m[column * 4 + row] = sum;
    }
  return result;
}

Matrix4x4 Matrix4x4::Inverse() const {
  // Gauss-Jordan with pivoting: short, and precise enough for cameras and bones.
  float a[4][8];
  for (int r = 0; r < 4; ++r)
    for (int c = 0; c < 4; ++c) {
      a[r][c] = m[c * 4 + r];
      a[r][c + 4] = r == c ? 1.0f : 0.0f;
    }
  for (int c = 0; c < 4; ++c) {
    int pivot = c;
    for (int r = c + 1; r < 4; ++r)
      if (std::abs(a[r][c]) > std::abs(a[pivot][c])) pivot = r;
    if (std::abs(a[pivot][c]) < 1e-12f) return {};
    std::swap(a[c], a[pivot]);
    const float scale = 1 / a[c][c];
    for (float& value : a[c]) value *= scale;
    for (int r = 0; r < 4; ++r) {
      if (r == c) continue;
      const float factor = a[r][c];
      for (int k = 0; k < 8; ++k) a[r][k] -= factor * a[c][k];
    }
  }
  Matrix4x4 result;
  for (int r = 0; r < 4; ++r)
    for (int c = 0; c < 4; ++c) result.m[c * 4 + r] = a[r][c + 4];
  return result;
}

Vector3 Matrix4x4::MultiplyPoint3x4(const Vector3& p) const {
  return {m[0] * p.x + m[4] * p.y + m[8] * p.z + m[12], m[1] * p.x + m[5] * p.y + m[9] * p.z + m[13],
          m[2] * p.x + m[6] * p.y + m[10] * p.z + m[14]};
}

Vector3 Matrix4x4::MultiplyPoint(const Vector3& p) const {
  const float w = m[3] * p.x + m[7] * p.y + m[11] * p.z + m[15];
  return w == 0 ? Vector3{} : MultiplyPoint3x4(p) / w;
}

}  // namespace engine
