#include "gamedata/ItemUses.h"

#include "character/CharacterItem.h"
#include "entities/BaseCharacterEntity.h"
#include "inventory/ItemStacks.h"
#include "world/objects/VehicleEntity.h"

namespace Kalvora {

bool ItemUses::TakeOne(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItem& item) {
  return character.CanUseItem() && item.level > 0 &&
         CharacterDataExtension::DecreaseItemsByIndex(character, itemIndex, 1);
}

// Taking the last one may end the record itself: what is needed of it afterwards is read before.

void ItemUses::Drink(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItem& potion) {
  const int32_t dataId = potion.dataId;
  const int16_t level = potion.level;
  if (!TakeOne(character, itemIndex, potion)) return;
  CharacterDataExtension::FillEmptySlots(character);
  character.ApplyBuff(dataId, BuffType::PotionBuff, level, character.GetInfo());
}

void ItemUses::CallPet(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItem& pet) {
  const int32_t dataId = pet.dataId, exp = pet.exp;
  const int16_t level = pet.level;
  if (!TakeOne(character, itemIndex, pet)) return;
  CharacterDataExtension::FillEmptySlots(character);

  RecordList<CharacterSummonPtr>& summons = character.Summons();
  for (int i = summons.Count() - 1; i >= 0; --i) {
    const CharacterSummonPtr summon = summons[i];
    if (summon->type != SummonType::PetItem) continue;
    summons.RemoveAt(i);
    summon->UnSummon(character);
  }
  const CharacterSummonPtr summon = CharacterSummon::Create(SummonType::PetItem, dataId);
  summon->Summon(character, level, 0, exp);
  summons.Add(summon);
}

void ItemUses::Mount(BaseCharacterEntity& character, const CharacterItem& item, const Ref<VehicleEntity>& mount) {
  if (character.CanUseItem() && item.level > 0) character.Mount(mount);
}

}  // namespace Kalvora
