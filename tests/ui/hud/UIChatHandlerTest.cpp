// The chat window: who gets what is typed, what is shown, and when the input line opens and closes.
#include "ui/hud/UIChatHandler.h"

#include <gmock/gmock.h>

#include "engine/ui/InputField.h"
#include "engine/ui/Modal.h"
#include "engine/ui/Pointers.h"
#include "net/client/ClientGenericActions.h"
#include "tests/kit/GameWindow.h"

using namespace Kalvora;
using engine::KeyCode;
using testing::ElementsAre;

namespace {

struct SentChat : Described<SentChat, Component>, IClientChatHandlers {
  std::vector<ChatMessage> messages;
  void SendChatMessage(const ChatMessage& message) override { messages.push_back(message); }
};

struct Chat : GameWindow {
  Chat() : GameWindow("ui/hud/Chat") {
    Speak();
    hero.SetCharacterName("Ann");
    GameInstance::Slots().clientChatHandlers = Ref<IClientChatHandlers>(&sent);
    Open();
  }
  void Say(ChatChannel channel, const std::string& sender, const std::string& words) {
    ClientGenericActions::ClientReceiveChatMessage({.channel = channel, .message = words, .sender = sender});
  }
  // Opens the input line, types a text and sends it.
  void Write(const std::string& text) {
    chat.SetEnterChatMessage("");
    hand.Key(KeyCode::Return);
    hand.Type(text);
    hand.Key(KeyCode::Return);
  }
  std::vector<std::string> Lines() {
    Frames(3);
    std::vector<std::string> lines;
    for (const auto* line : chat.uiContainer->GetComponentsInChildren<UIChatMessage>())
      lines.push_back(line->uiTextMessage->GetText());
    return lines;
  }

  SentChat& sent = engine::CreateObject("Sent").AddComponent<SentChat>();
  UIChatHandler& chat = Get<UIChatHandler>("Window");
};

std::string Nearby(const std::string& speaker, const std::string& words) {
  return engine::Str("<color=speaker>", speaker, ":</color> ", words);
}

}  // namespace

TEST(UIChatHandler, TheFirstWordSaysToWhom) {
  using enum ChatChannel;
  Chat window;
  const struct {
    const char* typed;
    ChatChannel channel;
    const char *receiver, *message, *left;
  } cases[] = {
      {"Hello there", Local, "", "Hello there", ""},
      {"  Hello  ", Local, "", "Hello", ""},
      {"/a Hello there", Global, "", "Hello there", "/a "},
      {"/a  Hello", Global, "", " Hello", "/a "},
      {"/p Hello", Party, "", "Hello", "/p "},
      {"/g Hello", Guild, "", "Hello", "/g "},
      {"/s Hello", System, "", "Hello", "/s "},
      {"/w Maud Hello there", Whisper, "Maud", "Hello there", "/w Maud "},
      {"/w  Maud Hello", Whisper, "", "Maud Hello", "/w  "},
      {"/w Maud", Local, "", "/w Maud", ""},
      {"/a", Local, "", "/a", ""},
      {"/a   ", Local, "", "/a", ""},
      {"/A Hello", Local, "", "/A Hello", ""},
      {"/dance now", Local, "", "/dance now", ""},
  };
  for (const auto& [typed, channel, receiver, message, left] : cases) {
    SCOPED_TRACE(typed);
    window.sent.messages.clear();
    window.Write(typed);
    ASSERT_EQ(window.sent.messages.size(), 1u);
    const ChatMessage& said = window.sent.messages[0];
    EXPECT_EQ(said.channel, channel);
    EXPECT_EQ(said.receiver, receiver);
    EXPECT_EQ(said.message, message);
    EXPECT_EQ(said.sender, "Ann");
    EXPECT_FALSE(window.chat.EnterChatFieldVisible());
    EXPECT_EQ(window.chat.EnterChatMessage(), left);
  }
}

