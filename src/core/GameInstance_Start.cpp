#include "character/DefaultGameplayRule.h"
#include "core/DayNightTime.h"
#include "core/GameDatabase.h"
#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/object/Hooks.h"
#include "gamedata/CashShop.h"
#include "gamedata/Item.h"
#include "gamedata/ItemExtension.h"
#include "inventory/GameSaveSystem.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/manager/NetworkSetting.h"
#include "net/social/SocialSystemSetting.h"
#include "presentation/control/input/InputManager.h"
#include "presentation/control/settings/GraphicSettings.h"
#include "presentation/models/GameEffect.h"
#include "server/GMCommands.h"
#include "ui/framework/UISceneLoading.h"

namespace Kalvora {

static const engine::Hook<GameInstance> tellAwake("Awake", [](GameInstance&) {
  engine::LogInfo("DevExt", "GameInstance - Awake");
});
static const engine::Hook<GameInstance> tellLoaded("LoadedGameData", [](GameInstance&) {
  engine::LogInfo("DevExt", "GameInstance - LoadedGameData");
});

// ---------------------------------------------------------------- it wakes

static void SetPace(const GameInstance& game) {
  engine::App& app = engine::App::Current();
  const auto set = [&](int32_t vSyncCount, int32_t frameRate) {
    app.vSyncCount = vSyncCount;
    app.targetFrameRate = frameRate;
  };
  if (!app.hasGraphicsDevice) set(0, game.serverTargetFrameRate);
  else if (engine::Input::Current().IsMobile()) set(game.mobileVSyncCount, game.mobileTargetFrameRate);
  else set(game.standaloneVSyncCount, game.standaloneTargetFrameRate);
  if (app.hasGraphicsDevice) GraphicSettings::TargetFramerateSetting::Load();  // the player's choice goes first
  app.runInBackground = true;
}

void GameInstance::Awake() {
  SetPace(*this);
  if (const GameInstance* live = Singleton(); live && live != this)
    return engine::Destroy(*gameObject);  // the first scene, opened again
  gameObject->SurviveSceneLoads();
  SetSingleton(this);
  InputManager::UseMobileInputOnNonMobile() =
      engine::Input::Current().platform == engine::Platform::Editor && testInEditorMode == TestInEditorMode::Mobile;
  CreateMissingSettings();
  ClearData();
  engine::RunHooks(*this, "Awake");
}

// A strategy that no designer has chosen is the stock one.
template <class Stock, class Setting>
static void CreateIfMissing(Setting*& setting) {
  if (!setting) setting = &engine::App::Current().assets.Create<Stock>(std::string(engine::ClassOf<Stock>().name));
}

static Item& CreateDefaultWeapon(WeaponType& type) {
  Item& weapon = engine::App::Current().assets.Create<Item>(std::string(GameDataConst::DEFAULT_WEAPON_ID));
  weapon.GenerateDefaultItem(type);
  return weapon;
}

void GameInstance::CreateMissingSettings() {
  engine::Assets& assets = engine::App::Current().assets;
  defaultArmorType = &assets.Create<ArmorType>(std::string(GameDataConst::UNKNOW_ARMOR_TYPE_ID));
  defaultArmorType->GenerateDefaultArmorType();
  defaultWeaponType = &assets.Create<WeaponType>(std::string(GameDataConst::UNKNOW_WEAPON_TYPE_ID));
  defaultWeaponType->GenerateDefaultWeaponType();
  // Monsters fight with the stock weapon even where players have another.
  monsterWeaponItem = &CreateDefaultWeapon(*defaultWeaponType);
  if (!ItemExtension::IsWeapon(defaultWeaponItem)) defaultWeaponItem = monsterWeaponItem;
  if (!defaultDamageElement) {
    defaultDamageElement = &assets.Create<DamageElement>(std::string(GameDataConst::DEFAULT_DAMAGE_ID));
    defaultDamageElement->GenerateDefaultDamageElement(defaultDamageHitEffects);
  }

  CreateIfMissing<DefaultGameSaveSystem>(saveSystem);
  CreateIfMissing<DefaultGameplayRule>(gameplayRule);
  gameplayRule->goldRate = gameplayRule->expRate = 1;
  CreateIfMissing<DefaultDayNightTimeUpdater>(dayNightTimeUpdater);
  CreateIfMissing<DefaultGMCommands>(gmCommands);
  CreateIfMissing<ResourcesFolderGameDatabase>(gameDatabase);
  CreateIfMissing<NetworkSetting>(networkSetting);
  CreateIfMissing<SocialSystemSetting>(socialSystemSetting);
  ignoreRaycastLayersValues = {ignoreRaycastLayers.begin(), ignoreRaycastLayers.end()};
}

void GameInstance::OnDestroy() { engine::RunHooks(*this, "OnDestroy"); }

// ---------------------------------------------------------------- its data loads

void GameInstance::Start() { gameDatabase->LoadData(*this); }

static void IndexAmmunition() {
  for (const auto& [dataId, item] : GameInstance::Items())
    if (ItemExtension::IsAmmo(item))
      if (const AmmoType* type = dynamic_cast<const IAmmoItem&>(*item).AmmoType())
        GameInstance::ItemsByAmmoType()[type->DataId()][dataId] = item;
}

void GameInstance::LoadedGameData() {
  engine::RunHooks(*this, "LoadedGameData");
  AddItems({defaultWeaponItem, monsterWeaponItem});
  AddItems(newCharacterSetting ? newCharacterSetting->startItems : startItems);
  AddPoolingObjects(std::vector{levelUpEffect});
  for (const auto* effects : {&stunEffects, &muteEffects, &freezeEffects, &defaultDamageHitEffects})
    AddPoolingObjects(*effects);
  if (warpPortalDatabase) AddMapWarpPortals(warpPortalDatabase->maps);
  if (npcDatabase) AddMapNpcs(npcDatabase->maps);
  CashShopItems().Clear();
  if (cashShopDatabase) AddCashShopItems(cashShopDatabase->cashStopItems);
  for (const auto& [dataId, item] : Items()) item->GenerateCashShopItems();
  IndexAmmunition();  // last: people and shops may sell some that stands in no list
  OnGameDataLoaded();
}

// ---------------------------------------------------------------- the home scene opens

void GameInstance::OnGameDataLoaded() {
  onGameDataLoaded.Raise();
  if (!DoNotLoadHomeScene()) LoadHomeScene();
}

void GameInstance::LoadHomeScene() { LoadHomeSceneRoutine().Forget(); }

engine::Task<> GameInstance::LoadHomeSceneRoutine() {
  if (UISceneLoading* screen = UISceneLoading::Singleton()) co_await screen->LoadScene(HomeSceneName());
  else co_await engine::App::Current().scenes.Load(HomeSceneName());
}

}  // namespace Kalvora
