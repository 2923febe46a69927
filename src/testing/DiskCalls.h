#pragma once

#include <dlfcn.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <functional>
#include <string_view>

// Lets a test see, delay and refuse what its process asks of the disk. Include it in one file of a test program: the
// functions at the end take the place of those of the C library.
namespace Kavrel::Orvo {

// Called before each write to a file, sync, rename and new folder, with the function's name and on the thread that
// calls it. Returns 0, or the error number with which the call fails. Set it while nothing is being written.
inline std::function<int(std::string_view function)> BeforeDiskCall;

inline bool IsRefusedByTest(std::string_view function) {
  static thread_local bool isBusy = false;  // the test's own calls pass
  if (!BeforeDiskCall || isBusy) return false;
  isBusy = true;
  int const error = BeforeDiskCall(function);
  isBusy = false;
  if (error) errno = error;
  return error != 0;
}

inline bool IsFile(int descriptor) {
  struct stat status {};
  return ::fstat(descriptor, &status) == 0 && S_ISREG(status.st_mode);
}

template <class Function>
Function* InCLibrary(char const* name) {
  return reinterpret_cast<Function*>(::dlsym(RTLD_NEXT, name));
}

}  // namespace Kavrel::Orvo

extern "C" {

ssize_t write(int file, void const* data, size_t size) {
  static auto* const real = Kavrel::Orvo::InCLibrary<ssize_t(int, void const*, size_t)>("write");
  return Kavrel::Orvo::IsFile(file) && Kavrel::Orvo::IsRefusedByTest("write") ? -1 : real(file, data, size);
}

size_t fwrite(void const* data, size_t size, size_t count, FILE* file) {
  static auto* const real = Kavrel::Orvo::InCLibrary<size_t(void const*, size_t, size_t, FILE*)>("fwrite");
  return Kavrel::Orvo::IsFile(::fileno(file)) && Kavrel::Orvo::IsRefusedByTest("fwrite")
             ? 0
             : real(data, size, count, file);
}

int fsync(int file) {
  static auto* const real = Kavrel::Orvo::InCLibrary<int(int)>("fsync");
  return Kavrel::Orvo::IsRefusedByTest("fsync") ? -1 : real(file);
}

// What could not be written back is lost, and as with the kernel, a later fsync succeeds.
int sync_file_range(int file, off64_t offset, off64_t size, unsigned flags) {
  static auto* const real = Kavrel::Orvo::InCLibrary<int(int, off64_t, off64_t, unsigned)>("sync_file_range");
  if (!Kavrel::Orvo::IsRefusedByTest("sync_file_range")) return real(file, offset, size, flags);
  int const error = errno;
  bool const isLost = ::pwrite(file, "lost", 4, offset) == 4;
  errno = error;
  return isLost ? -1 : 0;
}

int rename(char const* from, char const* to) noexcept {
  static auto* const real = Kavrel::Orvo::InCLibrary<int(char const*, char const*)>("rename");
  return Kavrel::Orvo::IsRefusedByTest("rename") ? -1 : real(from, to);
}

int mkdir(char const* path, mode_t mode) noexcept {
  static auto* const real = Kavrel::Orvo::InCLibrary<int(char const*, mode_t)>("mkdir");
  return Kavrel::Orvo::IsRefusedByTest("mkdir") ? -1 : real(path, mode);
}

}  // extern "C"
