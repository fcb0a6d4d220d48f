// Sheets as assets: a .sheet file names the parts of one picture, each by the upper left corner of its frame.
//
//   { "picture": "art/textures/sprite_hero", "frameWidth": 48, "frameHeight": 48, "pivot": [0.5, 0.125], "pixelsPerUnit": 32,
//     "clips": { "walk": { "framesPerSec": 10 }, "dead": { "loop": false } },
//     "frames": { "walk_left_1": [96, 48], "walk_left_2": [144, 48], "dead_left_1": [624, 48] } }
//
// In art/textures/hero.sheet, "art/textures/hero#walk_left_2" is a Sprite. Frames that are numbered are clips as well:
// "art/textures/hero#walk_left" for a CharacterModel2D, "art/textures/hero#animator_walk_left" for an Animator.
#include "engine/animation/AnimationClip.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/data/Json.h"
#include "engine/object/App.h"
#include "engine/view/Sprite.h"
#include "presentation/models/AnimationClip2D.h"

namespace Kalvora {

using engine::AssetFormat;
using engine::Json;

static float NumberOf(const Json* object, std::string_view member, float otherwise) {
  const Json* number = object ? object->Find(member) : nullptr;
  return number && number->IsNumber() ? static_cast<float>(number->Number()) : otherwise;
}
static Vector2 PairOf(const Json* pair, const Vector2& otherwise) {
  const Json::Array* numbers = pair ? pair->AsArray() : nullptr;
  if (!numbers || numbers->size() != 2) return otherwise;
  return {static_cast<float>((*numbers)[0].Number()), static_cast<float>((*numbers)[1].Number())};
}

// "walk_left" of "walk_left_2"; nothing when it bears no number. Clips begin with 1.
static std::string_view ClipOf(std::string_view frame) {
  const size_t end = frame.find_last_not_of("0123456789");
  return end == std::string_view::npos || end + 1 == frame.size() || frame[end] != '_' ? "" : frame.substr(0, end);
}

static void AddClips(const std::string& name, std::vector<engine::Sprite*> frames, const Json* settings,
                     AssetFormat::Content& content) {
  auto clip = std::make_unique<AnimationClip2D>();
  clip->framesPerSec = NumberOf(settings, "framesPerSec", clip->framesPerSec);
  if (const Json* loop = settings ? settings->Find("loop") : nullptr; loop && loop->AsBool())
    clip->loop = *loop->AsBool();
  auto forAnimator = std::make_unique<engine::AnimationClip>();
  forAnimator->framesPerSecond = clip->framesPerSec;
  forAnimator->loop = clip->loop;
  forAnimator->frames = frames;
  clip->frames = std::move(frames);
  content.parts.emplace_back(name, std::move(clip));
  content.parts.emplace_back(engine::Str("animator_", name), std::move(forAnimator));
}

static AssetFormat::Content ReadSheet(const std::string& file) {
  AssetFormat::Content content;
  engine::Assets& assets = engine::App::Current().assets;
  std::string error;
  const Json sheet = Json::Parse(assets.ReadContent(file).value_or(""), error);
  const Json *picture = sheet.Find("picture"), *frames = sheet.Find("frames");
  if (error.empty() && !(picture && picture->AsText() && frames && frames->AsObject()))
    error = "1: a sheet has a picture and frames";
  else if (error.empty() && engine::Str(*picture->AsText(), ".sheet") == file)  // it would load itself for ever
    error = "1: a sheet has another name than its picture";
  if (!error.empty()) return engine::LogError("Assets", engine::Str(file, ":", error)), std::move(content);

  auto* texture = assets.Load<engine::Texture>(*picture->AsText());
  const Vector2 size{NumberOf(&sheet, "frameWidth", 0), NumberOf(&sheet, "frameHeight", 0)};
  OrderedMap<std::string, std::vector<engine::Sprite*>> clips;
  for (const auto& [name, place] : *frames->AsObject()) {
    auto sprite = std::make_unique<engine::Sprite>();
    const Vector2 corner = PairOf(&place, {});
    sprite->sheet = texture;
    sprite->area = {corner.x, corner.y, size.x, size.y};
    sprite->pivot = PairOf(sheet.Find("pivot"), sprite->pivot);
    sprite->pixelsPerUnit = NumberOf(&sheet, "pixelsPerUnit", sprite->pixelsPerUnit);
    const std::string clip(ClipOf(name));
    if (!clip.empty() && (name.ends_with("_1") || clips.Has(clip))) clips[clip].push_back(sprite.get());
    content.parts.emplace_back(name, std::move(sprite));
  }
  const Json* settings = sheet.Find("clips");
  for (const auto& [name, pictures] : clips)
    AddClips(name, pictures, settings ? settings->Find(name.substr(0, name.find('_'))) : nullptr, content);
  return content;
}

static const AssetFormat sheets(".sheet", ReadSheet);

}  // namespace Kalvora
