#include "engine/object/Assets.h"

#include <algorithm>
#include <functional>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/object/Bundle.h"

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
static RegisteredKeys& Registered() {
  static RegisteredKeys registered;
  return registered;
}

void AddAssetFile(std::string_view ending, const ClassInfo& (*info)()) {
  Registered().files.push_back({std::string(ending), info, nullptr});
}
AssetFormat::AssetFormat(std::string_view ending, Read read) {
  Registered().files.push_back({std::string(ending), nullptr, read});
}
void AddObjectKey(std::string_view key, const ClassInfo& (*info)(), const ClassInfo& (*made)(), KeysOf where) {
  const bool takesChildren = key.ends_with("[]");
  if (takesChildren) key.remove_suffix(2);
  Registered().keys.push_back({std::string(key), info, made, where, takesChildren});
}

// One JSON file. Its objects are made when it is opened and filled later, so that files may refer to each other in circles.
struct Assets::File {
  enum class State : uint8_t { Opened, Filling, Filled };

  std::string path;
  Json json;
  std::unique_ptr<Asset> asset;                       // what the file holds: one of these three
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

// Reads one file: first its structure, then the fields.
class AssetReader : public ValueReader {
 public:
  AssetReader(Assets& assets, Assets::File& file) : assets_(assets), file_(file) {}

  static void MarkTemplate(GameObject& object, const std::string& path) {
    object.isTemplate_ = true;
    object.templatePath_ = path;
    object.templateHash_ = NameHash(path);
  }

  void ReadStructure() {
    if (const Json* className = file_.json.Find("class")) return MakeAsset(*className);
    if (const Json* objects = file_.json.Find("objects")) {
      const Json::Array* list = objects->AsArray();
      if (!list) return void(Mismatch(*objects, "a list of objects"));
      for (const Json& entry : *list)
        if (auto root = MakeObject(entry)) file_.roots.push_back(std::move(root));
      return;
    }
    file_.object = MakeObject(file_.json);
    if (!file_.object) return;
    MarkTemplate(*file_.object, file_.path);
    if (!file_.json.Find("name")) file_.object->name = file_.path.substr(file_.path.rfind('/') + 1);
  }

  void ReadFields() {
    if (file_.asset) {
      for (const auto& [name, value] : *file_.json.AsObject())
        if (name != "class") ReadField(*file_.asset, name, value);
    }
    for (const auto& copied : file_.copies) {
      assets_.Fill(*copied.from);
      for (const auto& [original, copy] : copied.pairs) original->copy_ = copy;
      Cloner::CopyFields(*copied.original);
      for (const auto& [original, copy] : copied.pairs) original->copy_ = nullptr;
    }
    for (const auto& [component, json, only] : file_.fields) {
      if (!only.empty()) {
        ReadField(*component, only, *json);
        continue;
      }
      const Json::Object* members = json->AsObject();
      if (!members) {
        Mismatch(*json, Str("the fields of ", component->Class().name));
        continue;
      }
      for (const auto& [name, value] : *members) ReadField(*component, name, value);
    }
    file_.copies.clear();
    file_.fields.clear();
  }

  Object* ReadReference(const Json& json, Object* (*fits)(Object&), std::string_view wanted) override {
    const std::string* text = json.AsText();
    if (!text) return Mismatch(json, "the name of an asset or object"), nullptr;
    Object* object = text->starts_with('#') ? FindHere(std::string_view(*text).substr(1)) : assets_.Find(*text);
    if (!object) return Problem(json, Str("there is no ", *text)), nullptr;
    Object* picked = fits(*object);
    if (!picked) Problem(json, Str(*text, " is not ", ReadableName(wanted)));
    return picked;
  }

  std::optional<Color> FindColor(std::string_view text) override { return assets_.colors.Find(text); }

  void Problem(const Json& at, std::string_view reason) override {
    ++assets_.problems_;
    LogError("Assets", Str(file_.path, ".json:", std::max(1, at.Line()), ": ", where_, where_.empty() ? "" : ": ", reason));
  }

