// Requests of the windows for friends, parties and guilds: first a confirmation by the player, then the request to the
// server.
//
//   AskAbout(this, SelectedMember(), UI_PARTY_KICK_MEMBER, UI_PARTY_KICK_MEMBER_DESCRIPTION, [this](auto& memberId) {
//     GameInstance::ClientPartyHandlers()->RequestKickMemberFromParty({memberId}, WhenAgreed(this));
//   });
#pragma once

#include <functional>

#include "core/Names.h"
#include "net/client/GameNetworkingReponseUtils.h"

namespace Kalvora {

struct SocialCharacterData;

void AskFirst(const engine::Object* owner, std::string_view title, std::string_view question,
              std::function<void()> onYes);
void AskFirst(const engine::Object* owner, UITextKeys title, std::string_view question, std::function<void()> onYes);
// Asks about a character, by name; does nothing without one. Yes means that one, even if the window shows another by
// then.
void AskAbout(const engine::Object* owner, const SocialCharacterData* who, UITextKeys title, UITextKeys question,
              std::function<void(const std::string& characterId)> onYes);
void TellSuccess(UITextKeys message);
bool IsAloneInParty();  // as after an invitation in vain. A member of one can't join another, nor be invited

// For the answer to a request: goes on once the server has agreed, else tells the player why not. What must not be
// asked twice while the server thinks has a mark for that, a member of the owner:
//
//   if (std::exchange(isAsking_, true)) return;
//   ...RequestCreateParty({...}, WhenAgreed(this, [this] { Hide(); }, &isAsking_));
class WhenAgreed {
 public:
  WhenAgreed(const engine::Object* owner, std::function<void()> next = {}, bool* isAsking = nullptr)
      : owner_(owner), next_(std::move(next)), isAsking_(isAsking) {}

  template <class Answered>
  void operator()(const engine::ResponseHandlerData& /*data*/, engine::AckCode code, const Answered& answer) const {
    if (!owner_) return;
    if (isAsking_) *isAsking_ = false;
    if (!GameNetworkingReponseUtils::ShowUnhandledResponseMessageDialog(code, answer.message) && next_) next_();
  }

 private:
  Ref<const engine::Object> owner_;
  std::function<void()> next_;
  bool* isAsking_;
};

}  // namespace Kalvora
