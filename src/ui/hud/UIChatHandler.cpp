#include "ui/hud/UIChatHandler.h"

#include <algorithm>
#include <map>

#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/task/Task.h"
#include "engine/ui/Modal.h"
#include "engine/ui/Pointers.h"
#include "net/client/ClientGenericActions.h"
#include "net/client/ClientHandlers.h"
#include "online/map/MapNetworkManager.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/framework/FillWidgets.h"

namespace Kalvora {

static const engine::Register<UIChatHandler> registered;

void UIChatHandler::Describe(ClassBuilder<UIChatHandler>& chat) {
  chat.Fields<&UIChatHandler::chatChannel, &UIChatHandler::showingMessagesFromAllChannels, &UIChatHandler::enterChatKey,
              &UIChatHandler::chatEntrySize, &UIChatHandler::globalCommand, &UIChatHandler::whisperCommand,
              &UIChatHandler::partyCommand, &UIChatHandler::guildCommand, &UIChatHandler::systemCommand,
              &UIChatHandler::enterChatActiveObjects, &UIChatHandler::uiReceiverField, &UIChatHandler::uiMessageField,
              &UIChatHandler::uiPrefab, &UIChatHandler::uiContainer, &UIChatHandler::scrollRect,
              &UIChatHandler::secondsShown, &UIChatHandler::uiTextChannel, &UIChatHandler::hasGroupsObjects>()
      .Methods<&UIChatHandler::ShowEnterChatField, &UIChatHandler::HideEnterChatField,
               &UIChatHandler::ToggleEnterChatField, &UIChatHandler::SendChatMessage,
               &UIChatHandler::ShowNextChannel>();
}

// ---------------------------------------------------------------- what was said

// Adds a line, and keeps fewer when they are long: all are laid out again with each new one, and a player could make
// the others' games stutter. The busiest sender's lines are dropped first, so spam can't push out other messages.
static void Keep(std::deque<ChatMessage>& lines, const ChatMessage& line, size_t most) {
  constexpr size_t MAX_BYTES = 6000;
  size_t bytes = line.message.size();
  std::map<std::string, size_t> said;  // bytes by sender, before this line
  for (const ChatMessage& each : lines) bytes += each.message.size(), said[each.sender] += each.message.size();
  while (bytes > MAX_BYTES && !lines.empty()) {
    const auto oldest = std::ranges::max_element(lines, {}, [&](const ChatMessage& each) { return said[each.sender]; });
    bytes -= oldest->message.size();
    said[oldest->sender] -= oldest->message.size();
    lines.erase(oldest);
  }
  lines.push_back(line);
  while (lines.size() > most) lines.pop_front();
}

struct RecentChat {
  std::deque<ChatMessage> lines;
  double newsTime = 0;  // of the last one, on the unscaled clock
  bool isListening = false;
  // ---- to whom the next line goes, also on the next map
  std::string whisperTo;    // a name that was clicked or found: it may have spaces
  std::string leftCommand;  // in the field, for the next line
  ChatChannel channel = ChatChannel::Local;
};
static RecentChat& Recent() { return engine::App::Current().Shared<RecentChat>(); }
// Clears the chat when the player leaves a game: its people would seem to speak in the next one. Online, all maps are
// one game.
static void ForgetGame() {
  const auto* online = engine::Cast<MMO::MapNetworkManager>(BaseGameNetworkManager::Singleton());
  if (!online || !online->IsWarping()) Recent() = {.newsTime = Recent().newsTime, .isListening = true};
}
const std::deque<ChatMessage>& UIChatHistory::ChatMessages() {
  if (!std::exchange(Recent().isListening, true)) {
    ClientGenericActions::OnClientReceiveChatMessage().Add(nullptr, &UIChatHistory::OnReceiveChat);
    ClientGenericActions::OnClientStopped().Add(nullptr, &ForgetGame);
  }
  return Recent().lines;
}
void UIChatHistory::OnReceiveChat(const ChatMessage& line) {
  Keep(Recent().lines, line, MAX_CHAT_HISTORY);
  Recent().newsTime = engine::App::Current().time.unscaledTime;
}

void UIChatHandler::Awake() {
  UIBase::Awake();
  for (const ChatMessage& line : UIChatHistory::ChatMessages()) OnReceiveChat(line);
  ClientGenericActions::OnClientReceiveChatMessage().Add(this, &UIChatHandler::OnReceiveChat);
}

void UIChatHandler::OnReceiveChat(const ChatMessage& line) {
  const IPlayerCharacterData* player = PlayingCharacter();
  if (line.channel == ChatChannel::Whisper && player && line.sender == player->CharacterName())
    Recent().whisperTo = line.receiver;
  const auto most = static_cast<size_t>(std::max(0, chatEntrySize));
  Keep(channelBasedChatMessages_[line.channel], line, most);
  // A filter by channel still shows the player's own messages of other channels, and whispers.
  const bool isAlwaysShown = line.channel == ChatChannel::Whisper || line.channel == ChatChannel::System ||
                             (player && line.sender == player->CharacterName());
  if (!showingMessagesFromAllChannels && line.channel != chatChannel && isAlwaysShown)
    Keep(channelBasedChatMessages_[chatChannel], line, most);
  Keep(chatMessages_, line, most);
  hasNews_ = true;
}

void UIChatHandler::FillChatMessages() {
  hasNews_ = false;
  if (!uiPrefab || !uiContainer) return;
  const auto& lines = showingMessagesFromAllChannels ? chatMessages_ : channelBasedChatMessages_[chatChannel];
  UIList::Cached(list_, *this, uiPrefab, uiContainer)
      .Generate<UIChatMessage>(lines, [this](int, const ChatMessage& line, UIChatMessage& entry) {
        entry.uiChatHandler = this;
        entry.SetData(line);
        entry.Show();
      });
  if (IsActiveAndEnabled()) VerticalScroll(0).Forget();
}

engine::Task<> UIChatHandler::VerticalScroll(float normalize) {
  co_await engine::NextFrame();  // the new lines have their places then
  if (scrollRect) scrollRect->SetVerticalPosition(normalize);
}

// ---------------------------------------------------------------- the line to write in

void UIChatHandler::SetEnterChatMessage(std::string_view text) {
  if (uiMessageField) uiMessageField->SetText(text);
}
void UIChatHandler::SetEnterChatReceiver(std::string_view text) {
  if (uiReceiverField) uiReceiverField->SetText(text);
}

static bool IsOpenToPlayer(ChatChannel channel) {
  const IPlayerCharacterData* player = GameInstance::PlayingCharacter();
  return player && (channel == ChatChannel::Party ? player->PartyId() : player->GuildId()) > 0;
}

void UIChatHandler::ShowEnterChatField() {
  enterChatFieldVisible_ = true;
  ShowWhen(true, enterChatActiveObjects);
  ShowWhen(IsOpenToPlayer(ChatChannel::Party) || IsOpenToPlayer(ChatChannel::Guild), hasGroupsObjects);
  if (!uiMessageField) return;
  // The last whisper went to a name of several words, of which only the first one was left in the field.
  const std::string command = engine::Str(whisperCommand, " ", Recent().whisperTo, " ");
  std::string& left = Recent().leftCommand;
  if (!left.empty() && EnterChatMessage() == left && command.starts_with(left)) SetEnterChatMessage(left = command);
  uiMessageField->ActivateInputField();
  uiMessageField->MoveTextEnd(false);
  movingToEnd_ = true;  // behind what else is put into it now
}
void UIChatHandler::HideEnterChatField() {
  const bool wasVisible = std::exchange(enterChatFieldVisible_, false);
  if (wasVisible && EnterChatMessage().empty()) Recent().leftCommand.clear();  // the player has erased it
  if (uiMessageField) {
    uiMessageField->DeactivateInputField();
    engine::Pointers& pointers = engine::Pointers::Current();
    if (pointers.Selected() == uiMessageField->gameObject) pointers.Select(nullptr);
  }
  ShowWhen(false, enterChatActiveObjects);
}
void UIChatHandler::ToggleEnterChatField() {
  if (enterChatFieldVisible_) HideEnterChatField();
  else ShowEnterChatField();
}
void UIChatHandler::OnMessageFieldValueChange(const std::string& text) {
  if (!text.empty() && !enterChatFieldVisible_) ShowEnterChatField();
  const std::string command = whisperCommand + " " + Recent().whisperTo;
  if (!std::exchange(awaitsBlank_, false) || !text.starts_with(command) || text.size() == command.size()) return;
  if (text[command.size()] == ' ') return;
  SetEnterChatMessage(engine::Str(command, " ", text.substr(command.size())));
  uiMessageField->MoveTextEnd(false);
}
void UIChatHandler::WhisperTo(const std::string& name) {
  Recent().whisperTo = name;
  ShowEnterChatField();
  SetEnterChatMessage(whisperCommand + " " + name);
  SetEnterChatReceiver(name);
  awaitsBlank_ = true;
}

std::string UIChatHandler::LeftCommand() const {
  const std::string whisper = engine::Str(whisperCommand, " ", Recent().whisperTo, " ");
  return EnterChatMessage().starts_with(whisper) ? whisper : Recent().leftCommand;
}

void UIChatHandler::ShowNextChannel() {
  // What the last line or a click on a name has left in the field goes before the channel: the guild's news would go to
  // the receiver of the last whisper.
  const std::string text = EnterChatMessage(), left = LeftCommand();
  if (std::exchange(awaitsBlank_, false)) SetEnterChatMessage("");
  else if (text.starts_with(left)) SetEnterChatMessage(text.substr(left.size()));
  Recent().leftCommand.clear();
  const ChatChannel shown = showingMessagesFromAllChannels ? ChatChannel::Local : chatChannel;
  if (shown == ChatChannel::Local && IsOpenToPlayer(ChatChannel::Party)) ShowChannel(ChatChannel::Party);
  else if (shown != ChatChannel::Guild && IsOpenToPlayer(ChatChannel::Guild)) ShowChannel(ChatChannel::Guild);
  else ShowChannel(ChatChannel::Local);
  ShowEnterChatField();  // the player writes on
}
void UIChatHandler::ShowChannel(ChatChannel alone) {
  chatChannel = Recent().channel = alone;
  hasChosenChannel_ = alone != ChatChannel::Local;
  showingMessagesFromAllChannels = !hasChosenChannel_;
  hasNews_ = true;
  if (uiTextChannel)
    uiTextChannel->SetText(LanguageManager::GetText(alone == ChatChannel::Party   ? "UI_LABEL_PARTY"
                                                    : alone == ChatChannel::Guild ? "UI_LABEL_GUILD"
                                                                                  : "UI_LABEL_NEARBY"));
}

void UIChatHandler::Start() {
  VerticalScroll(0).Forget();
  HideEnterChatField();
  if (Recent().channel != ChatChannel::Local) ShowChannel(Recent().channel);
  SetEnterChatMessage(Recent().leftCommand);  // before the field is listened to: any text would open it
  if (uiMessageField) uiMessageField->OnValueChanged().Add(this, &UIChatHandler::OnMessageFieldValueChange);
}
void UIChatHandler::OnEnable() { VerticalScroll(0).Forget(); }

void UIChatHandler::Update() {
  // Not while the player is typing: a message for the party mustn't go to the local channel. Nor between two maps.
  if (hasChosenChannel_ && !enterChatFieldVisible_ && PlayingCharacter() && !IsOpenToPlayer(chatChannel))
    ShowChannel(ChatChannel::Local);
  const double now = engine::App::Current().time.unscaledTime;
  // On the next map, what was said long ago stays out of sight.
  if (secondsShown > 0 && scrollRect) {
    const bool isShown = enterChatFieldVisible_ || now - Recent().newsTime < secondsShown;
    if (isShown && !scrollRect->gameObject->IsActive()) VerticalScroll(0).Forget();
    ShowWhen(isShown, scrollRect);
  }
  const bool isOtherChannel = std::exchange(dirtyChatChannel_, chatChannel) != chatChannel;
  if (hasNews_ || (isOtherChannel && !showingMessagesFromAllChannels)) FillChatMessages();
  if (std::exchange(movingToEnd_, false) && uiMessageField) uiMessageField->MoveTextEnd(false);
  FollowKeys();
}

// The return key also ends the writing in other fields; that one isn't meant for the chat. It opens the line when it
// goes down, since quick writers are at their next letter before it is up, and sends when it goes up. Where another key
// opens the line, return sends it: that key writes a letter now.
void UIChatHandler::FollowKeys() {
  const engine::Input& input = engine::Input::Current();
  const auto isKey = [&](bool (engine::Input::*now)(engine::KeyCode) const) {
    return (input.*now)(enterChatKey) || (enterChatFieldVisible_ && (input.*now)(engine::KeyCode::Return));
  };
  const bool isPressed = isKey(&engine::Input::IsPressed);
  if (isPressed) isKeyMeant_ = !wroteElsewhere_;
  wroteElsewhere_ = !enterChatFieldVisible_ && engine::Pointers::Current().FocusedField();
  if (isPressed && isKeyMeant_ && !enterChatFieldVisible_) {
    isKeyMeant_ = false;
    if (!engine::Modal::Front()) ShowEnterChatField();
  } else if (isKey(&engine::Input::IsReleased) && std::exchange(isKeyMeant_, true)) {
    if (enterChatFieldVisible_) SendChatMessage();
  } else if (enterChatFieldVisible_ && uiMessageField && !isKey(&engine::Input::IsHeld) &&
             !engine::Pointers::Current().Selected()) {
    HideEnterChatField();  // the player has clicked into the world, to go on playing
  }
}

// ---------------------------------------------------------------- sending

static bool BeginsWithCommand(std::string_view line, const UIChatHandler& chat) {
  if (line.starts_with('/')) return true;
  const std::string_view word = line.substr(0, line.find(' '));
  const auto is = [&](const std::string& command) { return !command.empty() && word == command; };
  return is(chat.globalCommand) || is(chat.whisperCommand) || is(chat.partyCommand) || is(chat.guildCommand) ||
         is(chat.systemCommand);
}

void UIChatHandler::SendChatMessage() {
  const IPlayerCharacterData* player = PlayingCharacter();
  if (!player) return;
  ChatMessage message{.channel = chatChannel,
                      .message = std::string(engine::Trim(EnterChatMessage())),
                      .sender = player->CharacterName()};
  const std::string left = LeftCommand();
  // Nothing was written, or nothing behind the command that is there by itself: that stays for the next line.
  if (message.message.empty() || awaitsBlank_ || message.message == engine::Trim(left)) return HideEnterChatField();
  SetEnterChatMessage(Recent().leftCommand = "");
  // A command typed behind the one that was left there takes its place: a whole guild would read what is for one.
  if (!left.empty() && message.message.starts_with(left) &&
      BeginsWithCommand(message.message.substr(left.size()), *this))
    message.message.erase(0, left.size());
  Address(message);
  if (message.channel == ChatChannel::Whisper && uiReceiverField) message.receiver = EnterChatReceiver();
  GameInstance::ClientChatHandlers()->SendChatMessage(message);
  HideEnterChatField();
}

// Takes the channel's command and the receiver off the line, and leaves them in the field for the next one.
void UIChatHandler::Address(ChatMessage& message) {
  const std::string line = message.message;
  const size_t afterCommand = line.find(' ');
  if (afterCommand == std::string::npos) return;
  const std::string_view command = std::string_view(line).substr(0, afterCommand);
  const auto take = [&](ChatChannel channel, size_t textBegin) {
    message.channel = channel;
    message.message = line.substr(textBegin);
    SetEnterChatMessage(Recent().leftCommand = line.substr(0, textBegin));
  };
  if (command == whisperCommand) {
    const size_t nameBegin = afterCommand + 1;
    const std::string& known = Recent().whisperTo;
    const bool isClicked = !known.empty() && line.compare(nameBegin, known.size(), known) == 0;
    const size_t nameEnd = line.find(' ', isClicked ? nameBegin + known.size() : nameBegin);
    if (nameEnd == std::string::npos) return;
    message.receiver = line.substr(nameBegin, nameEnd - nameBegin);
    return take(ChatChannel::Whisper, nameEnd + 1);
  }
  for (const auto& [word, channel] : {std::pair{&systemCommand, ChatChannel::System},
                                      {&guildCommand, ChatChannel::Guild},
                                      {&partyCommand, ChatChannel::Party},
                                      {&globalCommand, ChatChannel::Global}})
    if (command == *word) return take(channel, afterCommand + 1);
}

}  // namespace Kalvora
