#include "engine/object/ValueType.h"

#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/object/App.h"
#include "engine/object/ClassInfo.h"
#include "engine/object/Colors.h"

namespace engine {

std::vector<std::string_view> detail::SplitValueNames(std::string_view signature) {
  // "... [E = ns::Kind, Values = <ns::Kind::A, (ns::Kind)1>]"
  std::vector<std::string_view> names;
  size_t at = signature.rfind('<');
  while (at != std::string_view::npos && at + 1 < signature.size()) {
    const size_t end = signature.find_first_of(",>", ++at);
    const std::string_view value = signature.substr(at, end - at);
    // A number without a name is written as a cast: its last ")" stands behind the last ":".
    const size_t colon = value.rfind(':') + 1, cast = value.rfind(')') + 1;
    names.push_back(colon > cast ? value.substr(colon) : std::string_view{});
    if (end == std::string_view::npos || signature[end] == '>') break;
    at = end;
  }
  while (!names.empty() && names.back().empty()) names.pop_back();
  return names;
}

std::optional<Color> ValueReader::FindColor(std::string_view text) { return Colors().Find(text); }

bool ValueReader::Mismatch(const Json& at, std::string_view wanted) {
  constexpr size_t MAX_SHOWN = 40;  // bytes of a value, in a line of the log
  const std::string value = at.AsArray() || at.AsObject() || at.IsNull() ? "" : at.Write();
  Problem(at, Str("expected ", wanted, ", found ", value.empty() || value.size() > MAX_SHOWN ? at.KindName() : value));
  return false;
}

bool ReadInteger(const Json& json, int64_t min, int64_t max, int64_t& value, ValueReader& reader) {
  int64_t read;
  if (!json.ToInteger(read)) return reader.Mismatch(json, "a whole number");
  if (read < min || read > max) {
    reader.Problem(json, Str(read, " is outside ", min, " to ", max));
    return false;
  }
  value = read;
  return true;
}

bool ReadNumber(const Json& json, double& value, ValueReader& reader) {
  if (!json.IsNumber()) return reader.Mismatch(json, "a number");
  value = json.Number();
  return true;
}

bool ReadNumbers(const Json& json, float* values, size_t count, ValueReader& reader) {
  const Json::Array* array = json.AsArray();
  bool fits = array && array->size() == count;
  if (fits)
    for (const Json& element : *array) fits = fits && element.IsNumber();
  if (!fits) return reader.Mismatch(json, Str("a list of ", count, " numbers"));
  for (size_t i = 0; i < count; ++i) values[i] = static_cast<float>((*array)[i].Number());
  return true;
}

bool ValueTraits<bool>::Read(bool& value, const Json& json, ValueReader& reader) {
  const bool* read = json.AsBool();
  if (!read) return reader.Mismatch(json, NAME);
  value = *read;
  return true;
}

bool ValueTraits<std::string>::Read(std::string& value, const Json& json, ValueReader& reader) {
  const std::string* read = json.AsText();
  if (!read) return reader.Mismatch(json, NAME);
  value = *read;
  return true;
}

namespace {
bool ReadIntegers(const Json& json, int32_t* values, size_t count, ValueReader& reader) {
  const Json::Array* array = json.AsArray();
  if (!array || array->size() != count) return reader.Mismatch(json, Str("a list of ", count, " whole numbers"));
  int64_t read[3];
  for (size_t i = 0; i < count; ++i)
    if (!ReadInteger((*array)[i], INT32_MIN, INT32_MAX, read[i], reader)) return false;
  for (size_t i = 0; i < count; ++i) values[i] = static_cast<int32_t>(read[i]);
  return true;
}
}  // namespace

bool ValueTraits<Vector2Int>::Read(Vector2Int& value, const Json& json, ValueReader& reader) {
  return ReadIntegers(json, &value.x, 2, reader);
}
bool ValueTraits<Vector3Int>::Read(Vector3Int& value, const Json& json, ValueReader& reader) {
  return ReadIntegers(json, &value.x, 3, reader);
}

bool ValueTraits<Quaternion>::Read(Quaternion& value, const Json& json, ValueReader& reader) {
  float angles[3];
  if (!ReadNumbers(json, angles, 3, reader)) return false;
  value = Quaternion::Euler(angles[0], angles[1], angles[2]);
  return true;
}

bool ValueTraits<Color>::Read(Color& value, const Json& json, ValueReader& reader) {
  if (const std::string* text = json.AsText()) {
    if (const auto color = reader.FindColor(*text)) return value = *color, true;
  } else if (const Json::Array* array = json.AsArray(); array && (array->size() == 3 || array->size() == 4)) {
    float parts[4] = {0, 0, 0, 1};
    if (!ReadNumbers(json, parts, array->size(), reader)) return false;
    return value = {parts[0], parts[1], parts[2], parts[3]}, true;
  }
  return reader.Mismatch(json, "a colour (\"#rrggbb\", \"#rrggbbaa\", a name or numbers from 0 to 1)");
}

bool ValueTraits<LayerMask>::Read(LayerMask& value, const Json& json, ValueReader& reader) {
  const Json::Array* names = json.AsArray();
  if (!names) return reader.Mismatch(json, NAME);
  const Layers& layers = App::Current().assets.layers;
  uint32_t some = 0, allBut = 0;
  for (const Json& entry : *names) {
    const std::string* name = entry.AsText();
    if (!name) return reader.Mismatch(entry, "the name of a layer");
    const bool isLeftOut = name->starts_with('!');
    const int layer = layers.IndexOf(std::string_view(*name).substr(isLeftOut));
    if (layer < 0) return reader.Problem(entry, Str("there is no layer ", *name)), false;
    (isLeftOut ? allBut : some) |= 1u << layer;
  }
  value.value = static_cast<int32_t>(some == 0 && allBut != 0 ? ~allBut : some);
  return true;
}

Object* CopyOf(Object* original) { return Cloner::CopyOf(original); }

// ---------------------------------------------------------------- records

bool ReadRecord(void* record, const ClassInfo& info, const Json& json, ValueReader& reader) {
  const Json::Object* members = json.AsObject();
  if (!members) return reader.Mismatch(json, "a record");
  for (const auto& [name, value] : *members) {
    if (const FieldInfo* field = info.FindField(name)) field->type->read(field->at(record), value, reader);
    else reader.Problem(value, Str(info.name, " has no field ", name));
  }
  return true;
}

void CopyRecord(void* to, const void* from, const ClassInfo& info) {
  if (info.base) CopyRecord(to, from, *info.base);
  for (const FieldInfo& field : info.fields) field.type->copy(field.at(to), field.at(const_cast<void*>(from)));
}

// ---------------------------------------------------------------- calls named in files

namespace {

const MethodInfo* FindMethod(const Object& object, std::string_view name) { return object.Class().FindMethod(name); }

bool ReadFileCall(std::vector<FileCall>& calls, const Json& json, ValueReader& reader) {
  const Json* call = json.AsObject() ? json.Find("call") : &json;
  const std::string* text = call ? call->AsText() : nullptr;
  const size_t dot = text ? text->rfind('.') : std::string::npos;
  if (dot == std::string::npos) return reader.Mismatch(json, "a call like \"#Panel.Show\"");

  FileCall read;
  read.method = text->substr(dot + 1);
  read.place = reader.Place(json);
  if (const Json* with = json.Find("with")) read.argument = with->Write();
  Object* target = reader.ReadReference(text->substr(0, dot), [](Object& object) { return &object; }, "object");
  if (!target) return false;
  if (const auto* gameObject = Cast<GameObject>(target))
    for (const auto& component : gameObject->Components())
      if (FindMethod(*component, read.method)) {
        target = component.get();
        break;
      }
  if (!FindMethod(*target, read.method)) {
    reader.Problem(json, Str("nothing on ", target->Name(), " has a method ", read.method));
    return false;
  }
  read.target = target;
  calls.push_back(std::move(read));
  return true;
}

GameObject* FindNamed(GameObject& object, std::string_view name) {
  if (object.name == name) return &object;
  for (const auto& child : object.Children())
    if (GameObject* found = FindNamed(*child, name)) return found;
  return nullptr;
}

// Reads the fixed argument of a call. It may name an object: "#Settings" is the nearest of that name around the one
// that is called.
class ArgumentReader : public ValueReader {
 public:
  ArgumentReader(Object& called, const std::string& place) : place_(place) {
    if (const auto* component = Cast<Component>(&called)) around_ = component->gameObject;
    else around_ = Cast<GameObject>(&called);
  }
  Object* ReadReference(const Json& json, Object* (*fits)(Object&), std::string_view) override {
    const std::string* text = json.AsText();
    Object* object = nullptr;
    if (text && text->starts_with('#'))
      for (GameObject* at = around_; at && !object; at = at->Parent())
        object = FindNamed(*at, std::string_view(*text).substr(1));
    Object* fitting = object ? fits(*object) : nullptr;
    if (!fitting) Problem(json, Str("there is no object for ", json.Write()));
    return fitting;
  }
  void Problem(const Json&, std::string_view reason) override { LogError("Event", Str(place_, reason)); }

