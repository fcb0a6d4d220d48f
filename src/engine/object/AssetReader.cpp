#include "engine/object/AssetReader.h"

#include <algorithm>
#include <functional>

#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace engine {

class AssetReader::Work : public ValueReader {
 public:
  Work(Assets& assets, Assets::File& file) : assets_(assets), file_(file) {}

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
    const bool isHere = text->starts_with('#');
    Object* object = isHere ? FindHere(std::string_view(*text).substr(1)) : assets_.Find(*text);
    if (!object) return Problem(json, Str("there is no ", *text)), nullptr;
    if (isHere && CountHere(std::string_view(*text).substr(1)) > 1)
      Problem(json, Str("two objects are called ", *text));
    Object* picked = fits(*object);
    if (!picked) Problem(json, Str(*text, " is not ", ReadableName(wanted)));
    return picked;
  }

  std::optional<Color> FindColor(std::string_view text) override { return assets_.colors.Find(text); }

  void Problem(const Json& at, std::string_view reason) override {
    ++assets_.problems_;
    LogError("Assets", Str(Place(at), reason));
  }
  std::string Place(const Json& at) const override {
    return Str(file_.path, ".json:", std::max(1, at.Line()), ": ", where_, where_.empty() ? "" : ": ");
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
      while (i < typeName.size() && typeName[i] >= '0' && typeName[i] <= '9')
        length = length * 10 + static_cast<size_t>(typeName[i++] - '0');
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
      else Problem(value, "an object has no such setting, and designer data has a \"class\"");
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
    if (Count(object, std::string_view(key).substr(1)) > 1) Problem(json, Str("two objects are called ", key));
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
      Problem(value,
              Str("expected an asset or template, found ", *text, " of this file: for that the field must be a Ref"));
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
  // How many objects a path may mean: "Title", "Panel/Title". Those that carry nothing give way, as a bone does to the
  // part of a model that is called like it.
  static bool IsCalled(const GameObject& object, std::string_view path) {
    const size_t slash = path.rfind('/');
    if (slash == std::string_view::npos) return object.name == path;
    return object.name == path.substr(slash + 1) && object.Parent() &&
           IsCalled(*object.Parent(), path.substr(0, slash));
  }
  static int Count(const GameObject& below, std::string_view path) {
    int count = 0;
    for (const auto& child : below.Children())
      count += (!child->Components().empty() && IsCalled(*child, path)) + Count(*child, path);
    return count;
  }
  int CountHere(std::string_view path) const {
    if (path.empty()) return 1;
    if (file_.object) return IsCalled(*file_.object, path) + Count(*file_.object, path);
    int count = 0;
    for (const auto& root : file_.roots) count += IsCalled(*root, path) + Count(*root, path);
    return count;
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

void AssetReader::MarkTemplate(GameObject& object, const std::string& path) {
  object.isTemplate_ = true;
  object.templatePath_ = path;
  object.templateHash_ = NameHash(path);
}

void AssetReader::ReadStructure(Assets& assets, Assets::File& file) { Work(assets, file).ReadStructure(); }
void AssetReader::ReadFields(Assets& assets, Assets::File& file) { Work(assets, file).ReadFields(); }

}  // namespace engine
