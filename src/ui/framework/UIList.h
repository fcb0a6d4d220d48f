// Turns a list of records into entries under a container. Entry number i always serves record number i; entries that
// are left over are only switched off, so that lists which refresh often make and destroy nothing. An entry that the
// player is dragging goes where its record goes; when the record is gone, that ends the drag.
//
// Most windows have one through UIListWindow, which also minds what is selected.
//
//   list.Generate<UIFaction>(factions, [&](int index, Faction* faction, UIFaction& entry) { entry.SetData(faction); });
#pragma once

#include <any>
#include <functional>

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/object/GameObject.h"
#include "ui/framework/RecordKey.h"

namespace Kalvora {

class UIList : public Described<UIList, Component> {
 public:
  static void Describe(ClassBuilder<UIList>& list);

  // The list of a view, made when it is first needed. Without a prefab or a container it stays empty.
  template <class Entry>
  static UIList& Cached(Ref<UIList>& list, const Component& view, const Ref<Entry>& prefab,
                        const Ref<GameObject>& container) {
    if (!list) {
      list = &view.gameObject->AddComponent<UIList>();
      if (prefab) list->uiPrefab = prefab->gameObject;
      list->uiContainer = container;
    }
    return *list;
  }

  Ref<GameObject> uiPrefab;     // best kept outside the container
  Ref<GameObject> uiContainer;  // what lies in it at first are the designer's samples: they go
  bool doNotRemoveContainerChildren = false;
  // A hostile host can send a million buffs, and each entry takes some thirty kilobytes. What the player's own files
  // or another limit vouch for may be more.
  size_t maxEntries = 3000;
  // Hears of every entry first.
  std::function<void(int index, const std::any& record, GameObject& entry)> onGenerateEntry;

  // bind(index, record, entry): the entry is the component Entry of the made object, or the object itself. Records for
  // which there is no such thing are left out.
  template <class Entry = GameObject, class Records, class Bind>
  void Generate(const Records& records, Bind&& bind) {
    Prepare();
    int index = 0;
    for (const auto& record : records) {
      if (GameObject* object = ShowEntry(index, RecordKey(record))) {
        if (onGenerateEntry) onGenerateEntry(index, record, *object);
        if constexpr (std::same_as<Entry, GameObject>) bind(index, record, *object);
        else if (Entry* entry = object->GetComponent<Entry>()) bind(index, record, *entry);
      }
      ++index;
    }
    listCount_ = index;
    HideFrom(index);
  }
  int ListCount() const { return listCount_; }  // records of the last generation
  // By what the record of an entry can be known again (RecordKey.h); 0 for what isn't an entry of this list.
  uint64_t KeyOf(const GameObject& entry) const;
  void HideAll();
  void RemoveContainerChildren();  // once: by the first that needs the container

 private:
  struct Entry {
    Ref<GameObject> ui;
    uint64_t key = 0;  // of the record it shows
  };
  void Prepare();
  GameObject* ShowEntry(int index, uint64_t key);
  void HideFrom(int index);
  void PutInOrder();

  std::vector<Entry> uis_;
  std::vector<Entry> dragged_;  // while the list is generated: those that wait for their records
  int listCount_ = 0;
  bool removedContainerChildren_ = false, warned_ = false;
};

}  // namespace Kalvora