TEST(UIChatHandler, TellsNoGuildWhatIsForOne) {
  Chat window;
  window.Write("/g Hello");
  window.hand.Key(KeyCode::Return);
  window.Frame();
  window.hand.Type("/w Maud They are all mad");  // follows the command that the line still contains
  window.hand.Key(KeyCode::Return);
  EXPECT_EQ(window.sent.messages.back().receiver, "Maud");
  EXPECT_EQ(window.sent.messages.back().message, "They are all mad");

  window.chat.WhisperTo("Old Tom");
  window.Frame();
  window.hand.Type("/w Maud He is mad, too");
  window.hand.Key(KeyCode::Return);
  EXPECT_EQ(window.sent.messages.back().receiver, "Maud");
  EXPECT_EQ(window.sent.messages.back().message, "He is mad, too");

  window.chat.guildCommand = "#g";  // as another game has them
  window.chat.whisperCommand = "@";
  window.Write("#g Hello");
  window.hand.Key(KeyCode::Return);
  window.Frame();
  window.hand.Type("@ Maud All of them");
  window.hand.Key(KeyCode::Return);
  EXPECT_EQ(window.sent.messages.back().receiver, "Maud");
  EXPECT_EQ(window.sent.messages.back().message, "All of them");
}

// Else all nearby would read "/w Maud", and the next line as well.
TEST(UIChatHandler, SaysNothingWhileOnlyTheCommandStandsThere) {
  Chat window;
  window.Say(ChatChannel::Local, "Old Tom", "Hi");
  window.Frames(3);
  for (const std::string line : {"/g Hello", "/w Maud Hello", "a click"}) {
    if (line.starts_with('/')) window.Write(line);
    else window.Click(Nearby("Old Tom", "Hi"));
    const std::string left = window.chat.EnterChatMessage();
    window.sent.messages.clear();
    if (!window.chat.EnterChatFieldVisible()) window.hand.Key(KeyCode::Return);
    window.hand.Key(KeyCode::Return);
    EXPECT_FALSE(window.chat.EnterChatFieldVisible());
    EXPECT_TRUE(window.sent.messages.empty()) << line;
    EXPECT_EQ(window.chat.EnterChatMessage(), left);
    window.hand.Key(KeyCode::Return);
    window.hand.Type(" ");
    window.hand.Key(KeyCode::Return);
    EXPECT_TRUE(window.sent.messages.empty()) << line << ", and a blank";
  }
  window.chat.ShowEnterChatField();
  window.Frame();
  window.hand.Type("yes");
  window.hand.Key(KeyCode::Return);
  ASSERT_EQ(window.sent.messages.size(), 1u);
  EXPECT_EQ(window.sent.messages[0].receiver, "Old Tom");
  EXPECT_EQ(window.sent.messages[0].message, "yes");
}

// Escape brings back what stood there before.
TEST(UIChatHandler, KnowsTheLastLinesCommandAlsoWhenItWasDeletedAndCameBack) {
  Chat window;
  window.hero.SetPartyId(3);
  const auto opensAndDeletes = [&](int letters) {
    window.Write("/w Maud Hello");
    window.sent.messages.clear();
    window.hand.Key(KeyCode::Return);
    window.Frame();
    while (letters-- > 0) window.hand.Key(KeyCode::Backspace);
  };
  opensAndDeletes(1);
  window.hand.Key(KeyCode::Return);
  EXPECT_TRUE(window.sent.messages.empty()) << "all nearby read to whom she whispers";

  opensAndDeletes(8);
  for (const KeyCode key : {KeyCode::Escape, KeyCode::Return, KeyCode::Return}) window.hand.Key(key);
  EXPECT_TRUE(window.sent.messages.empty()) << "the same";
  window.chat.ShowNextChannel();
  window.Frame();
  window.hand.Type("Over here!");
  window.hand.Key(KeyCode::Return);
  ASSERT_EQ(window.sent.messages.size(), 1u);
  EXPECT_EQ(window.sent.messages[0].channel, ChatChannel::Party) << "not to Maud alone";
}

// Each map has a chat of its own.
TEST(UIChatHandler, SaysTheNextLineToTheSamePeopleOnTheNextMap) {
  Chat window;
  window.hero.SetPartyId(3);
  const auto travel = [&] {
    const engine::GameObject& made = engine::Instantiate(*window.assets.Load<engine::GameObject>("ui/hud/Chat"),
                                                         {.parent = window.canvas, .active = true});
    window.Frames(3);
    const auto& chat = *made.GetComponent<UIChatHandler>();
    EXPECT_FALSE(chat.EnterChatFieldVisible());
    return std::pair(chat.EnterChatMessage(), chat.chatChannel);
  };
  window.Write("/w Maud Hello");
  EXPECT_EQ(travel(), std::pair(std::string("/w Maud "), ChatChannel::Local));
  window.chat.ShowEnterChatField();
  window.chat.SetEnterChatMessage("");
  window.chat.HideEnterChatField();
  EXPECT_EQ(travel(), std::pair(std::string(), ChatChannel::Local)) << "the player has erased it";
  window.Write("/w Maud Hello");
  window.Write("Hello, all of you");
  EXPECT_EQ(travel(), std::pair(std::string(), ChatChannel::Local));
  window.chat.ShowNextChannel();
  EXPECT_EQ(travel(), std::pair(std::string(), ChatChannel::Party));
  window.Write("/w Maud Hello");
  ClientGenericActions::ClientStopped();
  EXPECT_EQ(travel(), std::pair(std::string(), ChatChannel::Local)) << "another game begins aloud";
}

