// A place on a character where it wears or holds something: a hand, the back, the whole figure.
//
// Every object below a model is one, under its own name: an item says "hand_r_socket" and lies in the hand of any
// figure that has such an object. Only what is to be seen there while it is empty needs words, in the model's list or
// on the place itself:
//
//   "#hand_r_socket": { "EquipmentContainerSetter": { "defaultModel": "#Hook" } }
#pragma once

#include "core/Names.h"
#include "engine/object/GameObject.h"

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

// The same for effects, which may appear elsewhere than their object's name says.
class EffectContainerSetter : public Described<EffectContainerSetter, Component> {
 public:
  void ApplyToCharacterModel(GameEntityModel* gameEntityModel);
};

GameObject* FindBelow(GameObject& object, std::string_view name);  // at any depth, or itself

// The first container of that name that has a place, or one made of the object of that name below the model.
template <class Container>
const Container* FindSocket(std::vector<Container>& containers, std::string Container::* socketName,
                            const std::string& name, GameObject& model) {
  if (name.empty()) return nullptr;
  for (const Container& container : containers)
    if (container.transform && container.*socketName == name) return &container;
  GameObject* object = FindBelow(model, name);
  if (!object) return nullptr;
  Container& made = containers.emplace_back();
  made.*socketName = name;
  made.transform = object;
  return &made;
}

}  // namespace Kalvora
