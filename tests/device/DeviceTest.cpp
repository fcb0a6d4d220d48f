// Draws with a software driver, without a screen.
#include "device/Device.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/view/Atmosphere.h"
#include "engine/view/Camera.h"
#include "engine/view/Lamp.h"
#include "engine/view/Light.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/ParticleSystem.h"
#include "engine/view/Quality.h"
#include "engine/view/ReflectionProbe.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "engine/view/SpriteRenderer.h"
#include "engine/view/Texture.h"
#include "presentation/control/settings/ColorGrading.h"
#include "tests/kit/TestApp.h"

using namespace engine;

namespace {

// An App with a hidden window; Shoot returns the picture.
struct Studio {
  explicit Studio(const TestFiles& files = {}) : app(files) {
    Display::Current().resolution = {320, 180};
    device = device::Device::Open(app, device::Screen::Kind::Hidden);
  }
  const Texture& Shoot() {
    device->TakeEvents();
    app.Frame();
    const auto path = app.assets.Folder() / "shot.png";
    EXPECT_TRUE(device->SavePicture(path));
    device->Present();
    EXPECT_TRUE(picture.SetFile(ReadFile(path).value_or("")));
    return picture;
  }

  // Adds a flat square that faces up.
  MeshRenderer& AddSquare(float size, Vector3 position, Color color) {
    ModelMesh shape{.positions = {{-size, 0, -size}, {-size, 0, size}, {size, 0, size}, {size, 0, -size}},
                    .texCoords = {{0, 2}, {0, 0}, {2, 0}, {2, 2}},  // a picture is seen twice each way
                    .colors = std::vector<Color>(4, color),
                    .indices = {0, 1, 2, 0, 2, 3}};
    Mesh& mesh = app.assets.Create<Mesh>("Square");
    mesh.SetShape(std::move(shape));
    auto& renderer = CreateObject("Square").AddComponent<MeshRenderer>();
    renderer.SetMesh(&mesh);
    renderer.transform->SetPosition(position);
    return renderer;
  }

  TestApp app;
  std::unique_ptr<device::Device> device;
  Texture picture;
};

// The average colour of a few pixels around a point, from 0 to 255.
Vector3 ColorAt(const Texture& picture, Vector2 part) {
  const int x = RoundToInt(part.x * 320), y = RoundToInt(part.y * 180);
  Vector3 sum;
  for (int row = y - 1; row <= y + 1; ++row)
    for (int column = x - 1; column <= x + 1; ++column) {
      const uint8_t* pixel = &picture.Pixels()[static_cast<size_t>(row * 320 + column) * 4];
      sum += Vector3{static_cast<float>(pixel[0]), static_cast<float>(pixel[1]), static_cast<float>(pixel[2])};
    }
  return sum / 9;
}

// An image effect that applies a material's shader.
class Filter : public Described<Filter, Component>, public IImageEffect {
 public:
  void OnRenderImage(const Texture& source, const Texture& target, IImageCopier& copier) override {
    copier.Copy(source, target, material);
  }
  Material* material = nullptr;
};

}  // namespace

TEST(DeviceTest, DrawsIntoAPictureWithoutAScreen) {
  Studio studio;
  ASSERT_TRUE(studio.device) << "OpenGL ES 3 is missing";
  EXPECT_TRUE(studio.app.hasGraphicsDevice);
  const Texture& picture = studio.Shoot();
  EXPECT_EQ(picture.Width(), 320);
  EXPECT_EQ(picture.Height(), 180);
  EXPECT_EQ(Input::Current().screenWidth, 320);
}

