// The characters of an account: as in games without a server, but kept by the central server.
#pragma once

#include "engine/net/Messages.h"
#include "online/lobby/LobbyRecords.h"
#include "ui/character/UICharacterCreate.h"
#include "ui/character/UICharacterList.h"

namespace Kalvora::MMO {

class UIMmoCharacterList : public Described<UIMmoCharacterList, UICharacterList> {
 public:
  void LoadCharacters() override;
  void OnClickStart() override;
  void OnClickDelete() override;
  void OnDisable() override;

 protected:
  void OnSelectCharacter(IPlayerCharacterData* /*playerCharacterData*/) override {}

 private:
  void HandleCharacters(const engine::ResponseHandlerData& data, engine::AckCode code,
                        const ResponseCharactersMessage& response);
  void HandleSelected(const engine::ResponseHandlerData& data, engine::AckCode code,
                      const ResponseSelectCharacterMessage& response);
  void HandleDeleted(const engine::ResponseHandlerData& data, engine::AckCode code,
                     const ResponseDeleteCharacterMessage& response);
  bool isAsking_ = false;
  bool startsGame_ = false;  // until the player leaves the list
};

class UIMmoCharacterCreate : public Described<UIMmoCharacterCreate, UICharacterCreate> {
 public:
  void OnClickCreate() override;
  void OnDisable() override;

 private:
  void HandleCreated(const engine::ResponseHandlerData& data, engine::AckCode code,
                     const ResponseCreateCharacterMessage& response);
  bool isAsking_ = false;
};

}  // namespace Kalvora::MMO
