#include "engine/physics/CapsuleMover.h"

#include "engine/object/App.h"
#include "engine/physics/NearbyColliders.h"

namespace engine {

static const Register<CapsuleMover> registered;

void CapsuleMover::Describe(ClassBuilder<CapsuleMover>& mover) {
  mover.Fields<&CapsuleMover::slopeLimit, &CapsuleMover::stepHeight>();
}

// ---------------------------------------------------------------- one move

static constexpr float GROUND_REACH = 0.03f;  // ground no further below than this is stood on
static constexpr float MAX_MOVE = 10;         // in one move, however fast it is: each step of the way is looked at
static constexpr float CLOSE = 1e-4f;         // it may reach into things that far

// A capsule among what lies around it, while its mover finds out where it can go.
class CapsuleWalk {
 public:
  CapsuleWalk(CapsuleMover& mover, const Vector3& way, float reach)
      : mover_(mover), capsule_(Current(mover)), start_(capsule_.foot) {
    flattest_ = std::cos(mover.slopeLimit * DEG_TO_RAD) - 1e-3f;
    Bounds within = capsule_.WorldBounds();
    within.Encapsulate(Bounds{within.center + way, within.size});
    within.size += Vector3::One() * (2 * (reach + std::abs(way.y)));  // slopes lead a falling character aside
    near_.Gather(Physics3D(), mover.Capsule(), within);
    touches_.clear();
  }

  // Moves in steps so short that nothing is jumped over. A character that falls between a wall and a steep slope takes
  // shorter ones until it lands there, or it would hang above that place.
  void Go(const Vector3& way, bool isWalking) {
    const int steps = std::max(CeilToInt(way.Magnitude() / std::max(capsule_.radius / 2, 0.01f)), 1);
    const Vector3 step = way / static_cast<float>(steps);
    for (int i = 0; i < steps; ++i) {
      const Vector3 before = capsule_.foot;
      capsule_.foot += step;
      if (Leave(isWalking)) continue;
      capsule_.foot = before;
      if (step.y > 0) Rise();
      if (step.y < 0 && step.Magnitude() > GROUND_REACH / 2) Go(step / 2, isWalking);
      return;
    }
  }

  // Lifts the capsule out of a steep slope that it has sunk into on its way to flat ground below: with a wall at its
  // other side it could not jump.
  void Rise() {
    CapsuleTouch touch;
    for (int round = 0; round < 10 && near_.FindDeepest(capsule_, touch); ++round) {
      if (touch.depth <= CLOSE || touch.normal.y < 0.1f) return;
      capsule_.foot.y += touch.depth / touch.normal.y;
    }
  }

  // Leaves everything the capsule reaches into: upwards from ground, sideways from walls and steep slopes, so that it
  // never climbs them. False when there is no room.
  bool Leave(bool isWalking) {
    for (int round = 0; round < 10; ++round) {
      CapsuleTouch touch;
      if (!near_.FindDeepest(capsule_, touch) || touch.depth <= CLOSE) return true;
      if (CanStandOn(touch, capsule_, isWalking)) {
        capsule_.foot.y += touch.depth / std::max(touch.normal.y, 0.1f);
        Note(touch, TOUCHED_BELOW);
        continue;
      }
      const Vector3 aside = touch.normal.Horizontal();
      const float share = aside.SqrMagnitude();
      capsule_.foot += share < 0.1f ? touch.normal * touch.depth : aside * (touch.depth / share);
      Note(touch, touch.normal.y < -0.5f ? TOUCHED_ABOVE : TOUCHED_SIDES);
    }
    return false;
  }

  // Goes down onto ground within reach: one to stand on, or else a steep one.
  void FindGround(float reach) {
    float way;
    CapsuleTouch touch;
    const bool isFlat = near_.FindBelow(
        capsule_, reach, way, touch,
        [&](const CapsuleTouch& each, const UprightCapsule& there) { return CanStandOn(each, there, true); });
    const bool isSteep =
        !isFlat && near_.FindBelow(capsule_, reach, way, touch, [](const CapsuleTouch& each, const UprightCapsule&) {
          return each.normal.y > 0.1f;
        });
    mover_.isGrounded_ = isFlat || isSteep;
    mover_.slope_ = isSteep ? touch.normal : Vector3{};
    if (!mover_.isGrounded_) return;
    capsule_.foot.y -= way;
    Note(touch, TOUCHED_BELOW);
  }

  void Finish() const {
    if (Way() != Vector3::Zero()) mover_.transform->SetPosition(mover_.transform->Position() + Way());
  }
  Vector3 Way() const { return capsule_.foot - start_; }

  int touched = 0;
  static const std::vector<CapsuleTouch>& Touches() { return touches_; }

 private:
  static UprightCapsule Current(const CapsuleMover& mover) {
    const CapsuleCollider& collider = mover.Capsule();
    const Vector3& scale = mover.transform->LossyScale();
    const float radius = collider.Radius() * std::max(std::abs(scale.x), std::abs(scale.z));
    const float length = std::max(collider.Height() * std::abs(scale.y) - 2 * radius, 0.0f);
    return {mover.transform->TransformPoint(collider.Center()) - Vector3{0, length / 2, 0}, length, radius};
  }

