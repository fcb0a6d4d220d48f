// Which keys of the world's keyboards do what.
#include "device/Keys.h"

#include <gtest/gtest.h>

#include "engine/input/Input.h"
#include "tests/kit/TestApp.h"

using engine::Input;
using engine::KeyCode;

namespace {

constexpr std::u32string_view AMERICAN = U"qwertyuiop[]asdfghjkl;'zxcvbnm,./`-";

// What the keys of AMERICAN type on another keyboard.
std::u32string_view typed;
SDL_Keycode TypedAt(SDL_Scancode place) {
  for (size_t i = 0; i < AMERICAN.size(); ++i)
    if (SDL_GetScancodeFromName(std::string(1, static_cast<char>(AMERICAN[i])).c_str()) == place)
      return static_cast<SDL_Keycode>(typed[i]);
  if (place == SDL_SCANCODE_AC_BACK) return SDLK_AC_BACK;
  return place == SDL_SCANCODE_UP ? SDLK_UP : place == SDL_SCANCODE_4 ? SDLK_QUOTE : SDLK_UNKNOWN;
}

}  // namespace

TEST(KeysTest, WalkGoesByPlaceAndTheRestByWhatIsPrinted) {
  const TestApp app({}, {.assets = KALVORA_SOURCE_DIR "/assets"});
  constexpr std::u32string_view FRENCH = U"azertyuiop^$qsdfghjklmùwxcvbn,;:!²)",
                                GERMAN = U"qwertzuiopü+asdfghjklöäyxcvbnm,.-^ß",
                                RUSSIAN = U"йцукенгшщзхъфывапролджэячсмитьбю.ё-",
                                HEBREW = U"/'קראטוןםפ][שדגכעיחלךף,זסבהנמצתץ.;-",
                                DVORAK = U"',.pyfgcrl/=aoeuidhtns-;qjkxbmwvz`[";
  const struct {
    const char* what;
    std::u32string_view keyboard;
    SDL_Scancode place;
    KeyCode key, letter;      // for the game, and for text fields
    std::string_view sign{};  // for the settings, where the game has no name for it
  } cases[] = {
      {"American: forwards", AMERICAN, SDL_SCANCODE_W, KeyCode::W, KeyCode::W},
      {"American: crawl", AMERICAN, SDL_SCANCODE_Z, KeyCode::Z, KeyCode::Z},
      {"French: forwards", FRENCH, SDL_SCANCODE_W, KeyCode::W, KeyCode::Z},
      {"French: to the left", FRENCH, SDL_SCANCODE_A, KeyCode::A, KeyCode::Q},
      {"French: crawl, in place of Z", FRENCH, SDL_SCANCODE_Z, KeyCode::Z, KeyCode::W},
      {"French: Ctrl+A", FRENCH, SDL_SCANCODE_Q, KeyCode::Q, KeyCode::A},
      {"French: a letter that lies elsewhere", FRENCH, SDL_SCANCODE_SEMICOLON, KeyCode::M, KeyCode::M},
      {"French: digits need Shift", FRENCH, SDL_SCANCODE_4, KeyCode::Alpha4, KeyCode::Alpha4},
      {"German: crawl", GERMAN, SDL_SCANCODE_Y, KeyCode::Z, KeyCode::Z},
      {"German: forwards", GERMAN, SDL_SCANCODE_W, KeyCode::W, KeyCode::W},
      {"Russian: forwards", RUSSIAN, SDL_SCANCODE_W, KeyCode::W, KeyCode::W},
      {"Russian: use", RUSSIAN, SDL_SCANCODE_E, KeyCode::E, KeyCode::E},
      {"Hebrew: forwards", HEBREW, SDL_SCANCODE_W, KeyCode::W, KeyCode::Quote},
      {"Dvorak: to the right", DVORAK, SDL_SCANCODE_D, KeyCode::D, KeyCode::E},
      {"Dvorak: use, in place of E", DVORAK, SDL_SCANCODE_H, KeyCode::E, KeyCode::D},
      {"French: the key before the digits", FRENCH, SDL_SCANCODE_GRAVE, KeyCode::BackQuote, KeyCode::BackQuote, "²"},
      {"German: an umlaut", GERMAN, SDL_SCANCODE_SEMICOLON, KeyCode::Semicolon, KeyCode::Semicolon, "Ö"},
      {"German: another key types a minus", GERMAN, SDL_SCANCODE_MINUS, KeyCode::Minus, KeyCode::Minus},
      {"a phone's back button", AMERICAN, SDL_SCANCODE_AC_BACK, KeyCode::Escape, KeyCode::Escape},
      {"arrows", FRENCH, SDL_SCANCODE_UP, KeyCode::UpArrow, KeyCode::UpArrow},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    typed = each.keyboard;
    const device::Keyboard keyboard(TypedAt);
    EXPECT_EQ(keyboard.KeyAt(each.place), each.key);
    EXPECT_EQ(keyboard.LetterAt(each.place), each.letter);
    Input::Current().printed = keyboard.Printed();
    EXPECT_EQ(Input::Current().PrintedOn(each.key), each.letter) << "what the settings call it";
    const auto sign = keyboard.Signs().find(each.letter);
    EXPECT_EQ(sign == keyboard.Signs().end() ? "" : sign->second, each.sign);
  }
}
