/*
 * Polls the played character's skill or attribute points and touches the badge just when the whole
 * number changes.
 */
#include "ui/character/UIPointsToSpend.h"

#include "character/IPlayerCharacterData.h"
#include "engine/object/GameObject.h"
#include "ui/character/PlayingCharacter.h"

namespace Kalvora {

static const engine::Register<UIPointsToSpend> registered;

void UIPointsToSpend::Describe(ClassBuilder<UIPointsToSpend>& badge) {
  badge.Fields<&UIPointsToSpend::ofSkills, &UIPointsToSpend::mark, &UIPointsToSpend::uiTextPoints>();
}

void UIPointsToSpend::Update() {
  const IPlayerCharacterData* hero = PlayingCharacter();
  const int32_t points = !hero ? 0 : engine::FloorToInt(ofSkills ? hero->SkillPoint() : hero->StatPoint());
  // shown_ starts at -1, so a first count of 0 still gets through and hides the mark.
  if (points == shown_) return;
  shown_ = points;
  if (mark) mark->SetActive(points > 0);
  if (uiTextPoints) uiTextPoints->SetText(engine::Str(points));
}

}  // namespace Kalvora