TEST(UIChatHandler, AnswersTheAuthorOfALineThatWasClicked) {
  for (const std::string words : {"yes", "hello my friend"}) {
    Chat window;
    window.Say(ChatChannel::Local, "Old Tom", "Hi");
    window.Frames(3);
    window.Click(Nearby("Old Tom", "Hi"));
    EXPECT_EQ(window.chat.EnterChatMessage(), "/w Old Tom");
    window.hand.Type(words);
    window.hand.Key(KeyCode::Return);
    ASSERT_EQ(window.sent.messages.size(), 1u);
    EXPECT_EQ(window.sent.messages[0].channel, ChatChannel::Whisper) << words << ": said to all";
    EXPECT_EQ(window.sent.messages[0].receiver, "Old Tom");
    EXPECT_EQ(window.sent.messages[0].message, words);
  }
}

TEST(UIChatHandler, WritesOnToANameOfSeveralWords) {
  Chat window;
  window.Write("/w Old Tom hello");
  ClientGenericActions::ClientReceiveChatMessage(
      {.channel = ChatChannel::Whisper, .message = "hello", .sender = "Ann", .receiver = "Old Tom"});
  EXPECT_THAT(window.Lines(), ElementsAre("<color=whisper>[Whisper] To Old Tom:</color> hello"));
  EXPECT_FALSE(window.chat.EnterChatFieldVisible());
  window.hand.Key(KeyCode::Return);
  window.Frame();
  window.hand.Type("Are you there?");
  window.hand.Key(KeyCode::Return);
  EXPECT_EQ(window.sent.messages.back().receiver, "Old Tom");
  EXPECT_EQ(window.sent.messages.back().message, "Are you there?");
}

TEST(UIChatHandler, OpensWithReturnAndClosesWithEscapeOrAClickElsewhere) {
  Chat window;
  const auto isOpen = [&] { return window.chat.EnterChatFieldVisible(); };
  EXPECT_FALSE(isOpen());
  window.hand.Key(KeyCode::Return);
  EXPECT_TRUE(isOpen());
  window.hand.Type("Hm");
  window.hand.Key(KeyCode::Escape);
  EXPECT_FALSE(isOpen());
  window.hand.Key(KeyCode::Return);
  window.hand.Key(KeyCode::Return);  // closes the empty line
  EXPECT_FALSE(isOpen());
  window.hand.Key(KeyCode::Return);
  window.hand.Click(engine::Vector2{1200, 700});
  EXPECT_FALSE(isOpen());
  EXPECT_TRUE(window.sent.messages.empty());

  // Return in another input field must not open the chat.
  engine::GameObject& other = engine::Instantiate(*window.assets.Load<engine::GameObject>("ui/InputField"),
                                                  {.parent = window.canvas, .worldPose = false, .active = true});
  window.Frames(2);
  other.GetComponent<engine::BaseInputField>()->Focus();
  window.Frame();
  window.hand.Key(KeyCode::Return);
  EXPECT_FALSE(isOpen());

  engine::GameObject& letter = engine::CreateObject("Letter", window.canvas);
  letter.AddComponent<engine::Modal>();
  window.hand.Key(KeyCode::Return);
  EXPECT_FALSE(isOpen()) << "behind a dialog";
  engine::DestroyNow(letter);
  window.hand.Key(KeyCode::Return);
  EXPECT_TRUE(isOpen());
}