 private:
  // "N7Kalvora10DoorEntityE" as "a DoorEntity".
  static std::string ReadableName(std::string_view typeName) {
    size_t start = typeName.size();
    for (size_t i = 0; i < typeName.size();) {  // the last length-prefixed part
      if (typeName[i] < '0' || typeName[i] > '9') {
        ++i;
        continue;
      }
      size_t length = 0;
      while (i < typeName.size() && typeName[i] >= '0' && typeName[i] <= '9') length = length * 10 + static_cast<size_t>(typeName[i++] - '0');
      start = i;
      i += length;
      if (i >= typeName.size() || typeName[i] == 'E') return Str("a ", typeName.substr(start, length));
    }
    return Str("a ", typeName);
  }

  void MakeAsset(const Json& className) {
    const std::string* name = className.AsText();
    const ClassInfo* info = name ? FindClass(*name) : nullptr;
    if (!info || !info->create || !info->Is(ClassOf<Asset>()))
      return Problem(className, Str("there is no class ", name ? *name : className.Write(), " of designer data"));
    file_.asset.reset(static_cast<Asset*>(info->create().release()));
    file_.asset->path_ = file_.path;
    file_.asset->name_ = file_.path.substr(file_.path.rfind('/') + 1);
  }

  std::unique_ptr<GameObject> MakeObject(const Json& entry) {
    const Json::Object* members = entry.AsObject();
    if (!members) return Mismatch(entry, "an object"), nullptr;
    std::unique_ptr<GameObject> object;
    if (const Json* other = entry.Find("template")) object = CopyTemplate(*other);
    if (!object) object = std::make_unique<GameObject>();
    ReadObject(*object, *members);
    return object;
  }

  std::unique_ptr<GameObject> CopyTemplate(const Json& reference) {
    const std::string* path = reference.AsText();
    if (!path) return Mismatch(reference, "the name of a template"), nullptr;
    Assets::File* from = *path == file_.path ? nullptr : assets_.Open(*path);
    if (!from || !from->object) return Problem(reference, Str("there is no template ", *path)), nullptr;
    auto copy = Cloner::CloneStructure(*from->object);
    Assets::File::Copied copied{from, from->object.get(), {}};
    CollectPairs(*from->object, copied.pairs);
    Cloner::Forget(*from->object);
    file_.copies.push_back(std::move(copied));
    return copy;
  }
  static void CollectPairs(const GameObject& original, std::vector<std::pair<Object*, Object*>>& pairs) {
    pairs.emplace_back(const_cast<GameObject*>(&original), original.copy_);
    for (const auto& component : original.Components()) pairs.emplace_back(component.get(), component->copy_);
    for (const auto& child : original.Children()) CollectPairs(*child, pairs);
  }

  // The object's own settings in lower case, its components under their class names, "#Name" for objects inside a copy.
  void ReadObject(GameObject& object, const Json::Object& members) {
    std::vector<std::pair<const RegisteredKeys::ObjectKey*, const Json*>> lent;
    for (const auto& [key, value] : members) {
      if (key == "template") continue;
      where_ = key;
      if (key == "name") ValueTraits<std::string>::Read(object.name, value, *this);
      else if (key == "tag") ValueTraits<std::string>::Read(object.tag, value, *this);
      else if (key == "layer") ReadLayer(object, value);
      else if (key == "active") ValueTraits<bool>::Read(object.activeSelf_, value, *this);
      else if (key == "position") ReadPose<Vector3>(value, [&](auto& v) { object.transform.SetLocalPosition(v); });
      else if (key == "rotation") ReadPose<Quaternion>(value, [&](auto& v) { object.transform.SetLocalRotation(v); });
      else if (key == "scale") ReadScale(object, value);
      else if (key == "children") ReadChildren(object, value);
      else if (key.starts_with('#')) ReadInner(object, key, value);
      else if (!key.empty() && key[0] >= 'A' && key[0] <= 'Z') ReadComponents(object, key, value);
      else if (const auto* known = FindKey(key)) lent.emplace_back(known, &value);
      else Problem(value, "an object has no such setting");
    }
    where_.clear();
    for (const auto& [key, value] : lent)
      if (key->takesChildren) ReadLent(object, *key, *value);  // they bring the components that others set fields of
    for (const auto& [key, value] : lent)
      if (!key->takesChildren) ReadLent(object, *key, *value);
  }

