// A program that dies while it replaces a file leaves the new content beside it, under a name of its own.
#pragma once

#include <filesystem>
#include <string_view>

namespace engine {

inline constexpr std::string_view LEFTOVER = ".replacing-";  // how such names begin

// Takes away those older than an hour: nobody is still writing them.
void RemoveLeftovers(const std::filesystem::path& folder);

}  // namespace engine
