// For tests: small PDF files, made from the texts of their objects.
#pragma once

#include <algorithm>
#include <cstdio>
#include <map>
#include <string>
#include <utility>
#include <vector>

// Returns the text of a stream object. `entries` are those of its dictionary, without Length.
inline std::string TestStream(const std::string& entries, const std::string& data) {
    return "<< " + entries + " /Length " + std::to_string(data.size()) + " >>\nstream\n" + data +
           "\nendstream";
}

class TestFile {
public:
    explicit TestFile(std::string header = "%PDF-1.2\n") : text(std::move(header)) {}

    // Adds the objects, a cross-reference section for them, and a trailer that leads to the previous section.
    TestFile& Add(const std::vector<std::pair<int, std::string>>& objects, const std::string& trailer) {
        std::map<int, std::string> lines;
        if (previous_ < 0) lines[0] = "0000000000 65535 f \n";
        for (auto& [number, object] : objects) {
            char line[32];
            std::snprintf(line, sizeof line, "%010d 00000 n \n", int(text.size()) - start);
            lines[number] = line;
            text += std::to_string(number) + " 0 obj\n" + object + "\nendobj\n";
        }
        if (!lines.empty()) size_ = std::max(size_, lines.rbegin()->first + 1);
        int position = int(text.size()) - start;
        text += "xref\n";
        for (auto first = lines.begin(), end = first; first != lines.end(); first = end) {
            int count = 0;
            std::string run;
            for (; end != lines.end() && end->first == first->first + count; end++, count++)
                run += end->second;
            text += std::to_string(first->first) + " " + std::to_string(count) + "\n" + run;
        }
        text += "trailer\n<< /Size " + std::to_string(size_) + " " + trailer;
        if (previous_ >= 0) text += " /Prev " + std::to_string(previous_);
        text += " >>\nstartxref\n" + std::to_string(position) + "\n%%EOF\n";
        previous_ = position;
        return *this;
    }

    std::string text;
    int start = 0; // the position of the header, if there is something before it

private:
    int previous_ = -1;
    int size_ = 1;
};
