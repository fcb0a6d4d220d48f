// The base of every kind of item. What a character carries (CharacterItem) names its item by DataId; this is the shared
// definition. Also the services that change one carried item for a price.
#pragma once

#include <functional>

#include "core/BaseGameData.h"
#include "core/Names.h"
#include "gamedata/IItem.h"

namespace Kalvora {

// An offer of the item for the cash shop.
struct CashShopItemGeneratingData {
  int16_t amount = 0;
  int32_t sellPriceCash = 0;
  int32_t sellPriceGold = 0;
  static void Describe(ClassBuilder<CashShopItemGeneratingData>& data);
};

class BaseItem : public Described<BaseItem, BaseGameData>, public virtual IItem {
 public:
  static void Describe(ClassBuilder<BaseItem>& item);
  int32_t sellPrice = 0;
  float weight = 0;
  int16_t maxStack = 1;
  class ItemRefine* itemRefine = nullptr;
  float lockDuration = 0;  // seconds for which a new piece can't be used
  Ref<GameObject> dropModel;
  int32_t dismantleReturnGold = 0;  // for each
  std::vector<ItemAmount> dismantleReturnItems;
  std::vector<CashShopItemGeneratingData> cashShopItemGeneratingList;

  int32_t DataId() const override { return BaseGameData::DataId(); }
  Ref<GameObject> DropModel() const override { return dropModel; }
  int32_t SellPrice() const override { return sellPrice; }
  float Weight() const override { return weight; }
  int16_t MaxStack() const override { return maxStack; }
  class ItemRefine* ItemRefine() const override { return itemRefine; }
  int32_t MaxLevel() const override;
  float LockDuration() const override { return lockDuration; }
  int32_t DismantleReturnGold() const override { return dismantleReturnGold; }
  const std::vector<ItemAmount>& DismantleReturnItems() const override { return dismantleReturnItems; }

  std::string Title() const override;  // in the colour of its rarity
  virtual std::string RarityTitle() const;
  virtual std::string TypeTitle() const = 0;
  bool Validate() override;
  void GenerateCashShopItems();

  // ---- refining: BaseItem_Refine.cpp. A refusal answers false and says why.
  using OnChanged = std::function<void(const CharacterItemPtr& changed)>;
  using OnDestroyed = std::function<void()>;
  bool CanRefine(const IPlayerCharacterData& character, int16_t level, UITextKeys& gameMessage) const;
  static bool RefineItem(IPlayerCharacterData& character, const CharacterItemPtr& refiningItem,
                         const OnChanged& onRefine, const OnDestroyed& onDestroy, UITextKeys& gameMessage);
  static bool RefineRightHandItem(IPlayerCharacterData& character, UITextKeys& gameMessage);
  static bool RefineLeftHandItem(IPlayerCharacterData& character, UITextKeys& gameMessage);
  static bool RefineEquipItem(IPlayerCharacterData& character, int32_t index, UITextKeys& gameMessage);
  static bool RefineNonEquipItem(IPlayerCharacterData& character, int32_t index, UITextKeys& gameMessage);

  // ---- repairing: BaseItem_Repair.cpp
  ItemRepairPrice GetRepairPrice(float durability, float& maxDurability) const;
  bool CanRepair(const IPlayerCharacterData& character, float durability, float& maxDurability,
                 ItemRepairPrice& repairPrice, UITextKeys& gameMessage) const;
  static bool RepairItem(IPlayerCharacterData& character, const CharacterItemPtr& repairingItem,
                         const OnChanged& onRepaired, UITextKeys& gameMessage);
  static bool RepairRightHandItem(IPlayerCharacterData& character, UITextKeys& gameMessage);
  static bool RepairLeftHandItem(IPlayerCharacterData& character, UITextKeys& gameMessage);
  static bool RepairEquipItem(IPlayerCharacterData& character, int32_t index, UITextKeys& gameMessage);
  static bool RepairNonEquipItem(IPlayerCharacterData& character, int32_t index, UITextKeys& gameMessage);

  // ---- sockets: BaseItem_Sockets.cpp
  static bool EnhanceSocketItem(IPlayerCharacterData& character, const CharacterItemPtr& enhancingItem,
                                int32_t enhancerId, int32_t socketIndex, const OnChanged& onEnhanceSocket,
                                UITextKeys& gameMessage);
  static bool EnhanceSocketRightHandItem(IPlayerCharacterData& character, int32_t enhancerId, int32_t socketIndex,
                                         UITextKeys& gameMessage);
  static bool EnhanceSocketLeftHandItem(IPlayerCharacterData& character, int32_t enhancerId, int32_t socketIndex,
                                        UITextKeys& gameMessage);
  static bool EnhanceSocketEquipItem(IPlayerCharacterData& character, int32_t index, int32_t enhancerId,
                                     int32_t socketIndex, UITextKeys& gameMessage);
  static bool EnhanceSocketNonEquipItem(IPlayerCharacterData& character, int32_t index, int32_t enhancerId,
                                        int32_t socketIndex, UITextKeys& gameMessage);
  static bool RemoveEnhancerFromItem(IPlayerCharacterData& character, const CharacterItemPtr& enhancedItem,
                                     int32_t socketIndex, bool returnEnhancer, const OnChanged& onRemoveEnhancer,
                                     UITextKeys& gameMessage);
  static bool RemoveEnhancerFromRightHandItem(IPlayerCharacterData& character, int32_t socketIndex, bool returnEnhancer,
                                              UITextKeys& gameMessage);
  static bool RemoveEnhancerFromLeftHandItem(IPlayerCharacterData& character, int32_t socketIndex, bool returnEnhancer,
                                             UITextKeys& gameMessage);
  static bool RemoveEnhancerFromEquipItem(IPlayerCharacterData& character, int32_t index, int32_t socketIndex,
                                          bool returnEnhancer, UITextKeys& gameMessage);
  static bool RemoveEnhancerFromNonEquipItem(IPlayerCharacterData& character, int32_t index, int32_t socketIndex,
                                             bool returnEnhancer, UITextKeys& gameMessage);

  // ---- dismantling: BaseItem_Dismantle.cpp
  static std::vector<ItemAmount> GetDismantleReturnItems(const CharacterItemPtr& dismantlingItem, int16_t amount);
};

}  // namespace Kalvora
