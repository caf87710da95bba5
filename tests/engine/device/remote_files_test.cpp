#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "engine/device/device.h"
#include "engine/device/file_cache.h"
#include "engine/device/web_hosts.h"
#include "engine/scene/frame.h"
#include "local_server.h"

namespace {

namespace fs = std::filesystem;

TEST(WebHostsTest, OnlyPlainAddressesOfKnownHostsCount) {
    WebHosts hosts{{"toys.example", "127.0.0.1:8080"}};
    for (auto* address :
         {"https://toys.example/a/b?c=d%20e", "http://toys.example/", "http://127.0.0.1:8080/list.json"})
        EXPECT_EQ(hosts.AllowedAddress(address), address);
    EXPECT_EQ(hosts.AllowedAddress("HTTPS://Toys.Example:443/"), "https://Toys.Example/");
    for (std::string address :
         {"", "toys.example/a", "file:///etc/passwd", "file://toys.example/etc/passwd", "ftp://toys.example/",
          "javascript:alert(1)", "https://evil.example/", "https://toys.example.evil.example/",
          "https://eviltoys.example/", "https://toys.example@evil.example/", "https://toys.example:pass@toys.example/",
          "https://toys.example:8080/", "https://127.0.0.1/", "https://evil.example\\@toys.example/",
          "https://toys.example/ --option", "https://toys.example/$(reboot)`reboot`", "https://toys.example/{SENDER}",
          "https://toys.example/\n"})
        EXPECT_EQ(hosts.AllowedAddress(address), "") << address;
    EXPECT_EQ(hosts.AllowedAddress("https://toys.example/" + std::string(100000, 'a')), "");
}

TEST(WebHostsTest, NoAnswerLeadsElsewhere) {
    LocalServer other({{"/secret", LocalServer::Page("secret")}});
    LocalServer server(
        {{"/file", LocalServer::Page("file")},
         {"/moved", "HTTP/1.1 302 Found\r\nLocation: " + other.address + "/secret\r\nContent-Length: 0\r\n\r\n"}});
    WebHosts hosts{{server.address.substr(7)}};
    auto ask = [&](const std::string& address) {
        auto request = hosts.Get(address, {.seconds = 5, .encrypted = true});
        for (int i = 0; i < 2000 && !request->IsDone(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            Frame::Advance();
        }
        return request;
    };
    EXPECT_EQ(ask(server.address + "/file")->Body(), "") << "nobody has allowed it";
    WebHosts::Allow(true);
    for (auto& [address, body] : std::map<std::string, std::string>{
             {server.address + "/file", "file"}, {server.address + "/moved", ""}, {other.address + "/secret", ""}}) {
        auto request = ask(address);
        EXPECT_EQ(request->Body(), body) << address;
        EXPECT_EQ(request->Error().empty(), !body.empty()) << address;
    }
    WebHosts::Allow(false);
}

struct FileCacheTest : testing::Test {
    static fs::path Parent() { return Folders::Cache() / "test"; }
    static fs::path Folder() { return Parent() / "CacheFilesV2"; }
    static int Count() { return int(std::distance(fs::directory_iterator(Folder()), {})); }
    void TearDown() override { fs::remove_all(Parent()); }
};

TEST_F(FileCacheTest, KeepsTheLastVersionOfEachKey) {
    {
        FileCacheService cache(Parent());
        EXPECT_FALSE(fs::exists(Folder())) << "made for nothing";
        EXPECT_TRUE(cache.AddFile("../../a/b.json", "1", "old"));
        EXPECT_TRUE(cache.AddFile("../../a/b.json", "2", "new"));
        EXPECT_TRUE(cache.AddFile("c", "1", "other"));
    }
    std::ofstream(Folder() / "left behind") << "half";
    FileCacheService cache(Parent());
    EXPECT_EQ(cache.Read("../../a/b.json"), "new");
    EXPECT_EQ(cache.HashOf("../../a/b.json"), "2");
    EXPECT_EQ(cache.HashOf("d"), "");
    EXPECT_EQ(Count(), 3) << "two files and their index";

    fs::permissions(Folder(), fs::perms::owner_read | fs::perms::owner_exec);
    if (std::ofstream(Folder() / "root writes all the same").fail()) {
        LogCapture log;
        EXPECT_FALSE(cache.AddFile("c", "2", "newer"));
    }
    fs::permissions(Folder(), fs::perms::owner_all);
    EXPECT_EQ(cache.Read("c"), "other");
}

TEST_F(FileCacheTest, LivesWithADamagedFolderAndHasAnEnd) {
    std::string large(FileCacheService::kMostBytes / 4, 'x');
    {
        FileCacheService cache(Parent());
        for (auto* key : {"a", "b", "c", "d", "e"}) cache.AddFile(key, "1", large);
        EXPECT_EQ(cache.Read("a"), "") << "the oldest one goes";
        EXPECT_EQ(cache.Read("b").size(), large.size());
        EXPECT_EQ(cache.Read("e").size(), large.size());
    }
    for (auto* index :
         {R"({"Entries": [{"Key": "a", "Hash": "1", "FileBytes": [1, 2]}, {"Key": "b"}, 7]})", "{\"Entr", "[[[["}) {
        LogCapture log;
        std::ofstream(Folder() / "CacheFile.json") << index;
        FileCacheService cache(Parent());
        EXPECT_EQ(cache.Read("a") + cache.Read("b"), "") << index;
        EXPECT_TRUE(cache.AddFile("a", "2", "again"));
        EXPECT_EQ(FileCacheService(Parent()).Read("a"), "again");
    }
}

}  // namespace
