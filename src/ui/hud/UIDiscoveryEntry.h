// A game on the local network, with its host's name.
#pragma once

#include "core/localisation/LanguageManager.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "ui/framework/UISelectionManager.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

class UICharacterList;
class UIDiscoveryList;

class UIDiscoveryEntry : public Described<UIDiscoveryEntry, UISelectionEntry<DiscoveryData>> {
 public:
  static void Describe(ClassBuilder<UIDiscoveryEntry>& entry);
  UILocaleKeySetting formatKeyName = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyLevel = UIFormatKeys::UI_FORMAT_LEVEL;
  Ref<TextWrapper> uiTextName, uiTextLevel;
  Ref<UIDiscoveryList> list;  // for designers

 protected:
  void UpdateData() override;
};

// A panel that designers may put such entries on.
class UIDiscoveryList : public Described<UIDiscoveryList, UIBase> {
 public:
  static void Describe(ClassBuilder<UIDiscoveryList>& panel);
  Ref<UICharacterList> uiCharacterList;
};

class UIDiscoveryEntrySelectionManager
    : public Described<UIDiscoveryEntrySelectionManager, UISelectionManagerOf<UIDiscoveryEntry>> {};

}  // namespace Kalvora
