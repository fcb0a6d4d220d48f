// An NPC to talk to. Each client checks whether it has a quest for the own character, and shows that over its head.
#pragma once

#include <set>

#include "entities/BaseGameEntity.h"

namespace Kalvora {

class NpcEntity : public Described<NpcEntity, BaseGameEntity> {
 public:
  static void Describe(ClassBuilder<NpcEntity>& npc);

  // ---- set by the designer
  BaseNpcDialog* startDialog = nullptr;
  NpcDialogGraph* graph = nullptr;  // goes before that, unless it is empty
  // Where the NPC's name, marker on the map and quest mark are; not set: the NPC itself.
  Ref<GameObject> characterUiTransform, miniMapUiTransform, questIndicatorContainer;

  BaseNpcDialog* StartDialog() const;
  void SetStartDialog(BaseNpcDialog* dialog);
  void PrepareRelatesData() override;

  // ---- what the NPC's quests are to a character
  bool HaveNewQuests(IPlayerCharacterData* character) const;
  bool HaveInProgressQuests(IPlayerCharacterData* character) const;
  bool HaveTasksDoneQuests(IPlayerCharacterData* character) const;
  bool HaveQuestsToTalkAbout(IPlayerCharacterData* character) const;  // one in progress leads here
  // Adds the quests that a talk from this dialog on leads to.
  static void FindQuestFromDialog(IPlayerCharacterData& character, std::set<int32_t>& questIds,
                                  const BaseNpcDialog* baseDialog, std::set<const BaseNpcDialog*>& foundDialogs);
  // The first NPC, on this map or else on any, whose dialogs lead the character to the quest.
  struct NpcLocation {
    std::string name;                  // empty: no NPC
    const BaseMapInfo* map = nullptr;  // none: this one
  };
  static NpcLocation FindTurnInNpc(const Quest& quest, IPlayerCharacterData& character);

  // ---- on clients: what hangs on the NPC, in place of the one before
  Ref<UINpcEntity> uiNpcEntity;
  Ref<NpcQuestIndicator> questIndicator;
  void InstantiateUI(const Ref<UINpcEntity>& prefab);
  void InstantiateQuestIndicator(const Ref<NpcQuestIndicator>& prefab);

  // The NPC's first dialog on this map. Clients know only its template, and the mark over its head asks there.
  engine::SyncField<int32_t> startDialogId{*this};

 protected:
  void EntityAwake() override;
  void EntityStart() override;
  void OnSetup() override;

 private:
  BaseNpcDialog* OwnStartDialog() const;
  void TellStartDialog();
  void RegisterDialogs() const;
  std::set<int32_t> QuestsFor(IPlayerCharacterData& character) const;
};

}  // namespace Kalvora
