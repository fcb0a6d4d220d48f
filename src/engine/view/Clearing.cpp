#include "engine/view/Clearing.h"

#include "engine/object/App.h"

namespace engine {

static const Register<Clearing> registered;

struct Clearings {
  std::vector<Clearing*> all;
  uint32_t changes = 0;
};
static Clearings& Known() { return App::Current().Shared<Clearings>(); }

void Clearing::OnEnable() {
  place_ = Known().all.size();
  Known().all.push_back(this);
  ++Known().changes;
}
void Clearing::OnDisable() {
  std::vector<Clearing*>& all = Known().all;
  all.back()->place_ = place_;
  all[place_] = all.back();
  all.pop_back();
  ++Known().changes;
}
void Clearing::OnTransformMoved() { ++Known().changes; }

uint32_t Clearing::Changes() { return Known().changes; }

void Clearing::HidePlants(std::vector<BoneMatrix>& plants, const Bounds& around) {
  for (const Clearing* clearing : Known().all) {
    const Vector3& at = clearing->transform->Position();
    const float reach = clearing->center.Magnitude() + clearing->size.Magnitude() / 2;
    if (Distance(at, around.ClosestPoint(at)) < reach) clearing->HidePlants(plants, at, reach);
  }
}

void Clearing::HidePlants(std::vector<BoneMatrix>& plants, const Vector3& at, float reach) const {
  for (BoneMatrix& plant : plants) {
    const Vector3 root{plant.rows[0][3], plant.rows[1][3], plant.rows[2][3]};
    if ((root - at).SqrMagnitude() > reach * reach) continue;
    if (!Bounds{center, size}.Contains(transform->InverseTransformPoint(root))) continue;
    for (auto& row : plant.rows) row[0] = row[1] = row[2] = 0;  // shrunk to nothing
  }
}

}  // namespace engine
