// The chat: what was said lately, and a line to write in, which opens with the return key and is sent with it.
//
//   /a Hello               to all              /p Hello    to the party
//   /w Maud Hello          to Maud alone       /g Hello    to the guild
//
// The prefix stays for the next line. The server delivers a message to its receivers, and to its sender.
#pragma once

#include <deque>

#include "engine/input/KeyCode.h"
#include "engine/ui/ScrollView.h"
#include "ui/framework/UIList.h"
#include "ui/hud/UIChatMessage.h"

namespace Kalvora {

// What was said lately, for views that come later. Remembers from the first view on, for the whole program.
class UIChatHistory {
 public:
  static constexpr size_t MAX_CHAT_HISTORY = 50;
  static const std::deque<ChatMessage>& ChatMessages();
  static void OnReceiveChat(const ChatMessage& line);
};

class UIChatHandler : public Described<UIChatHandler, UIBase> {
 public:
  static void Describe(ClassBuilder<UIChatHandler>& chat);
  ChatChannel chatChannel = ChatChannel::Local;  // of plain lines
  bool showingMessagesFromAllChannels = true;    // or only of that one
  engine::KeyCode enterChatKey = engine::KeyCode::Return;
  int32_t chatEntrySize = 30;  // lines that are kept
  std::string globalCommand = "/a", whisperCommand = "/w", partyCommand = "/p", guildCommand = "/g",
              systemCommand = "/s";
  std::vector<Ref<GameObject>> enterChatActiveObjects;  // shown while the player writes
  Ref<InputFieldWrapper> uiReceiverField;               // of whispers; without it the line names the receiver
  Ref<InputFieldWrapper> uiMessageField;
  Ref<UIChatMessage> uiPrefab;
  Ref<GameObject> uiContainer;
  Ref<engine::ScrollView> scrollRect;
  float secondsShown = 0;                         // so long after the last line, unless the player writes; 0: always
  Ref<TextWrapper> uiTextChannel;                 // the channel of lines without a prefix
  std::vector<Ref<GameObject>> hasGroupsObjects;  // shown while there is one to choose

  std::string EnterChatMessage() const { return uiMessageField ? uiMessageField->GetText() : ""; }
  void SetEnterChatMessage(std::string_view text);
  std::string EnterChatReceiver() const { return uiReceiverField ? uiReceiverField->GetText() : ""; }
  void SetEnterChatReceiver(std::string_view text);
  bool EnterChatFieldVisible() const { return enterChatFieldVisible_; }
  const std::deque<ChatMessage>& ChatMessages() const { return chatMessages_; }  // the oldest first

  void ShowEnterChatField();
  void HideEnterChatField();
  void ToggleEnterChatField();
  void WhisperTo(const std::string& name);  // the player only has to write on
  void SendChatMessage();
  void ShowNextChannel();  // all of them, the party's alone, the guild's alone: others may shout as much as they like
  void OnReceiveChat(const ChatMessage& line);
  void FillChatMessages();

  void Awake() override;
  void Start() override;
  void OnEnable() override;
  void Update() override;

 private:
  std::string LeftCommand() const;      // stands in the field by itself: of a name that was clicked, or the last line's
  void ShowChannel(ChatChannel alone);  // Local: all of them
  void Address(ChatMessage& message);
  void OnMessageFieldValueChange(const std::string& text);
  void FollowKeys();
  engine::Task<> VerticalScroll(float normalize);

  std::deque<ChatMessage> chatMessages_;
  OrderedMap<ChatChannel, std::deque<ChatMessage>> channelBasedChatMessages_;
  bool awaitsBlank_ = false;  // behind the name that was clicked, before the first letter
  Ref<UIList> list_;
  ChatChannel dirtyChatChannel_ = ChatChannel::Local;
  bool hasChosenChannel_ = false;  // until the player leaves that party or guild
  bool enterChatFieldVisible_ = false, movingToEnd_ = false;
  bool hasNews_ = false;  // drawn at once, however many there are in a frame
  bool wroteElsewhere_ = false, isKeyMeant_ = true;
};

}  // namespace Kalvora
