// For the tests: small PDF files, made from the texts of their objects.
#pragma once

#include <cstdio>
#include <string>
#include <utility>
#include <vector>

// The text of a stream object with these entries besides its length.
inline std::string TestStream(const std::string& entries, const std::string& data) {
    return "<< " + entries + " /Length " + std::to_string(data.size()) + " >>\nstream\n" + data +
           "\nendstream";
}

class TestFile {
public:
    explicit TestFile(std::string header = "%PDF-1.2\n") : text(std::move(header)) {}

    // Adds a section: these objects, their cross-reference lines, and a trailer that leads to
    // the section before.
    TestFile& Add(const std::vector<std::pair<int, std::string>>& objects, const std::string& trailer) {
        std::string xref = "xref\n";
        if (previous_ < 0) xref += "0 " + std::to_string(objects.size() + 1) + "\n0000000000 65535 f \n";
        for (auto& [number, object] : objects) {
            char line[32];
            std::snprintf(line, sizeof line, "%010d 00000 n \n", int(text.size()) - start);
            if (previous_ >= 0) xref += std::to_string(number) + " 1\n";
            xref += line;
            size_ = std::max(size_, number + 1);
            text += std::to_string(number) + " 0 obj\n" + object + "\nendobj\n";
        }
        int position = int(text.size()) - start;
        text += xref + "trailer\n<< /Size " + std::to_string(size_) + " " + trailer;
        if (previous_ >= 0) text += " /Prev " + std::to_string(previous_);
        text += " >>\nstartxref\n" + std::to_string(position) + "\n%%EOF\n";
        previous_ = position;
        return *this;
    }

    std::string text;
    int start = 0; // of the header, when something stands before it

private:
    int previous_ = -1;
    int size_ = 1;
};
