/*
 * Brings a called creature into the world, records how it fares and puts it away again. The record
 * finds its entity by objectId whenever it is asked, and falls back on its own stored numbers when
 * there is none. Update copies the live numbers into the stored ones, so they outlast the entity
 * and are what Serialize sends. Summon has to run first on the server, since it links the record
 * to an entity. MakeCache turns type and dataId into the prefab that Summon spawns and the gift
 * that the summoner gets.
 */
#include "character/CharacterSummon.h"

#include "character/BaseGameplayRule.h"
#include "character/CharacterItem.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "engine/net/WorldNetworkManager.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/ItemExtension.h"
#include "inventory/ItemStacks.h"

namespace Kalvora {

const CharacterSummonPtr CharacterSummon::Empty = std::make_shared<CharacterSummon>();

CharacterSummonPtr CharacterSummon::Create(SummonType type, int32_t dataId) {
  auto made = std::make_shared<CharacterSummon>();
  made->type = type;
  made->dataId = dataId;
  return made;
}

// ---------------------------------------------------------------- how it is

BaseMonsterCharacterEntity* CharacterSummon::CacheEntity() const {
  // Looked up anew at each call and never kept, so the record holds no pointer that could outlive
  // the entity.
  return engine::Cast<BaseMonsterCharacterEntity>(BaseGameEntity::FindByObjectId(objectId));
}
int16_t CharacterSummon::Level() const {
  const BaseMonsterCharacterEntity* entity = CacheEntity();
  return entity ? entity->Level() : level;
}
int32_t CharacterSummon::Exp() const {
  const BaseMonsterCharacterEntity* entity = CacheEntity();
  return entity ? entity->Exp() : exp;
}
int32_t CharacterSummon::CurrentHp() const {
  const BaseMonsterCharacterEntity* entity = CacheEntity();
  return entity ? entity->CurrentHp() : currentHp;
}
int32_t CharacterSummon::CurrentMp() const {
  const BaseMonsterCharacterEntity* entity = CacheEntity();
  return entity ? entity->CurrentMp() : currentMp;
}

// Each getter returns the live value while the entity is found and the field itself otherwise, so
// these lines either refresh the record or leave it as it was. Only a skill's summon runs down:
// with 5 seconds left and a deltaTime of 0.5, 4.5 remain.
void CharacterSummon::Update(float deltaTime) {
  if (type == SummonType::Skill) summonRemainsDuration -= deltaTime;
  level = Level();
  exp = Exp();
  currentHp = CurrentHp();
  currentMp = CurrentMp();
}
bool CharacterSummon::ShouldRemove() const {
  const BaseMonsterCharacterEntity* entity = CacheEntity();
  // An entity that can't be found doesn't count as dead. A pet without one stays on the list,
  // while a skill's summon still goes when its time reaches 0.
  return (entity && entity->IsDead()) || (type == SummonType::Skill && summonRemainsDuration <= 0);
}

// ---------------------------------------------------------------- called and sent away

void CharacterSummon::Summon(BaseCharacterEntity& summoner, int16_t summonLevel, float duration, int32_t summonExp) {
  level = summonLevel;  // whatever comes of it, a pet must come back as it was
  exp = summonExp;
  objectId = 0;  // it was given by an earlier server: here it may be another player's creature
  // The level has to be set before this call: once MakeCache has worked with a level above 0, it
  // keeps that gift.
  const Ref<BaseMonsterCharacterEntity> prefab = MakeCache().prefab;
  if (!prefab) return;
  BaseGameplayRule& rule = *GameInstance::Singleton()->gameplayRule;
  engine::WorldNetworkManager& world = *summoner.Identity().Manager();
  const Vector3 position = rule.GetSummonPosition(summoner);
  const Quaternion rotation = rule.GetSummonRotation(summoner);
  engine::NetworkObject* made = world.Instantiate(prefab->gameObject->TemplateHash(), position, rotation);
  auto* entity = made ? made->gameObject->GetComponent<BaseMonsterCharacterEntity>() : nullptr;
  if (!entity) return;
  entity->Teleport(position, rotation);  // onto the ground: beside the summoner it may be higher or lower
  if (!world.Spawn(*made)) return;
  entity->Summon(summoner, type, summonLevel);
  entity->SetExp(summonExp);
  // The early returns above leave objectId at 0, so the record is linked only to a creature that
  // did spawn.
  objectId = entity->ObjectId();
  summonRemainsDuration = duration;
  // Takes no time off, but copies the new entity's level, exp, hp and mp into the record.
  Update(0);
}
void CharacterSummon::Summon(BaseCharacterEntity& summoner, int16_t summonLevel, float duration, int32_t summonExp,
                             int32_t summonCurrentHp, int32_t summonCurrentMp) {
  // Spawns it first, because hp and mp are set on the entity and not on the record. The Update at
  // the end then reads them back as the entity holds them.
  Summon(summoner, summonLevel, duration, summonExp);
  BaseMonsterCharacterEntity* entity = CacheEntity();
  if (!entity) return;
  entity->SetCurrentHp(summonCurrentHp);
  entity->SetCurrentMp(summonCurrentMp);
  Update(0);
}

void CharacterSummon::UnSummon(BaseCharacterEntity& summoner) {
  const GameInstance& game = *GameInstance::Singleton();
  ICustomSummonManager* manager = GameInstance::CustomSummonManager();
  if (type == SummonType::Custom && manager) manager->UnSummon(*this);
  if (type == SummonType::PetItem) {
    // The item is made while the entity is still there, because Level, Exp and CurrentHp read from
    // it. Dismissing the entity first could leave the item with older numbers.
    const CharacterItemPtr item = CharacterItem::Create(dataId, Level());
    item->exp = Exp();
    item->Lock(CurrentHp() < 1 ? game.petDeadLockDuration : game.petUnSummonLockDuration);
    CharacterDataExtension::AddOrSetNonEquipItems(summoner, item);
  }
  if (BaseMonsterCharacterEntity* entity = CacheEntity()) entity->UnSummon();
}

// ---------------------------------------------------------------- on the wire

void CharacterSummon::Serialize(ByteWriter& writer) const {
  // Deserialize has to read the same fields in the same order and under the same conditions, or
  // whatever follows in the stream is read from the wrong place.
  writer.Write(type);
  if (type == SummonType::None) return;
  writer.WritePackedInt(dataId);
  if (type == SummonType::Skill) writer.Write(summonRemainsDuration);
  writer.WritePackedUInt(objectId);
  writer.WritePackedShort(level);
  writer.WritePackedInt(exp);
  writer.WritePackedInt(currentHp);
  writer.WritePackedInt(currentMp);
}
void CharacterSummon::Deserialize(ByteReader& reader) {
  type = reader.Read<SummonType>();
  // Nothing follows a None, so the other fields keep what they held before.
  if (type == SummonType::None) return;
  dataId = reader.ReadPackedInt();
  if (type == SummonType::Skill) summonRemainsDuration = reader.Read<float>();
  objectId = reader.ReadPackedUInt();
  level = reader.ReadPackedShort();
  exp = reader.ReadPackedInt();
  currentHp = reader.ReadPackedInt();
  currentMp = reader.ReadPackedInt();
}

// ---------------------------------------------------------------- what it gives

static Ref<BaseMonsterCharacterEntity> FindPrefab(SummonType type, int32_t dataId) {
  // An unknown id, an item that is no pet or a missing manager all end at the empty reference
  // below. Summon then spawns nothing and the gift stays empty.
  switch (type) {
    case SummonType::Skill:
      if (const BaseSkill* skill = GameInstance::Skills().Get(dataId)) return skill->Summon().monsterEntity;
      break;
    case SummonType::PetItem: {
      BaseItem* item = GameInstance::Items().Get(dataId);
      if (!ItemExtension::IsPet(item)) break;
      if (const auto* pet = dynamic_cast<IPetItem*>(item)) return pet->PetEntity();
      break;
    }
    case SummonType::Custom:
      if (ICustomSummonManager* manager = GameInstance::CustomSummonManager()) return manager->GetPrefab(dataId);
      break;
    default:
      break;
  }
  return {};
}

const CharacterSummon::Cache& CharacterSummon::MakeCache() const {
  // A level above 0 settles the gift: called at 5 and grown to 8, the creature still gives the
  // gift of 5. While the cached level is 0, a new level makes the cache anew, and so does another
  // type or dataId at any time.
  if (type == cachedType_ && dataId == cachedDataId_ && (cachedLevel_ > 0 || level == cachedLevel_)) return cache_;
  cachedType_ = type;
  cachedDataId_ = dataId;
  cachedLevel_ = level;
  // Puts gift back to Gift::Empty, so GetGift has something to refer to even when no prefab is
  // found.
  cache_ = {};
  cache_.prefab = FindPrefab(type, dataId);
  if (cache_.prefab && cache_.prefab->characterDatabase)
    cache_.gift = &BuffExtension::GetGift(cache_.prefab->characterDatabase->summonerBuff, level);
  return cache_;
}

}  // namespace Kalvora
