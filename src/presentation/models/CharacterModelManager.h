// Which of a character's models is shown, and whether any is: several may wish it hidden, each under its own number.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class CharacterModelManager : public Described<CharacterModelManager, Component> {
 public:
  static constexpr uint8_t HIDE_SETTER_ENTITY = 0;
  static constexpr uint8_t HIDE_SETTER_CONTROLLER = 1;

  bool IsHide() const;
  void SetIsHide(uint8_t setter, bool isHide) { hideStates_[setter] = isHide; }

 private:
  OrderedMap<uint8_t, bool> hideStates_;
};

}  // namespace Kalvora
