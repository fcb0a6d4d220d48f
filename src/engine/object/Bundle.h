// Bundles: packages of scenes and assets that a game fetches when it starts, from a folder or over HTTP.
//
//   file:      "KVB1", int32 count, then for each asset file: path (text), int32 size, bytes
//   manifest:  a bundle whose one file "manifest.json" lists the others:
//              { "bundles": [ { "name": "maps", "version": "<32 hex digits>", "dependencies": ["core"] } ] }
//
// A bundle's version is the MD5 of its bytes: what arrives is checked against it, and kept under it in the cache.
#pragma once

#include <cstdint>
#include <expected>
#include <filesystem>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "engine/data/Download.h"
#include "engine/task/Task.h"

namespace engine {

class Bundle {
 public:
  static std::expected<std::shared_ptr<Bundle>, std::string> Read(std::span<const uint8_t> bytes);
  const std::string* Find(std::string_view path) const;  // the file's content, or null
  const std::vector<std::pair<std::string, std::string>>& Files() const { return files_; }

 private:
  std::vector<std::pair<std::string, std::string>> files_;  // by path
};

struct BundleManifest {
  struct Entry {
    std::string name, version;
    std::vector<std::string> dependencies;
  };
  std::vector<Entry> bundles;
  static std::expected<BundleManifest, std::string> Read(const Bundle& bundle);
};

// One request for a bundle: its progress while it runs, the bundle or the reason it failed when it has ended.
class BundleRequest {
 public:
  // An http(s) address, or the path of a local file. With a version, the cache is asked first and filled afterwards.
  BundleRequest(std::string address, std::string version, std::filesystem::path cacheFolder);

  bool IsDone() const { return result_ != DownloadResult::InProgress; }
  DownloadResult Result() const { return result_; }
  float Progress() const { return download_ ? download_->Progress() : IsDone() ? 1.0f : 0.0f; }
  uint64_t DownloadedBytes() const { return download_ ? download_->DownloadedBytes() : 0; }
  const std::string& Address() const { return address_; }
  const std::string& Error() const { return error_; }
  const std::shared_ptr<Bundle>& Get() const { return bundle_; }

  static Task<> Run(std::shared_ptr<BundleRequest> request);  // done when it ends
  static bool IsCached(const std::string& address, const std::string& version,
                       const std::filesystem::path& cacheFolder);

 private:
  bool TakeBytes(std::span<const uint8_t> bytes);
  void Fail(DownloadResult result, std::string error);

  std::string address_, version_, error_;
  std::filesystem::path cacheFolder_;
  std::shared_ptr<Download> download_;
  std::shared_ptr<Bundle> bundle_;
  DownloadResult result_ = DownloadResult::InProgress;
};

// Packs folders of asset files: each folder below source becomes a bundle of that name in target, beside a manifest
// called after the target folder. Dependencies are read from source/<name>/dependencies.json, a list of names. False
// when a file can't be read or written.
bool WriteBundles(const std::filesystem::path& source, const std::filesystem::path& target);

}  // namespace engine