// A white floor in the sun, with a red roof above a part of it.
TEST(DeviceTest, ShowsShapesWhereTheyAreInTheLightThatFallsOnThem) {
  Studio studio;
  ASSERT_TRUE(studio.device) << "OpenGL ES 3 is missing";
  studio.AddSquare(6, {}, Color::White());
  MeshRenderer& square = studio.AddSquare(1, {0, 2, 0}, {1, 0, 0, 1});
  auto& sun = CreateObject("Sun").AddComponent<Light>();
  sun.transform->SetRotation(Quaternion::Euler(60, 90, 0));  // the shadow falls to the right
  auto& camera = CreateObject("Camera").AddComponent<Camera>();
  camera.transform->SetPose({0, 10, 0}, Quaternion::Euler(90, 0, 0));
  Atmosphere::Current().fogDistance = 0;

  for (const int samples : {0, 4}) {
    Quality::Current().multisampling = samples;
    const Texture& picture = studio.Shoot();
    const Vector3 roof = ColorAt(picture, {0.5f, 0.5f}), floor = ColorAt(picture, {0.35f, 0.5f}),
                  shade = ColorAt(picture, {0.59f, 0.5f});
    EXPECT_GT(roof.x, 180);
    EXPECT_LT(roof.y, 10);
    EXPECT_GT(floor.y, 220);
    EXPECT_LT(shade.y, floor.y * 0.8f) << "the roof throws a shadow";
    EXPECT_GT(shade.y, 60) << "which isn't black";
  }

  auto& glow = studio.app.assets.Create<Material>("Glow");
  glow.blend = MaterialBlend::Additive;
  square.SetMaterials({&glow});
  Atmosphere::Current().fogDistance = 4;
  const Texture& picture = studio.Shoot();
  EXPECT_NEAR(ColorAt(picture, {0.5f, 0.5f}).x, ColorAt(picture, {0.35f, 0.5f}).x, 6) << "a glow is lost in thick haze";
}

TEST(DeviceTest, ShowsPicturesUprightAndRepeatsThem) {
  Studio studio;
  ASSERT_TRUE(studio.device) << "OpenGL ES 3 is missing";
  auto& picture = studio.app.assets.Create<Texture>("Tiles");
  picture.SetPixels(2, 2, {255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 0, 0, 0, 255});  // red, green; blue, black
  auto& material = studio.app.assets.Create<Material>("Tiles");
  material.texture = &picture;
  studio.AddSquare(4, {}, Color::White()).SetMaterials({&material});
  CreateObject("Sun").AddComponent<Light>().transform->SetRotation(Quaternion::Euler(90, 0, 0));
  auto& camera = CreateObject("Camera").AddComponent<Camera>();
  camera.transform->SetPose({0, 10, 0}, Quaternion::Euler(90, 0, 0));
  studio.Shoot();
  std::string seen;
  for (const float z : {3.0f, 1.0f, -1.0f, -3.0f})
    for (const float x : {-3.0f, -1.0f, 1.0f, 3.0f}) {
      const Vector3 place = camera.WorldToScreenPoint({x, 0, z});
      const Vector3 color = ColorAt(studio.picture, {place.x / 320, 1 - place.y / 180});
      seen += color.x > 100 ? 'r' : color.y > 100 ? 'g' : color.z > 100 ? 'b' : '-';
    }
  EXPECT_EQ(seen, "rgrgb-b-rgrgb-b-");
}

// Players can tell their driver to smooth the windows of all programs. The green square lies north of the red one.
TEST(DeviceTest, TheWorldIsSeenInAWindowThatTheDriverSmooths) {
  for (const int samples : {0, 4}) {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_VIDEO), 0);
    SDL_GL_SetAttribute(SDL_GL_MULTISAMPLEBUFFERS, samples > 0);
    SDL_GL_SetAttribute(SDL_GL_MULTISAMPLESAMPLES, samples);
    Studio studio;
    SDL_QuitSubSystem(SDL_INIT_VIDEO);  // the window keeps it
    ASSERT_TRUE(studio.device) << "OpenGL ES 3 is missing";
    studio.AddSquare(1, {0, 0, 2}, {0, 1, 0, 1});
    studio.AddSquare(1, {0, 0, -2}, {1, 0, 0, 1});
    CreateObject("Camera").AddComponent<Camera>().transform->SetPose({0, 10, 0}, Quaternion::Euler(90, 0, 0));
    const Texture& picture = studio.Shoot();
    const Vector3 north = ColorAt(picture, {0.5f, 0.33f}), south = ColorAt(picture, {0.5f, 0.67f});
    EXPECT_GT(north.y, north.x + 50) << samples;
    EXPECT_GT(south.x, south.y + 50) << samples;
  }
}

