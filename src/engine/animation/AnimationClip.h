// How a figure's bones move for a while, or which pictures a sprite shows in turn, and what happens meanwhile.
//
// The clips of a model file are assets already: "art/models/humanoid_animations#run". A JSON file adds what an artist
// can't know, or makes a clip of pictures:
//
//   { "class": "AnimationClip", "motion": "art/models/humanoid_animations#attack_sword_1",
//     "events": [ { "at": 0.45, "call": "SwordEffect" } ] }
//   { "class": "AnimationClip", "frames": [ "sprites/hero_1", "sprites/hero_2" ], "framesPerSecond": 8, "loop": true }
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/animation/ModelFile.h"
#include "engine/object/Assets.h"

namespace engine {

class AnimationClip;
class Sprite;

// Calls the method of this name on every component of the animated object that has it, when the clip gets there. A clip
// that is being faded out calls nothing any more.
struct AnimationEvent {
  float at = 0;  // 0..1 of the clip
  std::string call;
  static void Describe(ClassBuilder<AnimationEvent>& event) {
    event.Fields<&AnimationEvent::at, &AnimationEvent::call>();
  }
};

// The keys of all bones that have theirs at the same times. They stand row by row, so that one search serves all bones
// and reads memory in order.
struct KeyTable {
  ModelTrack::Target target = ModelTrack::Target::Rotation;
  bool stepped = false;
  std::vector<float> times;
  std::vector<uint32_t> bones;  // NameHash of each column's bone
  std::vector<Vector4> values;  // a row for each time
  float begin = 0;              // the first time
  float keysPerSecond = 0;      // when they stand at equal distances, as they mostly do; else 0

  struct Place {
    size_t row, next;
    float between;  // 0..1 from row to next
  };
  Place Find(float time) const;
};

// Another clip, whose movement a clip takes. One that leads back to the clip itself is told, and left out.
struct ClipMotion {
  AnimationClip* clip = nullptr;
  AnimationClip* operator->() const { return clip; }
  operator AnimationClip*() const { return clip; }
};
template <>
struct ValueTraits<ClipMotion> {
  static constexpr std::string_view NAME = "a clip";
  static bool Read(ClipMotion& value, const Json& json, ValueReader& reader);
};

class AnimationClip : public Described<AnimationClip, Asset> {
 public:
  static void Describe(ClassBuilder<AnimationClip>& clip);

  ClipMotion motion;  // takes the bones' movement, and what isn't said here, from another clip
  std::vector<AnimationEvent> events;
  std::optional<bool> loop;
  std::vector<Sprite*> frames;
  float framesPerSecond = 12;
  float hitTime = 0;  // 0..1 of the clip: the moment of the blow, as the artist set it
  float speed = 0;    // metres a second at which the feet don't slide

  float Length() const;  // in seconds at speed 1; 0 for a clip with nothing in it
  bool Loops() const { return loop ? *loop : motion && motion->Loops(); }
  float HitTime() const { return hitTime > 0 || !motion ? hitTime : motion->HitTime(); }
  const std::vector<AnimationEvent>& Events() const { return motion && events.empty() ? motion->Events() : events; }
  const std::vector<KeyTable>& Tables() const { return motion ? motion->Tables() : tables_; }

  // How far a figure that lets its animation carry it gets from one moment to a later one, seen from where it stands at
  // the first: along the clip's bone "root", or else straight on with the clip's speed.
  struct Step {
    Vector3 position;
    Quaternion rotation;
  };
  Step RootMotion(float from, float to) const;

  void Read(const ModelFile& model, const ModelClip& clip);

 private:
  Step RootAt(float time) const;

  std::vector<KeyTable> tables_;
  std::vector<KeyTable> root_;  // of the bone "root": they carry the whole figure
  float length_ = 0;
};

}  // namespace engine
