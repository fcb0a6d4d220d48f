// Everything that sounds in one App, as plain data: what plays, how loud, where. The device makes it heard; without
// one, sounds begin and end all the same.
//
//   PlayClipAtPoint(*clip, hit.point, 0.8f);
//   SoundWorld::Current().isPaused = true;      nothing is heard until it is false again
#pragma once

#include <vector>

#include "engine/object/GameObject.h"
#include "engine/sound/AudioClip.h"

namespace engine {

class AudioSource;

struct Voice {
  uint32_t id = 0;  // never given again while the program runs
  const AudioClip* clip = nullptr;
  float volume = 1, pitch = 1;
  bool loops = false;
  float spatialBlend = 0;  // 0: the same everywhere; 1: from its place
  Vector3 position;
  float fullWithin = 1;  // metres; beyond, it gets quieter with the distance
  double played = 0;     // seconds of the clip so far, at least
  int frames = 0;        // since it began

  Ref<AudioSource> source;  // the source of the voice
  int32_t sourceId = 0;     // the same, known still while the source is being destroyed
  bool isOneShot = false;   // one of several that the source may have
  float ownVolume = 1;      // of the source's
};

class SoundWorld {
 public:
  SoundWorld();
  static SoundWorld& Current();

  bool isPaused = false;
  float interfaceVolume = 1;  // of the sounds that windows make

  uint32_t Start(Voice voice);  // answers its id
  void Stop(uint32_t id);
  void StopAllOf(int32_t sourceId);
  const Voice* Find(uint32_t id) const;
  const std::vector<Voice>& Voices() const { return Sweep(), voices_; }

  // Where it is heard: at the main camera.
  struct Ears {
    Vector3 position;
    Quaternion rotation;
  };
  Ears Listener() const;

 private:
  void Step();  // at the end of each frame

  // In the order of their ids. Voices that were stopped have no clip any more; Sweep takes them out together, since in
  // a fight they end all the time.
  void Sweep() const;
  mutable std::vector<Voice> voices_;
  mutable bool hasStopped_ = false;
  uint32_t lastId_ = 0;
};

// A sound of its own, from a place in the world.
void PlayClipAtPoint(const AudioClip& clip, const Vector3& position, float volume = 1);
// The same to both ears: for windows.
void PlayClip(const AudioClip& clip, float volume = 1);

}  // namespace engine
