/*
 * Stands in front of the C library's file functions, so that a test can make them fail as a bad
 * disk would. Each function here except fdatasync first asks the one FailingDisk that the static
 * pointer names; when that refuses, the caller gets the usual error result with errno set.
 * Otherwise the call goes on to the real function, except for fsync, which only reports success.
 * The constructors set the pointer and the destructor clears it, so calls fail only between the
 * two.
 */
#include "failing_disk.h"

#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdarg>

static FailingDisk* disk = nullptr;

// The mapping is shared and starts at zero. A forked copy of the process counts on in the same
// number, where an ordinary member would be counted apart in each copy. Each call makes a new
// mapping, so the destructor gives back exactly its own.
static int& SharedNumber() {
    return *static_cast<int*>(mmap(nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
}

FailingDisk::FailingDisk(std::filesystem::path folder, unsigned seed, unsigned every)
    : folder(std::move(folder)), random(seed), every(every), calls(SharedNumber()) {
    disk = this;
}
FailingDisk::FailingDisk(std::filesystem::path folder, int only)
    : folder(std::move(folder)), every(1), failingCall(only), calls(SharedNumber()) {
    disk = this;
}
FailingDisk::~FailingDisk() {
    disk = nullptr;
    munmap(&calls, sizeof calls);
}

bool FailingDisk::Refuses(const char* path) {
    constexpr int kReasons[] = {EIO, ENOSPC, EMFILE, ENOMEM};
    // The path is tested first, so calls elsewhere neither count nor use up a random number. A
    // failingCall of 0 sends each counted call to the random test. With only = 3, calls 1 and 2
    // return here, the third reaches random() % 1, which is 0, and fails, and the fourth passes
    // again.
    if (!std::string_view(path).starts_with(folder) || (++calls != failingCall && failingCall) || random() % every)
        return false;
    errno = failingCall ? EIO : kReasons[random() % std::size(kReasons)];
    return true;
}

bool FailingDisk::Refuses(int file) {
    char path[4096];
    // The link in /proc tells which path belongs to an open file. readlink writes no final zero,
    // so one byte of the buffer stays free for it. When the link can't be read, the call isn't
    // refused.
    auto size = readlink(("/proc/self/fd/" + std::to_string(file)).c_str(), path, sizeof(path) - 1);
    return size > 0 && (path[size] = 0, Refuses(path));
}

// These functions replace those of the C library, also for the libraries that the tests use.

template <class F>
static F* Next(const char* name) {
    // RTLD_NEXT looks behind this definition. Without it the search could find the function that
    // is asking, which would then call itself for ever.
    return reinterpret_cast<F*>(dlsym(RTLD_NEXT, name));
}

extern "C" {

int open(const char* path, int flags, ...) {
    static auto* next = Next<int(const char*, int, ...)>("open");
    va_list more;
    va_start(more, flags);
    // Callers pass a mode only when they may create a file, so reading it without O_CREAT would
    // take an argument that isn't there.
    auto mode = flags & O_CREAT ? va_arg(more, mode_t) : 0;
    va_end(more);
    return disk && disk->Refuses(path) ? -1 : next(path, flags, mode);
}
DIR* opendir(const char* path) {
    static auto* next = Next<DIR*(const char*)>("opendir");
    return disk && disk->Refuses(path) ? nullptr : next(path);
}
ssize_t read(int file, void* to, size_t size) {
    static auto* next = Next<ssize_t(int, void*, size_t)>("read");
    return disk && disk->Refuses(file) ? -1 : next(file, to, size);
}
ssize_t pread(int file, void* to, size_t size, off_t at) {
    static auto* next = Next<ssize_t(int, void*, size_t, off_t)>("pread");
    return disk && disk->Refuses(file) ? -1 : next(file, to, size, at);
}
ssize_t write(int file, const void* from, size_t size) {
    static auto* next = Next<ssize_t(int, const void*, size_t)>("write");
    return disk && disk->Refuses(file) ? -1 : next(file, from, size);
}
ssize_t pwrite(int file, const void* from, size_t size, off_t at) {
    static auto* next = Next<ssize_t(int, const void*, size_t, off_t)>("pwrite");
    return disk && disk->Refuses(file) ? -1 : next(file, from, size, at);
}
int rename(const char* from, const char* to) noexcept {
    static auto* next = Next<int(const char*, const char*)>("rename");
    // Only the old name decides whether the call is counted and refused.
    return disk && disk->Refuses(from) ? -1 : next(from, to);
}
// Doesn't wait for the disk: that would take more than half of the tests' time, and no test cuts the power off.
int fsync(int file) { return disk && disk->Refuses(file) ? -1 : 0; }
// Isn't counted, so it doesn't shift the number of the call that is to fail.
int fdatasync(int) { return 0; }
}
