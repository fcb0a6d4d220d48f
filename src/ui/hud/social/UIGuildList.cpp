/*
 * Lists guilds to apply to, and the applications to the player's own guild. UIGuildList sends a
 * search whenever it is enabled and fills its entries from the answer; an entry can then ask the
 * player to confirm and send an application. UIGuildRequest works the other way round: it fetches
 * the applicants and fetches them again after one was accepted or declined. Both take their
 * content from the server's answers and not from a local copy of the guilds.
 */
#include "ui/hud/social/UIGuildList.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/GuildMessages.h"
#include "ui/hud/social/Asking.h"
#include "ui/hud/social/UIGuildIcon.h"

namespace Kalvora {

static const engine::Register<UIGuildListEntry, UIGuildListSelectionManager, UIGuildList, UIGuildRequest> registered;

using enum UITextKeys;
// Dereferences at once, so the client's guild handlers must exist before any window here is
// enabled or clicked.
static IClientGuildHandlers& Server() { return *GameInstance::ClientGuildHandlers(); }

// ---------------------------------------------------------------- a guild

void UIGuildListEntry::Describe(ClassBuilder<UIGuildListEntry>& entry) {
  using Self = UIGuildListEntry;
  entry
      .Fields<&Self::formatKeyGuildName, &Self::formatKeyLevel, &Self::formatKeyMessage, &Self::formatKeyScore,
              &Self::formatKeyRank, &Self::formatKeyMemberAmount, &Self::uiGuildIcon, &Self::textGuildName,
              &Self::textLevel, &Self::textScore, &Self::textMessage, &Self::textRank, &Self::textMemberAmount,
              &Self::autoAcceptRequestsObjects, &Self::notAutoAcceptRequestsObjects, &Self::onGuildRequested>()
      .Methods<&Self::OnClickSendGuildRequest>();
}

void UIGuildListEntry::UpdateData() {
  const GuildListEntry& guild = Data();
  // The emblem is part of the options text, so it has to be read out of that before it can be
  // looked up by its id.
  if (uiGuildIcon) uiGuildIcon->SetDataByDataId(GuildOptions::Read(guild.options).iconDataId);
  WriteText(textGuildName, formatKeyGuildName, guild.guildName);
  WriteText(textLevel, formatKeyLevel, FormatNumber(guild.level, "N0"));
  WriteText(textScore, formatKeyScore, FormatNumber(guild.score, "N0"));
  WriteText(textMessage, formatKeyMessage, guild.guildMessage);
  WriteText(textRank, formatKeyRank, FormatNumber(guild.rank, "N0"));
  WriteText(textMemberAmount, formatKeyMemberAmount, FormatNumber(guild.currentMembers, "N0"),
            FormatNumber(guild.maxMembers, "N0"));
  ShowWhen(guild.autoAcceptRequests, autoAcceptRequestsObjects);
  // The two groups of objects are opposites: for each guild one is shown and the other hidden.
  ShowWhen(!guild.autoAcceptRequests, notAutoAcceptRequestsObjects);
}

void UIGuildListEntry::OnClickSendGuildRequest() {
  // An id of 0 means that there is no guild to apply to, so the player is not even asked.
  if (Data().id == 0) return;
  // The id is copied when the question opens. The entry may show another guild by the time the
  // player answers, and the application must still go to the one named in the question.
  AskFirst(this, UI_GUILD_REQUEST, FormatText(UI_GUILD_REQUEST_DESCRIPTION, Data().guildName),
           [this, guildId = Data().id] {
             Server().RequestSendGuildRequest({guildId}, WhenAgreed(this, [this] { onGuildRequested.Raise(); }));
           });
}

// ---------------------------------------------------------------- all of them

void UIGuildList::Describe(ClassBuilder<UIGuildList>& window) {
  using Self = UIGuildList;
  window.Fields<&Self::inputFind, &Self::fieldOptions, &Self::notInThisGameObject>()
      .Methods<&Self::OnClickFind, &Self::OnClickRefresh>();
}

void UIGuildList::OnEnable() {
  UIListWindow::OnEnable();
  // Searches anew on each opening, with whatever text is still in the field.
  OnClickFind();
}
void UIGuildList::OnClickFind() { RequestFindGuilds(inputFind ? inputFind->GetText() : ""); }
void UIGuildList::OnClickRefresh() {
  // The field has to be cleared first, since OnClickFind reads its text from there.
  if (inputFind) inputFind->SetText("");
  OnClickFind();
}
void UIGuildList::RequestFindGuilds(const std::string& guildName) {
  // The name is passed on as typed, without trimming; an empty one is sent as well.
  Server().RequestFindGuilds({.guildName = guildName, .skip = 0, .take = 0, .fieldOptions = fieldOptions},
                             {this, &UIGuildList::GuildListCallback});
}
void UIGuildList::GuildListCallback(const engine::ResponseHandlerData& /*data*/, engine::AckCode code,
                                    const ResponseFindGuildsMessage& answer) {
  // Evaluated for every answer, so the notice also disappears again when a later search gets a
  // different code.
  ShowWhen(code == engine::AckCode::Unimplemented, notInThisGameObject);
  // After a failure the guilds found earlier stay in the list. A success with no guilds still
  // generates the list, from an empty answer.
  if (code == engine::AckCode::Success)
    GenerateList(answer.guilds,
                 [](int, const GuildListEntry& guild, UIGuildListEntry& entry) { entry.SetData(guild); });
}

// ---------------------------------------------------------------- requests to join

void UIGuildRequest::Describe(ClassBuilder<UIGuildRequest>& window) { window.Methods<&UIGuildRequest::Refresh>(); }

void UIGuildRequest::OnEnable() {
  UISocialList::OnEnable();
  Refresh();
}
void UIGuildRequest::Refresh() { Server().RequestGetGuildRequests({this, &UIGuildRequest::GetGuildRequestsCallback}); }
void UIGuildRequest::GetGuildRequestsCallback(const engine::ResponseHandlerData& /*data*/, engine::AckCode code,
                                              const ResponseGetGuildRequestsMessage& answer) {
  // The inherited TakeAnswer handles code and message as for other social lists; ShowCharacters
  // below supplies the part that is special to applicants.
  TakeAnswer(code, answer.message, answer.guildRequests);
}
void UIGuildRequest::ShowCharacters(const std::vector<SocialCharacterData>& characters) {
  GenerateMembers(characters, [this](const SocialCharacterData& character, UISocialCharacter& entry) {
    entry.SetData(character);
    // Both outcomes ask the server for the whole list instead of removing one entry here, so
    // applications that came in meanwhile appear too.
    entry.onGuildRequestAccepted.Add(this, &UIGuildRequest::Refresh);
    entry.onGuildRequestDeclined.Add(this, &UIGuildRequest::Refresh);
  });
}

}  // namespace Kalvora
