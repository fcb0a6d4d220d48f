/*
 * Gives an NPC its first dialog, hangs its name and quest mark on it, and works out what its
 * quests mean to a character. The server syncs the id of the first dialog, and clients turn it
 * back into a dialog from the registered game data, so dialogs have to be registered on both
 * sides. The quest questions walk the dialog tree from that start, collect the quest ids found
 * there, and compare them with the character's own quest records.
 */
#include "world/objects/NpcEntity.h"

#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "entities/OverHead.h"
#include "gamedata/MapInfo.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Quest.h"
#include "ui/hud/NpcQuestIndicator.h"
#include "ui/hud/UINpcEntity.h"

namespace Kalvora {

static const engine::Register<NpcEntity> registered;

void NpcEntity::Describe(ClassBuilder<NpcEntity>& npc) {
  npc.Fields<&NpcEntity::startDialog, &NpcEntity::graph, &NpcEntity::characterUiTransform,
             &NpcEntity::miniMapUiTransform, &NpcEntity::questIndicatorContainer>();
}

// ---------------------------------------------------------------- what the NPC says

static BaseNpcDialog* FirstOf(const NpcDialogGraph* graph, BaseNpcDialog* startDialog) {
  return graph && !graph->nodes.empty() ? graph->nodes.front() : startDialog;
}
BaseNpcDialog* NpcEntity::OwnStartDialog() const { return FirstOf(graph, startDialog); }
BaseNpcDialog* NpcEntity::StartDialog() const {
  // The server goes by its own fields. A client prefers the synced id, and falls back to its
  // template's dialog when that id finds nothing.
  BaseNpcDialog* told = IsServer() ? nullptr : GameInstance::NpcDialogs().Get(startDialogId.Get());
  return told ? told : OwnStartDialog();
}
void NpcEntity::SetStartDialog(BaseNpcDialog* dialog) {
  startDialog = dialog;
  // What is sent is the result of OwnStartDialog, so a graph with nodes still wins over the dialog
  // just set here.
  TellStartDialog();
}
void NpcEntity::TellStartDialog() {
  const BaseNpcDialog* dialog = OwnStartDialog();
  if (IsServer()) startDialogId.Set(dialog ? dialog->DataId() : 0);
}

// Also called when the NPC starts: it may have been given dialogs after its template was registered.
void NpcEntity::RegisterDialogs() const {
  if (startDialog) GameInstance::AddNpcDialogs({startDialog});
  if (graph) GameInstance::AddNpcDialogs(graph->GetDialogs());
}
void NpcEntity::PrepareRelatesData() {
  BaseGameEntity::PrepareRelatesData();
  RegisterDialogs();
}

// ---------------------------------------------------------------- the NPC's life

void NpcEntity::EntityAwake() {
  BaseGameEntity::EntityAwake();
  gameObject->tag = GameInstance::Singleton()->npcTag;
  gameObject->layer = GameInstance::Singleton()->characterLayer;
  // Places left unset become the NPC itself. OnSetup dereferences miniMapUiTransform without a
  // check, so this has to run before it.
  for (auto* place : {&characterUiTransform, &miniMapUiTransform, &questIndicatorContainer})
    if (!*place) *place = gameObject;
}
void NpcEntity::EntityStart() {
  BaseGameEntity::EntityStart();
  RegisterDialogs();
}
void NpcEntity::OnSetup() {
  BaseGameEntity::OnSetup();
  // This comes before the client check, because a server without a client still has to publish the
  // id.
  TellStartDialog();
  if (!IsClient()) return;
  const GameInstance& game = *GameInstance::Singleton();
  InstantiateAt(*miniMapUiTransform, game.npcMiniMapObjects);
  InstantiateUI(game.npcUI);
  InstantiateQuestIndicator(game.npcQuestIndicator);
}

void NpcEntity::InstantiateUI(const Ref<UINpcEntity>& prefab) {
  if (HangOver(*this, characterUiTransform, prefab, uiNpcEntity)) uiNpcEntity->SetData(this);
}
void NpcEntity::InstantiateQuestIndicator(const Ref<NpcQuestIndicator>& prefab) {
  if (HangOver(*this, questIndicatorContainer, prefab, questIndicator)) questIndicator->npcEntity = this;
}

// ---------------------------------------------------------------- the NPC's quests

void NpcEntity::FindQuestFromDialog(IPlayerCharacterData& character, std::set<int32_t>& questIds,
                                    const BaseNpcDialog* baseDialog, std::set<const BaseNpcDialog*>& foundDialogs) {
  const auto* dialog = engine::Cast<NpcDialog>(baseDialog);
  // The set of visited dialogs ends circles: if A leads to B and B back to A, the second visit to
  // A returns at once. It is shared by all branches, so a dialog reached by two ways is walked
  // once.
  if (!dialog || !foundDialogs.insert(dialog).second) return;
  const auto follow = [&](std::initializer_list<const BaseNpcDialog*> dialogs) {
    for (const BaseNpcDialog* each : dialogs) FindQuestFromDialog(character, questIds, each, foundDialogs);
  };
  switch (dialog->type) {
    case NpcDialogType::Normal:
      // Only menus open to this character are followed, so the quests found can differ from one
      // character to another.
      for (const NpcDialogMenu& menu : dialog->menus)
        if (!menu.isCloseMenu && menu.IsPassConditions(character)) follow({menu.dialog});
      break;
    case NpcDialogType::Quest:
      if (dialog->quest) questIds.insert(dialog->quest->DataId());
      // All four outcomes are followed, whatever the state of the quest, since further quests may
      // hang on each of them.
      follow({dialog->questAcceptedDialog, dialog->questDeclinedDialog, dialog->questAbandonedDialog,
              dialog->questCompletedDialog});
      break;
    case NpcDialogType::CraftItem:
      follow({dialog->craftNotMeetRequirementsDialog, dialog->craftDoneDialog, dialog->craftCancelDialog});
      break;
    case NpcDialogType::SaveRespawnPoint:
      follow({dialog->saveRespawnConfirmDialog, dialog->saveRespawnCancelDialog});
      break;
    case NpcDialogType::Warp:
      follow({dialog->warpCancelDialog});
      break;
    // Other types, such as a shop, lead to no further dialogs here.
    default:
      break;
  }
}

static std::set<int32_t> QuestsFrom(const BaseNpcDialog* dialog, IPlayerCharacterData& character) {
  std::set<int32_t> questIds;
  std::set<const BaseNpcDialog*> foundDialogs;
  NpcEntity::FindQuestFromDialog(character, questIds, dialog, foundDialogs);
  return questIds;
}
std::set<int32_t> NpcEntity::QuestsFor(IPlayerCharacterData& character) const {
  return QuestsFrom(StartDialog(), character);
}

NpcEntity::NpcLocation NpcEntity::FindTurnInNpc(const Quest& quest, IPlayerCharacterData& character) {
  NpcLocation elsewhere;
  for (const auto& [id, people] : GameInstance::MapNpcs()) {
    const BaseMapInfo* map = GameInstance::MapInfos().Get(id);
    const bool isHere = map == CurrentMapInfo();
    // After a named NPC is found on another map, only the current map is still worth searching. If
    // the first map has a match and the third is the current one, the third can still win.
    if (!isHere && !elsewhere.name.empty()) continue;
    for (const Npc& person : people) {
      if (!QuestsFrom(FirstOf(person.graph, person.startDialog), character).contains(quest.DataId())) continue;
      const std::string name =
          person.title.empty() && person.entityPrefab ? person.entityPrefab->EntityTitle() : person.title;
      // The map stays null, which tells the caller that the NPC is on the current map.
      if (isHere) return {name};
      elsewhere = {name, map};
      break;
    }
  }
  return elsewhere;
}

static std::vector<const CharacterQuest*> QuestsUnderWay(const IPlayerCharacterData& character) {
  std::vector<const CharacterQuest*> found;
  // Records whose quest data cannot be found are left out, so callers may dereference GetQuest()
  // unchecked.
  for (const CharacterQuestPtr& record : character.Quests().Items())
    if (!record->isComplete && record->GetQuest()) found.push_back(record.get());
  return found;
}

bool NpcEntity::HaveNewQuests(IPlayerCharacterData* character) const {
  if (!character) return false;
  std::set<int32_t> questIds = QuestsFor(*character);
  // Only quests under way are struck out. Completed ones stay in the set, and CanReceiveQuest
  // decides about them.
  for (const CharacterQuest* record : QuestsUnderWay(*character)) questIds.erase(record->dataId);
  return std::ranges::any_of(questIds, [&](int32_t id) {
    const Quest* quest = GameInstance::Quests().Get(id);
    return quest && quest->CanReceiveQuest(*character);
  });
}

bool NpcEntity::HaveQuestsToTalkAbout(IPlayerCharacterData* character) const {
  if (!character) return false;
  return std::ranges::any_of(QuestsUnderWay(*character), [&](const CharacterQuest* record) {
    int32_t task = -1;
    BaseNpcDialog* dialog = nullptr;
    bool completeAfterTalked = false;
    // HaveToTalkToNpc fills in the task, which then counts only if the record does not list it as
    // completed yet.
    return record->GetQuest()->HaveToTalkToNpc(*character, *this, task, dialog, completeAfterTalked) &&
           std::ranges::count(record->completedTasks, task) == 0;
  });
}

bool NpcEntity::HaveInProgressQuests(IPlayerCharacterData* character) const {
  if (!character) return false;
  // Asked first, because a quest may send the player to this NPC without appearing in the NPC's
  // own dialogs.
  if (HaveQuestsToTalkAbout(character)) return true;
  const std::set<int32_t> questIds = QuestsFor(*character);
  return std::ranges::any_of(QuestsUnderWay(*character),
                             [&](const CharacterQuest* record) { return questIds.contains(record->dataId); });
}

bool NpcEntity::HaveTasksDoneQuests(IPlayerCharacterData* character) const {
  if (!character) return false;
  const std::set<int32_t> questIds = QuestsFor(*character);
  return std::ranges::any_of(QuestsUnderWay(*character), [&](const CharacterQuest* record) {
    // Finished tasks alone are not enough: the NPC's dialogs must lead to the quest, and the
    // record must accept this NPC as the one to complete it with.
    return questIds.contains(record->dataId) && record->IsAllTasksDoneAndIsCompletingTarget(*character, this);
  });
}

}  // namespace Kalvora
