// The server browser: the games to play online: one is picked, then the lobby connects to it.
#pragma once

#include "online/lobby/MmoNetworkSetting.h"
#include "ui/framework/UIList.h"
#include "ui/framework/UISelectionManager.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora::MMO {

class UIMmoServerEntry : public Described<UIMmoServerEntry, UISelectionEntry<MmoNetworkSetting*>> {
 public:
  static void Describe(ClassBuilder<UIMmoServerEntry>& entry);
  Ref<TextWrapper> uiTextTitle;
  Ref<engine::Text> textTitle;  // of older layouts: becomes the wrapper above

  void Awake() override;

 protected:
  void UpdateData() override;
};
using UIMmoServerEntryEvent = Event<UIMmoServerEntry&>;

class UIMmoServerEntrySelectionManager
    : public Described<UIMmoServerEntrySelectionManager, UISelectionManagerOf<UIMmoServerEntry>> {};

class UIMmoServerList : public Described<UIMmoServerList, UIBase> {
 public:
  static void Describe(ClassBuilder<UIMmoServerList>& panel);
  Ref<UIMmoServerEntry> uiServerEntryPrefab;
  Ref<GameObject> uiServerEntryContainer;
  // Of a game that isn't listed: "192.168.1.20", or with a port "kalvora.net:6001". The last one is remembered.
  Ref<InputFieldWrapper> uiInputAddress;

  void OnClickConnect();
  void OnClickConnectAddress();
  void OnEnable() override;  // the first is selected

 private:
  UIMmoServerEntrySelectionManager& SelectionManager();
  Ref<UIList> list_;
};

}  // namespace Kalvora::MMO
