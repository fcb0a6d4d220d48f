// One line of the chat, in its channel's colour. A click on it replies to the sender. The text is shown without markup.
#pragma once

#include "net/messages/GameMessages.h"
#include "ui/framework/UISelectionEntry.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

class UIChatHandler;

class UIChatMessage : public Described<UIChatMessage, UISelectionEntry<ChatMessage>> {
 public:
  static void Describe(ClassBuilder<UIChatMessage>& line);
  // Keys of texts, with the sender and the message; the system's has only the message.
  std::string formatLocal = "UI_FORMAT_CHAT_LOCAL";
  std::string formatGlobal = "UI_FORMAT_CHAT_GLOBAL";
  std::string formatWhisper = "UI_FORMAT_CHAT_WHISPER";
  std::string formatOwnWhisper;  // with the receiver in place of the sender; none: as others' whispers
  std::string formatParty = "UI_FORMAT_CHAT_PARTY";
  std::string formatGuild = "UI_FORMAT_CHAT_GUILD";
  std::string formatSystem = "UI_FORMAT_CHAT_SYSTEM";
  Ref<TextWrapper> uiTextMessage;
  Ref<UIChatHandler> uiChatHandler;         // the view that shows it
  Event<> onIsTypeWriter, onNotTypeWriter;  // whether this player has sent it

  void OnClickEntry();

 protected:
  void UpdateData() override;

 private:
  const std::string& FormatOfChannel() const;
  const std::string& Partner() const;
};

// Always shows the last thing that was said.
class UILatestChatMessage : public Described<UILatestChatMessage, UIChatMessage> {
 public:
  void Awake() override;
};

}  // namespace Kalvora
