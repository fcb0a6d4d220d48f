#include "ui/hud/UIChatMessage.h"

#include "character/IPlayerCharacterData.h"
#include "net/client/ClientGenericActions.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/framework/FillWidgets.h"
#include "ui/hud/UIChatHandler.h"

namespace Kalvora {

static const engine::Register<UIChatMessage, UILatestChatMessage> registered;

void UIChatMessage::Describe(ClassBuilder<UIChatMessage>& line) {
  line.Fields<&UIChatMessage::formatLocal, &UIChatMessage::formatGlobal, &UIChatMessage::formatWhisper,
              &UIChatMessage::formatOwnWhisper, &UIChatMessage::formatParty, &UIChatMessage::formatGuild,
              &UIChatMessage::formatSystem, &UIChatMessage::uiTextMessage, &UIChatMessage::uiChatHandler,
              &UIChatMessage::onIsTypeWriter, &UIChatMessage::onNotTypeWriter>()
      .Methods<&UIChatMessage::OnClickEntry>();
}

const std::string& UIChatMessage::FormatOfChannel() const {
  static const std::string NONE;
  switch (Data().channel) {
    case ChatChannel::Local:
      return formatLocal;
    case ChatChannel::Global:
      return formatGlobal;
    case ChatChannel::Whisper:
      return formatWhisper;
    case ChatChannel::Party:
      return formatParty;
    case ChatChannel::Guild:
      return formatGuild;
    case ChatChannel::System:
      return formatSystem;
  }
  return NONE;
}

static bool IsOwn(const ChatMessage& line) {
  const IPlayerCharacterData* player = PlayingCharacter();
  return line.channel != ChatChannel::System && player && player->CharacterName() == line.sender;
}
// The name in the line: for own whispers, the receiver.
const std::string& UIChatMessage::Partner() const {
  const ChatMessage& line = Data();
  return line.channel == ChatChannel::Whisper && IsOwn(line) && !formatOwnWhisper.empty() ? line.receiver : line.sender;
}

void UIChatMessage::UpdateData() {
  if (!uiTextMessage) return;
  const ChatMessage& line = Data();
  UILocaleKeySetting format;
  format.customKey = &Partner() == &line.receiver ? formatOwnWhisper : FormatOfChannel();
  // The system speaks for the game, and may use the game's colours.
  if (line.channel == ChatChannel::System)
    WriteText(uiTextMessage, format, Marked{LanguageManager::Translate(line.message)});
  else WriteText(uiTextMessage, format, Partner(), line.message);
  (IsOwn(line) ? onIsTypeWriter : onNotTypeWriter).Raise();
}

void UIChatMessage::OnClickEntry() {
  if (uiChatHandler && !Data().sender.empty()) uiChatHandler->WhisperTo(Partner());
}

void UILatestChatMessage::Awake() {
  UIChatMessage::Awake();
  ClientGenericActions::OnClientReceiveChatMessage().Add(this, [this](const ChatMessage& line) { SetData(line); });
}

}  // namespace Kalvora
