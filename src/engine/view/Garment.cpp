#include "engine/view/Garment.h"

#include <algorithm>
#include <unordered_map>

#include "engine/object/App.h"
#include "engine/view/SkinnedMeshRenderer.h"

namespace engine {

static const Register<Garment> registered;

void Garment::Describe(ClassBuilder<Garment>& garment) { garment.Fields<&Garment::hides>(); }

// The nearest object above that has a skinned part of its own: a part that isn't below the garment.
static GameObject* FigureAbove(const GameObject& garment) {
  for (GameObject* at = garment.Parent(); at; at = at->Parent())
    for (const SkinnedMeshRenderer* part : at->GetComponentsInChildren<SkinnedMeshRenderer>(true))
      if (!part->gameObject->IsChildOf(garment)) return at;
  return nullptr;
}

void Garment::OnEnable() {
  GameObject* figure = FigureAbove(*gameObject);
  if (!figure) return;
  Follow(*figure);
  Cover(*figure);
}
void Garment::OnDisable() {
  for (const Ref<SkinnedMeshRenderer>& part : std::exchange(covered_, {}))
    if (part) part->RemoveCover();
}

void Garment::Cover(const GameObject& figure) {
  for (SkinnedMeshRenderer* part : figure.GetComponentsInChildren<SkinnedMeshRenderer>(true))
    if (!part->gameObject->GetComponentInParent<Garment>(true) &&
        std::find(hides.begin(), hides.end(), part->Name()) != hides.end()) {
      part->AddCover();
      covered_.emplace_back(part);
    }
}

// What a part hangs on where it was modelled.
static const SkinnedMeshRenderer* AsModelled(const SkinnedMeshRenderer& part) {
  if (!part.Bones().empty() || !part.GetMesh()) return &part;
  const std::string& path = part.GetMesh()->Path();
  const auto* model = App::Current().assets.Load<GameObject>(path.substr(0, path.find('#')));
  if (model)
    for (const SkinnedMeshRenderer* other : model->GetComponentsInChildren<SkinnedMeshRenderer>(true))
      if (other->GetMesh() == part.GetMesh()) return other;
  return &part;
}

void Garment::Follow(GameObject& figure) {
  std::unordered_map<std::string, GameObject*> bones;
  for (const SkinnedMeshRenderer* part : figure.GetComponentsInChildren<SkinnedMeshRenderer>(true))
    if (!part->gameObject->IsChildOf(*gameObject))
      for (const auto& bone : part->Bones())
        if (bone) bones.try_emplace(bone->name, bone.Get());
  const auto sameBone = [&](const Ref<GameObject>& own) -> Ref<GameObject> {
    const auto found = own ? bones.find(own->name) : bones.end();
    return found == bones.end() ? own : Ref<GameObject>(found->second);
  };
  for (SkinnedMeshRenderer* part : gameObject->GetComponentsInChildren<SkinnedMeshRenderer>(true)) {
    const SkinnedMeshRenderer& modelled = *AsModelled(*part);
    std::vector<Ref<GameObject>> followed;
    for (const auto& bone : modelled.Bones()) followed.push_back(sameBone(bone));
    part->SetBones(std::move(followed), sameBone(modelled.RootBone()));
  }
}

}  // namespace engine
