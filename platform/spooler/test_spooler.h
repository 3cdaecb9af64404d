// Helpers for tests of printing: the files in the folder C:\PRINTED, and a fake print system of the host.
#pragma once

#include "platform/control/files/drives.h"

#include <atomic>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <map>
#include <sys/socket.h>
#include <sys/un.h>
#include <thread>
#include <unistd.h>
#include <utility>

inline std::map<std::string, std::string> PrintedFiles() {
    std::map<std::string, std::string> files;
    std::error_code missing;
    for (const auto& file :
         std::filesystem::directory_iterator(*platform::HostPath("C:\\PRINTED"), missing)) {
        std::ifstream in(file.path(), std::ios::binary);
        files[file.path().filename()] = std::string(std::istreambuf_iterator<char>(in), {});
    }
    return files;
}

// The answer of the fake print system to a request. It contains two printers if the request is for the list
// of printers, and otherwise only the first of them. Every job is accepted, and gets the number 1.
class HostAnswer {
public:
    HostAnswer(std::string_view request, std::string_view description, bool knowsPaper)
        : text_(std::string("\2\0\0\0", 4).append(request.substr(4, 4))) {
        Add(1, 0x47, "attributes-charset", "utf-8");
        Add(0, 0x48, "attributes-natural-language", "en");
        Add(2, 0x21, "job-id", {"\0\0\0\1", 4});
        AddPrinter("attic,2", "", 14800, 21000);
        const bool isForList = request.substr(2, 2) == "\x40\2"; // the operation CUPS-Get-Printers
        if (isForList) AddPrinter("紙", description, knowsPaper ? 21590 : 0, 27940);
        text_ += '\3';
    }

    const std::string& Text() const { return text_; }

private:
    void Add(char group, char kind, std::string_view name, std::string_view value) {
        if (group) text_ += group;
        text_ += {kind, 0, char(name.size())};
        text_.append(name) += {0, char(value.size())};
        text_ += value;
    }
    void AddNumber(std::string_view member, int number) {
        Add(0, 0x4A, "", member);
        Add(0, 0x21, "", std::string{0, 0, char(number >> 8), char(number)});
    }
    void AddPrinter(std::string_view name, std::string_view description, int width, int length) {
        Add(4, 0x42, "printer-name", name);
        Add(0, 0x41, "printer-info", description);
        Add(0, 0x45, "printer-uri-supported", "ipp://localhost/printers/1");
        Add(0, 0x34, "media-col-default", "");
        Add(0, 0x4A, "", "media-size");
        Add(0, 0x34, "", "");
        AddNumber("x-dimension", width);
        AddNumber("y-dimension", length);
        Add(0, 0x37, "", "");
        AddNumber("media-left-margin", 635);
        Add(0, 0x37, "", "");
    }

    std::string text_;
};

// A fake print server, which answers only after a call of StartAnswering.
class HostServer {
public:
    explicit HostServer(const std::string& path) : path_(path) {
        sockaddr_un address = {.sun_family = AF_UNIX, .sun_path = ""};
        path.copy(address.sun_path, sizeof address.sun_path - 1);
        if (bind(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address) || listen(socket_, 9))
            abort();
    }
    ~HostServer() { Close(); }
    HostServer(const HostServer&) = delete;

    void Use() const { setenv("CUPS_SERVER", path_.c_str(), 1); }
    int Accept() const { return accept(socket_, nullptr, nullptr); }
    void StartAnswering() {
        answering_ = std::thread([this] {
            for (int client; (client = Accept()) >= 0; close(client)) AnswerAll(client);
        });
    }
    void Close() {
        shutdown(socket_, SHUT_RDWR);
        if (answering_.joinable()) answering_.join();
        if (socket_ >= 0) close(std::exchange(socket_, -1));
    }

    std::atomic<const char*> description = "Desk";
    std::chrono::milliseconds delay{};   // the time before each answer
    std::atomic<bool> hangsUp = false;   // closes each connection instead of answering
    std::atomic<bool> knowsPaper = true; // whether the server tells the usual paper of the second printer
    std::string lastJob;                 // the last request to create a job. Read it only after Close.

private:
    void AnswerAll(int client) {
        std::string request;
        for (char data[4096]; const ssize_t size = recv(client, data, sizeof data, 0);) {
            if (size < 0 || hangsUp) return;
            request.append(data, size_t(size));
            const size_t head = request.find("\r\n\r\n") + 4, length = request.find("Content-Length: ");
            if (head < 4) continue;
            std::string answer = "HTTP/1.1 100 Continue\r\n\r\n";
            // The data of a job is sent in chunks, and the last one is empty.
            if (length == request.npos ? request.ends_with("\r\n0\r\n\r\n")
                                       : request.size() >= head + size_t(atoi(&request[length + 16]))) {
                std::this_thread::sleep_for(delay);
                if (request.substr(head + 2, 2) == std::string_view("\0\5", 2)) lastJob = request;
                const std::string body =
                    HostAnswer(request.substr(head), description.load(), knowsPaper).Text();
                answer = "HTTP/1.1 200 OK\r\nContent-Type: application/ipp\r\nContent-Length: " +
                         std::to_string(body.size()) + "\r\n\r\n" + body;
                request.clear();
            }
            send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
        }
    }

    const std::string path_;
    int socket_ = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    std::thread answering_;
};
