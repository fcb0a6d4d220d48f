// The asset manager, and the designer's data that it loads: everything below assets/ that is a JSON file. An asset is
// named by its path without the ending: assets/items/Sword.json is "items/Sword".
//
// A data asset names its class and sets its fields:
//
//   { "class": "Item", "title": "Sword", "maxStack": 1, "weaponType": "weaponTypes/Sword" }
//
// A template is a game object: its own settings in lower case, its components under their class names, its children.
//
//   { "name": "Door", "tag": "Building", "position": [0, 0, 2],
//     "DoorEntity": { "maxHp": 200, "handle": "#Handle" },
//     "BoxCollider": [ { "size": [1, 2, 0.2] }, { "size": [3, 3, 3], "isTrigger": true } ],
//     "children": [ { "name": "Handle" }, { "template": "props/Lamp", "position": [0, 2, 0], "Lamp": { "on": true } } ] }
//
// "template" begins with a copy of another template, which the rest of the entry changes; "#Name" as a key changes an
// object inside that copy. A scene is { "objects": [ ... ] }. References are texts: the path of an asset or template,
// or "#Name" or
// "#Parent/Name" for an object of the same file, from its root down. Events take calls: "onClick": "#Panel.Show", or
// { "call": "#Panel.SetPage", "with": 2 }, or a list of these.
//
// Components may lend their fields to the object's entry, so that { "text": "Okay" } is short for { "Text": { "text":
// "Okay" } }: see ObjectKeys. Files of other kinds are assets too: "art/sword" may be art/sword.png (AssetFile). One
// that holds several names them like this: "art/models/humanoid_animations#run" (AssetFormat).
//
// Code finds it all in App::Current().assets. What is wrong in a file is logged with file, line and reason; the rest
// loads.
#pragma once

#include <filesystem>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/object/Colors.h"
#include "engine/object/GameObject.h"
#include "engine/object/Layers.h"

namespace engine {

class Bundle;

// The base of designer data. Assets are never freed while their App runs; some keep state, so each App has its own.
class Asset : public Described<Asset, Object> {
 public:
  const std::string& Name() const override { return name_.empty() ? path_ : name_; }  // the last part of the path
  const std::string& Path() const { return path_; }
  void SetName(std::string name) { name_ = std::move(name); }
  const std::string& File() const { return file_; }  // "art/sword.png" for one that is such a file, else empty

 private:
  friend class AssetReader;
  friend class Assets;
  std::string path_, name_, file_;
};

// Makes files with this ending assets of a class, which reads File() itself when it is needed:
// static const engine::AssetFile<Sprite> png(".png");
void AddAssetFile(std::string_view ending, const ClassInfo& (*info)());
template <class T>
struct AssetFile {
  explicit AssetFile(std::string_view ending) { AddAssetFile(ending, &ClassOf<T>); }
};

// How a kind of file that holds more than one asset is read: static const engine::AssetFormat models(".glb",
// ReadModel);
struct AssetFormat {
  struct Content {
    std::unique_ptr<GameObject> object;  // a template, which the file's own name stands for
    std::vector<std::pair<std::string, std::unique_ptr<Asset>>> parts;  // what "path#name" stands for
  };
  using Read = Content (*)(const std::string& file);  // logs what is wrong with the file, and gives what it can
  AssetFormat(std::string_view ending, Read read);
};

// Fields of a component that an object's entry may set directly. The component is the object's own or else, with BELOW,
// the first of that kind among its children; when there is none, a Made is added. A key ending in [] takes a list of
// children and sees to the component alone: static const engine::ObjectKeys<Row> row({"row[]"});
enum class KeysOf : uint8_t { Own, Below };
void AddObjectKey(std::string_view key, const ClassInfo& (*info)(), const ClassInfo& (*made)(), KeysOf where);
template <class T, class Made = T>
struct ObjectKeys {
  explicit ObjectKeys(std::initializer_list<std::string_view> keys, KeysOf where = KeysOf::Own) {
    for (const std::string_view key : keys) AddObjectKey(key, &ClassOf<T>, &ClassOf<Made>, where);
  }
};

class Assets {
 public:
  explicit Assets(std::filesystem::path folder);
  ~Assets();

  const std::filesystem::path& Folder() const { return folder_; }
  Layers layers;
  Colors colors;

  // The asset, template, or a template's component of this kind; null, with a line in the log, when there is none.
  template <class T>
  T* Load(std::string_view path) {
    Object* object = LoadObject(path);
    Object* picked = object ? PickAs<T>(*object) : nullptr;
    if (object && !picked) ReportWrongKind(path, detail::TypeName<T>());
    return Cast<T>(picked);
  }
  // Every asset of a kind, or of one derived from it, below a folder; sorted by path. Scenes aren't looked into, and
  // art/ only when it is named.
  template <class T>
  std::vector<T*> LoadAll(std::string_view folder = {}) {
    std::vector<T*> found;
    for (Object* object : LoadObjects(folder))
      if (Object* picked = PickAs<T>(*object)) found.push_back(Cast<T>(picked));
    return found;
  }
  bool Exists(std::string_view path) const;
  std::optional<std::string> ReadContent(std::string_view file) const;  // of any file, named with its ending

  // Adds a bundle's files; where both have one, the folder's own goes first.
  void Mount(std::shared_ptr<const Bundle> bundle) { bundles_.push_back(std::move(bundle)); }

  // An asset made by the program. It may be looked up by its name when that is free.
  template <class T>
  T& Create(std::string name) {
    return static_cast<T&>(Keep(std::make_unique<T>(), std::move(name)));
  }
  // A template made by the program: an inactive object to fill and copy.
  GameObject& CreateTemplate(std::string path);

  // The template whose path has this NameHash: how a peer names it. Null when it isn't loaded here.
  GameObject* FindTemplate(uint32_t hash) const;

  int ProblemCount() const { return problems_; }  // mistakes found in files so far

 private:
  friend class AssetReader;
  friend class Scenes;
  struct File;

  bool HasFile(std::string_view file) const;
  Object* Find(const std::string& path);  // opened, but maybe not filled
  Object* LoadObject(std::string_view path);
  std::vector<Object*> LoadObjects(std::string_view folder);
  Asset& Keep(std::unique_ptr<Asset> asset, std::string name);
  Object* FindMade(std::string_view name) const;
  void ReportWrongKind(std::string_view path, std::string_view wanted);
  bool LoadScene(const std::string& name, std::vector<std::unique_ptr<GameObject>>& roots);

  File* OpenOtherKind(const std::string& path);
  File* Open(const std::string& path);  // parsed and with its objects made, but not filled
  void Fill(File& file);
  void FillOpened();

  std::filesystem::path folder_;
  std::vector<std::shared_ptr<const Bundle>> bundles_;
  std::unordered_map<std::string, std::unique_ptr<File>> files_;
  std::vector<File*> opened_;  // those still to be filled
  std::vector<std::unique_ptr<Asset>> made_;
  std::vector<std::unique_ptr<GameObject>> madeTemplates_;
  std::unordered_map<uint32_t, GameObject*> templates_;
  int problems_ = 0;
  bool filling_ = false;
};

}  // namespace engine
