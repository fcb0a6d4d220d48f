#include "presentation/models/AnimationClip2D.h"

#include "engine/view/Sprite.h"

namespace Kalvora {

static const engine::Register<AnimationClip2D> registered;

void AnimationClip2D::Describe(ClassBuilder<AnimationClip2D>& clip) {
  clip.Fields<&AnimationClip2D::frames, &AnimationClip2D::framesPerSec, &AnimationClip2D::loop, &AnimationClip2D::flipX,
              &AnimationClip2D::flipY>();
}

float AnimationClip2D::Length() const {
  return framesPerSec > 0 ? static_cast<float>(frames.size()) / framesPerSec : 0;
}
void AnimationClip2D::SetLength(float seconds) {
  if (seconds > 0) framesPerSec = static_cast<float>(frames.size()) / seconds;
}

}  // namespace Kalvora