  static const RegisteredKeys::ObjectKey* FindKey(std::string_view name) {
    for (const auto& key : Registered().keys)
      if (key.name == name) return &key;
    return nullptr;
  }
  static Component* FindComponent(const GameObject& object, const ClassInfo& info, KeysOf where) {
    for (const auto& component : object.Components())
      if (component->Class().Is(info)) return component.get();
    if (where == KeysOf::Below)
      for (const auto& child : object.Children())
        if (Component* found = FindComponent(*child, info, where)) return found;
    return nullptr;
  }
  void ReadLent(GameObject& object, const RegisteredKeys::ObjectKey& key, const Json& value) {
    if (key.takesChildren) ReadChildren(object, value);
    Component* component = FindComponent(object, key.info(), key.where);
    if (!component) component = object.AddComponent(key.made());
    if (!component) return Problem(value, Str(key.name, " needs a component of the kind ", key.info().name));
    if (!key.takesChildren) file_.fields.push_back({component, &value, key.name});
  }

  template <class T, class Set>
  void ReadPose(const Json& json, const Set& set) {
    T value;
    if (ValueTraits<T>::Read(value, json, *this)) set(value);
  }
  void ReadScale(GameObject& object, const Json& json) {
    if (json.IsNumber()) {
      const auto all = static_cast<float>(json.Number());
      return object.transform.SetLocalScale({all, all, all});
    }
    ReadPose<Vector3>(json, [&](auto& v) { object.transform.SetLocalScale(v); });
  }
  void ReadLayer(GameObject& object, const Json& json) {
    if (const std::string* name = json.AsText()) {
      const int layer = assets_.layers.IndexOf(*name);
      if (layer < 0) return Problem(json, Str("there is no layer ", *name));
      object.layer = layer;
      return;
    }
    int64_t layer;
    if (ReadInteger(json, 0, 31, layer, *this)) object.layer = static_cast<int32_t>(layer);
  }
  void ReadChildren(GameObject& object, const Json& json) {
    const Json::Array* children = json.AsArray();
    if (!children) return void(Mismatch(json, "a list of objects"));
    for (const Json& entry : *children) {
      auto child = MakeObject(entry);
      if (!child) continue;
      child->parent_ = &object;
      object.children_.push_back(std::move(child));
    }
  }
  void ReadInner(GameObject& object, const std::string& key, const Json& json) {
    GameObject* inner = Find(object, std::string_view(key).substr(1));
    if (!inner) return Problem(json, "no object of that name is inside");
    if (const Json::Object* members = json.AsObject()) ReadObject(*inner, *members);
    else Mismatch(json, "an object");
  }

  // The n-th entry under a class name changes the n-th component of that class, or adds it.
  void ReadComponents(GameObject& object, const std::string& className, const Json& json) {
    const ClassInfo* info = FindClass(className);
    if (!info || !info->Is(ClassOf<Component>()) || !info->create)
      return Problem(json, Str("there is no component ", className));
    std::vector<Component*> there;
    for (const auto& component : object.Components())
      if (&component->Class() == info) there.push_back(component.get());
    const auto one = [&](const Json& fields, size_t index) {
      Component* component = index < there.size() ? there[index] : object.AddComponent(*info);
      file_.fields.push_back({component, &fields, {}});
    };
    if (const Json::Array* several = json.AsArray())
      for (size_t i = 0; i < several->size(); ++i) one((*several)[i], i);
    else one(json, 0);
  }

  void ReadField(Object& object, const std::string& name, const Json& value) {
    const ClassInfo& info = object.Class();
    where_ = Str(info.name, ".", name);
    const FieldInfo* field = info.FindField(name);
    if (const std::string* text = value.AsText();  // a plain pointer would lead every copy into the template
        field && field->type->name == ValueTraits<Asset*>::NAME && text && text->starts_with('#'))
      Problem(value, Str("expected an asset or template, found ", *text, " of this file: for that the field must be a Ref"));
    else if (field) field->type->read(field->at(&object), value, *this);
    else if (auto* component = Cast<Component>(&object); component && name == "enabled")
      ValueTraits<bool>::Read(component->enabled_, value, *this);
    else Problem(value, "there is no such field");
    where_.clear();
  }

