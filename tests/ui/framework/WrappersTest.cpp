#include "ui/framework/Wrappers.h"

#include "tests/kit/TestApp.h"
#include "ui/framework/ComponentCollector.h"

using namespace Kalvora;
using engine::CreateObject;
using testing::ElementsAre;

TEST(TextWrapper, ReadsTheStandardWidgetAndWritesBoth) {
  TestApp app;
  GameObject& object = CreateObject("Text");
  auto& advanced = object.AddComponent<engine::AdvancedText>();
  auto& standard = object.AddComponent<engine::Text>();
  auto& wrapper = object.AddComponent<TextWrapper>();
  wrapper.SetText("abc");
  EXPECT_EQ(standard.GetText() + advanced.GetText(), "abcabc");
  advanced.SetText("other");
  EXPECT_EQ(wrapper.GetText(), "abc");
  wrapper.SetColor(Color::White());
  EXPECT_EQ(wrapper.GetColor(), Color::White());
  wrapper.SetGameObjectActive(false);
  EXPECT_FALSE(object.IsActive());
}

TEST(TextWrapper, KeepsTheTextWithoutAWidget) {
  TestApp app;
  auto& wrapper = CreateObject("Text").AddComponent<TextWrapper>();
  EXPECT_EQ(wrapper.GetText(), "");
  wrapper.SetText("abc");
  EXPECT_EQ(wrapper.GetText(), "abc");
  EXPECT_EQ(wrapper.GetColor(), Color::Clear());
}

TEST(Wrappers, ReachTheirWidgetsBeforeTheyAreFirstShown) {
  TestApp app;
  GameObject& object = CreateObject("Field");
  object.SetActive(false);
  auto& field = object.AddComponent<engine::InputField>();
  auto& text = object.AddComponent<engine::Text>();
  auto& textWrapper = object.AddComponent<TextWrapper>();
  auto& fieldWrapper = object.AddComponent<InputFieldWrapper>();
  textWrapper.SetText("Code");
  fieldWrapper.SetContentType(engine::InputContent::Pin);
  fieldWrapper.SetCharacterLimit(2);
  fieldWrapper.SetText("123");
  object.SetActive(true);
  EXPECT_EQ(text.GetText(), "Code");
  EXPECT_EQ(field.GetText(), "12");
  EXPECT_EQ(field.kind, engine::InputKind::Password);
}

TEST(InputFieldWrapper, TellsOnlyWhoWantsToHear) {
  TestApp app;
  GameObject& object = CreateObject("Field");
  object.AddComponent<engine::AdvancedInputField>();
  auto& wrapper = object.AddComponent<InputFieldWrapper>();
  std::vector<std::string> told;
  wrapper.OnValueChanged().Add(nullptr, [&](const std::string& text) { told.push_back(text); });
  wrapper.SetText("a");
  wrapper.SetTextWithoutNotify("b");
  EXPECT_THAT(told, ElementsAre("a"));
  EXPECT_EQ(wrapper.GetText(), "b");

  auto& bare = CreateObject("Bare").AddComponent<InputFieldWrapper>();
  bare.SetText("old");
  bare.SetTextWithoutNotify("new");
  EXPECT_EQ(bare.GetText(), "old");
  EXPECT_FALSE(bare.IsInteractable());
  bare.ActivateInputField();
  EXPECT_FALSE(bare.IsFocused());
}

TEST(DropdownWrapper, GivesCopiesOfItsOptions) {
  TestApp app;
  GameObject& object = CreateObject("Dropdown");
  auto& dropdown = object.AddComponent<engine::Dropdown>();
  auto& wrapper = object.AddComponent<DropdownWrapper>();
  wrapper.SetOptions({{{"Human"}, {"Elf"}}});
  auto options = wrapper.Options();
  options->clear();
  EXPECT_EQ(dropdown.options->size(), 2u);
  int32_t told = -1;
  wrapper.OnValueChanged().Add(nullptr, [&](int32_t value) { told = value; });
  wrapper.SetValue(7);
  EXPECT_EQ(told, 1);
  EXPECT_EQ(wrapper.Value(), 1);

  auto& bare = CreateObject("Bare").AddComponent<DropdownWrapper>();
  bare.SetOptions(options);
  EXPECT_EQ(bare.Options(), std::nullopt);
  EXPECT_EQ(bare.Value(), 0);
}

TEST(ComponentCollector, KnowsWhatIsRegisteredAndLives) {
  TestApp app;
  GameObject& object = CreateObject("Text");
  object.SetActive(false);
  auto &first = object.AddComponent<TextWrapper>(), &second = object.AddComponent<TextWrapper>();
  object.AddComponent<DropdownWrapper>();
  object.AddComponent<TextWrapperRegister>();
  object.SetActive(true);
  const auto& texts = ComponentCollector::Get(engine::ClassOf<TextWrapper>());
  EXPECT_THAT(texts, ElementsAre(&first, &second));
  EXPECT_TRUE(ComponentCollector::Get(engine::ClassOf<DropdownWrapper>()).empty());
  EXPECT_TRUE(ComponentCollector::Remove(first));
  EXPECT_FALSE(ComponentCollector::Remove(first));
  engine::Destroy(object);
  EXPECT_TRUE(ComponentCollector::Get(engine::ClassOf<TextWrapper>()).empty());
}
