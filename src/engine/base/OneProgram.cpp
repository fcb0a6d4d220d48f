#include "engine/base/OneProgram.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>
#include <utility>

#include "engine/base/Text.h"

namespace engine {

// Each name is a byte of the file, which the system locks: nothing has to be written, or stays behind. Where it can't,
// as on some network drives or a full disk, that keeps nobody from playing.
bool OneProgram::Take(const std::filesystem::path& file, std::string_view name) {
  Free();
  std::error_code ignored;
  std::filesystem::create_directories(file.parent_path(), ignored);
  file_ = open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  struct flock byte = {};
  byte.l_type = F_WRLCK;
  byte.l_whence = SEEK_SET;
  byte.l_start = NameHash(name);
  byte.l_len = 1;
  if (fcntl(file_, F_OFD_SETLK, &byte) == 0 || (errno != EAGAIN && errno != EACCES)) return true;
  Free();
  return false;
}

void OneProgram::Free() {
  if (file_ >= 0) close(std::exchange(file_, -1));
}

}  // namespace engine
