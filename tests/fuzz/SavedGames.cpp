// What stands in the files of saved games, which players hand to each other: characters, worlds, storages.
#include "character/CharacterData.h"
#include "inventory/SaveData.h"
#include "inventory/SerializationSurrogates.h"
#include "net/server/PeopleSaveData.h"
#include "tests/fuzz/Fuzz.h"

using namespace Kalvora;

namespace {

template <class Record>
void Try(const engine::SaveRecord& saved) {
  Record record;
  if (FromSaveRecord(saved, record).empty()) ToSaveRecord(record);
}

const FuzzTarget games("games", [](std::span<const uint8_t> bytes) {
  const auto saved = engine::ReadSaveRecords(bytes);
  if (!saved) return;
  Try<PlayerCharacterData>(**saved);
  Try<WorldSaveData>(**saved);
  Try<StorageSaveData>(**saved);
  Try<SummonBuffsSaveData>(**saved);
  Try<PeopleSaveData>(**saved);
});

}  // namespace
