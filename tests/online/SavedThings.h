// All gold, cash and items in the database, with their owners: what would be left if every server died now.
#pragma once

#include <gtest/gtest.h>

#include "character/CharacterData.h"
#include "character/CharacterRelatesDataExtension.h"
#include "online/database/BaseDatabase.h"
#include "online/database/StoredRecords.h"

struct SavedThings {
  struct Thing {
    std::string owner;
    Kalvora::CharacterItemPtr item;
  };
  int64_t gold = 0, cash = 0, currencies = 0;
  std::vector<Thing> things;

  explicit SavedThings(Kalvora::MMO::BaseDatabase& tables) {
    using namespace Kalvora;
    for (MMO::RowsReader rows = tables.Run("SELECT id, data FROM characters"); rows.Read();) {
      PlayerCharacterData character;
      EXPECT_TRUE(MMO::Unpack(rows.GetBlob("data"), character));
      gold += character.Gold();
      Add(character.Currencies());
      const std::string owner = "character " + rows.GetString("id");
      Add(owner, character.NonEquipItems());
      Add(owner, character.EquipItems());
      for (const EquipWeaponsPtr& hands : character.SelectableWeaponSets())
        Add(owner, std::vector{hands->leftHand, hands->rightHand});
      for (const CharacterSummonPtr& pet : character.Summons())
        if (pet->type == SummonType::PetItem) things.push_back({owner, CharacterItem::Create(pet->dataId)});
    }
    for (const char* sql :
         {"SELECT 'due to ' || characterId AS owner, gold, 0 AS cash, items, currencies FROM dues",
          "SELECT 'mail ' || id AS owner, gold, cash, items, currencies FROM mails WHERE claimTimestamp = 0",
          "SELECT 'storage ' || storageType || ' ' || ownerId AS owner, 0 AS gold, 0 AS cash, items FROM storages"})
      for (MMO::RowsReader rows = tables.Run(sql); rows.Read();) {
        std::vector<CharacterItemPtr> items;
        EXPECT_TRUE(MMO::Unpack(rows.GetBlob("items"), items));
        gold += rows.GetInt64("gold");
        cash += rows.GetInt64("cash");
        Add(rows.GetString("owner"), items);
        std::vector<CharacterCurrencyPtr> bag;
        if (rows.FieldCount > 4) EXPECT_TRUE(MMO::Unpack(rows.GetBlob("currencies"), bag));
        Add(bag);
      }
    for (const char* sql : {"SELECT gold, cash FROM users", "SELECT gold, 0 AS cash FROM guilds"})
      for (MMO::RowsReader rows = tables.Run(sql); rows.Read();) {
        gold += rows.GetInt64("gold");
        cash += rows.GetInt64("cash");
      }
  }

 private:
  void Add(const auto& bag) {
    for (const Kalvora::CharacterCurrencyPtr& currency : bag) currencies += currency->amount;
  }
  void Add(const std::string& owner, const auto& items) {
    for (const Kalvora::CharacterItemPtr& item : items)
      if (Kalvora::NotEmptySlot(item)) things.push_back({owner, item});
  }
};
