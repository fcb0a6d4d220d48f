// A faction, to be chosen or to be looked at.
#pragma once

#include "ui/framework/GameDataWidgets.h"
#include "ui/framework/UISelectionManager.h"

namespace Kalvora {

class UIFaction : public Described<UIFaction, UISelectionEntry<Faction*>>, public GameDataWidgets {
 public:
  static void Describe(ClassBuilder<UIFaction>& entry);

 protected:
  void UpdateData() override;
};

class UIFactionSelectionManager : public Described<UIFactionSelectionManager, UISelectionManagerOf<UIFaction>> {};

}  // namespace Kalvora
