// A creature that a character has called: where it comes from, and how it is, so that a pet keeps what it has learned.
//
//   on the wire: type byte; unless None: dataId packed int, for Skill summonRemainsDuration float, objectId packed uint,
//   level packed short, exp, currentHp, currentMp packed ints
#pragma once

#include "gamedata/Bonus.h"

namespace Kalvora {

enum class SummonType : uint8_t { None, Skill, PetItem, Custom = 255 };

class CharacterSummon {
 public:
  SummonType type = SummonType::None;
  int32_t dataId = 0;
  float summonRemainsDuration = 0;
  uint32_t objectId = 0;
  int16_t level = 0;
  int32_t exp = 0;
  int32_t currentHp = 0;
  int32_t currentMp = 0;

  static const CharacterSummonPtr Empty;  // for comparing, never for storing
  static CharacterSummonPtr Create(SummonType type, int32_t dataId);

  // ---- on the server
  void Summon(BaseCharacterEntity& summoner, int16_t summonLevel, float duration, int32_t summonExp = 0);
  // As it was when it was put away.
  void Summon(BaseCharacterEntity& summoner, int16_t summonLevel, float duration, int32_t summonExp,
              int32_t summonCurrentHp, int32_t summonCurrentMp);
  void UnSummon(BaseCharacterEntity& summoner);  // a pet becomes an item again. The caller takes it off the list.
  void Update(float deltaTime);
  bool ShouldRemove() const;  // it is dead, or its time is over

  // How it is now, as far as this program sees it, or else how it was when last told.
  BaseMonsterCharacterEntity* CacheEntity() const;
  int16_t Level() const;
  int32_t Exp() const;
  int32_t CurrentHp() const;
  int32_t CurrentMp() const;

  void Serialize(ByteWriter& writer) const;
  void Deserialize(ByteReader& reader);

  // What the summoner gets from it. That is settled by the level at which it was called, the only one that every
  // program knows: whatever it learns later, the summoner's totals stay the same everywhere.
  struct Cache {
    Ref<BaseMonsterCharacterEntity> prefab;
    const Gift* gift = &Gift::Empty;
  };
  const Cache& MakeCache() const;
  const Gift& GetGift() const { return *MakeCache().gift; }

 private:
  mutable Cache cache_;
  mutable SummonType cachedType_ = SummonType::None;
  mutable int32_t cachedDataId_ = 0;
  mutable int16_t cachedLevel_ = 0;  // 0: not called yet
};

}  // namespace Kalvora