// A red square above a blue one, which are one thing, and a name in green below both.
TEST(DeviceTest, OneSeesThroughWhatFadesButNotItsFarSide) {
  Studio studio;
  ASSERT_TRUE(studio.device) << "OpenGL ES 3 is missing";
  studio.AddSquare(6, {}, Color::White());
  const auto visibility = std::make_shared<float>(1.0f);
  MeshRenderer &red = studio.AddSquare(1, {0, 4, 0}, {1, 0, 0, 1}),
               &blue = studio.AddSquare(1, {0, 2, 0}, {0, 0, 1, 1});
  red.visibility = blue.visibility = visibility;
  auto& name = CreateObject("Name").AddComponent<SpriteRenderer>();
  auto& white = studio.app.assets.Create<Sprite>("White");
  white.SetPixels(1, 1, {255, 255, 255, 255});
  name.SetSprite(&white);
  name.color = {0, 1, 0, 1};
  name.transform->SetPose({0.4f, 1, 0}, Quaternion::Euler(90, 0, 0));
  name.transform->SetLocalScale({40, 40, 1});
  auto& camera = CreateObject("Camera").AddComponent<Camera>();
  camera.transform->SetPose({0, 10, 0}, Quaternion::Euler(90, 0, 0));
  Atmosphere::Current().fogDistance = 0;

  for (const float part : {1.0f, 0.2f, 0.0f}) {
    *visibility = part;
    const Texture& picture = studio.Shoot();
    const Vector3 floor = ColorAt(picture, {0.35f, 0.5f}), seen = ColorAt(picture, {0.46f, 0.5f}),
                  green = ColorAt(picture, {0.522f, 0.5f});
    EXPECT_NEAR(seen.y, floor.y * (1 - part), 6) << part;
    EXPECT_NEAR(seen.z, floor.z * (1 - part), 6) << part << ": nothing blue shines through the red";
    EXPECT_NEAR(green.y, 255 * (1 - part), 6) << part;
  }

  auto& glass = studio.app.assets.Create<Material>("Glass");
  glass.blend = MaterialBlend::Alpha;
  glass.color.a = 0.2f;
  red.SetMaterials({&glass});
  blue.SetMaterials({&glass});
  *visibility = 1;
  const float whole = ColorAt(studio.Shoot(), {0.46f, 0.5f}).y;
  *visibility = 0.99f;
  EXPECT_NEAR(ColorAt(studio.Shoot(), {0.46f, 0.5f}).y, whole, 6) << "glass doesn't turn solid when it begins to fade";

  blue.SetMaterials({});
  *visibility = 1;
  const float pane = ColorAt(studio.Shoot(), {0.46f, 0.5f}).x;
  *visibility = 0.99f;
  EXPECT_NEAR(ColorAt(studio.Shoot(), {0.46f, 0.5f}).x, pane, 6)
      << "nor does it vanish before a wall of the same house";
}

