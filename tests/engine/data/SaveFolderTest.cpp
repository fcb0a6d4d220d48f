#include "engine/data/SaveFolder.h"

#include <fstream>

#include "engine/base/Log.h"
#include "tests/kit/TestApp.h"

namespace engine {
namespace {

SaveFolder::MakeRecord Gold(int32_t gold) {
  return [gold] {
    auto record = std::make_shared<SaveRecord>("Game.Hero");
    record->Add("gold", gold);
    return record;
  };
}

// The gold in a save; -1 without a save, -2 if it can't be used. A save without gold counts as unusable.
int32_t GoldIn(SaveFolder& saves, const std::string& name) {
  int32_t gold = -1;
  const auto read = saves.Read(name, [&](const SaveRecord& record) {
    const int32_t* found = record.Get<int32_t>("gold");
    if (!found || *found == 0) return "it has no gold";
    gold = *found;
    return "";
  });
  return read ? gold : -2;
}

void Damage(const std::filesystem::path& path) { std::ofstream(path) << "nonsense"; }

TEST(SaveFolder, WhatWasSavedLastIsRead) {
  const TestFolder folder;
  for (const std::filesystem::path& path : {folder.path / "new", std::filesystem::path()}) {
    SaveFolder saves(path);
    EXPECT_EQ(GoldIn(saves, "hero.sav"), -1);
    bool written = false;
    for (int32_t gold = 1; gold <= 100; ++gold) {
      saves.Write("hero.sav", Gold(gold), [&] { written = true; });
      if (gold % 7 == 0) saves.EndFrame();
    }
    saves.Write("ally.sav", Gold(5));
    EXPECT_EQ(GoldIn(saves, "hero.sav"), 100);
    EXPECT_TRUE(written);
    EXPECT_EQ(saves.Names(), (std::vector<std::string>{"ally.sav", "hero.sav"}));
    saves.Write("hero.sav", Gold(101));
    saves.Delete("hero.sav");
    saves.Delete("hero.sav");
    EXPECT_EQ(GoldIn(saves, "hero.sav"), -1);
    saves.Write("hero.sav", Gold(100));
    EXPECT_EQ(GoldIn(saves, "hero.sav"), 100) << "deleted means forgotten";
  }
}

TEST(SaveFolder, TheEndOfTheProgramWaitsForTheDisk) {
  const TestFolder folder;
  SaveFolder(folder.path).Write("hero.sav", Gold(3));
  SaveFolder again(folder.path);
  EXPECT_EQ(GoldIn(again, "hero.sav"), 3);
}

TEST(SaveFolder, TheOneBeforeStandsInForADamagedOne) {
  const TestFolder folder;
  const LogCapture log;
  const auto hero = folder.path / "hero.sav";
  {
    SaveFolder saves(folder.path);
    for (const int32_t gold : {1, 2, 0}) saves.Write("hero.sav", Gold(gold)), saves.Flush();
    EXPECT_EQ(GoldIn(saves, "hero.sav"), 2) << "readable, but of no use";
    EXPECT_TRUE(log.Has("it has no gold"));
  }
  Damage(hero);
  {
    SaveFolder saves(folder.path);
    EXPECT_EQ(GoldIn(saves, "hero.sav"), 2);
    saves.Write("hero.sav", Gold(3));
    EXPECT_EQ(GoldIn(saves, "hero.sav"), 3);
  }
  EXPECT_EQ(ReadFile(folder.path / "hero.sav.damaged"), "nonsense") << "for whoever can mend it";
  Damage(hero);
  SaveFolder saves(folder.path);
  EXPECT_EQ(GoldIn(saves, "hero.sav"), 2) << "a damaged file never becomes the one before";
  Damage(folder.path / "hero.sav~");
  EXPECT_EQ(GoldIn(saves, "hero.sav"), -2);
}

TEST(SaveFolder, WhatStaysTheSameIsNotWritten) {
  const TestFolder folder;
  SaveFolder saves(folder.path);
  const auto before = folder.path / "hero.sav~";
  for (int i = 0; i < 3; ++i) saves.Write("hero.sav", Gold(1)), saves.Flush();
  EXPECT_FALSE(std::filesystem::exists(before));
  std::filesystem::remove(folder.path / "hero.sav");
  saves.Write("hero.sav", Gold(1));
  EXPECT_EQ(GoldIn(saves, "hero.sav"), 1) << "somebody took it away";
}

TEST(SaveFolder, WhatCouldNotBeWrittenIsWrittenLater) {
  const TestFolder folder;
  const LogCapture log;
  const std::filesystem::path path = folder.path / "saves", aside = folder.path / "aside";
  SaveFolder saves(path);
  saves.Write("hero.sav", Gold(1)), saves.Flush();
  std::filesystem::rename(path, aside);
  ReplaceFile(path, "a file where the folder should be");
  saves.Write("hero.sav", Gold(2)), saves.Flush();
  EXPECT_TRUE(saves.HasFailed());
  std::filesystem::remove(path);
  std::filesystem::rename(aside, path);
  saves.Write("hero.sav", Gold(2)), saves.Flush();
  SaveFolder again(path);
  EXPECT_EQ(GoldIn(again, "hero.sav"), 2);
}

TEST(SaveFolder, WhoTookAFileLastWritesIt) {
  const TestFolder folder;
  SaveFolder old(folder.path), young(folder.path);
  const auto save = [](SaveFolder& saves, int32_t gold) {
    saves.Write("hero.sav", Gold(gold));
    saves.Flush();
    return !saves.HasLost();
  };
  old.Take("hero.sav");
  EXPECT_TRUE(save(old, 1) && save(old, 2));
  young.Take("hero.sav");
  EXPECT_FALSE(save(old, 3));
  EXPECT_EQ(GoldIn(young, "hero.sav"), 2);
  EXPECT_TRUE(save(young, 4) && save(young, 5));
  EXPECT_FALSE(save(old, 6));
  old.Write("ally.sav", Gold(7));
  EXPECT_EQ(GoldIn(old, "ally.sav"), 7) << "nobody else plays with it";
  old.Take("hero.sav");
  EXPECT_TRUE(save(old, 2));
  EXPECT_EQ(GoldIn(young, "hero.sav"), 2) << "as it was written there last, but not here";
}

TEST(SaveFolder, NamesFromOutsideStayInside) {
  const TestFolder folder;
  const LogCapture log;
  SaveFolder saves(folder.path / "saves");
  ReplaceFile(folder.path / "other.sav", "keep");
  for (const std::string& name :
       {std::string("../other.sav"), (folder.path / "other.sav").string(), std::string("a/b.sav"),
        std::string("a\\b.sav"), std::string("a\0b.sav", 7), std::string(300, 'a') + ".sav"}) {
    saves.Write(name, Gold(1));
    EXPECT_EQ(GoldIn(saves, name), -1) << name;
    saves.Delete(name);
  }
  EXPECT_EQ(ReadFile(folder.path / "other.sav"), "keep");
  EXPECT_EQ(ListFiles(folder.path, ""), std::vector<std::string>{"other.sav"});
}

}  // namespace
}  // namespace engine
