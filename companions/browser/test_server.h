// A web server for tests. It can be told to misbehave, for example to stall or to ignore ranges.
#pragma once

#include <map>
#include <mutex>
#include <netinet/in.h>
#include <string>
#include <thread>
#include <unistd.h>
#include <vector>

class TestServer {
public:
    struct Resource {
        std::string body;
        std::string type = "application/pdf";
        bool offersRanges = true, servesRanges = true, tellsLength = true;
        size_t stallsAt = SIZE_MAX;                  // bytes sent before stalling; ignored for ranges
        size_t endsAt = SIZE_MAX;                    // bytes sent before closing; ignored for ranges
        std::string status = "200 OK", headers = ""; // without a status, the connection is closed at once
        std::string rangeHeaders = ""; // sent instead of `headers` if the request is for a range
        bool keepsConnection = false;  // for the next request
    };
    struct Request {
        std::string method, path, range, type, body;
    };

    TestServer() {
        sockaddr_in address = {.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof address;
        auto* any = reinterpret_cast<sockaddr*>(&address);
        if (bind(listener_, any, size) || listen(listener_, 16) || getsockname(listener_, any, &size))
            std::abort();
        root_ = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
        accepter_ = std::thread([this] {
            for (int client; (client = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;)
                clients_.emplace(client, [=, this] { Serve(client); });
        });
    }
    ~TestServer() {
        shutdown(listener_, SHUT_RDWR), accepter_.join(), close(listener_);
        for (auto& [client, thread] : clients_) shutdown(client, SHUT_RDWR), thread.join(), close(client);
    }

    // Adds a resource to the server, or replaces it, and returns its URL.
    std::string Put(const std::string& path, Resource resource) {
        const std::lock_guard lock(mutex_);
        resources_[path] = std::move(resource);
        return root_ + path;
    }
    std::vector<Request> Requests() {
        const std::lock_guard lock(mutex_);
        return requests_;
    }
    // Closes the connections that have stalled.
    void EndStalled() {
        const std::lock_guard lock(mutex_);
        for (int client : stalled_) shutdown(client, SHUT_WR);
    }

private:
    static std::string Between(const std::string& text, const std::string& before, const char* after) {
        const size_t at = text.find(before), begin = at + before.size();
        return at == text.npos ? "" : text.substr(begin, text.find(after, begin) - begin);
    }

    void Serve(int client) {
        std::string head;
        for (char c; !head.ends_with("\r\n\r\n"); head += c)
            if (read(client, &c, 1) != 1) return;
        Request request = {Between(head, "", " "), Between(head, " ", " "),
                           Between(head, "Range: bytes=", "\r"), Between(head, "Content-Type: ", "\r")};
        request.body.resize(size_t(std::atoi(Between(head, "Content-Length: ", "\r").c_str())));
        if (!request.body.empty()) recv(client, request.body.data(), request.body.size(), MSG_WAITALL);

        std::unique_lock lock(mutex_);
        requests_.push_back(request);
        Resource it = resources_.contains(request.path) ? resources_[request.path]
                                                        : Resource{.status = "404 Not Found"};
        if (it.status.empty()) return void(shutdown(client, SHUT_RDWR));
        if (!request.range.empty()) it.stallsAt = it.endsAt = SIZE_MAX;
        // A connection that will stall keeps the lock while the data is being sent. Without the lock,
        // EndStalled could close the connection too early.
        if (it.stallsAt == SIZE_MAX)
            lock.unlock();
        else
            stalled_.push_back(client);
        if (size_t first, last;
            it.servesRanges && std::sscanf(request.range.c_str(), "%zu-%zu", &first, &last) == 2) {
            it.status = last < it.body.size() ? "206 Partial Content" : "416 Range Not Satisfiable";
            it.headers = it.rangeHeaders + "Content-Range: bytes " + request.range + "/" +
                         std::to_string(it.body.size()) + "\r\n";
            it.body = it.body.substr(std::min(first, it.body.size()), last - first + 1);
        }
        if (it.offersRanges) it.headers += "Accept-Ranges: bytes\r\n";
        if (it.tellsLength) it.headers += "Content-Length: " + std::to_string(it.body.size()) + "\r\n";
        const std::string answer = "HTTP/1.1 " + it.status +
                                   "\r\nConnection: " + (it.keepsConnection ? "keep-alive" : "close") +
                                   "\r\nContent-Type: " + it.type + "\r\n" + it.headers + "\r\n" +
                                   it.body.substr(0, std::min(it.stallsAt, it.endsAt));
        send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
        if (it.keepsConnection) return Serve(client);
        if (it.stallsAt == SIZE_MAX) shutdown(client, SHUT_WR);
    }

    const int listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    std::string root_;
    std::thread accepter_;
    std::map<int, std::thread> clients_;
    std::mutex mutex_;
    std::map<std::string, Resource> resources_;
    std::vector<Request> requests_;
    std::vector<int> stalled_; // connections that are kept open without further data
};
