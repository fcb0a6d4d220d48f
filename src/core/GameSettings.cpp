#include "core/GameSettings.h"

#include "character/CharacterRelatesDataExtension.h"
#include "core/Amounts.h"
#include "gamedata/BaseItem.h"

namespace Kalvora {

static const engine::Register<NewCharacterSetting> registered;

void ItemTypeFilter::Describe(ClassBuilder<ItemTypeFilter>& filter) {
  filter.Fields<&ItemTypeFilter::includeJunk, &ItemTypeFilter::includeArmor, &ItemTypeFilter::includeWeapon,
                &ItemTypeFilter::includeShield, &ItemTypeFilter::includePotion, &ItemTypeFilter::includeAmmo,
                &ItemTypeFilter::includeBuilding, &ItemTypeFilter::includePet, &ItemTypeFilter::includeSocketEnhancer,
                &ItemTypeFilter::includeMount, &ItemTypeFilter::includeSkill>();
}
void Storage::Describe(ClassBuilder<Storage>& storage) { storage.Fields<&Storage::weightLimit, &Storage::slotLimit>(); }
void NewCharacterSetting::Describe(ClassBuilder<NewCharacterSetting>& setting) {
  setting.Fields<&NewCharacterSetting::startGold, &NewCharacterSetting::startItems>();
}

bool ItemTypeFilter::Filter(const CharacterItemPtr& item) const {
  if (IsEmptySlot(item)) return false;
  const bool includes[] = {includeJunk,           includeArmor, includeWeapon,   includeShield,
                           includePotion,         includeAmmo,  includeBuilding, includePet,
                           includeSocketEnhancer, includeMount, includeSkill};  // by ItemType
  return includes[static_cast<size_t>(item->GetItem()->ItemType())];
}
std::vector<CharacterItemPtr> ItemTypeFilter::Filters(const CharacterItemList& fromList) const {
  std::vector<CharacterItemPtr> passed;
  for (const CharacterItemPtr& item : fromList)
    if (Filter(item)) passed.push_back(item);
  return passed;
}

}  // namespace Kalvora
