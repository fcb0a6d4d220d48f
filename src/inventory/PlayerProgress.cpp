#include "inventory/PlayerProgress.h"

#include "character/PlayerCharacterDataExtension.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseSkill.h"
#include "inventory/ItemStacks.h"

namespace Kalvora::PlayerCharacterDataExtension {

// ---------------------------------------------------------------- attributes and skills

// One of the carried item, where one is named. Points are the caller's to take.
static bool PayWithItem(IPlayerCharacterData& character, int32_t itemIndex) {
  if (itemIndex < 0) return true;
  if (!CharacterDataExtension::DecreaseItemsByIndex(character, itemIndex, 1)) return false;
  CharacterDataExtension::FillEmptySlots(character);
  return true;
}

template <class Record>
static void Raise(RecordList<std::shared_ptr<Record>>& list, int32_t index, int32_t dataId, int16_t Record::* number,
                  int32_t value) {
  const std::shared_ptr<Record> record = index < 0 ? Record::Create(dataId) : list[index];
  (*record).*number = engine::SaturateTo<int16_t>(value);
  if (index < 0) list.Add(record);
  else list.Set(index, record);
}

template <class Record>
static float TakeAll(RecordList<std::shared_ptr<Record>>& list, int16_t Record::* number) {
  float sum = 0;
  for (const std::shared_ptr<Record>& record : list)
    if (record) sum += (*record).*number;
  list.Clear();
  return sum;
}

bool AddAttribute(IPlayerCharacterData& character, UITextKeys& gameMessage, int32_t dataId, int16_t amount,
                  int32_t itemIndex) {
  gameMessage = UITextKeys::NONE;
  const Attribute* attribute = GameInstance::Attributes().Get(dataId);
  if (!attribute) return false;
  const int32_t index = CharacterDataExtension::IndexOfAttribute(character, dataId);
  const int32_t raised = (index < 0 ? 0 : character.Attributes()[index]->amount) + amount;
  // The attribute is asked whether it may rise from the amount just below.
  const auto before = engine::SaturateTo<int16_t>(raised - 1);
  if (!attribute->CanIncreaseAmount(character, before, gameMessage, itemIndex < 0)) return false;
  if (!PayWithItem(character, itemIndex)) return false;
  Raise(character.Attributes(), index, dataId, &CharacterAttribute::amount, raised);
  return true;
}

bool AddSkill(IPlayerCharacterData& character, UITextKeys& gameMessage, int32_t dataId, int16_t level,
              int32_t itemIndex) {
  gameMessage = UITextKeys::NONE;
  const BaseSkill* skill = GameInstance::Skills().Get(dataId);
  if (!skill) return false;
  const int32_t index = CharacterDataExtension::IndexOfSkill(character, dataId);
  const int32_t raised = (index < 0 ? 0 : character.Skills()[index]->level) + level;
  const auto before = engine::SaturateTo<int16_t>(raised - 1);
  if (!skill->CanLevelUp(character, before, gameMessage, itemIndex < 0)) return false;
  if (!PayWithItem(character, itemIndex)) return false;
  Raise(character.Skills(), index, dataId, &CharacterSkill::level, raised);
  return true;
}

bool ResetAttributes(IPlayerCharacterData& character, int32_t itemIndex) {
  if (!PayWithItem(character, itemIndex)) return false;
  character.SetStatPoint(character.StatPoint() + TakeAll(character.Attributes(), &CharacterAttribute::amount));
  return true;
}

bool ResetSkills(IPlayerCharacterData& character, int32_t itemIndex) {
  if (!PayWithItem(character, itemIndex)) return false;
  character.SetSkillPoint(character.SkillPoint() + TakeAll(character.Skills(), &CharacterSkill::level));
  return true;
}

// ---------------------------------------------------------------- currencies

// In single precision, on every peer: a fraction of a coin costs a whole one. A plain amount isn't rounded: above 16
// million a float would win or lose coins.
static int32_t Scaled(const CurrencyAmount& price, float multiplier) {
  return multiplier == 1 ? price.amount : engine::CeilToInt(static_cast<float>(price.amount) * multiplier);
}

static void Add(IPlayerCharacterData& character, const Currency& currency, int64_t amount) {
  RecordList<CharacterCurrencyPtr>& currencies = character.Currencies();
  const int32_t index = IndexOfCurrency(character, currency.DataId());
  const CharacterCurrencyPtr record = index < 0 ? CharacterCurrency::Create(currency) : currencies[index];
  record->amount = engine::SaturateTo<int32_t>(record->amount + amount);
  if (index < 0) currencies.Add(record);
  else currencies.Set(index, record);
}

void IncreaseCurrency(IPlayerCharacterData& character, const Currency* currency, int32_t amount) {
  if (currency) Add(character, *currency, amount);
}
void DecreaseCurrency(IPlayerCharacterData& character, const Currency* currency, int32_t amount) {
  if (currency) Add(character, *currency, -int64_t{amount});
}

bool HasEnoughCurrencies(const IPlayerCharacterData& character, const std::vector<CurrencyAmount>& amounts,
                         float multiplier) {
  CurrencyMap required;  // a currency may stand in several lines
  for (const CurrencyAmount& each : amounts)
    if (each.amount != 0) GameDataHelpers::CombineCurrencies(required, {each.currency, Scaled(each, multiplier)});
  return std::ranges::all_of(required, [&](const auto& price) {
    const int32_t index = IndexOfCurrency(character, price.first->DataId());
    return index >= 0 && character.Currencies()[index]->amount >= price.second;
  });
}

void IncreaseCurrencies(IPlayerCharacterData& character, const std::vector<CurrencyAmount>& amounts, float multiplier) {
  for (const CurrencyAmount& each : amounts) IncreaseCurrency(character, each.currency, Scaled(each, multiplier));
}

void IncreaseCurrencies(IPlayerCharacterData& character, const std::vector<CharacterCurrencyPtr>& amounts,
                        float multiplier) {
  for (const CharacterCurrencyPtr& each : amounts)
    if (each) IncreaseCurrency(character, each->GetCurrency(), Scaled({each->GetCurrency(), each->amount}, multiplier));
}

void DecreaseCurrencies(IPlayerCharacterData& character, const std::vector<CurrencyAmount>& amounts, float multiplier) {
  for (const CurrencyAmount& each : amounts) DecreaseCurrency(character, each.currency, Scaled(each, multiplier));
}

}  // namespace Kalvora::PlayerCharacterDataExtension
