// A list of players without a group or leader, of any length. A subclass requests it from the server. Where the game
// has no such service, as in LAN play, the window says so instead.
#pragma once

#include "engine/net/Messages.h"
#include "ui/hud/social/UISocialGroup.h"

namespace Kalvora {

class UISocialList : public Described<UISocialList, UISocialGroup> {
 public:
  static void Describe(ClassBuilder<UISocialList>& list);
  Ref<GameObject> notInThisGameObject;  // says that this game has none; left out, a dialog does

  int32_t GetSocialId() const override { return 1; }
  int32_t GetMaxMemberAmount() const override { return 0; }
  bool IsLeader(const std::string& /*characterId*/) const override { return false; }
  bool CanKick(const std::string& /*characterId*/) const override { return false; }

 protected:
  enum class Failures : uint8_t { AreTold, PassSilently };
  // An answer with people, or the reason why there is none; then those shown before stay.
  void TakeAnswer(engine::AckCode code, UITextKeys message, const std::vector<SocialCharacterData>& characters,
                  Failures failures = Failures::AreTold);
  virtual void ShowCharacters(const std::vector<SocialCharacterData>& characters);
};

}  // namespace Kalvora
