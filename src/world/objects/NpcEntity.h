// Somebody to talk to. Anybody's program may ask whether he has a quest for a character: that is shown over his head.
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
  // Where his name, his marker on the map and his quest mark are; not set: himself.
  Ref<GameObject> characterUiTransform, miniMapUiTransform, questIndicatorContainer;

  BaseNpcDialog* StartDialog() const;
  void SetStartDialog(BaseNpcDialog* dialog);
  void PrepareRelatesData() override;

  // ---- what his quests are to a character
  bool HaveNewQuests(IPlayerCharacterData* character) const;
  bool HaveInProgressQuests(IPlayerCharacterData* character) const;
  bool HaveTasksDoneQuests(IPlayerCharacterData* character) const;
  // Adds the quests that a talk from this dialog on leads to.
  static void FindQuestFromDialog(IPlayerCharacterData& character, std::set<int32_t>& questIds,
                                  const BaseNpcDialog* baseDialog, std::set<const BaseNpcDialog*>& foundDialogs);

  // ---- on clients: what hangs on him, in place of the one before
  Ref<UINpcEntity> uiNpcEntity;
  Ref<NpcQuestIndicator> questIndicator;
  void InstantiateUI(const Ref<UINpcEntity>& prefab);
  void InstantiateQuestIndicator(const Ref<NpcQuestIndicator>& prefab);

  // What he has to say on this map. Clients know only his template, and the mark over his head asks there.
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