 private:
  const std::string& place_;
  GameObject* around_ = nullptr;
};

}  // namespace

bool ReadFileCalls(std::vector<FileCall>& calls, const Json& json, ValueReader& reader) {
  if (const Json::Array* array = json.AsArray()) {
    for (const Json& call : *array) ReadFileCall(calls, call, reader);
    return true;
  }
  return ReadFileCall(calls, json, reader);
}

std::vector<FileCall> CopyFileCalls(std::vector<FileCall> calls) {
  for (FileCall& call : calls) call.target = CopyOf(call.target.Get());
  return calls;
}

bool RunFileCall(const FileCall& call, const std::type_info& argumentTypes, void* const* arguments) {
  Object* target = call.target.Get();
  const MethodInfo* method = target ? FindMethod(*target, call.method) : nullptr;
  if (!method) return false;  // its target is gone
  if (!call.argument.empty() && method->callWith) {
    std::string error;
    ArgumentReader reader(*target, call.place);
    return method->callWith(*target, Json::Parse(call.argument, error), reader);
  }
  if (*method->arguments == typeid(std::tuple<>*) || *method->arguments == argumentTypes)
    return method->call(*target, arguments);
  LogError("Event",
           Str(call.place, target->Class().name, ".", call.method, " takes other arguments than the event passes"));
  return false;
}

}  // namespace engine
