#include "core/GameInstance.h"

#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"

namespace Kalvora {

void GameInstance::AddAttributes(const std::vector<Attribute*>& list) { Unbuilt(); }
void GameInstance::AddCurrencies(const std::vector<Currency*>& list) { Unbuilt(); }
void GameInstance::AddItems(const std::vector<BaseItem*>& list) { Unbuilt(); }
void GameInstance::AddItemCraftFormulas(int32_t sourceId, const std::vector<ItemCraftFormula*>& list) { Unbuilt(); }
void GameInstance::AddHarvestables(const std::vector<Harvestable*>& list) { Unbuilt(); }
void GameInstance::AddCharacters(const std::vector<BaseCharacter*>& list) { Unbuilt(); }
void GameInstance::AddArmorTypes(const std::vector<ArmorType*>& list) { Unbuilt(); }
void GameInstance::AddWeaponTypes(const std::vector<WeaponType*>& list) { Unbuilt(); }
void GameInstance::AddAmmoTypes(const std::vector<AmmoType*>& list) { Unbuilt(); }
void GameInstance::AddSkills(const std::vector<BaseSkill*>& list) { Unbuilt(); }
void GameInstance::AddNpcDialogs(const std::vector<BaseNpcDialog*>& list) { Unbuilt(); }
void GameInstance::AddQuests(const std::vector<Quest*>& list) { Unbuilt(); }
void GameInstance::AddGuildSkills(const std::vector<GuildSkill*>& list) { Unbuilt(); }
void GameInstance::AddGuildIcons(const std::vector<GuildIcon*>& list) { Unbuilt(); }
void GameInstance::AddStatusEffects(const std::vector<StatusEffect*>& list) { Unbuilt(); }
void GameInstance::AddDamageElements(const std::vector<DamageElement*>& list) { Unbuilt(); }
void GameInstance::AddEquipmentSets(const std::vector<EquipmentSet*>& list) { Unbuilt(); }
void GameInstance::AddFactions(const std::vector<Faction*>& list) { Unbuilt(); }
void GameInstance::AddMapInfos(const std::vector<BaseMapInfo*>& list) { Unbuilt(); }
void GameInstance::AddMapWarpPortals(const std::vector<WarpPortals>& list) { Unbuilt(); }
void GameInstance::AddMapNpcs(const std::vector<Npcs>& list) { Unbuilt(); }
void GameInstance::AddCharacterEntities(const std::vector<Ref<BaseCharacterEntity>>& list) { Unbuilt(); }
void GameInstance::AddItemDropEntities(const std::vector<Ref<ItemDropEntity>>& list) { Unbuilt(); }
void GameInstance::AddHarvestableEntities(const std::vector<Ref<HarvestableEntity>>& list) { Unbuilt(); }
void GameInstance::AddVehicleEntities(const std::vector<Ref<VehicleEntity>>& list) { Unbuilt(); }
void GameInstance::AddBuildingEntities(const std::vector<Ref<BuildingEntity>>& list) { Unbuilt(); }
void GameInstance::AddWarpPortalEntities(const std::vector<Ref<WarpPortalEntity>>& list) { Unbuilt(); }
void GameInstance::AddNpcEntities(const std::vector<Ref<NpcEntity>>& list) { Unbuilt(); }
void GameInstance::AddPoolingObjects(const std::vector<Ref<IPoolDescriptor>>& list) { Unbuilt(); }
void GameInstance::AddPoolingObjects(const std::vector<IPoolDescriptorCollection*>& list) { Unbuilt(); }
void GameInstance::AddPoolingWeaponLaunchEffects(const std::vector<EquipmentModel>& models) { Unbuilt(); }
void GameInstance::MigrateEquipmentEntities(const std::vector<EquipmentModel>& models) { Unbuilt(); }
void GameInstance::ClearData() { Unbuilt(); }
std::vector<std::string> GameInstance::GetGameMapIds() { return Unbuilt(); }

}  // namespace Kalvora
