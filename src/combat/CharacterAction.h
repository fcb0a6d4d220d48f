// What attacks, skills and reloads have in common. Each is played on every program that sees the character, in time
// with the clips of its model, and can be interrupted at any moment. Client-side prediction: the program that controls
// the character begins at once, its owner's or the server's. The server allows a client no more than the clips have
// time for.
#pragma once

#include "engine/task/Task.h"
#include "entities/BaseCharacterEntity.h"

namespace Kalvora {

using engine::Task;

class CharacterAction : public Described<CharacterAction, BaseNetworkedGameEntityComponent<BaseCharacterEntity>> {
 public:
  // Lines are uneven, so a client's next action may come so many seconds too early. They are added to that action's own
  // time, so that no player gets ahead for good.
  static constexpr double EARLY_SECONDS = 0.5;
  // How old a message from the character's owner can be at most.
  static int64_t LongestDelayMs(const BaseCharacterEntity& character);
  bool TryFreeHands(double earlySeconds = EARLY_SECONDS);  // whether they are free by then; then what they did is done

 protected:
  // ---- playing. The steps of an action are a task; however it ends, the character's states are cleared, unless they
  // are a later action's already.
  void Play(Task<> steps);
  bool IsPlaying() const;
  void Cancel();  // all that is played, the newest first; nothing of it stays to be seen
  virtual void Ended() {}

  // Runs through the triggers; answers how many seconds of the clip are left then.
  Task<float> PlayTriggers(ActionAnimation animation, float speed, std::function<void(int32_t hitIndex)> onTrigger);
  engine::FrameAwaiter Wait(float seconds, float speed = 1) const;
  static uint8_t DrawSeed();  // below 255: from it all programs play the same
  float SpeedOf(const ActionAnimation& animation, AnimActionType type) const;
  static float DurationOf(const ActionAnimation& animation);  // at speed 1

  // ---- showing it
  std::vector<BaseCharacterModel*> Bodies() const;  // in third person, and in first person on a client
  std::vector<BaseCharacterModel*> Models() const;  // and the vehicle it rides, where that has such a model
  void ShowLaunch(bool isLeftHand, const CharacterItemPtr& weapon) const;
  void StopAnimations() const;

  // ---- what the server lets clients do
  void KeepHandsBusy(float seconds);       // from now on
  virtual void ForgetEarlierLaunches() {}  // nothing more of what it did before is on its way
  // As another program names it; on the server no longer ago than a message can take.
  int64_t AllowedTime(int64_t launchTime) const;

 private:
  Task<> PlayToTheEnd(Task<> steps, uint32_t number);

  std::vector<Task<>> playing_;  // in the order they began
};

}  // namespace Kalvora
