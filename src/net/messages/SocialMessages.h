// Updates about the members of a party or guild.
#pragma once

#include "net/messages/Responses.h"
#include "net/social/SocialCharacterData.h"

namespace Kalvora {

// An update of one member. Only the fields that its type needs are sent.
struct UpdateSocialMemberMessage : InSteps {
  enum class UpdateType : uint8_t { Add, Update, Remove, Clear };
  UpdateType type = UpdateType::Add;
  int32_t socialId = 0;           // of the party or guild
  SocialCharacterData character;  // of one that is removed only its id

  void WireSteps(auto&& fields) {
    fields(type, Packed(socialId));
    switch (type) {
      case UpdateType::Add:
      case UpdateType::Update:
        return fields(character);
      case UpdateType::Remove:
        return fields(character.id);
      case UpdateType::Clear:
        return;
    }
  }
};

}  // namespace Kalvora
