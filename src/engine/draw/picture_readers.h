#pragma once
#include <functional>
#include <future>

#include "engine/draw/gpu_picture.h"

// The threads that read pictures for the graphics card.
struct PictureReaders {
    // One of the threads calls this function as soon as it has time. The future gets the answer, or the exception.
    static std::future<GpuPicture> Read(std::function<GpuPicture()> read);
};
