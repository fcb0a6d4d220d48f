#include "core/GenericUtils.h"

#include <algorithm>

#include "engine/object/App.h"
#include "engine/physics/Collider.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Rectangle.h"
#include "ui/framework/UIKeyBinding.h"

namespace Kalvora {

int32_t GenericUtils::GenerateHashId(std::string_view id) {
  if (id.empty()) return 0;
  const std::u16string units = engine::ToUtf16(id);  // the hash reads characters as 16-bit units, in two lanes
  uint32_t even = 5381, odd = 5381;
  for (size_t i = 0; i < units.size() && units[i] != 0; ++i) {
    uint32_t& lane = i % 2 == 0 ? even : odd;
    lane = (lane * 33) ^ units[i];
  }
  return static_cast<int32_t>(even + odd * 1566083941u);
}

std::string GenericUtils::GetUniqueId(int length, std::string_view mask) { return engine::SecureText(length, mask); }

float GenericUtils::RandomFloat(engine::SeededRandom& random, float min, float max) {
  const auto fraction = static_cast<float>(random.NextFraction());
  return (max - min) * fraction + min;
}

float GenericUtils::RandomFloat(int32_t seed, float min, float max) {
  engine::SeededRandom random(seed);
  return RandomFloat(random, min, max);
}

int32_t GenericUtils::RandomInt(int32_t seed, int32_t min, int32_t max) {
  return engine::SeededRandom(seed).Next(min, max);
}

engine::SeededRandom& GenericUtils::Randomizer() {
  struct Own {
    engine::SeededRandom random{static_cast<int32_t>(engine::App::Current().random.NextBits())};
  };
  return engine::App::Current().Shared<Own>().random;
}

int32_t GenericUtils::GetNegativePositive() { return engine::App::Current().random.Value() > 0.5f ? 1 : -1; }

namespace {

struct Letters {  // or halves of those beyond the first 65,536
  char16_t first, last;
};
bool IsOne(char16_t letter, std::span<const Letters> all) {
  return std::ranges::any_of(all, [&](const Letters& each) { return each.first <= letter && letter <= each.last; });
}

// Invisible letters, or spaces that look like others. So are some notes; letters for formulas look like others. U+03A2
// is no letter, but the Japanese font has a blank for it. U+FDFD is a whole sentence, as wide as 14 letters: it
// would flood the chat.
constexpr Letters HIDDEN[] = {{0, 0x1F},        {0x7F, 0xA0},     {0xAD, 0xAD},     {0x3A2, 0x3A2},   {0x61C, 0x61C},
                              {0x115F, 0x1160}, {0x1680, 0x1680}, {0x17B4, 0x17B5}, {0x2000, 0x200B}, {0x200E, 0x200F},
                              {0x2028, 0x202F}, {0x205F, 0x206F}, {0x2800, 0x2800}, {0x3164, 0x3164}, {0xD834, 0xD835},
                              {0xDB40, 0xDB43}, {0xFDFD, 0xFDFD}, {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFFC}};

}  // namespace

bool GenericUtils::IsReadable(std::string_view text) {
  // Other scripts and pictures need these. After a European letter they are invisible, or make a second "é".
  constexpr Letters MARKS[] = {{0x300, 0x36F}, {0x180B, 0x180F}, {0x200C, 0x200D}, {0x3000, 0x3000}, {0xFE00, 0xFE0F}};
  constexpr char16_t BEYOND_EUROPE = 0x590;
  char16_t before = 0;
  for (const char16_t letter : engine::ToUtf16(text)) {
    if (IsOne(letter, HIDDEN) || (before < BEYOND_EUROPE && IsOne(letter, MARKS))) return false;
    before = letter;
  }
  return true;
}

std::string GenericUtils::OneLine(std::string_view text) {
  constexpr char16_t WIDE_SPACE = 0x3000;
  std::u16string line;
  for (const char16_t letter : engine::ToUtf16(text)) {
    const bool isHalf = letter >= 0xD800 && letter <= 0xDFFF;  // of a picture
    if (isHalf || (letter != ' ' && letter != WIDE_SPACE && !IsOne(letter, HIDDEN))) line += letter;
    else if (!line.empty() && line.back() != ' ') line += ' ';
  }
  return engine::FromUtf16(line);
}

std::string GenericUtils::GetPrettyDate(int64_t unixSeconds, const PrettyDateTexts& texts) {
  const engine::Time& time = engine::App::Current().time;
  const int64_t seconds = time.UnixSeconds() - unixSeconds, days = seconds / 86400;
  if (days < 0) return "Unknow";
  if (days == 0) {
    if (seconds < 60) return texts.now;
    if (seconds < 120) return texts.aMinuteAgo;
    if (seconds < 3600) return engine::Format(texts.minutesAgo, seconds / 60);
    if (seconds < 7200) return texts.anHourAgo;
    return engine::Format(texts.hoursAgo, seconds / 3600);
  }
  if (days == 1) return texts.yesterday;
  if (days < 7) return engine::Format(texts.daysAgo, days);
  if (days < 30) return engine::Format(texts.weeksAgo, (days + 6) / 7);
  if (const int64_t months = days / 30; months <= 11) return engine::Format(texts.monthsAgo, months);
  const engine::LocalDate date = time.ToLocal(unixSeconds);
  return engine::Format("{0:D2}/{1:D2}/{2:D4}", date.month, date.day, date.year);
}

std::string GenericUtils::Append(std::string address, std::initializer_list<std::string_view> parts) {
  for (std::string_view part : parts) {
    while (address.ends_with('/')) address.pop_back();
    while (part.starts_with('/')) part.remove_prefix(1);
    address += "/" + std::string(part);
  }
  return address;
}

GenericUtils::BoundsPoints GenericUtils::GetActualSizeBoundsPoints(const engine::Collider& collider) {
  const engine::Transform& transform = *collider.transform;
  const engine::Bounds bounds = collider.UnrotatedBounds();
  const Vector3 low = bounds.Min(), high = bounds.Max();
  BoundsPoints points{.size = bounds.size, .corners = {}};
  for (size_t i = 0; i < points.corners.size(); ++i) {
    const Vector3 corner{i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z};
    points.corners[i] = transform.Position() + transform.Rotation() * (corner - transform.Position());
  }
  return points;
}
bool GenericUtils::ColliderIntersect(const engine::Collider& source, const engine::Collider& destination,
                                     float sourceSizeRate) {
  if (!destination.IsActiveAndEnabled() || source.Is2D() != destination.Is2D()) return false;
  const BoundsPoints points = GetActualSizeBoundsPoints(source);
  const Vector3 center = (points.corners.front() + points.corners.back()) * 0.5f;
  const Quaternion& rotation = source.transform->Rotation();
  return destination.Overlaps(engine::Shape::Box(center, points.size * sourceSizeRate * 0.5f, rotation));
}

bool GenericUtils::IsFocusInputField() {
  return engine::Pointers::Current().FocusedField() != nullptr || UIKeyBinding::TakesKeys();
}

bool GenericUtils::IsPointInBox(const Vector3& center, const Vector3& half, const Vector3& x, const Vector3& y,
                                const Vector3& z, const Vector3& point) {
  const Vector3 d = point - center;
  return std::abs(Dot(d, x)) <= half.x && std::abs(Dot(d, y)) <= half.y && std::abs(Dot(d, z)) <= half.z;
}

void GenericUtils::SetLayerRecursively(GameObject& object, int32_t layer, bool includeInactive) {
  object.layer = layer;
  for (const auto& child : object.Children())
    if (includeInactive || child->IsActiveInHierarchy()) SetLayerRecursively(*child, layer, includeInactive);
}

void GenericUtils::RemoveChildren(GameObject& object, bool immediately) {
  for (int i = object.ChildCount() - 1; i >= 0; --i) {
    GameObject& child = *object.Children()[static_cast<size_t>(i)];
    if (immediately) DestroyNow(child);
    else Destroy(child);
  }
}

void GenericUtils::SetAndStretchToParentSize(engine::Rectangle& rectangle, engine::Rectangle& parent) {
  rectangle.gameObject->SetParent(parent.gameObject, false);
  rectangle.transform->SetLocalScale({1, 1, 1});
  rectangle.SetPivot({0.5f, 0.5f});
  rectangle.SetAnchor({.min = {0, 0}, .max = {1, 1}});
}

void GenericUtils::SetChildrenActive(GameObject& object, bool active) {
  for (const auto& child : object.Children()) child->SetActive(active);
}

}  // namespace Kalvora
