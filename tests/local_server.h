#pragma once
#include <map>
#include <string>
#include <thread>

// A web server for this machine alone, which answers one question at a time: each path with what stands for it here.
class LocalServer {
  public:
    // Whole answers, as they go over the wire. One that ends in kHang stops there, and the line stays open.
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
