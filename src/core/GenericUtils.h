// Small helpers. Three of them are promises to files and other peers and never change: the hash that names designer
// data, the letters of unique ids, and what the seeded draws give.
#pragma once

#include <algorithm>
#include <array>
#include <iterator>
#include <span>

#include "core/Names.h"
#include "engine/base/Random.h"
#include "engine/base/Text.h"
#include "engine/object/GameObject.h"

namespace engine {
class Rectangle;
}

namespace Kalvora {

class GenericUtils {
 public:
  // ---- ids
  static constexpr std::string_view ID_LETTERS = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ1234567890_-";
  static int32_t GenerateHashId(std::string_view id);  // 0 for an empty one
  static std::string GetUniqueId(int length = 12, std::string_view mask = ID_LETTERS);
  static std::string GetMD5(std::string_view text) { return engine::Md5(text); }

  // ---- draws that every peer repeats: max is left out of whole numbers
  static float RandomFloat(engine::SeededRandom& random, float min, float max);
  static float RandomFloat(int32_t seed, float min, float max);
  static int32_t RandomInt(engine::SeededRandom& random, int32_t min, int32_t max) { return random.Next(min, max); }
  static int32_t RandomInt(int32_t seed, int32_t min, int32_t max);
  static engine::SeededRandom& Randomizer();  // for what one machine decides alone
  template <class T>
  static void Shuffle(std::vector<T>& list, engine::SeededRandom& random = Randomizer()) {
    const auto count = static_cast<int32_t>(list.size());
    for (int32_t i = 0; i < count - 1; ++i)
      std::swap(list[static_cast<size_t>(i)], list[static_cast<size_t>(RandomInt(random, i, count))]);
  }
  static int32_t GetNegativePositive();  // 1 or -1

  // ---- numbers and texts
  static int32_t Increase(int32_t a, int32_t b) { return engine::SaturateTo<int32_t>(int64_t{a} + b); }
  template <class T>
  static std::string ToBonusString(T value, std::string_view format) {  // "+5", "-3"
    return (value >= 0 ? "+" : "") + engine::FormatNumber(value, format);
  }
  // Whether other players can read a name: no invisible letters, and none that turn round what follows.
  static bool IsReadable(std::string_view text);
  // Makes one line of a player's text. With a line feed, or many blanks, it would look as if the next player had
  // spoken.
  static std::string OneLine(std::string_view text);
  struct PrettyDateTexts {
    std::string now, aMinuteAgo, anHourAgo, yesterday, minutesAgo, hoursAgo, daysAgo, weeksAgo, monthsAgo;
  };
  static std::string GetPrettyDate(int64_t unixSeconds, const PrettyDateTexts& texts);
  // Of a web address, joined by "/".
  static std::string Append(std::string address, std::initializer_list<std::string_view> parts);

  // ---- geometry
  static Vector3 GetXZ(const Vector3& v) { return v.Horizontal(); }
  static Color SetAlpha(const Color& color, float alpha) { return {color.r, color.g, color.b, alpha}; }
  // Does the other one reach into the box around the first, when that box is scaled about its middle?
  static bool ColliderIntersect(const engine::Collider& source, const engine::Collider& destination,
                                float sourceSizeRate);
  struct BoundsPoints {
    Vector3 size;
    std::array<Vector3, 8> corners;  // in the world; the last lies opposite the first
  };
  static BoundsPoints GetActualSizeBoundsPoints(const engine::Collider& collider);  // the box turns with its object
  static bool IsPointInBox(const Vector3& center, const Vector3& half, const Vector3& x, const Vector3& y,
                           const Vector3& z, const Vector3& point);

  static bool IsFocusInputField();  // the player writes in a text field: keys steer nothing

  // ---- game objects
  static void SetLayerRecursively(GameObject& object, int32_t layer, bool includeInactive);
  static void RemoveChildren(GameObject& object, bool immediately = false);
  static void SetChildrenActive(GameObject& object, bool active);
  template <class T>
  static std::vector<T*> GetComponents(const std::vector<GameObject*>& objects) {
    std::vector<T*> found;
    for (GameObject* object : objects)
      if (T* component = object ? object->GetComponent<T>() : nullptr) found.push_back(component);
    return found;
  }
  // Whatever implements the interface, or else a new component of the stock kind.
  template <class Interface, class Implementation>
  static Interface& GetOrAddComponent(GameObject& object) {
    if (Interface* found = object.GetComponent<Interface>()) return *found;
    return object.AddComponent<Implementation>();
  }
  static void SetAndStretchToParentSize(engine::Rectangle& rectangle, engine::Rectangle& parent);

  // ---- destroying at once: components of a kind, or the objects that have one; here, also below, also above
  template <class T>
  static void RemoveComponents(GameObject& object) {
    Remove<T>(object.GetComponents<T>());
  }
  template <class T>
  static void RemoveComponentsInChildren(GameObject& object, bool includeInactive) {
    Remove<T>(object.GetComponentsInChildren<T>(includeInactive));
  }
  template <class T>
  static void RemoveComponentsInParent(GameObject& object, bool includeInactive) {
    Remove<T>(GetComponentsInParent<T>(object, includeInactive));
  }
  template <class T>
  static void RemoveObjectsByComponentInChildren(GameObject& object, bool includeInactive) {
    RemoveObjects<T>(object.GetComponentsInChildren<T>(includeInactive));
  }
  template <class T>
  static void RemoveObjectsByComponentInParent(GameObject& object, bool includeInactive) {
    RemoveObjects<T>(GetComponentsInParent<T>(object, includeInactive));
  }

 private:
  template <class T>
  static std::vector<T*> GetComponentsInParent(GameObject& object, bool includeInactive) {
    std::vector<T*> found;
    for (GameObject* at = &object; at; at = at->Parent())
      if (includeInactive || at->IsActiveInHierarchy())
        std::ranges::copy(at->GetComponents<T>(), std::back_inserter(found));
    return found;
  }
  // The last first, so that what needs another part goes before it. T may be an interface.
  template <class T>
  static void Remove(const std::vector<T*>& found) {
    for (auto each = found.rbegin(); each != found.rend(); ++each) engine::DestroyNow(dynamic_cast<Component&>(**each));
  }
  template <class T>
  static void RemoveObjects(const std::vector<T*>& found) {
    for (auto each = found.rbegin(); each != found.rend(); ++each)
      engine::DestroyNow(*dynamic_cast<Component&>(**each).gameObject);
  }
};

}  // namespace Kalvora
