// Loaded into games by tests/play/hand: their clock lacks the nanoseconds for which time has stood still ($HAND_CLOCK).
#define _GNU_SOURCE
#include <dlfcn.h>
#include <fcntl.h>
#include <stdint.h>
#include <stdlib.h>
#include <sys/mman.h>
#include <time.h>

static int (*read_clock)(clockid_t, struct timespec*);
static const volatile int64_t* lost;

__attribute__((constructor)) static void begin(void) {
  read_clock = (int (*)(clockid_t, struct timespec*))dlsym(RTLD_NEXT, "clock_gettime");
  const char* name = getenv("HAND_CLOCK");
  const int file = name ? open(name, O_RDONLY) : -1;
  void* const page = file < 0 ? MAP_FAILED : mmap(0, sizeof *lost, PROT_READ, MAP_SHARED, file, 0);
  if (page != MAP_FAILED) lost = page;
}

int clock_gettime(clockid_t clock, struct timespec* now) {
  if (!read_clock) begin();
  const int error = read_clock(clock, now);
  if (error || !lost || clock != CLOCK_MONOTONIC) return error;
  const int64_t nanoseconds = now->tv_sec * 1000000000ll + now->tv_nsec - *lost;
  now->tv_sec = nanoseconds / 1000000000;
  now->tv_nsec = nanoseconds % 1000000000;
  return 0;
}
