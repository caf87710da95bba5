/*
 * Downloads in the background and tells how the device is connected. Send makes an HttpRequest for
 * the caller and a Transfer around it, which goes through coming to one network thread; that
 * thread drives its transfers with a libcurl multi handle and drops each from running when it
 * ends. Until then the two sides share just the request's atomic fields. The result is set by an
 * action on the main thread, so code there can read it without a lock.
 */
#include "engine/device/http.h"

#include <curl/curl.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

#include <algorithm>
#include <mutex>
#include <optional>
#include <thread>

#include "engine/device/main_thread.h"
#include "engine/device/web_hosts.h"
#include "engine/scene/frame.h"

// ---- requests

// The network thread's part of a request.
struct Transfer {
    std::shared_ptr<HttpRequest> request;
    size_t limit;
    CURL* easy = curl_easy_init();
    std::string body;
    char message[CURL_ERROR_SIZE] = "";

    Transfer(std::shared_ptr<HttpRequest> request, const std::string& address, HttpLimits limits, long redirections);
    ~Transfer() { curl_easy_cleanup(easy); }
    // libcurl holds pointers to message and to the object itself, so a Transfer must stay at one
    // address.
    Transfer(const Transfer&) = delete;

    void Finish(CURLcode result);
    static size_t Receive(const char* data, size_t, size_t count, Transfer* self);
    static int ShowProgress(Transfer* self, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t);
};

Transfer::Transfer(std::shared_ptr<HttpRequest> asked, const std::string& address, HttpLimits limits, long redirections)
    : request(std::move(asked)), limit(limits.bytes) {
    curl_easy_setopt(easy, CURLOPT_URL, address.c_str());
    bool onlyEncrypted = limits.encrypted && !address.starts_with("http://127.0.0.1:");
#if LIBCURL_VERSION_NUM >= 0x075500
    // Redirects get the same list, so https can't lead on to http when only https is permitted.
    // Newer libcurl takes names, older a bit mask.
    const char* protocols = onlyEncrypted ? "https" : "http,https";
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, protocols);
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, protocols);
#else
    long protocols = CURLPROTO_HTTPS | (onlyEncrypted ? 0 : CURLPROTO_HTTP);
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS, protocols);
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS, protocols);
#endif
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, redirections);
    curl_easy_setopt(easy, CURLOPT_FAILONERROR, 1L);
    curl_easy_setopt(easy, CURLOPT_ACCEPT_ENCODING, "");
    curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, long(limits.seconds * 1000));
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
#if LIBCURL_VERSION_NUM >= 0x075700
    curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);  // closing the town doesn't wait for the search for a host
#endif
    curl_easy_setopt(easy, CURLOPT_ERRORBUFFER, message);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, Receive);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION, ShowProgress);
    curl_easy_setopt(easy, CURLOPT_XFERINFODATA, this);
    // Progress calls are off by default; without this ShowProgress wouldn't run, and Cancel would
    // have no effect.
    curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(easy, CURLOPT_PRIVATE, this);
}

// Returning fewer bytes than came makes libcurl stop with CURLE_WRITE_ERROR, which Finish turns
// into the message about the length. With a limit of 10 and 6 bytes held, 4 more are taken and 5
// are refused.
size_t Transfer::Receive(const char* data, size_t, size_t count, Transfer* self) {
    if (self->body.size() + count > self->limit) return 0;
    self->body.append(data, count);
    return count;
}

// Runs on the network thread. A result other than 0 aborts the transfer with
// CURLE_ABORTED_BY_CALLBACK.
int Transfer::ShowProgress(Transfer* self, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t) {
    self->request->total = size_t(total);
    self->request->received = size_t(received);
    return self->request->cancelled;
}

void Transfer::Finish(CURLcode result) {
    long status = 0;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
    std::string error;
    if (result == CURLE_WRITE_ERROR)
        error = "the answer is longer than " + std::to_string(limit) + " bytes";
    else if (result == CURLE_ABORTED_BY_CALLBACK)
        error = "cancelled";
    else if (result != CURLE_OK)
        error = *message ? message : curl_easy_strerror(result);
    if (!error.empty()) body.clear();
    // The action shares ownership of the request and has its own strings, since the Transfer is
    // destroyed soon after Finish returns.
    RunOnMainThread([request = request, status, error, body = std::move(body)]() mutable {
        request->status = int(status);
        request->error = std::move(error);
        request->body = std::move(body);
        request->done = true;
    });
}

namespace {

// One thread serves all requests.
class NetworkThread {
  public:
    static NetworkThread& The() {
        static NetworkThread thread;
        return thread;
    }

