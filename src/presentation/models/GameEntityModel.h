// What is seen of an entity.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class GameEntityModel : public Described<GameEntityModel, Component> {
 public:
  static void Describe(ClassBuilder<GameEntityModel>& model);
  // Animations are prepared once for all models with the same id: those made from one template.
  int32_t id = 0;
  bool isIdAssigned = false;

  int32_t Id() const;
  void AssignId();  // on a template, when it is registered

  virtual void InstantiateEffect(const std::vector<Ref<GameEffect>>& /*effects*/) {
  }  // shows them where they belong on it
};

}  // namespace Kalvora
