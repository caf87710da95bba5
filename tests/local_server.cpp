/*
 * Answers HTTP requests from a fixed map, on a thread of its own. The constructor has the system
 * choose a free port, publishes it in address and only then starts the thread. The thread takes
 * one client after the other and looks for a stop in between. The destructor waits for the thread
 * before it closes the listener that the thread uses.
 */
#include "local_server.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

LocalServer::LocalServer(std::map<std::string, std::string> all)
    : answers(std::move(all)), listener(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in here{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t size = sizeof here;
    bind(listener, reinterpret_cast<sockaddr*>(&here), size);
    listen(listener, 8);
    // Port 0 let the system choose, so the real number must be asked for before the address can be
    // written.
    getsockname(listener, reinterpret_cast<sockaddr*>(&here), &size);
    address = "http://127.0.0.1:" + std::to_string(ntohs(here.sin_port));
    thread = std::jthread([this](std::stop_token stop) {
        // Waiting only 20 ms at a time lets the thread notice a stop soon, even when no client
        // comes.
        for (pollfd ready{listener, POLLIN, 0}; !stop.stop_requested();)
            if (poll(&ready, 1, 20) > 0) Answer(accept(listener, nullptr, nullptr), stop);
    });
}

LocalServer::~LocalServer() {
    thread.request_stop();
    thread.join();
    close(listener);
}

std::string LocalServer::Page(const std::string& body) {
    return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

void LocalServer::Answer(int client, const std::stop_token& stop) {
    char question[2000];
    auto length = recv(client, question, sizeof question, 0);
    std::string path(question, size_t(std::max<ssize_t>(length, 0)));
    path = path.substr(0, path.find(" HTTP"));
    // "GET /list.json HTTP/1.1" was cut to "GET /list.json", and without the first four letters it
    // is the key "/list.json". The minimum keeps substr from throwing when a client sent less than
    // that.
    auto page = answers.find(path.substr(std::min(path.size(), std::string("GET ").size())));
    std::string answer =
        page == answers.end() ? "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\noops" : page->second;
    // The mark at the end isn't sent: hangs counts as 1 in the subtraction below.
    bool hangs = answer.ends_with(kHang);
    send(client, answer.data(), answer.size() - hangs, MSG_NOSIGNAL);
    // An open connection ends when the client sends more or goes away, or when the server stops.
    // Without the look at stop the destructor could wait here for ever.
    for (pollfd gone{client, POLLIN, 0}; hangs && !stop.stop_requested() && poll(&gone, 1, 20) == 0;) continue;
    close(client);
}