TEST(UIChatHandler, SendsWithReturnWhicheverKeyOpensIt) {
  Chat window;
  window.chat.enterChatKey = KeyCode::T;
  window.hand.Key(KeyCode::T);
  EXPECT_TRUE(window.chat.EnterChatFieldVisible());
  window.hand.Key(KeyCode::T);
  window.hand.Type("to the tree");
  EXPECT_TRUE(window.sent.messages.empty()) << "it is a letter now";
  window.hand.Key(KeyCode::Return);
  ASSERT_EQ(window.sent.messages.size(), 1u);
  EXPECT_EQ(window.sent.messages[0].message, "to the tree");
  EXPECT_FALSE(window.chat.EnterChatFieldVisible());
  window.hand.Key(KeyCode::Return);
  EXPECT_FALSE(window.chat.EnterChatFieldVisible());
}

TEST(UIChatHandler, LosesNoLetterOfQuickWriters) {
  Chat window;
  window.Write("/g Ready?");
  window.sent.messages.clear();
  window.hand.Hold(KeyCode::Return);
  window.Frame();
  window.hand.Type("H");
  window.Shared<engine::Input>().Feed(engine::KeyPressed{.key = KeyCode::Return, .repeated = true});
  window.Frame();
  window.hand.Let(KeyCode::Return);
  window.Frame();
  window.hand.Type("i");
  EXPECT_TRUE(window.sent.messages.empty());
  window.hand.Key(KeyCode::Return);
  ASSERT_EQ(window.sent.messages.size(), 1u);
  EXPECT_EQ(window.sent.messages[0].channel, ChatChannel::Guild);
  EXPECT_EQ(window.sent.messages[0].message, "Hi");
}

// All of it comes in one frame, and the game asks once for its keys.
TEST(UIChatHandler, InASlowFrameLettersAreNoKeysOfTheGame) {
  Chat window;
  engine::Input& input = window.Shared<engine::Input>();
  const auto tap = [&](KeyCode key, const char* text = nullptr) {
    input.Feed(engine::KeyPressed{key});
    if (text) input.Feed(engine::TextTyped{text});
    input.Feed(engine::KeyReleased{key});
  };
  for (const KeyCode end : {KeyCode::Return, KeyCode::Escape}) {
    window.sent.messages.clear();
    tap(KeyCode::Return);
    tap(KeyCode::I, "i");
    tap(KeyCode::K, "k");
    tap(end);
    input.Feed(engine::KeyPressed{KeyCode::W});
    input.Feed(engine::TextTyped{"w"});
    std::string keys;  // of the game
    for (int i = 0; i < 5; ++i) {
      window.Frame(0.3);
      const bool isWriting = engine::Pointers::Current().FocusedField() != nullptr;
      for (const auto& [key, name] : {std::pair{KeyCode::I, 'i'}, {KeyCode::K, 'k'}, {KeyCode::W, 'w'}})
        if (input.IsPressed(key) && !isWriting) keys += name;
    }
    EXPECT_EQ(keys, "w");
    ASSERT_EQ(window.sent.messages.size(), end == KeyCode::Return ? 1u : 0u);
    if (end == KeyCode::Return) EXPECT_EQ(window.sent.messages[0].message, "ik");
    EXPECT_FALSE(window.chat.EnterChatFieldVisible());
    input.Feed(engine::KeyReleased{KeyCode::W});
    window.Frame();
  }
}

TEST(UIChatHandler, SaysInThePlayersLanguageWhatTheServerSaysInEnglish) {
  Chat window;
  LanguageManager::ChangeLanguage("DEU");
  window.Say(ChatChannel::System, "", "You are writing too fast.");
  window.Say(ChatChannel::System, "", "Storm tonight");
  window.Say(ChatChannel::Local, "Maud", "Master");
  EXPECT_THAT(window.Lines(), ElementsAre("<color=gold>Du schreibst zu schnell.</color>",
                                          "<color=gold>Storm tonight</color>", Nearby("Maud", "Master")));
}

// With line breaks, a player could fake a line of somebody else, such as "Ben: yes". Real names have a colour.
TEST(UIChatHandler, ShowsWhatIsSaidByWhomAndNobodysMarkup) {
  Chat window;
  window.Say(ChatChannel::Local, "Maud", "Hi <color=gold>you</color>");
  window.Say(ChatChannel::Party, "Ben", "Here!");
  window.Say(ChatChannel::System, "", "<color=bad>Storm</color> tonight");
  EXPECT_THAT(window.Lines(), ElementsAre(Nearby("Maud", engine::PlainText("Hi <color=gold>you</color>")),
                                          "<color=party>[Party] Ben:</color> Here!",
                                          "<color=gold><color=bad>Storm</color> tonight</color>"));

  window.chat.showingMessagesFromAllChannels = false;
  window.chat.chatChannel = ChatChannel::Party;
  EXPECT_THAT(window.Lines(), ElementsAre("<color=party>[Party] Ben:</color> Here!"));
}

