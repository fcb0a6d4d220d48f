#include "engine/view/Camera.h"

#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/ui/Interface.h"
#include "engine/view/Texture.h"
#include "engine/view/ViewWorld.h"

namespace engine {

static const Register<Camera> registered;

void Camera::Describe(ClassBuilder<Camera>& camera) {
  camera.Fields<&Camera::fieldOfView, &Camera::orthographic, &Camera::orthographicSize, &Camera::nearClipPlane,
                &Camera::farClipPlane, &Camera::viewport, &Camera::depth, &Camera::cullingMask, &Camera::background,
                &Camera::backgroundColor, &Camera::needsDepthTexture, &Camera::showsShadows, &Camera::framesPerPicture,
                &Camera::targetTexture>();
}

void Camera::OnEnable() {
  ViewWorld::Current().cameras.push_back(this);
  // Windows that stand in the world, and things that can be clicked, lie where the main camera shows them.
  Interface::Current().lookThrough = [](Vector2 point) -> std::optional<Ray> {
    const Camera* camera = Main();
    return camera ? std::optional(camera->ScreenPointToRay(point)) : std::nullopt;
  };
}
void Camera::OnDisable() { std::erase(ViewWorld::Current().cameras, this); }

Camera* Camera::Main() {
  Camera* other = nullptr;
  for (Camera* camera : ViewWorld::Current().cameras) {
    if (camera->targetTexture) continue;
    if (camera->gameObject->tag == "MainCamera") return camera;
    if (!other) other = camera;
  }
  return other;
}

// ---------------------------------------------------------------- what it fills

Rect Camera::PixelArea() const {
  const Input& input = Input::Current();
  const auto width = static_cast<float>(targetTexture ? targetTexture->Width() : input.screenWidth);
  const auto height = static_cast<float>(targetTexture ? targetTexture->Height() : input.screenHeight);
  return {viewport.x * width, viewport.y * height, viewport.width * width, viewport.height * height};
}

float Camera::Aspect() const {
  if (aspect_ > 0) return aspect_;
  const Rect area = PixelArea();
  return area.height > 0 ? area.width / area.height : 1;
}

// ---------------------------------------------------------------- there and back

Matrix4x4 Camera::WorldToCamera() const {
  const Quaternion back = transform->Rotation().Inverse();
  return Matrix4x4::TRS(back * -transform->Position(), back, Vector3::One());
}

Matrix4x4 Camera::Projection() const {
  return orthographic ? Matrix4x4::Orthographic(orthographicSize, Aspect(), nearClipPlane, farClipPlane)
                      : Matrix4x4::Perspective(fieldOfView, Aspect(), nearClipPlane, farClipPlane);
}

RenderView Camera::GetRenderView() const {
  return {Projection() * WorldToCamera(), transform->Position(), transform->Rotation(), cullingMask, !targetTexture};
}

// Half of what it shows at a distance along its view.
static Vector2 HalfSize(const Camera& camera, float distance) {
  const float half =
      camera.orthographic ? camera.orthographicSize : std::tan(camera.fieldOfView * DEG_TO_RAD / 2) * distance;
  return {half * camera.Aspect(), half};
}

Vector3 Camera::WorldToViewportPoint(const Vector3& world) const {
  const Vector3 seen = transform->Rotation().Inverse() * (world - transform->Position());
  const Vector2 half = HalfSize(*this, seen.z);
  const auto part = [](float value, float size) { return size == 0 ? 0.5f : 0.5f + value / (2 * size); };
  return {part(seen.x, half.x), part(seen.y, half.y), seen.z};
}

Vector3 Camera::WorldToScreenPoint(const Vector3& world) const {
  const Vector3 part = WorldToViewportPoint(world);
  const Rect area = PixelArea();
  return {area.x + part.x * area.width, area.y + part.y * area.height, part.z};
}

Vector3 Camera::ScreenToWorldPoint(const Vector3& screen) const {
  const Rect area = PixelArea();
  const Vector2 half = HalfSize(*this, screen.z);
  const auto place = [](float value, float start, float size, float reach) {
    return size == 0 ? 0 : ((value - start) / size * 2 - 1) * reach;
  };
  const Vector3 seen{place(screen.x, area.x, area.width, half.x), place(screen.y, area.y, area.height, half.y),
                     screen.z};
  return transform->Position() + transform->Rotation() * seen;
}

Ray Camera::ScreenPointToRay(const Vector2& screen) const {
  const Vector3 start = ScreenToWorldPoint({screen.x, screen.y, nearClipPlane});
  const Vector3 further = ScreenToWorldPoint({screen.x, screen.y, nearClipPlane + 1});
  return {start, (further - start).Normalized()};
}

}  // namespace engine
