// Turn, scale and place their object: at once, or again in every frame.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/ui/PointerEvent.h"

namespace Kalvora {

class UIBase;

class AutoRotate : public Described<AutoRotate, Component> {
 public:
  static void Describe(ClassBuilder<AutoRotate>& component);
  Vector3 eulerAngles;  // degrees a second
  void Update() override;

 private:
  Vector3 angles_;
  Quaternion turned_{0, 0, 0, 0};
};

// Faces the camera, as flat as the screen.
class Billboard : public Described<Billboard, Component> {
 public:
  static void Describe(ClassBuilder<Billboard>& component);
  Ref<engine::Camera> targetCamera;  // not set: the main one
  // Nearer or farther away than this, it keeps looking as large as there; 0: it doesn't.
  float nearestFullSize = 0, farthestFullSize = 0;
  float nearer = 0;  // metres from its place towards the camera: what it stands at doesn't cover it
  void Awake() override;
  void OnEnable() override { LateUpdate(); }  // or it would first be seen from behind
  void LateUpdate() override;

 private:
  void KeepSize(const engine::Camera& camera);
  void ComeNearer(const engine::Camera& camera);
  Vector3 fullSize_, place_;
};

// Lies in front of its siblings when it is told to.
class BringToFront : public Described<BringToFront, Component> {
 public:
  static void Describe(ClassBuilder<BringToFront>& component);
  void Bring();
};

// Above panels: the one shown last lies in front of the others. Those with a BringToFront say themselves when.
class LastShownInFront : public Described<LastShownInFront, Component> {
 public:
  void Awake() override;
};

// Beside a panel: of all that name the same group, only one is open. The next one that is shown hides it.
class OneOfGroup : public Described<OneOfGroup, Component> {
 public:
  static void Describe(ClassBuilder<OneOfGroup>& component);
  std::string group;
  void OnEnable() override;
};

// Beside a panel: others open with it, and those that weren't open before close with it.
class BringsAlong : public Described<BringsAlong, Component> {
 public:
  static void Describe(ClassBuilder<BringsAlong>& component);
  std::vector<Ref<UIBase>> panels;
  void Awake() override;

 private:
  void Bring();
  void TakeAway();
  std::vector<Ref<UIBase>> brought_;
};

// Keeps its rotation whatever it hangs on.
class FixRotation : public Described<FixRotation, Component> {
 public:
  static void Describe(ClassBuilder<FixRotation>& component);
  Vector3 eulerAngles;
  void LateUpdate() override;
};

// Has this size in the world, by what lay above it when it woke.
class FixScale : public Described<FixScale, Component> {
 public:
  static void Describe(ClassBuilder<FixScale>& component);
  Vector3 scale;  // an axis of 0 stays as it is
  void Awake() override;
  void LateUpdate() override;

 private:
  Vector3 lossyScale_;
};

// Stands between two objects and looks from the first to the second.
class SetTransformByTwoTransforms : public Described<SetTransformByTwoTransforms, Component> {
 public:
  static void Describe(ClassBuilder<SetTransformByTwoTransforms>& component);
  Ref<GameObject> transform1, transform2;
  Vector3 upVector3 = Vector3::Forward();
  Vector3 rotateAngles;  // more, in degrees
  void Set();
};

// The player turns it with the pointer. It, or something below it, needs a collider.
class RotateCharacter : public Described<RotateCharacter, Component>,
                        public virtual engine::IPointerDown,
                        public virtual engine::IPointerUp {
 public:
  void Start() override;
  void Update() override;
  void OnDisable() override { isRotating_ = false; }
  void OnPointerDown(const engine::PointerEvent& event) override;
  void OnPointerUp(const engine::PointerEvent& event) override;

 private:
  bool isRotating_ = false;
  Vector2 mouseReference_;
  float sensitivity_ = 0;  // degrees a pixel
};

// Marks a pivot for builders of scenes.
class PivotHighlighter : public Described<PivotHighlighter, Component> {
 public:
  static void Describe(ClassBuilder<PivotHighlighter>& component);
  Color color{0, 1, 0, 1};
};

}  // namespace Kalvora
