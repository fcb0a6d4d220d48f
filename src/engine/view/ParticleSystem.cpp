#include "engine/view/ParticleSystem.h"

#include <utility>

#include "engine/object/App.h"

namespace engine {

static const Register<ParticleSystem> registered;

void ParticleSystem::Describe(ClassBuilder<ParticleSystem>& system) {
  using P = ParticleSystem;
  system
      .Fields<&P::loop, &P::playOnAwake, &P::prewarm, &P::delay, &P::duration, &P::rate, &P::burst, &P::radius,
              &P::hollow, &P::spread, &P::lifetime, &P::speed, &P::acceleration, &P::drag, &P::wobble, &P::inWorldSpace,
              &P::orbit, &P::sprite, &P::isAdditive, &P::facing, &P::nearer, &P::size, &P::growth, &P::stretch,
              &P::spin, &P::colors>()
      .Methods<&P::Play, &P::Stop>();
}

static double Now() { return App::Current().time.time; }

// ---------------------------------------------------------------- playing

void ParticleSystem::Awake() { random_ = Random(static_cast<uint64_t>(-static_cast<int64_t>(InstanceId()))); }

void ParticleSystem::OnEnable() {
  QuadRenderer::OnEnable();
  if (playOnAwake) Play();
}

void ParticleSystem::Play() {
  CatchUp();
  isEmitting_ = true;
  startedAt_ = Now() + static_cast<double>(delay) - (prewarm ? static_cast<double>(lifetime.y) : 0);
  emittedUntil_ = startedAt_;
  owed_ = 0;
  bursts_ = 0;
  CatchUp();
}

void ParticleSystem::Stop() {
  CatchUp();
  isEmitting_ = false;
}

void ParticleSystem::Clear() {
  CatchUp();
  particles_.clear();
}

bool ParticleSystem::IsPlaying() const { return Count() > 0 || isEmitting_; }

int32_t ParticleSystem::Count() const {
  CatchUp();
  return static_cast<int32_t>(particles_.size());
}

bool ParticleSystem::HasLetGo() const {
  const bool haveAllCome = !isEmitting_ || (!loop && rate <= 0 && bursts_ > 0);
  return haveAllCome && inWorldSpace && facing != ParticleFacing::Flat;
}

// Makes the particles that should have come since the last look at them, as far as they would still be there.
void ParticleSystem::CatchUp() const {
  const double now = Now(), longest = static_cast<double>(lifetime.y);
  std::erase_if(particles_, [&](const Particle& particle) {
    return particle.born + static_cast<double>(particle.lifetime) <= now;
  });
  if (!isEmitting_ || duration <= 0 || now < startedAt_) return;
  const double round = static_cast<double>(duration);
  double until = now;
  if (!loop && until >= startedAt_ + round) {
    until = startedAt_ + round;
    isEmitting_ = false;
  }
  const int64_t bursts = loop ? static_cast<int64_t>((until - startedAt_) / round) + 1 : 1;
  if (std::exchange(bursts_, bursts) != bursts) EmitBurst(startedAt_ + static_cast<double>(bursts - 1) * round);

  const double from = std::max(emittedUntil_, now - longest);
  if (until <= from) return;
  owed_ += (until - from) * static_cast<double>(rate);
  const int32_t count = std::min(ToInt(owed_), 5000);
  for (int32_t i = 0; i < count; ++i) Emit(from + (until - from) * (i + 0.5) / count, random_.Value());
  owed_ -= ToInt(owed_);
  emittedUntil_ = until;
}

// Evenly all around.
void ParticleSystem::EmitBurst(double time) const {
  const float first = random_.Value();
  for (int32_t i = 0; i < burst; ++i) Emit(time, first + static_cast<float>(i) / static_cast<float>(burst));
}

void ParticleSystem::Emit(double time, float around) const {
  const auto between = [&](Vector2 range) {
    return random_.Range(std::min(range.x, range.y), std::max(range.x, range.y));
  };
  // An even spread over the part of the ball that lies within the angle.
  const float angle = 2 * PI * around, least = std::cos(std::min(spread, 180.0f) * DEG_TO_RAD);
  const float turn = hollow > 0 ? angle : random_.Range(0.0f, 2 * PI);
  const float ahead = random_.Range(least, 1.0f), aside = std::sqrt(std::max(0.0f, 1 - ahead * ahead));
  const float away = std::sqrt(Lerp(hollow * hollow, 1, random_.Value())) * radius;
  Particle particle{.born = time,
                    .lifetime = std::max(0.01f, between(lifetime)),
                    .size = between(size),
                    .spin = between(spin),
                    .phase = random_.Range(0.0f, 2 * PI),
                    .position = {std::cos(angle) * away, std::sin(angle) * away,
                                 hollow > 0 ? 0 : random_.Range(-radius, radius) * 0.5f},
                    .velocity = Vector3{std::cos(turn) * aside, std::sin(turn) * aside, ahead} * between(speed)};
  if (inWorldSpace) {
    particle.position = transform->TransformPoint(particle.position);
    particle.velocity = transform->TransformDirection(particle.velocity);
  }
  particles_.push_back(particle);
}

// ---------------------------------------------------------------- seen

Vector3 ParticleSystem::PositionOf(const Particle& particle, float age) const {
  // With drag, speed dies away as e^(-drag t); this is its integral.
  const float way = drag > 0 ? (1 - std::exp(-drag * age)) / drag : age;
  Vector3 at = particle.position + particle.velocity * way;
  if (!inWorldSpace)
    at = transform->TransformPoint(orbit == 0 ? at : Quaternion::AngleAxis(orbit * age, Vector3::Forward()) * at);
  at += acceleration * (age * age / 2);
  if (wobble > 0)
    at += Vector3{std::sin(age * 2.1f + particle.phase), 0, std::cos(age * 1.7f + particle.phase)} *
          (wobble * std::min(1.0f, age));
  return at;
}

float ParticleSystem::Reach() const {
  const float fastest = std::max(std::abs(speed.x), std::abs(speed.y));
  return radius + fastest * lifetime.y + acceleration.Magnitude() * lifetime.y * lifetime.y / 2 + wobble +
         size.y * std::max(1.0f, growth);
}
Bounds ParticleSystem::LocalBounds() const {
  const float reach = Reach() * 2;
  return {{}, {reach, reach, reach}};
}
Bounds ParticleSystem::WorldBounds() const { return {transform->Position(), LocalBounds().size}; }

// Metres before solid things over which they fade. Only clouds show where they are cut; and what differs in this is
// drawn apart, so there are few steps.
float ParticleSystem::Softness() const {
  const float usualSize = UsualSize();
  return facing == ParticleFacing::Flat || usualSize < 0.6f ? 0 : usualSize < 2.5f ? 0.5f : 2;
}

static bool IsParallel(const RenderView& view) {
  const float* matrix = view.viewProjection.m;
  return matrix[3] == 0 && matrix[7] == 0 && matrix[11] == 0;
}

// A flash or a column of light is a single piece, and tells something: none of that is left out.
static bool IsCloud(const ParticleSystem& particles, float softness) {
  return softness > 0 && (particles.rate > 0 || particles.burst > 1);
}

float ParticleSystem::CloudsSeenFrom(const Vector3& eye) const {
  if (!IsCloud(*this, Softness())) return 0;
  const float near = UsualSize() / std::max(Distance(transform->Position(), eye), 0.1f);
  return std::min(1.0f, static_cast<float>(Count()) * near * near);
}

// 0..1: how much is left of one particle when a cloud shows only a share of them. None comes or goes at once.
static float LeftOf(float rank, float share) {
  constexpr float FADING = 0.25f;
  return Clamp01((share * (1 + FADING) - rank) / FADING);
}

void ParticleSystem::AddQuads(QuadList& quads, const RenderView& view) const {
  CatchUp();
  if (particles_.empty()) return;
  const float softness = Softness(), shown = IsCloud(*this, softness) ? quads.cloudShare : 1;
  quads.Begin(sprite ? &sprite->Source() : nullptr, softness);
  quads.isAdditive = isAdditive;
  const Rect area = sprite ? TexelsOf(*sprite) : Rect{0, 0, 1, 1};
  const float height = area.width > 0 ? area.height / area.width : 1;
  const Quaternion plane = facing == ParticleFacing::Flat ? transform->Rotation() : view.rotation;
  const Vector3 right = plane * Vector3::Right(), forward = plane * Vector3::Forward(),
                up = facing == ParticleFacing::Upright ? Vector3::Up() : plane * Vector3::Up();
  const bool mayComeNearer = nearer > 0 && !IsParallel(view);
  const double now = Now();
  for (const Particle& particle : particles_) {
    const auto age = static_cast<float>(now - particle.born);
    const float life = age / particle.lifetime;
    Color color = colors.Evaluate(life);
    color.a *= LeftOf(particle.phase / (2 * PI), shown);
    if (color.a <= 0) continue;
    Vector3 at = PositionOf(particle, age);
    float half = particle.size * Lerp(1, growth, life) / 2;
    Vector3 along = up, across = right;
    if (stretch > 0) {
      const Vector3 way = ProjectOnPlane((PositionOf(particle, age + 0.01f) - at) * 100, forward);
      if (way.SqrMagnitude() > 0.0001f) {
        along = way.Normalized() * (1 + stretch * way.Magnitude());
        across = Cross(along.Normalized(), forward);
      }
    } else if (particle.spin != 0) {
      const Quaternion turn = Quaternion::AngleAxis(particle.spin * age + particle.phase * RAD_TO_DEG, forward);
      along = turn * up;
      across = turn * right;
    }
    if (const float distance = Distance(at, view.eye); mayComeNearer && distance > nearer) {
      const float share = 1 - nearer / distance;  // smaller by as much, it looks the same
      at = view.eye + (at - view.eye) * share;
      half *= share;
    }
    quads.AddFacing(at, across * half, along * (half * height), area, color);
  }
}

}  // namespace engine
