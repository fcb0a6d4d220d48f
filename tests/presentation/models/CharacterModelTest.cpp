// What is visible of characters: equipment, effects, and which of their models is shown.
#include "character/CharacterData.h"
#include "engine/physics/Colliders3D.h"
#include "engine/view/Figure.h"
#include "engine/view/Material.h"
#include "engine/view/MeshRenderer.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/StatusEffect.h"
#include "inventory/PlayerProgress.h"
#include "presentation/models/BaseCharacterModel.h"
#include "presentation/models/CharacterModelManager.h"
#include "presentation/models/EquipmentEntity.h"
#include "presentation/models/GameEffect.h"
#include "tests/character/Fighter.h"
#include "tests/gamedata/StarterGame.h"
#include "tests/kit/GameNet.h"
#include "ui/character/CharacterPreviews.h"
#include "world/objects/VehicleEntity.h"

using namespace Kalvora;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using State = GameEntityModel::EVisibleState;

namespace {

class Body : public Described<Body, BaseCharacterModel> {
 public:
  bool IsDead() const { return isDead_; }
  MovementState State() const { return movementState_; }
  void PlayWeaponChargeClip(int32_t, bool) override { isDrawn = true; }
  void StopWeaponChargeAnimation() override { isDrawn = false; }
  bool isStillShown = false, isDrawn = false;

 protected:
  void OnSwitchingToAnotherModel() override { isStillShown = false; }
  void OnSwitchedToThisModel() override { isStillShown = true; }
};

std::string Active(const GameObject& place) {
  std::string names;
  for (const auto& child : place.Children())
    if (child->IsActive()) names += (names.empty() ? "" : " ") + child->Name();
  return names;
}

class CharacterModels : public testing::Test {
 protected:
  CharacterModels() {
    hero.SetActive(false);
    GameInstance::AddItems({&sword, &axe, &shield, &cap, &hat});
    for (WeaponItem* weapon : {&sword, &axe}) weapon->weaponType = &game.Make<WeaponType>(weapon->Id() + "s");
    sword.equipmentModels = {{.equipSocket = "Hand", .model = &Thing("Sword")}};
    axe.equipmentModels = {{.equipSocket = "Hand", .model = &Thing("Axe"), .localScale = {2, 2, 2}},
                           {.equipSocket = "Belt", .useInstantiatedObject = true, .instantiatedObjectIndex = 1},
                           {.equipSocket = "Nowhere", .model = &Thing("Axe")}};
    sword.offHandEquipmentModels = {{.equipSocket = "Other", .model = &Thing("Sword")}};
    shield.equipmentModels = {{.equipSocket = "Other", .model = &Thing("Shield")}};
    cap.equipmentModels = {{.equipSocket = "Head", .model = &Thing("Cap")}};
    cap.armorType = hat.armorType = &game.Make<ArmorType>("Crown");
    auto& held = hand.AddComponent<EquipmentContainerSetter>();
    held.defaultModel = &Below(hand, "Fist");
    auto& belt = Below(hero, "Belt").AddComponent<EquipmentContainerSetter>();
    for (const char* name : {"Pouch", "Strap"}) {
      belt.instantiatedObjects.emplace_back(&Below(*belt.gameObject, name));
      belt.instantiatedObjects.back()->SetActive(false);
    }
    body.vehicleModels = {{&horse, {nullptr}}, {&horse, {&rider, nullptr}}};
  }

  static GameObject& Below(GameObject& parent, const char* name) { return engine::CreateObject(name, &parent); }
  GameObject& Thing(const std::string& name) {
    GameObject*& thing = things[name];
    if (thing) return *thing;
    thing = &game.assets.CreateTemplate(name);
    thing->AddComponent<engine::BoxCollider>();
    thing->AddComponent<EquipmentEntity>().missileDamageTransform = thing;
    return *thing;
  }
  static EquipWeaponsPtr Hands(const BaseItem* right, const BaseItem* left = nullptr, int16_t level = 1) {
    auto weapons = std::make_shared<EquipWeapons>();
    if (right) weapons->rightHand = CharacterItem::Create(*right, level);
    if (left) weapons->leftHand = CharacterItem::Create(*left, level);
    return weapons;
  }
  static CharacterBuffPtr Give(const StatusEffect& effect) {
    return CharacterBuff::Create(BuffType::StatusEffect, effect.DataId(), 1);
  }

