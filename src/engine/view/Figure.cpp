#include "engine/view/Figure.h"

#include <algorithm>
#include <cstring>
#include <unordered_map>

#include "engine/object/App.h"
#include "engine/view/ViewWorld.h"

namespace engine {

// By their first bone.
struct Figures {
  std::unordered_multimap<const GameObject*, Figure*> byBone;
};
static const GameObject* FirstBone(const std::vector<Ref<GameObject>>& bones) {
  return bones.empty() ? nullptr : bones[0].Get();
}

std::shared_ptr<Figure> Figure::Of(const SkinnedMeshRenderer& renderer) {
  auto& known = App::Current().Shared<Figures>().byBone;
  const GameObject* first = FirstBone(renderer.bones);
  for (auto [at, end] = known.equal_range(first); at != end; ++at)
    if (at->second->Fits(renderer)) return at->second->renderers_[0]->figure_;
  auto made = std::make_shared<Figure>();
  made->bones_ = renderer.bones;
  made->firstBone_ = first;
  if (renderer.mesh) {
    made->inverseBind_ = &renderer.mesh->InverseBind();
    for (const Matrix4x4& bind : *made->inverseBind_) made->binds_.push_back(BoneMatrix::From(bind));
  }
  known.emplace(first, made.get());
  return made;
}

bool Figure::Fits(const SkinnedMeshRenderer& renderer) const {
  return !renderers_.empty() && renderer.mesh && inverseBind_ == &renderer.mesh->InverseBind() &&
         bones_ == renderer.bones;
}

Figure::~Figure() {
  auto& known = App::Current().Shared<Figures>().byBone;
  for (auto [at, end] = known.equal_range(firstBone_); at != end; ++at)
    if (at->second == this) {
      known.erase(at);
      return;
    }
}

void Figure::Add(SkinnedMeshRenderer& renderer) {
  if (renderers_.empty()) ViewWorld::Current().Join(*this);
  renderers_.push_back(&renderer);
  changed_ = true;
}

void Figure::Remove(SkinnedMeshRenderer& renderer) {
  std::erase(renderers_, &renderer);
  if (renderers_.empty()) ViewWorld::Current().Leave(*this);
  changed_ = true;
}

// ---------------------------------------------------------------- each frame

// Where a shape stands by its root bone.
static Matrix4x4 RootBind(const SkinnedMeshRenderer& renderer) {
  const auto& bones = renderer.Bones();
  const auto root = std::find(bones.begin(), bones.end(), renderer.RootBone());
  const auto index = static_cast<size_t>(root - bones.begin());
  const auto& binds = renderer.GetMesh()->InverseBind();
  return index < binds.size() ? binds[index] : Matrix4x4{};
}

Bounds Figure::WorldBounds(const SkinnedMeshRenderer& renderer) {
  if (!renderer.mesh) return {renderer.transform->Position(), {}};
  const GameObject* root = renderer.rootBone ? renderer.rootBone.Get() : renderer.gameObject;
  return Transformed(renderer.mesh->LocalBounds(), root->transform.LocalToWorld() * RootBind(renderer));
}

void Figure::Prepare() {
  if (std::exchange(changed_, false)) Dress();
  layer = renderers_[0]->gameObject->layer;
  castsShadows = renderers_[0]->castsShadows;
  visibility = renderers_[0]->visibility.get();
  object = renderers_[0]->gameObject;
  const class Transform& root = root_ ? root_->transform : *renderers_[0]->transform;
  const Vector3& scale = root.LossyScale();
  const float size = reach_ * std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
  bounds = {root.TransformPoint(center_), {size, size, size}};
}

void Figure::Dress() {
  std::vector<DressedPiece> pieces;
  Bounds around;
  for (const SkinnedMeshRenderer* renderer : renderers_) {
    if (!renderer->IsShown() || !renderer->mesh) continue;
    if (pieces.empty()) around = renderer->mesh->LocalBounds();
    else around.Encapsulate(renderer->mesh->LocalBounds());
    AddPieces(pieces, *renderer, renderer->mesh);
  }
  looks = LooksOf(std::move(pieces));
  if (looks.empty()) return;
  root_ = renderers_[0]->rootBone;
  center_ = RootBind(*renderers_[0]).MultiplyPoint3x4(around.center);
  // Arms are stretched out and bodies fall over: whichever way it lies, it stays inside.
  reach_ = std::max({around.size.x, around.size.y, around.size.z}) * 1.5f;
}

using Row = float __attribute__((vector_size(16)));
static Row RowOf(const BoneMatrix& matrix, size_t row) {
  Row values;
  std::memcpy(&values, matrix.rows[row], sizeof values);
  return values;
}

// Where the object is, after what the bone was bound with.
static BoneMatrix PlaceBone(const class Transform& bone, const BoneMatrix& bind) {
  const Vector3& at = bone.Position();
  const Vector3& scale = bone.LossyScale();
  const Quaternion& q = bone.Rotation();
  const float turn[3][3] = {
      {1 - 2 * (q.y * q.y + q.z * q.z), 2 * (q.x * q.y - q.w * q.z), 2 * (q.x * q.z + q.w * q.y)},
      {2 * (q.x * q.y + q.w * q.z), 1 - 2 * (q.x * q.x + q.z * q.z), 2 * (q.y * q.z - q.w * q.x)},
      {2 * (q.x * q.z - q.w * q.y), 2 * (q.y * q.z + q.w * q.x), 1 - 2 * (q.x * q.x + q.y * q.y)}};
  const Row x = RowOf(bind, 0) * scale.x, y = RowOf(bind, 1) * scale.y, z = RowOf(bind, 2) * scale.z;
  BoneMatrix placed;
  for (size_t row = 0; row < 3; ++row) {
    const Row sum = x * turn[row][0] + y * turn[row][1] + z * turn[row][2] + Row{0, 0, 0, at[row]};
    std::memcpy(placed.rows[row], &sum, sizeof sum);
  }
  return placed;
}

void Figure::AddBones(std::vector<BoneMatrix>& bones) const {
  for (size_t i = 0; i < binds_.size(); ++i) {
    const GameObject* bone = i < bones_.size() ? bones_[i].Get() : nullptr;
    if (!bone) bone = renderers_[0]->gameObject;  // one that is gone leaves its part with the figure
    bones.push_back(PlaceBone(bone->transform, binds_[i]));
  }
}

}  // namespace engine
