/*
 * Works out what a piece of equipment gives: armor, damage, and the bonuses of the piece and its
 * sockets. Armor, damage and the two bonuses are computed anew on each call from the item's views
 * and public fields. GetGift joins the bonuses and keeps the result in a mutable member, so a
 * const item can still be changed by that call.
 */
#include "character/BaseGameplayRule.h"
#include "character/CharacterItem.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemExtension.h"

namespace Kalvora {

// ---------------------------------------------------------------- the piece itself

float CharacterItem::GetEquipmentStatsRate() const {
  return GameInstance::Singleton()->gameplayRule->GetEquipmentStatsRate(*this);
}
std::pair<DamageElement*, float> CharacterItem::GetArmorAmount() const {
  if (!GetDefendItem()) return {};
  return ItemExtension::GetArmorAmount(GetDefendItem(), level, GetEquipmentStatsRate());
}
std::pair<DamageElement*, MinMaxFloat> CharacterItem::GetDamageAmount(const ICharacterData& character) const {
  if (!GetWeaponItem()) return {};
  return ItemExtension::GetDamageAmount(GetWeaponItem(), level, GetEquipmentStatsRate(), character);
}
Bonus CharacterItem::GetIncreases() const { return ItemExtension::GetIncreases(GetEquipmentItem(), level, randomSeed); }

// A socket may name anything, or what the game no longer has.
Bonus CharacterItem::GetSocketsIncreases() const {
  Bonus sum;
  if (!GetEquipmentItem()) return sum;
  for (const int32_t enhancerId : sockets) {
    BaseItem* enhancer = enhancerId == 0 ? nullptr : GameInstance::Items().Get(enhancerId);
    if (!ItemExtension::IsSocketEnhancer(enhancer)) continue;
    if (const auto* effect = engine::Cast<ISocketEnhancerItem>(enhancer)) sum += effect->SocketEnhanceEffect();
  }
  return sum;
}

// ---------------------------------------------------------------- kept with the piece

struct CharacterItem::KeptGift {
  Gift gift;
  int32_t dataId;
  int16_t level, randomSeed;
  std::vector<int32_t> sockets;
};

const Gift& CharacterItem::GetGift() const {
  // The inputs are compared with the copies kept beside the gift, so fields can be written
  // directly: sockets going from {12, 0} to {12, 7} make the next call rebuild it.
  if (!gift_ || gift_->dataId != dataId || gift_->level != level || gift_->randomSeed != randomSeed ||
      gift_->sockets != sockets) {
    const Bonus piece = GetIncreases(), inSockets = GetSocketsIncreases();
    // A rebuild replaces the kept object and never alters it. A reference returned earlier may end
    // here, so don't hold one across changes.
    gift_ = std::make_shared<const KeptGift>(Gift({&piece, &inSockets}), dataId, level, randomSeed, sockets);
  }
  return gift_->gift;
}

}  // namespace Kalvora
