#include "ui/framework/utils/Placement.h"

#include <map>

#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/view/Camera.h"
#include "ui/framework/UIBase.h"

namespace Kalvora {

static const engine::Register<AutoRotate, Billboard, BringToFront, LastShownInFront, OneOfGroup, BringsAlong,
                              FixRotation, FixScale, SetTransformByTwoTransforms, RotateCharacter, PivotHighlighter>
    registered;

void AutoRotate::Describe(ClassBuilder<AutoRotate>& component) { component.Fields<&AutoRotate::eulerAngles>(); }
void Billboard::Describe(ClassBuilder<Billboard>& component) {
  component.Fields<&Billboard::targetCamera, &Billboard::nearestFullSize, &Billboard::farthestFullSize,
                   &Billboard::nearer>();
}
void BringToFront::Describe(ClassBuilder<BringToFront>& component) { component.Methods<&BringToFront::Bring>(); }
void OneOfGroup::Describe(ClassBuilder<OneOfGroup>& component) { component.Fields<&OneOfGroup::group>(); }
void BringsAlong::Describe(ClassBuilder<BringsAlong>& component) { component.Fields<&BringsAlong::panels>(); }
void FixRotation::Describe(ClassBuilder<FixRotation>& component) { component.Fields<&FixRotation::eulerAngles>(); }
void FixScale::Describe(ClassBuilder<FixScale>& component) { component.Fields<&FixScale::scale>(); }
void SetTransformByTwoTransforms::Describe(ClassBuilder<SetTransformByTwoTransforms>& component) {
  component
      .Fields<&SetTransformByTwoTransforms::transform1, &SetTransformByTwoTransforms::transform2,
              &SetTransformByTwoTransforms::upVector3, &SetTransformByTwoTransforms::rotateAngles>()
      .Methods<&SetTransformByTwoTransforms::Set>();
}
void PivotHighlighter::Describe(ClassBuilder<PivotHighlighter>& component) {
  component.Fields<&PivotHighlighter::color>();
}

// Angles read back from a rotation turn round at 90 degrees of pitch, and a wheel would stop there: it counts on from
// its own.
void AutoRotate::Update() {
  if (transform->Rotation() != turned_) angles_ = transform->EulerAngles();
  const Vector3 next = angles_ + eulerAngles * engine::App::Current().time.deltaTime;
  angles_ = {engine::Repeat(next.x, 360), engine::Repeat(next.y, 360), engine::Repeat(next.z, 360)};
  transform->SetRotation(Quaternion::Euler(angles_));
  turned_ = transform->Rotation();
}

void Billboard::Awake() {
  fullSize_ = transform->LocalScale();
  place_ = transform->LocalPosition();
}
void Billboard::LateUpdate() {
  const engine::Camera* camera = targetCamera ? targetCamera.Get() : engine::Camera::Main();
  if (!camera) return;
  transform->SetRotation(camera->transform->Rotation());
  if (nearer > 0) ComeNearer(*camera);
  if ((nearestFullSize > 0 || farthestFullSize > 0) && !camera->orthographic) KeepSize(*camera);
}
void Billboard::ComeNearer(const engine::Camera& camera) {
  const engine::GameObject* holder = gameObject->Parent();
  const Vector3 place = holder ? holder->transform.TransformPoint(place_) : place_;
  const Vector3 way = camera.transform->Position() - place;
  transform->SetPosition(place + way.Normalized() * std::min(nearer, way.Magnitude() / 2));
}
void Billboard::KeepSize(const engine::Camera& camera) {
  const float depth = Dot(transform->Position() - camera.transform->Position(), camera.transform->Forward());
  if (depth <= 0) return;  // behind the camera
  float seenFrom = std::max(depth, nearestFullSize);
  if (farthestFullSize > 0) seenFrom = std::min(seenFrom, farthestFullSize);
  transform->SetLocalScale(fullSize_ * (depth / seenFrom));
}

void BringToFront::Bring() { gameObject->SetSiblingIndex(INT32_MAX); }

void LastShownInFront::Awake() {
  for (const auto& child : gameObject->Children())
    if (UIBase* panel = child->GetComponent<UIBase>(); panel && !child->GetComponent<BringToFront>())
      panel->moveToLastSiblingOnShow = true;
}

struct OpenPanelOfGroups {
  std::map<std::string, Ref<UIBase>> byGroup;
};
void OneOfGroup::OnEnable() {
  Ref<UIBase>& open = engine::App::Current().Shared<OpenPanelOfGroups>().byGroup[group];
  const Ref<UIBase> shown = gameObject->GetComponent<UIBase>(), other = std::exchange(open, shown);
  if (other && other != shown) other->Hide();
}

void BringsAlong::Awake() {
  UIBase* panel = gameObject->GetComponent<UIBase>();
  if (!panel) return;
  panel->onShow.Add(this, &BringsAlong::Bring);
  panel->onHide.Add(this, &BringsAlong::TakeAway);
}
void BringsAlong::Bring() {
  for (const Ref<UIBase>& panel : panels)
    if (panel && !panel->IsVisible()) {
      panel->Show();
      brought_.push_back(panel);
    }
}
void BringsAlong::TakeAway() {
  for (const Ref<UIBase>& panel : std::exchange(brought_, {}))
    if (panel) panel->Hide();
}

void FixRotation::LateUpdate() { transform->SetRotation(Quaternion::Euler(eulerAngles)); }

void FixScale::Awake() { lossyScale_ = transform->LossyScale(); }
void FixScale::LateUpdate() {
  Vector3 wanted = transform->LocalScale();
  for (size_t axis = 0; axis < 3; ++axis)
    if (scale[axis] != 0 && lossyScale_[axis] != 0) wanted[axis] = scale[axis] / lossyScale_[axis];
  transform->SetLocalScale(wanted);
}

void SetTransformByTwoTransforms::Set() {
  if (!transform1 || !transform2) return;
  const Vector3 from = transform1->transform.Position(), to = transform2->transform.Position();
  transform->SetPose(Lerp(from, to, 0.5f), Quaternion::LookRotation(to - from, upVector3));
  transform->SetLocalRotation(Quaternion::Euler(transform->LocalEulerAngles() + rotateAngles));
}

// ---------------------------------------------------------------- RotateCharacter

void RotateCharacter::Start() {
  engine::LogInfo("RotateCharacter", "Rotate Character Script Started");
  sensitivity_ = 0.5f;
}
void RotateCharacter::OnPointerDown(const engine::PointerEvent& event) {
  if (event.button != 0) return;
  isRotating_ = true;
  mouseReference_ = event.position;
  engine::LogInfo("RotateCharacter", "Mouse Down");
}
void RotateCharacter::OnPointerUp(const engine::PointerEvent& event) {
  if (event.button != 0) return;
  isRotating_ = false;
  engine::LogInfo("RotateCharacter", "Mouse Up");
}
void RotateCharacter::Update() {
  if (!isRotating_) return;
  const Vector2 pointer = engine::Input::Current().PointerPosition(),
                mouseOffset = pointer - std::exchange(mouseReference_, pointer);
  transform->SetRotation(transform->Rotation() *
                         Quaternion::Euler(0, -(mouseOffset.x + mouseOffset.y) * sensitivity_, 0));
}

}  // namespace Kalvora
