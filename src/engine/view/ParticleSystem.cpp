#include "engine/view/ParticleSystem.h"

#include "engine/object/App.h"

namespace engine {

static const Register<ParticleSystem> registered;

void ParticleSystem::Describe(ClassBuilder<ParticleSystem>& system) {
  using P = ParticleSystem;
  system
      .Fields<&P::loop, &P::playOnAwake, &P::prewarm, &P::duration, &P::rate, &P::burst, &P::radius, &P::spread,
              &P::lifetime, &P::speed, &P::acceleration, &P::drag, &P::wobble, &P::inWorldSpace, &P::sprite,
              &P::isAdditive, &P::size, &P::growth, &P::stretch, &P::spin, &P::colors>()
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
  startedAt_ = Now() - (prewarm ? static_cast<double>(lifetime.y) : 0);
  emittedUntil_ = startedAt_;
  owed_ = 0;
  for (int32_t i = 0; i < burst; ++i) Emit(startedAt_);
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

// Makes those that should have come since somebody last looked, as far as they would still be there.
void ParticleSystem::CatchUp() const {
  const double now = Now(), longest = static_cast<double>(lifetime.y);
  std::erase_if(particles_, [&](const Particle& particle) {
    return particle.born + static_cast<double>(particle.lifetime) <= now;
  });
  if (!isEmitting_ || duration <= 0) return;
  double until = now;
  if (!loop && until >= startedAt_ + static_cast<double>(duration)) {
    until = startedAt_ + static_cast<double>(duration);
    isEmitting_ = false;
  }
  const double from = std::max(emittedUntil_, now - longest);
  if (until <= from) return;
  owed_ += (until - from) * static_cast<double>(rate);
  const int32_t count = std::min(ToInt(owed_), 5000);
  for (int32_t i = 0; i < count; ++i) Emit(from + (until - from) * (i + 0.5) / count);
  owed_ -= ToInt(owed_);
  if (burst > 0) {
    const auto rounds = [&](double time) { return std::floor((time - startedAt_) / static_cast<double>(duration)); };
    if (rounds(until) > rounds(from) && loop)
      for (int32_t i = 0; i < burst; ++i) Emit(startedAt_ + rounds(until) * static_cast<double>(duration));
  }
  emittedUntil_ = until;
}

void ParticleSystem::Emit(double time) const {
  const auto between = [&](Vector2 range) {
    return random_.Range(std::min(range.x, range.y), std::max(range.x, range.y));
  };
  // An even spread over the part of the ball that lies within the angle.
  const float turn = random_.Range(0.0f, 2 * PI), least = std::cos(std::min(spread, 180.0f) * DEG_TO_RAD);
  const float ahead = random_.Range(least, 1.0f), aside = std::sqrt(std::max(0.0f, 1 - ahead * ahead));
  const Vector2 round = random_.InsideUnitCircle() * radius;
  Particle particle{.born = time,
                    .lifetime = std::max(0.01f, between(lifetime)),
                    .size = between(size),
                    .spin = between(spin),
                    .phase = random_.Range(0.0f, 2 * PI),
                    .position = {round.x, round.y, random_.Range(-radius, radius) * 0.5f},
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
  if (!inWorldSpace) at = transform->TransformPoint(at);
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

void ParticleSystem::AddQuads(QuadList& quads, const Sight& sight) const {
  CatchUp();
  const float usualSize = (size.x + size.y) / 2 * (1 + growth) / 2;
  quads.Begin(sprite ? &sprite->Source() : nullptr, usualSize / 2);
  quads.isAdditive = isAdditive;
  const Rect area = sprite ? TexelsOf(*sprite) : Rect{0, 0, 1, 1};
  const Vector3 right = sight.rotation * Vector3::Right(), up = sight.rotation * Vector3::Up(),
                forward = sight.rotation * Vector3::Forward();
  const double now = Now();
  for (const Particle& particle : particles_) {
    const auto age = static_cast<float>(now - particle.born);
    const float life = age / particle.lifetime;
    const Vector3 at = PositionOf(particle, age);
    const float half = particle.size * Lerp(1, growth, life) / 2;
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
    quads.AddFacing(at, across * half, along * half, area, colors.Evaluate(life));
  }
}

}  // namespace engine
