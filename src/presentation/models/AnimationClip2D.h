// The pictures that a flat figure shows in turn (CharacterModel2D.h). Sheets of pictures come with theirs
// (SpriteSheet.cpp); others are files:
//
//   { "class": "AnimationClip2D", "frames": ["sprites/bat_1", "sprites/bat_2"], "framesPerSec": 8 }
#pragma once

#include "core/Names.h"
#include "engine/object/Assets.h"

namespace engine {
class Sprite;
}

namespace Kalvora {

class AnimationClip2D : public Described<AnimationClip2D, engine::Asset> {
 public:
  static void Describe(ClassBuilder<AnimationClip2D>& clip);

  std::vector<engine::Sprite*> frames;
  float framesPerSec = 5;
  bool loop = true;
  bool flipX = false, flipY = false;  // mirrored, for figures drawn from one side only

  float Length() const;           // in seconds; 0 for a clip that shows nothing or never goes on
  void SetLength(float seconds);  // by showing its pictures faster or slower
};

}  // namespace Kalvora