TEST(UIChatHandler, AClickAnswersToWhoSpoke) {
  Chat window;
  const auto& field = engine::Instantiate(*window.assets.Load<engine::GameObject>("ui/InputField"),
                                          {.parent = window.canvas, .worldPose = false, .active = true});
  window.chat.uiReceiverField = field.GetComponent<InputFieldWrapper>();
  window.chat.SetEnterChatReceiver("Maud");  // of the last whisper
  window.Say(ChatChannel::Local, "Old Tom", "Evening.");
  window.Lines();
  window.Click(Nearby("Old Tom", "Evening."));
  EXPECT_EQ(window.chat.EnterChatMessage(), "/w Old Tom");
  window.hand.Type(" Good evening");
  window.hand.Key(KeyCode::Return);
  ASSERT_EQ(window.sent.messages.size(), 1u);
  EXPECT_EQ(window.sent.messages[0].receiver, "Old Tom");
  EXPECT_EQ(window.sent.messages[0].message, "Good evening");
}

TEST(UIChatHandler, KeepsTheLastLinesAlsoForViewsThatComeLater) {
  Chat window;
  for (int i = 1; i <= 60; ++i) window.Say(ChatChannel::Local, "Maud", engine::Str(i));
  EXPECT_EQ(window.Lines().size(), 30u);
  EXPECT_EQ(window.Lines().front(), Nearby("Maud", "31"));
  EXPECT_NEAR(window.chat.scrollRect->VerticalPosition(), 0, 0.01) << "the newest line is seen";
  EXPECT_EQ(UIChatHistory::ChatMessages().size(), UIChatHistory::MAX_CHAT_HISTORY);

  auto& later = engine::CreateObject("Later").AddComponent<UIChatHandler>();
  EXPECT_EQ(later.ChatMessages().size(), 30u);
  EXPECT_EQ(later.ChatMessages().front().message, "31");
  window.Say(ChatChannel::Local, "Maud", "61");
  EXPECT_EQ(later.ChatMessages().front().message, "32");

  for (int i = 0; i < 30; ++i) window.Say(ChatChannel::Local, "Eve", std::string(1000, 'x'));
  const std::vector<std::string> lines = window.Lines();
  const auto isEves = [](const std::string& shown) { return shown.starts_with(Nearby("Eve", "")); };
  EXPECT_EQ(std::ranges::count_if(lines, isEves), 5) << "all have to be laid out again with each that comes";
  EXPECT_EQ(lines.size(), 30u) << "and the others can still be read";
}

// The filter hides the other channels, so that their lines don't push out those of the party.
TEST(UIChatHandler, ShowsThePartyAlone) {
  Chat window;
  window.Say(ChatChannel::Party, "Ben", "Over here!");
  window.Say(ChatChannel::Global, "Cid", "Buy my spoons!");
  const auto press = [&] {
    window.chat.ShowEnterChatField();
    window.Frames(2);
    window.Click(window.chat.uiTextChannel->GetText());
    return std::make_pair(window.Lines().size(), window.chat.uiTextChannel->GetText());
  };
  EXPECT_FALSE(window.chat.uiTextChannel->gameObject->IsActiveInHierarchy()) << "he has neither";
  window.hero.SetPartyId(3);
  window.hero.SetGuildId(5);
  EXPECT_EQ(press(), std::make_pair(size_t{1}, std::string("Party")));
  window.chat.HideEnterChatField();
  window.Write("Coming");
  ASSERT_EQ(window.sent.messages.size(), 1u);
  EXPECT_EQ(window.sent.messages[0].channel, ChatChannel::Party);
  EXPECT_EQ(press(), std::make_pair(size_t{0}, std::string("Guild")));
  EXPECT_EQ(press(), std::make_pair(size_t{2}, std::string("Nearby")));
  press();
  window.hero.SetPartyId(0);
  window.Frames(1);
  EXPECT_EQ(window.chat.chatChannel, ChatChannel::Party) << "what he is writing isn't for everybody";
  window.chat.HideEnterChatField();
  EXPECT_EQ(window.Lines().size(), 2u) << "who has left it speaks to all again";
  for (const auto& [party, guild, only] : {std::tuple{0, 5, "Guild"}, std::tuple{3, 0, "Party"}}) {
    window.hero.SetPartyId(party);
    window.hero.SetGuildId(guild);
    EXPECT_EQ(press().second, only);
    EXPECT_EQ(press().second, "Nearby");
  }
}

