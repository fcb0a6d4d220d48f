// A light with a place: a fire, a lantern, a spell in flight. It shows in the dark and is lost in the sun.
//
//   { "name": "Light", "position": [0, 1.6, 0], "Lamp": { "color": "#ffa850", "range": 9, "flicker": 0.2 } }
#pragma once

#include "engine/object/GameObject.h"

namespace engine {

class Lamp : public Described<Lamp, Component> {
 public:
  static void Describe(ClassBuilder<Lamp>& lamp);

  Color color{1, 0.54f, 0.24f, 1};
  float intensity = 1;  // beside it
  float range = 8;      // metres; beyond, nothing is lit
  float flicker = 0;    // 0..1: how uneasy the flame is
  float seconds = 0;    // from its first moment until it is out, as with a flash; 0: it burns on
  bool isLit = true;

  // Takes a moment. Players may do so with their fires, over and over: a night that flashes makes some people ill.
  void Kindle() { Switch(true); }
  void PutOut() { Switch(false); }
  float Brightness() const;  // at this moment
  // A flash that comes too soon after another: nothing of it must be seen.
  bool StaysDark() const { return staysDark_; }

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  void Switch(bool lit);
  float Burning() const;  // 0..1

  double enabledAt_ = 0, switchedAt_ = -1e9;
  float burningThen_ = 0;
  bool staysDark_ = false;
};

}  // namespace engine
