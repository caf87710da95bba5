#include "engine/draw/picture_readers.h"

#include <malloc.h>

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace {

// The threads take and free many megabytes. With this setting the C library gives large pieces back to the system.
// Otherwise the library keeps all that these threads had.
[[maybe_unused]] const int givesBack = mallopt(M_MMAP_THRESHOLD, 256 * 1024);

// The threads never end, because starting a thread takes as long as reading a small picture.
class ReaderThreads {
  public:
    ReaderThreads() {
        for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency(), 2u); ++i)
            std::thread([this] { Work(); }).detach();
    }

    void Add(std::packaged_task<GpuPicture()> task) {
        {
            std::scoped_lock held(lock);
            tasks.push_back(std::move(task));
        }
        hasTask.notify_one();
    }

  private:
    void Work() {
        for (;;) {
            std::unique_lock held(lock);
            hasTask.wait(held, [this] { return !tasks.empty(); });
            auto task = std::move(tasks.front());
            tasks.pop_front();
            held.unlock();
            task();
        }
    }

    std::mutex lock;
    std::condition_variable hasTask;
    std::deque<std::packaged_task<GpuPicture()>> tasks;
};

}  // namespace

std::future<GpuPicture> PictureReaders::Read(std::function<GpuPicture()> read) {
    static auto& threads = *new ReaderThreads;
    std::packaged_task<GpuPicture()> task(std::move(read));
    auto picture = task.get_future();
    threads.Add(std::move(task));
    return picture;
}