TEST(DeviceTest, LampsLightTheNightAndAreLostInTheSun) {
  Studio studio;
  ASSERT_TRUE(studio.device) << "OpenGL ES 3 is missing";
  // Two grey squares; one is below a lamp.
  for (const float x : {-4.0f, 4.0f}) studio.AddSquare(1, {x, 0, 0}, {0.5f, 0.5f, 0.5f, 1});
  auto& sun = CreateObject("Sun").AddComponent<Light>();
  sun.intensity = 1.4f;
  auto& lamp = CreateObject("Lamp").AddComponent<Lamp>();
  lamp.transform->SetPosition({-4, 2, 0});
  lamp.range = 6, lamp.intensity = 2;
  CreateObject("Camera").AddComponent<Camera>().transform->SetPose({0, 10, 0}, Quaternion::Euler(90, 0, 0));
  Atmosphere& air = Atmosphere::Current();
  air.fogDistance = 0, air.ambient = {0.2f, 0.2f, 0.2f, 1};

  struct Case {
    const char* what;
    float sun;
    bool isLit;
    float least, most;  // how many times brighter it is there
  };
  for (const ShadowQuality shadows : {ShadowQuality::Off, ShadowQuality::Soft})
    for (const auto& [what, height, isLit, least, most] :
         {Case{"by night", -60, true, 1.5f, 4}, Case{"put out", -60, false, 0.97f, 1.03f},
          Case{"by day", 60, true, 0.97f, 1.03f}}) {
      Quality::Current().shadows = shadows;
      sun.transform->SetRotation(Quaternion::Euler(height, 0, 0));
      lamp.isLit = isLit;
      const Texture& picture = studio.Shoot();
      const Vector3 under = ColorAt(picture, {0.27f, 0.5f}), away = ColorAt(picture, {0.73f, 0.5f});
      EXPECT_GT(away.y, 20) << what << ": nobody is blind in the moonlight";
      EXPECT_GT(under.x / away.x, least) << what;
      EXPECT_LT(under.x / away.x, most) << what;
    }
}

// A second camera draws over the picture of the first, as for the player's own hands.
TEST(DeviceTest, ACameraCanDrawOverThePictureOfAnother) {
  Studio studio;
  ASSERT_TRUE(studio.device) << "OpenGL ES 3 is missing";
  studio.AddSquare(6, {}, {0, 1, 0, 1});
  studio.AddSquare(1, {100, 0, 0}, {1, 0, 0, 1});
  const auto addCamera = [](float x) -> Camera& {
    auto& camera = CreateObject("Camera").AddComponent<Camera>();
    camera.transform->SetPose({x, 10, 0}, Quaternion::Euler(90, 0, 0));
    return camera;
  };
  addCamera(0);
  Camera& over = addCamera(100);
  over.background = CameraBackground::Keep;
  over.depth = 1;
  for (const int samples : {0, 4}) {
    Quality::Current().multisampling = samples;
    const Texture& picture = studio.Shoot();
    const Vector3 middle = ColorAt(picture, {0.5f, 0.5f}), beside = ColorAt(picture, {0.35f, 0.5f});
    EXPECT_GT(middle.x, middle.y * 2) << samples;
    EXPECT_GT(beside.y, beside.x * 2) << samples;
  }
}

