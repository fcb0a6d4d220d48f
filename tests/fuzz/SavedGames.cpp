// Files of saved games, which players may get from others: characters, worlds and storages. Also the character that a
// guest brings to a host.
#include "character/CharacterData.h"
#include "inventory/SaveData.h"
#include "inventory/SerializationSurrogates.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "net/server/PeopleSaveData.h"
#include "tests/fuzz/Fuzz.h"
#include "tests/kit/TestGame.h"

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

struct Hall : DadEzuNetworkManager {
  using DadEzuNetworkManager::DeserializeClientReadyData;
};
const FuzzTarget guests("guests", [](std::span<const uint8_t> bytes) {
  engine::App app;
  MakeGameInstance();
  auto& manager = engine::CreateObject("Hall").AddComponent<DadEzuNetworkManager>();
  (manager.*&Hall::DeserializeClientReadyData)(1, engine::OwnedReader(bytes)).Forget();
});

}  // namespace
