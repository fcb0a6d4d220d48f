// What people in the world say, as a graph: each node shows a text, and menus that lead on, or something to do: take a
// quest, buy, craft, travel. The server walks the graph; the player's window shows the node it is told by number, so
// every peer must give a node the same number.
#pragma once

#include "core/Amounts.h"
#include "core/BaseGameData.h"
#include "core/Placements.h"
#include "engine/object/Event.h"
#include "gamedata/ItemCraft.h"

namespace Kalvora {

class BaseNpcDialog : public Described<BaseNpcDialog, Asset>, public virtual IGameData {
 public:
  static void Describe(ClassBuilder<BaseNpcDialog>& dialog);
  std::string title;
  std::vector<LanguageData> titles;
  std::string description;
  std::vector<LanguageData> descriptions;
  engine::Sprite* icon = nullptr;

  const std::string& Id() const override { return Name(); }
  int32_t DataId() const override;  // follows the name
  std::string Title() const;
  std::string Description() const;

  virtual bool IsPassMenuCondition(const IPlayerCharacterData&) const { return true; }  // may a menu lead here?
  virtual bool ValidateDialog(BasePlayerCharacterEntity& character) const = 0;
  virtual void GoToNextDialog(BasePlayerCharacterEntity& character, uint8_t menuIndex) = 0;  // on the server
  virtual bool IsShop() const = 0;
  virtual void RenderUI(UINpcDialog& view) = 0;
  virtual void UnrenderUI(UINpcDialog& view) = 0;
  static BaseNpcDialog* GetValidatedDialogOrNull(BaseNpcDialog* dialog, BasePlayerCharacterEntity& character);
};

enum class NpcDialogType : uint8_t {
  Normal,
  Quest,
  Shop,
  CraftItem,
  SaveRespawnPoint,
  Warp,
  RefineItem,
  PlayerStorage,
  GuildStorage,
  DismantleItem,
  RepairItem
};
enum class NpcDialogConditionType : uint8_t {
  LevelMoreThanOrEqual,
  LevelLessThanOrEqual,
  QuestNotStarted,
  QuestOngoing,
  QuestTasksCompleted,
  QuestCompleted,
  FactionIs,
  PlayerCharacterIs,
  Custom = 254
};

struct NpcDialogCondition {
  NpcDialogConditionType conditionType = NpcDialogConditionType::LevelMoreThanOrEqual;
  PlayerCharacter* playerCharacter = nullptr;
  Faction* faction = nullptr;
  class Quest* quest = nullptr;
  int32_t level = 0;
  engine::Condition<IPlayerCharacterData*> conditionData;  // Custom: a method of a designer's object
  static void Describe(ClassBuilder<NpcDialogCondition>& condition);

  bool IsPass(IPlayerCharacterData& character) const;
};

struct NpcDialogMenu {
  std::string title;
  std::vector<LanguageData> titles;
  std::vector<NpcDialogCondition> showConditions;
  bool isCloseMenu = false;
  BaseNpcDialog* dialog = nullptr;
  static void Describe(ClassBuilder<NpcDialogMenu>& menu);

  std::string Title() const;
  bool IsPassConditions(IPlayerCharacterData& character) const;
};

struct NpcSellItem {
  BaseItem* item = nullptr;
  int32_t sellPrice = 0;
  std::vector<CurrencyAmount> sellPrices;
  static void Describe(ClassBuilder<NpcSellItem>& item);
};

class NpcDialog : public Described<NpcDialog, BaseNpcDialog> {
 public:
  static constexpr uint8_t QUEST_ACCEPT_MENU_INDEX = 0, QUEST_DECLINE_MENU_INDEX = 1, QUEST_ABANDON_MENU_INDEX = 2,
                           QUEST_COMPLETE_MENU_INDEX = 3;
  static constexpr uint8_t CONFIRM_MENU_INDEX = 0, CANCEL_MENU_INDEX = 1;

  static void Describe(ClassBuilder<NpcDialog>& dialog);
  NpcDialogType type = NpcDialogType::Normal;
  std::vector<NpcDialogMenu> menus;
  // Quest
  class Quest* quest = nullptr;
  BaseNpcDialog* questAcceptedDialog = nullptr;
  BaseNpcDialog* questDeclinedDialog = nullptr;
  BaseNpcDialog* questAbandonedDialog = nullptr;
  BaseNpcDialog* questCompletedDialog = nullptr;
  // Shop
  std::vector<NpcSellItem> sellItems;
  // CraftItem
  struct ItemCraft itemCraft;
  BaseNpcDialog* craftDoneDialog = nullptr;
  BaseNpcDialog* craftItemWillOverwhelmingDialog = nullptr;
  BaseNpcDialog* craftNotMeetRequirementsDialog = nullptr;
  BaseNpcDialog* craftCancelDialog = nullptr;
  // SaveRespawnPoint
  BaseMapInfo* saveRespawnMap = nullptr;
  Vector3 saveRespawnPosition;
  BaseNpcDialog* saveRespawnConfirmDialog = nullptr;
  BaseNpcDialog* saveRespawnCancelDialog = nullptr;
  // Warp
  WarpPortalType warpPortalType = WarpPortalType::Default;
  BaseMapInfo* warpMap = nullptr;
  Vector3 warpPosition;
  bool warpOverrideRotation = false;
  Vector3 warpRotation;
  BaseNpcDialog* warpCancelDialog = nullptr;
  // Where "no" leads, for the other kinds
  BaseNpcDialog* refineItemCancelDialog = nullptr;
  BaseNpcDialog* dismantleItemCancelDialog = nullptr;
  BaseNpcDialog* storageCancelDialog = nullptr;
  BaseNpcDialog* repairItemCancelDialog = nullptr;

  // For the Custom condition of a menu: "conditionData": "data/dialogs/NanGuildChest.IsInGuild"
  bool IsInGuild(IPlayerCharacterData* character);

  bool IsShop() const override { return type == NpcDialogType::Shop; }
  bool IsPassMenuCondition(const IPlayerCharacterData& character) const override;
  bool ValidateDialog(BasePlayerCharacterEntity& character) const override;
  void PrepareRelatesData() override;

  // ---- walking on: NpcDialog_Next.cpp
  void GoToNextDialog(BasePlayerCharacterEntity& character, uint8_t menuIndex) override;

  // ---- in its window: NpcDialog_View.cpp
  void RenderUI(UINpcDialog& view) override;
  void UnrenderUI(UINpcDialog& view) override;
};

class NpcDialogGraph : public Described<NpcDialogGraph, Asset> {
 public:
  static void Describe(ClassBuilder<NpcDialogGraph>& graph);
  std::vector<BaseNpcDialog*> nodes;

  // The nodes, named after the graph and their place in it ("Smith 0", "Smith 1"): their numbers follow from that.
  std::vector<BaseNpcDialog*> GetDialogs();
};

}  // namespace Kalvora
