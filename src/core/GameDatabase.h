// Where the game's data comes from when it starts. A database hands over the roots; what they refer to registers
// itself.
#pragma once

#include "core/Names.h"
#include "engine/object/Assets.h"
#include "engine/task/Task.h"

namespace Kalvora {

class BaseGameDatabase : public Described<BaseGameDatabase, Asset> {
 public:
  // Registers everything, tells the game instance, and returns long before that is done.
  void LoadData(GameInstance& gameInstance);

 protected:
  virtual engine::Task<> LoadDataImplement(Ref<GameInstance> gameInstance) = 0;

 private:
  engine::Task<> LoadThenTell(Ref<GameInstance> gameInstance);
};

// Lists filled by hand.
class GameDatabase : public Described<GameDatabase, BaseGameDatabase> {
 public:
  static void Describe(ClassBuilder<GameDatabase>& database);
  std::vector<Ref<BasePlayerCharacterEntity>> playerCharacterEntities;
  std::vector<Ref<BaseMonsterCharacterEntity>> monsterCharacterEntities;
  std::vector<Ref<VehicleEntity>> vehicleEntities;
  std::vector<Attribute*> attributes;
  std::vector<Currency*> currencies;
  std::vector<DamageElement*> damageElements;
  std::vector<BaseItem*> items;
  std::vector<ItemCraftFormula*> itemCraftFormulas;
  std::vector<ArmorType*> armorTypes;
  std::vector<WeaponType*> weaponTypes;
  std::vector<AmmoType*> ammoTypes;
  std::vector<BaseSkill*> skills;
  std::vector<GuildSkill*> guildSkills;
  std::vector<GuildIcon*> guildIcons;
  std::vector<StatusEffect*> statusEffects;
  std::vector<PlayerCharacter*> playerCharacters;
  std::vector<MonsterCharacter*> monsterCharacters;
  std::vector<Harvestable*> harvestables;
  std::vector<BaseMapInfo*> mapInfos;
  std::vector<Quest*> quests;
  std::vector<Faction*> factions;

  // For tools: completes the lists with everything they refer to.
  void LoadReferredData();

 protected:
  engine::Task<> LoadDataImplement(Ref<GameInstance> gameInstance) override;
};

// Every data file below assets/.
class ResourcesFolderGameDatabase : public Described<ResourcesFolderGameDatabase, BaseGameDatabase> {
 protected:
  engine::Task<> LoadDataImplement(Ref<GameInstance> gameInstance) override;
};

}  // namespace Kalvora