// A camera draws into a texture that a window shows, the right way up, and an image effect changes the final picture.
TEST(DeviceTest, CamerasDrawIntoTexturesAndEffectsChangePictures) {
  Studio studio;
  ASSERT_TRUE(studio.device) << "OpenGL ES 3 is missing";
  ReplaceFile(
      studio.app.assets.Folder() / "Negative.frag",
      "in vec2 texCoord; out vec4 result; uniform sampler2D mainTexture; uniform float _Most;"
      "uniform sampler2D _CameraDepthTexture; void main() { float far = texture(_CameraDepthTexture, texCoord).r;"
      "result = vec4((_Most - texture(mainTexture, texCoord).rgb) * far, 1); }");
  Quality::Current().multisampling = 0;
  // The map's camera sees a red square above a green one. The screen shows its picture on a sprite.
  const auto addSquare = [&](Vector3 position, Color color) {
    auto& sprite = CreateObject("Square").AddComponent<SpriteRenderer>();
    auto& white = studio.app.assets.Create<Sprite>("White");
    white.SetPixels(1, 1, {255, 255, 255, 255});
    white.pixelsPerUnit = 0.5f;
    sprite.SetSprite(&white);
    sprite.color = color;
    sprite.transform->SetPosition(position);
  };
  addSquare({100, 1, 5}, {1, 0, 0, 1});
  addSquare({100, -1, 5}, {0, 1, 0, 1});
  auto& map = studio.app.assets.Create<Sprite>("Map");
  map.MakeTarget(64, 64);
  map.pixelsPerUnit = 16;
  auto& mapCamera = CreateObject("MapCamera").AddComponent<Camera>();
  mapCamera.orthographic = true;
  mapCamera.orthographicSize = 2;
  mapCamera.SetTargetTexture(&map);
  mapCamera.transform->SetPosition({100, 0, 0});
  auto& shown = CreateObject("Shown").AddComponent<SpriteRenderer>();
  shown.SetSprite(&map);
  shown.transform->SetPosition({0, 0, 5});
  auto& camera = CreateObject("Camera").AddComponent<Camera>();
  camera.orthographic = true;
  camera.orthographicSize = 2;

  Vector3 upper = ColorAt(studio.Shoot(), {0.5f, 0.25f}), lower = ColorAt(studio.picture, {0.5f, 0.75f});
  EXPECT_GT(upper.x, 250);
  EXPECT_LT(upper.y, 5);
  EXPECT_GT(lower.y, 250);
  auto& negative = studio.app.assets.Create<Material>("Negative");
  negative.shader = "Negative";
  negative.SetFloat("_Most", 1);
  camera.gameObject->AddComponent<Filter>().material = &negative;
  camera.needsDepthTexture = true;
  upper = ColorAt(studio.Shoot(), {0.5f, 0.25f});
  EXPECT_LT(upper.x, 5);
  EXPECT_GT(upper.y, 250) << "cyan is the negative of red, and still above";
}

// Two white particles in front of a black wall: the left one touches it, the right one is far from it.
TEST(DeviceTest, SoftParticlesFadeWhereTheyMeetSolidThings) {
  Studio studio;
  ASSERT_TRUE(studio.device) << "OpenGL ES 3 is missing";
  studio.AddSquare(6, {0, 0, 10}, Color::Black()).transform->SetRotation(Quaternion::Euler(-90, 0, 0));
  for (const Vector3 place : {Vector3{-1, 0, 9.95f}, Vector3{0.7f, 0, 7}}) {
    GameObject& puff = CreateObject("Puff");
    puff.SetActive(false);
    auto& particles = puff.AddComponent<ParticleSystem>();
    particles.burst = 1;
    particles.rate = 0;
    particles.speed = {};
    particles.lifetime = {100, 100};
    particles.size = {1, 1};
    puff.transform.SetPosition(place);
    puff.SetActive(true);
  }
  auto& camera = CreateObject("Camera").AddComponent<Camera>();
  camera.fieldOfView = 30;
  camera.orthographicSize = 2;
  studio.Shoot();  // the first picture has no soft particles

  for (const bool orthographic : {false, true})
    for (const int samples : {0, 4}) {
      camera.orthographic = orthographic;
      Quality::Current().multisampling = samples;
      const auto at = [&](float x) {
        const Vector3 seen = camera.WorldToViewportPoint({x, 0, x < 0 ? 9.95f : 7});
        return ColorAt(studio.Shoot(), {seen.x, 1 - seen.y}).x;
      };
      Quality::Current().softParticles = false;
      EXPECT_GT(at(-1), 250);
      EXPECT_GT(at(0.7f), 250);
      Quality::Current().softParticles = true;
      EXPECT_LT(at(-1), 25);
      EXPECT_GT(at(0.7f), 250);
    }
}

