#include "engine/device/http.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/device/main_thread.h"
#include "engine/object/object.h"
#include "engine/scene/frame.h"
#include "local_server.h"

namespace {

const std::map<std::string, std::string> kPages = {
    {"/hello", LocalServer::Page("hello")},
    {"/moved", "HTTP/1.1 302 Found\r\nLocation: /hello\r\nContent-Length: 0\r\n\r\n"},
    {"/trap", "HTTP/1.1 302 Found\r\nLocation: file:///etc/passwd\r\nContent-Length: 0\r\n\r\n"},
    {"/torn", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf"},
    {"/slow",
     std::string("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n0123456789012345678901234") + LocalServer::kHang}};

void Wait(std::function<bool()> done) {
    auto until = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!done() && std::chrono::steady_clock::now() < until) {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        Frame::Advance();
    }
    ASSERT_TRUE(done());
}

TEST(HttpTest, AnswersComeWholeOrWithAnError) {
    LocalServer server(kPages);
    struct {
        std::string address;
        int status;
        std::string body, error;
        HttpLimits limits = {};
    } const cases[] = {{server.address + "/hello", 200, "hello", ""},
                       {server.address + "/moved", 200, "hello", ""},
                       {server.address + "/missing", 404, "", "404"},
                       {server.address + "/torn", 200, "", " 96 bytes "},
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
    LocalServer server(kPages);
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
