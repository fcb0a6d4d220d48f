#include "ui/hud/UISceneHome.h"

#include "core/localisation/LanguageManager.h"
#include "engine/object/App.h"
#include "ui/framework/UISceneGlobal.h"

namespace Kalvora {

static const engine::Register<UISceneHome> registered;

void UISceneHome::Describe(ClassBuilder<UISceneHome>& home) {
  home.Fields<&UISceneHome::uiLanConnection, &UISceneHome::uiCharacterList>()
      .Methods<&UISceneHome::OnClickMultiplayer, &UISceneHome::OnClickExit, &UISceneHome::OnClickQuit>();
}

void UISceneHome::OnClickExit() { engine::App::Current().Quit(); }

void UISceneHome::OnClickQuit() {
  const UISceneGlobal* global = UISceneGlobal::Singleton();
  if (!global || !global->uiMessageDialog) return OnClickExit();  // nobody can ask
  UISceneGlobal::ShowMessageDialog(
      LanguageManager::GetText("UI_LABEL_QUIT_THE_GAME", "Quit the game?"),
      LanguageManager::GetText("UI_LABEL_QUIT_THE_GAME_DESCRIPTION", "Do you really want to go?"),
      {.showButtonOkay = false,
       .showButtonYes = true,
       .showButtonNo = true,
       .onClickYes = {this, &UISceneHome::OnClickExit}});
}

}  // namespace Kalvora
