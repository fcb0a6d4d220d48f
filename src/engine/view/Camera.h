// An eye in the scene: what it sees fills the screen, a part of it, or a texture (a minimap, the preview of a figure).
//
//   { "name": "Main Camera", "tag": "MainCamera", "position": [0, 2, -6], "Camera": { "fieldOfView": 50 } }
//
// Points on the screen are pixels from its lower left corner.
#pragma once

#include "engine/object/GameObject.h"
#include "engine/view/RenderView.h"

namespace engine {

class Material;
class Texture;

enum class CameraBackground : uint8_t { Sky, Color, Keep };  // Keep: what was drawn there before stays behind it

// Copies pictures from one texture to another, through a material's shader when one is given.
class IImageCopier {
 public:
  virtual ~IImageCopier() = default;
  virtual void Copy(const Texture& source, const Texture& target, const Material* material = nullptr) = 0;
};

// A component beside a camera that post-processes each of its pictures.
class IImageEffect {
 public:
  virtual ~IImageEffect() = default;
  virtual void OnRenderImage(const Texture& source, const Texture& target, IImageCopier& copier) = 0;
};

class Camera : public Described<Camera, Component> {
 public:
  static void Describe(ClassBuilder<Camera>& camera);

  // The first active one tagged MainCamera that draws to the screen, or else the first that does; null without any.
  static Camera* Main();

  float fieldOfView = 60;  // in degrees, from top to bottom
  bool orthographic = false;
  float orthographicSize = 5;  // half of the height it shows
  float nearClipPlane = 0.1f, farClipPlane = 500;
  Rect viewport{0, 0, 1, 1};  // the part of the screen or texture it fills
  int32_t depth = 0;          // smaller ones are drawn earlier
  LayerMask cullingMask{LayerMask::ALL};
  CameraBackground background = CameraBackground::Sky;
  Color backgroundColor = Color::Black();
  bool needsDepthTexture = false;  // its image effects read "_CameraDepthTexture"
  bool showsShadows = true;
  int32_t framesPerPicture = 1;  // above 1: a texture is drawn anew only now and then

  const Texture* TargetTexture() const { return targetTexture; }        // none: the screen
  void SetTargetTexture(Texture* texture) { targetTexture = texture; }  // one that is a target (Texture::MakeTarget)

  // Width by height of what it fills, unless set.
  float Aspect() const;
  void SetAspect(float aspect) { aspect_ = aspect; }

  Rect PixelArea() const;  // of the screen or texture
  Matrix4x4 WorldToCamera() const;
  Matrix4x4 Projection() const;
  RenderView GetRenderView() const;

  // z is the distance along its view; negative behind it.
  Vector3 WorldToScreenPoint(const Vector3& world) const;
  Vector3 ScreenToWorldPoint(const Vector3& screen) const;   // z: how far away along its view
  Vector3 WorldToViewportPoint(const Vector3& world) const;  // x and y 0..1 within the viewport
  Ray ScreenPointToRay(const Vector2& screen) const;         // begins at the near plane

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  Texture* targetTexture = nullptr;
  float aspect_ = 0;
};

}  // namespace engine
