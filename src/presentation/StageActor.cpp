#include "presentation/StageActor.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/object/App.h"
#include "engine/physics/Physics.h"

namespace Kalvora {

using namespace engine;

static const Register<StageActor> registered;

void StageStep::Describe(ClassBuilder<StageStep>& step) {
  step.Fields<&StageStep::clip, &StageStep::to, &StageStep::seconds, &StageStep::facing>();
}
void StageActor::Describe(ClassBuilder<StageActor>& actor) {
  actor.Fields<&StageActor::clips, &StageActor::steps, &StageActor::fade>();
}

void StageActor::Start() {
  auto& player = gameObject->GetOrAddComponent<ClipPlayer>();
  for (const StageStep& step : steps)
    if (auto* clip = App::Current().assets.Load<AnimationClip>(clips + "#" + step.clip))
      player.AddClip(clip, step.clip);
  if (!steps.empty()) Begin(0);
  StandOnGround();
}

void StageActor::Begin(size_t index) {
  step_ = index;
  const StageStep& step = steps[index];
  auto& player = *gameObject->GetComponent<ClipPlayer>();
  const AnimationClip* clip = player.Clip(step.clip);
  player.wrapMode = clip && clip->Loops() ? ClipWrap::Loop : ClipWrap::Once;
  player.CrossFade(step.clip, fade);
  speed_ = clip && clip->speed > 0 ? clip->speed * transform->LossyScale().y : 1.5f;
  left_ = step.seconds > 0 ? step.seconds : clip ? clip->Length() : 1;
}

void StageActor::Update() {
  if (steps.empty()) return;
  const float seconds = App::Current().time.deltaTime;
  const StageStep& step = steps[step_];
  const Vector3 at = transform->Position();
  std::optional<float> facing = step.facing;
  bool isDone = false;
  if (step.to) {
    const Vector3 goal{step.to->x, at.y, step.to->y};
    if (const Vector3 way = goal - at; way.SqrMagnitude() > 0.0001f) facing = std::atan2(way.x, way.z) * RAD_TO_DEG;
    transform->SetPosition(MoveTowards(at, goal, speed_ * seconds));
    StandOnGround();
    isDone = Distance(at, goal) <= speed_ * seconds;
  } else {
    isDone = (left_ -= seconds) <= 0;
  }
  if (facing)
    transform->SetRotation(RotateTowards(transform->Rotation(), Quaternion::Euler(0, *facing, 0), 300 * seconds));
  if (isDone) Begin((step_ + 1) % steps.size());
}

void StageActor::StandOnGround() {
  PhysicsHit hit;
  const Vector3 at = transform->Position();
  if (Physics3D().Raycast(at + Vector3{0, 3, 0}, Vector3::Down(), 10, hit, {.triggers = QueryTriggers::Ignore}))
    transform->SetPosition({at.x, hit.point.y, at.z});
}

}  // namespace Kalvora
