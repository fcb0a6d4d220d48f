// Fills a character with values that no game could have given it: unknown items, too many of them, extreme numbers.
//
//   Spoiler spoiler(dice, 20);                                                     one value in twenty becomes odd
//   SerializationSurrogate<PlayerCharacterData>::Members(spoiler, character);
#pragma once

#include <cmath>

#include "core/GameInstance.h"
#include "inventory/SavedRecords.h"
#include "tests/kit/Dice.h"

namespace Kalvora {

// Acts as the visitor that Members calls with the name and value of each member, and changes the
// values in place. Records inside records lead back into the same operators through their own
// Members. Many changes are left to the dice through Odd(), but a dataId, amount or level of 0 is
// always filled, so records added blank get some content.
class Spoiler {
 public:
  Spoiler(Dice& dice, int oneIn) : dice_(dice), oneIn_(oneIn) {
    const auto add = [&](const auto& table) {
      std::vector<int32_t> ids;
      for (const auto& [id, data] : table) ids.push_back(id);
      // Empty tables are left out, so the draw of a list does not meet one without ids.
      if (!ids.empty()) known_.push_back(ids);
    };
    // Three entries give items a third of the draws if all nine lists have ids.
    add(GameInstance::Items()), add(GameInstance::Items()), add(GameInstance::Items()), add(GameInstance::Skills());
    add(GameInstance::Attributes()), add(GameInstance::Quests()), add(GameInstance::GuildSkills());
    add(GameInstance::StatusEffects()), add(GameInstance::Currencies());
  }

  template <class Value>
  void operator()(const char* name, Value& value) {
    if constexpr (std::same_as<Value, int32_t>) {
      if (std::string_view(name) == "dataId") {
        // The id may come from any table, so an item can get the id of a skill. The return below
        // keeps it from being replaced by an extreme number further down.
        if (value == 0 || Odd()) value = dice_.AnyOf(dice_.AnyOf(known_));
        return;
      }
    }
    if constexpr (std::is_arithmetic_v<Value>) {
      const std::string_view member = name;
      if (value == 0 && (member == "amount" || member == "level")) value = static_cast<Value>(Any(1, 4));
      if (value == 0 && member.ends_with("RemainsDuration") && member != "lockRemainsDuration") value = 20;
    }
    if constexpr (requires { SerializationSurrogate<Value>::Members(*this, value); })
      SerializationSurrogate<Value>::Members(*this, value);
    else if constexpr (requires { value.x, value.y; }) {
      if (Odd()) value.x = AnyFloat(), value.y = AnyFloat();
    } else if constexpr (std::is_floating_point_v<Value>) {
      if (Odd()) value = AnyFloat();
    } else if constexpr (std::is_enum_v<Value>) {
      if (Any(0, 1)) value = static_cast<Value>(Any(0, 5));
    } else if constexpr (std::same_as<Value, bool>) {
      // Must be tested before the integers, since bool counts as integral too.
      if (Odd()) value = !value;
    } else if constexpr (std::is_integral_v<Value>) {
      if (Odd()) value = AnyNumber<Value>();
    } else if constexpr (std::same_as<Value, std::string>) {
      if (Odd()) value = dice_.AnyOf(std::array{"", "x", "Rowan", "Maud", "\xff\xfe", "0_0"});
    }
  }
  template <class Record>
  void operator()(const char* name, std::shared_ptr<Record>& record) {
    (*this)(name, *record);
  }
  template <auto Get, auto Set>
  void operator()(const char* name, SaveMembers::Property<Get, Set> property) {
    if (std::string_view(name) == "id" || std::string_view(name) == "characterName") return;
    if (std::string_view(name) == "dataId" || std::string_view(name) == "entityId") return;
    // Matches names such as currentPosition and currentRotation, which keep their values.
    if (std::string_view(name).starts_with("current") && std::string_view(name).ends_with("ion")) return;
    // The property is reached through a getter and a setter, so a local copy is changed and then
    // written back.
    auto value = (property.character.*Get)();
    (*this)(name, value);
    (property.character.*Set)(value);
  }
  // With oneIn_ at 20, one list in 20 gains a number, and one in 400 a second.
  void operator()(const char*, std::vector<int32_t>& numbers) {
    while (Odd() && numbers.size() < 9) numbers.push_back(AnyNumber<int32_t>());
  }
  template <class Record>
  void operator()(const char* name, RecordList<std::shared_ptr<Record>>& list) {
    for (int more = Any(0, 12); more > 0; --more) list.Add(std::make_shared<Record>());
    for (int i = 0; i < list.Count(); ++i) {
      // Changes a copy and puts it back with Set, so whoever still holds the old record sees it
      // unchanged.
      auto record = std::make_shared<Record>(*list[i]);
      (*this)(name, *record);
      list.Set(i, record);
    }
  }
  void Optional(const auto& members) { members(); }
  void Optional(const char* name, auto&& value) { (*this)(name, value); }
  void WhenRead(const auto&) {}

 private:
  int Any(int from, int to) { return dice_.Any(from, to); }
  bool Odd() { return dice_.OneIn(oneIn_); }
  float AnyFloat() { return dice_.AnyOf(std::array{0.0f, -1.0f, 1.0f, 5.0f, 1e9f, -3e38f, std::nanf(""), HUGE_VALF}); }
  template <class T>
  T AnyNumber() {
    using Limits = std::numeric_limits<T>;
    // For unsigned types -1 is the largest value, so that one comes up twice as often.
    return dice_.AnyOf(std::array{T(0), T(1), T(2), T(5), T(100), T(-1), Limits::min(), Limits::max()});
  }

  Dice& dice_;
  int oneIn_;
  std::vector<std::vector<int32_t>> known_;
};

}  // namespace Kalvora