    void Add(std::unique_ptr<Transfer> transfer) {
        std::scoped_lock lock(mutex);
        coming.push_back(std::move(transfer));
        // Ends a poll that may sleep for up to a minute. A wakeup between two polls isn't lost: it
        // ends the next one at once.
        curl_multi_wakeup(multi);
    }

  private:
    NetworkThread() : thread([this](std::stop_token stop) { Work(stop); }) {}
    // The thread must have ended before the lists are touched without the lock. libcurl wants each
    // handle removed from multi before it is cleaned up, and multi cleaned up after them. Requests
    // still on their way don't become done.
    ~NetworkThread() {
        thread.request_stop();
        curl_multi_wakeup(multi);
        thread.join();
        for (auto& transfer : running) curl_multi_remove_handle(multi, transfer->easy);
        running.clear();
        coming.clear();
        curl_multi_cleanup(multi);
    }

    void Work(std::stop_token stop) {
        while (!stop.stop_requested()) {
            {
                // Held only while new transfers are taken over, so Add needn't wait for the
                // network.
                std::scoped_lock lock(mutex);
                for (auto& transfer : coming) {
                    curl_multi_add_handle(multi, transfer->easy);
                    running.push_back(std::move(transfer));
                }
                coming.clear();
            }
            int count = 0;
            curl_multi_perform(multi, &count);
            // End removes the handle, which makes the message invalid, so it gets the handle and
            // the result by value.
            while (auto* message = curl_multi_info_read(multi, &count))
                if (message->msg == CURLMSG_DONE) End(message->easy_handle, message->data.result);
            // With transfers running it wakes after at most 100 ms, so libcurl gets a chance to
            // call ShowProgress even when no data comes.
            curl_multi_poll(multi, nullptr, 0, running.empty() ? 60000 : 100, nullptr);
        }
    }

    void End(CURL* easy, CURLcode result) {
        curl_multi_remove_handle(multi, easy);
        auto ended = std::ranges::find_if(running, [&](auto& transfer) { return transfer->easy == easy; });
        (*ended)->Finish(result);
        running.erase(ended);
    }

    std::mutex mutex;
    // The mutex guards coming; running belongs to the thread until it has been joined.
    std::vector<std::unique_ptr<Transfer>> coming, running;
    CURLM* multi = (curl_global_init(CURL_GLOBAL_DEFAULT), curl_multi_init());
    std::jthread thread;  // last: it uses all of the above
};

}  // namespace

static std::shared_ptr<HttpRequest> Send(const std::string& address, HttpLimits limits, long redirections) {
    auto request = std::make_shared<HttpRequest>();
    // Must come before the Transfer is made: the first call runs curl_global_init, which has to
    // precede curl_easy_init.
    auto& thread = NetworkThread::The();
    thread.Add(std::make_unique<Transfer>(request, address, limits, redirections));
    return request;
}

std::shared_ptr<HttpRequest> HttpRequest::Get(const std::string& address, HttpLimits limits) {
    return Send(address, limits, 5);
}

std::shared_ptr<HttpRequest> WebHosts::Get(const std::string& address, HttpLimits limits) const {
    // With 0 redirections, an answer that points elsewhere is an error: only the first address has
    // gone through AllowedAddress.
    return Send(IsAllowed() ? AllowedAddress(address) : "", limits, 0);  // an empty address fails
}

// ---- reachability

namespace {
std::optional<Reachability> pretended;
const AtReset forgetPretended([] { pretended.reset(); });

bool HasAddress(const sockaddr* address) {
    // A device can give itself a link-local IPv6 address without a working network, so it proves
    // no connection.
    if (address && address->sa_family == AF_INET6)
        return !IN6_IS_ADDR_LINKLOCAL(&reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr);
    return address && address->sa_family == AF_INET;
}
}  // namespace

void Network::PretendReachability(Reachability reachability) { pretended = reachability; }

Reachability Network::Reachable() {
    if (pretended) return *pretended;
    ifaddrs* connections = nullptr;
    if (getifaddrs(&connections) != 0) return Reachability::None;
    auto best = Reachability::None;
    for (auto* connection = connections; connection; connection = connection->ifa_next) {
        auto flags = connection->ifa_flags;
        bool isConnected = (flags & IFF_UP) && (flags & IFF_RUNNING) && !(flags & IFF_LOOPBACK);
        if (!isConnected || !HasAddress(connection->ifa_addr)) continue;
        std::string_view name = connection->ifa_name;
        bool isMobile = name.starts_with("ww") || name.starts_with("ppp") || name.starts_with("rmnet");
        // Relies on the order of the values in Reachability: with rmnet0 and wlan0 both connected,
        // LocalNetwork wins whichever comes first.
        best = std::max(best, isMobile ? Reachability::MobileData : Reachability::LocalNetwork);
    }
    freeifaddrs(connections);
    return best;
}
