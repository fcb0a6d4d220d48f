#include "engine/object/Assets.h"

#include <algorithm>
#include <functional>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/object/AssetReader.h"
#include "engine/object/Bundle.h"

namespace engine {

RegisteredKeys& Registered() {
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

// layers.json and colors.json: a name and its value each.
static void ReadNames(const std::filesystem::path& file,
                      const std::function<bool(const std::string&, const Json&)>& take) {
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
  if (std::filesystem::is_regular_file(folder_ / file, error)) {
    auto text = ReadFile(folder_ / file);
    if (!text) LogError("Assets", Str(file, " can't be read"));
    return text;
  }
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
  AssetReader::ReadStructure(*this, file);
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
  AssetReader::ReadFields(*this, file);
  file.state = File::State::Filled;
  file.json = {};
}

void Assets::FillOpened() {
  if (filling_) return;  // the first call goes on until nothing is left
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
    if (path == "layers" || path == "colors" || path.starts_with("scenes/") ||
        (folder.empty() && path.starts_with("art/")))
      continue;
    if (File* file = Open(path); file && file->Main()) found.push_back(file->Main());
  }
  FillOpened();
  return found;
}

bool Assets::LoadScene(const std::string& name, std::vector<std::unique_ptr<GameObject>>& roots) {
  const std::string path = Str("scenes/", name);
  const auto problems = problems_;
  File* file = Open(path);
  if (!file) return LogError("Scenes", Str("there is no scene ", name)), false;
  const bool isDamaged = problems_ != problems && file->roots.empty();  // nothing of it could be read
  FillOpened();
  const bool loaded = !isDamaged && (!file->roots.empty() || file->state == File::State::Filled);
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
