// A disk beneath SQLite that fails on command. Open databases after making it, and close them before it ends.
//
//   FailingDisk disk;
//   disk.isFull = true;      nothing can be written, cut, flushed or deleted
//   disk.isGone = true;      reading fails as well
//   disk.failAt = 3;         the third write from now on fails
#pragma once

#include <sqlite3.h>

class FailingDisk {
 public:
  int failAt = 0;
  bool isFull = false, isGone = false;
  int code = SQLITE_FULL;  // the error of a failing write

  FailingDisk() : real_(sqlite3_vfs_find(nullptr)), disk_(*real_) {
    now_ = this;
    disk_.zName = "failing";
    disk_.szOsFile = static_cast<int>(sizeof(File)) + real_->szOsFile;
    disk_.xOpen = [](sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* outFlags) {
      file->pMethods = nullptr;
      if (now_->isGone) return SQLITE_CANTOPEN;
      const int result = now_->real_->xOpen(now_->real_, name, Real(file), flags, outFlags);
      if (Real(file)->pMethods) file->pMethods = &METHODS;
      return result;
    };
    disk_.xDelete = [](sqlite3_vfs*, const char* name, int sync) {
      return now_->Fails() ? SQLITE_IOERR_DELETE : now_->real_->xDelete(now_->real_, name, sync);
    };
    sqlite3_vfs_register(&disk_, 1);
  }
  ~FailingDisk() {
    sqlite3_vfs_unregister(&disk_);
    sqlite3_vfs_register(real_, 1);
  }
  FailingDisk(const FailingDisk&) = delete;
  void Mend() { failAt = 0, isFull = isGone = false; }

 private:
  static inline FailingDisk* now_ = nullptr;

  struct File {  // the real disk's file follows it in memory
    sqlite3_file base;
  };
  static sqlite3_file* Real(sqlite3_file* file) {
    return reinterpret_cast<sqlite3_file*>(reinterpret_cast<File*>(file) + 1);
  }
  bool Fails() { return isFull || isGone || (failAt > 0 && --failAt == 0); }

  template <auto METHOD, class... Arguments>
  static int Pass(sqlite3_file* file, Arguments... arguments) {
    return (Real(file)->pMethods->*METHOD)(Real(file), arguments...);
  }
  template <auto METHOD, int FAILURE, class Argument>
  static int Change(sqlite3_file* file, Argument argument) {
    return now_->Fails() ? FAILURE : Pass<METHOD>(file, argument);
  }
  static int Read(sqlite3_file* file, void* to, int size, sqlite3_int64 at) {
    return now_->isGone ? SQLITE_IOERR_READ : Real(file)->pMethods->xRead(Real(file), to, size, at);
  }
  static int Write(sqlite3_file* file, const void* from, int size, sqlite3_int64 at) {
    const bool fails = now_->Fails();
    const int written = fails ? size / 2 : size;  // a full disk still takes a part
    const int result = written > 0 ? Real(file)->pMethods->xWrite(Real(file), from, written, at) : SQLITE_OK;
    return fails ? now_->code : result;
  }

  using Methods = sqlite3_io_methods;
  static inline const Methods METHODS{
      .iVersion = 2,
      .xClose = &Pass<&Methods::xClose>,
      .xRead = &Read,
      .xWrite = &Write,
      .xTruncate = &Change<&Methods::xTruncate, SQLITE_IOERR_TRUNCATE, sqlite3_int64>,
      .xSync = &Change<&Methods::xSync, SQLITE_IOERR_FSYNC, int>,
      .xFileSize = &Pass<&Methods::xFileSize>,
      .xLock = &Pass<&Methods::xLock>,
      .xUnlock = &Pass<&Methods::xUnlock>,
      .xCheckReservedLock = &Pass<&Methods::xCheckReservedLock>,
      .xFileControl = &Pass<&Methods::xFileControl>,
      .xSectorSize = &Pass<&Methods::xSectorSize>,
      .xDeviceCharacteristics = &Pass<&Methods::xDeviceCharacteristics>,
      .xShmMap = &Pass<&Methods::xShmMap>,
      .xShmLock = &Pass<&Methods::xShmLock>,
      .xShmBarrier = [](sqlite3_file* file) { Real(file)->pMethods->xShmBarrier(Real(file)); },
      .xShmUnmap = &Pass<&Methods::xShmUnmap>};

  sqlite3_vfs* real_;
  sqlite3_vfs disk_;
};
