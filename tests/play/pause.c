// Loaded into games by tests/play/hand: their clock lacks the nanoseconds for which time has stood still ($HAND_CLOCK).
#define _GNU_SOURCE
#include <dlfcn.h>
#include <fcntl.h>
#include <pthread.h>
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
  if (!lost || clock != CLOCK_MONOTONIC) return read_clock(clock, now);
  int64_t before;
  do {  // time may stand still between the two readings: the clock would go back by all that it lacks
    before = *lost;
    if (read_clock(clock, now)) return -1;
  } while (*lost != before);
  const int64_t nanoseconds = now->tv_sec * 1000000000ll + now->tv_nsec - before;
  now->tv_sec = nanoseconds / 1000000000;
  now->tv_nsec = nanoseconds % 1000000000;
  return 0;
}

// The kernel waits by its own clock: without this, a wait with a deadline would never sleep.
int pthread_cond_clockwait(pthread_cond_t* condition, pthread_mutex_t* mutex, clockid_t clock,
                           const struct timespec* until) {
  static int (*wait)(pthread_cond_t*, pthread_mutex_t*, clockid_t, const struct timespec*);
  if (!wait)
    wait = (int (*)(pthread_cond_t*, pthread_mutex_t*, clockid_t, const struct timespec*))dlsym(
        RTLD_NEXT, "pthread_cond_clockwait");
  struct timespec real = *until;
  if (lost && clock == CLOCK_MONOTONIC) {
    const int64_t nanoseconds = real.tv_sec * 1000000000ll + real.tv_nsec + *lost;
    real.tv_sec = nanoseconds / 1000000000;
    real.tv_nsec = nanoseconds % 1000000000;
  }
  return wait(condition, mutex, clock, &real);
}
