// Many small pictures that fly about and fade: sparks, smoke, dust, magic.
//
//   "ParticleSystem": { "sprite": "art/textures/particle_smoke", "rate": 6, "lifetime": [2, 3], "speed": [0.4, 0.8],
//     "size": [0.3, 0.5], "growth": 3, "colors": { "keys": [ { "at": 0, "color": "#80808060" }, { "at": 1, "color":
//     "#80808000" } ] } }
//
// They leave their place along the object's forward axis. Each one's position is a function of its age, computed only
// when it is drawn: what isn't visible, and what a server runs, costs nothing.
#pragma once

#include <vector>

#include "engine/base/Random.h"
#include "engine/object/Gradient.h"
#include "engine/view/QuadRenderer.h"

namespace engine {

enum class ParticleFacing : uint8_t {
  Viewer,
  Upright,  // the viewer, but standing, as columns of light do
  Flat      // across the way ahead, as rings lie on the ground
};

class ParticleSystem : public Described<ParticleSystem, QuadRenderer> {
 public:
  static void Describe(ClassBuilder<ParticleSystem>& system);

  // ---- when
  bool loop = true;  // begins anew after each duration
  bool playOnAwake = true;
  bool prewarm = false;  // begins as if it had been playing for a while
  float delay = 0;       // seconds until the first one comes
  float duration = 5;
  float rate = 10;    // a second
  int32_t burst = 0;  // at the beginning of each duration
  // ---- where from, and how. Pairs are the least and the most.
  float radius = 0;   // of the ball they come from
  float hollow = 0;   // the inner share of it that is empty. At 1 they come from its rim, and fly away from its middle
  float spread = 20;  // degrees off the way ahead; 180: everywhere
  Vector2 lifetime{1, 2};
  Vector2 speed{1, 2};
  Vector3 acceleration;      // in the world: gravity, or hot air
  float drag = 0;            // the share of its speed a particle loses in the first second, as it were for ever
  float wobble = 0;          // metres to either side
  bool inWorldSpace = true;  // or else they move with the object
  float orbit = 0;           // degrees a second about the way ahead, for those that move with the object
  // ---- what
  Sprite* sprite = nullptr;
  bool isAdditive = false;  // shines
  ParticleFacing facing = ParticleFacing::Viewer;
  float nearer = 0;          // metres towards the viewer, so that the body or the bump below it doesn't hide it
  Vector2 size{0.1f, 0.2f};  // from side to side; the picture says how high that makes it
  float growth = 1;          // how much larger at the end
  float stretch = 0;         // longer along its way, for each metre a second
  Vector2 spin;              // degrees a second
  Gradient colors;           // over its life

  // Begins anew; what still flies stays. Without an end when it loops.
  void Play();
  void Stop();  // no new ones; those that fly live out their time
  void Clear();
  bool IsPlaying() const;  // new ones come, or old ones still fly
  int32_t Count() const;   // those that fly now
  // All have come, and the object may go where it likes without them.
  bool HasLetGo() const;

  Bounds LocalBounds() const override;
  Bounds WorldBounds() const override;
  void AddQuads(QuadList& quads, const RenderView& view) const override;
  float CloudsSeenFrom(const Vector3& eye) const override;

 protected:
  void Awake() override;
  void OnEnable() override;

 private:
  struct Particle {
    double born;
    float lifetime, size, spin, phase;
    Vector3 position, velocity;
  };
  float Reach() const;  // how far the fastest one gets
  float UsualSize() const { return (size.x + size.y) / 2 * (1 + growth) / 2; }
  float Softness() const;
  void CatchUp() const;
  void Emit(double time, float around) const;
  void EmitBurst(double time) const;
  Vector3 PositionOf(const Particle& particle, float age) const;

  double startedAt_ = 0;
  mutable bool isEmitting_ = false;
  mutable double emittedUntil_ = 0;
  mutable int64_t bursts_ = 0;  // since it began
  mutable double owed_ = 0;     // a part of the next one
  mutable std::vector<Particle> particles_;
  mutable Random random_{1};
};

}  // namespace engine
