// A place on a character where it wears or holds something: a hand, the back, the whole figure.
//
//   "#hand_r_socket": { "EquipmentContainerSetter": {} }
//
// makes one of an object of the model, named after it.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class GameEntityModel;

struct EquipmentContainer {
  std::string equipSocket;
  Ref<GameObject> transform;
  Ref<GameObject> defaultModel;                      // seen while nothing is there: bare hands, hair
  std::vector<Ref<GameObject>> instantiatedObjects;  // stand there from the beginning; items choose one by number
  static void Describe(ClassBuilder<EquipmentContainer>& container);

  void SetActiveDefaultModel(bool isActive) const;
  void DeactivateInstantiatedObjects() const;
  bool ActivateInstantiatedObject(int32_t index) const;  // that one alone; false when there is none
};

class EquipmentContainerSetter : public Described<EquipmentContainerSetter, Component> {
 public:
  static void Describe(ClassBuilder<EquipmentContainerSetter>& setter);
  Ref<GameObject> defaultModel;
  std::vector<Ref<GameObject>> instantiatedObjects;

  void ApplyToCharacterModel(BaseCharacterModel* characterModel);
};

// The same for effects.
class EffectContainerSetter : public Described<EffectContainerSetter, Component> {
 public:
  void ApplyToCharacterModel(GameEntityModel* gameEntityModel);
};

}  // namespace Kalvora
