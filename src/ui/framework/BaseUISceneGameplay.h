// The windows of a game in progress, as the rest of the game knows them. The player's controller makes them when it
// takes a character; it and the views ask and tell them through this class. What they look like is up to the class that
// derives from it: it fills the operations below, and those of the two interfaces.
//
// Here is only the combat text over hit characters: one at a time for each, so that all can be read.
#pragma once

#include <deque>
#include <optional>

#include "engine/object/GameObject.h"
#include "ui/framework/IItemUIVisibilityManager.h"

namespace Kalvora {

class ICraftingQueueSource;
class UICombatText;
class WorkbenchEntity;
enum class CombatAmountType : uint8_t;

class BaseUISceneGameplay : public Described<BaseUISceneGameplay, Component>,
                            public virtual IItemUIVisibilityManager,
                            public virtual IItemsContainerUIVisibilityManager {
 public:
  static void Describe(ClassBuilder<BaseUISceneGameplay>& windows);
  static BaseUISceneGameplay* Singleton();  // the one that woke last

  Ref<GameObject> combatTextTransform;  // combat texts are made below it
  Ref<UICombatText> uiCombatTextMiss;
  Ref<UICombatText> uiCombatTextNormalDamage;
  Ref<UICombatText> uiCombatTextCriticalDamage;
  Ref<UICombatText> uiCombatTextBlockedDamage;
  Ref<UICombatText> uiCombatTextHpRecovery;
  Ref<UICombatText> uiCombatTextMpRecovery;
  Ref<UICombatText> uiCombatTextStaminaRecovery;
  Ref<UICombatText> uiCombatTextFoodRecovery;
  Ref<UICombatText> uiCombatTextWaterRecovery;
  Ref<UICombatText> uiCombatTextHpDecrease;
  Ref<UICombatText> uiCombatTextMpDecrease;
  Ref<UICombatText> uiCombatTextStaminaDecrease;
  Ref<UICombatText> uiCombatTextFoodDecrease;
  Ref<UICombatText> uiCombatTextWaterDecrease;

  // ---- what the controller asks in every frame
  virtual bool IsBlockController();                       // the player reads or types: the character stands still
  virtual bool IsPointerOverUIObject() { return false; }  // presses are not meant for the world

  // ---- what it tells. A null entity: none any more.
  // The time to listen to the character ...
  virtual void OnControllerSetup(BasePlayerCharacterEntity& characterEntity) = 0;
  virtual void OnControllerDesetup(BasePlayerCharacterEntity& characterEntity) = 0;  // ... and to stop
  virtual void SetTargetEntity(BaseGameEntity* entity) = 0;
  virtual void SetActivePlayerCharacter(BasePlayerCharacterEntity* playerCharacter) = 0;

  // ---- people and quests, by the ids of their data
  virtual void ShowNpcDialog(int32_t npcDialogDataId) = 0;
  virtual void HideNpcDialog() = 0;
  virtual void ShowQuestRewardItemSelection(int32_t questDataId) = 0;
  virtual void HideQuestRewardItemSelection() = 0;

  // ---- buildings: one that is being placed, and one that stands
  virtual void ShowConstructBuildingDialog(BuildingEntity* buildingEntity) = 0;
  virtual void HideConstructBuildingDialog() = 0;
  virtual void ShowCurrentBuildingDialog(BuildingEntity* buildingEntity) = 0;
  virtual void HideCurrentBuildingDialog() = 0;
  virtual void ShowWorkbenchDialog(WorkbenchEntity& workbenchEntity) = 0;
  virtual void ShowCraftingQueueItemsDialog(ICraftingQueueSource& source) = 0;

  virtual bool IsDealingDialogVisibleWithDealingState() = 0;  // and the trade still takes offers

  // ---- combat texts. Entities report each amount; those too far from the player are left out.
  void PrepareCombatText(DamageableEntity& damageableEntity, CombatAmountType combatAmountType, int32_t amount);
  void SpawnCombatText(GameObject& followingTransform, CombatAmountType combatAmountType, int32_t amount);
  void SpawnCombatText(GameObject& followingTransform, const UICombatText* combatText, int32_t amount);

  void Awake() override;
  void OnEnable() override;
  void Update() override;
  void OnDisable() override;

 private:
  const UICombatText* CombatTextOf(CombatAmountType type) const;
  struct SpawningCombatTexts {
    Ref<DamageableEntity> entity;
    std::deque<std::pair<CombatAmountType, int32_t>> amounts;
    std::optional<double> lastTime;
  };
  std::vector<SpawningCombatTexts> spawningCombatTexts_;  // one for each that was hit and is still there
};

}  // namespace Kalvora
