#pragma once
#include <map>
#include <string>
#include <thread>

// A web server for this machine only. It answers one request at a time, with the answer that the map has for its path.
class LocalServer {
  public:
    // The answers are whole HTTP messages by path. After an answer that ends in kHang the connection stays open.
    explicit LocalServer(std::map<std::string, std::string> answers);
    ~LocalServer();
    std::string address;

    static constexpr char kHang = '\1';
    static std::string Page(const std::string& body);

  private:
    void Answer(int client, const std::stop_token& stop);

    const std::map<std::string, std::string> answers;
    const int listener;
    std::jthread thread;
};
