#include "engine/object/Bundle.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/data/Bytes.h"
#include "engine/data/Json.h"

namespace engine {

static constexpr std::string_view MARK = "KVB1";

static std::string_view AsText(std::span<const uint8_t> bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}
static std::span<const uint8_t> AsBytes(std::string_view text) {
  return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

static std::string WriteBundle(const std::vector<std::pair<std::string, std::string>>& files) {
  ByteWriter writer;
  writer.WriteBytes(AsBytes(MARK));
  writer.Write(static_cast<int32_t>(files.size()));
  for (const auto& [path, content] : files) {
    writer.Write(path);
    writer.Write(static_cast<int32_t>(content.size()));
    writer.WriteBytes(AsBytes(content));
  }
  return std::string(AsText(writer.Bytes()));
}

std::expected<std::shared_ptr<Bundle>, std::string> Bundle::Read(std::span<const uint8_t> bytes) {
  if (!AsText(bytes).starts_with(MARK)) return std::unexpected("this is no bundle");
  ByteReader reader(bytes.subspan(MARK.size()));
  auto bundle = std::make_shared<Bundle>();
  for (int32_t left = reader.ReadCount(8); left > 0 && !reader.Failed(); --left) {
    std::string path = reader.ReadText();
    const int32_t size = reader.ReadCount();
    if (!IsSafeRelativePath(path)) return std::unexpected(Str("a file in it has the unsafe path ", path));
    bundle->files_.emplace_back(std::move(path), AsText(reader.ReadBytes(static_cast<size_t>(size))));
  }
  if (reader.Failed()) return std::unexpected("the bundle is cut short");
  std::sort(bundle->files_.begin(), bundle->files_.end());
  return bundle;
}

const std::string* Bundle::Find(std::string_view path) const {
  const auto found = std::lower_bound(files_.begin(), files_.end(), path,
                                      [](const auto& file, std::string_view wanted) { return file.first < wanted; });
  return found != files_.end() && found->first == path ? &found->second : nullptr;
}

std::expected<BundleManifest, std::string> BundleManifest::Read(const Bundle& bundle) {
  const std::string* text = bundle.Find("manifest.json");
  if (!text) return std::unexpected("there is no manifest in it");
  std::string error;
  const Json json = Json::Parse(*text, error);
  const Json* list = json.Find("bundles");
  if (!list || !list->AsArray()) return std::unexpected(Str("its manifest can't be read: ", error));
  BundleManifest manifest;
  for (const Json& entry : *list->AsArray()) {
    const Json *name = entry.Find("name"), *version = entry.Find("version");
    if (!name || !name->AsText() || !version || !version->AsText())
      return std::unexpected(Str("line ", entry.Line(), " of its manifest has no name or version"));
    // Names become parts of addresses and of file names in the cache.
    if (!IsSafeRelativePath(*name->AsText()))
      return std::unexpected(Str("its manifest has the unsafe name ", *name->AsText()));
    Entry read{*name->AsText(), *version->AsText(), {}};
    if (const Json* dependencies = entry.Find("dependencies"); dependencies && dependencies->AsArray())
      for (const Json& dependency : *dependencies->AsArray())
        if (dependency.AsText()) read.dependencies.push_back(*dependency.AsText());
    manifest.bundles.push_back(std::move(read));
  }
  return manifest;
}

// ---------------------------------------------------------------- requests

// The names in the cache are ours alone: nothing a server says becomes part of a path.
static std::filesystem::path CacheFile(const std::filesystem::path& folder, const std::string& address,
                                       const std::string& version) {
  return folder / (Md5(Str(address, "\n", version)) + ".bundle");
}

BundleRequest::BundleRequest(std::string address, std::string version, std::filesystem::path cacheFolder)
    : address_(std::move(address)), version_(std::move(version)), cacheFolder_(std::move(cacheFolder)) {}

bool BundleRequest::IsCached(const std::string& address, const std::string& version,
                             const std::filesystem::path& folder) {
  std::error_code ignored;
  return !version.empty() && !folder.empty() && std::filesystem::exists(CacheFile(folder, address, version), ignored);
}

void BundleRequest::Fail(DownloadResult result, std::string error) {
  error_ = std::move(error);
  result_ = result;
}

bool BundleRequest::TakeBytes(std::span<const uint8_t> bytes) {
  if (!version_.empty() && Md5(AsText(bytes)) != version_)
    return Fail(DownloadResult::DataProcessingError, "the bundle is not the version that was asked for"), false;
  auto read = Bundle::Read(bytes);
  if (!read) return Fail(DownloadResult::DataProcessingError, read.error()), false;
  bundle_ = *read;
  result_ = DownloadResult::Success;
  return true;
}

Task<> BundleRequest::Run(std::shared_ptr<BundleRequest> request) {
  BundleRequest& self = *request;
  const std::filesystem::path cached = CacheFile(self.cacheFolder_, self.address_, self.version_);
  if (IsCached(self.address_, self.version_, self.cacheFolder_))
    if (const auto bytes = ReadFile(cached); bytes && self.TakeBytes(AsBytes(*bytes))) co_return;
  self.error_.clear();  // a spoiled copy in the cache is fetched anew
  self.result_ = DownloadResult::InProgress;

  if (!self.address_.starts_with("http://") && !self.address_.starts_with("https://")) {
    co_await NextFrame();
    if (const auto bytes = ReadFile(self.address_)) self.TakeBytes(AsBytes(*bytes));
    else self.Fail(DownloadResult::ConnectionError, "there is no such file");
    co_return;
  }
  self.download_ = Download::Start(self.address_);
  while (self.download_->Result() == DownloadResult::InProgress) co_await NextFrame();
  if (self.download_->Result() != DownloadResult::Success) {
    self.Fail(self.download_->Result(), self.download_->Error());
    co_return;
  }
  const auto& body = self.download_->Body();
  if (self.TakeBytes(body) && !self.version_.empty() && !self.cacheFolder_.empty()) ReplaceFile(cached, AsText(body));
}

// ---------------------------------------------------------------- packing

bool WriteBundles(const std::filesystem::path& source, const std::filesystem::path& target) {
  std::vector<std::filesystem::path> folders;
  std::error_code error;
  for (const auto& entry : std::filesystem::directory_iterator(source, error))
    if (entry.is_directory()) folders.push_back(entry.path());
  if (error) return LogError("Bundle", Str(source.string(), " can't be read")), false;
  std::sort(folders.begin(), folders.end());

  Json::Array entries;
  std::string problem;
  for (const auto& folder : folders) {
    std::vector<std::pair<std::string, std::string>> files;
    Json dependencies = Json::Array{};
    for (const std::string& path : ListFiles(folder, "")) {
      auto content = ReadFile(folder / path);
      if (!content) return LogError("Bundle", Str((folder / path).string(), " can't be read")), false;
      if (path != "dependencies.json") files.emplace_back(path, std::move(*content));
      else dependencies = Json::Parse(*content, problem);
    }
    if (!problem.empty()) return LogError("Bundle", Str(folder.string(), "/dependencies.json:", problem)), false;
    const std::string name = folder.filename().string(), bytes = WriteBundle(files);
    if (!ReplaceFile(target / name, bytes)) return false;
    entries.push_back(Json::Object{{"name", name}, {"version", Md5(bytes)}, {"dependencies", std::move(dependencies)}});
  }
  const std::string manifest = Json(Json::Object{{"bundles", std::move(entries)}}).Write(true);
  return ReplaceFile(target / target.filename(), WriteBundle({{"manifest.json", manifest}}));
}

}  // namespace engine
