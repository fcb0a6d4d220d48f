#include "engine/animation/Pose.h"

#include <algorithm>
#include <cstring>

namespace engine {
namespace {

using Target = ModelTrack::Target;

Float4 Load(const Vector4& value) {
  Float4 loaded;
  std::memcpy(&loaded, &value, sizeof loaded);
  return loaded;
}
float Dot4(Float4 a, Float4 b) {
  const Float4 products = a * b, pairs = products + __builtin_shufflevector(products, products, 1, 0, 3, 2);
  return pairs[0] + pairs[2];
}
Float4 Normalized4(Float4 rotation) {
  const float length = std::sqrt(Dot4(rotation, rotation));
  return length > 1e-12f ? rotation / length : Float4{0, 0, 0, 1};
}
Float4 Blend4(Float4 from, Float4 to, float t) { return from + (to - from) * t; }
// The shorter way round; for the small steps between poses a line is as good as an arc.
Float4 Turn4(Float4 from, Float4 to, float t) { return Normalized4(Blend4(from, Dot4(from, to) < 0 ? -to : to, t)); }
Float4 Product4(Float4 a, Float4 b) {
  const Quaternion product = Quaternion{a[0], a[1], a[2], a[3]} * Quaternion{b[0], b[1], b[2], b[3]};
  return {product.x, product.y, product.z, product.w};
}

void AddValue(Float4& sum, float& sumWeight, Float4 value, float weight, bool isRotation) {
  if (sumWeight == 0) sum = value * weight;
  else sum += isRotation && Dot4(sum, value) < 0 ? value * -weight : value * weight;  // there are two ways to write one
  sumWeight += weight;
}

// By fours: the processor takes the roots of four numbers as quickly as of one, and so it divides.
void Normalize(Float4* rotations, size_t count) {
  for (Float4* four = rotations; four < rotations + count; four += 4) {
    const Float4 squares{Dot4(four[0], four[0]), Dot4(four[1], four[1]), Dot4(four[2], four[2]),
                         Dot4(four[3], four[3])};
    const Float4 factors = 1 / __builtin_elementwise_sqrt(squares + 1e-24f);
    for (int i = 0; i < 4; ++i) four[i] *= factors[i];
  }
}

}  // namespace

void Pose::Begin(const Rig& rig) {
  rig_ = &rig;
  // Four more than the figure has bones: the first takes what moves bones that it lacks, all let Normalize go by fours.
  const size_t count = rig.Count() + 4;
  for (Part& part : parts_) {
    if (part.values.size() < count) part.values.resize(count), part.weights.resize(count);
    std::fill_n(part.weights.data(), count, 0.0f);
  }
}

// The loops below hold their lists by plain pointers: after each value written, the compiler would else look them up.
template <class Change>
void Pose::AddClip(const FittedClip& clip, float time, float weight, const uint8_t* mask, const Pose* above,
                   const Change& change) {
  KeyTable::Place place{};
  for (const FittedClip::Table& table : clip.tables) {
    const KeyTable& keys = *table.keys;
    if (!table.hasTimesOfLast) place = keys.Find(time);
    const float between = place.between;
    const size_t count = table.columns.size();
    const FittedClip::Column* columns = table.columns.data();
    const Vector4* first = keys.values.data();
    const Vector4 *from = first + place.row * count, *to = first + place.next * count;
    const float* weightsAbove = above ? (*above)[keys.target].weights.data() : nullptr;
    const auto [values, weights] = Lists(keys.target);
    const bool isRotation = keys.target == Target::Rotation;
    for (size_t i = 0; i < count; ++i) {
      const auto [bone, at] = columns[i];
      if ((mask && !mask[bone]) || (weightsAbove && weightsAbove[at] >= 1)) continue;
      const Float4 value = change(isRotation, Load(first[i]), Blend4(Load(from[i]), Load(to[i]), between));
      AddValue(values[at], weights[at], value, weight, isRotation);
    }
  }
}

void Pose::Add(const FittedClip& clip, float time, float weight, const uint8_t* mask, const Pose* above) {
  AddClip(clip, time, weight, mask, above, [](bool, Float4, Float4 value) { return value; });
}

void Pose::AddDifference(const FittedClip& clip, float time, float weight, const uint8_t* mask, const Pose* above) {
  AddClip(clip, time, weight, mask, above, [](bool isRotation, Float4 first, Float4 value) -> Float4 {
    return isRotation ? Product4(first * Float4{-1, -1, -1, 1}, value) : value - first;
  });
}

void Pose::Add(const Pose& finished, float weight, const uint8_t* mask) {
  for (const Target how : PARTS) {
    const std::vector<uint16_t>& bones = rig_->Moved(how);
    const Part& from = finished[how];
    const auto [values, weights] = Lists(how);
    for (size_t i = 0; i < bones.size(); ++i)
      if (from.weights[i] > 0 && (!mask || mask[bones[i]]))
        AddValue(values[i], weights[i], from.values[i], weight * from.weights[i], how == Target::Rotation);
  }
}

void Pose::Settle() {
  for (const Target how : PARTS) {
    const size_t count = rig_->Moved(how).size();
    const auto [values, weights] = Lists(how);
    if (how == Target::Rotation) Normalize(values, count);
    else
      for (size_t i = 0; i < count; ++i)
        if (weights[i] > 0 && weights[i] != 1) values[i] /= weights[i];
    for (size_t i = 0; i < count; ++i) weights[i] = std::min(1.0f, weights[i]);
  }
}

void Pose::Cover(const Pose& layer, float layerWeight) {
  for (const Target how : PARTS) {
    const size_t count = rig_->Moved(how).size();
    const bool isRotation = how == Target::Rotation;
    const Part& from = layer[how];
    const auto [values, weights] = Lists(how);
    for (size_t i = 0; i < count; ++i) {
      if (from.weights[i] <= 0) continue;
      const Float4 above = isRotation ? Normalized4(from.values[i]) : from.values[i] / from.weights[i];
      const float weight = layerWeight * std::min(1.0f, from.weights[i]);
      if (weights[i] == 0 || weight >= 1) {
        values[i] = above;
        weights[i] = weight;
      } else {
        const float total = weight + weights[i] * (1 - weight);
        values[i] = isRotation ? Turn4(values[i], above, weight / total) : Blend4(values[i], above, weight / total);
        weights[i] = total;
      }
    }
  }
}

void Pose::AddOnTop(const Pose& layer, float layerWeight, const std::vector<BoneRest>& rest) {
  for (const Target how : PARTS) {
    const std::vector<uint16_t>& bones = rig_->Moved(how);
    const Part& from = layer[how];
    const auto [values, weights] = Lists(how);
    for (size_t i = 0; i < bones.size(); ++i) {
      if (from.weights[i] <= 0) continue;
      if (weights[i] == 0) values[i] = rest[bones[i]][static_cast<size_t>(how)], weights[i] = 1;
      if (how == Target::Rotation)
        values[i] = Product4(values[i], Turn4(Float4{0, 0, 0, 1}, Normalized4(from.values[i]),
                                              layerWeight * std::min(1.0f, from.weights[i])));
      else values[i] += from.values[i] * layerWeight;  // these sums carry their own weights already
    }
  }
}

}  // namespace engine
