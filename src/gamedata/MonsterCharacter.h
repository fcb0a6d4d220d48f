// A kind of monster: how it behaves, fights and is rewarded. Its numbers hold at defaultLevel and are adjusted from
// there.
#pragma once

#include <functional>
#include <optional>

#include "gamedata/BaseCharacter.h"
#include "gamedata/Buff.h"
#include "gamedata/DamageInfo.h"

namespace Kalvora {

enum class MonsterCharacteristic : uint8_t { Normal, Aggressive, Assist, NoHarm };

class MonsterCharacter : public Described<MonsterCharacter, BaseCharacter> {
 public:
  static void Describe(ClassBuilder<MonsterCharacter>& monster);
  int16_t defaultLevel = 1;
  MonsterCharacteristic characteristic = MonsterCharacteristic::Normal;
  uint16_t allyId = 0;  // those with the same number help each other
  float wanderMoveSpeed = 1;
  float visualRange = 5;
  std::vector<MonsterSkill> skills;
  Buff summonerBuff;  // for its summoner
  DamageInfo damageInfo;
  DamageIncremental damageAmount;
  float moveSpeedRateWhileAttacking = 0;
  IncrementalMinMaxInt randomExp;
  IncrementalMinMaxInt randomGold;
  std::vector<CurrencyRandomAmount> randomCurrencies;
  std::vector<ItemDrop> randomItems;
  std::vector<ItemDropTable*> itemDropTables;
  uint8_t maxDropItems = 5;
  // Older forms, moved into the fields above when the data is registered.
  int32_t randomExpMin = 0, randomExpMax = 0;
  int32_t randomGoldMin = 0, randomGoldMax = 0;
  ItemDropTable* itemDropTable = nullptr;

  const CharacterStatsIncremental& Stats() const override;
  const std::vector<AttributeIncremental>& Attributes() const override;
  const std::vector<ResistanceIncremental>& Resistances() const override;
  const std::vector<ArmorIncremental>& Armors() const override;
  const DamageIncremental& DamageAmount() const;
  const IncrementalMinMaxInt& AdjustedRandomExp() const;
  const IncrementalMinMaxInt& AdjustedRandomGold() const;
  const SkillMap& CacheSkillLevels() const override;
  bool Validate() override;
  void PrepareRelatesData() override;

  // ---- what a kill gives and what it does next, drawn by the server: MonsterCharacter_Rewards.cpp
  virtual int32_t RandomExp(int16_t level) const;
  virtual int32_t RandomGold(int16_t level) const;
  virtual void RandomItems(const std::function<void(BaseItem* item, int16_t amount)>& onRandomItem) const;
  virtual void RandomCurrencies(const std::function<void(Currency* currency, int32_t amount)>& onRandomCurrency) const;
  const std::vector<ItemDrop>& CacheRandomItems() const;
  const std::vector<CurrencyRandomAmount>& CacheRandomCurrencies() const;
  // The skill it uses next, if any.
  virtual bool RandomSkill(const BaseMonsterCharacterEntity& entity, BaseSkill*& skill, int16_t& level) const;

 private:
  struct Adjusted {
    CharacterStatsIncremental stats;
    std::vector<AttributeIncremental> attributes;
    std::vector<ResistanceIncremental> resistances;
    std::vector<ArmorIncremental> armors;
    DamageIncremental damageAmount;
    IncrementalMinMaxInt exp, gold;
  };
  bool IsAdjusted() const { return defaultLevel > 1; }  // else the numbers hold as they stand
  const Adjusted& GetAdjusted() const;
  mutable std::optional<Adjusted> adjusted_;
  mutable std::optional<SkillMap> skillLevels_;
  mutable std::optional<std::vector<ItemDrop>> randomItems_;
  mutable std::optional<std::vector<CurrencyRandomAmount>> randomCurrencies_;
  // In the order in which they come next, shared by all monsters of the kind.
  mutable std::vector<ItemDrop> certainDropItems_, uncertainDropItems_;
  mutable std::vector<MonsterSkill> nextSkills_;
};

}  // namespace Kalvora