  // Walking, it climbs over low edges, rolling on its round end. In the air it only lands on what it can rest on.
  bool CanStandOn(const CapsuleTouch& touch, const UprightCapsule& capsule, bool isWalking) const {
    if (touch.flatness < flattest_ || touch.normal.y <= 0) return false;
    return isWalking ? touch.point.y - capsule.Lowest() <= mover_.stepHeight + 1e-3f : touch.normal.y >= flattest_;
  }

  // The last touch of each collider, in the order of these.
  void Note(const CapsuleTouch& touch, int flag) {
    touched |= flag;
    std::erase_if(touches_, [&](const CapsuleTouch& each) { return each.collider == touch.collider; });
    touches_.push_back(touch);
  }

  CapsuleMover& mover_;
  UprightCapsule capsule_;
  Vector3 start_;
  float flattest_;
  // Kept between moves for their memory; nothing else can happen in the middle of one.
  static thread_local NearbyColliders near_;
  static thread_local std::vector<CapsuleTouch> touches_;
};

thread_local NearbyColliders CapsuleWalk::near_;
thread_local std::vector<CapsuleTouch> CapsuleWalk::touches_;

// ---------------------------------------------------------------- the mover

int CapsuleMover::Move(const Vector3& given) {
  if (!IsActiveAndEnabled() || !given.IsFinite()) return TOUCHED_NOTHING;
  const bool isOnGround = isGrounded_ && given.y <= 0;
  const bool isOnSlope = isOnGround && slope_ != Vector3::Zero();
  const bool isWalking = isOnGround && !isOnSlope;

  Vector3 way = isWalking ? given.Horizontal() : given;
  float slide = 0;
  if (isOnSlope) {
    const float seconds = App::Current().time.deltaTime;
    const Vector3 downhill = ProjectOnPlane(Vector3::Down(), slope_);  // the shorter, the less steep it is
    slideSpeed_ += Physics3D().gravity.Magnitude() * downhill.Magnitude() * seconds;
    slide = slideSpeed_ * seconds;
    way += downhill.Normalized() * slide;
  }
  if (const float length = way.Magnitude(); length > MAX_MOVE) way *= MAX_MOVE / length;
  const float aside = Vector2{way.x, way.z}.Magnitude();
  const float reach = isOnGround ? std::max(stepHeight, aside) + GROUND_REACH : GROUND_REACH;

  const bool stands = isWalking && aside == 0;
  const uint64_t among = stands ? Neighbours(reach) : 0;
  if (stands && rest_ && rest_->among == among && rest_->position == transform->Position()) return TOUCHED_BELOW;

  CapsuleWalk walk(*this, way, reach);
  walk.Go(way, isWalking);
  isGrounded_ = false;
  if (given.y <= 0) walk.FindGround(reach);
  walk.Finish();

  const bool isSteep = isGrounded_ && slope_ != Vector3::Zero();
  // From where it lands on a steep slope, too, or it could climb that by jumps. In a groove between two slopes it gets
  // no further down, and stands.
  isSliding_ = isSteep && !isWalking && (!isOnSlope || walk.Way().y < -slide / 4);
  if (!isSliding_) slideSpeed_ = 0;
  rest_.reset();
  if (stands && isGrounded_ && !isSteep && walk.Way() == Vector3::Zero()) rest_ = {transform->Position(), among};

  const int touched = walk.touched;
  if (onCollision.HasHandlers()) {
    const std::vector<CapsuleTouch> touches = CapsuleWalk::Touches();
    for (const CapsuleTouch& touch : touches)
      if (touch.collider->IsAlive()) onCollision.Raise({*touch.collider, touch.point, touch.normal});
  }
  return touched;
}

uint64_t CapsuleMover::Neighbours(float reach) const {
  Bounds within = WorldBounds();
  within.size += Vector3::One() * (2 * reach);
  return NearbyColliders::Fingerprint(Physics3D(), Capsule(), within) + Capsule().version_;
}

void CapsuleMover::SetPosition(const Vector3& position, bool refreshGrounded) {
  transform->SetPosition(position);
  if (refreshGrounded) RefreshGround();
}

void CapsuleMover::SetSize(float radius, float height, const Vector3& center, bool checkPenetration,
                           bool refreshGrounded) {
  Capsule().SetRadius(radius);
  Capsule().SetHeight(height);
  Capsule().SetCenter(center);
  if (checkPenetration && IsActiveAndEnabled()) {
    CapsuleWalk walk(*this, {}, height);
    if (walk.Leave(true)) walk.Finish();
  }
  if (refreshGrounded) RefreshGround();
}

void CapsuleMover::RefreshGround() {
  isGrounded_ = isSliding_ = false;
  slideSpeed_ = 0;
  if (IsActiveAndEnabled()) CapsuleWalk(*this, {}, GROUND_REACH).FindGround(GROUND_REACH);
}

CapsuleCollider& CapsuleMover::Capsule() const {
  if (!capsule_) {
    capsule_ = &gameObject->GetOrAddComponent<CapsuleCollider>();
    capsule_->hasMover_ = true;
    capsule_->ShapeChanged();
  }
  return *capsule_;
}

void CapsuleMover::OnDestroy() {
  if (!capsule_) return;
  capsule_->hasMover_ = false;
  capsule_->ShapeChanged();
}

}  // namespace engine
