#include "presentation/models/CharacterAllianceIndicator.h"

#include "core/GameInstance.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<CharacterAllianceIndicator> registered;

void CharacterAllianceIndicator::Describe(ClassBuilder<CharacterAllianceIndicator>& indicator) {
  indicator.Fields<&CharacterAllianceIndicator::owningIndicator, &CharacterAllianceIndicator::allyIndicator,
                   &CharacterAllianceIndicator::partyMemberIndicator, &CharacterAllianceIndicator::guildMemberIndicator,
                   &CharacterAllianceIndicator::enemyIndicator, &CharacterAllianceIndicator::neutralIndicator,
                   &CharacterAllianceIndicator::updateWithinRange, &CharacterAllianceIndicator::updateRepeatRate>();
}

void CharacterAllianceIndicator::Awake() {
  characterEntity_ = gameObject->GetComponentInParent<BaseCharacterEntity>(true);
}

static void Show(const Ref<GameObject>& indicator, bool isShown) {
  if (indicator && indicator->IsActive() != isShown) indicator->SetActive(isShown);
}

bool CharacterAllianceIndicator::IsVisible() const {
  const Ref<BasePlayerCharacterEntity> player = GameInstance::PlayingCharacterEntity();
  if (!characterEntity_ || !player || !characterEntity_->IsClient()) return false;
  if (characterEntity_->IsServer() && characterEntity_->Identity().ObserverCount() == 0) return false;
  return Distance(characterEntity_->transform->Position(), player->transform->Position()) <= updateWithinRange;
}

void CharacterAllianceIndicator::Update() {
  if (!IsVisible()) {
    for (const auto* indicator : {&owningIndicator, &allyIndicator, &partyMemberIndicator, &guildMemberIndicator,
                                  &enemyIndicator, &neutralIndicator})
      Show(*indicator, false);
    return;
  }
  const double now = engine::App::Current().time.unscaledTime;
  if (now - lastUpdateTime_ < static_cast<double>(updateRepeatRate)) return;
  lastUpdateTime_ = now;
  Choose(*GameInstance::PlayingCharacterEntity());
}

// The character is asked what it thinks of the player.
void CharacterAllianceIndicator::Choose(const BasePlayerCharacterEntity& player) {
  const BaseCharacterEntity& character = *characterEntity_;
  const EntityInfo info = player.GetInfo();
  const bool isOwn = &character == &player;
  const bool isAlly = !isOwn && character.IsAlly(info);
  const bool isEnemy = !isOwn && !isAlly && character.IsEnemy(info);
  const auto* other = isAlly ? engine::Cast<BasePlayerCharacterEntity>(&character) : nullptr;
  const bool isInParty = other && partyMemberIndicator && other->PartyId() > 0 && other->PartyId() == player.PartyId();
  const bool isInGuild = other && !isInParty && other->GuildId() > 0 && other->GuildId() == player.GuildId();
  Show(owningIndicator, isOwn);
  Show(allyIndicator, isAlly);
  Show(partyMemberIndicator, isInParty);
  Show(guildMemberIndicator, isInGuild);
  Show(enemyIndicator, isEnemy);
  Show(neutralIndicator, !isOwn && !isAlly && !isEnemy);
}

}  // namespace Kalvora
