// The plain way to sample and blend clips: every bone of every figure, key by key.
#pragma once

#include <algorithm>

#include "engine/animation/ModelFile.h"

inline engine::Quaternion Mix(const engine::Quaternion& a, const engine::Quaternion& b, float t) {
  const float sign = Dot(a, b) < 0 ? -1.0f : 1.0f;
  return engine::Quaternion{a.x + (sign * b.x - a.x) * t, a.y + (sign * b.y - a.y) * t, a.z + (sign * b.z - a.z) * t,
                            a.w + (sign * b.w - a.w) * t}
      .Normalized();
}

// Keys have equal distances, with `rate` keys a second.
inline engine::Quaternion Sample(const engine::ModelTrack& track, float time, float rate) {
  const float place = time * rate;
  const auto key = std::min(static_cast<size_t>(place), track.values.size() - 2);
  const engine::Vector4 &a = track.values[key], &b = track.values[key + 1];
  return Mix({a.x, a.y, a.z, a.w}, {b.x, b.y, b.z, b.w}, place - static_cast<float>(key));
}
inline engine::Vector3 SamplePosition(const engine::ModelTrack& track, float time, float rate) {
  const float place = time * rate;
  const auto key = std::min(static_cast<size_t>(place), track.values.size() - 2);
  const engine::Vector4 &a = track.values[key], &b = track.values[key + 1];
  return engine::Lerp(engine::Vector3{a.x, a.y, a.z}, {b.x, b.y, b.z}, place - static_cast<float>(key));
}
