// The screen before any game: from here players go to the settings, into a game, or away. What they open comes over the
// menu, one after the other, and going back leads to it again.
//
// A game begins in two steps: the buttons here say how - alone, as host, with a friend - and the list of characters
// starts it with the character that the player picks there.
#pragma once

#include "ui/framework/UIHistory.h"

namespace Kalvora {

class UICharacterList;
class UILanConnection;

class UISceneHome : public Described<UISceneHome, UIHistory> {
 public:
  static void Describe(ClassBuilder<UISceneHome>& home);
  Ref<UILanConnection> uiLanConnection;  // games nearby, and an address to type
  Ref<UICharacterList> uiCharacterList;
  Ref<UIBase> uiCharacterCreate;  // comes at once as long as there is no character
  Ref<UIBase> uiConnecting;       // shown while a friend's game hasn't answered yet

  void OnClickSinglePlayer();
  void OnClickHost();
  void OnClickMultiplayer();
  void OnClickJoin();           // the typed address
  void OnClickJoinDiscovery();  // the selected game
  void OnClickOnline();         // the lobby of the online game
  void OnClickStopConnecting();
  void OnClickExit();  // at once
  void OnClickQuit();  // asks first

  void Update() override;

 private:
  void ChooseCharacter();
  void Join(const std::string& address);
};

}  // namespace Kalvora
