// Components that show parts of a layout only while certain items are worn or windows are open.
#include "tests/kit/HeroWindow.h"
#include "ui/items/EquipPlaceHolderActivatorForUICharacterItem.h"
#include "ui/items/ItemDialogActivators.h"
#include "ui/items/UICharacterItem.h"

using namespace Kalvora;

TEST(ItemActivators, ShowASilhouetteWhereNothingIsWorn) {
  HeroWindow window("ui/items/Item");
  GameObject &slot = engine::CreateObject("Slot"), &piece = engine::CreateObject("Piece"),
             &silhouette = engine::CreateObject("Silhouette");
  auto& ui = slot.AddComponent<UICharacterItem>();
  auto& activator = slot.AddComponent<EquipPlaceHolderActivatorForUICharacterItem>();
  activator.activateWhileEquippedObjects = {&piece, nullptr};
  activator.activateWhileUnEquippedObjects = {&silhouette};
  ui.SetData({CharacterItem::Empty, InventoryType::EquipItems});
  window.Frame();
  EXPECT_TRUE(!piece.IsActive() && silhouette.IsActive());
  ui.SetData({window.hero.EquipItems()[0], InventoryType::EquipItems});
  EXPECT_TRUE(piece.IsActive() && !silhouette.IsActive());
}

TEST(ItemActivators, FollowTheWindowsWhileThereAreAny) {
  HeroWindow window("ui/items/Item");
  GameObject& hint = engine::CreateObject("Hint");
  engine::CreateObject("Activator").AddComponent<StorageUIActivator>().activateObjects = {&hint};
  window.Frame();
  EXPECT_FALSE(hint.IsActive());
  window.windows.isStorageOpen = true;
  window.Frame();
  EXPECT_TRUE(hint.IsActive());
  engine::Destroy(*window.windows.gameObject);
  window.Frames(2);
  EXPECT_TRUE(hint.IsActive());
}
