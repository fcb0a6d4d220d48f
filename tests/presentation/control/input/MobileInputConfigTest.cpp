#include "presentation/control/input/MobileInputConfigManager.h"

#include <gtest/gtest.h>

#include "presentation/control/input/MobileInputButton.h"
#include "tests/kit/TestWindow.h"

using namespace Kalvora;

namespace {
// A control of the game, and one in the editor with the same save key.
struct Editor : TestWindow {
  Editor()
      : TestWindow(R"(
          { "name": "Played", "anchor": "left", "size": [80, 80], "Image": {}, "MobileInputButton": { "alphaWhilePressing": 0.5 },
            "MobileInputConfig": { "saveKey": "JUMP" } },
          { "name": "Editor", "anchor": "stretch",
            "MobileInputConfigManager": { "uiRoot": "#Sliders", "scaleSlider": "#Scale", "alphaSlider": "#Alpha", "turnOnEditModeOnEnable": true },
            "children": [
              { "name": "Edited", "size": [80, 80], "Image": {}, "MobileInputConfig": { "saveKey": "JUMP" } },
              { "name": "Sliders", "anchor": "top", "size": [300, 100], "column": [
                { "name": "Scale", "template": "ui/Slider" }, { "name": "Alpha", "template": "ui/Slider" } ] } ] })"),
        manager(Get<MobileInputConfigManager>("Editor")),
        edited(Get<MobileInputConfig>("Edited")),
        played(Get<MobileInputConfig>("Played")) {}
  MobileInputConfigManager& manager;
  MobileInputConfig &edited, &played;
};
}  // namespace

TEST(MobileInputConfig, WhatIsArrangedAndSavedHoldsForTheControlsInPlay) {
  Editor editor;
  EXPECT_FALSE(editor.manager.uiRoot->IsActive());
  editor.hand.Drag("Edited", {110, 50}, 11);
  EXPECT_TRUE(editor.manager.uiRoot->IsActive()) << "a touch selects it";
  const Vector2 moved = editor.edited.CurrentPosition();
  EXPECT_GE(moved.x, 100);
  editor.manager.scaleSlider->SetValue(5);
  EXPECT_EQ(editor.edited.CurrentScale(), 2);
  editor.manager.alphaSlider->SetValue(0.5f);
  EXPECT_EQ(editor.played.CurrentPosition(), Vector2{}) << "nothing is kept until it is saved";

  editor.manager.SaveConfig();
  EXPECT_EQ(editor.played.CurrentPosition(), moved);
  EXPECT_EQ(editor.played.CurrentScale(), 2);
  EXPECT_EQ(editor.played.CurrentAlpha(), 0.5f);
  EXPECT_EQ(editor.preferences.GetFloat("JUMP_SCALE"), 2);

  editor.manager.ResetConfig();
  EXPECT_EQ(editor.edited.CurrentPosition(), Vector2{});
  EXPECT_EQ(editor.edited.CurrentScale(), 1);
  EXPECT_EQ(editor.edited.CurrentAlpha(), 1);
  EXPECT_EQ(editor.manager.scaleSlider->Value(), 1) << "the sliders show it";
  editor.manager.LoadConfig();
  EXPECT_EQ(editor.edited.CurrentPosition(), moved);

  editor.manager.SelectMobileInput(&editor.played);
  editor.manager.scaleSlider->SetValue(1.5f);
  EXPECT_EQ(editor.edited.CurrentScale(), 2) << "the sliders are for the one that was touched last";
}

TEST(MobileInputConfig, StaysWhereItIsWhileNobodyEdits) {
  Editor editor;
  editor.manager.TurnOffEditMode();
  editor.hand.Drag("Edited", {100, 50});
  EXPECT_EQ(editor.edited.CurrentPosition(), Vector2{});
  EXPECT_FALSE(editor.manager.uiRoot->IsActive());
  editor.edited.SetScale(1.5f);
  editor.manager.SaveConfig();
  EXPECT_FALSE(editor.preferences.Has("JUMP_SCALE"));
  EXPECT_EQ(editor.edited.CurrentScale(), 1) << "saving loads what was kept";
}

TEST(MobileInputConfig, NonsenseInThePreferencesHidesNoControl) {
  Editor editor;
  editor.preferences.SetFloat("JUMP_X", NAN);
  editor.preferences.SetFloat("JUMP_SCALE", 0);
  editor.preferences.SetFloat("JUMP_ALPHA", -3);
  editor.manager.LoadConfig();
  EXPECT_EQ(editor.played.CurrentPosition(), Vector2{});
  EXPECT_EQ(editor.played.CurrentScale(), 1);
  EXPECT_EQ(editor.played.CurrentAlpha(), 1);
}

TEST(MobileInputConfig, ControlsKnowTheSavedTransparencyFromTheirStart) {
  Editor editor;
  editor.edited.SetAlpha(0.8f);
  editor.manager.SaveConfig();
  GameObject& again = engine::Instantiate(*editor.played.gameObject);
  const auto& group = *again.GetComponent<engine::GroupAlpha>();
  EXPECT_EQ(group.alpha, 0.8f);
  editor.Frame();
  again.GetComponent<MobileInputButton>()->OnPointerDown({});
  EXPECT_EQ(group.alpha, 0.4f);
  again.GetComponent<MobileInputButton>()->OnPointerUp({});
  EXPECT_EQ(group.alpha, 0.8f);
}

TEST(MobileInputConfig, AControlThatIsFaintWhileIdleGetsNoFainterByEachEdit) {
  TestWindow window(R"(
      { "name": "Editor", "anchor": "stretch", "MobileInputConfigManager": { "turnOnEditModeOnEnable": true }, "children": [
        { "name": "Jump", "size": [80, 80], "Image": {}, "MobileInputButton": { "alphaWhileIdling": 0.5 },
          "MobileInputConfig": { "saveKey": "JUMP", "defaultAlpha": 0.8 } } ] })");
  const auto& jump = window.Get<MobileInputConfig>("Jump");
  EXPECT_EQ(jump.CurrentAlpha(), 0.4f) << "from the start on";
  for (int i = 0; i < 2; ++i) {
    window.hand.Click("Jump");
    window.Get<MobileInputConfigManager>("Editor").SaveConfig();
    EXPECT_EQ(jump.SavedAlpha(), 0.8f);
  }
}
