#include "engine/animation/Pose.h"

#include <cstring>

namespace engine {
namespace {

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

void AddRotation(BonePose& bone, Float4 rotation, float weight) {
  if (bone.rotationWeight == 0) bone.rotation = rotation * weight;
  else bone.rotation += Dot4(bone.rotation, rotation) < 0 ? rotation * -weight : rotation * weight;
  bone.rotationWeight += weight;
}
void AddVector(Float4& sum, float& sumWeight, Float4 value, float weight) {
  sum = sumWeight == 0 ? value * weight : sum + value * weight;
  sumWeight += weight;
}

template <class Change>
void AddClip(std::vector<BonePose>& bones, const FittedClip& clip, float time, float weight, const uint8_t* mask,
             const BonePose* above, const Change& change) {
  KeyTable::Place place{};
  for (const FittedClip::Table& table : clip.tables) {
    if (!table.hasTimesOfLast) place = table.keys->Find(time);
    const auto [row, next, between] = place;
    const size_t columns = table.bones.size();
    const Vector4* from = table.keys->values.data() + row * columns;
    const Vector4* to = table.keys->values.data() + next * columns;
    const Vector4* first = table.keys->values.data();
    const auto each = [&](float BonePose::* weightAbove, auto add) {
      for (size_t i = 0; i < columns; ++i) {
        const uint16_t bone = table.bones[i];
        if ((mask && !mask[bone]) || (above && above[bone].*weightAbove >= 1)) continue;
        add(bones[bone], change(table.keys->target, Load(first[i]), Blend4(Load(from[i]), Load(to[i]), between)));
      }
    };
    switch (table.keys->target) {
      case ModelTrack::Target::Rotation:
        each(&BonePose::rotationWeight, [&](BonePose& bone, Float4 value) { AddRotation(bone, value, weight); });
        break;
      case ModelTrack::Target::Position:
        each(&BonePose::positionWeight,
             [&](BonePose& bone, Float4 value) { AddVector(bone.position, bone.positionWeight, value, weight); });
        break;
      case ModelTrack::Target::Scale:
        each(&BonePose::scaleWeight,
             [&](BonePose& bone, Float4 value) { AddVector(bone.scale, bone.scaleWeight, value, weight); });
        break;
    }
  }
}

// Covers a value that is known as far as valueWeight says with another one.
template <class Mix>
void CoverValue(Float4& value, float& valueWeight, Float4 above, float weight, const Mix& mix) {
  if (valueWeight == 0 || weight >= 1) {
    value = above;
    valueWeight = weight;
  } else {
    const float total = weight + valueWeight * (1 - weight);
    value = mix(value, above, weight / total);
    valueWeight = total;
  }
}

}  // namespace

void Pose::Clear(size_t boneCount) {
  count_ = boneCount;
  if (bones_.size() <= count_) bones_.resize(count_ + 1);
  for (size_t i = 0; i <= count_; ++i) bones_[i].rotationWeight = bones_[i].positionWeight = bones_[i].scaleWeight = 0;
}

void Pose::Add(const FittedClip& clip, float time, float weight, const uint8_t* mask, const Pose* above) {
  AddClip(bones_, clip, time, weight, mask, above ? above->bones_.data() : nullptr,
          [](ModelTrack::Target, Float4, Float4 value) { return value; });
}

void Pose::AddDifference(const FittedClip& clip, float time, float weight, const uint8_t* mask, const Pose* above) {
  AddClip(bones_, clip, time, weight, mask, above ? above->bones_.data() : nullptr,
          [](ModelTrack::Target target, Float4 first, Float4 value) -> Float4 {
            if (target == ModelTrack::Target::Rotation) return Product4(first * Float4{-1, -1, -1, 1}, value);
            return value - first;
          });
}

void Pose::Add(const Pose& finished, float weight, const uint8_t* mask) {
  for (size_t i = 0; i < count_; ++i) {
    if (mask && !mask[i]) continue;
    const BonePose& from = finished.bones_[i];
    if (from.rotationWeight > 0) AddRotation(bones_[i], from.rotation, weight * from.rotationWeight);
    if (from.positionWeight > 0)
      AddVector(bones_[i].position, bones_[i].positionWeight, from.position, weight * from.positionWeight);
    if (from.scaleWeight > 0) AddVector(bones_[i].scale, bones_[i].scaleWeight, from.scale, weight * from.scaleWeight);
  }
}

void Pose::Settle() {
  const auto settle = [](Float4& value, float& weight) {
    if (weight <= 0 || weight == 1) return;
    value /= weight;
    weight = std::min(1.0f, weight);
  };
  for (size_t i = 0; i < count_; ++i) {
    BonePose& bone = bones_[i];
    if (bone.rotationWeight > 0) {
      bone.rotation = Normalized4(bone.rotation);
      bone.rotationWeight = std::min(1.0f, bone.rotationWeight);
    }
    settle(bone.position, bone.positionWeight);
    settle(bone.scale, bone.scaleWeight);
  }
}

void Pose::Cover(const Pose& layer, float weight) {
  for (size_t i = 0; i < count_; ++i) {
    BonePose& below = bones_[i];
    const BonePose& above = layer.bones_[i];
    if (above.rotationWeight > 0)
      CoverValue(below.rotation, below.rotationWeight, Normalized4(above.rotation),
                 weight * std::min(1.0f, above.rotationWeight), Turn4);
    if (above.positionWeight > 0)
      CoverValue(below.position, below.positionWeight, above.position / above.positionWeight,
                 weight * std::min(1.0f, above.positionWeight), Blend4);
    if (above.scaleWeight > 0)
      CoverValue(below.scale, below.scaleWeight, above.scale / above.scaleWeight,
                 weight * std::min(1.0f, above.scaleWeight), Blend4);
  }
}

void Pose::AddOnTop(const Pose& layer, float weight, const std::vector<BonePose>& rest) {
  const auto need = [](Float4& value, float& valueWeight, Float4 atRest) {
    if (valueWeight == 0) value = atRest, valueWeight = 1;
  };
  for (size_t i = 0; i < count_; ++i) {
    BonePose& below = bones_[i];
    const BonePose& above = layer.bones_[i];
    if (above.rotationWeight > 0) {
      need(below.rotation, below.rotationWeight, rest[i].rotation);
      const Float4 turn =
          Turn4(Float4{0, 0, 0, 1}, Normalized4(above.rotation), weight * std::min(1.0f, above.rotationWeight));
      below.rotation = Product4(below.rotation, turn);
    }
    if (above.positionWeight > 0) {  // these sums carry their own weights already
      need(below.position, below.positionWeight, rest[i].position);
      below.position += above.position * weight;
    }
    if (above.scaleWeight > 0) {
      need(below.scale, below.scaleWeight, rest[i].scale);
      below.scale += above.scale * weight;
    }
  }
}

}  // namespace engine
