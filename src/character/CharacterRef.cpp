/*
 * Sorts a character into a shared record, kept alive by a strong pointer, or a world object,
 * followed through a Ref.
 */
#include "character/CharacterRef.h"

#include "character/CharacterData.h"
#include "engine/base/Log.h"

namespace Kalvora {

CharacterRef::CharacterRef(ICharacterData* character)
    : character_(character), player_(dynamic_cast<IPlayerCharacterData*>(character)) {
  if (!character) return;
  // A record that no shared_ptr owns locks to null and is reported below.
  if (const auto* record = dynamic_cast<const CharacterData*>(character)) record_ = record->weak_from_this().lock();
  else entity_ = dynamic_cast<const engine::Object*>(character);
  if (!Get()) engine::LogError("CharacterRef", "a record that nobody shares can't be kept");
}

}  // namespace Kalvora
