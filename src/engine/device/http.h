#pragma once
#include <atomic>
#include <memory>
#include <string>

#include "engine/scene/routine.h"

struct HttpLimits {
    float seconds = 60;  // for the whole answer; 0: no limit
    size_t bytes = 64 << 20;
    bool encrypted = false;  // only https, or this machine: for files that the town depends on
};

// A download in the background. A routine can wait for it:
//
//     auto request = HttpRequest::Get(address);
//     co_await UntilDone(request);
//     if (request->Error().empty()) Use(request->Body());
class HttpRequest {
  public:
    // Only http and https; every other address fails.
    static std::shared_ptr<HttpRequest> Get(const std::string& address, HttpLimits limits = {});

    bool IsDone() const { return done; }  // changes only when a frame begins; Error, Body and Status are set then
    // "" when the whole answer came; a status from 400 on is an error.
    const std::string& Error() const { return error; }
    const std::string& Body() const { return body; }
    int Status() const { return status; }  // 0 when no host answered

    // The bytes received so far, and their announced number (0: unknown). Both are also known before the request is
    // done.
    size_t Received() const { return received; }
    size_t Total() const { return total; }
    float Progress() const { return total ? float(received) / float(total) : 0; }

    void Cancel() { cancelled = true; }  // soon afterwards it is done, with an error

  private:
    friend struct Transfer;
    bool done = false;
    int status = 0;
    std::string error, body;
    std::atomic<size_t> received = 0, total = 0;
    std::atomic<bool> cancelled = false;
};
inline Wait UntilDone(const std::shared_ptr<HttpRequest>& request) {
    return Until([=] { return request->IsDone(); });
}

enum class Reachability { None, MobileData, LocalNetwork };

struct Network {
    static Reachability Reachable();
    static void PretendReachability(Reachability reachability);  // for tests, until the town is reset
};
