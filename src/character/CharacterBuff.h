// A buff on a character: whose it is by type and data id, its level, and the time it has left. What it gives at that
// level is worked out once and kept.
//
//   on the wire: id text, type byte, dataId packed int, level packed short, buffRemainsDuration float
#pragma once

#include "core/EntityInfo.h"
#include "gamedata/Bonus.h"

namespace Kalvora {

struct Buff;

enum class BuffType : uint8_t { SkillBuff, SkillDebuff, PotionBuff, GuildSkillBuff, StatusEffect };

class CharacterBuff {
 public:
  std::string id;
  BuffType type = BuffType::SkillBuff;
  int32_t dataId = 0;
  int16_t level = 0;
  float buffRemainsDuration = 0;

  EntityInfo buffApplier;  // known to the server alone

  static const CharacterBuffPtr Empty;  // for comparing, never for storing
  static CharacterBuffPtr Create(BuffType type, int32_t dataId, int16_t level);

  void Apply(const EntityInfo& applier);
  void Update(float deltaTime) { buffRemainsDuration -= deltaTime; }
  bool ShouldRemove() const { return buffRemainsDuration <= 0; }

  void Serialize(ByteWriter& writer) const;
  void Deserialize(ByteReader& reader);

  // What it gives; the same object until type, data id or level change.
  struct Cache {
    Cache();
    BaseSkill* skill = nullptr;
    BaseItem* item = nullptr;
    GuildSkill* guildSkill = nullptr;
    StatusEffect* statusEffect = nullptr;
    const Buff* buff;  // never null
    const Gift* gift = &Gift::Empty;
    float duration = 0;
    int32_t recoveryHp = 0, recoveryMp = 0, recoveryStamina = 0, recoveryFood = 0, recoveryWater = 0;
    DamageMap damageOverTimes;
    int32_t maxStack = 0;
    std::string key;  // "SkillBuff_1234"
  };
  const Cache& MakeCache() const {
    const bool isMade = dataId == cachedDataId_ && type == cachedType_ && level == cachedLevel_;
    return isMade ? cache_ : RemakeCache();
  }
  const Buff& GetBuff() const { return *MakeCache().buff; }
  const Gift& GetGift() const { return *MakeCache().gift; }
  BaseSkill* GetSkill() const { return MakeCache().skill; }
  BaseItem* GetItem() const { return MakeCache().item; }
  GuildSkill* GetGuildSkill() const { return MakeCache().guildSkill; }
  StatusEffect* GetStatusEffect() const { return MakeCache().statusEffect; }
  float GetDuration() const { return MakeCache().duration; }
  int32_t MaxStack() const { return MakeCache().maxStack; }
  const std::string& GetKey() const { return MakeCache().key; }

 private:
  const Cache& RemakeCache() const;
  mutable Cache cache_;
  mutable BuffType cachedType_ = BuffType::SkillBuff;
  mutable int32_t cachedDataId_ = 0;
  mutable int16_t cachedLevel_ = 0;
};

}  // namespace Kalvora
