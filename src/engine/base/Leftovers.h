// A program that dies while it replaces a file leaves the new content beside it, under a name of its own.
#pragma once

#include <filesystem>
#include <string_view>

namespace engine {

inline constexpr std::string_view LEFTOVER = ".replacing-";  // how such names begin

// Removes such files when they are older than an hour: no program is still writing them.
void RemoveLeftovers(const std::filesystem::path& folder);

}  // namespace engine
