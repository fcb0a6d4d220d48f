#include "engine/base/Files.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <deque>
#include <system_error>
#include <utility>

#include "engine/base/Leftovers.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace engine {
namespace {

// An open file or folder, closed at the end of its scope.
class Descriptor {
 public:
  explicit Descriptor(int number) : number_(number) {}
  ~Descriptor() { Close(); }
  Descriptor(const Descriptor&) = delete;

  explicit operator bool() const { return number_ >= 0; }
  int Number() const { return number_; }
  bool Close() { return number_ < 0 || close(std::exchange(number_, -1)) == 0; }

 private:
  int number_;
};

bool WriteAll(int file, std::string_view content) {
  while (!content.empty()) {
    const ssize_t written = write(file, content.data(), content.size());
    if (written < 0 && errno != EINTR) return false;
    if (written > 0) content.remove_prefix(static_cast<size_t>(written));
  }
  return true;
}

// Makes a renamed file outlast a loss of power. Some network drives can't flush a folder and have no need to.
bool FlushFolder(const std::filesystem::path& folder) {
  const Descriptor opened(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
  return opened && (fsync(opened.Number()) == 0 || errno == EINVAL || errno == ENOTSUP);
}

// A new file in the folder under a name no other thread, program or crashed run has taken.
std::filesystem::path NameBeside(const std::filesystem::path& folder) {
  static std::atomic<uint32_t> count = 0;
  std::filesystem::path name;
  do name = folder / Str(LEFTOVER, getpid(), "-", ++count);
  while (std::filesystem::exists(std::filesystem::symlink_status(name)));
  return name;
}

// New content for a file, which stands beside it until it takes its place.
class Replacement {
 public:
  explicit Replacement(const NewFile& file)
      : file_(file), folder_(file.path.has_parent_path() ? file.path.parent_path() : ".") {}
  ~Replacement() {
    if (!beside_.empty()) unlink(beside_.c_str());
  }
  Replacement(const Replacement&) = delete;

  const std::filesystem::path& Folder() const { return folder_; }

  bool Write() {
    std::filesystem::create_directories(folder_);
    std::error_code none;
    if (std::filesystem::is_directory(file_.path, none))
      return errno = EISDIR, false;  // else found out between two renames
    const std::filesystem::path name = NameBeside(folder_);
    Descriptor file(open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0644));
    if (!file) return false;
    beside_ = name;
    return WriteAll(file.Number(), file_.content) && fsync(file.Number()) == 0 && file.Close();
  }

  // The old file gets a second name, or a copy where there are no second names: at no moment is there none. Without one
  // the new content is still worth more than the old.
  void KeepOld() const {
    if (file_.keepOldAs.empty()) return;
    std::error_code error;
    if (!std::filesystem::exists(file_.path, error)) return;
    const std::filesystem::path name = NameBeside(folder_);
    std::filesystem::create_hard_link(file_.path, name, error);
    if (error) std::filesystem::copy_file(file_.path, name, error);
    if (!error) rename(name.c_str(), (file_.path.native() + std::string(file_.keepOldAs)).c_str());
    unlink(name.c_str());  // still there when anything went wrong, or when both names were the same file already
  }

  bool TakePlace() {
    if (rename(beside_.c_str(), file_.path.c_str()) != 0) return false;
    beside_.clear();
    return true;
  }

 private:
  const NewFile& file_;
  std::filesystem::path folder_, beside_;
};

}  // namespace

std::optional<std::string> ReadFile(const std::filesystem::path& path) {
  const Descriptor file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
  struct stat about;
  if (!file || fstat(file.Number(), &about) != 0) return std::nullopt;
  // One byte more than it says: the read that finds the end needs room. A file may grow meanwhile, and some say 0.
  std::string content(static_cast<size_t>(about.st_size) + 1, '\0');
  for (size_t size = 0;;) {
    if (size == content.size()) content.resize(size * 2);
    const ssize_t got = read(file.Number(), content.data() + size, content.size() - size);
    if (got < 0 && errno != EINTR) return std::nullopt;
    if (got > 0) size += static_cast<size_t>(got);
    if (got == 0) {
      content.resize(size);
      return content;
    }
  }
}

bool ReplaceFile(const std::filesystem::path& path, std::string_view content) {
  return ReplaceFiles({{path, content}});
}

bool ReplaceFiles(const std::vector<NewFile>& files) {
  const auto fail = [](const NewFile& file, const std::string& reason) {
    LogError("Files", Str(file.path.native(), " could not be written: ", reason));
    return false;
  };
  const auto reason = [] { return std::generic_category().message(errno); };
  std::deque<Replacement> all;
  for (const NewFile& file : files) {
    try {
      if (!all.emplace_back(file).Write()) return fail(file, reason());
    } catch (const std::filesystem::filesystem_error& error) {
      return fail(file, error.code().message());
    }
  }
  for (const Replacement& each : all) each.KeepOld();
  for (size_t i = 0; i < files.size(); ++i)
    if (!all[i].TakePlace()) return fail(files[i], reason());
  for (size_t i = 0; i < files.size(); ++i)
    if ((i == 0 || all[i].Folder() != all[i - 1].Folder()) && !FlushFolder(all[i].Folder()))
      return fail(files[i], reason());
  return true;
}

std::vector<std::string> ListFiles(const std::filesystem::path& folder, std::string_view ending) {
  std::vector<std::string> files;
  std::error_code error;
  std::filesystem::recursive_directory_iterator entry(folder, error);
  for (; !error && entry != std::filesystem::end(entry); entry.increment(error)) {
    std::error_code gone;  // a file may vanish while we look
    if (!entry->path().native().ends_with(ending) || !entry->is_regular_file(gone)) continue;
    files.push_back(entry->path().lexically_relative(folder).generic_string());
  }
  if (error && error != std::errc::no_such_file_or_directory)
    LogWarning("Files", Str(folder.native(), " could not be listed: ", error.message()));
  std::ranges::sort(files);
  return files;
}

std::filesystem::path PlayerDataFolder(std::string_view program) {
  const auto folder = [](const char* variable) {
    const char* value = std::getenv(variable);
    return value && *value == '/' ? std::filesystem::path(value) : std::filesystem::path{};
  };
  if (const auto data = folder("XDG_DATA_HOME"); !data.empty()) return data / program;
  auto home = folder("HOME");  // programs that the system itself starts have none
  if (const passwd* user = home.empty() ? getpwuid(geteuid()) : nullptr) home = user->pw_dir;
  return home.empty() ? home : home / ".local/share" / program;
}

bool IsSafeRelativePath(std::string_view path) {
  if (path.empty() || path.contains('\0') || path.substr(1).starts_with(':')) return false;
  const std::string slashed = Replace(path, "\\", "/");  // a path may have been written on another system
  return slashed[0] != '/' && std::ranges::count(Split(slashed, '/'), "..") == 0;
}

}  // namespace engine
