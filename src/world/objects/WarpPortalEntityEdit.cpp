#include "world/objects/WarpPortalEntityEdit.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "gamedata/MapInfo.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "ui/framework/UISceneGlobal.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<WarpPortalEntityEdit> registered;

void WarpPortalEntityEdit::Describe(ClassBuilder<WarpPortalEntityEdit>& portal) {
  portal.Fields<&WarpPortalEntityEdit::mapInfo>().Methods<&WarpPortalEntityEdit::Gomap>();
}

bool WarpPortalEntityEdit::MayPass(const BasePlayerCharacterEntity& character) const {
  return !mapInfo || (character.Gold() >= mapInfo->price && character.Level() >= mapInfo->level);
}

// Takes the price only when the player can go there now.
void WarpPortalEntityEdit::EnterWarp(BasePlayerCharacterEntity& character) {
  const BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton();
  const WarpPointByCondition target = TargetFor(character);
  if (!manager || !manager->CanWarpCharacter(&character)) return;
  if (!manager->CanWarpCharacter(&character, MapIdOf(target)))
    return character.SendGameMessage(UITextKeys::UI_ERROR_HOST_LEADS);
  if (!MayPass(character)) return character.SendGameMessage(UITextKeys::UI_ERROR_NOT_ENOUGH_LEVEL);
  if (mapInfo && mapInfo->price > 0) character.SetGold(character.Gold() - mapInfo->price);
  Warp(character, target);
}

void WarpPortalEntityEdit::Gomap(GameObject* /*other*/) {
  BasePlayerCharacterEntity* character = GameInstance::PlayingCharacterEntity().Get();
  if (!character) return;
  if (!MayPass(*character)) return UISceneGlobal::ShowErrorDialog(UITextKeys::UI_ERROR_NOT_ENOUGH_LEVEL);
  if (!character->CallServerEnterWarp(ObjectId())) return;
  if (GameObject* portal = engine::App::Current().scenes.FindByName("portal")) portal->SetActive(false);
}

}  // namespace Kalvora