// A probe with one bright square on each side, all a little off centre, and a mirror far away that shows one direction.
TEST(DeviceTest, ShinyThingsMirrorWhatSurroundsTheProbe) {
  Studio studio;
  ASSERT_TRUE(studio.device) << "OpenGL ES 3 is missing";
  const auto paint = [&](MeshRenderer& renderer) -> Material& {
    auto& material = studio.app.assets.Create<Material>("Paint");
    material.doubleSided = true;
    renderer.SetMaterials({&material});
    return material;
  };
  struct Thing {
    Vector3 way;
    Color color;
    Material* paint = nullptr;
  };
  std::vector<Thing> things{{{1, 0.3f, 0.5f}, {1, 0, 0, 1}}, {{-1, 0.3f, 0.5f}, {0, 1, 0, 1}},
                            {{0.3f, 1, 0.5f}, {0, 0, 1, 1}}, {{0.3f, -1, 0.5f}, {1, 1, 0, 1}},
                            {{0.3f, 0.5f, 1}, {0, 1, 1, 1}}, {{0.3f, 0.5f, -1}, {1, 0, 1, 1}}};
  for (Thing& thing : things) {
    MeshRenderer& square = studio.AddSquare(0.8f, thing.way * 5, Color::Black());
    square.transform->SetRotation(Quaternion::FromToRotation(Vector3::Up(), thing.way));
    thing.paint = &paint(square);
    thing.paint->emission = thing.color;
  }
  ReplaceFile(studio.app.assets.Folder() / "Mirror.frag",
              "uniform vec3 _Way; void main() { result = vec4(Reflection(normalize(_Way), 0.), 1); }");
  Material& mirror = paint(studio.AddSquare(9, {0, 0, 900}, Color::White()));
  mirror.shader = "Mirror";
  auto& camera = CreateObject("Camera").AddComponent<Camera>();
  camera.transform->SetPose({0, 5, 900}, Quaternion::Euler(90, 0, 0));
  Atmosphere::Current().fogDistance = 0;
  Quality::Current().reflectionProbes = false;

  const auto seen = [&](const Thing& thing) {
    mirror.SetVector("_Way", {thing.way.x, thing.way.y, thing.way.z});
    return ColorAt(studio.Shoot(), {0.5f, 0.5f}) / 255;
  };
  const auto shootAll = [&] {
    for (int i = 0; i < 8; ++i) studio.Shoot();
  };
  shootAll();
  EXPECT_LT(seen(things[0]).x, 0.5f) << "without a probe there is only sky";

  CreateObject("Probe").AddComponent<ReflectionProbe>().range = 10000;
  shootAll();
  for (const Thing& thing : things) {
    const Vector3 wanted{thing.color.r, thing.color.g, thing.color.b};
    EXPECT_LT(Distance(seen(thing), wanted), 0.05f) << thing.way.x << " " << thing.way.y << " " << thing.way.z;
  }

  things[0].paint->emission = Color::White();
  shootAll();
  EXPECT_LT(seen(things[0]).z, 0.05f) << "drawn once";
  Quality::Current().reflectionProbes = true;
  shootAll();
  EXPECT_GT(seen(things[0]).z, 0.95f) << "drawn again and again";
}

