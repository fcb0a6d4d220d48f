#include <algorithm>

#include "core/localisation/UITextKeys.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/Buff.h"
#include "gamedata/SimpleResurrectionSkill.h"
#include "presentation/control/PlayerCharacterController.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

void PlayerCharacterController::UpdateQueuedSkill() {
  if (!queueUsingSkill.skill || queueUsingSkill.level < 1 || Character().IsPlayingActionAnimation()) return;
  const BaseSkill& skill = *queueUsingSkill.skill;
  // After a buff, a heal or a call for a companion the fight goes on, or the way to a target.
  const bool isHelp = skill.IsBuff() || skill.Summon().monsterEntity;
  const bool goesOn = isHelp ? IsPursuing() : skill.IsAttack() && IsPursuing(TargetActionType::Attack);
  if (!AimQueuedSkill()) return;
  if (skill.IsAttack() && IsWastedHere(true, FindSkillFoe())) return ClearQueueUsingSkill();  // and it walks on
  const auto before = std::exchange(errand_, {});
  RequestUsePendingSkill();
  if (goesOn) errand_ = before;
}

bool PlayerCharacterController::AimQueuedSkill() {
  BasePlayerCharacterEntity& character = Character();
  const auto& [aim, skill, level, itemId] = queueUsingSkill;
  const bool isLocking = wasdLockAttackTarget || controllerMode == PlayerCharacterControllerMode::PointClick;
  const auto goAfter = [&](BaseGameEntity& target) {
    GoAfter(target, TargetActionType::UseSkill);
    return false;
  };
  auto* selected = engine::Cast<BaseCharacterEntity>(selectedEntity.Get());
  if (engine::Cast<SimpleResurrectionSkill>(skill))
    selected =
        SelectFallen(std::max(skill->GetCastDistance(character, level, isLeftHandAttacking_), lockAttackTargetDistance),
                     [&](const Vector3& place) { return Distance(place, character.transform->Position()); });

  if (skill->HasCustomAimControls() && aim.type == AimPositionType::Position) {
    TurnCharacterTo(aim.position);
  } else if (skill->IsAttack()) {
    const float distance = skill->GetCastDistance(character, level, isLeftHandAttacking_);
    if (isLocking) {
      // While a key walks, the selected one gives way to one in reach.
      const bool isGood =
          selected && IsAttackable(selected) && !selected->IsHideOrDead() &&
          (!isSteered_ || Distance(selected->transform->Position(), character.transform->Position()) <= distance);
      BaseCharacterEntity* enemy = isGood ? selected : FindEnemyToLock(distance);
      if (enemy && !enemy->IsHideOrDead()) return goAfter(*enemy);
    } else {
      selectedEntity = FindNearestEnemy(distance);
      if (selectedEntity) TurnCharacterTo(*selectedEntity);
    }
  } else if (BuffExtension::GetRecoveryHp(skill->Buff(), level) > 0 &&
             (!selected || selected->IsEnemy(character.GetInfo()))) {
    return true;  // on oneself: without moving
  } else if (skill->RequiredTarget()) {
    if (!selected) {
      character.QueueGameMessage(UITextKeys::UI_ERROR_NO_SKILL_TARGET);
      ClearQueueUsingSkill();
    } else if (isLocking) {
      return goAfter(*selected);
    } else if (selected != &character) {
      TurnCharacterTo(*selected);
    }
  }
  return true;
}

// Scrolls need no ammunition. Any other skill waits for the reload: the server may have begun it before a guest knows,
// and would refuse the skill. While a building is held, nothing else asks for the reload.
void PlayerCharacterController::RequestUsePendingSkill() {
  if (queueUsingSkill.itemId.empty() && MustReload(isLeftHandAttacking_)) return ReloadAmmo();
  if (LaunchQueuedSkill(isLeftHandAttacking_)) isLeftHandAttacking_ = !isLeftHandAttacking_;
}

}  // namespace Kalvora