  static GameObject* Find(GameObject& below, std::string_view path) {
    if (GameObject* found = below.FindChild(path)) return found;
    for (const auto& child : below.Children())
      if (GameObject* found = Find(*child, path)) return found;
    return nullptr;
  }
  Object* FindHere(std::string_view path) {
    const auto from = [&](GameObject& root) -> GameObject* {
      if (path.empty() || path == root.name) return &root;
      if (path.size() > root.name.size() && path.starts_with(root.name) && path[root.name.size()] == '/')
        if (GameObject* found = root.FindChild(path.substr(root.name.size() + 1))) return found;
      return Find(root, path);
    };
    if (file_.object) return from(*file_.object);
    for (const auto& root : file_.roots)
      if (GameObject* found = from(*root)) return found;
    return nullptr;
  }

  Assets& assets_;
  Assets::File& file_;
  std::string where_;  // the field or setting being read
};

// ---------------------------------------------------------------------------------------------- the store

// layers.json and colors.json: a name and its value each.
static void ReadNames(const std::filesystem::path& file, const std::function<bool(const std::string&, const Json&)>& take) {
  const auto text = ReadFile(file);
  if (!text) return;
  const std::string name = file.filename().string();
  std::string error;
  const Json json = Json::Parse(*text, error);
  if (!error.empty()) return LogError("Assets", Str(name, ":", error));
  if (const Json::Object* names = json.AsObject())
    for (const auto& [key, value] : *names)
      if (!take(key, value)) LogError("Assets", Str(name, ":", value.Line(), ": ", key, " can't be ", value.Write()));
}

Assets::Assets(std::filesystem::path folder) : folder_(std::move(folder)) {
  ReadNames(folder_ / "layers.json", [&](const std::string& name, const Json& value) {
    int64_t number;
    if (!value.ToInteger(number) || number < 0 || number >= 32) return false;
    layers.SetName(static_cast<int>(number), name);
    return true;
  });
  ReadNames(folder_ / "colors.json", [&](const std::string& name, const Json& value) {
    const auto color = value.AsText() ? colors.Find(*value.AsText()) : std::nullopt;
    if (color) colors.SetName(name, *color);
    return color.has_value();
  });
}

Assets::~Assets() = default;

bool Assets::HasFile(std::string_view file) const {
  if (!IsSafeRelativePath(file)) return false;
  std::error_code error;
  return std::filesystem::is_regular_file(folder_ / file, error) ||
         std::ranges::any_of(bundles_, [&](const auto& bundle) { return bundle->Find(file) != nullptr; });
}

bool Assets::Exists(std::string_view path) const {
  return files_.contains(std::string(path)) || HasFile(Str(path, ".json")) ||
         std::ranges::any_of(Registered().files, [&](const auto& kind) { return HasFile(Str(path, kind.ending)); });
}

std::optional<std::string> Assets::ReadContent(std::string_view file) const {
  if (!IsSafeRelativePath(file)) return std::nullopt;
  std::error_code error;
  if (std::filesystem::is_regular_file(folder_ / file, error)) return ReadFile(folder_ / file);
  for (const auto& bundle : bundles_)
    if (const std::string* text = bundle->Find(file)) return *text;
  return std::nullopt;
}

Assets::File* Assets::Open(const std::string& path) {
  if (const auto known = files_.find(path); known != files_.end()) return known->second.get();
  const auto text = ReadContent(Str(path, ".json"));
  if (!text) return OpenOtherKind(path);

  File& file = *(files_[path] = std::make_unique<File>());
  file.path = path;
  std::string error;
  file.json = Json::Parse(*text, error);
  if (!error.empty()) {
    ++problems_;
    LogError("Assets", Str(path, ".json:", error));
    file.state = File::State::Filled;
    return &file;
  }
  AssetReader(*this, file).ReadStructure();
  if (file.object) templates_[file.object->TemplateHash()] = file.object.get();
  opened_.push_back(&file);
  return &file;
}

Assets::File* Assets::OpenOtherKind(const std::string& path) {
  const auto introduce = [](Asset& asset, std::string path, const std::string& file) {
    asset.name_ = path.substr(path.find_last_of("/#") + 1);
    asset.path_ = std::move(path);
    asset.file_ = file;
  };
  for (const auto& kind : Registered().files) {
    const std::string name = Str(path, kind.ending);
    if (!HasFile(name)) continue;
    AssetFormat::Content content;
    if (kind.read) content = kind.read(name);
    File& file = *(files_[path] = std::make_unique<File>());
    file.path = path;
    file.state = File::State::Filled;
    if (kind.info) file.asset.reset(static_cast<Asset*>(kind.info().create().release()));
    if (file.asset) introduce(*file.asset, path, name);
    file.object = std::move(content.object);
    if (file.object) AssetReader::MarkTemplate(*file.object, path);
    if (file.object) templates_[file.object->TemplateHash()] = file.object.get();
    file.parts = std::move(content.parts);
    for (const auto& [part, asset] : file.parts) introduce(*asset, Str(path, "#", part), {});
    return &file;
  }
  return nullptr;
}

void Assets::Fill(File& file) {
  if (file.state != File::State::Opened) return;
  file.state = File::State::Filling;
  AssetReader(*this, file).ReadFields();
  file.state = File::State::Filled;
  file.json = {};
}

void Assets::FillOpened() {
  if (filling_) return;  // whoever began goes on until nothing is left
  filling_ = true;
  for (size_t i = 0; i < opened_.size(); ++i) Fill(*opened_[i]);
  opened_.clear();
  filling_ = false;
}

Object* Assets::Find(const std::string& path) {
  const size_t inside = path.find('#');
  File* file = Open(path.substr(0, inside));
  if (!file) return FindMade(path);
  if (inside == std::string::npos) return file->Main();
  for (const auto& [name, part] : file->parts)
    if (path.compare(inside + 1, std::string::npos, name) == 0) return part.get();
  return nullptr;
}

Object* Assets::LoadObject(std::string_view path) {
  Object* object = Find(std::string(path));
  FillOpened();
  if (!object) LogError("Assets", Str("there is no asset ", path));
  return object;
}

std::vector<Object*> Assets::LoadObjects(std::string_view folder) {
  std::vector<Object*> found;
  if (!folder.empty() && !IsSafeRelativePath(folder)) return found;
  const std::string below = folder.empty() ? "" : Str(folder, "/");
  std::vector<std::string> paths;
  for (const std::string& name : ListFiles(folder_ / folder, ".json")) paths.push_back(below + name);
  for (const auto& bundle : bundles_)
    for (const auto& [name, content] : bundle->Files())
      if (name.starts_with(below) && name.ends_with(".json")) paths.push_back(name);
  std::ranges::sort(paths);
  paths.erase(std::ranges::unique(paths).begin(), paths.end());
  for (std::string& path : paths) {
    path.resize(path.size() - 5);
    if (path == "layers" || path == "colors" || path.starts_with("scenes/") || (folder.empty() && path.starts_with("art/"))) continue;
    if (File* file = Open(path); file && file->Main()) found.push_back(file->Main());
  }
  FillOpened();
  return found;
}

bool Assets::LoadScene(const std::string& name, std::vector<std::unique_ptr<GameObject>>& roots) {
  const std::string path = Str("scenes/", name);
  if (!Exists(path)) return LogError("Scenes", Str("there is no scene ", name)), false;
  File* file = Open(path);
  FillOpened();
  const bool loaded = !file->roots.empty() || file->state == File::State::Filled;
  roots = std::move(file->roots);
  files_.erase(path);  // a scene's objects go with it: the next load reads the file anew
  return loaded;
}

Asset& Assets::Keep(std::unique_ptr<Asset> asset, std::string name) {
  asset->name_ = std::move(name);
  made_.push_back(std::move(asset));
  return *made_.back();
}

GameObject& Assets::CreateTemplate(std::string path) {
  auto object = std::make_unique<GameObject>(path.substr(path.rfind('/') + 1));
  object->isTemplate_ = true;
  object->templateHash_ = NameHash(path);
  object->templatePath_ = std::move(path);
  templates_[object->templateHash_] = object.get();
  madeTemplates_.push_back(std::move(object));
  return *madeTemplates_.back();
}

Object* Assets::FindMade(std::string_view name) const {
  for (const auto& asset : made_)
    if (asset->Name() == name) return asset.get();
  for (const auto& object : madeTemplates_)
    if (object->TemplatePath() == name) return object.get();
  return nullptr;
}

GameObject* Assets::FindTemplate(uint32_t hash) const {
  const auto found = templates_.find(hash);
  return found == templates_.end() ? nullptr : found->second;
}

void Assets::ReportWrongKind(std::string_view path, std::string_view wanted) {
  LogError("Assets", Str(path, " is no ", wanted));
}

}  // namespace engine
