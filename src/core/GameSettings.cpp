#include "core/GameSettings.h"

#include "core/Amounts.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"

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

bool ItemTypeFilter::Filter(const CharacterItemPtr& item) const { return Unbuilt(); }
std::vector<CharacterItemPtr> ItemTypeFilter::Filters(const CharacterItemList& fromList) const { return Unbuilt(); }

}  // namespace Kalvora
