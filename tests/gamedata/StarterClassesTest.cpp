// Every class of the game must be used: by a file, by the code, or by designers of other games, for a reason given
// here.
#include <cctype>
#include <filesystem>
#include <map>
#include <set>

#include "engine/base/Files.h"
#include "engine/object/Assets.h"
#include "engine/object/Component.h"
#include "tests/kit/TestApp.h"

namespace {

using Names = std::set<std::string, std::less<>>;

// Classes for designers, with the reason why the starter game doesn't use them.
const std::map<std::string, Names, std::less<>> FOR_DESIGNERS{
    {"layouts name it by a key: \"row\": [ ... ]", {"Row", "Grid"}},
    {"games of other designers: another way to move, to fight, to begin, to travel",
     {"CharacterControllerEntityMovement", "NavMeshEntityMovement", "MovementColliderAdjustment",
      "MovementTransformAdjustment", "NewCharacterSetting", "SimpleGameplayRule", "EquipmentContainerSetter",
      "EffectContainerSetter", "PolygonCollider2D"}},
    {"not fun to meet: a gate that costs gold, ore that grows where monsters stand",
     {"WarpPortalEntityEdit", "HarvestableSpawnArea"}},
    {"games that are fetched from a server while they start; this one comes whole",
     {"AssetBundleManager", "UIAssetBundleLoading", "UIAssetBundleErrorHandler"}},
    {"templates and layouts of earlier versions",
     {"LegacyCharacterAttackComponent", "LegacyCharacterUseSkillComponent", "LegacyRigidBodyEntityMovement",
      "LegacyRigidBodyEntityMovementConversion", "CharacterHitBox", "CharacterPitchIKManager", "GridVisibleChecker",
      "AdvancedText", "AdvancedInputField", "AdvancedDropdown", "UI_Attributes_Buttons_Add", "UIDiscoveryList",
      "UICharacterItemTitleSetter", "LoadLevel_1"}},
    {"for those who build: tools, marks and things to try",
     {"GameInstanceTools", "PivotHighlighter", "DeleteUIComponentsFromChildren", "NpcDialogGraph", "ConfigReader",
      "TextWrapperRegister", "InputFieldWrapperRegister", "DropdownWrapperRegister", "CameraAndInputDemo",
      "TestInputScript"}},
    {"scenes say with it what follows or how things look",
     {"AutoRotate", "FixScale", "SetTransformByTwoTransforms", "RotateCharacter", "CopyCamera", "ResponsiveCamera",
      "SortSpriteOrderY", "SimpleFade", "SimpleFadeStandardMaterial", "LanGameEnableDisableEvents", "OnToggleEvent",
      "FixDepthForAndroid"}},
    {"windows of other designers: ours do the same with events, tabs and lists",
     {"UIGroup", "UIToggleGroup", "UIToggler", "SimplePageManager", "SimpleNextPreviousTextManager", "ToggleActivator",
      "ToggleActiveObject", "ToggleGraphicColor", "ToggleImageSprite", "UISelectionEntryActiveObject",
      "UISelectionEntryGraphicColors", "UISelectionEntryImageSprite", "UIDamageElementInfliction",
      "UILatestChatMessage"}},
    {"buttons of other designers: ours call the window they belong to",
     {"ApplicationQuit", "OpenURL", "Discrod", "LoadLevel", "OnClickChangeLanguage", "GraphicSettingManager"}},
    {"texts and pictures of other layouts; ours have a textKey",
     {"TextSetterByLocaleKey", "TextSetterByLanguageKeys", "TextSetterByMapInfoTitle", "UILanguageText",
      "ImageBasedOnEquippedWeaponType", "ImageBasedOnPlayingCharacterClass"}},
    {"what is done to items: our windows have buttons for it, and whatever is dragged out of the bag is dropped",
     {"DropItemDropHandler", "ShopUIActivator", "StorageUIActivator", "RefineItemUIActivator", "RepairItemUIActivator",
      "DismantleItemUIActivator", "EnhanceSocketItemUIActivator"}},
    {"other controls for phones",
     {"MobileInputComponent", "MobileInputToggleAxis", "MobileSwipeAndPinchArea", "DpiScalSetting"}},
};

bool IsLetter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

// Calls `visit` with each word of a text and its position.
template <class Visit>
void ForEachWord(std::string_view text, Visit visit) {
  for (size_t begin = 0, end; begin < text.size(); begin = end + 1) {
    for (end = begin; end < text.size() && IsLetter(text[end]);) ++end;
    if (end > begin) visit(text.substr(begin, end - begin), begin);
  }
}

template <class Visit>
void ForEachFile(const char* folder, const Names& kinds, Visit visit) {
  for (const auto& entry : std::filesystem::recursive_directory_iterator(std::string(KALVORA_SOURCE_DIR "/") + folder))
    if (kinds.contains(entry.path().extension().string())) visit(*engine::ReadFile(entry.path()));
}

// Names in quotes in the asset files, such as "Camera": { ... }
Names NamedInFiles() {
  Names named;
  ForEachFile("assets", {".json"}, [&](const std::string& text) {
    ForEachWord(text, [&](std::string_view word, size_t begin) {
      if (begin > 0 && text[begin - 1] == '"' && text[begin + word.size()] == '"') named.emplace(word);
    });
  });
  return named;
}

// The classes that the code makes, as by AddComponent<Camera>(), and all classes that it has. Those of tests don't
// count.
struct Code {
  Names classes, made;
  Code() {
    const Names makers{"AddComponent",    "GetOrAddComponent", "AddMissing",  "Needs",        "Create",
                       "CreateIfMissing", "make_unique",       "TakeCameras", "UIListWindow", "UIListForCharacter",
                       "ListPart",        "Choices",           "AssetFile"};
    ForEachFile("src", {".h", ".cpp"}, [&](const std::string& text) {
      std::string_view before;
      ForEachWord(text, [&](std::string_view word, size_t begin) {
        const size_t open = begin + word.size();
        const bool isParameter = text[open] == '>' || text[open] == ',';  // template <class Word>
        if ((before == "class" || before == "struct") && !isParameter) classes.emplace(word);
        before = word;
        if (text[open] == '<' && makers.contains(word))
          ForEachWord(std::string_view(text).substr(open, text.find_first_of(">;", open) - open),
                      [&](std::string_view argument, size_t) { made.emplace(argument); });
      });
    });
  }
};

}  // namespace

TEST(StarterGame, EveryClassIsMetSomewhere) {
  const Names inFiles = NamedInFiles();
  const Code code;
  std::set<const engine::ClassInfo*> met;
  auto all = engine::ClassesDerivedFrom(engine::ClassOf<engine::Component>());
  std::ranges::copy(engine::ClassesDerivedFrom(engine::ClassOf<engine::Asset>()), std::back_inserter(all));
  for (const engine::ClassInfo* each : all)
    if (inFiles.contains(each->name) || code.made.contains(each->name))
      for (; each; each = each->base) met.insert(each);
  Names forDesigners;
  for (const auto& [reason, classes] : FOR_DESIGNERS) forDesigners.insert(classes.begin(), classes.end());
  for (const engine::ClassInfo* each : all) {
    if (!each->create || !code.classes.contains(each->name)) continue;
    const bool isForDesigners = forDesigners.erase(std::string(each->name)) > 0;
    EXPECT_NE(met.contains(each), isForDesigners)
        << each->name << (isForDesigners ? " is met: it needs no reason any more" : " is met by nobody");
  }
  EXPECT_EQ(forDesigners, Names()) << "there are no such classes";
}