TEST(DeviceTest, WhatThePlayerDoesInTheWindowReachesTheGame) {
  Studio studio;
  ASSERT_TRUE(studio.device) << "OpenGL ES 3 is missing";
  const Input& input = Input::Current();
  const auto push = [](SDL_Event event) { SDL_PushEvent(&event); };
  const auto key = [&](uint32_t type, SDL_Scancode place) {
    push({.key = {.type = type, .keysym = {.scancode = place}}});
  };
  studio.Shoot();
  key(SDL_KEYDOWN, SDL_SCANCODE_SPACE);
  key(SDL_KEYDOWN, SDL_SCANCODE_Q);
  key(SDL_KEYDOWN, SDL_SCANCODE_1);
  push({.motion = {.type = SDL_MOUSEMOTION, .x = 100, .y = 30, .xrel = 4, .yrel = 3}});
  push({.button = {.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_RIGHT}});
  push({.wheel = {.type = SDL_MOUSEWHEEL, .y = 2, .preciseY = 2}});
  push({.tfinger = {.type = SDL_FINGERDOWN, .fingerId = 7, .x = 0.5f, .y = 0.25f}});
  // Debian 14's SDL 2 is a layer on SDL 3 and crashes when a program pushes a text. Such layers count from 50 on.
  SDL_version sdl;
  SDL_GetVersion(&sdl);
  const bool takesTexts = sdl.patch < 50;
  const std::string sentence = "あしたのあさはやくいちばへいきます";  // in an input method, before it is entered
  if (takesTexts) {
    push({.editExt = {.type = SDL_TEXTEDITING_EXT, .text = SDL_strdup(sentence.c_str())}});
    push({.text = {.type = SDL_TEXTINPUT, .text = "é"}});
  }
  studio.Shoot();
  EXPECT_TRUE(input.IsPressed(KeyCode::Space));
  EXPECT_TRUE(input.IsPressed(KeyCode::Q));
  EXPECT_TRUE(input.IsPressed(KeyCode::Alpha1));
  EXPECT_TRUE(input.IsPressed(KeyCode::Mouse1));
  EXPECT_EQ(input.Wheel().y, 2);
  ASSERT_EQ(input.Touches().size(), 1u);
  EXPECT_EQ(input.Touches()[0].position, Vector2(160, 135)) << "from the lower left corner";
  if (takesTexts) {
    EXPECT_EQ(std::get<TextComposed>(*std::prev(input.Events().end(), 2)).text, sentence);
    EXPECT_EQ(std::get<TextTyped>(input.Events().back()).text, "é");
  }
  key(SDL_KEYDOWN, SDL_SCANCODE_ESCAPE);
  EXPECT_FALSE(SDL_IsTextInputActive()) << "an input method would keep the next key for itself";
  studio.Shoot();
  key(SDL_KEYDOWN, SDL_SCANCODE_RETURN);
  EXPECT_TRUE(SDL_IsTextInputActive()) << "what comes right behind it may be a text";
  studio.Shoot();
  key(SDL_KEYUP, SDL_SCANCODE_SPACE);
  push({.type = SDL_QUIT});
  studio.Shoot();
  EXPECT_FALSE(SDL_IsTextInputActive()) << "but nobody writes";
  EXPECT_TRUE(input.IsReleased(KeyCode::Space));
  EXPECT_TRUE(studio.app.IsQuitting());
}

TEST(DeviceTest, ColorGradingLeavesAPictureAloneUntilItIsAskedToChangeIt) {
  const LogCapture log;
  Studio studio;
  ASSERT_TRUE(studio.device) << "OpenGL ES 3 is missing";
  const auto source = ReadFile(KALVORA_SOURCE_DIR "/assets/shaders/ColorGrading.frag");
  ReplaceFile(studio.app.assets.Folder() / "ColorGrading.frag", source.value_or(""));
  auto& camera = CreateObject("Camera").AddComponent<Camera>();
  camera.background = CameraBackground::Color;
  camera.backgroundColor = {0.8f, 0.4f, 0.2f, 1};
  auto& grading = camera.gameObject->AddComponent<Kalvora::ColorGrading>();
  grading.material = &studio.app.assets.Create<Material>("Grading");
  grading.material->shader = "ColorGrading";
  Vector3 color = ColorAt(studio.Shoot(), {0.5f, 0.5f});
  EXPECT_NEAR(color.x, 204, 2);
  EXPECT_NEAR(color.z, 51, 2);
  grading.Saturation = -1;
  grading.Blur = grading.Sharpness = 0.5f;
  grading.Vignette = 1;
  color = ColorAt(studio.Shoot(), {0.5f, 0.5f});
  EXPECT_NEAR(color.x, color.z, 2) << "grey";
  EXPECT_LT(ColorAt(studio.picture, {0.05f, 0.05f}).x, color.x / 2) << "with dark corners";
  EXPECT_TRUE(log.Lines().empty()) << log.Lines()[0];
}