  TestGame game;
  std::map<std::string, GameObject*> things;  // templates of equipment, by name
  WeaponItem &sword = game.Make<WeaponItem>("Sword!"), &axe = game.Make<WeaponItem>("Axe!");
  ShieldItem& shield = game.Make<ShieldItem>("Shield!");
  ArmorItem &cap = game.Make<ArmorItem>("Cap!"), &hat = game.Make<ArmorItem>("Hat!");
  VehicleType &horse = game.Make<VehicleType>("Horse"), &cart = game.Make<VehicleType>("Cart");
  GameObject& hero = engine::CreateObject("Hero");
  GameObject &hand = Below(hero, "Hand"), &other = Below(hero, "Other"), &head = Below(hero, "Head");
  Body &body = hero.AddComponent<Body>(), &rider = Below(hero, "Rider").AddComponent<Body>();
};

TEST_F(CharacterModels, HoldWhatIsInEachHand) {
  hero.SetActive(true);
  body.SetEquipWeapons(Hands(&sword, &shield));
  EXPECT_EQ(Active(hand) + "/" + Active(other), "Sword/Shield");
  EXPECT_FALSE(hand.GetComponentInChildren<engine::Collider>());
  EXPECT_EQ(body.GetRightHandMissileDamageTransform(), hand.FindChild("Sword"));

  const BaseEquipmentEntity* held = body.GetRightHandEquipmentEntity();
  ASSERT_TRUE(held);
  body.SetEquipWeapons(Hands(&sword, &shield, 7));
  EXPECT_EQ(body.GetRightHandEquipmentEntity(), held) << "refined, it is the same thing";
  EXPECT_EQ(held->Level(), 7);

  body.SetEquipWeapons(Hands(&axe, &sword));
  EXPECT_EQ(Active(hand) + "/" + Active(other), "Axe/Sword");
  EXPECT_EQ(Active(*hero.FindChild("Belt")), "Strap");
  EXPECT_EQ(hand.FindChild("Axe")->transform.LocalScale(), Vector3(2, 2, 2));
  EXPECT_THAT(body.GetEquipmentEntities("<RIGHT_HAND>"), SizeIs(1));

  CharacterItemList worn{CharacterItem::Create(cap)};
  body.SetEquipItems(worn);
  body.SetEquipWeapons(Hands(nullptr));
  EXPECT_EQ(Active(hand) + "/" + Active(other) + "/" + Active(head), "Fist//Cap");
  EXPECT_EQ(Active(*hero.FindChild("Belt")), "");
  EXPECT_FALSE(body.GetRightHandMissileDamageTransform()) << "no shot begins at what is no longer held";

  body.SetEquipWeapons(Hands(&sword));
  worn.Set(0, CharacterItem::Create(hat));  // has no model
  body.SetEquipItems(worn);
  EXPECT_EQ(Active(hand) + "/" + Active(head), "Sword/");
  body.SetEquipItems(CharacterItemList{CharacterItem::Create(cap)});
  body.SetEquipItems({});
  EXPECT_EQ(Active(head), "") << "the cap is taken off";
}

TEST_F(CharacterModels, FlashWhereTheyShoot) {
  auto& flash = game.assets.CreateTemplate("Flash").AddComponent<GameEffect>();
  GameObject& gun = Thing("Sword");
  gun.GetComponent<EquipmentEntity>()->poolingWeaponLaunchEffects = {{.container = &gun, .prefab = &flash}};
  hero.SetActive(true);
  body.SetEquipWeapons(Hands(&sword));
  body.PlayEquippedWeaponLaunch(false);
  const auto* seen = game.scenes.Find<GameEffect>();
  ASSERT_TRUE(seen);
  EXPECT_EQ(seen->FollowingTarget(), hand.FindChild("Sword"));
}

TEST_F(CharacterModels, LookBetterTheMoreTheirThingsAreRefined) {
  auto& plain = game.Make<engine::Material>("Plain");
  auto& shiny = game.Make<engine::Material>("Shiny");
  GameObject& blade = Thing("Sword");
  auto& mesh = blade.AddComponent<engine::MeshRenderer>();
  mesh.SetMaterials({&plain});
  GameObject &sparks = Below(blade, "Sparks"), &flames = Below(blade, "Flames");
  auto& entity = *blade.GetComponent<EquipmentEntity>();
  entity.effects = {{.level = 7, .materials = {&shiny}, .effectObjects = {&flames}},
                    {.level = 3, .effectObjects = {&sparks}}};
  EXPECT_TRUE(entity.MigrateMaterials());
  EXPECT_FALSE(entity.MigrateMaterials());
  hero.SetActive(true);
  const std::vector<std::tuple<int16_t, std::string, engine::Material*>> levels = {
      {2, "", &plain}, {3, "Sparks", &plain}, {6, "Sparks", &plain}, {7, "Flames", &shiny}, {2, "", &plain}};
  for (const auto& [level, effects, material] : levels) {
    body.SetEquipWeapons(Hands(&sword, nullptr, level));
    const GameObject& held = *hand.FindChild("Sword");
    EXPECT_EQ(Active(held), effects) << level;
    EXPECT_EQ(held.GetComponent<engine::MeshRenderer>()->Materials().front(), material) << level;
  }

  hero.SetActive(false);
  for (const WeaponItem* weapon : {&axe, &sword}) body.SetEquipWeapons(Hands(weapon, nullptr, 7));
  hero.SetActive(true);
  EXPECT_EQ(Active(*hand.FindChild("Sword")), "Flames") << "taken while nobody saw it";
}

TEST_F(CharacterModels, ShowEachAilmentOnceAndLetOnlyTheirOwnEffectsGo) {
  const auto make = [&](const std::string& name, const char* socket) -> GameEffect& {
    auto& effect = game.assets.CreateTemplate(name).AddComponent<GameEffect>();
    effect.effectSocket = socket;
    effect.isLoop = true;
    effect.poolSize = 1;
    return effect;
  };
  GameEffect &stars = make("Stars", "Head"), &glow = make("Glow", "Other"), &lost = make("Lost", "Tail");
  glow.isLoop = false, glow.lifeTime = 1;
  game.instance.stunEffects = {&stars};
  auto &bump = game.Make<StatusEffect>("Bump"), &knock = game.Make<StatusEffect>("Knock"),
       &song = game.Make<StatusEffect>("Song");
  bump.buff.ailment = knock.buff.ailment = AilmentPresets::Stun;
  song.buff.effects = {&glow, &lost};
  GameInstance::AddStatusEffects({&bump, &knock, &song});
  const auto shown = [&] {
    game.Frames(2);
    std::string names;
    for (const GameEffect* effect : game.scenes.FindAll<GameEffect>())
      if (effect->gameObject->IsActiveInHierarchy()) names += effect->Name() + " ";
    return names;
  };

  hero.SetActive(true);
  head.transform.SetPosition({0, 2, 0});
  RecordList<CharacterBuffPtr> buffs{Give(bump), Give(knock)};
  body.SetBuffs(buffs);
  body.SetBuffs(buffs);
  EXPECT_EQ(shown(), "Stars ");
  for (const Vector3& place : {Vector3(0, 2, 0), Vector3(1, 2, 0)}) {
    head.transform.SetPosition(place);
    game.Frame();
    EXPECT_EQ(game.scenes.Find<GameEffect>()->transform->Position(), place);
  }
  buffs.RemoveAt(0);
  body.SetBuffs(buffs);
  EXPECT_EQ(shown(), "Stars ");
  buffs.Clear();
  body.SetBuffs(buffs);
  EXPECT_EQ(shown(), "");

  buffs.Add(Give(song));
  body.SetBuffs(buffs);
  EXPECT_EQ(shown(), "Glow ");
  game.Seconds(1.1);
  GameEffect& somebodyElses = PoolSystem::GetInstance(glow);  // the same effect, used again
  somebodyElses.SetFollowingTarget(&hand);
  game.Seconds(0.5);
  buffs.Clear();
  body.SetBuffs(buffs);
  game.Seconds(0.6);
  EXPECT_EQ(shown(), "") << "gone when its time was over, not a second after the buff";
}

TEST_F(CharacterModels, StandInForEachOtherOnVehicles) {
  auto& manager = hero.AddComponent<CharacterModelManager>();
  manager.EntityAwake();
  GameObject &saddleBag = Below(hero, "SaddleBag"), &shadow = Below(hero, "Shadow");
  saddleBag.SetActive(false);
  rider.activateObjectsWhenSwitchModel = {&saddleBag};
  rider.deactivateObjectsWhenSwitchModel = {&shadow};
  hero.SetActive(true);
  game.Frame();
  EXPECT_TRUE(body.isStillShown);
  body.SetEquipWeapons(Hands(&sword));
  const GameObject* held = hand.FindChild("Sword");

  manager.UpdatePassengingVehicle(&cart, 0);
  EXPECT_EQ(manager.ActiveTpsModel(), &body) << "a cart is nothing special";
  body.SetIsDead(true);
  body.SetMovementState(MovementState::Forward, ExtraMovementState::None, {}, false);
  manager.UpdatePassengingVehicle(&horse, 0);
  ASSERT_EQ(manager.ActiveTpsModel(), &rider);
  EXPECT_TRUE(rider.isStillShown && !body.isStillShown);
  EXPECT_TRUE(rider.IsDead());
  EXPECT_EQ(rider.State(), MovementState::Forward);
  EXPECT_TRUE(saddleBag.IsActive() && !shadow.IsActive());
  EXPECT_EQ(hand.FindChild("Sword"), held) << "it is not made anew";

  rider.SetEquipWeapons(Hands(&axe));
  EXPECT_EQ(Active(hand), "Axe");
  for (const uint8_t seat : {1, 2}) {  // seat 1 has no model, seat 2 doesn't exist
    manager.UpdatePassengingVehicle(&horse, seat);
    EXPECT_EQ(manager.ActiveTpsModel(), &body) << int{seat};
  }
  manager.UpdatePassengingVehicle(&horse, 0);
  manager.UpdatePassengingVehicle(nullptr, 0);
  EXPECT_EQ(manager.ActiveTpsModel(), &body);
  EXPECT_EQ(Active(hand), "Axe");
  EXPECT_TRUE(!saddleBag.IsActive() && shadow.IsActive());
}

TEST_F(CharacterModels, AreHiddenWhileAnybodyWishesItAndSeenThroughTheirOwnEyes) {
  auto& arms = game.assets.CreateTemplate("Arms").AddComponent<Body>();
  engine::CreateObject("Hand", arms.gameObject);
  auto& manager = hero.AddComponent<CharacterModelManager>();
  manager.fpsModelPositionOffsets = {0, -1, 0};
  body.hiddingObjects = {&hand};
  body.fpsHiddingObjects = {&head};
  manager.EntityAwake();
  hero.SetActive(true);
  body.SetEquipWeapons(Hands(&sword));
  GameObject& camera = engine::CreateObject("Camera");
  EXPECT_FALSE(manager.InstantiateFpsModel(camera));
  manager.fpsModelPrefab = &arms;
  BaseCharacterModel* own = manager.InstantiateFpsModel(camera);
  ASSERT_TRUE(own && own == manager.ActiveFpsModel());
  EXPECT_FALSE(own->gameObject->IsActive());
  EXPECT_TRUE(own->gameObject->FindChild("Hand/Sword"));

  auto& flames = game.assets.CreateTemplate("Flames").AddComponent<GameEffect>();
  flames.effectSocket = "Hand";
  flames.poolSize = 0;
  auto& burning = game.Make<StatusEffect>("Burning");
  burning.buff.effects = {&flames};
  GameInstance::AddStatusEffects({&burning});
  for (BaseCharacterModel* each : {own, static_cast<BaseCharacterModel*>(&body)}) each->SetBuffs({Give(burning)});
  EXPECT_THAT(game.scenes.FindAll<GameEffect>(), SizeIs(1)) << "none before his eyes";

  const auto seen = [&] {
    return std::string(hand.IsActive() ? "hand " : "") + (head.IsActive() ? "head " : "") +
           (own->gameObject->IsActive() ? "arms" : "");
  };
  own->PlayWeaponChargeClip(0, false);  // from the last time in first person
  manager.SetIsFps(true);
  EXPECT_FALSE(engine::Cast<Body>(own)->isDrawn);
  EXPECT_EQ(seen(), "hand arms");
  manager.SetIsHide(CharacterModelManager::HIDE_SETTER_ENTITY, true);
  manager.SetIsHide(CharacterModelManager::HIDE_SETTER_CONTROLLER, true);
  EXPECT_EQ(seen(), "arms");
  manager.SetIsHide(CharacterModelManager::HIDE_SETTER_ENTITY, false);
  EXPECT_EQ(body.VisibleState(), State::Invisible);
  manager.SetIsHide(CharacterModelManager::HIDE_SETTER_CONTROLLER, false);
  manager.SetIsFps(false);
  EXPECT_EQ(seen(), "hand head ");
}

TEST_F(CharacterModels, ShowNoBareHandsThroughWhatTheyHold) {
  auto& manager = hero.AddComponent<CharacterModelManager>();
  body.fpsHiddingObjects = {hand.FindChild("Fist")};
  manager.EntityAwake();
  hero.SetActive(true);
  body.SetEquipWeapons(Hands(&sword));
  manager.SetIsFps(true);
  manager.SetIsFps(false);
  EXPECT_EQ(Active(hand), "Sword");
  manager.SetIsFps(true);
  body.SetEquipWeapons(Hands(nullptr));
  EXPECT_EQ(Active(hand), "") << "he looks out of this body";
  manager.SetIsFps(false);
  EXPECT_EQ(Active(hand), "Fist");
  cap.equipmentModels = {{.equipSocket = "Hand", .model = &Thing("Glove")}};
  body.SetEquipItems({CharacterItem::Create(cap)});
  body.SetEquipWeapons(Hands(&sword));
  body.SetEquipWeapons(Hands(nullptr));
  EXPECT_EQ(Active(hand), "Glove");
}

TEST(CharacterPreviews, ShowAWholeFigureWhoseModelIsAPartOfIt) {
  TestGame game({{"Knight", R"({ "BasePlayerCharacterEntity": {}, "CharacterModelManager": { "mainTpsModel": "#Body" },
                                 "children": [{ "name": "Body", "BaseCharacterModel": {} }] })"}});
  auto* knight = game.assets.Load<BasePlayerCharacterEntity>("Knight");
  GameInstance::AddCharacterEntities({knight});
  PlayerCharacterData hero;
  hero.SetEntityId(knight->EntityId());
  const Ref<GameObject> stand = &engine::CreateObject("Stand");
  BaseCharacterModel* model = CharacterPreviews::Add(hero, stand);
  ASSERT_TRUE(model);
  EXPECT_EQ(Active(*stand), "");
  CharacterPreviews::ShowOnly(model, stand);
  EXPECT_TRUE(model->gameObject->IsActiveInHierarchy());
}

}  // namespace

// A hero of the starter game from the first piece of armour to death.
TEST(StarterModels, AHeroDressesRidesChangesHisWeaponAndDies) {
  StarterGame game;
  engine::DestroyNow(*BaseGameNetworkManager::Singleton()->gameObject);  // it would ask for a character
  GameObject& ground = engine::CreateObject("Ground");
  ground.transform.SetPosition({0, -1, 0});
  ground.AddComponent<engine::BoxCollider>().SetSize({200, 2, 200});
  GameObject& prefab = game.Find<GameObject>("entities/heroes/ValefolkMale");
  if (!prefab.GetComponent<BaseCharacterModel>()) prefab.AddComponent<BaseCharacterModel>();
  auto& made = *Host().Instantiate(engine::NameHash("entities/heroes/ValefolkMale"), {0, 0, 0});
  auto& hero = *made.gameObject->GetComponent<BasePlayerCharacterEntity>();
  hero.SetDataId(game.Find<PlayerCharacter>("data/classes/Warrior").DataId());
  hero.SetLevel(20);
  Host().Spawn(made, Host().ClientConnectionId());
  hero.SetCurrentHp(hero.MaxHp());

  const auto renderer = [&](const std::string& path) {
    const GameObject* part = hero.gameObject->FindChild("Model/" + path);
    return part ? part->GetComponent<engine::SkinnedMeshRenderer>() : nullptr;
  };
  for (const char* part : {"Head", "Torso"})
    hero.EquipItems().Add(CharacterItem::Create(game.Find<BaseItem>(engine::Str("data/items/Oakguard", part))));
  game.Frame();
  const engine::SkinnedMeshRenderer *torso = renderer("torso"), *mail = renderer("torso/OakguardTorso");
  ASSERT_TRUE(torso && mail);
  EXPECT_TRUE(torso->IsForcedOff());
  EXPECT_FALSE(renderer("legs")->IsForcedOff());
  EXPECT_TRUE(renderer("hair")->IsForcedOff() && !renderer("head")->IsForcedOff());
  EXPECT_EQ(mail->Bones(), torso->Bones()) << "so that both are drawn at once";
  hero.EquipItems().Set(1, CharacterItem::Create(game.Find<BaseItem>("data/items/GreenwoodTorso")));
  game.Frame();
  EXPECT_TRUE(torso->IsForcedOff()) << "one took the other's place";
  EXPECT_FALSE(renderer("torso/OakguardTorso"));

  const auto hold = [&](const char* weapon) {
    auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = CharacterItem::Create(game.Find<BaseItem>(engine::Str("data/items/", weapon)));
    hero.SetEquipWeapons(hands);
    game.Frame();
  };
  const auto held = [&] {
    std::string things;
    for (auto* each : hero.gameObject->GetComponentsInChildren<BaseEquipmentEntity>())
      if (each->EquipPosition() == "<RIGHT_HAND>")
        things += each->gameObject->Parent()->Name() + "/" + each->Name() + " ";
    return things;
  };
  hold("IronSword");
  GameObject& eyes = engine::CreateObject("Eyes");
  ASSERT_TRUE(hero.ModelManager().InstantiateFpsModel(eyes));
  for (const auto& [set, things] : {std::pair(0, "hand_r_socket/Sword "), {1, ""}, {0, "hand_r_socket/Sword "}}) {
    hero.SetEquipWeaponSet(static_cast<uint8_t>(set));
    game.Frame();
    EXPECT_EQ(held(), things) << set;
    const auto own = eyes.GetComponentsInChildren<BaseEquipmentEntity>(true);
    EXPECT_EQ(std::ranges::count(own, "<RIGHT_HAND>", &BaseEquipmentEntity::EquipPosition), set == 0)
        << "in first person";
  }
  BaseCharacterModel* onFoot = hero.CharacterModel();
  onFoot->vehicleModels = {{&game.Find<VehicleType>("data/vehicleTypes/Horse"),
                            {&engine::CreateObject("Rider", hero.gameObject).AddComponent<BaseCharacterModel>()}}};
  hero.ModelManager().EntityAwake();
  hero.Mount(game.Find<GameObject>("entities/vehicles/Horse").GetComponent<VehicleEntity>());
  game.Frames(2);
  EXPECT_NE(hero.CharacterModel(), onFoot);
  hold("WillowBow");
  EXPECT_EQ(held(), "hand_l_socket/Bow ");
  hero.ExitVehicle();
  game.Frames(3);
  EXPECT_EQ(hero.CharacterModel(), onFoot);
  EXPECT_EQ(held(), "hand_l_socket/Bow ") << "and he still sees it";
  hero.SetCurrentHp(0);
  game.Seconds(1);
  EXPECT_TRUE(hero.IsDead());
  EXPECT_EQ(held(), "hand_l_socket/Bow ");
}

TEST(CharacterModelsNet, AServerThatShowsNothingKeepsThemBare) {
  GameNet net({.prepare =
                   [](auto&) {
                     engine::Assets& assets = engine::App::Current().assets;
                     auto& cap = assets.Create<ArmorItem>("Cap!");
                     cap.armorType = &assets.Create<ArmorType>("Crown");
                     cap.equipmentModels = {{.equipSocket = "Hero", .model = &assets.CreateTemplate("Cap")}};
                     GameInstance::AddItems({&cap});
                     GameObject& hero = assets.CreateTemplate("Hero");
                     hero.AddComponent<BaseCharacterModel>();
                     hero.AddComponent<BasePlayerCharacterEntity>();
                   },
               .dedicated = true});
  auto& hero = net.Spawn<BasePlayerCharacterEntity>("Hero", 0, [](auto& made) {
    made.EquipItems().Add(CharacterItem::Create(*engine::App::Current().assets.Load<BaseItem>("Cap!")));
  });
  net.Seconds(1);
  EXPECT_FALSE(hero.gameObject->FindChild("Cap"));
  EXPECT_TRUE(net.clients[0]->Run([&] { return net.At(0, hero)->gameObject->FindChild("Cap") != nullptr; }));
}

// When a hero in the list is replaced by another one, the removed clothes of the first must not undress the second.
TEST(StarterModels, AHeroStaysDressedWhenAnotherLeavesHisPlace) {
  StarterGame game;
  PlayerCharacterData hero;
  PlayerCharacterDataExtension::SetNewPlayerCharacterData(
      hero, "Mira", game.Find<PlayerCharacter>("data/classes/Warrior").DataId(),
      static_cast<int32_t>(engine::NameHash("entities/heroes/ValefolkFemale")));
  const Ref<GameObject> stand = &engine::CreateObject("Stand");
  CharacterPreviews::Add(hero, stand)->gameObject->SetActive(true);
  game.Frame();
  CharacterPreviews::Clear(stand);
  BaseCharacterModel* model = CharacterPreviews::Add(hero, stand);
  CharacterPreviews::ShowOnly(model, stand);
  game.Frames(2);
  const GameObject* torso = model->gameObject->FindChild("Model/torso");
  ASSERT_TRUE(torso && torso->FindChild("WayfarerTunic"));
  EXPECT_TRUE(torso->GetComponent<engine::SkinnedMeshRenderer>()->IsForcedOff());
}
