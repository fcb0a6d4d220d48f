#include "engine/animation/ClipPlayer.h"

namespace engine {

static const Register<ClipPlayer> registered;

void PlayerClip::Describe(ClassBuilder<PlayerClip>& clip) {
  clip.Fields<&PlayerClip::name, &PlayerClip::clip, &PlayerClip::speed>();
}
void ClipPlayer::Describe(ClassBuilder<ClipPlayer>& player) {
  player.Fields<&ClipPlayer::clips, &ClipPlayer::playFirst, &ClipPlayer::wrapMode>().Methods<&ClipPlayer::Play>();
}

void ClipPlayer::Awake() {
  if (playing_.empty() && !playFirst.empty()) CrossFade(playFirst, 0);
}

const PlayerClip* ClipPlayer::Find(std::string_view name) const {
  for (const PlayerClip& known : clips)
    if (known.name == name) return &known;
  return nullptr;
}
AnimationClip* ClipPlayer::Clip(std::string_view name) const {
  const PlayerClip* known = Find(name);
  return known ? known->clip : nullptr;
}
float ClipPlayer::Speed(std::string_view name) const {
  const PlayerClip* known = Find(name);
  return known ? known->speed : 1;
}
void ClipPlayer::SetSpeed(std::string_view name, float clipSpeed) {
  for (PlayerClip& known : clips)
    if (known.name == name) known.speed = clipSpeed;
}

void ClipPlayer::AddClip(AnimationClip* clip, std::string_view name) {
  RemoveClip(name);
  if (clip) clips.push_back({std::string(name), clip, 1});
}
void ClipPlayer::RemoveClip(std::string_view name) {
  std::erase_if(clips, [&](const PlayerClip& known) { return known.name == name; });
  std::erase_if(playing_, [&](const Playing& playing) { return playing.name == name; });
}

void ClipPlayer::CrossFade(std::string_view name, float seconds) {
  const PlayerClip* known = Find(name);
  if (!known || !known->clip || IsPlaying(name)) return;
  playing_.push_back({std::string(name), GetRig().Fit(known->clip), wrapMode == ClipWrap::Loop, 0, 0, 0, seconds});
  StepFade(playing_, 0);
}
bool ClipPlayer::IsPlaying(std::string_view name) const {
  return !playing_.empty() && playing_.back().name == name && !playing_.back().HasEnded();
}

bool ClipPlayer::Advance(float seconds) {
  for (Playing& playing : playing_) {
    const double before = playing.time;
    if (playing.clip->length > 0)
      playing.time += static_cast<double>(seconds * Speed(playing.name) / playing.clip->length);
    else playing.time = 1;
    if (!playing.loops) playing.time = std::clamp(playing.time, 0.0, 1.0);
    if (&playing == &playing_.back()) PassEvents(*playing.clip->clip, before, playing.time, playing.loops);
  }
  StepFade(playing_, seconds);
  if (!playing_.empty() && !playing_.back().clip->clip->frames.empty())
    ShowFrame(*playing_.back().clip->clip, playing_.back().time, playing_.back().loops);
  return true;
}

void ClipPlayer::MakePose(Pose& pose) {
  for (const Playing& playing : playing_) {
    const double place = playing.loops ? playing.time - std::floor(playing.time) : playing.time;
    pose.Add(*playing.clip, static_cast<float>(place) * playing.clip->length, playing.weight);
  }
  pose.Settle();
}

void ClipPlayer::BonesFound() {
  for (Playing& playing : playing_) playing.clip = GetRig().Fit(playing.clip->clip);
}
void ClipPlayer::BeforeFrame() {
  for (Playing& playing : playing_) playing.frameStart = playing.time;
}
AnimationClip::Step ClipPlayer::MotionSinceFrameBegan() const {
  AnimationClip::Step total;
  for (const Playing& playing : playing_) {
    const float length = playing.clip->length;
    const auto [position, rotation] = playing.clip->clip->RootMotion(static_cast<float>(playing.frameStart) * length,
                                                                     static_cast<float>(playing.time) * length);
    total.position += position * playing.weight;
    total.rotation = total.rotation * Slerp({}, rotation, playing.weight);
  }
  return total;
}

}  // namespace engine
