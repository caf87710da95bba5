#include "engine/device/http.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "engine/device/main_thread.h"
#include "engine/object/object.h"
#include "engine/scene/frame.h"

namespace {

// A web server for this machine alone, which answers one question at a time.
class Server {
  public:
    Server() {
        sockaddr_in here{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t size = sizeof here;
        bind(listener, reinterpret_cast<sockaddr*>(&here), size);
        listen(listener, 8);
        getsockname(listener, reinterpret_cast<sockaddr*>(&here), &size);
        address = "http://127.0.0.1:" + std::to_string(ntohs(here.sin_port));
        thread = std::jthread([this](std::stop_token stop) {
            for (pollfd ready{listener, POLLIN, 0}; !stop.stop_requested();)
                if (poll(&ready, 1, 20) > 0) Answer(accept(listener, nullptr, nullptr), stop);
        });
    }
    ~Server() {
        thread.request_stop();
        thread.join();
        close(listener);
    }
    std::string address;

  private:
    static void Send(int client, std::string_view text) { send(client, text.data(), text.size(), MSG_NOSIGNAL); }

    void Answer(int client, const std::stop_token& stop) {
        char question[2000];
        auto length = recv(client, question, sizeof question, 0);
        std::string_view path(question, size_t(std::max<ssize_t>(length, 0)));
        path = path.substr(0, path.find(" HTTP"));
        if (path == "GET /hello") Send(client, "HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello");
        if (path == "GET /moved") Send(client, "HTTP/1.1 302 Found\r\nLocation: /hello\r\nContent-Length: 0\r\n\r\n");
        if (path == "GET /trap")
            Send(client, "HTTP/1.1 302 Found\r\nLocation: file:///etc/passwd\r\nContent-Length: 0\r\n\r\n");
        if (path == "GET /missing") Send(client, "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\noops");
        if (path == "GET /torn") Send(client, "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf");
        if (path == "GET /slow") {
            Send(client, "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n0123456789012345678901234");
            for (pollfd gone{client, POLLIN, 0}; !stop.stop_requested() && poll(&gone, 1, 20) == 0;) continue;
        }
        close(client);
    }

    int listener = socket(AF_INET, SOCK_STREAM, 0);
    std::jthread thread;
};

void Wait(std::function<bool()> done) {
    auto until = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!done() && std::chrono::steady_clock::now() < until) {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        Frame::Advance();
    }
    ASSERT_TRUE(done());
}

TEST(HttpTest, AnswersComeWholeOrWithAnError) {
    Server server;
    struct {
        std::string address;
        int status;
        std::string body, error;
        HttpLimits limits = {};
    } const cases[] = {{server.address + "/hello", 200, "hello", ""},
                       {server.address + "/moved", 200, "hello", ""},
                       {server.address + "/missing", 404, "", "404"},
                       {server.address + "/torn", 200, "", "transfer closed"},
                       {server.address + "/hello", 200, "", "longer than 4 bytes", {.bytes = 4}},
                       {server.address + "/slow", 200, "", "timed out", {.seconds = 0.2f}},
                       {server.address + "/trap", 302, "", "file"},
                       {"file:///etc/passwd", 0, "", "file"},
                       {"http://127.0.0.1:1/", 0, "", "connect"}};
    for (auto& c : cases) {
        auto request = HttpRequest::Get(c.address, c.limits);
        Wait([&] { return request->IsDone(); });
        EXPECT_EQ(request->Status(), c.status) << c.address;
        EXPECT_EQ(request->Body(), c.body) << c.address;
        EXPECT_NE(request->Error().find(c.error), std::string::npos) << c.address << ": " << request->Error();
        EXPECT_EQ(request->Error().empty(), c.error.empty()) << c.address << ": " << request->Error();
    }
}

TEST(HttpTest, TellsItsProgressAndCanBeCancelled) {
    Server server;
    auto request = HttpRequest::Get(server.address + "/slow");
    Wait([&] { return request->Received() > 0; });
    EXPECT_FLOAT_EQ(request->Progress(), 0.25f);
    EXPECT_FALSE(request->IsDone());
    request->Cancel();
    Wait([&] { return request->IsDone(); });
    EXPECT_EQ(request->Error(), "cancelled");
}

TEST(MainThreadTest, AFailingActionIsDroppedAndTheOthersRunInOrder) {
    std::string ran;
    std::thread([&] {
        RunOnMainThread([&] { ran += "a"; });
        RunOnMainThread([&] {
            ran += "b";
            RunOnMainThread([&] { ran += "d"; });
            throw std::runtime_error("no luck");
        });
        RunOnMainThread([&] { ran += "c"; });
    }).join();
    EXPECT_EQ(ran, "");
    LogCapture log;
    Frame::Advance();
    EXPECT_EQ(ran, "abc");
    EXPECT_EQ(log.Count(LogLevel::Error), 1) << log.All();
    Frame::Advance();
    EXPECT_EQ(ran, "abcd");
}

}  // namespace
