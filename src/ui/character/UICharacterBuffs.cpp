#include "ui/character/UICharacterBuffs.h"

namespace Kalvora {

static const engine::Register<UICharacterBuffs, UICharacterBuffSelectionManager> registered;

void UICharacterBuffs::UpdateData(const CharacterRef& character) {
  SetCharacter(character);
  static const std::vector<CharacterBuffPtr> NONE;
  const bool isAlive = character && character->CurrentHp() > 0;
  GenerateList(isAlive ? character->Buffs().Items() : NONE,
               [&](int index, const CharacterBuffPtr& buff, UICharacterBuff& entry) {
                 if (!buff || buff->buffRemainsDuration <= 0) return false;
                 entry.Setup(buff, character, index);
                 return true;
               });
}

}  // namespace Kalvora
