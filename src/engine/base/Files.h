// Reading and replacing whole files, and the folders the program may use.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

std::optional<std::string> ReadFile(const std::filesystem::path& path);

// Writes beside the file, flushes to the disk and renames: a reader sees the old file or the new one, never half of
// either. Makes the folder. False, with a line in the log, when it could not.
bool ReplaceFile(const std::filesystem::path& path, std::string_view content);

// The same for files that belong together: all are written and flushed first, then renamed in a row. When one can't be
// written, all stay as they are.
struct NewFile {
  std::filesystem::path path;
  std::string_view content;
  std::string_view keepOldAs = {};  // an ending ("~"): the old file stays beside the new one, with this after its name
};
bool ReplaceFiles(const std::vector<NewFile>& files);

// Every file below a folder with this ending (".json"), relative to it, with "/", sorted. A missing folder has none.
std::vector<std::string> ListFiles(const std::filesystem::path& folder, std::string_view ending);

// Where a program keeps what belongs to the player of this machine: $XDG_DATA_HOME/NAME or ~/.local/share/NAME. Empty
// when the player has no home.
std::filesystem::path PlayerDataFolder(std::string_view program);

// Whether a path from outside stays inside the folder it is meant for: relative, without "..", drive or zero bytes.
bool IsSafeRelativePath(std::string_view path);

}  // namespace engine
