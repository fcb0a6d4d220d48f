// The base of everything a designer describes: items, skills, monsters, quests ... Each has an id, its own or its
// file's name, and the hash of that id, by which records, messages and save files name it.
#pragma once

#include <optional>

#include "core/Names.h"
#include "core/localisation/LanguageData.h"
#include "engine/object/Assets.h"

namespace Kalvora {

// What the tables of GameInstance can hold.
class IGameData {
 public:
  virtual ~IGameData() = default;
  virtual const std::string& Id() const = 0;
  virtual int32_t DataId() const = 0;
  // Mends or brings up to date what the designer wrote; true when it changed something. May run more than once.
  virtual bool Validate() { return false; }
  // Registers everything this data refers to. Overrides call their base first.
  virtual void PrepareRelatesData() {}
};

class BaseGameData : public Described<BaseGameData, Asset>, public virtual IGameData {
 public:
  BaseGameData();
  ~BaseGameData() override;
  static void Describe(ClassBuilder<BaseGameData>& data);
  std::string id;  // empty: the asset's name serves
  std::string defaultTitle;
  std::vector<LanguageData> languageSpecificTitles;
  std::string defaultDescription;
  std::vector<LanguageData> languageSpecificDescriptions;
  std::string category;
  engine::Sprite* icon = nullptr;
  engine::Sprite* iconBack = nullptr;  // behind the icon
  engine::Sprite* iconRank = nullptr;  // a badge over it

  const std::string& Id() const override { return id.empty() ? Name() : id; }
  int32_t DataId() const override;  // fixed when first read
  static int32_t MakeDataId(std::string_view id);
  virtual std::string Title() const;  // in the player's language
  virtual std::string Description() const;
  void PrepareRelatesData() override;

  // By id, for lists that designers read.
  int CompareTo(const BaseGameData& other) const { return Id().compare(other.Id()); }

 private:
  mutable std::optional<int32_t> dataId_;
};

// Ids and titles of the data the game makes for itself, and the names of the two hands among the equip positions.
struct GameDataConst {
  static constexpr std::string_view EQUIP_POSITION_RIGHT_HAND = "<RIGHT_HAND>";
  static constexpr std::string_view EQUIP_POSITION_LEFT_HAND = "<LEFT_HAND>";
  static constexpr std::string_view DEFAULT_DAMAGE_ID = "<DEFAULT_DAMAGE>";
  static constexpr std::string_view DEFAULT_DAMAGE_TITLE = "Physical";
  static constexpr std::string_view DEFAULT_WEAPON_ID = "<DEFAULT_WEAPON>";
  static constexpr std::string_view DEFAULT_WEAPON_TITLE = "Default Weapon";
  static constexpr std::string_view UNKNOW_ARMOR_TYPE_ID = "<UNKNOW_ARMOR>";
  static constexpr std::string_view UNKNOW_ARMOR_TYPE_TITLE = "Unknow Armor";
  static constexpr std::string_view UNKNOW_WEAPON_TYPE_ID = "<UNKNOW_WEAPON>";
  static constexpr std::string_view UNKNOW_WEAPON_TYPE_TITLE = "Unknow Weapon";
};

}  // namespace Kalvora
