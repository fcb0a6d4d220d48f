// How Assets reads its files: internal to this folder.
#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/data/Json.h"
#include "engine/object/Assets.h"

namespace engine {

// What other files and layers have added to the format.
struct RegisteredKeys {
  struct FileKind {
    std::string ending;
    const ClassInfo& (*info)();  // the class of an asset that is the whole file,
    AssetFormat::Read read;      // or what takes the file apart
  };
  struct ObjectKey {
    std::string name;
    const ClassInfo& (*info)();
    const ClassInfo& (*made)();
    KeysOf where;
    bool takesChildren;
  };
  std::vector<FileKind> files;
  std::vector<ObjectKey> keys;
};
RegisteredKeys& Registered();

// One JSON file. Its objects are made when it is opened and filled later, so that files may refer to each other in
// circles.
struct Assets::File {
  enum class State : uint8_t { Opened, Filling, Filled };

  std::string path;
  Json json;
  std::unique_ptr<Asset> asset;  // what the file holds: one of these three
  std::unique_ptr<GameObject> object;
  std::vector<std::unique_ptr<GameObject>> roots;
  std::vector<std::pair<std::string, std::unique_ptr<Asset>>> parts;  // of a file that isn't JSON
  State state = State::Opened;

  // What is left to do when it is filled, in order.
  struct Copied {  // fields of another file's template go to the copy made of it here
    File* from;
    const GameObject* original;
    std::vector<std::pair<Object*, Object*>> pairs;  // original, copy
  };
  struct Fields {
    Component* component;
    const Json* json;
    std::string only;  // the one field that the value is for; empty for an object of fields
  };
  std::vector<Copied> copies;
  std::vector<Fields> fields;

  Object* Main() const { return asset ? static_cast<Object*>(asset.get()) : object.get(); }
};

// Reads one file: first its structure, then, when every file it names has its objects, the fields.
class AssetReader {
 public:
  static void ReadStructure(Assets& assets, Assets::File& file);
  static void ReadFields(Assets& assets, Assets::File& file);
  static void MarkTemplate(GameObject& object, const std::string& path);

 private:
  class Work;
};

}  // namespace engine
