#include "character/CharacterDataCache.h"

#include "character/BaseGameplayRule.h"
#include "character/CharacterBuff.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "gamedata/BaseSkill.h"

namespace Kalvora {

void CharacterDataCache::MakeCache(const ICharacterData& character) {
  if (!isRecaching) return;
  isRecaching = false;  // first: code that asks for this cache meanwhile gets it as it is
  if (const uint64_t key = CharacterDataExtension::GetStatsKey(character); key != madeFrom_) {
    madeFrom_ = key;
    CharacterDataExtension::GetAllStats(character, *this);
  }

  const GameInstance& game = *GameInstance::Singleton();
  totalItemWeight = game.gameplayRule->GetTotalWeight(character, stats);
  totalItemSlot = game.gameplayRule->GetTotalSlot(character, stats);
  limitItemWeight = game.gameplayRule->GetLimitWeight(character, stats);
  limitItemSlot = game.gameplayRule->GetLimitSlot(character, stats);
  isOverweight = (game.IsLimitInventorySlot() && totalItemSlot > limitItemSlot) || totalItemWeight > limitItemWeight;

  disallowMove = disallowAttack = disallowUseSkill = disallowUseItem = false;
  freezeAnimation = isHide = muteFootstepSound = false;
  for (const CharacterBuffPtr& buff : character.Buffs()) {
    if (AllAilmentsWereApplied()) return;
    if (buff) UpdateAppliedAilments(buff->GetBuff());
  }
  for (const auto& [skill, level] : skills) {
    if (AllAilmentsWereApplied()) return;
    if (skill && !skill->IsActive() && skill->IsBuff()) UpdateAppliedAilments(skill->Buff());
  }
}

// A preset stands for the buff's own five flags. What is set stays set: another buff may have done it.
void CharacterDataCache::UpdateAppliedAilments(const Buff& buff) {
  const bool freeze = buff.ailment == AilmentPresets::Freeze;
  const bool stun = buff.ailment == AilmentPresets::Stun;
  const bool mute = buff.ailment == AilmentPresets::Mute;
  const bool own = !freeze && !stun && !mute;
  disallowMove |= freeze || stun || (own && buff.disallowMove);
  disallowAttack |= freeze || stun || (own && buff.disallowAttack);
  disallowUseSkill |= freeze || stun || mute || (own && buff.disallowUseSkill);
  disallowUseItem |= freeze || stun || (own && buff.disallowUseItem);
  freezeAnimation |= freeze || (own && buff.freezeAnimation);
  isHide |= buff.isHide;
  muteFootstepSound |= buff.muteFootstepSound;
}

// ---------------------------------------------------------------- by data id or Id

float CharacterDataCache::GetAttribute(int32_t dataId) const {
  return attributes.Get(GameInstance::Attributes().Get(dataId));
}
int16_t CharacterDataCache::GetSkill(int32_t dataId) const { return skills.Get(GameInstance::Skills().Get(dataId)); }
float CharacterDataCache::GetResistance(int32_t dataId) const {
  return resistances.Get(GameInstance::DamageElements().Get(dataId));
}
float CharacterDataCache::GetArmor(int32_t dataId) const {
  return armors.Get(GameInstance::DamageElements().Get(dataId));
}
MinMaxFloat CharacterDataCache::GetIncreaseDamage(int32_t dataId) const {
  return increaseDamages.Get(GameInstance::DamageElements().Get(dataId));
}
int32_t CharacterDataCache::GetEquipmentSet(int32_t dataId) const {
  return equipmentSets.Get(GameInstance::EquipmentSets().Get(dataId));
}

static int32_t Hash(std::string_view id) { return GenericUtils::GenerateHashId(id); }
float CharacterDataCache::GetAttribute(std::string_view id) const { return GetAttribute(Hash(id)); }
int16_t CharacterDataCache::GetSkill(std::string_view id) const { return GetSkill(Hash(id)); }
float CharacterDataCache::GetResistance(std::string_view id) const { return GetResistance(Hash(id)); }
float CharacterDataCache::GetArmor(std::string_view id) const { return GetArmor(Hash(id)); }
MinMaxFloat CharacterDataCache::GetIncreaseDamage(std::string_view id) const { return GetIncreaseDamage(Hash(id)); }
int32_t CharacterDataCache::GetEquipmentSet(std::string_view id) const { return GetEquipmentSet(Hash(id)); }

// ---------------------------------------------------------------- the caches of characters

CharacterDataCache& CharacterDataCacheManager::GetCaches(const ICharacterData& character) {
  if (!character.dataCache_) character.dataCache_ = std::make_shared<CharacterDataCache>();
  character.dataCache_->MakeCache(character);
  return *character.dataCache_;
}

void CharacterDataCacheManager::MarkToMakeCaches(const ICharacterData& character) {
  MarkListChange(character);
  if (character.dataCache_) character.dataCache_->madeFrom_.reset();
}

void CharacterDataCacheManager::MarkListChange(const ICharacterData& character) {
  if (character.dataCache_) character.dataCache_->isRecaching = true;
}

}  // namespace Kalvora
