// A name that one program at a time can have, among all that know the same file. It is free again when its program
// takes another one, or ends, however it does.
#pragma once

#include <filesystem>
#include <string_view>

namespace engine {

class OneProgram {
 public:
  OneProgram() = default;
  ~OneProgram() { Free(); }
  OneProgram(const OneProgram&) = delete;

  bool Take(const std::filesystem::path& file, std::string_view name);  // false: another program has it
  void Free();

 private:
  int file_ = -1;
};

}  // namespace engine