TEST(UIChatHandler, TheChannelThatIsChosenGoesBeforeWhatTheLastLineLeft) {
  Chat window;
  window.hero.SetPartyId(3);
  const auto saysToParty = [&](const std::string& words, const std::string& begun = "") {
    window.chat.ShowEnterChatField();
    do {
      window.Frames(2);
      window.Click(window.chat.uiTextChannel->GetText());
    } while (window.chat.uiTextChannel->GetText() != "Party");
    window.hand.Type(words);
    window.hand.Key(KeyCode::Return);
    const ChatMessage& last = window.sent.messages.back();
    EXPECT_EQ(last.channel, ChatChannel::Party) << words;
    EXPECT_EQ(last.message, begun + words);
  };
  window.Write("/w Ben Hello");
  saysToParty("I come");
  window.Write("/a Hello");
  saysToParty("Wait for me");
  window.chat.WhisperTo("Old Tom");
  saysToParty("Where are you?");
  window.chat.WhisperTo("Old Tom");
  window.Frame();
  window.hand.Type("Over");
  saysToParty(" here!", "Over");
}

TEST(UIChatHandler, WhoReadsThePartyAloneMissesNothingOfHisOwn) {
  Chat window;
  window.hero.SetPartyId(3);
  window.chat.ShowNextChannel();
  window.Say(ChatChannel::Global, "Cid", "Buy my spoons!");
  window.Say(ChatChannel::Global, "Ann", "No!");
  window.Say(ChatChannel::Whisper, "Maud", "Well said");
  window.Say(ChatChannel::System, "", "You are in no guild.");
  const std::vector<std::string> lines = window.Lines();
  ASSERT_EQ(lines.size(), 3u);
  EXPECT_TRUE(lines[0].ends_with(" No!")) << lines[0];
}

TEST(UIChatHandler, LeavesTheScreenWhenNobodyHasSpokenForAWhile) {
  Chat window;
  window.chat.secondsShown = 5;
  const auto isShown = [&](float after) {
    window.Seconds(after);
    return window.chat.scrollRect->gameObject->IsActive();
  };
  window.Say(ChatChannel::Local, "Ben", "Hello!");
  EXPECT_TRUE(isShown(4));
  EXPECT_FALSE(isShown(2));
  window.chat.ShowEnterChatField();
  EXPECT_TRUE(isShown(1)) << "she reads again what she answers";
  window.chat.HideEnterChatField();
  EXPECT_FALSE(isShown(1));
  window.Say(ChatChannel::Local, "Ben", "Are you there?");
  EXPECT_TRUE(isShown(1));
  EXPECT_EQ(window.Lines().size(), 2u);

  window.Seconds(5);
  auto& next = engine::CreateObject("NextMap").AddComponent<UIChatHandler>();
  next.secondsShown = 5;
  next.scrollRect = &engine::CreateObject("Said").AddComponent<engine::ScrollView>();
  window.Frames(2);
  EXPECT_FALSE(next.scrollRect->gameObject->IsActive()) << "it is no news on the next map";
}

TEST(UIChatHandler, BeginsWithTheNewestLineAlsoWhenItWasMadeAnew) {
  Chat window;
  for (int i = 1; i <= 30; ++i) window.Say(ChatChannel::Local, "Maud", engine::Str(i));
  window.Seconds(window.chat.secondsShown + 1);
  engine::GameObject& made = engine::Instantiate(*window.assets.Load<engine::GameObject>("ui/hud/Chat"),
                                                 {.parent = window.canvas, .active = true});
  auto& chat = *made.GetComponent<UIChatHandler>();
  window.Frames(3);
  EXPECT_FALSE(chat.scrollRect->gameObject->IsActive());
  chat.ShowEnterChatField();
  window.Frames(3);
  EXPECT_NEAR(chat.scrollRect->VerticalPosition(), 0, 0.01);
}
