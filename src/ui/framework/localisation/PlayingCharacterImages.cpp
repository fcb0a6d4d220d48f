/*
 * Chooses a sprite each frame for the character being played, by the type of its available weapon
 * or by its own record in the game's data. Awake turns the authored list into a map; Update looks
 * there and falls back to defaultSprite. Entries added to variesSprites after Awake have no
 * effect, as Update reads the map alone.
 */
#include "ui/framework/localisation/PlayingCharacterImages.h"

#include "character/CharacterDataExtension.h"
#include "character/CharacterItem.h"
#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/IItem.h"
#include "gamedata/PlayerCharacter.h"

namespace Kalvora {

static const engine::Register<ImageBasedOnEquippedWeaponType, ImageBasedOnPlayingCharacterClass> registered;

using ByWeapon = ImageBasedOnEquippedWeaponType;
using ByClass = ImageBasedOnPlayingCharacterClass;

void ByWeapon::Describe(ClassBuilder<ByWeapon>& component) {
  component.Fields<&ByWeapon::image, &ByWeapon::defaultSprite, &ByWeapon::variesSprites>();
}
void ByWeapon::VariesSprite::Describe(ClassBuilder<VariesSprite>& varies) {
  varies.Fields<&VariesSprite::weaponType, &VariesSprite::sprite>();
}
void ByClass::Describe(ClassBuilder<ByClass>& component) {
  component.Fields<&ByClass::image, &ByClass::defaultSprite, &ByClass::variesSprites>();
}
void ByClass::VariesSprite::Describe(ClassBuilder<VariesSprite>& varies) {
  varies.Fields<&VariesSprite::characterClass, &VariesSprite::sprite>();
}

void ByWeapon::Awake() {
  if (!image) image = gameObject->GetComponent<engine::Image>();
  // Of two entries for the same weapon type the later one counts.
  for (const VariesSprite& varies : variesSprites) variesSpritesDict_[varies.weaponType] = varies.sprite;
}
void ByWeapon::Update() {
  // Without an image or a character the picture stays as it is.
  const IPlayerCharacterData* character = image ? GameInstance::PlayingCharacter() : nullptr;
  if (!character) return;
  bool isLeftHand = false;
  const CharacterItemPtr item = CharacterDataExtension::GetAvailableWeapon(*character, isLeftHand);
  const IWeaponItem* weapon = item ? item->GetWeaponItem() : nullptr;
  const class WeaponType* type = weapon ? weapon->WeaponType() : nullptr;
  // No item, an item that is no weapon and a weapon without a type all end at defaultSprite. An
  // entry whose weaponType was left null is therefore never matched.
  const auto found = type ? variesSpritesDict_.find(type) : variesSpritesDict_.end();
  image->SetSprite(found == variesSpritesDict_.end() ? defaultSprite : found->second);
}

void ByClass::Awake() {
  if (!image) image = gameObject->GetComponent<engine::Image>();
  for (const VariesSprite& varies : variesSprites) variesSpritesDict_[varies.characterClass] = varies.sprite;
}
void ByClass::Update() {
  const IPlayerCharacterData* character = image ? GameInstance::PlayingCharacter() : nullptr;
  if (!character) return;
  // The map's keys are addresses of records, so the character's DataId is first turned into its
  // record.
  const auto found = variesSpritesDict_.find(GameInstance::PlayerCharacters().Get(character->DataId()));
  image->SetSprite(found == variesSpritesDict_.end() ? defaultSprite : found->second);
}

}  // namespace Kalvora
