// Presses as people do in a hurry: the mouse is on its way while its button is down, fingers come down beside what they
// mean and roll, keys overlap. Hand.h presses perfectly.
//
//   HumanHand hand(game.Shared<engine::Input>(), dice, [&](double seconds) { player.Wait(seconds); });
//   hand.Click([&] { return player.Camera().WorldToScreenPoint(foe).XY(); });
#pragma once

#include <cmath>
#include <functional>

#include "engine/input/Input.h"
#include "tests/kit/Dice.h"

class HumanHand {
 public:
  using Vector2 = engine::Vector2;
  using KeyCode = engine::KeyCode;
  using Aim = std::function<Vector2()>;  // where on the screen it is now

  HumanHand(engine::Input& input, Dice& dice, std::function<void(double)> wait)
      : input_(input), dice_(dice), wait_(std::move(wait)) {}

  double frame = 1.0 / 60;         // seconds
  float fastest = 600;             // pixels a second, on a screen 1080 high. Half of all clicks have a quarter of it
  float scatter = 2, roll = 1.4f;  // millimetres, at most
  float speed = 0;                 // of the last click

  // `walking` is let go a little before or after the button. `before`: the pointer has been on its way for so long.
  void Click(const Aim& aim, KeyCode walking = KeyCode::None, double before = 0.1) {
    constexpr double AFTER = 0.08, SAMPLE = 0.004;  // seconds
    const double press = PressSeconds(), letGo = press + Overlap();
    const float part = Between(0, 1);
    speed = fastest * part * part;
    const Vector2 way = AnyWay() * (speed * static_cast<float>(input_.screenHeight) / 1080);
    Vector2 place;
    double now = -before - double{Between(0, 1)} * frame;  // the button goes down at 0
    const auto passes = [&](double moment) { return now >= moment && now < moment + SAMPLE; };
    while (now < press + AFTER) {
      if (now <= 0) place = aim();
      for (const double end = now + frame; now < end; now += SAMPLE) {
        const Vector2 at = place + way * static_cast<float>(now);
        input_.Feed(engine::PointerMoved{at, at - std::exchange(last_, at)});
        if (passes(0)) input_.Feed(engine::PointerButton{0, true});
        if (passes(press)) input_.Feed(engine::PointerButton{0, false});
        if (passes(letGo)) input_.Feed(engine::KeyReleased{walking});
      }
      wait_(frame);
    }
  }

  void Tap(const Aim& aim, int64_t finger = 2) {
    const double press = PressSeconds();
    const float millimetre = input_.dotsPerInch / 25.4f;
    const Vector2 from = aim() + AnyWay() * (scatter * std::sqrt(Between(0, 1)) * millimetre),
                  way = AnyWay() * (Between(0, roll) * millimetre);
    const auto touch = [&](engine::TouchPhase phase, double part) {
      input_.Feed(engine::FingerTouched{finger, phase, from + way * static_cast<float>(part)});
      wait_(frame);
    };
    touch(engine::TouchPhase::Began, 0);
    for (double now = frame; now < press; now += frame) touch(engine::TouchPhase::Moved, now / press);
    touch(engine::TouchPhase::Ended, 1);
  }

  // One of three is down and up between two frames.
  void Key(KeyCode key, KeyCode walking = KeyCode::None) {
    input_.Feed(engine::KeyPressed{key});
    const double press = dice_.OneIn(3) ? 0 : PressSeconds(), letGo = std::max(0.0, press + Overlap());
    const KeyCode first = letGo < press ? walking : key, second = letGo < press ? key : walking;
    if (press > 0) wait_(std::min(press, letGo));
    input_.Feed(engine::KeyReleased{first});
    wait_(std::abs(letGo - press));
    input_.Feed(engine::KeyReleased{second});
    wait_(frame);
  }

  double PressSeconds() { return Between(0.05f, 0.16f); }
  double Overlap() { return Between(-0.06f, 0.06f); }
  float Between(float low, float high) { return low + (high - low) * static_cast<float>(dice_.Any(0, 10000)) / 10000; }

 private:
  Vector2 AnyWay() {
    const float angle = Between(0, 2 * engine::PI);
    return {std::cos(angle), std::sin(angle)};
  }

  engine::Input& input_;
  Dice& dice_;
  std::function<void(double)> wait_;
  Vector2 last_;
};
