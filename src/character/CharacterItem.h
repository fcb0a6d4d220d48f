// One item that a character has: a slot of the inventory or a storage, a worn piece, what is in a hand. It names its
// item by data id and keeps what belongs to this one piece. Several lists may hold the same one; only Clone makes
// another.
//
//   flags byte (2 equipment, 4 weapon, 8 pet); id text; expireTime packed long; dataId packed int; level, amount packed shorts;
//   equipSlotIndex byte; lockRemainsDuration float;
//   equipment: durability float, exp packed int, socket count byte, each socket packed int, randomSeed packed short
//   weapon: ammo packed short          pet: exp packed int
#pragma once

#include "gamedata/Bonus.h"

namespace Kalvora {

enum class CharacterItemSyncState : uint8_t { None = 0, IsEquipment = 2, IsWeapon = 4, IsPet = 8 };

class CharacterItem {
 public:
  std::string id;
  int32_t dataId = 0;  // 0: no item
  int16_t level = 0;
  int16_t amount = 0;
  uint8_t equipSlotIndex = 0;
  float durability = 0;
  int32_t exp = 0;                // of a pet
  float lockRemainsDuration = 0;  // seconds until it can be used
  int64_t expireTime = 0;         // Unix seconds; 0: never
  int16_t randomSeed = 0;
  int16_t ammo = 0;              // loaded
  std::vector<int32_t> sockets;  // the enhancer in each; 0: empty

  static const CharacterItemPtr Empty;  // for comparing, never for storing

  static CharacterItemPtr Create(int32_t dataId, int16_t level = 1, int16_t amount = 1);
  static CharacterItemPtr Create(const BaseItem& item, int16_t level = 1, int16_t amount = 1);
  static CharacterItemPtr CreateEmptySlot();
  CharacterItemPtr Clone(bool generateNewId = false) const;

  void Serialize(ByteWriter& writer) const;
  void Deserialize(ByteReader& reader);

  // ---- the item behind it, as what it is; none when it is something else or unknown
  BaseItem* GetItem() const { return GetViews().item; }
  IUsableItem* GetUsableItem() const { return GetViews().usable; }
  IEquipmentItem* GetEquipmentItem() const { return GetViews().equipment; }
  IDefendEquipmentItem* GetDefendItem() const { return GetViews().defend; }
  IArmorItem* GetArmorItem() const { return GetViews().armor; }
  IWeaponItem* GetWeaponItem() const { return GetViews().weapon; }
  IShieldItem* GetShieldItem() const { return GetViews().shield; }
  IPotionItem* GetPotionItem() const { return GetViews().potion; }
  IAmmoItem* GetAmmoItem() const { return GetViews().ammo; }
  IBuildingItem* GetBuildingItem() const { return GetViews().building; }
  IPetItem* GetPetItem() const { return GetViews().pet; }
  ISocketEnhancerItem* GetSocketEnhancerItem() const { return GetViews().socketEnhancer; }
  IMountItem* GetMountItem() const { return GetViews().mount; }
  ISkillItem* GetSkillItem() const { return GetViews().skill; }

  // ---- its state
  int16_t GetMaxStack() const;
  bool IsFull() const { return amount == GetMaxStack(); }
  float GetMaxDurability() const;
  bool IsBroken() const { return GetMaxDurability() > 0 && durability <= 0; }
  bool IsLock() const { return lockRemainsDuration > 0; }
  void Lock(float duration) { lockRemainsDuration = duration; }
  void Update(float deltaTime) { lockRemainsDuration -= deltaTime; }
  bool ShouldRemove(int64_t currentTime) const { return expireTime > 0 && expireTime < currentTime; }
  bool IsAmmoEmpty() const;
  bool IsAmmoFull() const;
  int32_t GetNextLevelExp() const;

  // ---- what it gives: CharacterItem_Stats.cpp. Nothing for what isn't equipment.
  float GetEquipmentStatsRate() const;
  std::pair<DamageElement*, float> GetArmorAmount() const;
  std::pair<DamageElement*, MinMaxFloat> GetDamageAmount(const ICharacterData& character) const;
  Bonus GetIncreases() const;
  Bonus GetSocketsIncreases() const;
  const Gift& GetGift() const;  // both, for totals; worked out once, until its data, level, seed or sockets change

  // ---- its sockets as text ("12;0;"): CharacterItem.cpp
  std::string WriteSockets(char separator) const;
  void ReadSockets(std::string_view text, char separator);

 private:
  struct Views {
    BaseItem* item = nullptr;
    IUsableItem* usable = nullptr;
    IEquipmentItem* equipment = nullptr;
    IDefendEquipmentItem* defend = nullptr;
    IArmorItem* armor = nullptr;
    IWeaponItem* weapon = nullptr;
    IShieldItem* shield = nullptr;
    IPotionItem* potion = nullptr;
    IAmmoItem* ammo = nullptr;
    IBuildingItem* building = nullptr;
    IPetItem* pet = nullptr;
    ISocketEnhancerItem* socketEnhancer = nullptr;
    IMountItem* mount = nullptr;
    ISkillItem* skill = nullptr;
  };
  const Views& GetViews() const { return dataId == viewedDataId_ ? views_ : FindViews(); }
  const Views& FindViews() const;
  mutable Views views_;
  mutable int32_t viewedDataId_ = 0;

  struct KeptGift;
  mutable std::shared_ptr<const KeptGift> gift_;
};

}  // namespace Kalvora
